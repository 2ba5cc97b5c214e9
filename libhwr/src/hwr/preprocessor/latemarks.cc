#include "hwr/preprocessor/latemarks.h"

#include <algorithm>
#include <cstdlib>
#include <span>

#include "hwr/preprocessor/standardink.h"

namespace kavrin::hwr {

namespace {

struct Stroke {
  ConstRange range;  // with its mark
  Rect box;

  int64_t middle() const { return (int64_t{box.left} + box.right) / 2; }
};

// Where the last stroke belongs: its own place, or right behind an earlier one.
size_t FindPlace(std::span<const Stroke> strokes) {
  // The pen must have gone on so far; else the letter isn't finished, as an H before its bar.
  constexpr int64_t kGoneOn = StandardInk::kCharSize / 2;
  const size_t last = strokes.size() - 1;
  const Stroke& late = strokes[last];
  size_t place = last;
  int64_t nearest = INT64_MAX;
  int64_t right = INT32_MIN;
  for (size_t i = last; i-- > 0;) {
    const Stroke& other = strokes[i];
    const int64_t distance = std::abs(other.middle() - late.middle());
    if (distance < nearest) {
      nearest = distance;
      place = right - late.middle() > kGoneOn ? i + 1 : last;
    }
    right = std::max(right, other.middle());
  }
  return place;
}

}  // namespace

Result LateMarks::Run(Trace& trace) {
  // An open stroke at the end would swallow the next one.
  if (trace.empty() || !Trace::IsMark(trace.back())) return kSuccess;
  MutableArray<Stroke> strokes;
  bool in_order = true;
  for (const Point* p = trace.begin(); p != trace.end();) {
    const Point* const mark = std::find_if(p, static_cast<const Point*>(trace.end()), Trace::IsMark);
    const Point* const end = std::find_if_not(mark, static_cast<const Point*>(trace.end()), Trace::IsMark);
    const ConstRange range{p, end};
    if (!strokes.PushBack({range, Trace::GetPointBound(range)})) return KAVRIN_FAIL(kOutOfMemory);
    const size_t place = FindPlace({strokes.begin(), strokes.size()});
    in_order &= place + 1 == strokes.size();
    std::rotate(strokes.begin() + place, strokes.end() - 1, strokes.end());
    p = end;
  }
  if (in_order) return kSuccess;
  Trace ordered;
  if (!ordered.Reserve(trace.size())) return KAVRIN_FAIL(kOutOfMemory);
  for (const Stroke& stroke : strokes) (void)ordered.Append(stroke.range.begin(), stroke.range.end());
  trace = std::move(ordered);
  return kSuccess;
}

}  // namespace kavrin::hwr
