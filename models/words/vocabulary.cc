#include "words/vocabulary.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <unordered_map>
#include <unordered_set>

#include "common/ink_file.h"
#include "common/word_sets.h"
#include "lm/locale.h"

namespace models {

namespace {

constexpr size_t kMostLetters = 5;
// Words have values from 0 on, pieces from here down.
constexpr int32_t kPiece = -2;
constexpr int32_t kName = 64;
constexpr int32_t kMostSurprise = 60;  // in quarters of a bit

// Tells how rare the last letter of a piece is behind those before it.
class Surprise {
 public:
  // The piece is what the path search has of a word by then.
  void Add(const std::u16string& piece) {
    ++pieces_[piece];
    ++before_[Before(piece)];
  }
  int32_t of(const std::u16string& piece) const {
    const double times = static_cast<double>(before_.at(Before(piece))) / pieces_.at(piece);
    return std::min(kMostSurprise, static_cast<int32_t>(std::lround(4 * std::log2(times))));
  }
  const std::unordered_map<std::u16string, int>& pieces() const { return pieces_; }

 private:
  // Short pieces begin a word, others may stand anywhere.
  static std::u16string Before(const std::u16string& piece) {
    return (piece.size() < kMostLetters ? u"^" : u"") + piece.substr(0, piece.size() - 1);
  }

  std::unordered_map<std::u16string, int> pieces_;
  std::unordered_map<std::u16string, int> before_;
};

std::vector<std::byte> NoWords(const std::string& path) {
  std::fprintf(stderr, "%s: no words\n", path.c_str());
  return {};
}

}  // namespace

std::vector<std::byte> MakeVocabulary(const std::string& path, kavrin::lm::LanguageRange::Language language) {
  std::vector<support::Word> words;
  std::unordered_set<std::u16string> small_words;
  Surprise surprise;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    const std::u16string written = ToUtf16(line);
    const std::u16string word(kavrin::lm::Locale::StrLwr(kavrin::WideString(written), language).view());
    // Single letters aren't looked up.
    if (word.size() < 2) continue;
    if (word == written) small_words.insert(word);
    for (size_t end = 2; end <= word.size(); ++end) {
      const size_t size = std::min(end, kMostLetters);
      surprise.Add(word.substr(end - size, size));
    }
    words.push_back({word});
  }
  if (words.empty()) return NoWords(path);
  for (support::Word& word : words) {
    word.value =
        (word.text.size() <= kMostLetters ? surprise.of(word.text) : 0) + (small_words.contains(word.text) ? 0 : kName);
  }
  words.push_back({u" ", 0});
  // Of equal texts the first one counts.
  for (const auto& [piece, count] : surprise.pieces()) words.push_back({piece, kPiece - surprise.of(piece)});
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
