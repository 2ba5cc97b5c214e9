#pragma once

#include "lines/spanreader.h"

namespace umber {

// A word of Latin letters, digits and signs.
struct RunonWord {
  int length = 0;
  char16_t codes[kMaxStrokes];
  int strokes[kMaxStrokes + 1] = {};  // character i has the strokes strokes[i] to strokes[i + 1] - 1
};

// Rewrites letters and digits so that the word is of one kind (all small, all capitals, a capital and small letters,
// digits, or digits beside letters of one case), and then what doesn't fit by its height. A single character is judged
// by its size and place in the writing area.
void RUNON_PostProcessing(const tagKAVRC& rc, const SpanReader& reader, RunonWord& word);

}  // namespace umber
