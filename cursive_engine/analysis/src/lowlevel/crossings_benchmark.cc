#include <benchmark/benchmark.h>

#include "lowlevel/steps.h"
#include "lowlevel/test_list.h"

namespace lowlevel {
namespace {

// A narrow spiral: its rounds lie so close that the search can hardly jump.
void Spiral(benchmark::State& state) {
  constexpr int kPoints = 7900, kRounds = 60;
  std::vector<PS_point_type> trace = {{0, kPenLift}};
  for (int i = 0; i < kPoints; ++i) {
    const double angle = 2 * M_PI * kRounds * i / kPoints, r = 15 + 100.0 * i / kPoints;
    trace.push_back(
        {static_cast<int16_t>(10000 + r * std::cos(angle)), static_cast<int16_t>(10170 + r * std::sin(angle))});
  }
  trace.push_back({0, kPenLift});
  TestList list;
  list.SetTrace(trace);
  for (auto _ : state) {
    InitSpecl(&list.low, kMaxElements);
    benchmark::DoNotOptimize(Cross(&list.low));
  }
  state.counters["points"] = list.low.n_points;
}
BENCHMARK(Spiral)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lowlevel
