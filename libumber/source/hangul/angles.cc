/*
 * Turns pairs and triples of points into angles, and rescales arrays of points in place with one
 * template for both point types.
 */
#include "hangul/angles.h"

#include <algorithm>
#include <cstdlib>

namespace umber {
namespace {

template <typename Point>
void Restore(Point* points, int count, const tagKAVRECT& box) {
  if (count <= 0) return;
  const auto [left, right] = std::minmax_element(points, points + count, [](auto& a, auto& b) { return a.x < b.x; });
  const auto [top, bottom] = std::minmax_element(points, points + count, [](auto& a, auto& b) { return a.y < b.y; });
  const int width = right->x - left->x + 1;
  const int height = bottom->y - top->y + 1;
  const int to_width = box.Width() + 1;
  const int to_height = box.Height() + 1;
  const int side = std::max(width, height);
  const int to_side = std::max(to_width, to_height);
  // Multiplies before it divides, since every step is in integers. Points 100 wide and high, for a
  // box 50 by 100, get x = 99 * 50 / 100 * 100 / 100 = 49, while y = 99 stays.
  const auto scale = [&](int value, int to, int from) { return value * to / from * side / to_side; };
  for (int i = 0; i < count; ++i) {
    points[i].x = static_cast<decltype(points->x)>(scale(points[i].x, to_width, width));
    points[i].y = static_cast<decltype(points->y)>(scale(points[i].y, to_height, height));
  }
}

}  // namespace

int PAIR_TwoPtAngle(const tagKAVPOINT& a, const tagKAVPOINT& b) { return a == b ? 270 : newGetTwoPtAngle(a, b); }

int PAIR_ThreePtAngle(const tagKAVPOINT& a, const tagKAVPOINT& b, const tagKAVPOINT& c) {
  return newGetThreePtAngle(a, b, c);
}

int PAIR_DirectionAngle(const tagKAVPOINTB& a, const tagKAVPOINTB& b, const tagKAVPOINTB& c) {
  // With a to the right of b and c above b, this is 270 - 180 = 90. With a and c exchanged it is
  // -90, which becomes 270.
  const int angle = PAIR_TwoPtAngle(c, b) - PAIR_TwoPtAngle(a, b);
  return angle < 0 ? angle + 360 : angle;
}

void RestoreOrgXYScaleB(tagKAVPOINTB* points, int count, const tagKAVRECT& box) { Restore(points, count, box); }
void RestoreOrgXYScale(tagKAVPOINT* points, int count, const tagKAVRECT& box) { Restore(points, count, box); }

}  // namespace umber
