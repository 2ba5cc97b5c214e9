/*
 * Prepares a pen trace in place, by the steps that `mode` switches on. Duplicate points go first,
 * then the trace is moved, marks in a row become one, and leading dots are put behind the first
 * longer stroke. A trace without points, or a step that fails, ends the run with kInvalidArgument.
 */
#include "hwr/preprocessor/cleanup.h"

#include <algorithm>
#include <functional>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {

Result CleanUp::Run(Trace& trace) {
  mapper.MakeIdentical(&trace);
  if (!Trace::HasPoints(trace.All())) return KAVRIN_FAIL(kInvalidArgument);
  if ((mode & kRemoveDuplicates) && Analyzer::RemoveDuplicatedPoint(&trace, mapper) != kSuccess) {
    return KAVRIN_FAIL(kInvalidArgument);
  }
  if (mode & kMoveToOrigin) trace.Move({1, 1, 0});
  if ((mode & kRemoveEventError) && RemoveEventError(trace) != kSuccess) return KAVRIN_FAIL(kInvalidArgument);
  if ((mode & kRemoveFirstDot) && RemoveFirstDot(trace) != kSuccess) return KAVRIN_FAIL(kInvalidArgument);
  return kSuccess;
}

Result CleanUp::RemoveEventError(Trace& trace) {
  Point* kept = trace.begin();
  for (const Point* p = trace.begin(); p != trace.end(); ++p) {
    // Of marks in a row the last one is kept.
    const bool is_repeated = Trace::IsMark(*p) && p + 1 != trace.end() && Trace::IsMark(p[1]);
    if (!is_repeated) *kept++ = *p;
  }
  trace.Erase(kept, trace.end());
  // Without memory the stroke stays open, which later stages know.
  if (!trace.empty() && !Trace::IsMark(trace.back())) trace.PushBack(Trace::Mark(Trace::kEndStroke));
  return kSuccess;
}

Result CleanUp::RemoveFirstDot(Trace& trace) {
  if (trace.size() < 2) return kFailed;
  // The rotation takes the stroke's mark along, so the last stroke needs one too.
  if (!Trace::IsMark(trace.back()) && !trace.PushBack(Trace::Mark(Trace::kEndStroke))) return kOutOfMemory;
  for (const Range& stroke : Segment(trace, Trace::kAnyMark)) {
    if (std::count_if(stroke.begin(), stroke.end(), std::not_fn(Trace::IsMark)) < 2) continue;
    // Dot, line, dot becomes line, dot, dot: no point is lost.
    std::rotate(trace.begin(), stroke.begin(), stroke.end() + 1);
    return kSuccess;
  }
  return kFailed;
}

}  // namespace kavrin::hwr
