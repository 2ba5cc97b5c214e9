#include "words/vocabulary.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <unordered_set>

#include "common/ink_file.h"
#include "common/word_sets.h"
#include "lm/locale.h"

namespace models {

namespace {

constexpr size_t kMostLetters = 5;
constexpr int32_t kPiece = -2;  // words have values from 0 on

std::vector<std::byte> NoWords(const std::string& path) {
  std::fprintf(stderr, "%s: no words\n", path.c_str());
  return {};
}

}  // namespace

std::vector<std::byte> MakeVocabulary(const std::string& path, kavrin::lm::LanguageRange::Language language) {
  std::vector<support::Word> words;
  std::unordered_set<std::u16string> pieces;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    const kavrin::WideString small = kavrin::lm::Locale::StrLwr(kavrin::WideString(ToUtf16(line)), language);
    const std::u16string word(small.view());
    // Single letters aren't looked up.
    if (word.size() < 2) continue;
    for (size_t end = 2; end <= word.size(); ++end) {
      const size_t size = std::min(end, kMostLetters);
      pieces.insert(word.substr(end - size, size));
    }
    words.push_back({word, 1});
  }
  if (words.empty()) return NoWords(path);
  words.push_back({u" ", 1});
  // Of equal texts the first one counts.
  for (const std::u16string& piece : pieces) words.push_back({piece, kPiece});
  return support::MakeWordHash(words);
}

std::vector<std::byte> MakeDictionary(const std::string& path) {
  std::vector<std::u16string> words;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    if (!line.empty()) words.push_back(ToUtf16(line));
  }
  return words.empty() ? NoWords(path) : support::MakeWordTree(std::move(words));
}

}  // namespace models
