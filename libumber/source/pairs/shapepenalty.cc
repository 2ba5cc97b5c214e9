/*
 * Adds a penalty to a whole result when the ink of its top candidate looks more like a character
 * of another class. MIXPAIR_AddShapePenalty looks for table rows that fit the code, the stroke
 * count, the request and the template's bits; a row's function then measures the ink and returns a
 * penalty, 0 meaning no objection. The functions work on twelve points a stroke, index 0 to 11:
 * they pick extremes within short windows and compare bulges, turns and directions between them.
 * They rely on the row for the number of strokes and don't check it themselves.
 */
#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "pairs/character.h"

// Characters of a mixed request that have a look-alike in another class: 3 and ろ, L and し, ^ and へ. Where the shape
// speaks for the other class, the whole character scores worse than other readings of the line. Templates say by a bit
// whether they need that check.
namespace umber {
namespace {

constexpr int kShapeCheckBit = 0x40;

constexpr uint32_t kLetters = kMixedLower | kMixedUpper;

// Extremes near a stroke's ends, and others.
int Top(const Stroke& s, int from, int to) { return s.Max(from, to, 0); }
// Angle 0 measures up and down, 90 across. Slanted angles pick corners: Min at 135 finds the lower
// left one of an L, Max at 130 the upper right one of a Z.
int Bottom(const Stroke& s, int from, int to) { return s.Min(from, to, 0); }
int Right(const Stroke& s, int from, int to) { return s.Max(from, to, 90); }
int Left(const Stroke& s, int from, int to) { return s.Min(from, to, 90); }

bool IsWithin(int from, int angle, int to) { return from <= angle && angle <= to; }

// The stroke whose ink reaches lowest, and the other one of two.
int GetDeepest(const Character& c) {
  int found = 0;
  for (int k = 1; k < c.strokes(); ++k) {
    if (c.data.udStroke[k].nMaxY >= c.data.udStroke[found].nMaxY) found = k;
  }
  return found;
}
Stroke Deepest(const Character& c) { return c[GetDeepest(c)]; }
// Holds for exactly two strokes; with three, a deepest stroke of 2 would give the index -1.
Stroke NotDeepest(const Character& c) { return c[1 - GetDeepest(c)]; }

// --- Shapes of several characters --------------------------------------------------------------------------------

// The right side of a 3 goes in at its waist.
int MIXPAIR_ThreeWaistPenalty(const Stroke& s) {
  // Sides are those of the pen's travel, so the waist of a 3, drawn downward, is a bulge to the
  // right though it goes left on the page. A waist of 2 costs 200, one of 5 costs 100, one of 6
  // nothing.
  const int from = s.Max(0, 2, 135);
  const int to = s.Max(5, 11, 45);
  const int waist = s.RightBulge(s.Max(from, from + 1, 100), Right(s, to - 2, to)).height;
  return waist <= 2 ? 200 : waist <= 5 ? 100 : 0;
}

// Before its bowl, a ろ runs straight to the lower left.
int MIXPAIR_RoBowlPenalty(const Stroke& s) {
  const int corner = s.Max(1, 7, 135);
  const int from = s.Min(0, corner - 1, 135);
  const Bulge tip = s.RightBulge(corner, s.Max(5, 11, 45));
  // Where tip or top is missing, nothing speaks against a ろ, and the result is 0. The table's row
  // for 3 turns that round and charges 200 in this case.
  if (!tip) return 0;
  const Bulge top = s.LeftBulge(from, tip.index);
  if (!top) return 0;
  return s.LeftBulge(from, top.index).height + s.LeftBulge(top.index, tip.index).height > 13 ? 200 : 0;
}

struct Corner {
  int top, corner, end;
};
Corner FindCorner(const Stroke& s) { return {Top(s, 0, 2), s.Min(2, 9, 135), Right(s, 9, 11)}; }
// PenalizeRoundL and PenalizeRe use this test with opposite results: a turn of up to 95 clears the
// L and costs the レ 133.
bool IsSharp(const Stroke& s, const Corner& c) { return std::abs(s.Turn(c.top, c.corner, c.end)) <= 95; }

// A し is round where an L has a corner.
int MIXPAIR_ShiCornerPenalty(const Stroke& s) {
  const Corner c = FindCorner(s);
  return s.RightBulge(c.top, c.corner).height + s.RightBulge(c.corner, c.end).height < 10 ? 133 : 0;
}

int PenalizeNarrow(const Character& c) {
  const int w = c.data.nWidth;
  const int h = c.data.nHeight;
  // For a height of 100, a width of 60 costs 100 (180 < 200), 70 costs 66 (280 < 300), and 75
  // nothing.
  return 3 * w < 2 * h ? 100 : 4 * w < 3 * h ? 66 : 0;
}

// For rows where code, stroke count, request and template bit already settle the matter.
template <int kPenalty>
int Always(const Character&) {
  return kPenalty;
}

// The lower stroke of a t curls up at its end.
int PenalizeCurl(const Character& c) {
  const Stroke s = c[c.LowStroke()];
  const Bulge bend = s.RightBulge(1, 9);
  return s.LeftBulge(bend ? bend.index : 9, 11).height >= 14 ? 200 : 0;
}

// --- Digits, signs and letters -----------------------------------------------------------------------------------

int PenalizePlus(const Character& c) {
  const auto upper_end = [](const Stroke& s) { return std::min(s.y(0), s.y(11)); };
  // With both upper ends at the same height, neither stroke can be taken for the stem.
  if (upper_end(c[0]) == upper_end(c[1])) return 200;
  const Stroke s = c[upper_end(c[0]) < upper_end(c[1]) ? 0 : 1];
  if (s.x(s.Rightmost(6, 11)) - s.x(11) > 15) return 200;
  const int top = std::min(c[1].y(0), s.y(s.Highest(1, 11)));
  // The stem has to start near the top: with top 0 and end 80, a start at 20 passes and one at 21
  // costs 400.
  return s.y(0) - top > (s.y(11) - top) / 4 ? 400 : 0;
}

int Penalize1(const Character& c) {
  const Stroke s = c[0];
  const int from = Top(s, 0, 2);
  const int to = Top(s, 9, 11);
  if (s.LeftBulge(from, to).height >= 16 || s.RightBulge(from, to).height >= 16) return 200;
  // Allows 29 degrees to either side of 270, which is straight down.
  return IsWithin(241, s.Direction(from, to), 299) ? 0 : 400;
}

int PenalizeC(const Character& c) {
  const Stroke s = c[0];
  const int from = Right(s, 0, 2);
  const int to = Right(s, 9, 11);
  // An end that curls, with the highest or lowest point two steps away from it, marks a letter at
  // once. Otherwise the bow must exceed 34.
  if (Top(s, from, from + 2) - from > 1 || to - Bottom(s, to - 2, to) > 1) return 0;
  return s.RightBulge(from, to).height > 34 ? 0 : 200;
}

int PenalizeH(const Character& c) {
  const Stroke s = c[0];
  const int to = Right(s, 9, 11);
  return s.LeftBulge(s.Min(3, to, 150), to).height > 2 ? 0 : 400;
}

int PenalizeBentH(const Character& c) {
  int sum = 0;
  for (int k = 0; k < 3; ++k) {
    // Bends add up over the strokes: 25, 35 and 5 give 200 + 400 + 0 = 600.
    const int bend = c[k].LeftBulge(0, 11).height + c[k].RightBulge(0, 11).height;
    sum += bend > 30 ? 400 : bend > 20 ? 200 : 0;
  }
  return sum;
}

int PenalizeJ(const Character& c) {
  const Stroke s = c[0];
  if (s.LeftBulge(0, 11).height <= 5) return 200;
  const int from = Left(s, 0, 2);
  const int bar = s.Max(from, from + 2, 135);
  const int low = s.Max(5, 11, 45);
  const int corner = s.Max(bar, bar + 2, 100);
  const Bulge belly = s.RightBulge(corner, Right(s, low - 2, low));
  const int length = s.Distance(from, corner);
  // The length is a divisor in the next step, so it mustn't be 0. Cross over length gives the
  // belly's distance from the line between start and corner.
  if (belly.height < 9 || length == 0) return 0;
  if (s.Cross(from, corner, belly.index) / length + s.LeftBulge(from, corner).height < 15) return 0;
  if (corner > 0 && std::abs(s.Turn(corner)) > 150) return 0;
  return belly.height < 10 ? 100 : 200;
}

int PenalizeRoundL(const Character& c) { return IsSharp(c[0], FindCorner(c[0])) ? 0 : 133; }

int PenalizeY(const Character& c) {
  const int gap = c[1].x(0) - c[0].x(0);
  // A second stroke that runs to the right needs a gap of 3 at the top, any other 15: a gap of 10
  // costs 200 only in the latter case.
  return gap < (c[1].x(0) < c[1].x(11) ? 3 : 15) ? 200 : 0;
}

int PenalizeZ(const Character& c) {
  const Stroke s = c[0];
  const int from = s.Min(0, 3, 70);
  const int corner = s.Max(from + 1, 6, 130);
  const int bend = s.LeftBulge(from, corner).height + s.LeftBulge(corner, s.Min(corner + 1, 9, 135)).height;
  return bend > 20 ? 200 : bend > 12 ? 100 : 0;
}

// An a's bowl closes, and bulges away from the stem.
int Penalize_a(const Character& c) {
  const Stroke s = c[0];
  const int stem = s.Min(3, 9, 135);
  for (int i = 0; i < stem; ++i) {
    // The segments just before and after the point at stem share that point, which mustn't count
    // as a crossing; so the last i starts one j later.
    for (int j = i == stem - 1 ? stem + 1 : stem; j <= 9; ++j) {
      if (!kavIsCrossing(s[i], s[i + 1], s[j], s[j + 1])) continue;
      const auto at = s.Crossing(i, i + 1, j, j + 1);
      if (!at) return 0;
      int area = 0;
      for (int k = i; k < stem; ++k) area = std::max(area, kavRecClockwiseB(*at, s[k], s[stem]));
      return area < 20 * newGetPointDistB(s[stem], *at) ? 200 : 0;
    }
  }
  return 200;
}

int Penalize_g(const Character& c) {
  const Stroke s = c[0];
  // These windows keep left between 2 and 5, so both neighbours read below exist.
  const int top = Top(s, 1, 3);
  const int left = Left(s, top + 1, top + 2);
  return s.Cross(left - 1, left, left + 1) > 0 ? 200 : 0;
}

int Penalize_l(const Character& c) {
  const Stroke s = c[0];
  const int from = Top(s, 0, 2);
  const int to = Bottom(s, 9, 11);
  return std::max(s.LeftBulge(from, to).height, s.RightBulge(from, to).height) > 20 ? 200 : 0;
}

int Penalize_s(const Character& c) {
  return c[0].LeftBulge(c[0].Max(0, 1, 135), c[0].Min(3, 7, 100)).height > 10 ? 200 : 0;
}

int Penalize_t(const Character& c) {
  int sum = (c.rc.nRecogOption & kMixedDigits) != 0 ? PenalizeCurl(c) : 0;
  if (c.HasMode(kSyllableModes | kVowelMode)) {
    const int low = c.LowStroke();
    const Stroke stem = c[low];
    const Stroke bar = c[1 - low];
    const int top = stem.Max(0, 2, 30);
    // The bar must cross the upper stretch of the stem, from its top to five points on, 7 at the
    // furthest. Curl and missed bar add up, to 500 at most.
    if (!kavIsCrossing(stem[top], stem[top + 5], bar[Left(stem, 0, 11)], bar[Right(stem, 0, 11)])) sum += 300;
  }
  return sum;
}

int Penalize_x(const Character& c) {
  const Stroke s = c[1];
  return s.RightBulge(Top(s, 0, 3), Bottom(s, 9, 11)).height > 19 ? 0 : 400;
}

int Penalize_y(const Character& c) {
  return c[0].RightBulge(0, 11).height > 20 || c[1].LeftBulge(0, 11).height > 30 ? 200 : 0;
}

// --- Kana -------------------------------------------------------------------------------------------------------

int PenalizeKu(const Character& c) {
  // く is weighed only where letters or a ( could be meant. It is charged when both arms bow
  // outward, by 20 or more together.
  if ((c.rc.nRecogOption & kLetters) == 0 && !IsSameMode(c.rc, '(')) return 0;
  const Stroke s = c[0];
  const int from = s.Max(0, 2, 135);
  const int to = s.Max(9, 11, 45);
  const int tip = Left(s, from, to);
  const Bulge upper = s.RightBulge(from, tip);
  const Bulge lower = s.RightBulge(tip, to);
  return upper && lower && upper.height + lower.height >= 20 ? 200 : 0;
}

int PenalizeSa(const Character& c) {
  const Stroke s = Deepest(c);
  return s.LeftBulge(Top(s, 0, 2), s.Min(6, 10, 135)).height > 9 ? 0 : 200;
}

// The left arm of a へ is the shorter one.
int PenalizeHe(const Character& c) {
  if (!IsSameMode(c.rc, '^')) return 0;
  const Stroke s = c[0];
  const int from = s.Min(0, 2, 135);
  const int to = s.Max(9, 11, 45);
  const int tip = Top(s, from, to);
  // Squares are enough to compare lengths: arms of (-30, 30) and (50, 50) give 1800 and 5000,
  // which is a へ. Equal arms are charged.
  const auto square = [&](int i) {
    const int dx = s.x(i) - s.x(tip);
    const int dy = s.y(i) - s.y(tip);
    return dx * dx + dy * dy;
  };
  return square(from) >= square(to) ? 200 : 0;
}

// The height may reach 10/9 of the width: 100 to 90 passes, 100 to 89 costs 400.
int PenalizeWideE(const Character& c) { return 9 * c.data.nHeight > 10 * c.data.nWidth ? 400 : 0; }

int PenalizeKo(const Character& c) {
  const Stroke s = c[0];
  const int end = s.Min(9, 11, 110);
  const int corner = s.Max(4, end - 2, 50);
  if (s.LeftBulge(corner, end).height > 6) return 300;
  return std::abs(s.Turn(s.Max(1, 4, 135), corner, end)) > 105 ? 200 : 0;
}

int PenalizeSe(const Character& c) { return NotDeepest(c).LeftBulge(5, 11).height > 9 ? 0 : 400; }

int PenalizeChi(const Character& c) {
  const Stroke s = c[1];
  return s.LeftBulge(Top(s, 0, 2), Bottom(s, 9, 11)).height > 9 ? 0 : 400;
}

int PenalizeBentTo(const Character& c) {
  const Stroke s = c[0];
  const int from = Top(s, 0, 2);
  const int to = Bottom(s, 9, 11);
  return s.LeftBulge(from, to).height + s.RightBulge(from, to).height > 20 ? 400 : 0;
}

int PenalizeTo(const Character& c) {
  const Stroke s = c[0];
  const int top = Top(s, 0, 2);
  const int bottom = Bottom(s, 3, 8);
  const int back = s.Min(bottom, 10, 45);
  // Multiplying by the distance saves a division: the test asks whether back lies more than 15 off
  // the line from top to bottom.
  if (s.Cross(top, back, bottom) > 15 * s.Distance(top, bottom)) return 200;
  return s.LeftBulge(bottom, back).height + s.LeftBulge(back, 11).height > 12 ? 200 : 0;
}

int PenalizeNa(const Character& c) {
  const Stroke s = Deepest(c);
  const int from = Top(s, 0, 2);
  const int to = s.Min(9, 11, 40);
  const int left = s.LeftBulge(from, to).height;
  const int right = s.RightBulge(from, to).height;
  // A bow of more than 5 to one side alone settles it. Other strokes, wavy or nearly straight, are
  // judged by their direction against the bar's.
  if (right == 0 && left > 5) return 0;
  if (left == 0 && right > 5) return 200;
  const Stroke bar = NotDeepest(c);
  return s.Direction(from, to) - bar.Direction(Right(bar, 9, 11), Left(bar, 0, 2)) > 85 ? 200 : 0;
}

int PenalizeNu(const Character& c) {
  const Stroke s = c[0];
  const Stroke t = c[1];
  const int from = s.Min(0, 2, 45);
  const int slant = s.Direction(s.Max(from + 2, 8, 135), from);
  // Both directions run from right to left, so the difference is the angle between the top of the
  // first stroke and the second stroke. Under 25 they are nearly parallel, which speaks against a
  // ヌ.
  return slant - t.Direction(t.Max(9, 11, 70), t.Min(0, 2, 70)) < 25 ? 200 : 0;
}

int PenalizeRe(const Character& c) {
  const Stroke s = c[0];
  const Corner at = FindCorner(s);
  if (IsSharp(s, at)) return 133;
  // The end must lie above the middle between top and corner: for 0 and 100, an end at 40 rises
  // (100 > 80), one at 60 doesn't (100 < 120).
  const bool rises = s.y(at.top) + s.y(at.corner) > 2 * s.y(at.end);
  return rises && s.LeftBulge(at.corner, at.end).height >= 6 ? 133 : 0;
}

int PenalizeWo(const Character& c) {
  const Stroke s = c[0];
  const Stroke bar = c[1];
  const tagKAVPOINTB& left = bar[Left(bar, 0, 2)];
  const tagKAVPOINTB& right = bar[Right(bar, 9, 11)];
  const int end = Bottom(s, 9, 11);
  for (int i = s.Max(2, 7, 135); i < end; ++i) {
    if (!kavIsCrossing(s[i], s[i + 1], left, right)) continue;
    tagKAVPOINTB at;
    if (!kavGetIntersectPt(s[i], s[i + 1], left, right, at)) return 0;
    // The crossing has to be near the right end: distances of 30 to the right and 60 to the left
    // pass, 40 and 50 cost 200. A stroke that never crosses the bar isn't charged.
    return newGetPointDistB(right, at) > newGetPointDistB(left, at) / 2 ? 200 : 0;
  }
  return 0;
}

// --- The table --------------------------------------------------------------------------------------------------

struct PenaltyRow {
  char16_t code;
  uint32_t options;  // one of these, or of the modes, switches the row on; without any it always counts
  uint32_t modes;
  int strokes;
  int (*get_penalty)(const Character&);
  uint16_t info = 0;  // a bit that the template must have
};

// Some rows turn one measure round for the look-alike: MIXPAIR_RoBowlPenalty can charge a ろ or a
// 3, and MIXPAIR_ShiCornerPenalty a し or an L, but not both for the same ink. A change to either
// function thus shifts two characters. A function that reads a second stroke needs a row with a
// fixed stroke count.
constexpr PenaltyRow kRows[] = {
    {'+', kMixedDigits, 0, 2, PenalizePlus},
    {'1', kMixedSymbols, 0, 1, Penalize1},
    {'3', kLetters, 0, 1, [](const Character& c) { return MIXPAIR_ThreeWaistPenalty(c[0]); }},
    {'3', kMixedHiragana, 0, 1, [](const Character& c) { return MIXPAIR_RoBowlPenalty(c[0]) == 0 ? 200 : 0; }},
    {'5', kLetters | kMixedDigits | kMixedKatakana, kSyllableModes | kJasoModes, 2,
     [](const Character& c) { return c[0].LeftBulge(2, 11).height > 4 ? 0 : 400; }},
    {'B', kMixedDigits, 0, 2, [](const Character& c) { return MIXPAIR_ThreeWaistPenalty(c[1]); }},
    {'C', kMixedSymbols, 0, 1, PenalizeC},
    {'G', kMixedDigits, 0, 1, Always<200>, 0x4},
    {'H', kMixedDigits, kSyllableModes, 2, PenalizeH},
    {'H', 0, 0, 3, PenalizeBentH},
    {'J', kMixedDigits, 0, 1, PenalizeJ},
    {'L', kMixedHiragana, 0, kAnyStrokes,
     [](const Character& c) { return MIXPAIR_ShiCornerPenalty(c[0]) == 0 ? 133 : 0; }},
    {'L', kMixedKatakana, 0, kAnyStrokes, PenalizeRoundL},
    {'T', kMixedDigits, 0, 2, PenalizeCurl},
    {'Y', kMixedDigits, 0, 2, PenalizeY},
    {'Z', kMixedDigits, 0, 1, PenalizeZ},
    {'a', kMixedDigits, 0, 1, Penalize_a},
    {'b', kMixedDigits, 0, 1, Always<200>, 0x1},
    {'c', kMixedSymbols, 0, 1, PenalizeC},
    {'g', kMixedDigits, 0, 1, Penalize_g},
    {'l', kMixedDigits, 0, 1, Penalize_l},
    {'s', kMixedDigits, 0, 1, Penalize_s},
    {'t', 0, 0, 2, Penalize_t},
    {'x', kLetters | kMixedDigits | kMixedSymbols, 0, 2, Penalize_x},
    {'y', kMixedDigits, 0, 2, Penalize_y},
    {'z', kMixedDigits, 0, 1, PenalizeZ},
    {u'く', 0, 0, kAnyStrokes, PenalizeKu},
    {u'さ', kLetters, 0, 2, PenalizeSa},
    {u'し', kLetters, 0, kAnyStrokes, [](const Character& c) { return MIXPAIR_ShiCornerPenalty(c[0]); }},
    {u'へ', 0, 0, 1, PenalizeHe},
    {u'ろ', kMixedDigits, 0, kAnyStrokes, [](const Character& c) { return MIXPAIR_RoBowlPenalty(c[0]); }},
    {u'エ', kLetters, 0, 3, PenalizeWideE},
    {u'エ', kMixedDigits, 0, 1, Always<200>},
    {u'コ', kLetters, 0, 1, PenalizeKo},
    {u'セ', kLetters, 0, 2, PenalizeSe},
    {u'チ', kMixedDigits, 0, 2, PenalizeChi},
    {u'ト', kMixedDigits, 0, 2, PenalizeBentTo},
    {u'ト', kLetters, 0, 1, PenalizeTo},
    {u'ナ', kLetters, 0, 2, PenalizeNa},
    {u'ヌ', kMixedDigits, 0, 2, PenalizeNu},
    {u'フ', kMixedDigits, 0, kAnyStrokes, PenalizeNarrow},
    {u'ヘ', 0, 0, 1, PenalizeHe},
    {u'ュ', kMixedDigits, 0, 1, Always<200>},
    {u'ユ', kMixedDigits, 0, 1, Always<200>},
    {u'レ', kLetters, 0, kAnyStrokes, PenalizeRe},
    {u'ヮ', kMixedDigits, 0, 2, PenalizeNarrow},
    {u'ワ', kMixedDigits, 0, 2, PenalizeNarrow},
    {u'ヱ', kMixedDigits, 0, 1, Always<200>},
    {u'ヲ', kMixedDigits, 0, 2, PenalizeWo},
};

bool IsOn(const PenaltyRow& row, const Character& c) {
  return (row.options == 0 && row.modes == 0) || (c.rc.nRecogOption & row.options) != 0 || c.HasMode(row.modes);
}

}  // namespace

void MIXPAIR_AddShapePenalty(const Character& c, tagKAVRESULT& result) {
  const tagCANDINFO& top = result.udCandList[0];
  if (result.nCand == 0 || top.unCode == kNoCode || (top.unModelInfo & kShapeCheckBit) == 0) return;
  for (const PenaltyRow& row : kRows) {
    if (row.code != top.unCode || (row.strokes != kAnyStrokes && row.strokes != c.strokes()) || !IsOn(row, c)) continue;
    if (row.info != 0 && (row.info & top.unModelInfo) == 0) continue;
    // A row that returns 0 leaves the decision to later rows of the same code, such as the second
    // one for 3. The first real penalty ends the walk, so those of two rows don't add up.
    if (const int penalty = row.get_penalty(c); penalty != 0) return kavAddResScore(result, penalty);
  }
}

}  // namespace umber
