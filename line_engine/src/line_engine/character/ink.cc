/*
 * Measures the bounding box of ink and counts its strokes in one pass, up to the end mark or the
 * limit.
 */
#include "line_engine/ink.h"

#include <algorithm>

namespace line_engine {

int MeasureInk(const InkPoint* ink, int limit, InkBox* box) {
  *box = {};
  if (limit < 0) limit = 4096;
  int strokes = 0;
  bool found = false;
  for (int i = 0; i < limit && !ink[i].IsInkEnd(); i++) {
    if (ink[i].IsMark()) {
      // Marks before the first point count for nothing.
      strokes += found;
      continue;
    }
    const auto x = static_cast<int16_t>(ink[i].X()), y = static_cast<int16_t>(ink[i].Y());
    if (!found) *box = {x, y, x, y};
    found = true;
    *box = {std::min(box->left, x), std::min(box->top, y), std::max(box->right, x), std::max(box->bottom, y)};
  }
  return strokes;
}

}  // namespace line_engine
