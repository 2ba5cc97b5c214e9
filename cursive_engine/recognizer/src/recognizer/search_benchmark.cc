// What the search's short cuts are worth together, over composed words: against a search that compares a letter's
// elements with those of the word whenever they meet, walks through the word list's levels to find what follows, and
// asks a letter net that changes nothing. Both have to answer the same.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <memory>

#include "common/joined.h"
#include "dictionary/walker.h"
#include "recognizer/matrix.h"
#include "recognizer/search.h"
#include "recognizer/word.h"

namespace recognizer {
namespace {

constexpr const char* kWords[] = {"handsome", "mountain", "children", "question", "thousand", "flexible"};

class PlainMatrix : public Matrix {
 public:
  using Matrix::Matrix;
  bool CountSym(int code, uint8_t contexts) override {
    const Letter* letter = prototypes_.Find(code);
    if (letter == nullptr) return false;
    const int begin = std::max(input_.first, 1) - 1;
    result_ = {begin, 0};
    std::fill(std::begin(scores_), std::end(scores_), int16_t{0});
    for (int v = 0; v < kMaxVariants; ++v) {
      const Variant& variant = letter->variants[v];
      if (variant.elements.empty() || !(variant.flags & contexts) || variant.penalty == kSwitchedOff) continue;
      int line[lowlevel::kMaxXr + 2] = {};
      for (int c = input_.first, score = kStartWeight; c < input_.end; ++c) {
        if (c > input_.first) score -= xrdata_.elements[c].penalty;
        line[c] = score;
      }
      int end = begin;
      for (int k = 0; k < static_cast<int>(variant.elements.size()); ++k) {
        end = std::min(xrdata_.count, input_.end + k + 1);
        int left = 0, diagonal = 0;
        for (int c = begin; c < end; ++c) {
          const int above = line[c];
          left = std::max({left - xrdata_.elements[c].penalty, above - variant.elements[k].skip,
                           diagonal + variant.elements[k].Gain(xrdata_.elements[c])});
          line[c] = left;
          diagonal = above;
        }
      }
      result_.end = std::max(result_.end, end);
      for (int c = begin; c < end; ++c) {
        const int score = line[c] - 2 * variant.penalty;
        if (score <= scores_[c]) continue;
        scores_[c] = static_cast<int16_t>(score);
        winners_[c] = static_cast<uint8_t>(v);
      }
    }
    return result_.end != 0;
  }
};

// A net that has a weight, but one too small to change a rating.
std::unique_ptr<LetterNet> MakeNet() {
  std::vector<std::byte> image = LetterNet(lowlevel::kEnglish).Save();
  image[image.size() - 2] = std::byte{1};
  return LetterNet::Load(lowlevel::kEnglish, image);
}

std::string Text(const std::vector<Answer>& answers) {
  std::string text;
  for (const Answer& answer : answers) {
    text += answer.text + " " + std::to_string(answer.score);
    for (const Answer::Part& p : answer.parts) {
      for (const int n : {int{p.variant}, p.first, p.count, p.weight}) text += "," + std::to_string(n);
    }
    text += "\n";
  }
  return text;
}

enum Form { kFast, kPlain, kWithNets };

// From a word's string to the answers. The trained nets come extra: they change them.
void Word(benchmark::State& state, Form form) {
  models::JoinedPen pen;
  if (!pen.ReadFont(models::kScriptFont)) return state.SkipWithError("the script font is missing");
  // As many words as a language has, most of them made up.
  std::vector<dictionary::DictWord> words;
  for (const char* text : kWords) words.push_back({text, 2});
  unsigned random = 1;
  for (int i = 0; i < 10000; ++i) {
    std::string text;
    for (int k = 0; k < 3 + i % 7; ++k) {
      random = random * 1103515245 + 12345;
      text += (k % 2 ? "aeiouaeiou" : "nrstldmhbc")[(random >> 16) % 10];
    }
    words.push_back({text, 1});
  }
  const std::vector<std::byte> image = dictionary::MakeDictImage(words);
  const auto dict = dictionary::PzDict::Load(image);
  const dictionary::Walker walker(image);
  const auto net = MakeNet();
  SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kEnglish);
  settings.main = dict.get();
  if (form != kWithNets) {
    settings.net = nullptr;
    settings.cut_net = nullptr;
  }
  SearchSettings plain = settings;
  plain.main = &walker;
  plain.net = net.get();
  const auto search = [&](const WordInk& ink) {
    if (form != kPlain) return Search(ink.string(), ink.rc(), settings);
    PlainMatrix matrix(*plain.prototypes, ink.string());
    return Search(ink.rc(), plain, &matrix);
  };

  WordInk inks[std::size(kWords)];
  for (size_t i = 0; i < std::size(kWords); ++i) {
    for (const auto& [x, y] : pen.Write(kWords[i], {}).points) {
      inks[i].points.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
    }
    if (!inks[i].Analyse(lowlevel::kEnglish)) return state.SkipWithError("a word has no string");
    const std::string expected = Text(Search(inks[i].string(), inks[i].rc(), settings));
    if (expected.empty() || Text(search(inks[i])) != expected) return state.SkipWithError("the answers differ");
  }
  size_t i = 0;
  for (auto _ : state) benchmark::DoNotOptimize(search(inks[i++ % std::size(kWords)]));
}
BENCHMARK_CAPTURE(Word, fast, kFast)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Word, plain, kPlain)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Word, with_nets, kWithNets)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace recognizer
