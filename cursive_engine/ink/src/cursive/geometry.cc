#include "cursive/geometry.h"

#include <algorithm>

namespace cursive {

RECT Union(const RECT& a, const RECT& b) {
  return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

bool Crosses(const CVPoint& a, const CVPoint& b, const RECT& rect) {
  // The part of the line, from 0 at a to 1 at b, that lies between the edges of both directions.
  double from = 0, to = 1;
  const auto clip = [&](double start, double end, double low, double high) {
    if (start == end) return low <= start && start <= high;
    double enter = (low - start) / (end - start), leave = (high - start) / (end - start);
    if (enter > leave) std::swap(enter, leave);
    from = std::max(from, enter);
    to = std::min(to, leave);
    return low <= high;
  };
  return clip(a.x, b.x, rect.left, rect.right) && clip(a.y, b.y, rect.top, rect.bottom) && from <= to;
}

}  // namespace cursive
