/*
 * Finds tiny strokes that lie on the line of the stroke before or after and takes them out of the
 * trace. Run measures the ink first, since its size decides what is tiny and what is near. It then
 * moves the strokes that stay to the front of the same trace and cuts off the rest at the end.
 */
#include "hwr/preprocessor/strayink.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "hwr/preprocessor/standardink.h"

namespace kavrin::hwr {
namespace {

double DistanceToLine(const Point& p, const Point& a, const Point& b) {
  const double dx = double(b.x) - a.x;
  const double dy = double(b.y) - a.y;
  const double x = double(p.x) - a.x;
  const double y = double(p.y) - a.y;
  const double square = dx * dx + dy * dy;
  // Held to 0..1, so that beyond an end the distance is to that end.
  const double along = square == 0 ? 0 : std::clamp((x * dx + y * dy) / square, 0.0, 1.0);
  return std::hypot(x - along * dx, y - along * dy);
}

bool IsNear(const Point& point, const Range& stroke, double distance) {
  const Point* before = stroke.begin();
  return std::any_of(stroke.begin(), stroke.end(),
                     [&](const Point& p) { return DistanceToLine(point, *std::exchange(before, &p), p) <= distance; });
}

// Whether a dot lies on a stroke. That of an i may touch the top of its stem.
bool LiesOn(const Rect& dot, const Range& stroke, double near) {
  const Rect box = Trace::GetPointBound(stroke);
  const int64_t height = box.Height();
  const bool is_stem = height > box.Width();
  // Only the top quarter of a stem and what is above it are spared: on a stem 40 high that begins
  // at row 20, dots that begin above row 30.
  if (is_stem && 4 * (int64_t{dot.top} - box.top) < height) return false;
  return IsNear(dot.GetCenter(), stroke, near);
}

}  // namespace

bool LiesAlong(const Range& stroke, const Range& other, double distance) {
  return std::all_of(stroke.begin(), stroke.end(), [&](const Point& p) { return IsNear(p, other, distance); });
}

Result StrayInk::Run(Trace& trace) {
  const double size = context_->languages.single_character ? StandardInk::kCharacterSide : StandardInk::kCharSize;
  const Rect ink = Trace::GetPointBound(trace.All());
  const int64_t side = std::max(ink.Width(), ink.Height());
  // For a line at least 60 high this is 3, and a dot may measure up to 5.1; ink of 8 gets 0.4.
  const double near = std::min(size, double(side)) / 20;  // a small colon isn't blown up
  const Segment strokes(trace, Trace::kAnyMark);
  const auto is_dot = [&](const Range& stroke) {
    if (!Trace::HasPoints(stroke)) return false;
    const Rect box = Trace::GetPointBound(stroke);
    return std::max(box.Width(), box.Height()) <= 1.7 * near;
  };
  Point* kept = trace.begin();
  Range last = {nullptr, nullptr};  // the stroke before this one that stays
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    const Range& stroke = strokes[i];
    if (is_dot(stroke)) {
      const Rect dot = Trace::GetPointBound(stroke);
      const bool is_stray =
          (!last.empty() && LiesOn(dot, last, near)) || (i + 1 < strokes.size() && LiesOn(dot, strokes[i + 1], near));
      // If the index can't be stored the dot stays, so that ink and context agree.
      if (is_stray && context_->stray_strokes.PushBack(i)) continue;
    }
    Point* const begin = kept;
    // With the mark that closes it.
    kept = std::copy(stroke.begin(), std::min(stroke.end() + 1, trace.end()), kept);
    // Points into the moved copy, since later copies may overwrite the old place.
    last = {begin, begin + stroke.size()};
  }
  if (!context_->stray_strokes.empty()) trace.Erase(kept, trace.end());
  return kSuccess;
}

}  // namespace kavrin::hwr
