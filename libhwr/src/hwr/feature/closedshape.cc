#include "hwr/feature/closedshape.h"

#include <algorithm>
#include <numeric>

#include "hwr/common/analyzer.h"
#include "hwr/feature/normalizevalue.h"
#include "hwr/feature/overlap.h"
#include "hwr/feature/steptree.h"
#include "hwr/feature/tracelength.h"
#include "porting/math.h"

namespace kavrin::hwr {
namespace {

// The side of c from the line a-b, 1 or -1; 0 on it.
int32_t Ccw(const Point& a, const Point& b, const Point& c) {
  int32_t area;
  (void)Analyzer::GetSignedArea(a, b, c, area);
  return (area > 0) - (area < 0);
}

// Whether p, which is known to lie on the line through a and b, lies between them.
bool IsBetween(const Point& a, const Point& b, const Point& p) {
  const bool has_length = a.x != b.x || a.y != b.y;
  return has_length && std::min(a.x, b.x) <= p.x && p.x <= std::max(a.x, b.x) && std::min(a.y, b.y) <= p.y &&
         p.y <= std::max(a.y, b.y);
}

// Marks the loops of stroke i: from the first point of a step to that of a later one that crosses it.
void ClosedByCross(const WritingPoints& points, const StepTree& steps, uint32_t i, ClosedShape::DataType& shapes) {
  const std::span<const Point> all = points.all();
  const uint32_t first = points.first(i);
  // From the last step back; the loops found so far reach back to `reach`.
  uint32_t reach = points.first(i + 1);
  for (uint32_t k = points.first(i + 1); k-- > first;) {
    if (k + 1 < points.first(i + 1) && k >= first + 2) {
      const Point& c = all[k];
      const Point& d = all[k + 1];
      const Rect box = {std::min(c.x, d.x), std::min(c.y, d.y), std::max(c.x, d.x), std::max(c.y, d.y)};
      const auto touches = [&](const Rect& r) {
        return r.left <= box.right && box.left <= r.right && r.top <= box.bottom && box.top <= r.bottom;
      };
      // The step before k meets it anyway.
      const uint32_t found = steps.Find(first, std::min(k - 1, reach), touches, [&](uint32_t earlier) {
        return ClosedShape::Intersect(all[earlier], all[earlier + 1], c, d);
      });
      if (found < std::min(k - 1, reach)) reach = found;
    }
    if (k >= reach) shapes[k] = ClosedShape::kCrossed;
  }
}

// Marks a stroke that runs back over itself and whose ends lie close together. The pointers are to its first values.
void ClosedBySelfOver(std::span<const Point> stroke, const OverLap::Item* items, const int32_t* lengths, int64_t size,
                      int32_t* shapes) {
  constexpr size_t kMinPoints = 6;
  // So many points may have no ink of the stroke above or below them.
  constexpr int64_t kMaxBare = 2;
  if (stroke.size() < kMinPoints) return;
  const auto is_bare = [](const OverLap::Item& item) { return !item.self_above && !item.self_below; };
  if (std::count_if(items, items + stroke.size(), is_bare) > kMaxBare) return;

  const int64_t length = std::accumulate(lengths, lengths + stroke.size(), int64_t{0});
  const int64_t gap = Math::Hypot(ClampToInt32(int64_t{stroke.back().x} - stroke.front().x),
                                  ClampToInt32(int64_t{stroke.back().y} - stroke.front().y));
  if (gap * 100 > length * 15 || length * 100 < size * 15 || gap * 10 > size * 4) return;
  std::fill_n(shapes, stroke.size(), ClosedShape::kSelfOver);
}

}  // namespace

Result ClosedShape::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  const WritingPoints points(trace, strokes);
  const StepTree steps(points, 0);
  auto shapes = MakeArray<ClosedShape>(points.size());
  if (!points.complete() || !steps.complete() || shapes == nullptr) return kSuccess;
  const auto* size = map.Find<NormalizeValue>();
  const auto* items = FindArray<OverLap>(map, points.size());
  const auto* lengths = FindArray<TraceLength>(map, points.size());
  if (size == nullptr || items == nullptr || lengths == nullptr) return KAVRIN_FAIL(kInvalidArgument);

  for (uint32_t i = 0; i < points.strokes(); ++i) {
    const uint32_t first = points.first(i);
    ClosedBySelfOver(points[i], items->begin() + first, lengths->begin() + first, size->rate, shapes->begin() + first);
    ClosedByCross(points, steps, i, *shapes);
  }
  (void)map.Store(shapes.release());
  return kSuccess;
}

bool ClosedShape::Intersect(const Point& a, const Point& b, const Point& c, const Point& d) {
  const int32_t side_c = Ccw(a, b, c);
  const int32_t side_d = Ccw(a, b, d);
  const int32_t side_a = Ccw(c, d, a);
  const int32_t side_b = Ccw(c, d, b);
  if (side_c * side_d < 0 && side_a * side_b < 0) return true;
  if (side_c == 0) return side_d != 0 && IsBetween(a, b, c);
  return side_a == 0 && IsBetween(c, d, a);
}

}  // namespace kavrin::hwr
