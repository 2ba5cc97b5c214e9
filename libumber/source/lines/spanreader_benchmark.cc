// The spans of written words, each read as letter, digit and sign: with a pass over the word for each class, in which
// every span is a character of its own, and by the reader of spans. The results are equal.
//
//   SCRB_INK=<.ink file or folder> umber_benchmark --benchmark_filter=Spans
//
// Templates are made of the same ink. The column `ratio` tells how many times as fast the reader is. Without SCRB_INK
// the project's own drawings are used (run it from the project's root).

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>

#include "common/compose.h"
#include "common/efeature.h"
#include "common/kavpen.h"
#include "common/resample.h"
#include "common/state.h"
#include "common/testblock.h"
#include "lines/spanreader.h"

namespace umber {
namespace {

using Clock = std::chrono::steady_clock;

constexpr uint32_t kClasses[] = {kLetterModes, kDigitMode, kSymbolMode};
constexpr int kMaxTemplates = 10000;

tagKAVINK MakeInk(const std::vector<models::InkStroke>& strokes) {
  tagKAVINK ink{};
  const models::Box box = models::BoxOf(strokes);
  for (const models::InkStroke& stroke : strokes) {
    for (const auto& [x, y] : stroke) {
      ink.udPoints[ink.nPoints++] = {static_cast<int16_t>(x - box.left), static_cast<int16_t>(y - box.top)};
    }
    ink.unStrokeEnd[++ink.nStrokes] = static_cast<uint16_t>(ink.nPoints);
  }
  return ink;
}

std::string MakeTemplates(const std::vector<models::InkSample>& samples) {
  std::vector<TestModel> templates;
  for (const models::InkSample& sample : samples) {
    tagKAVINKC ink;
    if (sample.text.size() != 1 || sample.text[0] > 126 || templates.size() >= kMaxTemplates) continue;
    if (!Ink2InkC(ink, MakeInk(sample.strokes)) || !Ink2engData({}, ink, engine._cvtData)) continue;
    GetFeature(engine._cvtData, engine._pFet);
    templates.push_back({sample.text[0], 0, {engine._pFet, engine._pFet + engine._cvtData.ucStrokes}});
  }
  return MakeTestBlock(templates, true);
}

// Calls read for every span that may be a character.
template <typename F>
void ForEachSpan(const tagKAVINK& ink, F read) {
  for (int first = 0; first < ink.nStrokes; ++first) {
    for (int end = first + 1; end <= std::min(ink.nStrokes, first + kMaxCharacterStrokes); ++end) read(first, end);
  }
}

uint64_t Sum(const tagKAVRESULT& result) {
  uint64_t sum = 0;
  for (int i = 0; i < result.nCand; ++i) {
    sum = sum * 31 + result.udCandList[i].unCode;
    sum = sum * 31 + static_cast<uint64_t>(result.udCandList[i].nDist);
  }
  return sum;
}

void BM_Spans(benchmark::State& state) {
  const char* path = std::getenv("SCRB_INK");
  std::vector<models::InkSample> samples;
  if (!models::ReadInk(path != nullptr ? path : "build/release/ink", &samples)) {
    return state.SkipWithError("there is no ink");
  }
  TestBlocks blocks;
  blocks.Set(kLatinTemplate, MakeTemplates(samples));
  const models::Composer pen(samples);
  std::vector<tagKAVINK> words;
  unsigned number = 0;
  for (const char16_t* text : {u"summer", u"time", u"quickly", u"foxes", u"jumping", u"with", u"lazy", u"dogs"}) {
    words.push_back(MakeInk(pen.Write(text, number++)));
  }

  tagKAVRC rc{};
  rc.nCandidate = kMaxCandidates;
  tagKAVRESULT result;
  Clock::duration plain_time{};
  Clock::duration time{};
  int64_t spans = 0;
  for (auto _ : state) {
    for (const tagKAVINK& ink : words) {
      uint64_t expected = 0;
      const auto start = Clock::now();
      for (const uint32_t mode : kClasses) {
        rc.nRecogMode = mode;
        ForEachSpan(ink, [&](int first, int end) {
          tagKAVINKC alone;
          if (Ink2InkC2(ink, first, end, alone) && kavRecognizeAlnumSup(rc, alone, result)) expected += Sum(result);
          ++spans;
        });
      }
      const auto middle = Clock::now();
      uint64_t sum = 0;
      SpanReader reader(ink);
      ForEachSpan(ink, [&](int first, int end) {
        for (const uint32_t mode : kClasses) {
          rc.nRecogMode = mode;
          if (reader.Read(rc, first, end, result)) sum += Sum(result);
        }
      });
      time += Clock::now() - middle;
      plain_time += middle - start;
      if (sum != expected) return state.SkipWithError("the results differ");
    }
  }
  const auto microseconds = [spans](Clock::duration d) {
    return 3 * std::chrono::duration<double, std::micro>(d).count() / static_cast<double>(spans);
  };
  state.counters["passes_us"] = microseconds(plain_time);
  state.counters["reader_us"] = microseconds(time);
  state.counters["ratio"] = microseconds(plain_time) / microseconds(time);
}
BENCHMARK(BM_Spans)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace umber
