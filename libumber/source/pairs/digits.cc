/*
 * Settles look-alike digits: it checks the stroke shapes behind the first candidate of the
 * best-model list and puts another digit there if they speak for it. PairRec4GeneralNum hands
 * kRules to RunRules, which picks rows by first candidate, stroke count and info bits and calls
 * their rules in table order. The pair functions see only the points of one or two strokes; rules
 * on the whole character can also weigh the second candidate and the lead over it. Rules keep no
 * state between calls, but some rows run even after an earlier one has changed the code.
 */
#include "pairs/digits.h"

namespace umber {
namespace {

// Whether an angle lies in a range, its ends included.
constexpr bool In(int from, int angle, int to) { return from <= angle && angle <= to; }

// Whether the points 0 to end go round: always the same way, or as most sharp turns do.
bool GoesRound(const Stroke& s, int end) {
  bool clockwise = false;
  return IsCircularTrackB(s.points(), 0, end, &clockwise, 1);
}
bool TurnsRound(const Stroke& s, int end, bool* clockwise) {
  *clockwise = false;
  return IsCircularTrackB(s.points(), 0, end, clockwise, 2);
}

// Where the stroke crosses itself, for the first two steps i and j with a point between them that the test accepts.
struct Loop {
  int i, j;
  tagKAVPOINTB at;
};
template <typename Fits>
std::optional<Loop> FindLoop(const Stroke& s, Fits fits) {
  // Twelve points make 11 steps. Step j starts two after i because neighbouring steps share a
  // point and would meet there. The lowest i wins, then the lowest j.
  for (int i = 0; i <= 8; ++i) {
    for (int j = i + 2; j <= 10; ++j) {
      const auto at = s.Crossing(i, i + 1, j, j + 1);
      if (at && fits(*at)) return Loop{i, j, *at};
    }
  }
  return std::nullopt;
}

// Whether a point lies in the middle of the stroke's height, a part of it left out at both ends.
auto InMiddle(const Stroke& s, int part) {
  // For a stroke from y 20 to 80 and part 5 the margin is 12, so y must lie strictly between 32
  // and 68.
  const int margin = s.height() / part;
  return [from = s.min_y() + margin, to = s.max_y() - margin](const tagKAVPOINTB& p) { return from < p.y && p.y < to; };
}

// The number of points whose neighbours lie on one line with them.
int CountStraight(const Stroke& s, int from, int to) {
  int count = 0;
  for (int i = from; i <= to; ++i) count += s.Angle(i) >= 165;
  return count;
}

bool IsClosed(const Stroke& s) { return std::max(std::abs(s.x(0) - s.x(11)), std::abs(s.y(0) - s.y(11))) < 20; }

// --- Rules ------------------------------------------------------------------------------------------------------

char16_t pair_0_from_6_1(const Stroke& s) {
  const int i = s.First(0, 5, [&](int k) { return s.y(k) >= s.y(11); });
  return i != kNone && i <= 2 ? '0' : '6';
}

// An 8 turns one way at its top, the other way at its bottom, and crosses itself between them.
char16_t pair_0_from_8_2(const Stroke& s) {
  const int t = s.Top();
  const int b = s.Bottom();
  const int near_top = t == 0 ? 2 : t == 11 ? 9 : t;
  // The 100 shifts the balance: a slight clockwise turn of 60 becomes -40 and counts as the other
  // way, and so does a straight top.
  const int turn = s.Cross(near_top - 1, near_top, near_top + 1) - 100;
  int other = 0;  // when the stroke starts or ends at its top, how it turns at the other end
  if (t == 0) other = s.Cross(9, 10, 11) - 100;
  if (t == 11) other = s.Cross(0, 1, 2) - 100;
  const int near_bottom = std::clamp(b, 1, 10);
  const int bottom = s.Cross(near_bottom - 1, near_bottom, near_bottom + 1);
  const auto is_small = [](int cross) { return std::abs(cross) < 2000; };
  const auto differ = [bottom](int cross) { return (cross < 0 && bottom > 0) || (cross > 0 && bottom < 0); };
  if (!(differ(turn) || differ(other)) || !is_small(turn) || !is_small(other) || !is_small(bottom)) return '0';
  if (FindLoop(s, InMiddle(s, 5))) return '8';
  const auto in_middle = InMiddle(s, 3);
  // An open 8 need not cross itself. The line from the last point to the first closes it, and a
  // step that meets this line in the middle third of the height counts instead.
  for (int i = 0; i < 11; ++i) {
    const auto at = s.Crossing(0, 11, i, i + 1);
    if (at && in_middle(*at)) return '8';
  }
  return '0';
}

char16_t pair_0_from_8_4(const Stroke& s) {
  const int limit = s.width() / 4;
  // A point is a spike if both neighbours lie on the same side of it, each by more than a quarter
  // of the width. At width 80, x 50 between 75 and 72 is one, as 25 and 22 exceed 20.
  const int turn = s.First(2, 9, [&](int i) {
    const int before = s.x(i - 1) - s.x(i);
    const int after = s.x(i + 1) - s.x(i);
    return std::min(before, after) > limit || std::max(before, after) < -limit;
  });
  return turn != kNone ? '8' : '0';
}

char16_t pair_1_from_2_2(const Stroke& s) {
  const int middle = s.First(4, 6, [&](int i) { return s.y(i) >= 51; });
  const int corner = s.Sharpest(2, middle == kNone ? 6 : middle - 1);
  const int angle = s.Angle(corner);
  // Directions above 180 lead downward, 270 straight down. A very sharp corner, followed by a way
  // down that does not lean far left, is the tip of a 1.
  if (s.Direction(corner, corner + 1) > 230 && angle < 15) return '1';
  const int down = s.First(2, 5, [&](int i) { return s.Direction(i, i + 1) > 180; });
  if (down == kNone) return kUndecided;
  if (s.Angle(s.Sharpest(down + 1, 10)) > 140) return '1';
  if (s.Direction(down, down + 1) < 280 && In(261, s.Direction(down, down + 3), 279) && angle <= 49) {
    bool clockwise = false;
    IsCircularTrackB(s.points(), 0, down + 1, &clockwise, 1);
    if (!clockwise) return '1';
  }
  const int first = s.Direction(down, down + 2);
  const int second = s.Direction(down + 2, down + 3);
  // In steps of 5 this admits 265, 270 and 275. The next test takes 270 only, but with any corner.
  if (angle <= 29 && In(261, first, 279) && In(261, second, 279)) return '1';
  if (In(266, first, 274) && In(266, second, 274)) return '1';
  return CountStraight(s, down, 9) < 4 || angle >= 25 ? '2' : '1';
}

char16_t pair_1_from_6_2(const Stroke& s) {
  if (s.IsSteadyInX(3)) return '1';
  const int rise = s.First(1, 10, [&](int i) { return s.y(i + 1) < s.y(i); });
  if (rise == kNone) return kUndecided;
  // A negative Cross is a counterclockwise turn, the way a 6 curls into its bowl. It counts at the
  // end or where the stroke begins to rise.
  const bool curls = s.Cross(9, 10, 11) < -80 || (rise <= 8 && s.Cross(rise - 1, rise, rise + 1) < -70);
  return curls && s.x(s.Rightmost(rise, 11)) > s.x(11) ? '6' : '1';
}

char16_t pair_1_from_7_4(const Stroke& s) {
  const int corner = s.Sharpest(2, 5);
  const int angle = s.Angle(corner);
  const int hook = s.Sharpest(1, corner - 1);
  const int start = In(81, s.Angle(hook), 99) ? hook : 0;
  const int serif = s.Direction(start, corner);  // upward in a 1
  int stem = 360;
  // The smallest direction is the one that leans farthest left: 270 is upright, 240 slants like
  // the leg of a 7.
  for (int i = corner + 2; i <= 11; ++i) stem = std::min(stem, s.Direction(corner, i));
  const int end = std::max(s.Direction(corner, 11), s.Direction(corner + 1, 11));
  const bool rises = In(16, serif, 89);
  if (angle > 119) return '7';
  if (In(31, serif, 89) && In(266, end, 279)) return '1';
  if (rises && In(266, stem, 279)) return '1';
  if (angle < 35 && In(26, serif, 89)) return '1';
  if (angle > 74) return '7';
  const bool wide = angle > 54;
  // A wider corner asks for a steeper stem. With serif 45 and both stem and end at 250, a corner
  // of 50 gives a 1, since 250 exceeds 245; a corner of 60 needs more than 255, misses the 260
  // below as well and gives a 7.
  if (rises && stem > (wide ? 255 : 245)) return '1';
  return stem >= 260 && In(wide ? 11 : 6, serif, 89) ? '1' : '7';
}

char16_t pair_1_from_7_8(const Stroke& s) {
  const int start = s.First(1, 5, [&](int i) { return s.Direction(i, i + 1) < 180; });
  if (start == kNone) return '7';
  int before = s.Direction(start, start + 1);
  int down = kNone;
  for (int i = start + 2; i <= 8; ++i) {
    const int direction = s.Direction(i - 1, i);
    if (direction > 179) {
      down = i - 1;
      break;
    }
    // A rise that bends by 20 or more into a flat step has reached the bar of a 7: going from 60
    // to 30 decides it, from 45 to 30 does not.
    if (In(20, std::abs(direction - before), 179) && direction < 40) return '7';
    before = direction;
  }
  const int serif = s.Direction(0, start);
  if (down == kNone) return serif <= 179 && start == 1 ? '1' : '7';
  const int angle = s.Angle(down);
  if (angle <= 49 && serif <= 249 && std::abs(s.x(down) - s.x(0)) <= 29) return '1';
  return angle < 35 || (serif <= 179 && start == 1) ? '1' : '7';
}

char16_t pair_1_from_7_10(const Stroke& s) {
  const int up = s.First(0, 5, [&](int i) { return In(60, s.Direction(i, i + 1), 150); });
  int right = 0;
  // Counts the rightward steps from the first steep rise on; two of them make a bar. Without such
  // a rise up is -1, where the loop must not start.
  for (int i = up; up != kNone && i <= 5; ++i) right += !In(45, s.Direction(i, i + 1), 315);
  return right > 1 ? u'7' : pair_1_from_7_4(s);
}

// Whether the stroke comes back to its first step after a way much longer than its part is wide.
bool StartsWithLoop(const Stroke& s) {
  const int top = s.Top();
  // The stroke has to set out up and to the right. A top at 2 or later also keeps step k from
  // adjoining step 0, which it would meet at their common point.
  if (top < 2 || s.y(0) >= s.y(11) || s.y(0) <= s.y(1) || s.x(0) >= s.x(1)) return false;
  for (int k = top; k <= 10; ++k) {
    const auto at = s.Crossing(k, k + 1, 0, 1);
    if (!at) continue;
    int way = 0;
    int far = 0;
    for (int i = 1; i <= k; ++i) {
      way += s.Distance(i - 1, i);
      far = std::max(far, newGetPointDistB(s[i], *at));
    }
    // Straight there and back is about twice the farthest distance, a round loop is more: with far
    // at 30, a way of 90 passes and one of 58 does not. Only the first crossing decides.
    return way > 2 * far;
  }
  return false;
}

// The height of the bowl at the stroke's start: the most that an upright line cuts out of it.
int GetBowlHeight(const Stroke& s) {
  int height = 0;
  for (int x = s.min_x(); x < s.max_x(); x += 5) {
    const auto column = static_cast<uint8_t>(x);
    std::optional<int> y[8];
    for (int i = 0; i < 8; ++i) {
      tagKAVPOINTB at;
      if (kavGetIntersectPt({column, 0}, {column, 100}, s[i], s[i + 1], at)) y[i] = at.y;
    }
    for (int i = 0; i < 8; ++i) {
      for (int j = i + 1; y[i] && j < 8; ++j) {
        // Leaves out pairs whose earlier crossing is level or higher while its step runs right. A
        // crossing at 20 going left and one at 45 coming back count as 25.
        if (!y[j] || (*y[i] <= *y[j] && s.x(i + 1) > s.x(i))) continue;
        height = std::max(height, std::abs(*y[i] - *y[j]));
      }
    }
  }
  return height;
}

char16_t pair_1_from_9_1(const Stroke& s) {
  if (StartsWithLoop(s)) return '9';
  const int bowl = GetBowlHeight(s);
  // From 14 on the bowl is enough by itself; between 8 and 13 the points 0 to 6 must also go
  // round.
  if (bowl < 8) return '1';
  bool clockwise;
  return bowl >= 14 || TurnsRound(s, 6, &clockwise) ? '9' : '1';
}

// A 3 from its top to its bottom: right, left to the waist, right and left again.
bool IsThreeByDirection(const Stroke& s) {
  if (s.x(1) <= s.x(0)) return false;
  int direction = 1;
  int reversals = 0;
  int last = 1;
  for (int i = 2; i <= 11; ++i) {
    const int step = s.x(i) - s.x(i - 1);
    if (step * direction >= 0) continue;
    if (i - last > 6 || (step < 0 && s.y(i) < s.y(i - 1))) return false;
    direction = -direction;
    last = i;
    ++reversals;
    const int y = s.y(i - 1);
    if ((reversals == 1 && y >= 51) || (reversals == 2 && !In(35, y, 55))) return false;
  }
  return reversals == 3;
}

char16_t pair_3_from_1(const Stroke& s) {
  const int top = s.Top();
  const int bottom = s.Bottom();
  if (s.y(0) == s.y(top) && s.y(11) == s.y(bottom)) {
    const int left = s.min_x();
    const int right = s.max_x();
    if ((s.x(0) == right && s.x(11) == left) || (s.x(0) == left && s.x(11) == right)) return '1';
    if (IsThreeByDirection(s)) return '3';
  }
  // The points at which the x direction changes, and how the stroke turns there.
  int waist = s.Leftmost(3, 7);
  // A leftmost point this high still belongs to the top, not the waist. If it was point 7, the new
  // range is empty and the rule stays undecided.
  if (s.y(waist) <= 9) waist = s.Leftmost(waist + 1, 7);
  if (waist == kNone) return kUndecided;
  const int upper = s.Rightmost(1, waist - 1);
  const int lower = s.Rightmost(waist, 10);
  if (upper == 1 || lower == waist) return '1';
  // These are averages of point numbers, not of coordinates: leftmost 0 and top 3 give point 1.
  const int start = (s.Leftmost(0, upper - 1) + top) / 2;
  const int end = (s.Leftmost(lower, 11) + bottom) / 2;
  const int turn1 = std::abs(s.Turn(start, upper, waist));
  const int turn2 = std::abs(s.Turn(waist, lower, end));
  if (std::abs(s.Turn(upper, waist, lower)) > 150 || !In(31, turn1, 150) || !In(31, turn2, 150)) return '1';
  if (s.Cross(start, upper, waist) < 1 || s.Cross(waist, lower, end) < 1) return '1';
  return s.y(lower + 1) - s.y(lower - 1) < 6 ? '1' : '3';
}

char16_t pair_3_from_7_2(const Stroke& s) {
  const int end = std::min(s.Bottom() - 1, 10);
  const auto goes_left = [&s](int i) { return s.x(i + 1) < s.x(i); };
  const auto goes_right = [&s](int i) { return s.x(i + 1) > s.x(i); };
  const int left = s.First(s.Top(), end, goes_left);
  const int right = left == kNone ? kNone : s.First(left, end, goes_right);
  if (right == kNone || s.First(right, end, goes_left) == kNone || right < 4) return '7';
  const int step = s.x(right + 1) - s.x(right);
  if (step > s.y(right + 1) - s.y(right)) return '3';
  // A step that falls at least as far as it runs must be 5 wide, and so must the leftward one
  // before it: 8 right and 12 down is a 3 after 6 left, a 7 after 4 left.
  return step < 5 || s.x(right - 1) - s.x(right) < 5 ? '7' : '3';
}

char16_t pair_37_from_5_1(const Stroke& s) { return std::abs(s.y(2) - s.y(0)) < 12 ? '5' : '3'; }

char16_t pair_37_from_5_2(const Stroke& s0, const Stroke& s1) {
  return std::abs(s0.x(0) - s1.x(0)) > std::abs(s0.x(11) - s1.x(0)) ? '7' : '5';
}

char16_t pair_4_from_0_2(const Stroke& s) {
  const int left = s.Left();
  const int top = s.Top();
  if (s.Right() >= left || left >= top || top >= s.Bottom() || top > 10) return '0';
  if (s.x(0) != s.max_x() || s.y(11) != s.max_y()) return '0';
  const auto slope = [&s](int i) {
    const int dx = s.x(i + 1) - s.x(i);
    // Slopes are in hundredths, and an upright step counts as one unit wide: 20 down gives 2000.
    return 100 * (s.y(i + 1) - s.y(i)) / (dx == 0 ? 1 : dx);
  };
  if (std::abs(slope(top - 1) - slope(top)) < 111) return '0';
  for (int i = top; i <= 10; ++i) {
    const auto at = s.Crossing(0, left, i, i + 1);
    // In a box 60 wide and 80 high the crossing must lie 12 left of the start and 16 above the
    // end, so that both lines of the 4 stick out beyond it.
    if (at) return s.x(0) - at->x >= s.width() / 5 && s.y(11) - at->y >= s.height() / 5 ? '4' : '0';
  }
  return '0';
}

char16_t pair_4_from_9_1_4(const Stroke& s) {
  const int end = std::max(s.x(0), s.x(11));
  const int margin = s.width() / 4;
  const bool crosses = FindLoop(s, [&](const tagKAVPOINTB& p) { return std::abs(end - p.x) > margin; }).has_value();
  // As y grows downward, this picks the higher end of the stroke, the last point on a tie. Both
  // directions are taken outward, towards that end.
  const bool at_end = s.y(0) >= s.y(11);
  const int last = at_end ? s.Direction(10, 11) : s.Direction(1, 0);
  const int before = at_end ? s.Direction(9, 10) : s.Direction(2, 1);
  if (!crosses || s.Angle(s.Sharpest(1, 9)) > 99 || In(20, last, 340)) return '9';
  // A 4 ends in a level bar to the right. In steps of 5 the outermost step may be 345 to 15, the
  // one before it 350 to 10.
  return In(15, before, 345) ? '9' : '4';
}

char16_t pair_4_from_9_2_4(const Stroke& s0, const Stroke& s1) {
  if (2 * (s0.y(11) - s0.y(0)) <= s0.height()) return '9';
  for (int i = 10; i >= 3; --i) {
    // Only steps that begin more than 20 left of the first stroke's end are tried: with the end at
    // x 80, those from below 60. The test does not depend on k, so it skips step i as a whole.
    for (int k = 0; k < 11 && s0.x(11) - s0.x(i) > 20; ++k) {
      if (kavIsCrossing(s0[i], s0[i + 1], s1[k], s1[k + 1])) return '4';
    }
  }
  return '9';
}

char16_t pair_5_from_1_1(const Stroke& s) {
  if (s.y(0) <= s.y(11) || s.y(11) > s.min_y() + s.height() / 8) return '1';
  int direction = 0;
  int reversals = 0;
  for (int i = 0; i < 11; ++i) {
    const int step = s.x(i + 1) - s.x(i);
    reversals += step * direction < 0;
    if (step != 0) direction = step;
  }
  return reversals > 2 || (reversals == 2 && s.x(11) > s.x(10)) ? '5' : '1';
}

char16_t pair_5_from_9_2(const Stroke& s) {
  int near = 2;
  for (int i = 3; i <= 7; ++i) {
    if (s.Distance(0, i) < s.Distance(0, near)) near = i;
  }
  const int opening = s.Distance(0, near);
  if (s.Angle(1) > 149 && opening > 25) return '5';
  const auto goes_down = [&s](int i) { return GetQuadrantInfo(s.Direction(i, i + 1)) == 4; };
  return opening >= 16 && goes_down(near) && goes_down(near - 1) ? '5' : '9';
}

char16_t pair_6_from_4_2(const Stroke& s) {
  if (s.Angle(s.Sharpest(1, 6)) < 45) return '4';
  const int bottom = s.Lowest(2, 7);
  const int top = s.Highest(bottom, 9);
  if (s.y(11) - s.y(bottom) > 24) return '4';
  const int direction = s.Direction(top, top + 1);
  if (In(171, direction, 229)) return '6';
  return direction > 249 || s.Angle(top) < 71 ? '4' : '6';
}

char16_t pair_9_from_1_10(const Stroke& s) {
  if (pair_1_from_9_1(s) != '9') return '1';
  int from = 1;
  int to;
  int left;
  if (const auto loop = FindLoop(s, InMiddle(s, 5))) {
    from = loop->i + 1;
    to = loop->j - 1;
    left = s.Leftmost(from, to);
  } else {
    // Without a crossing the bowl is the shortest beginning that goes round, and its left side is
    // sought after its rightmost point.
    to = s.First(1, 7, [&](int i) { return GoesRound(s, i); });
    if (to == kNone) return '1';
    left = s.Leftmost(s.Rightmost(1, to), to);
  }
  return std::abs(s.x(s.Rightmost(from, to)) - s.x(left)) < s.width() / 3 ? '1' : '9';
}

char16_t pair_9_from_1_8(const Stroke& s) {
  // Seen backwards from the end, the stem climbs. The last point where it does not is taken as the
  // end of the bowl.
  const int bowl = s.Last(3, 9, [&](int i) { return !In(11, s.Direction(i, i - 1), 180); });
  if (bowl == kNone) return '9';
  const int opening = s.Distance(0, bowl);
  const int angle = s.Angle(s.Sharpest(1, bowl - 1));
  if (angle < 40 || opening > 49) return '1';
  const bool round = GoesRound(s, bowl);
  // A wide opening needs both a blunt corner and a round bowl, a smaller one either: with angle 55
  // and a round bowl, 30 gives a 1 and 20 a 9.
  if (opening > 24) return angle > 60 && round ? '9' : '1';
  return angle > 60 || round ? '9' : '1';
}

char16_t pair_9_from_3_1(const Stroke& s) {
  bool clockwise;
  return TurnsRound(s, 4, &clockwise) && !clockwise ? '9' : '3';
}

char16_t pair_9_from_4_1(const Stroke& s) {
  const int found = s.Last(5, 9, [&](int i) { return s.Direction(i, i - 1) > 180; });
  const int bowl = found == kNone ? 10 : found;
  const int opening = s.Distance(0, bowl);
  const int angle = s.Angle(s.Sharpest(1, bowl - 1));
  int straight = 0;  // pairs of neighbours
  // Three straight points in a row are two pairs, enough for the straight sides of a 4.
  for (int i = 2; i < bowl; ++i) straight += CountStraight(s, i - 1, i) == 2;
  if (straight > 1) return '4';
  const bool round = GoesRound(s, bowl);
  if (opening < 33 && s.Distance(0, 1) >= 13 && In(90, s.Direction(0, 1), 179)) return '9';
  if (opening < 33 && angle > 60 && round && s.Angle(bowl) < 45) return '9';
  return opening <= 24 && angle >= 101 && round ? '9' : '4';
}

char16_t pair_9_from_5_2(const Stroke& s) {
  if (s.Top() == 0) return '5';
  const int found = s.First(6, 9, [&](int i) { return s.x(i + 1) - s.x(i) < s.y(i + 1) - s.y(i); });
  const int i = found == kNone ? 10 : found;
  // The bowl of a 9 is level or rising here, and its start hangs low: with the top at 10, the
  // start at 30 and point i at 45, 20 exceeds 15.
  return s.y(i) - s.y(i - 1) <= 1 && s.y(0) - s.min_y() > s.y(i) - s.y(0) ? '9' : '5';
}

char16_t pair_9_from_7_1(const Stroke& s) {
  const int left = s.Leftmost(0, 5);
  // One step passes down through y 25 and one up; gap is how far apart in x their middles are.
  // With only one of the two, gap stays 0.
  const int down = s.First(0, 4, [&](int i) { return s.y(i) <= 25 && s.y(i + 1) > 25; });
  const int up = s.First(0, 4, [&](int i) { return s.y(i) >= 25 && s.y(i + 1) < 25; });
  const bool both = down != kNone && up != kNone;
  const auto middle = [&s](int i) { return (s.x(i) + s.x(i + 1)) / 2; };
  const int gap = both ? std::abs(middle(up) - middle(down)) : 0;
  if (left < 2) return gap > 20 ? '9' : '7';
  if (!In(16, std::abs(s.Turn(left)), 120) || std::abs(s.x(left) - s.x(0)) < 16) return '7';
  return !both || gap >= 5 ? '9' : '7';
}

// A 2 turns clockwise into its foot.
bool confirm_number_2(const Stroke& s) { return s.Cross(2, 3, 4) >= 0; }

char16_t confirm_numeric_8(const Stroke& s) {
  const auto count_changes = [](auto get) {
    bool rising = get(1) >= get(0);
    int changes = 0;
    for (int i = 1; i <= 10; ++i) {
      // A level step counts as not rising, so within a rise it makes two changes: 10, 20, 20, 30
      // has one into the level step and one out of it.
      if ((get(i + 1) > get(i)) == rising) continue;
      rising = !rising;
      ++changes;
    }
    return changes;
  };
  const bool eight =
      count_changes([&s](int i) { return s.y(i); }) >= 2 && count_changes([&s](int i) { return s.x(i); }) > 2;
  return eight ? u'8' : kNoCode;
}

// --- Rules with conditions of their own --------------------------------------------------------------------------

char16_t GetSecond(const Character& c) { return c.Code(1) == kNoCode ? kUndecided : c.Code(1); }

// The answer of a rule, if it is this one.
template <char16_t kCode, char16_t (*kRule)(const Stroke&)>
char16_t Only(const Stroke& s) {
  return kRule(s) == kCode ? kCode : kUndecided;
}
constexpr auto IsFour = Only<'4', pair_4_from_0_2>;

char16_t Decide0(const Character& c) {
  // The 8 goes first: if it is second and close, the test for a 4 is not run. The row takes any
  // stroke count, so the 4 checks for one stroke itself.
  if ((c.Info() & 0x1) != 0 && c.Code(1) == '8' && c.Lead() < 400) return pair_0_from_8_2(c[0]);
  return c.strokes() == 1 && (c.Info() & 0x2) != 0 ? IsFour(c[0]) : kUndecided;
}

char16_t Decide8(const Character& c) {
  if ((c.Info() & 0x2) == 0) return (c.Info() & 0x4) != 0 ? pair_0_from_8_4(c[0]) : confirm_numeric_8(c[0]);
  if (pair_0_from_8_2(c[0]) == '8') return '8';
  // With bit 0x2 an 8 that fails its test cannot stay: it becomes a 4 or a 0.
  return IsFour(c[0]) == '4' ? '4' : '0';
}

char16_t Decide9(const Character& c) {
  const char16_t code = pair_1_from_9_1(c[0]);
  return code == '1' && c.Code(1) == '3' && pair_3_from_1(c[0]) == '3' ? u'3' : code;
}

// Order matters. A row is skipped once the first candidate has changed, unless it says kAlways:
// for a one-stroke 5 with bits 0x1 and 0x2, pair_37_from_5_1 may answer 3, yet pair_9_from_5_2
// still runs and its 9 or 5 stands. Rules that take two strokes need a 2 in the strokes column, as
// they read c[1].
constexpr RuleRow kRules[] = {
    {'0', kAnyStrokes, 0x1 | 0x2, Decide0},
    {'1', 1, 0x2 | 0x20, Only<'3', pair_3_from_1>},
    {'1', 1, 0x1, Only<'5', pair_5_from_1_1>},
    {'1', 1, 0x4, Only<'6', pair_1_from_6_2>},
    {'1', 1, 0x20,
     [](const Character& c) { return c.Lead() < 50 && pair_1_from_9_1(c[0]) != '1' ? GetSecond(c) : kUndecided; }},
    {'1', 1, 0x8, pair_9_from_1_8},
    {'1', 1, 0x8,
     [](const Character& c) { return c.Code(1) == '7' && c.Lead() <= 9 ? pair_1_from_7_8(c[0]) : kUndecided; }},
    {'1', 1, 0x10, [](const Character& c) { return c.Distance() < 500 ? pair_9_from_1_10(c[0]) : kUndecided; }},
    {'1', 2, 0x20, [](const Stroke& s) { return IsClosed(s) ? u'8' : u'1'; }},
    {'2', kAnyStrokes, 0x1, [](const Character& c) { return confirm_number_2(c[0]) ? kUndecided : GetSecond(c); }},
    {'2', kAnyStrokes, 0x2, pair_1_from_2_2},
    {'3', 1, 0x1, pair_9_from_3_1},
    {'3', 1, 0x2 | 0x4,
     [](const Character& c) {
       const bool near = (c.Info() & 0x2) != 0 || (c.Code(1) == '1' && c.Lead() <= 9);
       return near ? pair_3_from_1(c[0]) : kUndecided;
     },
     If::kAlways},
    {'4', 1, 0x1, pair_9_from_4_1},
    {'4', 1, 0x2, pair_6_from_4_2},
    {'4', 2, 0x4, [](const Stroke& s) { return IsClosed(s) ? u'8' : u'4'; }},
    {'5', 1, 0x1, pair_37_from_5_1},
    {'5', 1, 0x2, pair_9_from_5_2, If::kAlways},
    {'5', 2, 0x1, pair_37_from_5_2},
    {'6', 1, 0x1 | 0x2,
     [](const Character& c) { return (c.Info() & 0x1) != 0 ? pair_0_from_6_1(c[0]) : pair_1_from_6_2(c[0]); }},
    {'7', 1, 0x1, pair_9_from_7_1},
    {'7', 1, 0x2, pair_3_from_7_2, If::kAlways},
    {'7', 1, 0x4, pair_1_from_7_4},
    {'7', 1, 0x8, pair_1_from_7_8},
    {'7', 1, 0x10, pair_1_from_7_10},
    {'8', 1, kNoBit, Decide8},
    {'9', 1, 0x1, Decide9},
    {'9', 1, 0x2, pair_5_from_9_2},
    {'9', 1, 0x4, pair_4_from_9_1_4},
    {'9', 2, 0x4, pair_4_from_9_2_4},
};

}  // namespace

// Changes at most the first code; distances and later candidates stay. After GetSecond has
// answered, the same digit stands first and second.
void PairRec4GeneralNum(const Character& c) { RunRules(kRules, c); }

}  // namespace umber
