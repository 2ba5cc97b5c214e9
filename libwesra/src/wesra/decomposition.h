#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// Cuts compound nouns into the nouns that they are made of. Most compounds are in no lexicon.
namespace kavrin::wesra {

class WordFile;

struct Decomposition {
  static constexpr int kMaxPieces = 15;  // the last one takes what is left

  // P known noun, K unknown, D part of a known compound; s stop word to keep, S other stop word.
  char types[kMaxPieces] = {};
  uint8_t lengths[kMaxPieces] = {};  // bytes
  int count = 0;
  int score = 0;  // lower is better

  bool HasUnknown() const;
};

inline constexpr size_t kMaxDecompositions = 49;

// Writes the ways to cut a word in KS C 5601, best first, as far as there is room; answers how many. A word of mixed
// scripts has one, the longest words are one piece. `out` has room for one at least.
size_t DecomposeNoun(std::string_view ksc_word, std::span<Decomposition> out);

// The best way as an index wants it: a company's name is split in front of its business (대한전선), and parts that are
// in the list of stop words say so; null for no list.
void DecomposeTerm(std::string_view ksc_word, const WordFile* stop_words, Decomposition* out);

// Whether the best way leaves no unknown part.
bool IsCompoundNoun(std::string_view ksc_word);

}  // namespace kavrin::wesra
