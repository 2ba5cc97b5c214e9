#pragma once

#include <algorithm>
#include <utility>

#include "hwr/trace.h"

namespace kavrin::hwr {

// Brings the strokes of a trace, each with its marks, into another order. `Stroke` begins with the stroke's range and
// its box. `sort` gets an array of them and answers whether it has changed nothing. Without memory, kOutOfMemory and an
// unchanged trace.
template <typename Stroke, typename Sort>
Result SortStrokes(Trace& trace, const Sort& sort) {
  // An open stroke at the end would swallow the next one.
  if (trace.empty() || !Trace::IsMark(trace.back())) return kSuccess;
  MutableArray<Stroke> strokes;
  for (const Point* p = trace.begin(); p != trace.end();) {
    const Point* const mark = std::find_if(p, static_cast<const Point*>(trace.end()), Trace::IsMark);
    const Point* const end = std::find_if_not(mark, static_cast<const Point*>(trace.end()), Trace::IsMark);
    const ConstRange range{p, end};
    if (!strokes.PushBack({range, Trace::GetPointBound(range)})) return KAVRIN_FAIL(kOutOfMemory);
    p = end;
  }
  if (sort(strokes)) return kSuccess;
  Trace ordered;
  if (!ordered.Reserve(trace.size())) return KAVRIN_FAIL(kOutOfMemory);
  for (const Stroke& stroke : strokes) (void)ordered.Append(stroke.range.begin(), stroke.range.end());
  trace = std::move(ordered);
  return kSuccess;
}

}  // namespace kavrin::hwr
