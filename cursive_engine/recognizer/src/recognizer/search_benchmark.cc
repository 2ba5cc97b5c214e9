// What it is worth that a word's elements are compared with each prototype once: against comparing them whenever they
// meet, which has to answer the same.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "common/joined.h"
#include "recognizer/matrix.h"
#include "recognizer/search.h"
#include "recognizer/word.h"

namespace recognizer {
namespace {

constexpr uint8_t kJoined = 0x80;
constexpr int kLeast = 'a', kMost = 'z';

// A word of eight letters.
bool Fill(WordInk* ink) {
  models::JoinedPen pen;
  if (!pen.ReadFont(models::kScriptFont)) return false;
  ink->points.clear();
  for (const auto& [x, y] : pen.Write("handsome", {}).points) {
    ink->points.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
  }
  return ink->Analyse(lowlevel::kEnglish);
}

// The best score of a letter between two elements, by comparing elements as they meet.
int PlainScore(const Letter& letter, const lowlevel::xrdata_type& xr, int start, int end) {
  constexpr int kStartColumns = 3;
  int best = 0;
  for (const Variant& variant : letter.variants) {
    if (variant.elements.empty() || !(variant.flags & kJoined) || variant.penalty == kSwitchedOff) continue;
    int line[lowlevel::kMaxXr + 2] = {};
    const int input_end = std::min(start + kStartColumns, xr.count), begin = std::max(start, 1) - 1;
    for (int c = start, score = kStartWeight; c < input_end; ++c) {
      if (c > start) score -= xr.elements[c].penalty;
      line[c] = score;
    }
    int last = begin;
    for (int k = 0; k < static_cast<int>(variant.elements.size()); ++k) {
      last = std::min(xr.count, input_end + k + 1);
      int left = 0, diagonal = 0;
      for (int c = begin; c < last; ++c) {
        const int above = line[c];
        left = std::max({left - xr.elements[c].penalty, above - variant.elements[k].skip,
                         diagonal + variant.elements[k].Gain(xr.elements[c])});
        line[c] = left;
        diagonal = above;
      }
      line[last] = 0;
    }
    if (end < last) best = std::max(best, line[end] - 2 * variant.penalty);
  }
  return best;
}

// All small letters at all places of a word.
void Letters(benchmark::State& state) {
  WordInk ink;
  if (!Fill(&ink)) return state.SkipWithError("the script font is missing");
  const lowlevel::xrdata_type& xr = ink.string();
  const Prototypes& prototypes = Prototypes::BuiltIn();
  constexpr int kSpan = 6;
  const bool plain = state.range(0) != 0;
  for (auto _ : state) {
    Matrix matrix(prototypes, xr);
    for (int start = 0; start + kSpan < xr.count; ++start) {
      matrix.SetStart(start);
      for (int code = kLeast; code <= kMost; ++code) {
        if (plain) {
          benchmark::DoNotOptimize(PlainScore(*prototypes.Find(code), xr, start, start + kSpan));
        } else {
          benchmark::DoNotOptimize(matrix.CountSym(code, kJoined));
        }
      }
    }
  }
  Matrix matrix(prototypes, xr);
  for (int start = 0; start + kSpan < xr.count; ++start) {
    matrix.SetStart(start);
    for (int code = kLeast; code <= kMost; ++code) {
      matrix.CountSym(code, kJoined);
      if (matrix.score(start + kSpan) != PlainScore(*prototypes.Find(code), xr, start, start + kSpan)) {
        return state.SkipWithError("the answers differ");
      }
    }
  }
}
BENCHMARK(Letters)->ArgName("plain")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// From the ink's string to the answers.
void Word(benchmark::State& state) {
  WordInk ink;
  if (!Fill(&ink)) return state.SkipWithError("the script font is missing");
  // As many words as a language has, all of them made up.
  std::vector<dictionary::DictWord> words = {{"handsome", 2}};
  unsigned random = 1;
  for (int i = 0; i < 10000; ++i) {
    std::string text;
    for (int k = 0; k < 3 + i % 7; ++k) {
      random = random * 1103515245 + 12345;
      text += (k % 2 ? "aeiouaeiou" : "nrstldmhbc")[(random >> 16) % 10];
    }
    words.push_back({text, 1});
  }
  const auto dict = dictionary::PzDict::Load(dictionary::MakeDictImage(words));
  SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kEnglish);
  settings.main = dict.get();
  for (auto _ : state) benchmark::DoNotOptimize(Search(ink.string(), ink.rc(), settings));
}
BENCHMARK(Word)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace recognizer
