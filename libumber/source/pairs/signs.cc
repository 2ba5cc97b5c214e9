/*
 * Tells signs of similar shape apart: brackets, bars, dashes, marks with a dot and number signs.
 * PairRec4GeneralSpec and PairRec4GeneralNumSym each hand a table to RunRules, whose rows tie a
 * best code, a stroke count and an info bit to a deciding function. A decider returns a code,
 * kUndecided or kNoCode, and some also change the candidate's distance. The bracket deciders share
 * confirm_resampledBrackets, which answers in left brackets, so those for right brackets translate
 * its answer.
 */
#include "pairs/signs.h"

#include "common/calls.h"

namespace umber {
namespace {

// Codes of the narrow templates.
constexpr char16_t kInvertedMark = 0xa1;
constexpr char16_t kBrokenBar = 0xa6;
constexpr char16_t kInvertedQuestion = 0xbf;

// One is added so that a flat stroke counts as 1, not 0, in the ratios that compare heights.
int GetHeight(const Stroke& s) { return s.height() + 1; }
int GetSize(const Stroke& s) { return std::max(s.width(), s.height()) + 1; }

// --- Brackets ---------------------------------------------------------------------------------------------------

// The steep part of a bracket, between flat ones.
struct Side {
  int from = 0;  // 0: there is none
  int to = 0;
};

// The part starts at the first step that falls more than twice as far as it goes sideways, and
// ends at the first later step that goes sideways more than twice as far as it falls. So 3 across
// and 8 down starts it, and 3 across and 1 down ends it. The search begins at 1, which leaves 0
// free for "none"; a part that lasts to the end of the stroke keeps its start but has 0 as its
// end.
Side FindSide(const FineStroke& s) {
  const auto dx = [&s](int i) { return std::abs(s.x(i + 1) - s.x(i)); };
  const auto dy = [&s](int i) { return s.y(i + 1) - s.y(i); };
  const int from = s.First(1, 21, [&](int i) { return 2 * dx(i) < dy(i); });
  if (from == kNone) return {};
  return {from, std::max(s.First(from + 1, 21, [&](int i) { return dx(i) > 2 * dy(i); }), 0)};
}

// By how a long steep part scatters about the line between its ends, and by the corner above it.
char16_t JudgeSide(const FineStroke& s, const Side& side) {
  const auto [from, to] = side;
  // This also turns away a part without an end, whose end is 0. What passes spans at least seven
  // steps, so the divisor of the scatter is 6 or more.
  if (from == 0 || from > 7 || to < 14 || from + 2 >= to) return kUndecided;
  const int slope = kavGetXDistSlope(s[from], s[to]);
  const auto offset = [&](int i) { return s.XOffset(slope, from, i); };
  int far = from;
  int scatter = 0;
  for (int i = from; i < to; ++i) {
    if (std::abs(offset(i)) > std::abs(offset(far))) far = i;
    // Offsets are in hundredths and are cut to whole units first: 350 counts as 3 and adds 9,
    // while anything under 100 adds nothing.
    scatter += offset(i) / 100 * (offset(i) / 100);
  }
  scatter /= to - 1 - from;
  if (scatter >= 5 && scatter < 100) {
    // The tip of a curly bracket stands out from both its neighbours.
    const auto square = [&](int i) { return offset(i) / 100 * (offset(i) / 100); };
    // The tip must beat its neighbours by two or three times the scatter: by 24 for a scatter of 8
    // or of 12, by 90 for 30, by 120 for 60. A scatter of 5 or more means that some point lies off
    // the line, so the farthest one comes after the start and the index two before it is not
    // negative.
    const int limit = scatter * (scatter < 10 || (scatter >= 20 && scatter < 50) ? 3 : 2);
    const bool before = square(far) - square(far - 2) > limit;
    const bool after = square(far) - square(far + 2) > limit;
    // With little scatter the tip has to stand out on both sides; from 20 on, one side is enough.
    if (scatter < 20 ? before && after : before || after) return '{';
  }
  // A steep part that starts at 1 has no flat part above it to form a corner. Its angle of 0 is
  // outside both ranges below, so it can't become a square bracket.
  const int corner = from == 1 ? 0 : std::abs(s.Turn(0, from, from + 3));
  const int margin = scatter < 30 ? 40 : 10;  // about 80, and about 95
  const int middle = scatter < 30 ? 80 : 95;
  // A scatter below 30 allows corners from 40 to 120 degrees, one from 30 to 49 only those from 85
  // to 105.
  return scatter < 50 && std::abs(corner - middle) <= margin ? u'[' : kUndecided;
}

// What kind of bracket the stroke is, always told as a left one.
char16_t confirm_resampledBrackets(const Character& c) {
  // The steep side is judged first. If that gives no answer, the points where x reverses decide:
  // none means a round bracket, a single one is judged by its angle, and whatever is left by how
  // far apart the reversals lie.
  const FineStroke s = c.Fine(0);
  int reversals[3] = {};
  int count = 0;
  int before = s.x(2) - s.x(1);
  for (int i = 1; i <= 21; ++i) {
    const int dx = s.x(i + 1) - s.x(i);
    // A step of 1 is too small to be a reversal but still sets the direction for the next
    // comparison, so the steps 3, -1, -3 contain none.
    const bool reverses = (dx < -1 && before > 0) || (dx > 1 && before < 0);
    // Only reversals strictly between top and bottom count, which keeps hooks at the ends out. The
    // points of c[0] run to 11 and those of s to 23, hence the doubling.
    if (reverses && count < 3 && i > 2 * c[0].Top() && i < 2 * c[0].Bottom()) reversals[count++] = i;
    if (dx != 0) before = dx;
  }

  const Side side = FindSide(s);
  const auto drops = [&s](int i) { return s.y(i + 1) - s.y(i) > 6; };
  // With three reversals and a step just outside the side that still falls by more than 6, the
  // side isn't framed by flat parts. Its straightness is then ignored and the reversals decide.
  const bool rough = count == 3 && side.from != 0 && (drops(side.from - 1) || drops(side.to));
  if (side.to != 0 && !rough) {
    const char16_t code = JudgeSide(s, side);
    if (code != kUndecided) return code;
  }

  const auto [first, second, third] = reversals;
  if (count == 0) return '(';
  if (count == 1 && first > 5 && first < 19) {
    // The limits on the reversal, 6 to 18, keep the points two before and two after it inside the
    // stroke.
    const int tip = std::abs(s.Turn(first - 2, first, first + 2));
    const int whole = std::abs(s.Turn(0, first, 23));
    if (tip < 70) return '(';
    if (tip < 170 && whole >= 70 && whole < 170) return '<';
  }
  // Reversals that were not found are still 0, so the distances are then measured from the start
  // of the stroke.
  const bool curly = std::abs(s.x(second) - s.x(first)) > 5 || std::abs(s.x(second) - s.x(third)) > 5;
  return curly ? u'{' : kUndecided;
}

// The bulges to both sides may add up to 6 at most, and the line from top to bottom must lean less
// than 20 degrees from upright.
bool IsUprightLine(const Stroke& s) {
  if (s.LeftBulge(0, 11).height + s.RightBulge(0, 11).height > 6) return false;
  const int direction = s.Direction(s.Top(), s.Bottom());
  return (direction > 250 && direction < 290) || (direction > 70 && direction < 110);
}

// The rules ask this before they judge brackets, because a straight line without reversals would
// come out there as a round one.
bool IsBar(const Character& c) { return c.Has('|') && IsUprightLine(c[0]); }

// Bit 0x8 permits the square bracket and 0x4 the curly one. Any other answer selects no bit and so
// ends as kUndecided.
char16_t DecideLeft(const Character& c) {
  const char16_t code = confirm_resampledBrackets(c);
  const int bit = code == '[' ? 0x8 : code == '{' ? 0x4 : 0;
  return (c.Info() & bit) != 0 ? code : kUndecided;
}

// Measures the ink's own points, not the resampled stroke. There must be at least one point, since
// both results are dereferenced.
bool IsCommaSized(const tagKAVINKC& ink) {
  const auto [low, high] = std::minmax_element(ink.udPoints, ink.udPoints + ink.nPoints,
                                               [](const tagKAVPOINT& a, const tagKAVPOINT& b) { return a.y < b.y; });
  return high->y - low->y <= 30;
}

char16_t DecideRight(const Character& c) {
  const char16_t code = DecideLeft(c);
  if (code != kUndecided) return code == '[' ? ']' : '}';
  // The reduction needs a distance above 200, so that it stays positive: 350 becomes 150, while
  // 200 is left alone.
  if (IsCommaSized(c.ink) && c.Distance() > 200) c.AddDistance(-200);
  return kUndecided;
}

// A round answer replaces either closing bracket if bit 0x8 is set. A curly one matters only when
// the best code is the square bracket, and needs bit 0x4.
char16_t DecideClosed(const Character& c) {
  const char16_t code = confirm_resampledBrackets(c);
  if (code == '(' && (c.Info() & 0x8) != 0) return ')';
  return c.Code() == ']' && code == '{' && (c.Info() & 0x4) != 0 ? u'}' : kUndecided;
}

// The answers about a left bracket that count.
template <char16_t kCode, char16_t kOther = kCode>
char16_t Bracket(const Character& c) {
  // With one template argument kOther repeats kCode, so Bracket<'{'> accepts a single answer,
  // while Bracket<'(', '['> accepts two.
  const char16_t code = confirm_resampledBrackets(c);
  return code == kCode || code == kOther ? code : kUndecided;
}

char16_t pair_1_from_RoundBracket(const Character& c) {
  const Stroke s = c[0];
  const int top = s.Highest(0, 4);
  const int dy = s.y(11) - s.y(top);
  // The slope is the sideways way per 100 of height, -6 over 80 giving -7. Only the leftmost
  // middle point is held against this line; 11 units or more away from it the bracket stays a
  // bracket. A height of 0 is replaced by 1 to avoid dividing by zero.
  const int slope = 100 * (s.x(11) - s.x(top)) / (dy == 0 ? 1 : dy);
  if (std::abs(s.XOffset(slope, top, s.Leftmost(4, 9)) / 100) > 10) return kUndecided;
  if (c.HasMode(kDigitMode | kUrduMode)) return '1';
  return c.HasMode(kSecondSymbolMode) ? u'l' : kUndecided;
}

// --- One stroke -------------------------------------------------------------------------------------------------

// Whether a stretch bulges to one side and then to the other.
bool IsWave(const Stroke& s, int from, int to, Bulge (Stroke::*first)(int, int) const,
            Bulge (Stroke::*second)(int, int) const) {
  // The second bulge is looked for from the first one's index on, and the first is then measured
  // again only up to the second. Each must exceed 3 and their sum 15: 5 and 11 make a wave, 4 and
  // 11 don't.
  const Bulge start = (s.*first)(from, 8);
  if (!start) return false;
  const Bulge end = (s.*second)(start.index, to);
  const int height = end ? (s.*first)(from, end.index).height : 0;
  return height > 3 && end.height > 3 && height + end.height > 15;
}

char16_t DecideHyphen(const Stroke& s) {
  const int left = s.Min(0, 11, 90);
  const int right = s.Max(0, 11, 90);
  // These are indices, and a stroke drawn from right to left has the left end at the larger one.
  // Waves are tested first because they also rise above the line and could pass for '^'.
  const auto [from, to] = std::minmax(left, right);
  if (IsWave(s, from, to, &Stroke::RightBulge, &Stroke::LeftBulge) ||
      IsWave(s, from, to, &Stroke::LeftBulge, &Stroke::RightBulge)) {
    return '~';
  }
  // Going right, the upper side is on the left hand; going left, it is on the right hand.
  const Bulge above = left <= right ? s.LeftBulge(left, right) : s.RightBulge(right, left);
  return above.height > 20 ? '^' : '-';
}

// The slope between the ends must be 35 to 140 sideways per 100 of height, leaning either way.
// Unless the stroke is steady in both x and y, each single step must also stay within 100 of that
// slope: with 80 overall, a step of 200 fails.
bool IsBackslash(const Stroke& s) {
  const auto slope = [&s](int a, int b) { return kavGetXDistSlope(Widen(s[a]), Widen(s[b])); };
  const int whole = slope(0, 11);
  if (!s.IsSteadyInY(3) || !s.IsSteadyInX(3)) {
    if (s.First(0, 10, [&](int i) { return std::abs(slope(i, i + 1) - whole) > 100; }) != kNone) return false;
  }
  return std::abs(whole) > 34 && std::abs(whole) <= 140;
}

// --- Two strokes and more ---------------------------------------------------------------------------------------

char16_t pair_brokenbar_from_a1(const Stroke& s0, const Stroke& s1) {
  // A first stroke under three fifths of the second's height is a dot: 20 against 40 gives the
  // inverted mark (100 < 120), 24 against 40 the broken bar.
  return 5 * GetHeight(s0) < 3 * GetHeight(s1) ? kInvertedMark : kBrokenBar;
}
char16_t pair_brokenbar_from_emark(const Stroke& s0, const Stroke& s1) {
  return 5 * GetHeight(s1) < 3 * GetHeight(s0) ? u'!' : kBrokenBar;
}

// Whether the long stroke of a mark is as small as its dot.
bool IsDotLike(int height, int dot, int limit) { return height < 20 || (height < limit && height < 2 * dot); }

// A colon needs a second stroke of at most 39, both strokes steady in x, and slopes that differ by
// no more than 39.
char16_t pair_colon_from_semicolon(const Stroke& s0, const Stroke& s1) {
  if (GetHeight(s1) > 39 || !s0.IsSteadyInX(1) || !s1.IsSteadyInX(1)) return ';';
  const auto slope = [](const Stroke& s) { return kavGetXDistSlope(Widen(s[0]), Widen(s[11])); };
  return std::abs(slope(s0) - slope(s1)) > 39 ? ';' : ':';
}

char16_t pair_semicolon_from_colon(const Stroke& s0, const Stroke& s1) {
  if (s1.IsSteadyInX(1) && s1.x(11) >= s1.max_x() - 1) return ':';
  const int height = GetHeight(s1);
  // Above 35 the height alone is enough. From 16 to 35 the second stroke must be more than one and
  // a half times as high as the first: 20 against 13 is a semicolon (40 > 39), 20 against 14 stays
  // undecided.
  return height > 35 || (height >= 16 && 2 * height > 3 * GetHeight(s0)) ? u';' : kUndecided;
}

bool IsInvertedQuestion(const Stroke& s1) { return s1.Cross(6, 8, 10) < -45; }

char16_t DecideExclamation(const Character& c) {
  const Stroke s0 = c[0];
  const Stroke s1 = c[1];
  // A first stroke hardly larger than the second, such as 30 against 16, means two dots. An
  // undecided semicolon test therefore counts as a colon here.
  if (IsDotLike(GetHeight(s0), GetHeight(s1), 35)) {
    return pair_semicolon_from_colon(s0, s1) == ';' ? ';' : ':';
  }
  return (c.Info() & 0x1) != 0 && c.Has(kBrokenBar) ? pair_brokenbar_from_emark(s0, s1) : kUndecided;
}

char16_t DecideInvertedMark(const Character& c) {
  if (!c[1].IsSteadyInX(1)) return ';';
  return IsDotLike(GetHeight(c[1]), GetHeight(c[0]), 40) ? u':' : kUndecided;
}

// Confirms or refuses, with no other sign to offer. The dot must lie wholly below the first
// stroke, and half the first one's size must exceed the dot's: 60 against 20 passes, 40 against 20
// does not.
char16_t confirm_symbol_question(const Stroke& s0, const Stroke& s1) {
  const int height = s1.max_y() - s0.min_y();
  const int width = s1.max_x() - s0.min_x();
  const int dot = s1.width() + 1;
  const bool fits = 7 * GetHeight(s0) <= 10 * height && 10 * height >= 3 * GetHeight(s1) && s0.max_y() <= s1.min_y() &&
                    (dot == 1 || width * width + height * height >= 2 * dot * dot) && GetSize(s0) / 2 > GetSize(s1);
  return fits ? u'?' : kNoCode;
}

// Two level strokes that cross two upright ones.
bool IsNumberSign(const Character& c) {
  int level[4];
  int upright[4];
  int levels = 0;
  int uprights = 0;
  for (int k = 0; k < 4; ++k) (c[k].width() > c[k].height() ? level[levels++] : upright[uprights++]) = k;
  // Exactly two level strokes out of four leave two upright ones, so both pairs used below are
  // filled. The caller must have checked that there are four.
  if (levels != 2) return false;
  if (c[level[1]].y(0) < c[level[0]].y(0)) std::swap(level[0], level[1]);
  if (c[upright[1]].x(0) < c[upright[0]].x(0)) std::swap(upright[0], upright[1]);
  const Stroke high = c[level[0]];
  const Stroke low = c[level[1]];
  const Stroke left = c[upright[0]];
  const Stroke right = c[upright[1]];
  // A bar may turn back once but not twice, and has to reach from the left upright to the right
  // one.
  const auto reaches_across = [&](const Stroke& s) {
    int direction = 0;
    int reversals = 0;
    for (int i = 1; i <= 10; ++i) {
      const int step = s.x(i + 1) - s.x(i);
      reversals += step * direction < 0;
      if (step != 0) direction = step;
    }
    return reversals <= 1 && s.min_x() < left.max_x() && s.max_x() > right.min_x();
  };
  return std::abs(high.min_x() - low.min_x()) <= 49 && reaches_across(high) && reaches_across(low) &&
         left.min_y() < high.min_y() && left.max_y() > low.max_y() && right.min_y() < high.max_y() &&
         right.max_y() > low.max_y();
}

char16_t DecideNumberSign(const Character& c) {
  if (c.strokes() == 4 && !IsNumberSign(c)) return kNoCode;
  // Sets the distance to 16 whatever it was: at 300 it adds -284. Other stroke counts get here
  // without a test of their shape.
  c.AddDistance(16 - c.Distance());
  return kUndecided;
}

char16_t RejectBackslash(const Character& c) {
  if (IsBackslash(c[0])) return kUndecided;
  c.AddDistance(kNoMatch);
  return kNoCode;
}

char16_t DecideInvertedQuestion(const Character& c) {
  // If the second stroke doesn't bend like an inverted question mark, the runner-up is taken,
  // provided there is one.
  return IsInvertedQuestion(c[1]) || c.Code(1) == kNoCode ? kUndecided : c.Code(1);
}

// A decider may take the whole character or just its first stroke or first two, whichever its row
// needs.
constexpr RuleRow kRules[] = {
    {'!', 2, kNoBit, DecideExclamation},
    {'#', kAnyStrokes, kNoBit, DecideNumberSign},
    {'(', 1, kNoBit, [](const Character& c) { return IsBar(c) ? u'|' : DecideLeft(c); }},
    {')', 1, kNoBit, [](const Character& c) { return IsBar(c) ? u'|' : DecideRight(c); }},
    {'/', 1, kNoBit, [](const Character& c) { return c.HasMode(kUrduMode) ? kUndecided : DecideRight(c); }},
    {'-', kAnyStrokes, 0x1, DecideHyphen},
    {':', 2, 0x1, pair_semicolon_from_colon},
    {';', 2, 0x1, pair_colon_from_semicolon},
    {';', 2, 0x2, [](const Stroke&, const Stroke& s) { return IsInvertedQuestion(s) ? kInvertedQuestion : u';'; },
     If::kAlways},
    {'<', 1, 0x8, Bracket<'{'>},
    {'?', 2, kNoBit, confirm_symbol_question},
    {'[', 1, 0x4, Bracket<'('>},
    {'\\', 1, kNoBit, RejectBackslash},
    {']', 1, kNoBit, DecideClosed},
    {'}', 1, kNoBit, DecideClosed},
    {'{', 1, 0x4, Bracket<'(', '['>},
    {kInvertedMark, 2, 0x1, DecideInvertedMark},
    {kInvertedMark, 2, 0x2,
     [](const Stroke&, const Stroke& s) { return IsInvertedQuestion(s) ? kInvertedQuestion : kUndecided; },
     If::kAlways},
    {kInvertedMark, 2, 0x4,
     [](const Character& c) { return c.Has(kBrokenBar) ? pair_brokenbar_from_a1(c[0], c[1]) : kUndecided; }},
    {kBrokenBar, 2, 0x1,
     [](const Character& c) { return c.Has('!') ? pair_brokenbar_from_emark(c[0], c[1]) : kUndecided; }},
    {kInvertedQuestion, 2, kNoBit, DecideInvertedQuestion},
};

}  // namespace

void PairRec4GeneralSpec(const Character& c) { RunRules(kRules, c); }

void PairRec4GeneralNumSym(const Character& c) {
  constexpr RuleRow kBrackets[] = {{'(', kAnyStrokes, 0x2, pair_1_from_RoundBracket},
                                   {')', kAnyStrokes, 0x2, pair_1_from_RoundBracket}};
  RunRules(kBrackets, c);
}

bool IsSquareBracket(const Stroke& s) {
  const auto goes_down = [&s](int i) { return std::abs(s.Direction(i, i + 1) - 270) < 20; };
  const auto goes_right = [&s](int i) { return s.Direction(i, i + 1) < 50 || s.Direction(i, i + 1) > 330; };
  const int top = s.First(0, 10, goes_down);
  // The downward part has to start after point 0, which leaves room for the upper arm. A search
  // that found nothing fails this test too, as it does the one for the lower arm.
  if (top < 1 || top > 4) return false;
  const int bottom = s.First(top, 10, goes_right);
  if (bottom < 7) return false;
  int bend = 0;
  int turns = 0;
  for (int i = top + 1; i < bottom; ++i) {
    const int turn = s.Turn(top, i, bottom);
    if (turn > 90) continue;
    bend += turn;
    ++turns;
  }
  const int corner = std::max(s.x(top), s.x(bottom));
  // The mean turn along the side may be 25 at most, and one is added to the divisor in case no
  // turn was counted: six turns of 20 give 120 / 7 = 17. The side may also bulge left of the
  // corners no farther than the arms reach to the right of them.
  return bend / (turns + 1) <= 25 && corner - s.min_x() <= s.max_x() - corner;
}

}  // namespace umber
