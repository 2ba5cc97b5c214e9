#pragma once

#include <utility>

#include "hwr/trace.h"

namespace kavrin::ink {

// Appends to an array that may become long: it grows by a factor, not by the array's small step.
template <typename T>
bool Push(MutableArray<T>& array, T value) {
  if (array.size() == array.capacity() && !array.Reserve(2 * size_t{array.size()} + 4)) return false;
  return array.PushBack(std::move(value));
}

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
    Push(trace, hwr::Trace::Mark(bit));
  }
}

}  // namespace kavrin::ink
