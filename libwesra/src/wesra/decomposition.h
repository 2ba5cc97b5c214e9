#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// Cuts compound nouns into the nouns that they are made of. Most compounds are in no lexicon.
namespace kavrin::wesra {

struct Decomposition {
  static constexpr int kMaxPieces = 15;  // the last one takes what is left

  // P known noun, K unknown, D part of a known compound.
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

// Whether the best way leaves no unknown part.
bool IsCompoundNoun(std::string_view ksc_word);

}  // namespace kavrin::wesra
