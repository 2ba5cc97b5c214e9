// The features of real letters: plain loops and the shipped ones.
//
//   SCRB_INK=katakana.ink line_engine_benchmark
//
// Without ink, scribbles are measured. The column `ratio` tells how many times as fast the shipped ones are.

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <random>

#include "common/ink_file.h"
#include "line_engine/character/grid_features.h"
#include "line_engine/character/plain_features.h"
#include "line_engine/character/prepare.h"
#include "line_engine/limits.h"

namespace line_engine {
namespace {

using Inks = std::vector<std::vector<InkPoint>>;

// Falls through to made-up ink when SCRB_INK is unset or its file can't be read. Either way an ink
// is a flat list of points, with kStrokeEnd after each stroke and kInkEnd last.
Inks ReadInks() {
  Inks inks;
  std::vector<models::InkSample> samples;
  const char* path = std::getenv("SCRB_INK");
  if (path && models::ReadInk(path, &samples)) {
    for (const models::InkSample& sample : samples) {
      std::vector<InkPoint>& ink = inks.emplace_back();
      for (const models::InkStroke& points : sample.strokes) {
        for (const auto& [x, y] : points) {
          // Negative coordinates are raised to 0 before the cast, which would turn -1 into 65535.
          ink.push_back({static_cast<uint16_t>(std::max(x, 0)), static_cast<uint16_t>(std::max(y, 0))});
        }
        ink.push_back(kStrokeEnd);
      }
      ink.push_back(kInkEnd);
    }
    return inks;
  }
  // The fixed seed gives the same 200 scribbles on each run, so that timings stay comparable.
  std::mt19937 random(1);
  for (int i = 0; i < 200; i++) {
    std::vector<InkPoint>& ink = inks.emplace_back();
    for (int strokes = 0; strokes < 8; strokes++) {
      for (int points = 0; points < 4; points++) {
        ink.push_back({static_cast<uint16_t>(random() % 512), static_cast<uint16_t>(random() % 512)});
      }
      ink.push_back(kStrokeEnd);
    }
    ink.push_back(kInkEnd);
  }
  return inks;
}

void Features(benchmark::State& state) {
  const Inks inks = ReadInks();
  const int type = static_cast<int>(state.range(0));
  std::vector<uint8_t> features(FeatureSize(type));
  std::vector<InkPoint> clean(kMaxCharacterPoints);
  using Clock = std::chrono::steady_clock;
  Clock::duration plain{}, time{};
  size_t run = 0;
  for (auto _ : state) {
    const InkPoint* ink = inks[run++ % inks.size()].data();
    CleanInk(ink, clean);
    if (!NormalizeInk(kChinese, type, clean.data())) continue;
    // Cleaning and normalizing are done before the clock starts, so both ways are timed on the
    // same prepared points.
    const auto start = Clock::now();
    const PlainFeatures expected(kChinese, type, clean.data());
    const auto middle = Clock::now();
    MeasureGrid(kChinese, type, clean.data(), features.data());
    const auto end = Clock::now();
    plain += middle - start;
    time += end - middle;
    // The reported time is that of MeasureGrid alone, drawing of the direction map included; the
    // plain loops enter only the ratio.
    state.SetIterationTime(std::chrono::duration<double>(end - middle).count());
    if (expected.Get() != features) return state.SkipWithError("the features differ");
  }
  // A ratio of sums, so slow inks weigh more: 300 us of plain loops against 100 us give 3.
  state.counters["ratio"] = std::chrono::duration<double>(plain) / std::chrono::duration<double>(time);
}
// Manual time is needed because an iteration also runs the preparation and the plain loops.
BENCHMARK(Features)->Arg(2)->Arg(4)->Arg(5)->UseManualTime()->Unit(benchmark::kMicrosecond);

// From raw ink on.
void Character(benchmark::State& state) {
  // Unlike above, cleaning and normalizing are part of what is timed here, and nothing is
  // compared.
  const Inks inks = ReadInks();
  std::vector<uint8_t> features(kMaxFeatures);
  size_t run = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(MeasureFeatures(kChinese, 5, inks[run++ % inks.size()].data(), features.data()));
  }
}
BENCHMARK(Character)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace line_engine
