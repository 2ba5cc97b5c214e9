// Writes texts with the letters of a writer, and tells where each letter lies in the word's string.
//
//   Composer composer(number);
//   if (composer.Write(pen, composer.MakeText(words), lowlevel::kEnglish)) AddLetters(composer.word(), &letters);
#pragma once

#include <random>
#include <string>
#include <vector>

#include "common/joined.h"
#include "cursive/spelled_word.h"

namespace models {

class Composer {
 public:
  explicit Composer(unsigned number) : random_(number + 1) { random_.discard(2); }

  size_t Below(size_t n) { return (random_() >> 8) % n; }
  // Something to write: mostly a word, but also capitals, numbers and signs.
  std::string MakeText(const std::vector<std::string>& words);
  // A word with one letter exchanged for an accented one of these.
  std::string MakeAccentedText(const std::vector<std::string>& words, const std::string& accented);
  // In some style. False when the pen lacks a letter or the letters can't be told apart.
  bool Write(const JoinedPen& pen, const std::string& text, int language);
  const SpelledWord& word() const { return word_; }

 private:
  std::minstd_rand random_;  // gives the same numbers everywhere
  SpelledWord word_;
};

}  // namespace models
