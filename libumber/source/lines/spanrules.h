#pragma once

#include "lines/erunon.h"

// What the layout of its strokes says about a reading. The rules change distances and never add candidates. They look
// at the features in the engine state, so the span must be the one read last.
namespace umber {

// Confirms readings whose strokes lie as that character is written. before: the best code of the span read before.
// alone: what the stroke in front of the last one is by itself.
void RUNON_AlnumDistRegulation(const RunonSpan& span, char16_t before, char16_t alone);

// Makes letters dearer that may be a diacritic, a cedilla or a part of their neighbour. height: that of the ink.
void RUNON_LatinDistRegulation(const RunonSpan& span, char16_t before, int height);

// Percent of the shorter of two ranges that the other one covers.
int RUNON_OverlapRatio(int a0, int a1, int b0, int b1);
// Confirms a reading whose last two strokes overlap as they should.
void RUNON_OverlapedCharRegulation(const RunonSpan& span);

}  // namespace umber
