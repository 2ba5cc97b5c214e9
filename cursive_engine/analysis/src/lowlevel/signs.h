// Whether a stretch of the trajectory is a sign: a slash, a fraction line, or two strokes that make one.
#pragma once

#include <cstdint>

namespace lowlevel {

// Leaves out hooks at both ends.
void FindStraightPart(const int16_t* x, const int16_t* y, int* first, int* last);
bool chk_slash(const int16_t* x, const int16_t* y, int first, int last, int min_height, bool exact);
bool MayBeFrline(const int16_t* x, const int16_t* y, int first, int last, int min_width);

enum Sign { kNoSign, kShortStrokes, kCrossedLine, kParallelLines };
Sign chk_sign(const int16_t* x, const int16_t* y, int first, int last, int min_width, int line_height);

}  // namespace lowlevel
