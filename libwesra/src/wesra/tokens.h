#pragma once

#include <string_view>

#include "wesra/records.h"

// The result of an analysis as lists of morphemes, for programs that look at more than the best analysis.
namespace kavrin::wesra {

// Tags: N noun, A characters that aren't Hangul, B D L modifiers, V predicate, W auxiliary verb, s noun suffix, j
// particle, c copula, t other verb suffix, f pre-final ending, e ending, Q q symbols. Expanded ones also P, U, M (as
// nouns are coded) and J for adjectives.
struct Token {
  char tag = 0;
  std::string_view text;  // in the output code
};

struct TokenList {
  static constexpr int kMost = 15;
  int count = 0;
  Token tokens[kMost];
  uint8_t code = 0;
  uint8_t pattern = kNoPattern;
  double score = 0;
};

struct WordTokens {
  static constexpr int kMost = 7;
  const ZelmWord* word = nullptr;
  int count = 0;
  TokenList lists[kMost];
};

// All of a sentence. It owns the texts and must not move.
struct SentenceTokens {
  SentenceTokens() = default;
  SentenceTokens(const SentenceTokens&) = delete;
  SentenceTokens& operator=(const SentenceTokens&) = delete;

  char type = 'T';
  int count = 0;
  WordTokens words[kMaxWords];

  // Texts beyond this room are left out.
  size_t used = 0;
  char texts[32768];
};

// Reads the tokens of the sentence that was analysed last; Options::divide_mixed and expand_parts say how.
void ReadTokens(const Work& work, SentenceTokens* tokens);

}  // namespace kavrin::wesra
