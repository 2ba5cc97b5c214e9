#pragma once

#include <span>
#include <string_view>

#include "wesra/records.h"

namespace kavrin::wesra {

struct Keyword {
  int word = 0;   // its place in the sentence
  char type = 0;  // that of IndexTerm; P part of a compound or a mixed word, Q two of them, S stop word to keep
  FixedString<81> text;
};

inline constexpr size_t kMaxKeywords = 99;

// The keywords of a sentence: nouns, the parts of compounds and mixed words, and other stems, as the keyword options
// say. Text and keywords are UTF-8 with Options::input_code 2, and whenever the text as a whole is UTF-8. Answers how
// many there are.
size_t FindKeywords(std::string_view sentence, std::span<Keyword> out, Work* work);

}  // namespace kavrin::wesra
