#include <benchmark/benchmark.h>

#include "common/pathsearch.h"
#include "common/testsegment.h"

namespace umber {
namespace {

// A segment that is read well but for its last block, which is as hard as a search can be.
void BM_BadLastBlock(benchmark::State& state) {
  TestSegment segment(30, {});
  const int longest = static_cast<int>(state.range(0));
  for (int s = 0; s < 30; ++s) {
    for (int e = s; e < std::min(s + longest, 30); ++e) segment.Read(s, e, 'a', e == 29 ? 4900 : 10 * (29 - e));
  }
  tagPATHCANDIDATE paths[kMaxPaths];
  for (auto _ : state) benchmark::DoNotOptimize(WORD_FindNthPath({}, segment.matrix, {0, 29}, paths));
}
BENCHMARK(BM_BadLastBlock)->Arg(6)->Arg(30)->Unit(benchmark::kMillisecond);

// A word whose letters all have two sizes: the base line is sought in 32,767 readings.
void BM_BaseLine(benchmark::State& state) {
  tagKAVRC rc{};
  rc.nRecogMode = kLetterModes;
  rc.nCandidate = 10;
  for (auto _ : state) {
    TestSegment segment(20, {});
    for (int i = 0; i < 20; ++i) {
      segment.blocks[i].udRect.nTop = static_cast<int16_t>(i % 3 == 0 ? 1 : 13 + i % 4);
      segment.blocks[i].udRect.nBottom = static_cast<int16_t>(30 + i % 3);
      segment.Read(i, i, u"cosvwxz"[i % 7], 50);
    }
    tagPATHCANDIDATE paths[kMaxPaths];
    benchmark::DoNotOptimize(WORD_FindNthPath(rc, segment.matrix, {0, 19}, paths));
  }
}
BENCHMARK(BM_BaseLine)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace umber
