#pragma once

#include "common/records.h"

namespace umber {

// The box of the points from to to - 1. Coordinates aren't negative: right and bottom start at 0.
inline void PREP_GetBoundingRectangle(const tagKAVPOINT* points, int from, int to, tagKAVRECT& rect) {
  rect = {32767, 32767, 0, 0};
  for (int i = from; i < to; ++i) {
    rect.nTop = std::min(rect.nTop, points[i].y);
    rect.nLeft = std::min(rect.nLeft, points[i].x);
    rect.nRight = std::max(rect.nRight, points[i].x);
    rect.nBottom = std::max(rect.nBottom, points[i].y);
  }
}

}  // namespace umber
