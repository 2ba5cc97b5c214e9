#pragma once

#include <span>
#include <string_view>

#include "wesra/records.h"

// The stems of a sentence that may become index terms. Texts are KS C 5601.
namespace kavrin::wesra {

struct IndexTerm {
  int word = 0;  // its place in the sentence
  // N noun, 1 one of one syllable, C compound, K unknown, 2 and 3 guessed, L very long; V and v predicates, v with a
  // particle; a adverb, d determiner, i interjection, W unknown; # digits, % with Hangul, A letters, @ and * other
  // mixed words; ` symbols; I the word itself.
  char type = 0;
  FixedString<kMaxWord> text;
  const KWord* analysis = nullptr;  // until the next sentence; null for whole words
};

inline constexpr size_t kMaxIndexTerms = 100;

// Spaces and analyses a sentence and collects its terms as the keyword options say; answers how many. Of a word's equal
// terms one is left, with `by_type` one for each type. work->out has the analysed sentence, with its texts in Johab.
size_t CollectIndexTerms(std::string_view sentence, bool by_type, std::span<IndexTerm> out, Work* work);

}  // namespace kavrin::wesra
