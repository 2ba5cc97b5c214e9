// Real letters against some ten thousand models, one after the other and as shipped, with equal results.
//
//   SCRB_INK=<.ink file with Hangul letters> umber_benchmark --benchmark_filter=HangulMatching
//
// Every fifth sample is matched, the others become models. The column `ratio` tells how many times as fast the
// shipped way is. Without SCRB_INK the project's own drawings are used (run it from the project's root).

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>

#include "common/ink_file.h"
#include "common/resample.h"
#include "hangul/codes.h"
#include "hangul/plain_matching.h"
#include "hangul/testletters.h"

namespace umber {
namespace {

using Clock = std::chrono::steady_clock;

struct Letter {
  int jaso_class;
  uint16_t code;
  tagPREPJASO jaso;
};

// The letter as the engine cuts it out of a syllable of this kind. False when it has too many strokes.
bool Prepare(const models::InkSample& sample, Letter* letter) {
  static tagKAVINK ink;
  ink.nStrokes = ink.nPoints = 0;
  const models::Box box = models::BoxOf(sample.strokes);
  for (const models::InkStroke& stroke : sample.strokes) {
    for (const auto& [x, y] : stroke) {
      ink.udPoints[ink.nPoints++] = {static_cast<int16_t>(x - box.left), static_cast<int16_t>(y - box.top)};
    }
    ink.unStrokeEnd[++ink.nStrokes] = static_cast<uint16_t>(ink.nPoints);
  }
  letter->code = CODE_Unicode2Ksa(sample.text[0]) & 0x7fff;
  static tagKAVINKC compact;
  if (letter->code == 0 || !Ink2InkC(compact, ink) || !PREP_Preprocessing({}, compact)) return false;
  const JasoKind kind = VowelOf(letter->code) != 0 ? kAnyVowel : kInitial;
  letter->jaso_class =
      CLAS_PreClassification(hangul._udPrepData, 0, hangul._udPrepData.cSegCount, kind, letter->code, letter->jaso);
  return letter->jaso_class >= 0;
}

void AddModels(const Letter& letter, std::vector<TestLetter>* letters) {
  const auto& [jaso_class, code, jaso] = letter;
  TestLetter model{jaso_class, code, 0, {}, {}};
  model.starts.assign(jaso.cSegStart.begin(), jaso.cSegStart.begin() + jaso.cSegCount + 1);
  model.points.assign(jaso.udPoints.begin(), jaso.udPoints.begin() + jaso.cPointCount);
  if (!IsConsonant(jaso.ucKind)) return letters->push_back(model);
  for (int turns = 0; turns < 48; ++turns) {
    model.jaso_class = ConsonantClass(jaso.cSegCount, turns / 6, turns % 6);
    letters->push_back(model);
  }
}

void BM_HangulMatching(benchmark::State& state) {
  const char* path = std::getenv("SCRB_INK");
  std::vector<models::InkSample> samples;
  if (!models::ReadInk(path != nullptr ? path : "build/release/ink/hangul.ink", &samples)) {
    return state.SkipWithError("there is no ink");
  }
  std::vector<TestLetter> letters;
  std::vector<Letter> inks;
  int number = 0;
  for (const models::InkSample& sample : samples) {
    Letter letter;
    if (!Prepare(sample, &letter)) continue;
    if (++number % 5 != 0) {
      AddModels(letter, &letters);
    } else {
      inks.push_back(letter);
    }
  }
  if (inks.empty() || !LoadLetters(MakeLetterBlock(letters))) return state.SkipWithError("there are no letters");

  Clock::duration plain_time{};
  Clock::duration time{};
  for (auto _ : state) {
    for (const auto& [jaso_class, code, jaso] : inks) {
      const uint16_t wanted = IsConsonant(jaso.ucKind) ? 0 : code;
      const auto start = Clock::now();
      PlainLetterMatching(jaso, wanted).Run(jaso_class);
      const auto middle = Clock::now();
      const auto expected = hangul._udMatchList;
      const int count = hangul._nMatchNum;
      const auto next = Clock::now();
      MATCH_ModelMatching(jaso_class, jaso, wanted);
      time += Clock::now() - next;
      plain_time += middle - start;
      const auto is_same = [](const tagMATCHENTRY& a, const tagMATCHENTRY& b) {
        return a.nDist == b.nDist && a.pudModel == b.pudModel;
      };
      if (count != hangul._nMatchNum ||
          !std::equal(expected.begin(), expected.begin() + count, hangul._udMatchList.begin(), is_same)) {
        return state.SkipWithError("the results differ");
      }
    }
  }
  const double count = static_cast<double>(state.iterations()) * static_cast<double>(inks.size());
  const auto microseconds = [count](Clock::duration d) {
    return std::chrono::duration<double, std::micro>(d).count() / count;
  };
  state.counters["models"] = static_cast<double>(letters.size());
  state.counters["plain_us"] = microseconds(plain_time);
  state.counters["shipped_us"] = microseconds(time);
  state.counters["ratio"] = microseconds(plain_time) / microseconds(time);
}
BENCHMARK(BM_HangulMatching)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace umber
