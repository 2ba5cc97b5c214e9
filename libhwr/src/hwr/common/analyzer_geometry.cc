/*
 * Answers geometric questions about ink points in whole numbers: on which side or how far a point
 * lies, where segments cross, and how straight a trace is. Differences of coordinates are widened
 * to 64 bits in Step and most products to 128, and results that may be too large are clamped to 32
 * bits. IsEntreWrapped builds on the point form of IsOverLap, and IsStraightLine on
 * LinearCurveFitting. The functions keep no state between calls.
 */
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "hwr/common/analyzer.h"
#include "porting/math.h"

namespace kavrin::hwr {
namespace {

// Products of two coordinate differences take 66 bits, their sums over a trace more.
__extension__ using Int128 = __int128;

// A difference of two 32-bit coordinates takes 33 bits, hence the wider fields.
struct Step {
  int64_t x;
  int64_t y;
};

Step operator-(const Point& to, const Point& from) { return {int64_t{to.x} - from.x, int64_t{to.y} - from.y}; }

// Twice the signed area of the triangle the two steps span; zero when they are parallel or one has
// no length.
Int128 Cross(const Step& u, const Step& w) { return Int128{u.x} * w.y - Int128{w.x} * u.y; }

Int128 Abs(Int128 value) { return value < 0 ? -value : value; }

int32_t Clamp(Int128 value) {
  return static_cast<int32_t>(
      std::clamp<Int128>(value, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}

// The side of a value, seen from between two others.
int32_t GetSide(int64_t value, int64_t low, int64_t high) { return value > (low + high) / 2 ? 1 : 2; }

// The ends may come in either order, and a value equal to one of them is not beyond.
bool IsBeyond(int32_t value, int32_t a, int32_t b) { return value < std::min(a, b) || value > std::max(a, b); }

}  // namespace

// Gives 3 for boxes that overlap or merely touch and 4 for boxes apart. Expects left <= right and
// top <= bottom.
int32_t Analyzer::IsOverLap(const Rect& a, const Rect& b) {
  const bool apart = a.left > b.right || b.left > a.right || a.top > b.bottom || b.top > a.bottom;
  return apart ? 4 : 3;
}

// Gives 0 if the point is outside the segment's extent across the axis, else 1 above the middle of
// its extent along the axis and 2 at or below it. The slope plays no part: from 0,0 to 10,10 on
// kAxisX, the point 6,5 gives 1 and 5,5 gives 2, whatever their distance from the line.
int32_t Analyzer::IsOverLap(const Point& p, const Point& s, const Point& e, int32_t axis) {
  if (axis == kAxisX) return IsBeyond(p.y, s.y, e.y) ? 0 : GetSide(p.x, s.x, e.x);
  if (axis == kAxisY) return IsBeyond(p.x, s.x, e.x) ? 0 : GetSide(p.y, s.y, e.y);
  return 0;
}

int32_t Analyzer::IsOverLap(const Point& p, const Rect& r, int32_t axis) {
  return IsOverLap(p, {r.left, r.top, 0}, {r.right, r.bottom, 0}, axis);
}

// Every point of a needs some segment of b that puts it on the mode's side. Another mode looks for
// side 0, a point beyond the extent of a segment in y. An empty a passes; a non-empty one fails if
// b has fewer than two points.
bool Analyzer::IsEntreWrapped(Points a, Points b, int32_t mode) {
  struct Test {
    int32_t axis;
    int32_t side;
  };
  constexpr Test kModes[] = {{kAxisY, 1}, {kAxisY, 2}, {kAxisX, 1}, {kAxisX, 2}};
  const Test test = mode >= 0 && mode < 4 ? kModes[mode] : Test{kAxisX, 0};
  return std::all_of(a.begin(), a.end(), [&](const Point& p) {
    for (size_t i = 1; i < b.size(); ++i) {
      if (IsOverLap(p, b[i - 1], b[i], test.axis) == test.side) return true;
    }
    return false;
  });
}

// The value is twice the triangle's area: 0,0 1,0 0,1 gives 1. Its sign tells the direction of the
// turn.
Result Analyzer::GetSignedArea(const Point& a, const Point& b, const Point& c, int32_t& area) {
  area = Clamp(Cross(b - a, c - a));
  return kSuccess;
}

// Works in a frame of at most 256 units, in fixed point with 7 bits.
Result Analyzer::GetIntersectPoint(Point a1, Point a2, Point b1, Point b2, Point& cross) {
  constexpr int64_t kOne = 128;
  struct Axis {
    int64_t min;
    int64_t scale = kOne;
    int64_t v[4];

    Axis(int64_t a, int64_t b, int64_t c, int64_t d) : min(std::min({a, b, c, d})), v{a, b, c, d} {
      const int64_t span = std::max({a, b, c, d}) - min;
      // A span up to 256 keeps the scale at 128 and the values exact. A wider one is squeezed:
      // 1000 gives scale 500, and 1000 * 128 / 500 = 256 is the far end.
      if (span > 2 * kOne) scale = (span + 1) / 2;
      for (int64_t& value : v) value = (value - min) * kOne / scale;
    }
    // The coordinate at t / 128 of the way from the first value to the second.
    int32_t Restore(int64_t t) const {
      // Interpolates in the frame, then scales back: from 0 to 1000 with t = 64, 256 * 64 / 128 =
      // 128 and 128 * 500 / 128 = 500.
      return static_cast<int32_t>((v[0] + (v[1] - v[0]) * t / kOne) * scale / kOne + min);
    }
  };
  const Axis x(a1.x, a2.x, b1.x, b2.x);
  const Axis y(a1.y, a2.y, b1.y, b2.y);
  const Step a{x.v[1] - x.v[0], y.v[1] - y.v[0]};
  const Step b{x.v[3] - x.v[2], y.v[3] - y.v[2]};
  const Step between{x.v[2] - x.v[0], y.v[2] - y.v[0]};

  const int64_t denominator = b.y * a.x - a.y * b.x;
  // Parallel or collinear segments, and those without length, have no single crossing; cross is
  // then left as it was.
  if (denominator == 0) return kFailed;
  // t and u are the ways along a and b in 128ths. Division cuts toward zero, so a crossing less
  // than 1/128 of the length past an end still counts.
  const int64_t t = kOne * (b.y * between.x - b.x * between.y) / denominator;
  const int64_t u = kOne * (a.y * between.x - a.x * between.y) / denominator;
  if (t < 0 || t > kOne || u < 0 || u > kOne) return kFailed;
  cross.x = x.Restore(t);
  cross.y = y.Restore(t);
  return kSuccess;
}

bool Analyzer::CheckCrossPointOfTwoLine(Point a1, Point a2, Point b1, Point b2) {
  const Step a = a2 - a1;
  const Step b = b2 - b1;
  const Step between = a1 - b1;
  const Int128 denominator = Cross(a, b);
  if (denominator == 0) return false;
  const auto is_within = [=](Int128 numerator) {
    // Tests that the fraction lies from 0 to 1 without dividing, so nothing is rounded: the
    // numerator must be zero or share the denominator's sign, and be no larger in size. Touching
    // ends count as crossing.
    return (numerator == 0 || (numerator < 0) == (denominator < 0)) && Abs(numerator) <= Abs(denominator);
  };
  return is_within(Cross(b, between)) && is_within(Cross(a, between));
}

// Gives the square of the distance to the endless line through s and e, or to s itself if both are
// the same point.
int32_t Analyzer::GetDistanceFromPointToLine(Point s, Point e, Point p) {
  const Step line = e - s;
  const Step to_point = p - s;
  const Int128 length = Int128{line.x} * line.x + Int128{line.y} * line.y;
  if (length == 0) return Clamp(Int128{to_point.x} * to_point.x + Int128{to_point.y} * to_point.y);
  const Int128 cross = Abs(Cross(line, to_point));
  // Here the distance is beyond 2^29 whatever the length, and the square would overflow.
  if (cross >> 62 != 0) return std::numeric_limits<int32_t>::max();
  return Clamp((cross * cross + length - 1) / length);
}

int32_t Analyzer::GetCosineValueForAngleOfTwoLine(Point a1, Point a2, Point b1, Point b2) {
  const auto dot = [](const Step& u, const Step& w) {
    return static_cast<double>(u.x) * static_cast<double>(w.x) + static_cast<double>(u.y) * static_cast<double>(w.y);
  };
  const Step a = a2 - a1;
  const Step b = b2 - b1;
  const double aa = dot(a, a);
  const double bb = dot(b, b);
  // Whole numbers all along. The coarser root of long segments is what thresholds on this value are tuned to.
  const double lengths = aa * bb <= std::numeric_limits<int32_t>::max()
                             ? std::floor(Math::Sqrt(aa * bb))
                             : std::floor(Math::Sqrt(aa)) * std::floor(Math::Sqrt(bb));
  // The cosine in hundredths, or 0 if a segment has no length. Because the root is cut to a whole
  // number, 2,0 and 1,1 give 200 / 2 = 100 rather than 71. With long segments the two separately
  // cut roots can take the value past 100.
  return lengths < 1 ? 0 : static_cast<int32_t>(dot(a, b) * 100 / lengths);
}

// Fits y = slope * x / kScale + intercept by least squares. line gets the fitted points at the
// leftmost and rightmost x, and deviations the distances from it, times kScale. On false some
// outputs may already have changed; the largest and smallest deviations are set only on success.
bool Analyzer::LinearCurveFitting(const Trace& trace, Trace& line, int32_t& slope, int32_t& intercept,
                                  Values& deviations, int32_t* max_deviation, int32_t* min_deviation) {
  constexpr int64_t kScale = kDivideErrorCorrectValue;
  const int64_t size = trace.size();
  if (size < 3) return false;
  line.Clear();
  deviations.Clear();

  Int128 sum_x = 0;
  Int128 sum_y = 0;
  Int128 sum_xx = 0;
  Int128 sum_xy = 0;
  for (const Point& p : trace) {
    sum_x += p.x;
    sum_y += p.y;
    sum_xx += int64_t{p.x} * p.x;
    sum_xy += int64_t{p.x} * p.y;
  }
  const Int128 denominator = size * sum_xx - sum_x * sum_x;
  // Zero means that all x are equal: a vertical trace has no slope.
  if (denominator == 0) return false;
  slope = Clamp((size * sum_xy - sum_x * sum_y) * kScale / denominator);
  // Uses the slope as already cut and clamped, so that the intercept matches the line the caller
  // gets.
  intercept = Clamp((sum_y - sum_x * slope / kScale) / size);

  const auto fitted = [&](int32_t x) { return Point{x, ClampToInt32(int64_t{slope} * x / kScale + intercept), 0}; };
  Rect bound;
  Trace::GetBound(trace.All(), bound);
  if (!line.Reserve(2) || !deviations.Reserve(size)) return false;
  line.PushBack(fitted(bound.left));
  line.PushBack(fitted(bound.right));

  const Step extent = line[1] - line[0];
  const auto length = std::llround(std::hypot(static_cast<double>(extent.x), static_cast<double>(extent.y)));
  if (length == 0) return false;

  int32_t largest = 0;
  int32_t smallest = 0;
  for (const Point& p : trace) {
    const int32_t deviation = Clamp(Cross(extent, p - line[0]) * kScale / length);
    // The absolute value is taken in 64 bits, as the lowest 32-bit number has no positive
    // counterpart.
    deviations.PushBack(ClampToInt32(std::abs(int64_t{deviation})));
    largest = std::max(largest, deviation);
    smallest = std::min(smallest, deviation);
  }
  if (max_deviation != nullptr) *max_deviation = largest / static_cast<int32_t>(kScale);
  if (min_deviation != nullptr) *min_deviation = smallest / static_cast<int32_t>(kScale);
  return true;
}

// Counts as straight whatever can't be fitted: fewer than three points, a vertical trace, or one
// for which memory ran out.
bool Analyzer::IsStraightLine(const Trace& trace) {
  constexpr int32_t kTolerance = 9;
  Trace points;
  if (!points.Reserve(trace.size())) return true;
  std::for_each(trace.begin(), trace.end(), [&](const Point& p) {
    // The fit takes each element as a point, so a mark left in would pull the line away.
    if (!Trace::IsMark(p)) points.PushBack(p);
  });
  Trace line;
  Values deviations;
  int32_t slope;
  int32_t intercept;
  int32_t largest;
  int32_t smallest;
  if (!LinearCurveFitting(points, line, slope, intercept, deviations, &largest, &smallest)) return true;
  // The limits are compared after the fractions were cut off, so anything short of 10 still
  // passes.
  return largest <= kTolerance && smallest >= -kTolerance;
}

}  // namespace kavrin::hwr
