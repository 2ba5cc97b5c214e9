/*
 * Times the way from ink to cells, once with preprocessing and features and once for the three
 * segmentation steps alone. The ink is a computed row of loops, so its size can be chosen by
 * strokes and points. The steps must run in the order shown, as each reads from the map what the
 * one before stored.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "hwr/feature/testchain.h"
#include "hwr/preprocessor/cleanup.h"
#include "hwr/preprocessor/normalizetimespace.h"
#include "hwr/segmentation/makematrix.h"
#include "hwr/segmentation/makepart.h"
#include "hwr/segmentation/sortpart.h"

namespace kavrin::hwr {
namespace {

// Loops of 60 by 60 units side by side, as a pen writes a row of e's.
Trace MakeWord(int strokes, int points) {
  Trace trace;
  for (int s = 0; s < strokes; ++s) {
    for (int i = 0; i < points; ++i) {
      // 7 radians are a little more than a full turn, so each loop crosses its own start. The
      // drift of 2 * turn widens it to about 66 units, which leaves a few units to the next one,
      // 70 further on.
      const double turn = 7.0 * i / points;
      trace.PushBack({static_cast<int32_t>(100 + s * 70 + 30 * std::cos(turn) + 2 * turn),
                      static_cast<int32_t>(100 + 30 * std::sin(turn)), 0});
    }
    trace.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  return trace;
}

// The way of a word from the pen to the cells of its recognizer, by strokes and points in each.
void BM_InkToCells(benchmark::State& state) {
  const Trace word = MakeWord(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)));
  Context context;
  for (auto _ : state) {
    // The preprocessors change the trace, so each round needs a fresh copy, and the time includes
    // making it.
    Trace trace(word);
    FeatureMap map;
    MutableArray<Segmentation::CellMatrix> matrices;
    // Joining the results with | leaves one check for the whole chain.
    uint32_t result = NormalizeTimeSpace().Run(trace);
    result |= CleanUp().Run(trace);
    result |= RunChain(trace, map);
    result |= MakePart().Run(&context, trace, map, matrices);
    result |= SortPart().Run(&context, trace, map, matrices);
    result |= MakeMatrix().Run(&context, trace, map, matrices);
    if (result != kSuccess) state.SkipWithError("failed");
  }
}
BENCHMARK(BM_InkToCells)->Args({10, 40})->Args({10, 500})->Unit(benchmark::kMicrosecond);

// The segmentation alone.
void BM_Cells(benchmark::State& state) {
  Trace trace = MakeWord(static_cast<int>(state.range(0)), 20);
  FeatureMap map;
  // After this error the timed loop below doesn't run.
  if (RunChain(trace, map) != kSuccess) state.SkipWithError("failed");
  Context context;
  for (auto _ : state) {
    MutableArray<Segmentation::CellMatrix> matrices;
    benchmark::DoNotOptimize(MakePart().Run(&context, trace, map, matrices));
    benchmark::DoNotOptimize(SortPart().Run(&context, trace, map, matrices));
    benchmark::DoNotOptimize(MakeMatrix().Run(&context, trace, map, matrices));
  }
}
BENCHMARK(BM_Cells)->Arg(10)->Arg(300)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace kavrin::hwr
