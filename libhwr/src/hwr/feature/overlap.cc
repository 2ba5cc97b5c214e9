#include "hwr/feature/overlap.h"

#include "hwr/feature/mainsub.h"
#include "hwr/feature/steptree.h"

namespace kavrin::hwr {
namespace {

enum Sides : uint32_t { kBefore = 1, kBehind = 2, kBoth = 3 };

// Rows are columns of the ink with x and y exchanged.
template <bool kRows>
Point Turn(const Point& p) {
  return kRows ? Point{p.y, p.x, 0} : p;
}
template <bool kRows>
Rect Turn(const Rect& r) {
  return kRows ? Rect{r.top, r.left, r.bottom, r.right} : r;
}

// Adds the sides of a point on which the steps from `first` up to `last` pass in its column, or row.
template <bool kRows>
void AddSides(std::span<const Point> points, const StepTree& steps, uint32_t point, uint32_t first, uint32_t last,
              uint32_t& sides) {
  const Point p = Turn<kRows>(points[point]);
  // Of what crosses the column, only boxes that reach to a side still missing.
  const auto may_hold = [&](const Rect& rect) {
    const Rect box = Turn<kRows>(rect);
    return box.left <= p.x && p.x <= box.right &&
           (((sides & kBefore) == 0 && box.top < p.y) || ((sides & kBehind) == 0 && box.bottom >= p.y));
  };
  steps.Find(first, last, may_hold, [&](uint32_t k) {
    const int64_t middle = (int64_t{Turn<kRows>(points[k]).y} + Turn<kRows>(points[k + 1]).y) / 2;
    sides |= p.y > middle ? kBefore : kBehind;
    return sides == kBoth;
  });
}

}  // namespace

Result OverLap::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  const WritingPoints points(trace, strokes);
  const StepTree steps(points, MainSub::kLimitPointSize);
  auto items = MakeArray<OverLap>(points.size());
  if (!points.complete() || !steps.complete() || items == nullptr) return kSuccess;

  const std::span<const Point> all = points.all();
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    const uint32_t first = points.first(i);
    const uint32_t behind = points.first(i + 1);
    for (uint32_t k = first; k < behind; ++k) {
      uint32_t column = 0;
      AddSides<false>(all, steps, k, 0, first, column);
      AddSides<false>(all, steps, k, behind, points.size(), column);
      uint32_t row = 0;
      AddSides<true>(all, steps, k, 0, first, row);
      AddSides<true>(all, steps, k, behind, points.size(), row);
      // Without the steps k - 1 and k, which meet in the point.
      uint32_t self = 0;
      if (k > first) AddSides<false>(all, steps, k, first, k - 1, self);
      AddSides<false>(all, steps, k, k + 1, behind, self);
      (*items)[k] = {(row & kBefore) != 0,    (row & kBehind) != 0,  (column & kBefore) != 0,
                     (column & kBehind) != 0, (self & kBefore) != 0, (self & kBehind) != 0};
    }
  }
  (void)map.Store(items.release());
  return kSuccess;
}

}  // namespace kavrin::hwr
