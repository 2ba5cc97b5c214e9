/*
 * Tells lowercase letters apart that look alike, by measuring tops, bottoms, bulges and turns of
 * the strokes. PairRec4GeneralEngLower hands the table to RunRules, and its rows name the letter
 * read, the number of strokes and the info bits that a rule is for. Rules take one stroke, two
 * strokes or the whole Character; the last kind also looks at the other candidates and the modes,
 * and may change the distance. A rule answers a letter, or kUndecided if it has nothing to say.
 * Strokes have points 0 to 11, fine ones 0 to 23, and y grows downwards.
 */
#include "pairs/lower.h"

// The limits of these rules are in units of the character's square.
namespace umber {
namespace {

// Where a stretch crosses a level: x of its first such segment on the way from one point to another.
std::optional<int> CrossLevel(const Stroke& s, int level, int from, int to) {
  // Callers pass a point's y plus or minus 10, which can leave the range of a byte. Without this
  // check -5 would become 251, a level at the other end of the square.
  if (level < 0 || level > 255) return std::nullopt;
  const auto y = static_cast<uint8_t>(level);
  const int step = to < from ? -1 : 1;
  // Goes backwards if the end comes first: from 5 to 2 it tries 5-4, 4-3 and 3-2. Equal ends have
  // no segment and give no value.
  for (int i = from; i != to; i += step) {
    tagKAVPOINTB at;
    if (kavGetIntersectPt({100, y}, {0, y}, s[i], s[i + step], at)) return at.x;
  }
  return std::nullopt;
}

// --- One stroke -------------------------------------------------------------------------------------------------

char16_t pair_a_from_d_1(const Stroke& s) {
  const int bottom = s.Lowest(0, 5);
  const int top = s.Highest(bottom, 9);
  // Without a rise after the bottom the start is compared with itself, and 0 makes an a. A d needs
  // a later top at least 23 units below the start.
  return s.y(top == bottom ? 0 : top) - s.y(0) < 23 ? 'a' : 'd';
}

char16_t pair_a_from_q(const Stroke& s) {
  // Follows the bowl from its left side down to where the stroke first rises again, but not past
  // point 7.
  int i = s.Left();
  while (i < 7 && s.y(i + 1) >= s.y(i)) ++i;
  const int bottom = s.Bottom();
  const int depth = std::abs(s.y(bottom) - s.y(i));
  const int height = s.height();
  // The depth is how far the lowest point lies from the bowl's foot. With a height of 210, less
  // than 70 is an a and 90 or more a q; between them the proportions decide, and a character wider
  // than high is an a. A lowest point at 10 or 11 is the stroke's own end and not a tail that
  // turns back.
  if (depth < height / 3 || bottom > 9) return 'a';
  if (depth >= 3 * height / 7) return 'q';
  return height < s.width() ? 'a' : 'q';
}

char16_t pair_c_from_l_3(const Stroke& s) {
  // A leftmost point in the lowest third is the foot of an l. Otherwise it takes a character at
  // least six times as high as wide, which includes one without width.
  if ((s.max_y() - s.y(s.Left())) * 3 <= s.height()) return 'l';
  return s.height() < 6 * s.width() ? 'c' : 'l';
}

// The end has to be more than a third of the height above the start to make a c.
char16_t pair_c_from_o_2(const Stroke& s) { return s.y(0) - s.y(11) > s.height() / 3 ? 'c' : 'o'; }
char16_t pair_c_from_r_2(const Stroke& s) { return s.x(0) - s.min_x() < 4 ? 'r' : 'c'; }

char16_t pair_c_from_s_4(const Stroke& s) {
  // An s goes right and later left again; a c may go right but doesn't come back. The step from
  // point 0 to 1 isn't looked at.
  const int right = s.First(1, 10, [&](int i) { return s.x(i + 1) > s.x(i); });
  if (right == kNone) return 'c';
  return s.First(right, 10, [&](int i) { return s.x(i + 1) < s.x(i); }) == kNone ? 'c' : 's';
}

char16_t pair_d_from_a_1(const Stroke& s) { return s.LeftBulge(0, 3).height < 11 ? 'd' : 'a'; }

// An e climbs to its top, so the top isn't among the first two points, and it ends well below its
// start.
char16_t pair_e_from_l(const Stroke& s) { return s.Highest(0, 10) >= 2 && s.y(11) - s.y(0) > 13 ? 'e' : 'l'; }

char16_t pair_f_from_z_1(const Stroke& s) { return s.y(0) - s.y(s.Highest(0, 5)) < 21 ? 'z' : 'f'; }

char16_t pair_F_from_f_2(const Stroke& s) {
  // The bar starts behind the last step that is higher than wide, and at point 3 at the earliest.
  // If that is point 10 or 11, too little is left for a bar and the letter stays an f.
  const int bar =
      std::max(s.Last(4, 11, [&](int i) { return std::abs(s.x(i) - s.x(i - 1)) < std::abs(s.y(i) - s.y(i - 1)); }), 3);
  if (bar > 9) return 'f';
  const int turn = std::abs(s.Turn(bar));
  return turn >= 60 && turn <= 150 ? 'F' : 'f';
}

char16_t pair_g_from_f_1(const Stroke& s) {
  const int b = s.Bottom();
  // The neighbours on both sides of the bottom are read next, so a bottom at either end has to be
  // dealt with first.
  if (b > 10) return 'f';
  if (b == 0) return kUndecided;
  if (s.x(b - 1) - s.x(b + 1) < 1) return 'f';
  // Compares the mean of two directions with 270, which is straight down: a start that leans to
  // the left of it belongs to an f.
  return s.Direction(0, 4) + s.Direction(1, 4) < 540 ? 'f' : 'g';
}

char16_t pair_g_from_q_1(const Character& c) {
  const Stroke s = c[0];
  const int b = s.Bottom();
  if (b == 0) return kUndecided;
  bool vote;
  // So near the end there is no room for two steps behind the bottom, so the way to the left up to
  // the last point counts instead.
  if (b >= 10) {
    vote = s.x(b - 1) - s.x(11) > 10;
    if (!vote) return 'q';
  } else {
    // The bend behind the bottom weighs more the earlier the bottom comes. At point 8 a change
    // from 200 to 170 degrees gives 2 * 30 = 60, which is enough; at point 9 it gives 30, which
    // isn't.
    const int curl = (10 - b) * (s.Direction(b, b + 1) - s.Direction(b + 1, b + 2));
    vote = curl > 50 && s.x(b - 1) > s.x(b);
  }
  if (!vote) return s.Direction(b, b - 1) >= s.Direction(b, b + 1) ? 'q' : 'g';
  // The tail speaks for a g, but an s has one too, so the answer may still be an s. Without a
  // decision the g stands.
  const char16_t code = pair_g_from_s_1_resampled(c);
  return code == kUndecided ? u'g' : code;
}

char16_t pair_q_from_g_1(const Stroke& s) {
  const int b = s.Bottom();
  if (b == 0) return kUndecided;
  // The test for a late bottom has to come first, since the others read the point behind it.
  return b > 10 || s.x(b - 1) > s.x(b + 1) || s.Turn(b) < -50 ? 'g' : 'q';
}

char16_t pair_h_from_a_5(const Stroke& s) {
  // The turn is taken at the foot, the point before the first rise, or at point 9 if nothing
  // rises.
  const int rise = s.First(3, 9, [&](int i) { return s.y(i) < s.y(i - 1); });
  return std::abs(s.Turn(rise == kNone ? 9 : rise - 1)) <= 89 ? 'a' : 'h';
}

char16_t pair_h_from_k_1(const Stroke& s) {
  // Point 6 counts as the top just when it is strictly higher than what follows.
  const int top = s.y(6) < s.y(s.LastHighest(7, 11)) ? 6 : s.LastHighest(7, 11);
  if (top > 9) return 'h';
  int left = s.x(top) - s.x(top + 1);
  if (left < 3) return 'h';
  // Adds up the way to the left until a step is 2 or less. Steps of 3 and 2 give 3, an h; steps of
  // 3 and 3 give 6, a k.
  for (int i = top + 1; i < 10 && s.x(i) - s.x(i + 1) > 2; ++i) left += s.x(i) - s.x(i + 1);
  return left < 5 ? 'h' : 'k';
}

// How far the arch of an n stays below the stroke's start.
int GetArchDepth(const Stroke& s) { return s.y(s.Highest(6, 11)) - s.y(0); }
// The two limits differ so that a doubtful arch keeps the letter it was read as. At a depth of 28
// an n stays an n here, and an h stays an h in the next rule.
char16_t pair_h_from_n_2(const Stroke& s) { return GetArchDepth(s) < 32 ? 'n' : 'h'; }
char16_t pair_n_from_h_2(const Stroke& s) { return GetArchDepth(s) < 26 ? 'n' : 'h'; }

char16_t pair_m_from_n_6(const Stroke& s) {
  // Looks for a foot between two arches. The comparisons are strict, so two equally low points
  // side by side don't count.
  return s.First(1, 10, [&](int i) { return s.y(i) > s.y(i - 1) && s.y(i) > s.y(i + 1); }) == kNone ? 'n' : 'm';
}

// An end 12 units to the right of the start makes an n here, but a p in the next rule, where the
// limit is 15.
char16_t pair_p_from_n_1(const Stroke& s) { return s.x(11) - s.x(0) < 10 ? 'p' : 'n'; }
char16_t pair_p_from_r_1(const Stroke& s) { return s.x(11) - s.x(0) < 15 ? 'p' : 'r'; }

char16_t confirm_q(const Stroke& s) {
  // Point 3 has to be back near the start. The rule never answers another letter, so its callers
  // can go on with their own tests.
  const int dx = s.x(3) - s.x(0);
  const int dy = s.y(3) - s.y(0);
  return dx >= -13 && dx <= 4 && dy >= -8 && dy <= 15 ? u'q' : kUndecided;
}

char16_t pair_r_from_h_1(const Stroke& s) {
  int end = 11;
  // A last step upwards would hide how far the stroke came down, so the end is taken before it.
  // With y of 70, 80, 72, 60 and 50 from point 7 on, the end is point 8 and 80 makes an h; the
  // last point would have made an r.
  if (s.y(11) < s.y(10)) {
    const int down = s.Last(9, 10, [&](int i) { return s.y(i) > s.y(i - 1); });
    end = down != kNone ? down : s.y(7) >= s.y(8) ? 11 : 8;
  }
  return s.y(end) > 59 ? 'h' : 'r';
}

char16_t pair_v_from_r_1(const Stroke& s) {
  // The range from 3 to 9 leaves two points on both sides for the turn below.
  const int b = s.Lowest(3, 9);
  const Bulge bulge = s.LeftBulge(b, s.Max(9, 11, 150));
  // A bulge from 4 to 11 is in doubt, and the bend at the bottom decides.
  if (bulge.height > 11) return 'r';
  if (bulge.height < 4) return 'v';
  return s.Cross(b - 1, b, b + 1) > 0 || std::abs(s.Turn(b - 2, b, b + 2)) > 160 ? 'r' : 'v';
}

char16_t pair_b_from_h_1(const Stroke& s) {
  // A b comes back to its stem. The limit is half the width but at most 24: 20 for a width of 40,
  // 24 for a width of 100.
  return s.x(11) - s.x(s.Lowest(4, 8)) < std::min(s.width() / 2, 24) ? 'b' : 'h';
}

// --- One stroke in 24 points -----------------------------------------------------------------------------------

bool GoesLeft(const FineStroke& s, int from, int to) {
  // The last step that counts ends at the far end of the range, so no point behind it is read. The
  // range needs at least one step, which callers ensure by asking for a top before point 22 first.
  return s.First(from, to - 1, [&](int i) { return s.x(i + 1) < s.x(i); }) != kNone;
}

char16_t pair_k_from_h_6(const Character& c) {
  const FineStroke s = c.Fine(0);
  const int top = s.LastHighest(17, 23);
  // The arm of a k goes back to the left after its top; the arch of an h doesn't. A top at the
  // very end has no room for that.
  return top < 22 && GoesLeft(s, top, 22) ? u'k' : kUndecided;
}

char16_t pair_k_from_n_5(const Character& c) {
  const FineStroke s = c.Fine(0);
  const auto is_top = [&s](int i) { return s.y(i) < s.y(i - 1) && s.y(i) < s.y(i + 1); };
  const int first = s.First(1, 22, is_top);
  if (first == kNone) return kUndecided;
  const int second = s.First(first + 1, 22, is_top);
  // Two tops at about the same height don't look like a stem and an arm. A single top is compared
  // with -1, so it passes from a y of 20 on and fails at 19.
  if (std::abs((second == kNone ? -1 : s.y(second)) - s.y(first)) <= 20) return kUndecided;
  const int top = s.LastHighest(13, 23);
  return top < 22 && GoesLeft(s, top, 22) ? u'k' : kUndecided;
}

char16_t confirm_y_resampled(const Character& c) {
  const FineStroke s = c.Fine(0);
  // The search starts behind the highest of the first four points, so that the start of the stroke
  // isn't taken for the second top.
  const int top = s.First(s.Highest(0, 3) + 1, 13, [&](int i) { return s.y(i) < s.y(i - 1) && s.y(i) <= s.y(i + 1); });
  if (top == kNone) return kUndecided;
  return s.x(top) - s.x(0) < 16 ? 'g' : 'y';
}

char16_t pair_q_from_y_1(const Character& c) {
  // What comes back may also be a g or no decision, and it is kept as the answer if the test for a
  // q fails.
  const char16_t y = confirm_y_resampled(c);
  if (y == 'y') return y;
  const Stroke s = c[0];
  const int from = s.First(0, 10, [&](int i) { return s.x(i + 1) > s.x(i); }) + 2;
  const int turn = from > 10 ? kNone : s.First(std::max(from, 2), 10, [&](int i) { return s.x(i + 1) < s.x(i); });
  const int end = s.x(turn == kNone ? 11 : turn);
  const int step = (std::abs(s.x(1) - s.x(0)) + std::abs(s.x(2) - s.x(1)) + std::abs(s.x(3) - s.x(2))) / 3;
  // A q closes near its start, measured by the mean width of the first three steps. With a mean of
  // 8 the limit is 20: a gap of 16 is a q, one of 17 isn't.
  return std::abs(s.x(0) - end) + 3 < step * 5 / 2 ? u'q' : y;
}

// --- Two strokes ------------------------------------------------------------------------------------------------

char16_t pair_f_from_t_1(const Stroke& s0, const Stroke& s1) {
  // The stem is the stroke that starts higher, in whichever order they were written.
  const Stroke& s = s1.y(0) < s0.y(0) ? s1 : s0;
  const int hook = s.x(0) - s.x(s.Leftmost(0, 3));
  if (hook < 11) return 't';
  // Weighs the hook at the top against the swing to the right at the foot. A hook of 15 beats a
  // swing of 10, which counts as 11, and makes an f.
  return hook > s.x(11) + 1 - std::min({s.x(0), s.x(8), s.x(9), s.x(10)}) ? 'f' : 't';
}

char16_t pair_i_from_j_1(const Stroke& s0, const Stroke& s1) {
  // The stroke that ends lower is the stem, the other one the dot.
  const Stroke& s = s0.y(11) > s1.y(11) ? s0 : s1;
  const int left = s.First(4, 11, [&](int i) { return s.x(i) < s.x(i - 1); });
  if (left == kNone || left == 11) return 'i';
  // The later the turn to the left, the less way remains for a hook, so less is asked for. From
  // point 6 on, 12 units to the left make a j and 9 don't.
  return s.x(11) - s.x(left) >= (left < 8 ? -10 : -4) ? 'i' : 'j';
}

// The stroke that runs down to the right crosses the other one near its end in a y, before it in an x.
char16_t pair_x_from_y_2(const Stroke& s0, const Stroke& s1) {
  const int d0 = s0.Direction(0, 11);
  const int d1 = s1.Direction(0, 11);
  const bool second = d0 < 270 && d1 > 270;
  const Stroke& a = second ? s1 : s0;
  const Stroke& b = d0 > 270 && d1 < 270 ? s1 : s0;
  // Without a crossing this stays at the end of the stroke, which makes a y.
  int at = 11;
  for (int i = 0; i < 11; ++i) {
    // This stroke runs down to the left, so the next point gives the left side of the box. For the
    // other one it gives the right side.
    const tagKAVRECT box = {b[i].y, b[i + 1].x, b[i].x, b[i + 1].y};
    for (int j = 0; j < 11; ++j) {
      tagKAVRECT line = {a[j].y, a[j].x, a[j + 1].x, a[j + 1].y};
      if (kavRectInRect(box, line)) at = j + 1;
    }
  }
  return at <= 9 && a.y(at) < a.y(11) - 10 ? 'x' : 'y';
}

char16_t pair_t_from_z_1(const Stroke& s) {
  const int left = s.Leftmost(0, 3);
  const int right = s.Rightmost(0, 3);
  return std::abs(s.x(right) - s.x(left)) < std::abs(s.y(left) - s.y(right)) ? 't' : 'z';
}

// Bulges to one side only.
bool PAIR_IsCLikeShape(const Stroke& s, int first, int last, int limit) {
  // The bulge has to reach the limit, and the stretches before and behind it may not bulge the
  // other way by more than the same limit.
  const Bulge right = s.RightBulge(first, last);
  if (!right || right.height < limit || s.LeftBulge(first, right.index).height > limit) return false;
  return s.LeftBulge(right.index, last).height <= limit;
}

// --- Rules with conditions of their own --------------------------------------------------------------------------

char16_t ConfirmD(const Character& c) {
  const char16_t code = pair_d_from_a_1(c[0]);
  // A shape that passes makes the d a better match; an a gets its answer without a change of
  // distance.
  if (code == 'd') c.AddDistance(-200);
  return code;
}

bool IsYNear(const Character& c) {
  // The further down the list the y stands, the more closely it is held: no limit in second place,
  // 99 in third and 149 in fourth, where a z counts just in second place.
  return c.Code(1) == 'y' || c.Code(1) == 'z' || (c.Code(2) == 'y' && c.Lead(2) <= 99) ||
         (c.Code(3) == 'y' && c.Lead(3) <= 149);
}

char16_t DecideN(const Character& c) {
  // A row with two bits leads here. If both are set, the first one alone is followed and the tests
  // for h and p are left out.
  if ((c.Info() & 1) != 0) return pair_u_from_n_1(c[0], c.HasMode(kUpperMode));
  const char16_t code = pair_h_from_n_2(c[0]);
  return code == 'n' ? pair_p_from_n_1(c[0]) : code;
}

char16_t DecideHOrN(const Character& c) {
  if (pair_n_from_h_2(c[0]) == 'h') return 'h';
  const char16_t code = pair_u_from_n_1(c[0], c.HasMode(kUpperMode));
  // The h is ruled out by now, so an undecided test for a capital ends as an n. DecideN passes it
  // on undecided instead.
  return code == kUndecided ? u'n' : code;
}

char16_t DecideR(const Character& c) {
  // The tests go from the most special to the most common: q, then v, and then p against what is
  // still an r.
  if (confirm_q(c[0]) == 'q') return 'q';
  const char16_t code = pair_v_from_r_1(c[0]);
  return code == 'r' ? pair_p_from_r_1(c[0]) : code;
}

bool IsNearR(const Character& c) { return c.Lead() <= 350 && c.Code(1) != 'u'; }

// The stem of a t doesn't curl far to the left.
char16_t ConfirmT(const Character& c) {
  const Stroke s = c[c[0].y(0) < c[1].y(0) ? 0 : 1];
  // A stem that still goes down and moves 21 or more to the left is a poor t. It stays a t, but at
  // a higher distance.
  if (s.y(11) > s.y(9) && s.x(9) - s.x(11) >= 21) c.AddDistance(500);
  return kUndecided;
}

// The columns are the letter read, the strokes, the info bits, the rule and, for some, when it
// runs. The order of a letter's rows matters: one row of n asks whether the code is now a u, and
// one of y whether it is a q, which depends on the rows before them. A rule that answers
// kUndecided may still have changed the distance, as for k and t.
constexpr RuleRow kRules[] = {
    {'a', 1, 0x2, pair_a_from_n_1},
    {'a', 1, 0x1, pair_u_from_a_1},
    {'a', 1, 0x8, pair_a_from_q},
    {'a', 1, 0x10, ConfirmD},
    {'a', 1, 0x20, pair_c_from_a_1},
    {'c', kAnyStrokes, 0x2, pair_c_from_a_1},
    {'d', 1, 0x1, [](const Character& c) { return c.Code(1) == 'a' ? pair_a_from_d_1(c[0]) : kUndecided; }},
    {'d', 1, 0x2, [](const Character& c) { return c.Code(1) == 'a' ? ConfirmD(c) : kUndecided; }},
    {'f', 1, kAnyBit, [](const Character& c) { return c.Lead() <= 350 ? pair_g_from_f_1(c[0]) : kUndecided; }},
    {'f', 2, 0x1, pair_f_from_t_1},
    {'f', 2, 0x2, [](const Character& c) { return c.HasMode(kUpperMode) ? pair_F_from_f_2(c[0]) : kUndecided; },
     If::kAlways},
    {'g', 1, 0x1, [](const Character& c) { return IsYNear(c) ? confirm_y_resampled(c) : kUndecided; }},
    {'g', 1, 0x1, pair_q_from_g_1},
    {'g', 1, 0x1, pair_g_from_s_1_resampled},
    {'h', 1, 0x10, pair_h_from_a_5},
    {'h', 1, 0x20, pair_k_from_h_6, If::kAlways},
    {'h', 1, 0x2, DecideHOrN, If::kAlways},
    {'h', 1, 0x4, pair_h_from_k_1},
    {'h', 1, 0x8, pair_r_from_h_1},
    {'h', 1, kAnyBit & ~0x10, pair_b_from_h_1},
    {'i', 2, kAnyBit,
     [](const Character& c) { return c.Lead() < 350 && c.Code(1) == 'j' ? pair_i_from_j_1(c[0], c[1]) : kUndecided; }},
    {'j', 2, kAnyBit, pair_i_from_j_1},
    {'k', 1, 0x1, pair_h_from_k_1},
    {'k', 2, 0x2,
     [](const Character& c) {
       // The second stroke of a k has to look like a c. If it doesn't, the k stays but falls
       // behind other candidates.
       if (!PAIR_IsCLikeShape(c[1], 0, 11, 16)) c.AddDistance(1000);
       return kUndecided;
     }},
    {'l', 1, 0x1, pair_e_from_l},
    {'l', 1, 0x4, pair_c_from_l_3, If::kAlways},
    {'n', 1, 0x1 | 0x2, DecideN},
    {'n', 1, 0x4, pair_r_from_n_1},
    {'n', 1, 0x8, [](const Character& c) { return c.Code() == 'u' ? pair_a_from_u_1(c[0]) : kUndecided; }, If::kAlways},
    {'n', 1, 0x10, pair_k_from_n_5, If::kAlways},
    {'n', 1, 0x20, pair_m_from_n_6, If::kAlways},
    {'o', kAnyStrokes, 0x1, confirm_q},
    {'o', kAnyStrokes, 0x2, pair_c_from_o_2, If::kAlways},
    {'q', 1, 0x1, pair_g_from_q_1},
    {'q', 1, 0x2, pair_a_from_q},
    {'q', 1, 0x4, [](const Stroke& s) { return confirm_y(s) == 'y' ? u'y' : kUndecided; }},
    {'r', 1, 0x1, [](const Character& c) { return IsNearR(c) ? DecideR(c) : kUndecided; }},
    {'r', 1, 0x2, [](const Character& c) { return IsNearR(c) ? pair_c_from_r_2(c[0]) : kUndecided; }, If::kAlways},
    {'s', 1, 0x2, pair_g_from_s_1_resampled},
    {'s', 1, 0x8, pair_c_from_s_4, If::kAlways},
    {'t', 2, 0x1, pair_f_from_t_1},
    {'t', 2, 0x1, ConfirmT, If::kAlways},
    {'t', 2, 0x2,
     [](const Character& c) {
       // As with the k, a first stroke that isn't straight costs distance and not the letter.
       if (!c[0].IsStraight(20)) c.AddDistance(1000);
       return kUndecided;
     },
     If::kAlways},
    {'u', 1, 0x1,
     [](const Character& c) { return c.Lead() <= 350 ? pair_u_from_n_1(c[0], c.HasMode(kUpperMode)) : kUndecided; }},
    {'u', 1, 0x2, [](const Character& c) { return c.Lead() <= 350 ? pair_a_from_u_1(c[0]) : kUndecided; }},
    {'v', 1, 0x2, [](const Character& c) { return c.Lead() <= 350 ? pair_v_from_r_1(c[0]) : kUndecided; }},
    {'w', kAnyStrokes, 0x2,
     [](const Character& c) { return c.HasMode(kUpperMode) ? pair_N_from_w_2(c[0]) : kUndecided; }},
    {'y', 1, 0x1, pair_q_from_y_1},
    {'y', 1, 0x1, [](const Character& c) { return c.Code() == 'q' ? pair_q_from_g_1(c[0]) : kUndecided; }, If::kAlways},
    {'y', 2, kAnyBit, pair_x_from_y_2},
    {'z', 1, 0x1, pair_a_from_z_1},
    {'z', 1, 0x2, pair_f_from_z_1},
    {'z', 2, kAnyBit, pair_t_from_z_1},
};

}  // namespace

// The rules from here on stand outside the unnamed namespace, so code elsewhere may rely on their
// limits as well as the table above.
void PairRec4GeneralEngLower(const Character& c) { RunRules(kRules, c); }

// An a's bowl is wider than the gap between it and the stem.
char16_t pair_a_from_n_1(const Stroke& s) {
  // With an angle of 0, Max finds a top and Min a bottom. The points follow one another: stem top,
  // foot, top of the arch.
  const int top = s.Max(0, 3, 0);
  const int bottom = s.Min(top + 1, 6, 0);
  const int arch = s.Max(bottom + 1, 10, 0);
  // Measures the opening 10 units above the foot, walking away from it to both sides.
  const std::optional<int> left = CrossLevel(s, s.y(bottom) - 10, bottom, top);
  const std::optional<int> right = CrossLevel(s, s.y(bottom) - 10, bottom, arch);
  if (!left || !right) return 'a';
  const int gap = *right - *left;
  // A stroke that goes back up on its own stem leaves almost no gap, as in an n.
  if (gap < 6) return 'n';
  const std::optional<int> in = CrossLevel(s, s.y(arch) + 10, arch, bottom);
  const std::optional<int> out = CrossLevel(s, s.y(arch) + 10, arch, 10);
  // The arch is measured 10 units below its top. A gap of 40 against an arch of 25 is an a; an
  // arch that can't be measured makes one too.
  return !in || !out || gap > *out - *in ? 'a' : 'n';
}

char16_t pair_a_from_u_1(const Stroke& s) {
  const int bottom = s.Min(2, 7, 0);
  const int top = s.Max(0, bottom, 110);
  const int stem = s.MaxPeak(bottom, 11, 0);
  // Without a second top there is no stem to close the bowl.
  if (stem == kNone) return 'u';
  const int left = s.Min(top, bottom, 90);
  // The gap at the top has to be less than 54 percent of the distance from the left side to the
  // stem. For a distance of 100, 53 makes an a and 54 a u.
  return (s.x(stem) - s.x(top)) * 50 < std::abs(s.Offset(90, stem, left)) * 27 ? 'a' : 'u';
}

// One limit for both letters, so the answer doesn't depend on which of them was read.
char16_t pair_u_from_a_1(const Stroke& s) { return pair_a_from_u_1(s); }

char16_t pair_a_from_z_1(const Stroke& s) {
  // Skips a small hook at the start, so that the top is looked for on the bar itself.
  const int hook = std::abs(s.Turn(1)) >= 130 ? 1 : 0;
  const int corner = s.Min(3, 9, 145);
  const int top = s.Max(hook, corner, 135);
  const int dent = s.MinPeak(top, corner, 0);
  // A dent that stays nearly as far right as the top and lies low enough is the stem of an a.
  if (dent != kNone && s.x(dent) >= s.x(top) - 17 && s.y(dent) > 40) return 'a';
  const int direction = s.PreciseDirection(top, corner);
  if (direction >= 200 && direction <= 255) {
    // Takes the point farthest from the line between top and corner, on the side that depends on
    // the slope. Within 10 units the way is straight, as in a z.
    const int far = direction >= 225 ? s.Max(top, corner, direction) : s.Min(top, corner, direction);
    if (std::abs(s.Offset(direction, top, far)) <= 10) return 'z';
  }
  // The segment that leaves the corner touches the diagonal there anyway, so the search starts one
  // further.
  for (int i = corner + 1; i <= 10; ++i) {
    // A crossing close to the corner is the small loop of a z; farther away it closes the bowl of
    // an a.
    if (const auto at = s.Crossing(i, i + 1, top, corner)) return newGetPointDistB(*at, s[corner]) < 30 ? 'z' : 'a';
  }
  return 'z';
}

char16_t pair_c_from_a_1(const Stroke& s) {
  const int left = s.Min(1, 6, 90);
  const int top = s.MaxPeak(left, 11, 0);
  if (top == kNone) return 'c';
  const int before = s.Min(left + 1, top - 1, 0);
  // There is no point left between the left side and the top, so the stroke closes at once.
  if (before == kNone) return 'a';
  const int after = s.Min(top + 1, 11, 0);
  if (after == kNone || s.Cross(before, top, after) < 1) return 'c';
  // A top less than 9 units off the line between its neighbours is a wobble and no stem.
  return std::abs(s.Offset(s.PreciseDirection(before, after), before, top)) < 9 ? 'c' : 'a';
}

char16_t pair_g_from_s_1(const Stroke& s) {
  const auto dx = [&s](int i) { return std::abs(s.x(i) - s.x(0)); };
  const auto dy = [&s](int i) { return std::abs(s.y(i) - s.y(0)); };
  // The stroke comes back to its start, to a distance below about 11. With 8 and 7 units it is
  // 113, a g; with 8 and 8 it is 128 and the search goes on.
  if (s.First(2, 7, [&](int i) { return dx(i) * dx(i) + dy(i) * dy(i) < 120; }) != kNone) return 'g';
  const int bottom = s.First(1, 7, [&](int i) { return s.y(i) >= s.y(i - 1) && s.y(i) > s.y(i + 1); });
  if (bottom == kNone) return 's';
  const int top = s.First(bottom + 1, 9, [&](int i) { return s.y(i) < s.y(i - 1) && s.y(i) < s.y(i + 1); });
  if (top == kNone) return 's';
  const int below = s.y(top) - s.y(0);
  // The bowl closes a little below the start. With the start at 20, the bottom at 60 and the top
  // at 30, the top is 10 below the start and 30 above the bottom, a g.
  if (s.y(bottom) - s.y(top) > 5 && below >= 1 && below <= 16) return 'g';
  return s.First(3, 7, [&](int i) { return dx(i) + dy(i) < 25; }) != kNone ? 'g' : 's';
}

// Whether the upper part closes to a bowl and the lower end hangs from it. Both letters collect points.
char16_t pair_g_from_s_1_resampled(const Character& c) {
  const FineStroke s = c.Fine(0);
  const int left = s.Leftmost(0, 12);
  // The turn below needs a point before the leftmost one.
  if (left == 0) return kUndecided;
  if (s.Cross(left - 1, left, left + 1) > 0) return 'g';

  // The next top, at the last of equally high points, and the bottom behind it.
  int top = kNone;
  // Equally high points are taken together, and they are a top if the stroke goes down behind
  // them. If it rises further, the search continues.
  for (int i = left + 1; i <= 18 && top == kNone; ++i) {
    if (s.y(i) > s.y(i - 1)) continue;
    int end = i;
    while (end < 18 && s.y(end + 1) == s.y(i)) ++end;
    if (s.y(end + 1) > s.y(i)) top = end;
  }
  int bottom = s.Lowest(15, 22);
  // A bottom no lower than the start isn't one. At 0 it also leaves the search for a bend below
  // without points.
  if (s.y(bottom) <= s.y(0)) bottom = 0;

  int votes_s = 0;
  // The g has a head start of one vote, which an open bowl takes away again.
  int votes_g = 1;
  if (top == kNone) {
    // Without one, where the way down to the right bends most.
    const auto height = [&](int i) { return i == left ? 0 : s.YOffset(100, left, i); };
    top = left + 1;
    // Without a peak this value keeps the difference below 200, and the s gets its vote.
    int peak = -32768;
    int valley = 0;
    for (int i = left + 1; i <= bottom - 2; ++i) {
      if (height(i) > height(i + 1) && height(i - 1) <= height(i)) {
        peak = height(i);
        top = i;
      }
      if (height(i) < height(i + 1) && height(i - 1) >= height(i)) valley = height(i);
    }
    if (peak - valley < 200) votes_s = 1;
  }
  const int opening = s.Distance(0, top);
  // An opening of 20 just costs the g its vote; one of 40 also gives one to the s.
  if (opening > 12) votes_g = 0;
  if (opening > 33) ++votes_s;

  // A next point within 9 units is too near to tell a direction, so the one after it is used.
  const int turn = std::abs(s.Turn(top - 1, top, s.Distance(top, top + 1) <= 9 ? top + 2 : top + 1));
  const int y = s.y(top);
  if (turn <= 45) {
    ++votes_s;
  } else if (y < 41) {
    // A sharp turn counts for a g just in the upper part, and more so the higher it is: 60 degrees
    // give a vote at a y of 30 but none at 38.
    if (turn > 84) {
      votes_g += 2;
    } else if (turn > 64 || (y < 36 && turn > 54)) {
      ++votes_g;
    }
  }

  int corner = bottom;
  // Among equally far points the last one wins, so the way to the right is measured from where the
  // stroke really leaves the corner.
  for (int i = bottom; i <= 23; ++i) {
    if (s.XOffset(60, top, i) <= s.XOffset(60, top, corner)) corner = i;
  }
  if (s.y(corner) < y) ++votes_s;
  int right = 0;
  for (int i = corner + 2; i <= 23; ++i) {
    if (s.y(i) < 70) right += std::max(s.x(i) - s.x(i - 1), 0);
  }
  const int width = c[0].width();
  // The tail of a g comes back up to the right. With a width of 60, a way of 41 gives two votes
  // and one of 21 gives one.
  votes_g += 3 * right > 2 * width ? 2 : 3 * right > width ? 1 : 0;
  // A tie is left open; pair_g_from_q_1 then keeps its g.
  if (votes_s == votes_g) return kUndecided;
  return votes_s > votes_g ? 's' : 'g';
}

char16_t pair_N_from_w_2(const Stroke& s) {
  // These are the points where the stroke first starts to rise and where it then starts to fall.
  // Without both there is no shape to judge.
  const int up = s.First(1, 10, [&](int i) { return s.y(i + 1) < s.y(i); });
  if (up == kNone) return kUndecided;
  const int down = s.First(up + 1, 10, [&](int i) { return s.y(i + 1) > s.y(i); });
  if (down == kNone) return kUndecided;
  const int turn = s.Turn(1, up, down - 1);
  return turn >= 0 && turn < 166 ? 'w' : 'N';
}

// The question is the same as for an h: whether the right side comes down far enough.
char16_t pair_r_from_n_1(const Stroke& s) { return pair_r_from_h_1(s) == 'h' ? 'n' : 'r'; }

char16_t pair_R_from_n_1(const Stroke& s) {
  const int top = s.Max(0, 4, 150);
  const int foot = s.Min(top + 1, 6, 30);
  const int stem = s.PreciseDirection(top, foot);
  // A stem that lies this flat gives no line to measure from.
  if (stem < 225) return kUndecided;
  const int bowl = s.Max(foot + 1, 9, 150);
  const int waist = s.MinPeak(bowl, s.Min(bowl + 1, 11, 30), stem);
  if (waist == kNone) return 'n';
  // In an R the waist comes back towards the stem. If the bowl is 60 away from it, a waist at 39
  // makes an R and one at 40 an n.
  return 3 * s.Offset(stem, top, waist) < 2 * s.Offset(stem, top, s.Max(bowl, waist, stem)) ? 'R' : 'n';
}

char16_t pair_R_from_n_2(const Stroke& s0, const Stroke& s1) {
  const int stem = s0.PreciseDirection(s0.Top(), s0.Bottom());
  if (stem < 225) return kUndecided;
  const int bowl = s1.Max(2, 9, 150);
  const int waist = s1.MinPeak(bowl + 2, 11, stem);
  if (waist == kNone) return 'n';
  const auto distance = [&](int i) { return GetPtLineDist(stem % 360, s0[s0.Top()], s1[i]); };
  // The limit is five eighths here and not two thirds: with a bowl at 80, a waist at 50 is an R
  // and one at 51 an n.
  return 8 * distance(waist) > 5 * distance(s1.Max(bowl, waist, stem)) ? 'n' : 'R';
}

char16_t pair_u_from_n_1(const Stroke& s, bool capitals) {
  // The bowl that tells an a from an n is the opening of a u here, so that answer is taken for a
  // u.
  if (pair_a_from_n_1(s) == 'a') return 'u';
  return capitals ? pair_R_from_n_1(s) : u'n';
}

char16_t pair_u_from_o_1(const Stroke& s) {
  const int end = s.Min(7, 11, 50);
  const int direction = s.Direction(0, end);
  // Start and end above each other leave no opening at the top, whatever their distance.
  if ((direction >= 250 && direction <= 290) || (direction >= 70 && direction <= 110)) return 'o';
  int opening = s.Distance(0, 6);
  // Takes the nearest approach to the start and not the last point, since a closed ring may run on
  // past it. With a width of 100, 59 is an o and 60 a u.
  for (int i = 7; i <= end; ++i) opening = std::min(opening, s.Distance(0, i));
  return 5 * opening < 3 * (s.x(s.Rightmost(0, end)) - s.x(s.Leftmost(0, end))) ? 'o' : 'u';
}

char16_t confirm_y(const Stroke& s) {
  const int top = s.First(2, 5, [&](int i) { return s.y(i - 1) > s.y(i) && s.y(i) <= s.y(i + 1); });
  // Without a second top this answers y, where confirm_y_resampled leaves it open. The row for q
  // uses just the y and drops a g.
  if (top == kNone) return 'y';
  return top > 2 && s.x(top) - s.x(0) > 15 ? 'y' : 'g';
}

}  // namespace umber
