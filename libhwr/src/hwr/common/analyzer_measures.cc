/*
 * Turns a pen trace into series of numbers. ForEachStep feeds the steps to three of the methods
 * and passes over marks, so a step may join two strokes. Directions and lengths come out packed,
 * one per step, while turns, and the curvature built on them, are indexed like the trace. Room is
 * reserved first, so the callbacks append without a check.
 */
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "hwr/common/analyzer.h"
#include "porting/math.h"

namespace kavrin::hwr {
namespace {

// Calls visit(from, to) for each step between points, marks passed over.
template <typename Visit>
void ForEachStep(Analyzer::Points points, Visit visit) {
  const Point* from = nullptr;
  for (const Point& to : points) {
    if (Trace::IsMark(to)) continue;
    if (from != nullptr) visit(*from, to);
    from = &to;
  }
}

// The distance in hundredths, rounded.
int64_t GetHundredths(const Point& a, const Point& b) {
  const double dx = static_cast<double>(int64_t{b.x} - a.x);
  const double dy = static_cast<double>(int64_t{b.y} - a.y);
  return static_cast<int64_t>(std::hypot(dx * 100, dy * 100) + 0.5);
}

}  // namespace

int32_t Analyzer::GetSlope(int32_t dy, int32_t dx) {
  const int32_t degrees = Math::Atan2(dy, dx);
  // An angle of -90 becomes 270, then 360 % 360 = 0, so a step toward smaller y has slope 0.
  return ((degrees < 0 ? degrees + 360 : degrees) + 90) % 360;
}

int32_t Analyzer::GetSlope(const Point& from, const Point& to) {
  int64_t dx = int64_t{to.x} - from.x;
  int64_t dy = int64_t{to.y} - from.y;
  // A difference can need 33 bits. Halving both sides keeps the direction, but small steps are
  // left alone, as 1 / 2 would lose them.
  if (dx != ClampToInt32(dx) || dy != ClampToInt32(dy)) {
    dx /= 2;
    dy /= 2;
  }
  return GetSlope(static_cast<int32_t>(dy), static_cast<int32_t>(dx));
}

Result Analyzer::GetSlope(Points points, Values& out, int32_t bins) {
  constexpr int32_t kCircle = 36000;
  out.Clear();
  // Keeps the divisor kCircle / bins at 1 or more; other counts give an empty result.
  if (bins <= 0 || bins > kCircle) return kSuccess;
  if (!out.Reserve(points.size())) return kOutOfMemory;
  // With 8 bins a class is 4500 wide, so 90 degrees give 9000 / 4500 = 2.
  ForEachStep(points,
              [&](const Point& from, const Point& to) { out.PushBack(GetSlope(from, to) * 100 / (kCircle / bins)); });
  return kSuccess;
}

Result Analyzer::GetDistance(Points points, Values& out) {
  out.Clear();
  if (!out.Reserve(points.size())) return kOutOfMemory;
  ForEachStep(points,
              [&](const Point& from, const Point& to) { out.PushBack(ClampToInt32(GetHundredths(from, to) / 100)); });
  return kSuccess;
}

Result Analyzer::GetSlopeDiff(Points points, Values& out) {
  out.Clear();
  if (!out.Reserve(points.size()) || !out.Resize(points.size())) return kOutOfMemory;
  constexpr int32_t kNone = -1;
  int32_t previous = kNone;
  ForEachStep(points, [&](const Point& from, const Point& to) {
    const int32_t slope = GetSlope(from, to);
    if (previous != kNone) {
      int32_t turn = slope - previous;
      // From 350 to 10 is -340, which becomes 20. A full reversal is 180, whichever way it goes.
      if (turn <= -180) turn += 360;
      if (turn > 180) turn -= 360;
      // The turn belongs to the point where both steps meet. Marks and the two end points keep
      // their 0.
      out[&from - points.data()] = turn;
    }
    previous = slope;
  });
  return kSuccess;
}

Result Analyzer::EsimateCurvature(Points points, Values& out) {
  constexpr int32_t kStraight = 9;  // turns up to this are the tremble of a hand
  constexpr int64_t kReach = 2;
  Values turns;
  const Result result = GetSlopeDiff(points, turns);
  if (result != kSuccess) return result;
  const int64_t size = turns.size();
  out.Clear();
  if (!out.Resize(std::max<int64_t>(size, 2))) return kOutOfMemory;

  for (int64_t i = 1; i < size - 1; ++i) {
    if (std::abs(turns[i]) <= kStraight) continue;
    int32_t sum = turns[i];
    for (const int64_t direction : {1, -1}) {
      int32_t last = std::abs(turns[i]);
      for (int64_t k = 1; k <= kReach; ++k) {
        const int64_t at = i + k * direction;
        if (at < 0 || at >= size) break;
        const bool turns_back = int64_t{turns[at]} * turns[i] < 0;
        // A turn of 0, as at a mark, sets last to 0 and so ends the reach. Around the 60 in 20 30
        // 60 25 15 both sides fall, which sums to 150.
        if (turns_back || std::abs(turns[at]) >= last) break;
        sum += turns[at];
        last = std::abs(turns[at]);
      }
    }
    out[i] = sum;
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
