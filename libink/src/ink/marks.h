#pragma once

#include "hwr/trace.h"

namespace kavrin::ink {

// Takes an attribute bit from all marks; those that have no other go.
inline void RemoveMarks(hwr::Trace& trace, int32_t bit) {
  auto* kept = trace.begin();
  for (hwr::Point point : trace) {
    if (hwr::Trace::IsMark(point) && (point.y & bit) != 0) {
      point.y &= ~bit;
      if (point.y == 0) continue;
    }
    *kept++ = point;
  }
  trace.Erase(kept, trace.end());
}

// Closes the trace with a mark that has the bit. An empty trace stays empty.
inline void MarkEnd(hwr::Trace& trace, int32_t bit) {
  if (trace.empty()) return;
  if (hwr::Trace::IsMark(trace.back())) {
    trace.back().y |= bit;
  } else {
    trace.PushBack(hwr::Trace::Mark(bit));
  }
}

}  // namespace kavrin::ink
