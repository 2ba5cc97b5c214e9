#pragma once

#include <span>
#include <string_view>

#include "wesra/records.h"

namespace kavrin::wesra {

struct Keyword {
  int word = 0;  // its place in the sentence
  // That of IndexTerm; P part of a compound or a mixed word, Q two of them, D all parts of a mixed word with
  // Options::compound_delimiter between them, p 대학 of 대학교, S stop word to keep.
  char type = 0;
  FixedString<81> text;
  // The bytes of the written word that it comes from; size 0 when the word spells it otherwise (돕 in 도와).
  int begin = 0;
  int size = 0;
  const KWord* analysis = nullptr;  // as that of IndexTerm
};

inline constexpr size_t kMaxKeywords = 99;

// The keywords of a sentence: nouns, the parts of compounds and mixed words, and other stems, as the keyword options
// say. Text and keywords are UTF-8 with Options::input_code 2, and whenever the text as a whole is UTF-8. Answers how
// many there are.
//
// Options::compound_parts: 1 gives the smallest nouns of a compound, 2 also those that several of them make (민주주의
// of 민주주의국가), 3 also the parts of long known nouns.
size_t FindKeywords(std::string_view sentence, std::span<Keyword> out, Work* work);

// The places in the text where its keywords stand first. One that the text doesn't have as it is (먹다 in 먹었다) gets
// the beginning of the text, in its length.
size_t FindKeywordPlaces(std::string_view text, std::span<std::string_view> out, Work* work);

}  // namespace kavrin::wesra
