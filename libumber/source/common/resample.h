#pragma once

#include "common/records.h"

// Strokes of few, evenly spaced points that keep their sharp corners; and the ink of one character cut out of a line.
namespace umber {

inline constexpr int kMaxSimplePoints = 24;

// Every stroke gets kFeaturePoints points, the first and last ones as they were. A stroke has at most 500 before.
void newSimplyLine(engData& data);
// After newSimplyLine: the index that point i, or the one before it, had in the stroke until then. These indexes stand
// behind the stroke's points, from kSourceIndexes on.
inline constexpr int kSourceIndexes = 500;
int SourceIndex(const engStroke& stroke, int i);
// The same with 3 to kMaxSimplePoints points and without that index.
void CustomSimplyLine(engData& data, int n);
// Spaces 3 to kMaxSimplePoints points anew.
void RegulateSamplePts(tagKAVPOINTB* points, int n);

// Copies of the whole ink, or of the strokes first to end - 1 with points counted from 0. False, with nothing written,
// when there are too many strokes or points (500, a part 499), or none in a part.
bool Ink2InkC(tagKAVINKC& compact, const tagKAVINK& ink);
bool Ink2InkC2(const tagKAVINK& ink, int first, int end, tagKAVINKC& compact);

// Removes the dots that a bouncing pen leaves beside the strokes. Only for scripts that have none.
void RemoveSlips(tagKAVINK& ink);
// The same for a single character, also without the serifs that some write, as print has them: short strokes at the
// ends of long ones. Ticks and sound marks stand elsewhere.
void RemoveSlipsAndSerifs(tagKAVINK& ink);

}  // namespace umber
