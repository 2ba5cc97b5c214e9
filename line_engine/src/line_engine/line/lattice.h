#pragma once

#include <cstdint>

#include "line_engine/limits.h"

namespace line_engine {

// What runs of blocks may be, and the texts that come of it. Codes are full-width, and a space is U+0020.

struct CellCandidate {
  uint16_t code;
  uint16_t distance;  // 0 to 10,000
};

// A run's candidates, best first; none where it can't be one character.
struct Cell {
  // Whether it may separate what stands around it, as in 3/4 or 1,5: two candidates are upright or slanted marks.
  bool IsSeparator() const;

  int count;
  CellCandidate candidates[10];
};

struct Lattice {
  Cell& At(int first, int last) { return cells[last][last - first]; }
  const Cell& At(int first, int last) const { return cells[last][last - first]; }

  Cell cells[kMaxStrokes][kMaxRun];
};

struct LineText {
  uint32_t cost;
  int length;
  uint16_t codes[kMaxLineCodes + 1];  // with a 0 at the end
  uint8_t ends[kMaxLineText + 1];     // each character's last block; spaces have none

  // The number among the characters of a place in the text.
  int CharacterAt(int place) const;
  int FirstBlockOf(int character) const { return character > 0 ? ends[character - 1] + 1 : 0; }
  bool HasSameCodes(const LineText& other) const;
};

// Best first.
struct LineTexts {
  int count = 0;
  LineText texts[kMaxLineTexts];
};

}  // namespace line_engine
