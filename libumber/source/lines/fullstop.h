#pragma once

#include "lines/spanreader.h"

namespace umber {

// Whether a stroke is a full stop, not the dot of an i. before: the character in front of it, its code and box; null
// for the first stroke of a word.
struct PreviousCharacter {
  char16_t code;
  tagKAVRECT box;
};
bool IsDot(const tagKAVRC& rc, const tagKAVRECT& stroke, const PreviousCharacter* before);

}  // namespace umber
