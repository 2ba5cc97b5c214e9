// Five points tell an accent's shape, evenly spaced along the way of the pen and brought to one size. Of each accent's
// drawn shapes the nearest counts.

#include "hwr/recognizer/apexor/accentshape.h"

#include <algorithm>
#include <cstdlib>

namespace kavrin::hwr {

namespace {

constexpr uint32_t kPoints = 5;

struct Place {
  int32_t x;
  int32_t y;
};
using Shape = std::array<Place, kPoints>;

// In a box of 100 units round 0,0.
struct AccentShape {
  Accent accent;
  Shape shape;
};
constexpr AccentShape kShapes[] = {
    {kGrave, {{{-40, -45}, {-20, -22}, {0, 0}, {20, 22}, {40, 45}}}},
    {kGrave, {{{-50, -25}, {-25, -13}, {0, 0}, {25, 13}, {50, 25}}}},
    {kGrave, {{{-18, -50}, {-9, -25}, {0, 0}, {9, 25}, {18, 50}}}},
    {kAcute, {{{40, -45}, {20, -22}, {0, 0}, {-20, 22}, {-40, 45}}}},
    {kAcute, {{{50, -25}, {25, -13}, {0, 0}, {-25, 13}, {-50, 25}}}},
    {kAcute, {{{18, -50}, {9, -25}, {0, 0}, {-9, 25}, {-18, 50}}}},
    {kCircumflex, {{{-50, 30}, {-25, 0}, {0, -30}, {25, 0}, {50, 30}}}},
    {kCircumflex, {{{-40, 50}, {-20, 0}, {0, -50}, {20, 0}, {40, 50}}}},
    {kTilde, {{{-50, 12}, {-25, -15}, {0, 0}, {25, 15}, {50, -12}}}},
    {kMacron, {{{-50, 0}, {-25, 0}, {0, 0}, {25, 0}, {50, 0}}}},
    {kBreve, {{{-50, -25}, {-35, 12}, {0, 25}, {35, 12}, {50, -25}}}},
    {kHookAbove, {{{-20, -35}, {10, -50}, {20, -22}, {0, 5}, {-5, 50}}}},
    {kRing, {{{0, -50}, {-50, 0}, {0, 50}, {50, 0}, {0, -50}}}},
    {kRing, {{{0, 50}, {-50, 0}, {0, -50}, {50, 0}, {0, 50}}}},
    {kRing, {{{50, 0}, {0, -50}, {-50, 0}, {0, 50}, {50, 0}}}},
    {kRing, {{{-50, 0}, {0, -50}, {50, 0}, {0, 50}, {-50, 0}}}},
    {kCaron, {{{-50, -30}, {-25, 0}, {0, 30}, {25, 0}, {50, -30}}}},
    {kCaron, {{{-40, -50}, {-20, 0}, {0, 50}, {20, 0}, {40, -50}}}},
};

// What counts as no accent of that kind.
constexpr int32_t kFar = 2000;

int64_t SizeOf(const Rect& box) { return std::max(box.Width(), box.Height()); }

bool IsDot(const Rect& box, int64_t height) { return 10 * SizeOf(box) < height; }

// Calls visit(point, next point, their distance) along the way of the pen through all strokes.
template <typename Visit>
void Walk(std::span<const Range> strokes, const Visit& visit) {
  const Point* before = nullptr;
  for (const Range& stroke : strokes) {
    for (const Point& point : stroke) {
      if (before != nullptr) {
        visit(*before, point, std::abs(int64_t{point.x} - before->x) + std::abs(int64_t{point.y} - before->y));
      }
      before = &point;
    }
  }
}

Shape GetShape(std::span<const Range> strokes, const Rect& box) {
  const int64_t size = std::max<int64_t>(1, SizeOf(box));
  const auto place = [&](int64_t x, int64_t y) {
    return Place{static_cast<int32_t>((2 * x - box.left - box.right) * 50 / size),
                 static_cast<int32_t>((2 * y - box.top - box.bottom) * 50 / size)};
  };
  int64_t length = 0;
  Walk(strokes, [&](const Point&, const Point&, int64_t step) { length += step; });
  Shape shape;
  const Point& first = *strokes.front().begin();
  shape.fill(place(first.x, first.y));
  int64_t walked = 0;
  uint32_t next = 1;
  Walk(strokes, [&](const Point& a, const Point& b, int64_t step) {
    for (walked += step; step > 0 && next < kPoints && walked * (kPoints - 1) >= length * next; ++next) {
      const int64_t back = walked - length * next / (kPoints - 1);
      shape[next] = place(b.x - (int64_t{b.x} - a.x) * back / step, b.y - (int64_t{b.y} - a.y) * back / step);
    }
  });
  return shape;
}

// The mean distance of the points, whichever end the pen began at.
int32_t Compare(const Shape& ink, const Shape& model) {
  int32_t forwards = 0;
  int32_t backwards = 0;
  for (uint32_t i = 0; i < kPoints; ++i) {
    const Place& other = ink[kPoints - 1 - i];
    forwards += std::abs(ink[i].x - model[i].x) + std::abs(ink[i].y - model[i].y);
    backwards += std::abs(other.x - model[i].x) + std::abs(other.y - model[i].y);
  }
  return std::min(forwards, backwards) / static_cast<int32_t>(kPoints);
}

void Offer(int64_t cost, int32_t* least) { *least = static_cast<int32_t>(std::min<int64_t>(cost, *least)); }

// Two strokes side by side: the dots of a diaeresis are short, those of a double acute are long.
void JudgePair(const Rect& a, const Rect& b, AccentCosts* costs) {
  const int64_t apart = std::abs(int64_t{a.left} + a.right - b.left - b.right) / 2;
  const int64_t rise = std::abs(int64_t{a.top} + a.bottom - b.top - b.bottom) / 2;
  const int64_t gap = std::max(int64_t{b.left} - a.right, int64_t{a.left} - b.right);
  // The two sides of a circumflex meet.
  const bool are_steep = std::max(a.Height(), b.Height()) > 2 * std::max(a.Width(), b.Width());
  if (apart <= rise || (6 * gap <= apart && !are_steep)) return;
  const int64_t length = 100 * std::max(SizeOf(a), SizeOf(b)) / apart;
  Offer(std::max<int64_t>(0, 5 * (length - 60)), &(*costs)[kDiaeresis]);
  Offer(std::max<int64_t>(0, 5 * (100 - length)), &(*costs)[kDoubleAcute]);
}

}  // namespace

AccentCosts JudgeAccent(std::span<const Range> strokes, int64_t height) {
  constexpr int32_t kNear = 10;     // units that the points may be away at no cost
  constexpr int32_t kUnit = 12;     // for each unit more
  constexpr int32_t kBroken = 200;  // an accent in several strokes
  constexpr int32_t kHasty = 400;   // a bar for two dots
  constexpr int32_t kShort = 300;   // a dot for a stroke
  AccentCosts costs;
  costs.fill(kFar);
  Rect box = Trace::GetPointBound(strokes.front());
  for (const Range& stroke : strokes) box = box.Union(Trace::GetPointBound(stroke));
  if (strokes.size() == 1 && IsDot(box, height)) {
    costs.fill(500);
    costs[kDotAbove] = 0;
    costs[kAcute] = costs[kGrave] = kShort;
    return costs;
  }
  if (strokes.size() == 2) JudgePair(Trace::GetPointBound(strokes[0]), Trace::GetPointBound(strokes[1]), &costs);
  const Shape ink = GetShape(strokes, box);
  for (const AccentShape& known : kShapes) {
    Offer(kUnit * std::max(0, Compare(ink, known.shape) - kNear) + (strokes.size() > 1 ? kBroken : 0),
          &costs[known.accent]);
  }
  Offer(std::min(costs[kMacron], costs[kTilde]) + kHasty, &costs[kDiaeresis]);
  if (strokes.size() == 1) Offer(kFar * SizeOf(box) / std::max<int64_t>(1, height), &costs[kDotAbove]);
  return costs;
}

AccentCosts JudgeTail(const Range& stroke, int64_t height) {
  constexpr int32_t kOther = 300;
  constexpr int32_t kTail = 100;  // its shape isn't looked at: no language has both
  AccentCosts costs;
  costs.fill(kFar);
  const bool is_dot = IsDot(Trace::GetPointBound(stroke), height);
  costs[kDotBelow] = is_dot ? 0 : kOther;
  costs[kCedilla] = costs[kOgonek] = is_dot ? kOther : kTail;
  return costs;
}

}  // namespace kavrin::hwr
