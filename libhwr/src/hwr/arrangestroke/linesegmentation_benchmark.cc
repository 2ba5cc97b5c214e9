/*
 * Times the splitting of a whole page into lines, with the page built once outside the loop.
 */
#include <benchmark/benchmark.h>

#include "hwr/arrangestroke/linesegmentation.h"
#include "hwr/arrangestroke/testpage.h"

namespace kavrin::hwr {
namespace {

// A full page: 20 lines, 10,000 points.
void BM_SplitPage(benchmark::State& state) {
  const Trace page = Page(20, 25, 19);
  MutableArray<Trace> lines;
  for (auto _ : state) LineSegmentation().Run(page, lines);
  state.counters["points"] = page.size();
  // From the last round; a number other than 20 means the timing is of a wrong split.
  state.counters["lines"] = lines.size();
}
BENCHMARK(BM_SplitPage)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kavrin::hwr
