// Remembers which words the user writes and which readings the user put others in the place of, and puts the readings
// of later words in a better order.
//
//   Learner learner(language);
//   learner.Replace("form", 60, "from", 58);                // the user chose "from"
//   int best = learner.Better({{"form", 60}, {"from", 58}});  // 1
//
// Weights are a recognition weight from 0 to 255, with kKnown for words of a dictionary and single characters.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace dictionary {

class Learner {
 public:
  static constexpr uint16_t kKnown = 0x4000;
  static constexpr size_t kMaxWord = 48;
  static constexpr size_t kMaxWords = 64001;

  struct Word {
    std::string text;
    uint16_t weight;  // without kKnown
    uint16_t uses;
    bool known;
    std::vector<uint32_t> replaced_by;  // how often << 16 | index of the word
  };
  struct Reading {
    std::string text;
    uint16_t weight;
  };

  explicit Learner(uint16_t language = 0) : language_(language ? language : 1) {}

  const std::vector<Word>& words() const { return words_; }

  // The user took the word as it is. Like Replace, false when it is full and for words that are empty or too long.
  bool Learn(std::string_view word, uint16_t weight);
  bool Replace(std::string_view old_word, uint16_t old_weight, std::string_view new_word, uint16_t new_weight);

  // The reading that should come first instead of the first; -1 when that is right.
  int Better(const std::vector<Reading>& readings) const;
  // All of them, the best first.
  std::vector<Reading> Sort(std::vector<Reading> readings) const;

  // The readers change nothing when they answer false. A file may end early, behind any word; an image in memory holds
  // all that it announces.
  [[nodiscard]] bool LoadFile(std::span<const std::byte> file);
  // The image tells its own length: the caller vouches that it is all there.
  [[nodiscard]] bool LoadImage(const void* image);
  // Language 0 keeps the one that it has. Empty for an empty learner.
  std::vector<std::byte> Save(uint16_t language = 0);

 private:
  [[nodiscard]] bool Load(std::span<const std::byte> image, bool may_end_early);
  int Find(std::string_view word) const;  // in any case; -1 when it isn't there
  int FindOrAdd(std::string_view word, uint16_t weight);
  std::vector<int> Score(const std::vector<Reading>& readings) const;

  std::vector<Word> words_;                     // only grows, because the words refer to each other by index
  std::unordered_map<std::string, int> index_;  // by the word in small letters
  uint16_t language_;
};

}  // namespace dictionary
