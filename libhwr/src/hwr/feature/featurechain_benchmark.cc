#include <benchmark/benchmark.h>

#include <cmath>

#include "hwr/feature/testchain.h"

namespace kavrin::hwr {
namespace {

// Loops of running hand, 60 units high, in strokes side by side.
Trace Loops(int32_t strokes, int32_t points) {
  Trace trace;
  for (int32_t i = 0; i < strokes; ++i) {
    for (int32_t k = 0; k < points; ++k) {
      const double turn = k * 0.3;
      const double x = i * 40 + k * 30.0 / points + 15 * std::sin(turn) + 20;
      trace.PushBack({static_cast<int32_t>(x), static_cast<int32_t>(40 + 30 * std::cos(turn)), 0});
    }
    trace.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  return trace;
}

// Strokes, and points in each: a word, a long line, and one endless scribble.
void BM_FeatureChain(benchmark::State& state) {
  Trace trace = Loops(static_cast<int32_t>(state.range(0)), static_cast<int32_t>(state.range(1)));
  for (auto _ : state) {
    FeatureMap map;
    benchmark::DoNotOptimize(RunChain(trace, map));
  }
}
BENCHMARK(BM_FeatureChain)->Args({10, 30})->Args({100, 50})->Args({1, 5000})->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace kavrin::hwr
