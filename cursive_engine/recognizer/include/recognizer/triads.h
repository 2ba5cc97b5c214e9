// How usual a letter is behind the two before it, in one language. It keeps strings of letters that no word list has
// from looking like anything but words.
//
//   const Triads triads(language, words);
//   uint16_t state = 0;                              // at a word's start
//   int usual = triads.Rate('t', &state);            // 0 to 3, or -1 for what is no letter; now for the next letter
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "dictionary/pzdict.h"

namespace recognizer {

class Triads {
 public:
  Triads() = default;
  // Counts them in a word list. Compact ones have too many words to walk through: they give no triads.
  Triads(int language, const dictionary::PzDict& words);

  // Reads a file of triads. False, and nothing changes, when it is broken.
  bool Load(int language, std::span<const std::byte> file);

  bool empty() const { return table_.empty(); }
  // Not for an empty table.
  int Rate(uint8_t symbol, uint16_t* state) const;

 private:
  uint8_t classes_[256] = {};
  std::vector<uint8_t> table_;  // two bits for each of 40 * 40 * 40 triads
};

// The class that a character has in a language's triads: 1 for a blank, 2 to 27 for the letters, 0 for none.
int TriadClass(int language, uint8_t symbol);

}  // namespace recognizer
