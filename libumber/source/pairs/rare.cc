/*
 * Decides between look-alikes by simple measures on strokes of twelve points, index 0 to 11, with
 * y growing downward. The rules keep no state: each picks a few points, compares distances, turns
 * or bows between them, and returns a code. Some return kUndecided in the grey zone between two
 * thresholds, and the two for signs can reject with kNoCode.
 */
#include "pairs/rare.h"

#include "pairs/signs.h"

namespace umber {
namespace {

// Whether x has a turn to the right, one to the left and one to the right again, or the other way round; the first of
// them early.
bool HasTip(const Stroke& s, int side) {
  // Both comparisons are strict, so a flat turn goes unseen: x of 10, 20, 20, 10 has none.
  const auto turns = [&s](int sign) {
    return [&s, sign](int i) { return sign * (s.x(i) - s.x(i - 1)) > 0 && sign * (s.x(i) - s.x(i + 1)) > 0; };
  };
  const int first = s.First(2, 5, turns(side));
  const int second = first == kNone ? kNone : s.First(first + 1, 10, turns(-side));
  return second != kNone && s.First(second + 1, 10, turns(side)) != kNone;
}

// How far a stretch leaves the line between its ends, as twice an area; negative to its right.
int GetMiddleArea(const Stroke& s, int from, int to) {
  int most = 0;
  for (int i = from + 1; i < to; ++i) {
    const int area = (s.x(i) - s.x(from)) * (s.y(to) - s.y(from)) - (s.y(i) - s.y(from)) * (s.x(to) - s.x(from));
    if (std::abs(area) > std::abs(most)) most = area;
  }
  return most;
}

int GetSize(const Stroke& s) { return std::max(s.width(), s.height()); }

}  // namespace

char16_t confirmBbDp(const Stroke& s) {
  if (s.y(1) < s.y(0) || s.y(0) > 10) return kUndecided;
  const int start = s.y(2) < s.y(0) ? 2 : 0;
  const int foot = s.Lowest(start + 1, 6);
  // A bowl that climbs back only partway makes a b: start 0, foot 100, climb to 50 and end 98 give
  // depth 50 and rise 2. A climb to 5 and an end at 50 give 5 and 50, a p.
  const int depth = s.y(s.Highest(foot + 1, 10)) - s.y(start);
  const int rise = s.y(foot) - s.y(s.Lowest(9, 11));
  if (depth >= 21) return depth >= rise ? 'b' : 'p';
  return rise > 20 ? u'p' : kUndecided;
}

char16_t pair_p_from_B_1(const Stroke& s) {
  return s.Last(6, 9, [&](int i) { return s.x(i) < s.x(i - 1) && s.x(i) < s.x(i + 1); }) >= 7 ? 'B' : 'p';
}

char16_t pair_v_from_u(const Stroke& s) {
  const int left = s.Highest(0, 3);
  const int right = s.LastHighest(8, 11);
  const int bottom = s.Bottom();
  // The bottom's neighbours on both sides are read below, so it can't be an end of the stroke.
  if (bottom == 0 || bottom == 11) return kUndecided;
  const int to_left = s.x(bottom - 1) - s.x(left);
  const int to_right = s.x(right) - s.x(bottom + 1);
  // How much closer the arms come within two points: ends at 0 and 80, then 12 and 68, give 80 -
  // 56 = 24.
  const int narrows = s.x(right) - s.x(left) - (s.x(right - 2) - s.x(left + 2));
  if (to_left < 20 && to_right < 20) return narrows > 7 ? 'v' : 'u';
  if (narrows > 2) return kUndecided;
  return to_left > 30 || to_right > 30 ? 'v' : 'u';
}

char16_t pair__from_1_1(const Character& c) {
  const Stroke s = c[0];
  const int direction = s.x(3) < s.x(2) ? -1 : 1;
  const int back = s.First(3, 7, [&](int i) { return direction * (s.x(i + 1) - s.x(i)) < -5; });
  return back == kNone ? u'1' : c.Code(1);
}

char16_t confirm_symbol_emark(const Stroke& s0, const Stroke& s1) {
  int direction = s0.x(11) - s0.x(0);
  int reversals = 0;
  // Steps under 3 are ignored. A reversal becomes the new direction, so the next one is measured
  // against it; one is forgiven, two reject.
  for (int i = 1; i <= 10; ++i) {
    const int step = s0.x(i + 1) - s0.x(i);
    if (std::abs(step) < 3 || step * direction >= 0) continue;
    direction = step;
    ++reversals;
  }
  return reversals > 1 || s0.max_y() > s1.min_y() || GetSize(s0) / 2 <= GetSize(s1) ? kNoCode : kUndecided;
}

char16_t confirm_symbol_star(const Character& c) {
  int left = kNone;
  int right = kNone;
  for (int k = 0; k < c.strokes(); ++k) {
    // Flat strokes don't count: 50 high and 90 wide is 250 against 270. With a single steep one,
    // left and right are the same stroke, and their distance of 0 rejects.
    if (5 * c[k].height() < 3 * c[k].width()) continue;
    if (left == kNone || c[k].x(0) < c[left].x(0)) left = k;
    if (right == kNone || c[k].x(0) > c[right].x(0)) right = k;
  }
  const bool crossed = left != kNone && c[right].x(0) - c[left].x(0) >= 25 && c[left].x(11) - c[right].x(11) > 24;
  return crossed ? u'*' : kNoCode;
}

char16_t LoundLB_from_CenterLB(const Stroke& s) { return HasTip(s, 1) ? '{' : '('; }
char16_t LoundRB_from_CenterRB(const Stroke& s) { return HasTip(s, -1) ? '}' : ')'; }

char16_t pair_c_C_LoundLB(const Stroke& s) {
  const int depth = s.x(0) - s.x(s.Leftmost(4, 7));
  if (depth < 40 && s.y(0) < s.y(1)) return '(';
  return depth > 60 && s.y(0) > s.y(1) ? u'c' : kUndecided;
}

char16_t pair_smallB_from_LoundLB(const Stroke& s) {
  const int tip = s.Leftmost(4, 7);
  if (180 - s.Turn(0, tip, 11) < 85) return '<';
  const int upper = -GetMiddleArea(s, 0, tip);
  const int lower = -GetMiddleArea(s, tip, 11);
  // Arms that are straight or bow inward end here as <. Otherwise 140 and 140 make a (, and so do
  // 210 and 10, but 150 and 100 a <.
  if (upper <= 0 || lower <= 0) return '<';
  return (upper > 135 && lower > 135) || lower > 200 || upper > 200 ? '(' : '<';
}

char16_t pair_SquareLB_from_LoundLB(const Stroke& s) { return IsSquareBracket(s) ? '[' : '('; }

}  // namespace umber
