#include "hwr/preprocessor/redirectionstroke.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "hwr/preprocessor/normalizetimespace.h"
#include "porting/math.h"

// A line is laid through a small copy of the stroke. It tells the direction; the steps along it tell how much of the
// way the pen went forward and back, the distances from it how straight the stroke is.

namespace kavrin::hwr {
namespace {

// The line y = slope * x + intercept, or a vertical one through the stroke's first point.
struct Line {
  double slope = 0;
  double intercept = 0;
  bool is_vertical = false;

  double GetDistance(const Point& p) const {
    return std::abs(p.y - (slope * p.x + intercept)) / Math::Sqrt(slope * slope + 1);
  }
};

// The travel along a direction, both ways.
struct Travel {
  double forward = 0;
  double backward = 0;
};

// Scales the ink to about 0 to 100.
void ReduceSize(const Rect& box, Trace& stroke) {
  constexpr int64_t kUnit = 128;
  const int64_t size = std::max(box.Width(), box.Height()) + 1;
  const int64_t scale = size * kUnit / 100;
  for (Point& p : stroke) {
    p.x = static_cast<int32_t>((int64_t{p.x} - box.left) * kUnit / scale);
    p.y = static_cast<int32_t>((int64_t{p.y} - box.top) * kUnit / scale);
  }
}

// Brings the copy to a size and a number of points for which all sums below fit. False without memory.
bool ChangeTrace(Trace& stroke) {
  constexpr int32_t kMaxCoordinate = 100;
  // Ink left of or above the origin keeps its size as long as a coordinate's square has 32 bits.
  constexpr int32_t kMinCoordinate = -46340;
  constexpr int32_t kMaxPoints = 40;
  Rect box;
  Trace::GetBound(stroke.All(), box);
  if (std::max(box.right, box.bottom) > kMaxCoordinate || std::min(box.left, box.top) < kMinCoordinate) {
    ReduceSize(box, stroke);
  }
  if (stroke.size() <= kMaxPoints) return true;
  NormalizeTimeSpace normalize;
  normalize.setting_value = kMaxPoints;
  if (normalize.Run(stroke) != kSuccess) return false;
  // The mark that the resampling appended.
  stroke.Erase(stroke.end() - 1);
  return true;
}

double CalculateError(const Trace& stroke, const Line& line) {
  double error = 0;
  for (const Point& p : stroke) error += line.GetDistance(p);
  return error;
}

// The line of the least squared distances. False where the sums don't tell it, as for a horizontal or vertical stroke.
bool LineFittingUsingLeastSquare(const Trace& stroke, Line& line) {
  const int64_t n = stroke.size();
  int64_t x = 0, y = 0, xx = 0, yy = 0, xy = 0;
  for (const Point& p : stroke) {
    x += p.x;
    y += p.y;
    xx += int64_t{p.x} * p.x;
    yy += int64_t{p.y} * p.y;
    xy += int64_t{p.x} * p.y;
  }
  // Whole numbers, so that rounding can't hide a 0.
  const int64_t divisor = x * y - n * xy;
  if (n <= 2 || divisor == 0) return false;

  const double b = static_cast<double>((n * yy - y * y) - (n * xx - x * x)) / (2.0 * static_cast<double>(divisor));
  const double root = Math::Sqrt(b * b + 1);
  const auto through_centre = [&](double slope) {
    return Line{slope, (static_cast<double>(y) - slope * static_cast<double>(x)) / static_cast<double>(n)};
  };
  const Line rising = through_centre(root - b);
  const Line falling = through_centre(-b - root);
  line = CalculateError(stroke, falling) > CalculateError(stroke, rising) ? rising : falling;
  return true;
}

// Finds the stroke's line, and a direction along it that goes to larger x unless the stroke's ends gave it.
Point GetDirection(const Trace& stroke, Line& line) {
  const auto get_step = [](int64_t dx, int64_t dy) { return Point{ClampToInt32(dx), ClampToInt32(dy), 0}; };
  if (LineFittingUsingLeastSquare(stroke, line)) {
    Rect box;
    Trace::GetBound(stroke.All(), box);
    const auto get_y = [&](int32_t x) { return static_cast<int64_t>(line.slope * x + line.intercept); };
    return get_step(box.Width(), get_y(box.right) - get_y(box.left));
  }
  const Point& begin = stroke.front();
  const Point& end = stroke.back();
  const Point direction = get_step(int64_t{end.x} - begin.x, int64_t{end.y} - begin.y);
  line.is_vertical = direction.x == 0;
  if (!line.is_vertical) {
    line.slope = static_cast<double>(direction.y) / direction.x;
    line.intercept = static_cast<double>(int64_t{end.x} * begin.y - int64_t{begin.x} * end.y) / direction.x;
  }
  return direction;
}

// The signed length of (x, y) along the direction, whose own length is rounded.
double LengthOfProjection(const Point& direction, int64_t x, int64_t y) {
  return static_cast<double>(direction.x * x + direction.y * y) / Math::Hypot(direction.x, direction.y);
}

Travel CalculatePositiveNegativeLength(const Trace& stroke, const Point& direction) {
  Travel travel;
  for (uint32_t i = 1; i < stroke.size(); ++i) {
    const double length =
        LengthOfProjection(direction, int64_t{stroke[i].x} - stroke[i - 1].x, int64_t{stroke[i].y} - stroke[i - 1].y);
    (length > 0 ? travel.forward : travel.backward) += std::abs(length);
  }
  return travel;
}

// The largest distance from the line in percent of the stroke's extent along it.
double CalculateDistanceRatio(const Trace& stroke, const Point& direction, const Line& line) {
  double distance = 0;
  double low = LengthOfProjection(direction, stroke[0].x, stroke[0].y);
  double high = low;
  for (const Point& p : stroke) {
    distance = std::max(distance, line.is_vertical ? std::abs(double(p.x) - stroke[0].x) : line.GetDistance(p));
    const double position = LengthOfProjection(direction, p.x, p.y);
    low = std::min(low, position);
    high = std::max(high, position);
  }
  return 100 * distance / (high - low);
}

// Whether the stroke is straight and was written leftward or upward; then `angle` is its direction.
bool IsBackward(const Trace& stroke, double& angle) {
  constexpr double kMaxDistanceRatio = 20;
  Line line;
  const Point direction = GetDirection(stroke, line);
  if (direction.x == 0 && direction.y == 0) return false;

  const Travel travel = CalculatePositiveNegativeLength(stroke, direction);
  // The way back may have 3/7 of the way there.
  const auto [small, big] = std::minmax(travel.forward, travel.backward);
  if (big * 3 < small * 7) return false;

  angle = Math::Atan2(direction.y, direction.x);
  if (travel.backward > travel.forward) angle += angle < 0 ? 180 : -180;
  const bool is_kept = angle > -45 && angle < 135;
  return !is_kept && CalculateDistanceRatio(stroke, direction, line) <= kMaxDistanceRatio;
}

void ReverseStroke(const Range& stroke) {
  for (Point *first = stroke.begin(), *last = stroke.end() - 1; first < last; ++first, --last) {
    std::swap(first->x, last->x);
    std::swap(first->y, last->y);
  }
}

}  // namespace

bool RedirectionStroke::Run(Trace& trace) {
  bool reversed = false;
  int32_t index = -1;
  Trace copy;
  for (const Range& stroke : Segment(trace, Trace::kEndStroke)) {
    if (stroke.size() < 3) continue;
    ++index;
    // An erase stroke came before this one; its mark has to stay in its place.
    if (std::any_of(stroke.begin(), stroke.end(), Trace::IsMark)) continue;
    copy.Clear();
    double angle;
    if (!copy.Append(stroke.begin(), stroke.end()) || !ChangeTrace(copy) || !IsBackward(copy, angle)) continue;
    ReverseStroke(stroke);
    reversed = true;
    reverse_stroke_index_ = index;
    reverse_stroke_angle_ = angle;
  }
  return reversed;
}

}  // namespace kavrin::hwr
