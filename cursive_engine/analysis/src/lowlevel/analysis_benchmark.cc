#include <benchmark/benchmark.h>

#include "common/joined.h"
#include "lowlevel/test_word.h"

namespace lowlevel {
namespace {

// A word of eight letters, as a pen of 100 points a second writes it.
bool Fill(TestWord* word) {
  models::JoinedPen pen;
  if (!pen.ReadFont(models::kScriptFont)) return false;
  word->trace.clear();
  for (const auto& [x, y] : pen.Write("handsome", {}).points) {
    word->trace.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
  }
  return word->Analyze() == 0;
}

void Word(benchmark::State& state) {
  TestWord word(false);
  if (!Fill(&word)) return state.SkipWithError("the script font is missing");
  const std::vector<PS_point_type> trace = word.trace;
  for (auto _ : state) {
    word.trace = trace;
    PreprocessTrajectory(&word.rc);
    benchmark::DoNotOptimize(word.Analyze());
  }
}
BENCHMARK(Word)->Unit(benchmark::kMicrosecond);

int DrawNothing(int, int, const xrdata_type*, const PS_point_type*, uint8_t*, const _RECT*, const Part_of_letter*) {
  return 0;
}

// Every stretch of up to eight elements, as the search asks for them.
void Letter(benchmark::State& state) {
  TestWord word(false);
  if (!Fill(&word)) return state.SkipWithError("the script font is missing");
  int start = 1, count = 1;
  for (auto _ : state) {
    uint8_t out[32];
    benchmark::DoNotOptimize(GetPolyCo(start, count, &word.xrdata, word.trace.data(), out, kEnglish, DrawNothing));
    if (++count > 8) {
      count = 1;
      start = start % (word.xrdata.count - 9) + 1;
    }
  }
}
BENCHMARK(Letter)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace lowlevel
