#pragma once

#include "hwr/trace.h"

namespace kavrin::hwr {

// The points where the pen turned from going down to going up: the feet of letters, the bottoms of bows. All strokes
// count as one. Of several points on the same row the first one stands for the turn. False without memory.
inline bool GetBottomPoints(const Trace& trace, Trace& bottoms) {
  bottoms.Clear();
  const Point* last = nullptr;
  const Point* lowest = nullptr;
  for (const Point& p : trace) {
    if (Trace::IsMark(p)) continue;
    if (last != nullptr && p.y > last->y) lowest = &p;
    if (last != nullptr && p.y < last->y) {
      if (lowest != nullptr && !bottoms.PushBack(*lowest)) return false;
      lowest = nullptr;
    }
    last = &p;
  }
  return true;
}

}  // namespace kavrin::hwr
