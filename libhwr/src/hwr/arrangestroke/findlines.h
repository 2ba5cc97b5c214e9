#pragma once

#include "hwr/trace.h"

namespace kavrin::hwr {

// How the letters of a line are written.
enum LineForm {
  kLeftToRight,
  kJoined,  // from left to right, a word in one go
  kRightToLeft,
  kStacked,  // from left to right, with parts above each other
  kAlone,    // a line is one letter
};

// Finds the strokes of each line, from top to bottom, in an ink whose strokes all have points. Lines may touch, slope
// and reach into each other: what counts is how high most of each stroke lies, and that people write a line after the
// other. False without memory, and for ink that is no text.
bool FindLines(const Trace& ink, LineForm form, MutableArray<MutableArray<int32_t>>& lines);

}  // namespace kavrin::hwr
