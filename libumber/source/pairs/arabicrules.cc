/*
 * Tells apart letters of the Arabic script that share a body or differ by a mark, a loop or a few
 * teeth. Small tests on neighbouring points find turns, tops and bottoms; the shape functions
 * build on them to recognise a loop, an S-shaped line, teeth or the kind of a short stroke. The
 * pair rules take one stroke, or choose one from a character by its place or length, and turn such
 * a shape or a measured slope, offset or direction into a code. Points run from 0 to 11, y grows
 * downwards, and directions count from 0 for right over 90 for up. No state is shared, so the
 * rules do not depend on the order of calls.
 */
#include "pairs/arabicrules.h"

#include <cstdlib>

#include "common/charclass.h"

namespace umber {
namespace {

// Where a stroke turns back, sideways or up and down.
bool IsLeftTurn(const Stroke& s, int i) { return s.x(i - 1) >= s.x(i) && s.x(i) < s.x(i + 1); }
// The way in may be level, the way out not, so of x values 4, 7, 7, 5 the second 7 counts. So does
// the second 5 of 8, 5, 5, 3, though nothing turns back there. These tests read both neighbours,
// so i must lie between 1 and 10.
bool IsRightTurn(const Stroke& s, int i) { return s.x(i - 1) <= s.x(i) && s.x(i) > s.x(i + 1); }
bool IsTop(const Stroke& s, int i) { return s.y(i - 1) >= s.y(i) && s.y(i) < s.y(i + 1); }
bool IsBottom(const Stroke& s, int i) { return s.y(i - 1) <= s.y(i) && s.y(i) > s.y(i + 1); }

int FindFirst(const Stroke& s, int from, int to, bool (*fits)(const Stroke&, int)) {
  return s.First(from, to, [&](int i) { return fits(s, i); });
}

// Whether the stroke, running up or left, turns sharply to go down or right, as between the teeth of a س.
bool HasSharpTurn(const Stroke& s, int from, int to) {
  // Compares the directions of neighbouring steps up to the one that ends at point to + 1. From
  // 100 to 185 is a sharp turn, from 200 to 250 is not. The difference does not wrap at 360, so a
  // turn to a direction just above 0 is not found.
  int before = s.Direction(from, from + 1);
  for (int i = from + 1; i <= to; ++i) {
    const int direction = s.Direction(i, i + 1);
    if (before >= 80 && before <= 210 && direction >= 181 && direction - before >= 60) return true;
    before = direction;
  }
  return false;
}

// If the step from point 1 to 2 still rises or is level, the first turn tested is the one at point
// 4, otherwise the one at point 3.
bool HasTeeth(const Stroke& s) { return HasSharpTurn(s, s.y(1) >= s.y(2) ? 3 : 2, 7); }

// Tops between two points. One that is level counts once, one that is lower than its neighbours by no more than the
// tolerance not at all.
int Arabic_GetPeakCnt(const Stroke& s, int first, int last, int tolerance) {
  int count = 0;
  for (int i = first + 1; i < last;) {
    int after = i + 1;
    while (after <= last && s.y(after) == s.y(i)) ++after;
    // A level run that reaches the last point has no way down and is no top.
    if (after > last) break;
    const int left = s.y(i - 1) - s.y(i);
    const int right = s.y(after) - s.y(i);
    // One deep side is enough: with a tolerance of 2, heights 10, 8, 9 do not count, but 10, 8, 11
    // do.
    count += left > 0 && right > 0 && std::max(left, right) > tolerance;
    i = after;
  }
  return count;
}

// Where the way from one point to the next first meets the way on from there.
std::optional<tagKAVPOINTB> FindCrossing(const Stroke& s, int from, int middle, int to) {
  for (int i = from; i < middle; ++i) {
    // Two steps in a row share a point and would always meet there, so the second one starts at i
    // + 2 at the earliest.
    for (int k = std::max(middle, i + 2); k < to; ++k) {
      if (const auto at = s.Crossing(i, i + 1, k, k + 1)) return at;
    }
  }
  return std::nullopt;
}

// The directions of three steps from where a د or ر begins: the sum is larger the more it turns to the left.
int SumDirections(const Stroke& s, int from) {
  int sum = 0;
  for (int i = from; i < from + 3; ++i) {
    const int direction = s.Direction(i, i + 1);
    // A step straight to the right ends a turn that came from below 360, so it must count as the
    // largest direction: 270, 300, 0 add up to 930, not 570.
    sum += direction == 0 ? 360 : direction;
  }
  return sum;
}

Stroke Top(const Character& c) { return c[c.TopStroke()]; }
Stroke Low(const Character& c) { return c[c.LowStroke()]; }
Stroke Long(const Character& c) { return c[c.LongStroke()]; }
Stroke Short(const Character& c) { return c[c.ShortStroke()]; }

}  // namespace

// --- Shapes -----------------------------------------------------------------------------------------------------

ShortStroke Arabic_ConfirmShortStk(const Stroke& s) {
  if (s.width() <= 10 && s.height() <= 7) return ShortStroke::kDot;
  // Has to come before the slopes: a line between two equal points has none.
  if (s[0] == s[11]) return ShortStroke::kClosed;
  const int angle = s.Direction(0, 11);
  const bool upright = (angle >= 241 && angle <= 299) || (angle >= 61 && angle <= 119);
  const int dx = s.x(11) - s.x(0);
  const int dy = s.y(11) - s.y(0);
  int offsets[11] = {};
  int most = 0;
  int least = 0;
  for (int i = 1; i <= 10; ++i) {
    // The slope is taken across the longer way of the line, which keeps the divisor from being
    // zero: dy for lines within 30 degrees of upright, dx for the others.
    offsets[i] = upright ? s.XOffset(100 * dx / dy, 0, i) : s.YOffset(100 * dy / dx, 0, i);
    if (offsets[i] > offsets[most]) most = i;
    if (offsets[i] < offsets[least]) least = i;
  }
  // Index 0 stands for no point on that side of the line. It is replaced by 1 because the
  // directions and the cross product below need points other than the start.
  most = std::max(most, 1);
  least = std::max(least, 1);
  // The limit grows with the length of the first step: if that is 6, a spread below 900 is still a
  // straight stroke.
  if (offsets[most] - offsets[least] < 150 * s.Distance(0, 1)) {
    return upright ? ShortStroke::kUpright : ShortStroke::kDash;
  }

  // Where it crosses the line between its ends, other than at these.
  int crossings = 0;
  int before = 0;
  for (int i = 1; i <= 10; ++i) {
    if (offsets[i] == 0) continue;
    // Compares with the last point that was off the line, so points on it neither count nor hide a
    // change of side. While before is 0 there is no such point yet.
    if (before != 0 && (offsets[i] > 0) != (offsets[before] > 0)) {
      const tagKAVPOINTB middle = {static_cast<uint8_t>((s.x(i) + s.x(before)) / 2),
                                   static_cast<uint8_t>((s.y(i) + s.y(before)) / 2)};
      crossings += newGetPointDistB(middle, s[0]) > 2 && newGetPointDistB(middle, s[11]) > 2;
    }
    before = i;
  }
  int spread = std::abs(s.Direction(most, 11) - s.Direction(most, least));
  // Folds the angle at the extreme point to at most 180: directions 350 and 20 are 30 apart, not
  // 330.
  if (spread > 180) spread = 360 - spread;
  if (crossings == 0 && !upright && spread < 120 && offsets[most] > 0) return ShortStroke::kCap;
  // An upright stroke cannot fall into these ranges, so this settles the nearly level ones.
  if ((angle >= 151 && angle <= 204) || angle < 30 || angle > 330) return ShortStroke::kDash;
  const bool clockwise = s.Cross(0, std::min(most, least), std::max(most, least)) > 0;
  return upright || !clockwise ? ShortStroke::kBend : ShortStroke::kTick;
}

bool IsSmallTah(const Stroke& s) {
  // The highest of the first six points must be among the first three, so a stroke that begins
  // with a long rise is refused.
  if ((s.width() < 12 && s.height() < 12) || s.Highest(0, 5) > 2) return false;
  // It goes up, then down.
  bool rose = false;
  for (int i = 1; i <= 10; ++i) {
    // The step from 0 to 1 is not looked at, and level steps change nothing.
    if (s.y(i + 1) < s.y(i)) rose = true;
    if (s.y(i + 1) > s.y(i) && rose) return true;
  }
  return false;
}

bool Arabic_IsCircleStart(const Stroke& s, int y) {
  for (int i = 1; i <= 3; ++i) {
    // First a loop that need not cross itself: left turn, bottom, then a top less than 20 from the
    // start. The limit y plays no part in this, and just the first left turn that has a bottom
    // after it is tried.
    const int bottom = IsLeftTurn(s, i) ? FindFirst(s, i, 4, IsBottom) : kNone;
    if (bottom == kNone) continue;
    for (int k = bottom; k <= 8; ++k) {
      if (s.Distance(0, k) < 20 && IsTop(s, k)) return true;
    }
    break;
  }
  // The loop may not be closed: the start counts as longer than it is.
  tagKAVPOINTB points[9];
  std::copy_n(s.points(), 9, points);
  // Adds the first step once more before the start: x values 50 and 44 move the start to 56. The
  // clamp keeps the result within a byte.
  points[0] = {static_cast<uint8_t>(std::clamp(2 * s.x(0) - s.x(1), 0, 102)),
               static_cast<uint8_t>(std::clamp(2 * s.y(0) - s.y(1), 0, 100))};
  for (int i = 0; i <= 4; ++i) {
    for (int k = i + 2; k <= 7; ++k) {
      // It is the beginning of the later step that must lie above y. With k at most 7, k + 1 is
      // the last of the nine copied points.
      if (points[k].y < y && kavIsCrossing(points[i], points[i + 1], points[k], points[k + 1])) return true;
    }
  }
  return false;
}

bool Arabic_IsSLine(const Stroke& s, int limit) {
  const int top = s.LastHighest(0, 4);
  if (top == 4 || s.y(5) <= s.y(top)) return false;
  const int left = FindFirst(s, top + 1, 4, IsLeftTurn);
  const int right = left == kNone ? kNone : FindFirst(s, left + 1, 8, IsRightTurn);
  // Equal heights would make the slope below divide by zero.
  if (right == kNone || s.y(right) == s.y(top)) return false;
  const int slope = 100 * (s.x(top) - s.x(right)) / (s.y(top) - s.y(right));
  // A line that runs more than twice as far sideways as down is accepted without a look at the
  // left turn. Otherwise the left turn must lie far enough to the left of the line from the top to
  // the right turn.
  return std::abs(slope) > 200 || s.XOffset(slope, top, right) - s.XOffset(slope, top, left) > limit;
}

bool Arabic_ConfirmIsFlat(const Character& c) {
  const Stroke s = Long(c);
  const int top = s.Highest(0, 5);
  const int left = s.Leftmost(top, 10);
  const int right = s.Rightmost(top, 10);
  // The search stops at left - 1 because HasSharpTurn reads one point further. A body whose
  // leftmost point comes before its rightmost one is flat at once.
  return left <= right || !HasSharpTurn(s, right, left - 1);
}

// --- One stroke -------------------------------------------------------------------------------------------------

char16_t pair_0621_from_0649(const Stroke& s) {
  // Here the way in must be strict and the way out may be level, the reverse of IsRightTurn, so a
  // level run counts at its first point.
  const int k =
      s.First(s.LastRightmost(0, 2) + 1, 7, [&](int i) { return s.x(i) > s.x(i - 1) && s.x(i) >= s.x(i + 1); });
  if (k == kNone) return kUndecided;
  return s.y(k) <= s.y(11) && s.Direction(k, k + 1) - s.Direction(10, 11) < 71 ? kHamza : kAlefMaksura;
}

char16_t pair_062d_from_0639(const Stroke& s) {
  const int left = s.LastLeftmost(0, 3);
  // A stroke that starts at its leftmost point has no step before it to turn from, hence the test
  // for 0 first.
  return left == 0 || s.Cross(left - 1, left, left + 1) > 0 ? kHah : kAin;
}

char16_t pair_062f_from_0647(const Stroke& s) {
  const int start = s.Max(s.Leftmost(0, 2) + 1, 5, 60);
  const int left = s.Leftmost(9, 11);
  const Bulge bulge = s.RightBulge(start, s.Min(left - 2, left, 20));
  if (bulge.height < 4) return kDal;
  if (bulge.height > 12) return kHeh;
  const int k = bulge.index;
  // Bulges from 4 to 12 are decided by the course at their peak: one that never moves right there
  // is a د.
  return s.x(k - 1) >= s.x(k) && s.x(k) >= s.x(k + 1) ? kDal : kHeh;
}

char16_t pair_0633_from_0635(const Stroke& s) {
  const int right = s.LastRightmost(0, 5);
  // Without a way to the right there is no loop to look for.
  if (right == 0 || s[right] == s[0]) return kSeen;
  for (int i = 0; i < right; ++i) {
    for (int k = std::max(right, i + 2); k <= 7; ++k) {
      if (kavIsCrossing(s[i], s[i + 1], s[k], s[k + 1])) return kSad;
    }
  }
  const int width = s.x(right) - s.x(0);
  if (width < 8) return kSeen;
  if (width > 15) return kSad;
  const int before = s.y(right) - s.y(right - 1);
  const int after = s.y(right + 1) - s.y(right);
  // Reached for widths from 8 to 15. A loop passes its rightmost point while still going up or
  // down; a stroke that reverses there or leaves it level has a tooth.
  if (after == 0 || before * after < 0) return kSeen;
  return Arabic_GetPeakCnt(s, right + 1, 8, 2) > 1 ? kSeen : kSad;
}

char16_t pair_0633_from_0649(const Stroke& s) {
  const int right = s.Rightmost(0, 2);
  int left = FindFirst(s, right + 1, 5, IsLeftTurn);
  if (left == 1) return kAlefMaksura;
  if (left == kNone) left = 0;
  // Also catches left and right both being point 0, which happens when no left turn is found.
  if (s.x(right) == s.x(left)) return kUndecided;
  const int slope = 100 * (s.y(right) - s.y(left)) / (s.x(right) - s.x(left));
  if (std::abs(slope) > 199) return kUndecided;
  for (int i = std::min(left, right) + 1; i < std::max(left, right); ++i) {
    // The first point along the stroke to pass either limit decides, whatever later ones do.
    const int offset = s.YOffset(slope, left, i);
    if (offset < -400) return kSeen;
    if (offset > 1000) return kAlefMaksura;
  }
  const int next = FindFirst(s, left + 1, 8, IsRightTurn);
  return next != kNone && s.x(next) - s.x(left) >= 11 ? kAlefMaksura : kUndecided;
}

char16_t pair_0635_from_0647(const Stroke& s) {
  const int left = s.Leftmost(0, 2);
  const int top = s.Max(left + 1, 6, 65);
  const int end = s.Lowest(9, 11);
  const Bulge bulge = s.RightBulge(top + 1, end);
  if (bulge.height <= 9) return kUndecided;
  const int k = bulge.index;
  const auto crossing = FindCrossing(s, left, top, k);
  const int right = s.Cross(k - 1, k, k + 1) < 1 ? k : s.Max(k, end, 110);
  // Heh if the right side of the second loop reaches back to the crossing, or to the leftmost
  // point without one: with that at 50, an x of 47 gives ه and 46 gives ص.
  return s.x(right) - (crossing ? int{crossing->x} : s.x(left)) > -4 ? kHeh : kSad;
}

char16_t pair_0635_from_0648(const Stroke& s) {
  const int top = s.LastHighest(0, 4);
  // Returning here also keeps the search below, which starts at top and reads the point before it,
  // within the stroke.
  if (top == 0) return kUndecided;
  const int right = FindFirst(s, top, 5, IsRightTurn);
  if (right == kNone) return kWaw;
  const int left = s.x(s.Leftmost(0, 4));
  // left is an x value here, not an index. A tooth must stand left of the whole beginning and more
  // than 10 above the lowest point, below 80 if that is at 90.
  const int tooth = s.First(right, 9, [&](int i) { return IsTop(s, i) && s.y(i) < s.max_y() - 10 && s.x(i) < left; });
  return tooth == kNone ? kWaw : kSad;
}

char16_t pair_0648_from_0621(const Stroke& s) {
  const int bottom = FindFirst(s, 2, 6, IsBottom);
  if (bottom == kNone) return kUndecided;
  for (int i = bottom + 1; i <= 5; ++i) {
    if (IsLeftTurn(s, i) && s.y(i) < s.y(bottom)) return kWaw;
  }
  const int top = FindFirst(s, bottom + 1, 7, IsTop);
  const int right = top == kNone ? kNone : s.Last(top, 9, [&](int i) { return IsRightTurn(s, i); });
  if (right == kNone) return kHamza;
  const int dx = s.x(top) - s.x(0);
  const int dy = s.y(top) - s.y(0);
  const int square = dx * dx + dy * dy;
  // Squared distances: a top less than about 11 from the start closes the loop of a و, one more
  // than about 26 away leaves it open as in ء. The last line settles what lies between.
  if (square < 130) return kWaw;
  if (square > 700) return kHamza;
  return right <= top + 1 && s.Direction(right, right + 1) - s.Direction(10, 11) < 70 ? kHamza : kWaw;
}

char16_t pair_0648_from_062f(const Stroke& s) { return Arabic_IsCircleStart(s, 60) ? kWaw : kDal; }
char16_t pair_0648_from_0649(const Stroke& s) { return Arabic_IsCircleStart(s, 80) ? kWaw : kAlefMaksura; }
char16_t pair_0649_from_0644(const Stroke& s) { return Arabic_IsSLine(s, 1200) ? kAlefMaksura : kLam; }

// --- Body and marks ---------------------------------------------------------------------------------------------

char16_t pair_2stk_0646_family_iso(const Character& c) {
  const int mark = c.ShortStroke();
  switch (Arabic_ConfirmShortStk(c[mark])) {
    case ShortStroke::kDot:
    case ShortStroke::kUpright:
      return kNoon;
    case ShortStroke::kCap:
      return kTheh;
    case ShortStroke::kBend: {
      // Takes the other of exactly two strokes.
      const Stroke body = c[mark == 0 ? 1 : 0];
      if (body.y(11) - body.min_y() <= 30) return kNoCode;
      // A mark 40 high over a lower stroke that begins at 15 gives 20 > 15 and so ك; a mark 30
      // high gives ئ.
      return c[mark].height() / 2 > Low(c).min_y() ? kKaf : kYehHamza;
    }
    default:
      return kTeh;
  }
}

// The small ط is tested first, since the family rule has no answer for it and would name another
// letter.
char16_t confirm_2stk_0679(const Character& c) { return IsSmallTah(Short(c)) ? kTteh : pair_2stk_0646_family_iso(c); }

char16_t pair_0622_from_0623(const Character& c) {
  switch (Arabic_ConfirmShortStk(Top(c))) {
    case ShortStroke::kBend:
    case ShortStroke::kUpright:
      return kAlefHamza;
    case ShortStroke::kCap:
    case ShortStroke::kTick:
    case ShortStroke::kDash:
      return kAlefMadda;
    default:
      return kUndecided;
  }
}

char16_t pair_0624_from_0623(const Character& c) {
  const Stroke s = Low(c);
  const int top = s.LastHighest(0, 3);
  const int bottom = s.Bottom();
  if (s.y(top) == s.y(bottom)) return kUndecided;
  const int slope = 100 * (s.x(bottom) - s.x(top)) / (s.y(bottom) - s.y(top));
  // Leaning by more than 45 degrees is too much for an ا. For less, a point far to the right of
  // the line from top to bottom still shows the bowl of a و.
  if (std::abs(slope) > 100) return kWawHamza;
  for (int i = top + 1; i <= bottom - 2; ++i) {
    if (s.XOffset(slope, top, i) > 800) return kWawHamza;
  }
  return kAlefHamza;
}

char16_t pair_0624_from_0630(const Character& c) { return Arabic_IsCircleStart(Low(c), 60) ? kWawHamza : kThal; }
char16_t pair_0624_from_0632(const Character& c) { return Arabic_IsCircleStart(Low(c), 60) ? kWawHamza : kZain; }

char16_t pair_0624_from_0626(const Character& c) { return Arabic_IsCircleStart(Long(c), 60) ? kWawHamza : kYehHamza; }

char16_t pair_0626_from_0643_2(const Character& c) {
  const Stroke body = c[c[1].max_y() > c[0].max_y() ? 1 : 0];
  // Two things must hold for ك: the body is no S-shaped line, and half the mark's height exceeds
  // the y where the body begins.
  return pair_0649_from_0644(body) != kAlefMaksura && Short(c).height() / 2 > body.min_y() ? kKaf : kYehHamza;
}

char16_t pair_0626_from_0646_2(const Character& c) { return Arabic_IsSLine(Low(c), 800) ? kYehHamza : kNoon; }
char16_t pair_0628_from_064a_2(const Character& c) { return Arabic_IsSLine(Top(c), 500) ? kYeh : kBeh; }

char16_t pair_0628_from_067e(const Character& c) {
  return Arabic_ConfirmShortStk(Low(c)) == ShortStroke::kCap ? kPeh : kBeh;
}

char16_t pair_062a_from_062b_3(const Character& c) {
  // Finds the stroke that is neither top nor lowest: with these at 0 and 2 it is 1. The bound
  // keeps it within three strokes.
  int middle = 0;
  while (middle < 2 && (middle == c.TopStroke() || middle == c.LowStroke())) ++middle;
  return c[middle].width() < 8 ? kTeh : kTheh;
}

char16_t pair_062a_from_0642(const Character& c) {
  const Stroke s = Long(c);
  if (Arabic_IsCircleStart(s, 80)) return kQaf;
  const int right = s.Rightmost(0, 5);
  // right >= 3 leaves two points before it to compare. A rise on either of the last two steps to
  // the rightmost point suggests the head of a ق.
  return right >= 3 && (s.y(right) < s.y(right - 1) || s.y(right - 1) < s.y(right - 2)) ? kQaf : kTeh;
}

char16_t pair_062e_from_0637(const Stroke& s0, const Stroke& s1) {
  const int height = s1.height();
  // The + 1 lets a mark without any width pass: 5 high and 0 wide still meets 5 <= 5.
  return 2 * s0.height() >= 3 * height && height <= 5 * (s1.width() + 1) && height < 16 ? kKhah : kTah;
}

char16_t pair_062e_from_063a(const Character& c) { return pair_062d_from_0639(Low(c)) == kHah ? kKhah : kGhain; }

char16_t pair_062e_from_063a_bottom(const Character& c) {
  const Stroke s = Low(c);
  const int left = s.LastLeftmost(0, 3);
  // Looks at the turn one point after the leftmost one, and the limit of -80 leaves slight turns
  // to خ.
  return left != 0 && s.Cross(left, left + 1, left + 2) < -80 ? kGhain : kKhah;
}

char16_t pair_0630_from_0626(const Character& c) {
  if (Arabic_ConfirmShortStk(Top(c)) == ShortStroke::kBend) return kYehHamza;
  const char16_t code = pair_0630_from_0632(c);
  return code == kUndecided ? kThal : code;
}

char16_t pair_0630_from_0632(const Character& c) {
  const Stroke s = Low(c);
  const int top = s.LastHighest(0, 2);
  // A hook to the right at the beginning settles ذ before the mark is looked at.
  if (top > 0 && s.x(top) - s.x(0) > 7) return kThal;
  const int sum = SumDirections(s, top);
  if (sum >= 861 && sum < 890) return kUndecided;
  const bool has_tah = c.strokes() == 2 && IsSmallTah(Top(c));
  // Steps of 290, 300 and 310 add up to 900 and give the د body, 280, 285 and 290 to 855 and give
  // the ر body. Sums from 861 to 889 stay undecided.
  return sum >= 890 ? (has_tah ? kDdal : kThal) : (has_tah ? kRreh : kZain);
}

char16_t pair_0634_from_062a_3(const Character& c) { return HasTeeth(Long(c)) ? kSheen : kTeh; }
char16_t pair_0634_from_062b(const Character& c) { return HasTeeth(Long(c)) ? kSheen : kTheh; }
char16_t pair_0634_from_0636(const Character& c) { return HasTeeth(Long(c)) ? kSheen : kDad; }

char16_t pair_0634_from_0636_2(const Character& c) {
  const Stroke s = Low(c);
  return !Arabic_IsCircleStart(s, 60) && pair_0633_from_0635(s) == kSeen ? kSheen : kDad;
}

char16_t pair_0636_from_0641(const Character& c) { return pair_0635_from_0648(Long(c)) == kSad ? kDad : kFeh; }

char16_t pair_0641_0642_0624(const Character& c) {
  switch (Arabic_ConfirmShortStk(Top(c))) {
    case ShortStroke::kDot:
      return kFeh;
    case ShortStroke::kBend:
    case ShortStroke::kUpright:
      // Where the recognition mode does not allow ؤ, such a mark is read as the dot of ف.
      return IsArabicMode(c.rc.nRecogMode, kWawHamza) ? kWawHamza : kFeh;
    default:
      return kQaf;
  }
}

char16_t pair_0641_from_0646(const Character& c) { return Arabic_IsCircleStart(Long(c), 80) ? kFeh : kNoon; }
char16_t pair_0642_from_062a(const Character& c) { return Arabic_IsCircleStart(Long(c), 60) ? kQaf : kTeh; }

char16_t pair_0688_from_0691(const Character& c) {
  const Stroke s = Low(c);
  const int sum = SumDirections(s, s.LastHighest(0, 2));
  if (sum >= 866 && sum < 900) return kUndecided;
  // Unlike in pair_0630_from_0632, any count of strokes other than two passes for a small ط, so ذ
  // and ز need exactly two strokes.
  const bool has_tah = c.strokes() != 2 || IsSmallTah(Top(c));
  return sum >= 900 ? (has_tah ? kDdal : kThal) : (has_tah ? kRreh : kZain);
}

char16_t pair_0688_from_0691_2(const Character& c) {
  const Stroke s = Low(c);
  const int top = s.Highest(0, 2);
  if (top > 0 && s.x(top) - s.x(0) > 7) return kDdal;
  const int sum = SumDirections(s, top);
  if (sum >= 866 && sum < 900) return kUndecided;
  return sum >= 900 ? kDdal : kRreh;
}

char16_t pair_0698_from_0634(const Character& c) {
  const Stroke s = Long(c);
  // The direction over 199 refuses strokes that run almost level to the left.
  return s.y(0) <= s.y(11) && !HasTeeth(s) && s.Direction(0, 11) > 199 ? kJeh : kSheen;
}

char16_t pair_0698_from_062b(const Character& c) {
  const Stroke body = Long(c);
  if (body.y(0) > body.y(11)) return kTheh;
  const auto get_travel = [](const Stroke& s) {
    int sum = 0;
    // Counts the way up and down alike: 30 down and 20 up make 50, so this can favour another
    // stroke than a comparison of heights.
    for (int i = 0; i < 11; ++i) sum += std::abs(s.y(i + 1) - s.y(i));
    return sum;
  };
  int upright = 0;
  for (int k = 1; k < c.strokes(); ++k) {
    if (get_travel(c[k]) > get_travel(c[upright])) upright = k;
  }
  for (int k = 0; k < c.strokes(); ++k) {
    // A mark that reaches right of where the upright stroke begins lies over a ر rather than
    // inside a bowl.
    if (k != upright && c[k].max_x() > c[upright].x(0)) return kJeh;
  }
  return body.Direction(0, 11) < 225 ? kTheh : kJeh;
}

char16_t pair_06ba_from_0649(const Character& c) { return Arabic_IsSLine(Top(c), 750) ? kAlefMaksura : kNoonGhunna; }

}  // namespace umber
