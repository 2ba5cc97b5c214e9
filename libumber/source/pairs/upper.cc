/*
 * Tells Latin letters from their look-alikes by measuring strokes: how far points lie apart, how
 * sharply a stroke turns, how much it bulges. PairRec4GeneralEngLowUpper and
 * PairRec4GeneralEngUpper run one rule table each, and the rows name the small deciders above
 * them. A decider keeps no state; it returns a letter, kUndecided or kNoCode, or makes the
 * candidate's distance grow. Some shape tests answer in lower case, and wrappers such as DecideV
 * turn that into the case their row needs. y grows downwards, and directions are in degrees with 0
 * to the right and 270 down.
 */
#include "pairs/upper.h"

#include "pairs/lower.h"

namespace umber {
namespace {

// Whether one of the four candidates after the first is the code.
bool IsNext(const Character& c, char16_t code) {
  for (int i = 1; i <= 4; ++i) {
    if (c.Code(i) == code) return true;
  }
  return false;
}

// --- One stroke -------------------------------------------------------------------------------------------------

char16_t pair_b_from_D_1(const Stroke& s) {
  // Compares the top of the bowl, the highest point after the foot of the stem, with the top of
  // the stem. If the bowl starts 21 or more lower, the stem stands out above it as in a 'b'.
  const int top = s.y(s.Highest(s.Lowest(0, 5), 9));
  return top - s.y(s.Highest(0, 2)) < 21 ? 'D' : 'b';
}

char16_t pair_B_from_R_2(const Stroke& s) {
  // A point farther right and lower than both neighbours is the foot of the leg. If one is found
  // at 10 or 9 the stroke is taken to end there, which leaves out a hook behind it.
  const auto is_corner = [&s](int i) {
    return s.x(i) > s.x(i - 1) && s.x(i) > s.x(i + 1) && s.y(i) > s.y(i - 1) && s.y(i) > s.y(i + 1);
  };
  const int end = is_corner(10) ? 10 : is_corner(9) ? 9 : 11;
  const int direction = s.PreciseDirection(end, end - 2);
  // This looks back from the foot: a leg that came down to the right points up and left, from 90
  // to 180 degrees.
  return direction >= 90 && direction <= 180 ? 'R' : 'B';
}

// Whether the stroke runs into its top or bottom along a straight upright line, as a D does at one end of its stem.
bool confirm_circle_D(const Stroke& s, int extreme) {
  // Walks back from the extreme as long as the points get farther from it in height, to find where
  // the run towards it began. From there it goes forward while steps are at least as steep as they
  // are wide.
  int from = std::max(extreme - 1, 0);
  const auto distance = [&](int i) { return std::abs(s.y(i) - s.y(extreme)); };
  while (from > 0 && distance(from - 1) > distance(from)) --from;
  int to = from;
  while (to < extreme && std::abs(s.y(to + 1) - s.y(to)) >= std::abs(s.x(to + 1) - s.x(to))) ++to;
  const int middle = from + (to - from) / 2;
  // The middle is 0 only if the run starts at point 0 and has at most one step, which is too short
  // to be a stem.
  if (middle == 0) return false;
  const int direction = s.PreciseDirection(to, from);
  const int bulge =
      std::max(std::abs(s.Offset(direction, from, middle)), std::abs(s.Offset(direction, from, middle + 1)));
  // The run must stay within 9 units of its own line and turn by no more than 4 degrees at its
  // middle. A stroke that begins to the right of the run by more than the bulge is refused as
  // well.
  if ((from != 0 && s.x(0) - s.x(from) > bulge) || bulge > 9 || std::abs(s.Turn(middle)) > 4) return false;
  return (direction > 250 && direction < 275) || (direction > 85 && direction < 110);
}

// Looks for the loop of an 'e' in the order it is written: a rightmost point, then a top, then a
// leftmost point. A missing one means 'L', and so does a loop less than 20 wide.
char16_t pair_e_from_L(const Stroke& s) {
  // The way on from a point, equal ones passed over: -1, 1, or 0 at the end.
  const auto next = [](auto get, int i) {
    int k = i + 1;
    while (k <= 11 && get(k) == get(i)) ++k;
    return k > 11 ? 0 : get(k) > get(i) ? 1 : -1;
  };
  const auto x = [&s](int i) { return s.x(i); };
  const auto y = [&s](int i) { return s.y(i); };
  const int right = s.First(1, 4, [&](int i) { return x(i) > x(i - 1) && next(x, i) < 0; });
  if (right == kNone) return 'L';
  const int top = s.Last(right, 7, [&](int i) { return y(i) < y(i - 1) && next(y, i) > 0; });
  if (top == kNone) return 'L';
  const int left = s.Last(top, 9, [&](int i) { return x(i) < x(i - 1) && next(x, i) < 0; });
  return left != kNone && x(right) - x(left) > 19 ? 'e' : 'L';
}

// A 'b' closes its bowl, so its end lies at least 16 to the left of the rightmost point of the
// second half.
char16_t PAIR_b_from_h_4(const Stroke& s) { return s.x(s.Rightmost(6, 11)) - s.x(11) < 16 ? 'h' : 'b'; }

bool HasLateTop(const Stroke& s) {
  return s.First(6, 10, [&](int i) { return s.y(i) <= s.y(i - 1) && s.y(i) <= s.y(i + 1); }) != kNone;
}

// The start of an 's' sweeps sideways; if the first five points span less than 15 there is no such
// sweep.
char16_t pair_J_from_S_1(const Stroke& s) { return s.x(s.Rightmost(0, 4)) - s.x(s.Leftmost(0, 4)) < 15 ? 'J' : 's'; }

char16_t pair_J_from_y_1(const Character& c) {
  // Finds the two upper corners of the stroke with slanted lines through its first point, the left
  // one among points up to 4, the right one up to 7. A 'y' sags between them, while a 'J' has a
  // nearly straight bar there.
  const FineStroke s = c.Fine(0);
  int from = 0;
  int to = 0;
  for (int i = 1; i <= 7; ++i) {
    if (i <= 4 && s.XOffset(-60, 0, i) < s.XOffset(-60, 0, from)) from = i;
    if (s.XOffset(60, 0, i) > s.XOffset(60, 0, to)) to = i;
  }
  // The corners need a point between them, and equal x would divide by zero below.
  if (to - from <= 1 || s.x(from) == s.x(to)) return kUndecided;
  const int slope = 100 * (s.y(to) - s.y(from)) / (s.x(to) - s.x(from));
  if (std::abs(slope) > 200) return kUndecided;
  // Offsets are in hundredths, so a point must be more than 9 units off the bar to make a 'y'.
  return s.First(from + 1, to - 1, [&](int i) { return s.YOffset(slope, from, i) < -900; }) != kNone ? 'y' : 'J';
}

char16_t pair_K_from_R_1(const Stroke& s) {
  const int foot = s.Lowest(0, 5);
  const int top = s.Highest(foot + 1, 9);
  // The stem must be more than five quarters as long as the way back up: 100 against 70 is a 'k'
  // (limit 87), 100 against 85 an 'R' (limit 106).
  return s.y(foot) - s.y(0) > std::abs(s.y(foot) - s.y(top)) * 5 / 4 ? 'k' : 'R';
}

// An 'h' rises again after its stem: the last low point in the middle must be followed by a high
// one at least 15 above it.
char16_t pair_L_from_h_1(const Stroke& s) {
  const int bottom = s.Last(4, 8, [&](int i) { return s.y(i) >= s.y(i - 1) && s.y(i) > s.y(i + 1); });
  if (bottom == kNone) return 'L';
  const int top = s.Last(bottom + 1, 10, [&](int i) { return s.y(i) <= s.y(i - 1) && s.y(i) <= s.y(i + 1); });
  return top != kNone && s.y(bottom) - s.y(top) > 14 ? 'h' : 'L';
}

// Finds the peak, then the foot of the leg after it, and asks on which side of that leg the stroke
// goes on. An 'A' turns back across the leg for its bar, an 'N' goes up on the far side.
char16_t pair_N_from_A_1(const Stroke& s) {
  int top = s.LastHighest(1, 6);
  int end = 10;  // where the stroke rises again
  for (int i = 6; i <= 8; ++i) {
    if (s.y(i + 1) > s.y(i)) {
      const int rise = s.First(i + 2, 11, [&](int k) { return s.y(k) < s.y(k - 1); });
      // A rise that only begins at the last point is too short to show a side.
      if (rise == 11) return kUndecided;
      if (rise != kNone) end = rise;
      break;
    }
    if (s.y(i + 1) <= s.y(top)) top = i + 1;
  }
  // With its peak at point 0 or 1 the stroke has no first leg.
  if (top <= 1) return kUndecided;
  const int dx = s.x(end - 1) - s.x(top);
  const int dy = s.y(end - 1) - s.y(top);
  // Compares cross products to avoid a division. For a peak at (50, 0) and a foot at (100, 100),
  // the point (30, 60) gives 3000 > -2000 and so an 'A', while (110, 20) gives 1000 > 6000, which
  // is false.
  const auto is_beyond = [&](int i) { return (s.y(i) - s.y(top)) * dx > (s.x(i) - s.x(top)) * dy; };
  return s.First(end, 11, is_beyond) != kNone ? 'A' : 'N';
}

char16_t pair_n_from_D(const Stroke& s) { return s.x(11) - s.x(s.Lowest(0, 7)) < 21 ? 'D' : 'n'; }

// An 'o' closes at its top, so the hook or the end must lie above 28. Without a hook an end down
// to 35 will also do, if the last turns are gentle.
char16_t pair_o_from_G(const Stroke& s) {
  const auto turn = [&s](int i) { return std::abs(s.Turn(i)); };
  const int hook = s.First(8, 10, [&](int i) { return turn(i) > 119; });
  if (hook != kNone) return s.y(hook) < 28 ? u'o' : kUndecided;
  return s.y(11) < 28 || (s.y(11) < 36 && turn(9) < 50 && turn(10) < 50) ? u'o' : kUndecided;
}

// The bowl of a 'p' comes back to the stem well above its foot, by 21 or more; that of a 'D' ends
// near it.
char16_t pair_p_from_D_1(const Stroke& s) { return s.y(s.Lowest(0, 5)) - s.y(s.Lowest(9, 11)) < 21 ? 'D' : 'p'; }

// By the end of the stroke: a J's curls to the left.
char16_t JudgeHook(const Stroke& s, int from, int middle) {
  const int turn = s.Turn(from, middle, 11);
  const int left9 = s.x(9) - s.x(11);
  const int left10 = s.x(10) - s.x(11);
  // The weaker the turn, the more the last points must show: between -31 and -179 it is enough
  // alone, from -20 down point 9 must also lie 10 or more to the right of the end. A turn of 0 or
  // less still passes below if both final steps run left and by enough.
  if ((turn > -180 && turn < -30) || (turn < -19 && left9 > 9)) return 'J';
  return turn < 1 && left10 >= 7 && left9 > left10 + 2 ? 'J' : 'T';
}

char16_t pair_T_from_J_1(const Stroke& s) {
  // The last step of more than 10 to the left is the way back from the bar, so the stem is judged
  // from there. Without one, fixed points are used.
  const int bar = s.Last(2, 9, [&](int i) { return s.x(i - 1) - s.x(i) > 10; });
  return bar == kNone ? JudgeHook(s, 3, 7) : JudgeHook(s, bar, bar + (11 - bar) / 2);
}

char16_t pair_U_from_V_1(const Stroke& s) {
  const int left = s.Highest(0, 2);
  const int right = s.Highest(9, 11);
  const int bottom = s.Lowest(left, right);
  // The arms of a 'U' bulge outwards, which is the right hand both on the way down and on the way
  // up. Together they must reach 20.
  return s.RightBulge(left + 1, bottom).height + s.RightBulge(bottom, right - 1).height < 20 ? 'v' : 'U';
}

// Counts changes between falling and not falling, starting from not falling: down and up makes
// two, the double dip of a 'W' four.
char16_t pair_U_from_W_1(const Stroke& s) {
  int changes = 0;
  bool down = false;
  for (int i = 1; i <= 10; ++i) {
    if ((s.y(i + 1) > s.y(i)) == down) continue;
    down = !down;
    ++changes;
  }
  return changes < 4 ? 'U' : 'W';
}

// Looks at the first dip where it crosses the height of 75. In a 'w' the ways down and up are more
// than 4 apart there; in an 'N' the stroke goes back up along its stem.
char16_t pair_W_from_N_1(const Stroke& s) {
  const int down = s.First(0, 4, [&](int i) { return s.y(i) <= 75 && s.y(i + 1) > 75; });
  const int up = s.First(0, 4, [&](int i) { return s.y(i) >= 75 && s.y(i + 1) < 75; });
  if (down == kNone || up == kNone || s.x(down + 1) >= s.x(up + 1)) return 'N';
  const auto middle = [&s](int i) { return (s.x(i) + s.x(i + 1)) / 2; };
  return std::abs(middle(up) - middle(down)) > 4 ? 'w' : 'N';
}

char16_t pair_w_from_u_1(const Character& c) {
  const Stroke s = c[0];
  // The middle peak must rise more than 2 above both neighbours yet stay below point 9 on the
  // right arm.
  const auto is_top = [&s](int i) { return s.y(i) + 2 < s.y(i - 1) && s.y(i) + 2 < s.y(i + 1) && s.y(i) > s.y(9); };
  if (s.First(2, 8, is_top) != kNone) return 'w';
  const int n = c.ink.nPoints;
  if (n < 2) return kUndecided;
  // The resampled stroke can lose a small peak, so the middle third of the ink itself is searched
  // as well. Clamping lets the search look two points to each side even in very short ink.
  const auto y = [&c, n](int i) { return c.ink.udPoints[std::clamp(i, 0, n - 1)].y; };
  const int least = c.data.nHeight / 50;  // hands tremble
  for (int i = n / 3; i <= 2 * n / 3; ++i) {
    if (std::max(y(i - 1), y(i - 2)) > y(i) + least && std::max(y(i + 1), y(i + 2)) > y(i) + least && y(i) > y(n - 2))
      return 'w';
  }
  return 'u';
}

// Without a sharp turn in the middle the answer is 's'. The best code may also be 'g' here; then
// the turn has to lie more than half the width away from the start for a 'y'.
char16_t pair_y_from_s_4(const Character& c) {
  const Stroke s = c[0];
  const int hook = s.First(3, 7, [&](int i) { return s.Angle(i) < 30; });
  if (hook == kNone || (c.Code() != 's' && c.Code() != 'g')) return 's';
  return c.Code() == 's' || std::abs(s.x(hook) - s.x(0)) > s.width() / 2 ? 'y' : 'g';
}

char16_t pair_Z_from_I_1(const Stroke& s) {
  const int from = s.Max(1, 5, 135);
  const int to = s.Min(7, 10, 135);
  const int middle = (from + to) / 2;
  // An 'I' bulges by at least 5 to the right in its upper half and by at least 5 to the left in
  // its lower one; anything flatter is a 'Z'.
  return s.RightBulge(from, middle).height < 5 || s.LeftBulge(middle, to).height < 5 ? 'Z' : 'I';
}

char16_t pairU_q_from_E_1(const Stroke& s) {
  const int depth = s.y(s.Rightmost(s.Leftmost(0, 5), 8)) - s.y(0);
  const int bottom = s.Lowest(3, 10);
  const int right = s.x(bottom + 1) - s.x(bottom);
  // Depth is how far the first inward point lies below the start, right how far the stroke goes on
  // after its bottom. Either one alone can rule out an 'E', and two middling values do so
  // together: 8 and 8 give 'q', 8 and 10 give 'E'.
  return depth < 6 || right < 5 || (depth <= 9 && right <= 9) ? 'q' : 'E';
}

// --- Several strokes --------------------------------------------------------------------------------------------

bool AreStraight(const Character& c, int limit) {
  for (int k = 0; k < c.strokes(); ++k) {
    if (!c[k].IsStraight(limit)) return false;
  }
  return true;
}

char16_t pair_A_from_H_1(const Stroke& s0, const Stroke& s1) {
  const int top = std::abs(s1.x(0) - s0.x(0));
  const int bottom = s1.x(11) - s0.x(11);
  // The legs of an 'A' nearly meet at the top or stand more than twice as far apart at the bottom:
  // 12 above and 30 below is an 'A', 12 and 20 an 'H'. The lower distance keeps its sign, so legs
  // that cross don't count as spreading.
  return top <= 7 || (bottom >= 1 && bottom > 2 * top) ? 'A' : 'H';
}

// The bowls of a stem: the right side of a B goes in at its waist.
char16_t JudgeBowls(const Stroke& s) {
  // Follows the stroke outwards from its upper part and backwards from its lower part, up to the
  // farthest point of each bowl. An end whose test point has x 0 isn't followed and keeps its
  // default.
  int upper = 0;
  int lower = 11;
  if (s.x(3) != 0) {
    for (upper = 3; upper < 7 && s.x(upper + 1) > s.x(upper);) ++upper;
  }
  if (s.x(9) != 0) {
    for (lower = 9; lower > 4 && s.x(lower - 1) > s.x(lower);) --lower;
  }
  const int x_upper = upper == 0 ? 0 : s.x(upper);
  const int x_lower = lower == 11 ? 0 : s.x(lower);
  if (lower - upper < 3) {
    if (std::abs(x_upper - x_lower) > 29) return 'B';
    const int middle = (upper + lower) / 2;
    if (middle == upper) return 'D';
    // Peaks this close together are one bowl unless the point between them lies more than 2
    // farther in than either: x values of 80, 60 and 78 make a 'B'.
    return x_upper <= s.x(middle) + 2 && x_lower <= s.x(middle) + 2 ? 'D' : 'B';
  }
  int bend = 0;
  for (int i = upper; i < lower; ++i) bend += std::abs(s.Direction(upper, i) - s.Direction(i, lower));
  // Between peaks that are farther apart the mean change of direction decides; a waist pushes it
  // above 19.
  return bend / (lower - upper + 1) > 19 ? 'B' : 'D';
}

// Whether a stroke has two bowls on its way down: from its end back to its top it goes right, in, and right again.
bool HasTwoBowls(const FineStroke& s) {
  // The first rise only marks the end of the stem. The top is then the highest later point,
  // provided it is higher than point 2.
  int top = s.First(2, 22, [&](int i) { return s.y(i + 1) < s.y(i); });
  if (top == kNone) return false;
  int height = s.y(2);
  for (int i = top; i <= 22; ++i) {
    if (s.y(i) >= height) continue;
    top = i;
    height = s.y(i);
  }
  int found = 0;
  for (int i = 21; i > top && found < 3; --i) {
    const int x = s.x(i);
    const bool fits[] = {x >= s.x(i + 2) && x > s.x(i - 1), x <= s.x(i + 2) && x <= s.x(i - 2),
                         x > s.x(i + 1) && x >= s.x(i - 2)};
    // Each stage has its own condition, and a point can advance the search by only one. All three
    // are computed each time, which is within the stroke because i stays between 3 and 21.
    found += fits[found];
  }
  return found == 3;
}

char16_t pair_B_from_D_1(const Character& c) {
  // A second stroke that ends no lower than the middle of the first leaves the stem bare below it,
  // as in a 'p'.
  if (c.strokes() == 2) return c[1].y(11) <= c[0].y(6) ? u'p' : JudgeBowls(c[1]);
  if (HasTwoBowls(c.Fine(0))) return 'B';
  return c.HasMode(kLowerMode) ? pair_b_from_D_1(c[0]) : u'D';
}

char16_t pair_B_from_n_1(const Stroke&, const Stroke& s) {
  const int from = s.Max(3, 6, 135);
  const int to = s.Min(9, 11, 30);
  const auto is_waist = [&s](int i) { return std::abs(s.Turn(i)) > 90 && s.Cross(i - 1, i, i + 1) < 0; };
  // The waist is a turn of more than 90 degrees bending the opposite way from the bowls, somewhere
  // between the two right sides.
  return s.First(from + 1, to - 2, is_waist) != kNone ? 'B' : 'n';
}

char16_t pair_D_from_n_1(const Stroke& s0, const Stroke& s1) {
  const bool curls = s1.x(s1.Rightmost(6, 11)) - s1.x(11) >= 16;
  return curls && s1.x(11) - s0.x(11) < 20 ? 'D' : 'n';
}

char16_t pair_D_from_P_1(const Stroke& s0, const Stroke& s1) {
  const bool first = s0.y(11) >= s1.y(11);
  const auto depth = [](const Stroke& s) { return s.max_y() - s.y(0); };
  // The stroke that ends lower is taken as the stem, whichever was drawn first. Against a stem of
  // 90, a bowl of 70 makes a 'D' (limit 96) and one of 50 a 'P' (limit 68).
  return depth(first ? s0 : s1) < depth(first ? s1 : s0) * 22 / 16 ? 'D' : 'P';
}

char16_t pair_E_from_F_1(const Stroke&, const Stroke& s) {
  // The last step that is steeper than it is wide ends the stem. What follows is the foot of an
  // 'E' if it has at least two steps and reaches farther right than the stem leaned.
  const int stem = s.Last(1, 11, [&](int i) { return std::abs(s.y(i) - s.y(i - 1)) > std::abs(s.x(i) - s.x(i - 1)); });
  if (stem == kNone) return s.x(11) > s.x(0) ? 'E' : 'F';
  return stem < 10 && s.x(11) - s.x(stem) > s.x(stem) - s.x(0) ? 'E' : 'F';
}

char16_t confirm_MW4(const Character& c) {
  // The 'M' only means yes, for 'W' and 'w' too: the caller just compares with kNoCode. Wide
  // letters, from ten ninths of their height on, must consist of straight strokes.
  return 9 * c.data.nWidth < 10 * c.data.nHeight || AreStraight(c, 16) ? u'M' : kNoCode;
}

char16_t pair_H_from_M_1(const Stroke&, const Stroke& s) { return s.Bottom() >= 4 && s.Bottom() <= 7 ? 'M' : 'H'; }
char16_t pair_H_from_R_3(const Stroke&, const Stroke& s) { return s.y(0) < 51 ? 'R' : 'H'; }
char16_t pair_i_from_Y_2(const Stroke& s) { return s.RightBulge(0, 11).height < 16 ? 'i' : 'Y'; }

char16_t pair_M_from_n_1(const Stroke&, const Stroke& s) {
  const int bottom = s.Lowest(0, 5);
  return s.y(bottom) - s.y(s.Highest(bottom, 10)) >= 11 && s.y(bottom) - s.y(0) > 5 ? 'M' : 'n';
}

char16_t pair_R_from_K_1(const Stroke& s0, const Stroke& s1) { return s1.x(0) - s0.x(0) < 16 ? 'R' : 'K'; }
char16_t pair_T_from_J_2(const Stroke&, const Stroke& s) { return JudgeHook(s, 0, 3); }

char16_t pair_Y_from_J_2(const Stroke& s) {
  const int direction = s.Direction(s.Leftmost(0, 10), s.Lowest(0, 10));
  // From its leftmost point the arm of a 'Y' runs down and to the right; the leftmost point of a
  // 'J' is its hook.
  return direction > 270 && direction < 350 ? 'Y' : 'J';
}

// --- Rules with conditions of their own --------------------------------------------------------------------------

char16_t ConfirmH(const Character& c) {
  if (!AreStraight(c, 20)) c.AddDistance(1500);
  return kUndecided;
}

char16_t RejectMW4(const Character& c) {
  // A match closer than 500 is kept without looking at its shape.
  return c.Distance() >= 500 && confirm_MW4(c) == kNoCode ? kNoCode : kUndecided;
}

char16_t DecideS(const Character& c) {
  // The test is worth asking only if 'g' is the runner-up, directly or right behind 's', which has
  // the same shape as 'S'.
  if (c.Code(1) != 'g' && !(c.Code(1) == 's' && c.Code(2) == 'g')) return kUndecided;
  const char16_t code = pair_g_from_s_1_resampled(c);
  return code == 's' ? u'S' : code;
}

char16_t DecideU(const Character& c) {
  const char16_t code = IsNext(c, 'w') ? pair_w_from_u_1(c) : kUndecided;
  return code == 'u' ? u'U' : code;
}

char16_t Decide_u(const Character& c) {
  if (IsNext(c, 'w')) return pair_w_from_u_1(c);
  return c.strokes() == 1 && IsNext(c, 'v') ? pair_U_from_V_1(c[0]) : kUndecided;
}

char16_t Decide_h(const Character& c) {
  // A closed bowl makes it a 'b', at a cost of 125. Otherwise a missing rise near the end adds
  // 250, unless 'e' is next, and pair_e_from_L has the last word only when the shape already fails
  // as an 'h'.
  if ((c.Info() & 0x8) != 0 && PAIR_b_from_h_4(c[0]) == 'b') {
    c.AddDistance(125);
    return 'b';
  }
  if ((c.Info() & 0x20) != 0) {
    if (c.Code(1) == 'e') return kUndecided;
    if (!HasLateTop(c[0])) c.AddDistance(250);
  }
  return c.Code(1) == 'L' && pair_L_from_h_1(c[0]) == 'L' ? pair_e_from_L(c[0]) : kUndecided;
}

// A round letter has no stem at all: none of the tests that are switched on finds one.
char16_t DecideRound(const Character& c) {
  // Needs a round character among the candidates. The bits choose at which end a stem is looked
  // for, and one found at either end keeps the 'D'; otherwise the runner-up is taken if the
  // languages allow it.
  if (!c.Has('0') && !c.Has('o') && !c.Has('O')) return kUndecided;
  const Stroke s = c[0];
  if (((c.Info() & 0x2) != 0 && confirm_circle_D(s, s.Top())) ||
      ((c.Info() & 0x4) != 0 && confirm_circle_D(s, s.Bottom()))) {
    return kUndecided;
  }
  return c.IsInLanguages(c.Code(1)) ? c.Code(1) : kUndecided;
}

char16_t DecideV(const Character& c) { return pair_U_from_V_1(c[0]) == 'v' ? 'V' : 'U'; }

constexpr RuleRow kMixedRules[] = {
    {'D', 1, kNoBit, [](const Character& c) { return c.Code(1) == 'n' ? pair_n_from_D(c[0]) : kUndecided; }},
    {'G', 1, 0x4, pair_o_from_G},
    {'J', kAnyStrokes, kNoBit, pair_J_from_y_1},
    {'L', 1, 0x1, pair_e_from_L},
    {'M', 4, kNoBit, RejectMW4},
    {'S', kAnyStrokes, kNoBit, DecideS},
    {'U', kAnyStrokes, kNoBit, DecideU},
    {'W', 4, kNoBit, RejectMW4},
    {'c', 1, kNoBit, pair_L_from_C_1},
    {'h', 1, kNoBit, Decide_h},
    {'n', 2, 0x1, pair_D_from_n_1},
    {'n', 2, 0x1, pair_M_from_n_1},
    {'n', 2, 0x1, pair_B_from_n_1},
    {'s', kAnyStrokes, 0x2,
     [](const Character& c) {
       const bool near = c.Code(1) == 'g' || (c.Code(1) == 'S' && c.Code(2) == 'g');
       return near ? pair_g_from_s_1_resampled(c) : kUndecided;
     }},
    {'s', kAnyStrokes, 0x4, [](const Character& c) { return c.Has('y') ? pair_y_from_s_4(c) : kUndecided; },
     If::kAlways},
    {'u', kAnyStrokes, kNoBit, Decide_u},
    {'v', 1, kNoBit, pair_U_from_V_1},
    {'w', 4, kNoBit, RejectMW4},
    {'y', 1, 0x2, pair_J_from_y_1},
};

// The second row for 'V' acts only if the best code is 'U' by then, an answer the first one can
// give, so their order matters.
constexpr RuleRow kUpperRules[] = {
    {'A', 1, kAnyBit, pair_N_from_A_1},
    {'B', 1, kNoBit, pair_B_from_D_1},
    {'B', 2, kNoBit, pair_B_from_D_1},
    {'B', 1, 0x2, pair_B_from_R_2},
    {'C', 1, kAnyBit, pair_L_from_C_1},
    {'D', 1, 0x1, pair_B_from_D_1},
    {'D', 2, 0x1, pair_B_from_D_1},
    {'D', 1, 0x1, [](const Character& c) { return c.HasMode(kLowerMode) ? pair_p_from_D_1(c[0]) : kUndecided; }},
    {'D', 1, 0x2 | 0x4, DecideRound},
    {'E', 1, 0x1, pairU_C_from_E_1},
    {'E', 1, 0x2, [](const Character& c) { return c.HasMode(kLowerMode) ? pairU_q_from_E_1(c[0]) : kUndecided; }},
    {'F', 3, kAnyBit, pair_E_from_F_1},
    {'G', kAnyStrokes, 0x2, pair_a_from_G_1},
    {'H', 3, 0x1, pair_A_from_H_1},
    {'H', 3, 0x2, ConfirmH, If::kAlways},
    {'I', 1, 0x1, pair_Z_from_I_1},
    {'K', 2, kAnyBit, pair_R_from_K_1},
    {'M', 2, 0x1,
     [](const Character& c) {
       if (!c[0].IsStraight(20)) c.AddDistance(1000);
       return kUndecided;
     }},
    {'M', 3, 0x1, pair_H_from_M_1},
    {'N', 1, 0x1, pair_N_from_A_1},
    {'N', 1, 0x1, pair_W_from_N_1},
    {'N', 1, 0x2, [](const Stroke& s) { return pair_N_from_w_2(s) == 'w' ? u'W' : kUndecided; }, If::kAlways},
    {'P', 2, kAnyBit, pair_D_from_P_1},
    {'R', 1, kAnyBit, pair_K_from_R_1},
    {'R', 2, kAnyBit, pair_H_from_R_3},
    {'S', 1, 0x1, pair_J_from_S_1},
    {'T', 1, 0x1, pair_T_from_J_1},
    {'T', 2, 0x1, pair_T_from_J_2},
    {'U', 1, 0x1, DecideV},
    {'U', 1, 0x2, pair_U_from_W_1},
    {'V', 1, kNoBit, DecideV},
    {'V', 1, 0x2, [](const Character& c) { return c.Code() == 'U' ? pair_U_from_W_1(c[0]) : kUndecided; }, If::kAlways},
    {'W', 1, 0x1, pair_U_from_W_1},
    {'W', 1, 0x2, [](const Stroke& s) { return pair_N_from_w_2(s) == 'N' ? u'N' : kUndecided; }, If::kAlways},
    {'Y', 2, 0x1, pair_Y_from_J_2},
    {'Y', 2, 0x1, pair_i_from_Y_2},
};

}  // namespace

void PairRec4GeneralEngLowUpper(const Character& c) { RunRules(kMixedRules, c); }
void PairRec4GeneralEngUpper(const Character& c) { RunRules(kUpperRules, c); }

// By the direction in which the end leaves the last turn: the bar of a G runs to the right.
char16_t pair_a_from_G_1(const Stroke& s) {
  const int peak = s.MinPeak(6, 11, 80);
  if (peak == kNone) return 'a';
  int direction = s.PreciseDirection(peak, 11);
  // The end may curl, so the direction is taken to the point farthest from the straight way there,
  // if that is more than 10 off. With a later peak there aren't enough points left for this.
  if (peak <= 9) {
    const auto distance = [&](int i) { return std::abs(s.Offset(direction, peak, i)); };
    int far = peak + 1;
    for (int i = far + 1; i <= 10; ++i) {
      if (distance(i) >= distance(far)) far = i;
    }
    direction = s.Direction(peak, distance(far) > 10 ? far : 11);
  }
  return direction < 41 || direction > 334 ? 'G' : 'a';
}

// By how straight both arms of the lower left corner are.
char16_t pair_L_from_C_1(const Stroke& s) {
  // A sharp turn near the beginning is a hook, and measuring starts behind it. If the start is
  // then less than 15 from the left edge, there is no upper arm and it can't be a 'c'.
  const int start = std::max(s.First(1, 3, [&](int i) { return std::abs(s.Turn(i)) >= 85; }), 0);
  if (s.x(start) - s.min_x() < 15) return 'L';
  int corner = start + 1;
  for (int i = corner + 1; i <= 9; ++i) {
    // The slanted line makes this the point farthest to the lower left; of equal ones the last is
    // taken.
    if (s.XOffset(100, 0, i) <= s.XOffset(100, 0, corner)) corner = i;
  }
  if (s.y(start) != s.y(corner)) {
    const int slope = 100 * (s.x(start) - s.x(corner)) / (s.y(start) - s.y(corner));
    for (int i = start + 1; i < corner && std::abs(slope) <= 150; ++i) {
      const int offset = s.XOffset(slope, start, i);
      // The first point that strays far enough decides: more than 12.5 units to the left is the
      // round back of a 'c', more than 11 to the right an 'L'. A slope beyond 150 skips this test.
      if (offset < -1250) return 'c';
      if (offset > 1100) return 'L';
    }
  }
  // A sharp turn at point 10 is a closing hook, so the lower arm ends there. An arm that is
  // vertical or steeper than 200 belongs to a 'c'.
  const int end = std::abs(s.Turn(10)) >= 65 ? 10 : 11;
  if (s.x(corner) == s.x(end)) return 'c';
  const int slope = 100 * (s.y(corner) - s.y(end)) / (s.x(corner) - s.x(end));
  if (std::abs(slope) > 200) return 'c';
  for (int i = corner + 1; i < end; ++i) {
    const int offset = s.YOffset(slope, corner, i);
    if (offset < -1200) return 'c';
    if (offset > 750) return 'L';
  }
  return 'L';
}

char16_t pairU_C_from_E_1(const Stroke& s) {
  const int right = std::max(s.First(2, 9, [&](int i) { return s.x(i + 1) >= s.x(i); }), 0);
  const int left = std::max(s.Last(3, 10, [&](int i) { return s.x(i) < s.x(i - 1); }), 0);
  // The end of the first way left and the last point reached by a step left are about the same if
  // the stroke goes left just once, as a 'C' does. More ways left mean 'E' or 's', told apart by
  // whether the final steps turn left.
  if (left >= right - 1 && left <= right + 1) return 'C';
  return s.x(11) < s.x(10) || s.x(10) < s.x(9) ? 's' : 'E';
}

}  // namespace umber
