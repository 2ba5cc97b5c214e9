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
constexpr int32_t kRarity = 128;
constexpr int32_t kMostRarity = 15;
constexpr int32_t kUsualRarity = 8;  // where nobody knows which ones are common

// Tells how rare the last letter of a piece is behind those before it.
class Surprise {
 public:
  void Add(const std::u16string& piece, const std::u16string& before) {
    pieces_[piece].times += 1;
    pieces_[piece].before = before;
    before_[before] += 1;
  }
  int32_t of(const std::u16string& piece) const {
    const Piece& p = pieces_.at(piece);
    return std::min(kMostSurprise, static_cast<int32_t>(std::lround(4 * std::log2(before_.at(p.before) / p.times))));
  }
  std::vector<std::u16string> pieces() const {
    std::vector<std::u16string> list;
    for (const auto& [piece, p] : pieces_) list.push_back(piece);
    return list;
  }

 private:
  struct Piece {
    double times = 0;
    std::u16string before;
  };

  std::unordered_map<std::u16string, Piece> pieces_;
  std::unordered_map<std::u16string, double> before_;
};

// How often the beginning of a list, which has the most common words in front, must be doubled to reach each word.
std::unordered_map<std::u16string, int32_t> ReadRarities(const std::string& path) {
  std::unordered_map<std::u16string, int32_t> rarities;
  std::ifstream file(path);
  int32_t rank = 1;
  for (std::string line; std::getline(file, line); ++rank) {
    rarities.insert({ToUtf16(line), std::min(kMostRarity, static_cast<int32_t>(std::lround(std::log2(rank + 1))))});
  }
  return rarities;
}

std::vector<std::byte> NoWords(const std::string& path) {
  std::fprintf(stderr, "%s: no words\n", path.c_str());
  return {};
}

}  // namespace

std::vector<std::byte> MakeVocabulary(const std::string& path, const std::string& common,
                                      kavrin::lm::LanguageRange::Language language) {
  const std::unordered_map<std::u16string, int32_t> rarities = ReadRarities(common);
  const bool is_latin = kavrin::lm::Locale::IsLatin(language);
  std::vector<support::Word> words;
  std::unordered_set<std::u16string> small_words;
  Surprise surprise;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    const std::u16string written = ToUtf16(line);
    const std::u16string word(kavrin::lm::Locale::StrLwr(kavrin::WideString(written), language).view());
    // Single letters are looked up only where nothing parts words.
    if (word.size() < (language == kavrin::lm::LanguageRange::kJapanese ? 1 : 2)) continue;
    if (word == written) small_words.insert(word);
    for (size_t end = 2; end <= word.size(); ++end) {
      const size_t size = std::min(end, kMostLetters);
      const std::u16string piece = word.substr(end - size, size);
      // Short pieces begin a word, others may stand anywhere.
      surprise.Add(piece, (size < kMostLetters ? u"^" : u"") + piece.substr(0, size - 1));
    }
    // What the last two letters tell, where more of them are unheard of; also of the end.
    for (size_t end = 2; is_latin && end <= word.size() + 1; ++end) {
      const std::u16string piece =
          u" " + (end > 2 ? word.substr(end - 3, 2) : word.substr(0, 1)) + (end <= word.size() ? word[end - 1] : u' ');
      surprise.Add(piece, piece.substr(0, piece.size() - 1));
    }
    words.push_back({word});
  }
  if (words.empty()) return NoWords(path);
  for (support::Word& word : words) {
    std::u16string counted = word.text;  // the lists of common words have "dont"
    std::erase(counted, u'\'');
    const auto rarity = rarities.find(counted);
    word.value = (word.text.size() > 1 && word.text.size() <= kMostLetters ? surprise.of(word.text) : 0) +
                 (small_words.contains(word.text) ? 0 : kName) +
                 kRarity * (rarities.empty()           ? kUsualRarity
                            : rarity == rarities.end() ? kMostRarity
                                                       : rarity->second);
  }
  words.push_back({u" ", static_cast<int32_t>(std::log2(words.size()))});
  // Of equal texts the first one counts.
  for (const std::u16string& piece : surprise.pieces()) words.push_back({piece, kPiece - surprise.of(piece)});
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
