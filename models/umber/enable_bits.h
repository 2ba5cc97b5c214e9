#pragma once

#include <cstdint>

// The rules for look-alikes that the templates of a Latin letter, digit or sign, a kana or a Bopomofo letter switch on.
// Most rules help some shapes and harm others, so a rule is on where it repaired more characters than it broke.
namespace models {

inline uint8_t EnableBitsOf(char16_t character, int strokes) {
  struct Row {
    char16_t character;
    int strokes;
    uint8_t bits;
  };
  constexpr Row kRows[] = {
#include "umber/enable_bits.inc"
#include "umber/kana_bits.inc"
      {0, 0, 0},
  };
  for (const Row& row : kRows) {
    if (row.character == character && row.strokes == strokes) return row.bits;
  }
  return 0;
}

}  // namespace models
