/*
 * Tells apart Arabic and Persian digits drawn in one stroke. The functions that answer a code read
 * the 24-point form of stroke 0, and several wrap it in Offsets to measure how far a part of it
 * lies off a line between two of its points. Limits on those distances, on turns and on end
 * positions then pick the digit. The three confirm_arabic functions judge a Stroke instead and
 * answer yes or no. Nothing is kept between calls, so they can run in any order.
 */
#include "pairs/arabicdigits.h"

#include <cstdlib>

#include "common/resample.h"

// Digits of one stroke, which has 24 points here.
namespace umber {
namespace {

constexpr int kLast = kMaxSimplePoints - 1;

// How far points are from a line between two of them: above it, or right of a steep one. Nothing where the line has no
// direction that geometry.h accepts.
class Offsets {
 public:
  explicit Offsets(const FineStroke& s) {
    for (int i = 0; i <= kLast; ++i) points_[i] = {static_cast<uint8_t>(s.x(i)), static_cast<uint8_t>(s.y(i))};
  }

  int Direction(int a, int b) const { return GetTwoPtAnglePreciseB(points_[a], points_[b]); }
  const tagKAVPOINTB& operator[](int i) const { return points_[i]; }

  // The least or largest one of a range, and the first at which the stroke turns back.
  std::optional<int> Extreme(int from, int to, int reference, int angle, bool largest, int* index = nullptr) const {
    int32_t distance;
    int at;
    // *index is stored only on success, so a caller with an unset variable must check the result
    // before reading it.
    if (!GetMaxDistSlope(points_, from, to, points_[reference], angle, largest, &distance, &at)) return std::nullopt;
    if (index != nullptr) *index = at;
    return distance;
  }
  std::optional<int> Peak(int from, int to, int reference, int angle, bool largest, int* index = nullptr) const {
    int32_t distance;
    int at;
    if (!GetPeakIdxSlope(points_, from, to, points_[reference], angle, largest, &distance, &at)) return std::nullopt;
    if (index != nullptr) *index = at;
    return distance;
  }

