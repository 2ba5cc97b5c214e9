#pragma once

#include <cstdint>

namespace line_engine {

// Guesses by its height what kind of character a box holds, from boxes whose kind is known: small ones, those with an
// ascender, and so on.
struct LetterHeight {
  int16_t top;
  int16_t bottom;
  int16_t height;  // 0: there is none
  int16_t count;   // of the letters that it is the mean of
};

enum class LetterCase { kMiddle = 1, kAscending = 2, kDescending = 8 };

// How many of the five known boxes fit if the character is of this kind.
int CountHeightVotes(const LetterHeight (&known)[5], const LetterHeight& character, LetterCase kind);

}  // namespace line_engine
