// How long SCRBRecognize takes for a character, a word and a line of writing, with a model folder and ink of your own:
//
//   scripts/build-models
//   SCRB_MODELS=build/models SCRB_INK=build/release/ink/latin.ink recognize_benchmark

#include <benchmark/benchmark.h>

#include <cstdlib>

#include "common/compose.h"
#include "common/reader.h"

namespace models {
namespace {

using Inks = std::vector<std::vector<InkStroke>>;

// The small Latin letters.
std::vector<InkSample> ReadLetters() {
  std::vector<InkSample> samples;
  const char* path = std::getenv("SCRB_INK");
  if (path == nullptr || !ReadInk(path, &samples)) return {};
  std::erase_if(samples, [](const InkSample& s) { return s.text.size() != 1 || s.text[0] < u'a' || s.text[0] > u'z'; });
  return samples;
}

// Recognises the inks in turn. Only the call itself counts.
void Recognize(benchmark::State& state, int mode, const Inks& inks) {
  const char* folder = std::getenv("SCRB_MODELS");
  if (folder == nullptr || inks.empty()) return state.SkipWithError("SCRB_MODELS and SCRB_INK name no models and ink");
  Reader reader(folder, 0, 0, mode);
  if (reader.Read(inks[0]).empty()) return state.SkipWithError("nothing was recognised");  // loads the models
  size_t next = 0;
  for (auto _ : state) {
    const auto before = reader.time();
    reader.Read(inks[next++ % inks.size()]);
    state.SetIterationTime(std::chrono::duration<double>(reader.time() - before).count());
  }
}

void RecognizeCharacter(benchmark::State& state) {
  Inks inks;
  for (const InkSample& letter : ReadLetters()) inks.push_back(letter.strokes);
  Recognize(state, SCRB_SINGLE_CHARACTER, inks);
}
BENCHMARK(RecognizeCharacter)->UseManualTime()->Unit(benchmark::kMicrosecond);

// Words of ten strokes or a little more, with `blank` between them or, as somebody may write, without a gap.
void RecognizeWords(benchmark::State& state) {
  const std::vector<InkSample> letters = ReadLetters();
  Inks inks;
  if (!letters.empty()) {
    const Composer pen(letters);
    std::u16string text;
    for (int64_t word = 0; word < state.range(0); ++word) {
      if (word > 0 && state.range(1) != 0) text += u' ';
      const size_t begin = text.size();
      for (size_t i = 0; pen.Write(text.substr(begin), 0).size() < 10; ++i) {
        text += letters[(word * 10 + i) * 7 % letters.size()].text;
      }
    }
    inks.push_back(pen.Write(text, 0));
  }
  Recognize(state, SCRB_MULTI_CHARACTER, inks);
}
BENCHMARK(RecognizeWords)
    ->ArgNames({"words", "blanks"})
    ->Args({1, 1})
    ->Args({5, 1})
    ->Args({5, 0})
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace models
