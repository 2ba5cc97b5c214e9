// Real characters against some thousand templates, one after the other and as shipped, with equal results.
//
//   SCRB_INK=<.ink file or folder> umber_benchmark --benchmark_filter=Matching
//
// Every second sample is a template, the others are matched. The column `ratio` tells how many times as fast the
// shipped way is. Without SCRB_INK the project's own drawings are used (run it from the project's root).

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <map>

#include "common/ink_file.h"
#include "common/plain_matching.h"
#include "common/state.h"

namespace umber {
namespace {

using Clock = std::chrono::steady_clock;

constexpr int kTemplates = 4000;
constexpr char kCodes[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

// Moved to 0 and thinned out as the engine's requests are. False for what has too many strokes.
bool Prepare(const models::InkSample& sample, tagKAVINKC* ink) {
  *ink = {};
  if (sample.strokes.empty() || sample.strokes.size() > kMaxCharacterStrokes) return false;
  const models::Box box = models::BoxOf(sample.strokes);
  size_t total = 0;
  for (const models::InkStroke& stroke : sample.strokes) total += stroke.size();
  const size_t step = total / 400 + 1;
  for (const models::InkStroke& stroke : sample.strokes) {
    for (size_t i = 0; i < stroke.size(); i += step) {
      ink->udPoints[ink->nPoints++] = {static_cast<int16_t>(stroke[i].x - box.left),
                                       static_cast<int16_t>(stroke[i].y - box.top)};
    }
    ink->unStrokeEnd[++ink->nStrokes] = static_cast<uint16_t>(ink->nPoints);
  }
  return true;
}

void BM_Matching(benchmark::State& state) {
  const char* path = std::getenv("SCRB_INK");
  std::vector<models::InkSample> samples;
  if (!models::ReadInk(path != nullptr ? path : "build/release/ink", &samples))
    return state.SkipWithError("there is no ink");

  tagKAVRC rc{};
  rc.nRecogMode = kLetterDigitModes;
  rc.nCandidate = kMaxCandidates;
  std::map<std::u16string, char16_t> codes;
  std::vector<TestModel> templates;
  std::vector<std::vector<tagENGFEATURE>> inks;
  static engData data;
  for (const models::InkSample& sample : samples) {
    tagKAVINKC ink;
    if (!Prepare(sample, &ink) || !Ink2engData(rc, ink, data)) continue;
    std::vector<tagENGFEATURE> fet(data.ucStrokes);
    GetFeature(data, fet.data());
    if (inks.size() < templates.size()) {
      inks.push_back(std::move(fet));
    } else {
      // Any letters will do, as long as the request admits them.
      const char16_t next = kCodes[codes.size() % (sizeof(kCodes) - 1)];
      templates.push_back({codes.try_emplace(sample.text, next).first->second, 0, std::move(fet)});
    }
  }
  if (inks.empty()) return state.SkipWithError("there are no characters");
  for (size_t i = 0; templates.size() < kTemplates; ++i) templates.push_back(TestModel(templates[i]));

  TestBlocks blocks;
  blocks.Set(kLatinTemplate, MakeTestBlock(templates, true));
  const PlainMatching plain(templates);
  Clock::duration plain_time{};
  Clock::duration time{};
  for (auto _ : state) {
    for (const std::vector<tagENGFEATURE>& fet : inks) {
      const int strokes = static_cast<int>(fet.size());
      const auto start = Clock::now();
      plain.Run(rc, fet.data(), strokes);
      const auto middle = Clock::now();
      tagKAVRESULT expected;
      ClearCandidates(expected);
      for (int i = 0; i < kMaxCandidates; ++i) {
        expected.udCandList[i] = {engine._ucMinModels[i], 0, engine._unMinDist[i], {}};
      }
      const auto next = Clock::now();
      tagKAVRESULT result;
      newTestLetter(rc, kLatinTemplate, fet.data(), strokes, result);
      time += Clock::now() - next;
      plain_time += middle - start;
      for (int i = 0; i < kMaxCandidates; ++i) {
        const tagCANDINFO& a = expected.udCandList[i];
        const tagCANDINFO& b = result.udCandList[i];
        if (a.unCode != b.unCode || a.nDist != b.nDist) return state.SkipWithError("the results differ");
      }
    }
  }
  const double count = static_cast<double>(state.iterations()) * static_cast<double>(inks.size());
  const auto microseconds = [count](Clock::duration d) {
    return std::chrono::duration<double, std::micro>(d).count() / count;
  };
  state.counters["templates"] = static_cast<double>(templates.size());
  state.counters["plain_us"] = microseconds(plain_time);
  state.counters["shipped_us"] = microseconds(time);
  state.counters["ratio"] = microseconds(plain_time) / microseconds(time);
}
BENCHMARK(BM_Matching)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace umber
