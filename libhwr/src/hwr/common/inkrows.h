#pragma once

#include "hwr/trace.h"

namespace kavrin::hwr {

// Counts how many pixels an ink has in each row of an image, without making one: as Analyzer::DrawTraceToImage draws
// all its steps with a pen of `pen_width`. Coordinates may be negative, but none lies beyond the image's size.
//
// False, and `counts` of no use, for what is better drawn: more than kMaxInkColumns, a pen wider than kMaxInkPen (or
// narrower than 1), a large scribble, a step that's too long to draw. Also without memory.
bool CountInkRows(const Trace& trace, int32_t columns, int32_t rows, int32_t pen_width, MutableArray<int32_t>& counts);

constexpr int32_t kMaxInkColumns = 1 << 14;
constexpr int32_t kMaxInkPen = 4;

}  // namespace kavrin::hwr