 private:
  tagKAVPOINTB points_[kMaxSimplePoints];
};

bool IsSteep(int angle) { return (angle >= 45 && angle <= 134) || (angle >= 225 && angle <= 314); }

// The turn at a point, from the second one before it to the second one after it as far as there are any. The limits
// know positive turns only.
int GetWideTurn(const FineStroke& s, int at, bool turned_round) {
  // Near an end the reach shrinks: at point 1 the turn runs from point 0 to point 3. Swapping the
  // outer points reverses its sense.
  const int before = std::max(at - 2, 0);
  const int after = std::min(at + 2, kLast);
  return turned_round ? s.Turn(after, at, before) : s.Turn(before, at, after);
}

}  // namespace

char16_t pair_Arabic2_4_6_from_Arabic1(const Character& c) {
  const Offsets p(c.Fine(0));
  const int upper = p.Direction(0, 12);
  int start = 0;
  int end = 0;
  const auto d1 = p.Extreme(0, 12, 0, upper, false, &start);
  const auto d2 = p.Extreme(12, kLast, 12, p.Direction(12, kLast), false, &end);
  if (!d1 || !d2) return kUndecided;
  const auto between = p.Peak(start, end, start, p.Direction(start, end), true);
  if (!between) return kUndecided;
  // This comes before the test for a two because a four may have a deep first half as well: -20,
  // -6 and 5 give a four, -20, -2 and 5 a two.
  if (*d1 < -4 && *d2 < -4 && *between > 3) return kArabicFour;
  if (*d1 < -15) return kArabicTwo;
  return p.Extreme(0, 12, 0, upper, true).value_or(0) <= 15 ? kArabicOne : kArabicSix;
}

char16_t pair_0663_from_0662(const Character& c) {
  const Offsets p(c.Fine(0));
  const int angle = p.Direction(0, kLast);
  int corner;
  // corner has no value until Extreme succeeds, so its test has to stay last.
  if (angle < 225 || angle > 315 || !p.Extreme(0, 16, 0, angle, false, &corner) || corner < 2) return kUndecided;
  const int top = p.Direction(0, corner);
  if (IsSteep(top)) return kUndecided;
  const auto sag = p.Extreme(0, corner, 0, top, false);
  if (!sag) return kUndecided;
  if (*sag >= 0 || -10 * *sag < newGetPointDistB(p[0], p[corner])) return kArabicTwo;
  const auto tooth = p.Peak(1, corner - 1, 0, top, true);
  // A three needs a tooth that rises clear of the sag, to less than three quarters of its depth.
  // With a sag of -8, a tooth at -5 gives 20 < 24 and a three, one at -6 gives 24 < 24 and a two.
  return tooth && (*tooth >= 0 || -4 * *tooth < -3 * *sag) ? kArabicThree : kArabicTwo;
}

char16_t pair_0666_from_0662(const Character& c) {
  const FineStroke s = c.Fine(0);
  const Offsets p(s);
  const int left = s.Left();
  const auto bend = p.Peak(left, 16, left, p.Direction(left, 16), true);
  if (!bend) return kUndecided;
  return std::abs(*bend) > 10 ? kArabicSix : kArabicTwo;
}

char16_t ConfirmFive(const Character& c) {
  const FineStroke s = c.Fine(0);
  if ((c.Info() & 1) != 0) {
    const int turn = GetWideTurn(s, s.Top(), false);
    return turn >= 0 && turn < 136 ? kArabicFive : kArabicEight;
  }
  if ((c.Info() & 2) == 0) return kUndecided;
  // The difference is signed, so a stroke that ends left of its start is a five too.
  return s.x(kLast) - s.x(0) < 30 ? kArabicFive : kArabicSeven;
}

char16_t ConfirmSix(const Character& c) {
  const FineStroke s = c.Fine(0);
  const int top = s.Top();
  if (top >= 2) {
    // The side to which the stroke bends at its top decides the order of the points, so that one
    // pair of limits serves both.
    const bool clockwise = s.Cross(std::min(top + 2, kLast), top, top - 2) > 0;
    const int turn = GetWideTurn(s, top, !clockwise);
    return turn < 0 || turn > 160 ? kArabicOne : kArabicSix;
  }
  const Offsets p(s);
  const int angle = p.Direction(top, 16);
  // With fewer than two points before the top there is no wide turn to take. The bend is sought on
  // the right of a steep line but below a flat one.
  const auto bend = p.Peak(top, 16, top, angle, IsSteep(angle));
  if (!bend) return kUndecided;
  return std::abs(*bend) < 11 ? kArabicOne : kArabicSix;
}

char16_t ConfirmNine(const Character& c) {
  const FineStroke s = c.Fine(0);
  const Offsets p(s);
  const int top = s.Highest(0, 16);
  const int bottom = s.Lowest(0, top);
  const auto d1 = p.Peak(bottom, top, bottom, p.Direction(bottom, top), false);
  const auto d2 = p.Peak(0, top, 0, p.Direction(0, top), false);
  if (!d1 || !d2) return kUndecided;
  // If the start is itself the lowest point before the top, both distances are the same one.
  return std::abs(*d1) > 9 && std::abs(*d2) > 9 ? kArabicNine : kArabicEight;
}

char16_t ConfirmPersianFour(const Character& c) {
  const FineStroke s = c.Fine(0);
  // Picks the highest of the first three points, the later one on a tie: heights 10, 8, 8 give
  // point 2.
  int start = s.y(1) <= s.y(0) ? 1 : 0;
  if (s.y(start) >= s.y(2)) start = 2;
  return s.Cross(start, start + 2, start + 4) < 0 ? kPersianFour : pair_0663_from_0662(c);
}

char16_t ConfirmPersianSix(const Character& c) {
  const FineStroke s = c.Fine(0);
  const Offsets p(s);
  const int left = s.Leftmost(0, 12);
  int back;
  if (!p.Peak(left, kLast, kLast, p.Direction(left, kLast), true, &back)) return kUndecided;
  // A stroke that comes back near its start, or no lower than it, has closed the loop of a nine.
  return s.Distance(0, back) < 21 || s.y(back) <= s.y(0) ? kArabicNine : kPersianSix;
}

bool confirm_arabic1(const Stroke& s) {
  const int height = std::max(s.LeftBulge(0, 11).height, s.RightBulge(0, 11).height);
  // A slanted stroke may be wide, a bulging one not: width 30 passes with a bulge of 10, as 26 >
  // 10 allows up to 50, but fails with one of 28.
  return s.width() < (s.width() - 4 > height ? 51 : 17);
}

bool confirm_arabic2(const Stroke& s) {
  const Bulge bulge = s.RightBulge(0, 11);
  return bulge && 3 * (s.y(bulge.index) - s.min_y()) < s.height() && 2 * bulge.height > s.width();
}

bool confirm_arabic4(const Stroke& s) {
  int turns[3];
  int count = 0;
  for (int i = 1; i <= 8; ++i) {
    const int step = s.x(i + 1) - s.x(i);
    // Skips one upright step, so that x values 10, 6, 6, 9 still show a turn: -4 against 3. The
    // index kept is that of the point before the new direction starts.
    if (i < 8 && s.x(i + 2) == s.x(i + 1)) ++i;
    if (step * (s.x(i + 2) - s.x(i + 1)) >= 0) continue;
    if (count == 3) return false;
    turns[count++] = i;
  }
  return count == 3 && s.y(turns[0]) < s.y(turns[1]) && s.y(turns[1]) < s.y(turns[2]);
}

}  // namespace umber
