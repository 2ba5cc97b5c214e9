#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <iterator>

// Plane geometry in whole numbers, for points of any type with x and y, y growing downward. The template matcher and
// the character engine share it. Their templates and rules were made with exactly these roundings; the tools over whole
// inks and the other engines have roundings of their own, which must not be mixed with these.
namespace kavrin::geometry {

// Tangents of the odd multiples of 2.5 degrees, in percent. The last one is lower than the true tangent.
inline constexpr int32_t kStepLimits[] = {4,   12,  21,  31,  41,  51,  63,  76,  91,
                                          109, 130, 157, 193, 244, 323, 470, 855, 1143};

// The angle of a slope in percent, in steps of 5 degrees: 0 to 90.
inline int SlopeAngle(int32_t percent) {
  return 5 * static_cast<int>(std::upper_bound(std::begin(kStepLimits), std::end(kStepLimits), percent) - kStepLimits);
}

// The direction from a to b in steps of 5 degrees, counter-clockwise as the user sees it, from rightward. Just below
// rightward is 360; 0 for equal points.
template <typename P>
int Direction(const P& a, const P& b) {
  const int32_t dx = b.x - a.x;
  const int32_t dy = a.y - b.y;
  if (dx == 0) return dy == 0 ? 0 : dy > 0 ? 90 : 270;
  const int angle = SlopeAngle(std::abs(100 * dy / dx));
  if (dy >= 0) return dx > 0 ? angle : 180 - angle;
  return dx > 0 ? 360 - angle : 180 + angle;
}

// How far the path from a to c turns at b, -180 to 180; 180 less its size is the angle between the arms. Positive when
// it turns counter-clockwise, but also for the clockwise turns whose directions differ by more than 180, as from right
// to down: only the size is reliable.
template <typename P>
int Turn(const P& a, const P& b, const P& c) {
  if ((a.x == b.x && a.y == b.y) || (b.x == c.x && b.y == c.y)) return 0;
  const int turn = Direction(b, c) - Direction(a, b);
  if (turn > 180) return 360 - turn;
  return turn < -180 ? turn + 360 : turn;
}

// Twice the area of the triangle, positive when a, b and c turn clockwise as the user sees it.
template <typename P>
int64_t Cross(const P& a, const P& b, const P& c) {
  return int64_t{b.x - a.x} * (c.y - a.y) - int64_t{b.y - a.y} * (c.x - a.x);
}

// Whether p lies in the box with the corners a and b, its border included.
template <typename P>
bool IsInBox(const P& a, const P& b, const P& p) {
  return std::min(a.x, b.x) <= p.x && p.x <= std::max(a.x, b.x) && std::min(a.y, b.y) <= p.y &&
         p.y <= std::max(a.y, b.y);
}

// Whether the lines from a to b and from c to d cross or touch.
template <typename P>
bool Meet(const P& a, const P& b, const P& c, const P& d) {
  const int64_t side_a = Cross(c, d, a), side_b = Cross(c, d, b), side_c = Cross(a, b, c), side_d = Cross(a, b, d);
  if ((side_a == 0 && IsInBox(c, d, a)) || (side_b == 0 && IsInBox(c, d, b)) || (side_c == 0 && IsInBox(a, b, c)) ||
      (side_d == 0 && IsInBox(a, b, d))) {
    return true;
  }
  const auto differ = [](int64_t u, int64_t v) { return (u < 0 && v > 0) || (u > 0 && v < 0); };
  return differ(side_a, side_b) && differ(side_c, side_d);
}

// Where they cross, to a hundredth of the way from a to b. Parallel lines never do.
template <typename P>
bool Intersect(const P& a, const P& b, const P& c, const P& d, P* out) {
  const int64_t ux = b.x - a.x, uy = b.y - a.y, vx = d.x - c.x, vy = d.y - c.y, wx = c.x - a.x, wy = c.y - a.y;
  const int64_t divisor = ux * vy - uy * vx;
  if (divisor == 0) return false;
  // How far along the two lines, in percent.
  const int64_t t = 100 * (wx * vy - wy * vx) / divisor, s = 100 * (wx * uy - wy * ux) / divisor;
  if (t < 0 || t > 100 || s < 0 || s > 100) return false;
  out->x = static_cast<decltype(out->x)>(a.x + ux * t / 100);
  out->y = static_cast<decltype(out->y)>(a.y + uy * t / 100);
  return true;
}

}  // namespace kavrin::geometry
