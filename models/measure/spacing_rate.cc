// Tells how well the Korean analyser puts blanks back: spacing_rate TEXT
//
// Every line of the text is a run of Hangul with its blanks. They are taken away and set again.

#include <cstdio>
#include <fstream>
#include <set>
#include <string>

#include "common/ink_file.h"
#include "wesra/koreanmorphologyanalyzer.h"

namespace {

using Blanks = std::set<size_t>;  // by the number of syllables in front

Blanks BlanksOf(std::u16string_view text) {
  Blanks blanks;
  size_t syllables = 0;
  for (const char16_t c : text) {
    if (c == u' ') {
      blanks.insert(syllables);
    } else {
      ++syllables;
    }
  }
  return blanks;
}

}  // namespace

int main(int argc, char** argv) {
  std::ifstream file(argc == 2 ? argv[1] : "");
  kavrin::ma::KoreanMorphologyAnalyzer analyzer;
  if (!file || analyzer.Initialize() != kavrin::kSuccess) {
    std::fprintf(stderr, "usage: spacing_rate TEXT\n");
    return 2;
  }
  size_t written = 0;
  size_t set = 0;
  size_t right = 0;
  for (std::string line; std::getline(file, line);) {
    std::u16string text = models::ToUtf16(line);
    const Blanks blanks = BlanksOf(text);
    std::erase(text, u' ');
    kavrin::WideString spaced;
    if (analyzer.AdjustAutoSpacing(kavrin::WideString(text), &spaced) != kavrin::kSuccess) return 1;
    const Blanks found = BlanksOf(spaced);
    written += blanks.size();
    set += found.size();
    for (const size_t blank : found) right += blanks.count(blank);
  }
  if (written == 0 || set == 0) return 1;
  std::printf("%zu blanks: %.1f %% are back; %.1f %% of those set are right\n", written, 100.0 * right / written,
              100.0 * right / set);
  return 0;
}
