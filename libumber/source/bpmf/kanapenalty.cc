/*
 * Adds up how far a kana's strokes are from the shape its code calls for. GetKanaShapePenalty
 * searches a table by code and stroke count and lets the row's function measure the strokes; a
 * code without a row costs nothing. The functions look at bulges, straightness, directions and
 * boxes, and the templates among them serve several rows that differ just in their limits. No
 * state is kept between calls.
 */
#include "bpmf/kanacodes.h"
#include "bpmf/kanapairs.h"
#include "bpmf/kanarules.h"

namespace umber {
namespace {

// Many faults cost this much for each stroke, so the same fault costs 1600 in a kana of two
// strokes and 2400 in one of three.
constexpr int kBase = 800;
int PerStroke(const Kana& k) { return k.strokes() * kBase; }

// Some kana end in a bow, which here is the deepest stroke's.
template <int kLimit>
int NeedsBow(const Kana& k) {
  return k.Deep().IsStraight(kLimit) ? PerStroke(k) : 0;
}
// Looks at the first stroke alone, and the price is fixed by the row instead of growing with the
// strokes.
template <int kLimit, int kPenalty>
int NeedsBend(const Kana& k) {
  return k[0].IsStraight(kLimit) ? kPenalty : 0;
}
// The right part of ね, れ and わ.
int NeedsRightBow(const Kana& k) { return k[k.Rightmost()].IsStraight(20) ? 2 * PerStroke(k) : 0; }
// Bars and stems.
template <int kStroke, int kLimit>
int NeedsLine(const Kana& k) {
  return k[kStroke].IsStraight(kLimit) ? 0 : PerStroke(k);
}
template <int kLimit>
int NeedsRightLine(const Kana& k) {
  return k[k.Rightmost()].IsStraight(kLimit) ? 0 : PerStroke(k);
}
int NeedsTwoLines(const Kana& k) {
  const int limit = k.strokes() == 3 ? 18 : 20;  // も, た
  return k[0].IsStraight(limit) && k[1].IsStraight(limit) ? 0 : PerStroke(k);
}

// The penalty of a height: that of the first step whose limit it is below.
struct Step {
  // Steps must be listed with rising limits, as the first one that fits ends the search.
  int limit, penalty;
};
int Find(std::span<const Step> steps, int height) {
  for (const auto& [limit, penalty] : steps) {
    if (height < limit) return penalty;
  }
  // A height at or over the last limit is free. With the steps of PenalizeShi, 3 costs 1600, 9
  // costs 800, 13 costs 400 and 14 nothing.
  return 0;
}

// The strokes are told apart by place, not by the order of writing; 1 - right is the other one
// because the row asks for two strokes.
int PenalizeI(const Kana& k) {
  const int right = k.Rightmost();
  const KanaStroke s = k[right];
  const bool fits = s.Right(0, 11).height < 21 && s.IsSteadyInX(10) && k[1 - right].Left(0, 11).height < 12;
  return fits ? 0 : PerStroke(k);
}

int PenalizeU(const Kana& k) { return k.Deep().Left(0, 11).height > 9 ? 0 : PerStroke(k); }

// The tests go from the third stroke to the second, and the first that fails sets the price. A
// straight second stroke still costs 800 when its direction is within 19 of 270.
int PenalizeKe(const Kana& k) {
  if (k[2].Right(0, 11).height > 15) return PerStroke(k);
  if (!k[1].IsStraight(20)) return 1600;
  const int angle = k[1].PreciseDirection(0, 11);
  return angle >= 251 && angle <= 289 ? 800 : 0;
}

int PenalizeShi(const Kana& k) {
  constexpr Step kSteps[] = {{4, 1600}, {10, 800}, {14, 400}};
  const Bulge right = k[0].Right(0, 11);
  // Without a bulge there is no height to look up, so that case has its own price.
  return right ? Find(kSteps, right.height) : 800;
}

int PenalizeTsu(const Kana& k) {
  constexpr Step kSteps[] = {{6, 800}, {10, 400}, {20, 200}, {26, 100}};
  // Measured from point 1, so that the very start of the stroke doesn't count.
  return Find(kSteps, k[0].Left(1, 11).height);
}

int PenalizeNa(const Kana& k) {
  const KanaStroke bar = k[0];
  const KanaStroke stem = k[1];
  if (stem.Left(0, 11).height > 20) return 1600;
  if (k[3].Left(0, 11).height > 20) return 800;
  // The stem's upper end and its lower end must lie on opposite sides of the line through the
  // bar's ends. An end right on the line, where the product is 0, passes.
  const bool crosses =
      Cross(bar[0], stem[stem.Highest(0, 2)], bar[11]) >= 0 && Cross(bar[0], stem[stem.Lowest(8, 11)], bar[11]) <= 0;
  return crosses ? 0 : 800;
}

// The second stroke must swing left and then right. The left bulge is measured again up to the
// right one, so that both belong to the same swing. Heights of 16 and 20 pass, 15 and 20 don't, as
// their sum must be over 35.
int PenalizeNi(const Kana& k) {
  const KanaStroke s = k[1];
  const Bulge right = s.Right(s.Left(0, 8).index, 11);
  const int left = s.Left(0, right.index).height;
  return left > 5 && right.height > 5 && left + right.height > 35 ? 0 : PerStroke(k);
}

int PenalizeHo(const Kana& k) { return k.KANAPAIR_GetBulgeTurn(k.strokes() - 1) == Kana::kOnward ? 1600 : 0; }

int PenalizeHa(const Kana& k) {
  // A penalty from PenalizeHo is final. The rest needs k[2], and the row takes any number of
  // strokes, so the count is tested here.
  if (const int penalty = PenalizeHo(k); penalty != 0 || k.strokes() != 3) return penalty;
  const KanaStroke bar = k[1];
  const KanaStroke s = k[2];
  const int b = s.Max(0, 2, 30);
  const int c = s.Min(b + 1, s.Right(b, 11).index, 30);
  return c != kNone && Cross(s[c], bar[bar.Min(0, 11, 90)], s[b]) <= 0 ? 800 : 0;
}

int PenalizeFu(const Kana& k) { return k[1].Left(0, 11).height > 15 ? 800 : 0; }

int PenalizeWideFu(const Kana& k) {
  const int height = k.box().nHeight;
  const int left = k[1].box().nMaxX;
  const int middle = k[2].box().nMaxX;
  // A gap of more than three quarters of the height tears the kana apart: over 75 for a height of
  // 100. Strokes that overlap give a negative gap, which passes.
  const bool torn = 4 * (k[3].box().nMinX - left) > 3 * height || 4 * (k[1].box().nMinX - middle) > 3 * height;
  return torn ? 3200 : 0;
}

int PenalizeRi(const Kana& k) {
  if (k[0].Left(0, 11).height > 25) return 800;
  return k[1].Right(0, 11).height > 20 ? 1600 : 0;
}

int PenalizeWo(const Kana& k) { return k[2].Left(0, 11).height >= 16 ? PerStroke(k) : 0; }

int PenalizeOdori(const Kana& k) {
  constexpr Step kSteps[] = {{6, 800}, {10, 400}, {15, 266}, {20, 200}};
  const KanaStroke s = k[0];
  const auto [i, height] = s.Left(1, 11);
  // Must come before the direction below, which uses i as a point.
  if (i == kNone) return 800;
  if (const int penalty = Find(kSteps, height); penalty != 0) return penalty;
  // Reached with a height of 20 or more, since lower ones have been priced by the steps.
  if (s.PreciseDirection(1, i) < 275) return 800;
  return std::abs(s.Turn(i)) <= 19 ? 200 : 0;
}

int PenalizeKatakanaShi(const Kana& k) {
  const StrokeBox& first = k[0].box();
  // The first stroke must end within the upper two thirds of the box: from 0 to 90, no lower than
  // 60. The gap from it to the third stroke may be a third of the height.
  const bool fits =
      3 * first.nMaxY <= k.box().nMinY + 2 * k.box().nMaxY && 3 * (k[2].box().nMinX - first.nMaxX) <= k.box().nHeight;
  return fits ? 0 : 2400;
}

int PenalizeTa(const Kana& k) { return k[2].box().nMinX > k[1].box().nMaxX ? 2400 : 0; }

int PenalizeKatakanaTsu(const Kana& k) {
  const int rightmost = k.Rightmost();
  for (int i = 0; i < k.strokes(); ++i) {
    if (i == rightmost) {
      const Bulge right = k[i].Right(0, 11);
      // A rightmost stroke that doesn't bulge to the right skips the test for straightness below;
      // one with a bulge up to 20 still has to pass it.
      if (!right) continue;
      if (right.height > 20) return PerStroke(k);
    }
    if (!k[i].IsStraight(20)) return PerStroke(k);
  }
  return 0;
}

// With a level line on the right it's ノ and ー.
int PenalizeKatakanaHa(const Kana& k) {
  // A box 30 high and 70 wide counts as level, since 60 is less than 70.
  const StrokeBox& right = k[k.Rightmost()].box();
  return 2 * right.nHeight < right.nWidth ? 2 * PerStroke(k) : NeedsRightLine<25>(k);
}

int PenalizeNe(const Kana& k) { return k[0].IsStraight(20) || k[1].IsStraight(20) ? 800 : 0; }

int PenalizeMu(const Kana& k) {
  // When both begin equally far left, the first stroke is taken.
  const int left = k[1].box().nMinX < k[0].box().nMinX ? 1 : 0;
  return k[left].Right(0, 11).height > 19 ? 0 : PerStroke(k);
}

int PenalizeRe(const Kana& k) { return k[0].Right(0, 11).height < 18 ? 800 : 0; }

// The stroke counts also protect the functions: one that reads k[3] has a row for four strokes. A
// function put in a row with kAnyStrokes must manage with a single stroke.
constexpr struct {
  char16_t code;
  int strokes;
  int (*get_penalty)(const Kana&);
} kRows[] = {
    {u'い', 1, NeedsBend<20, 800>},
    {u'い', 2, PenalizeI},
    {u'う', 2, PenalizeU},
    {u'か', kAnyStrokes, NeedsRightLine<19>},
    {u'け', 3, PenalizeKe},
    {u'さ', 2, NeedsBow<20>},
    {u'し', kAnyStrokes, PenalizeShi},
    {u'そ', kAnyStrokes, NeedsBow<15>},
    {u'た', 4, NeedsTwoLines},
    {u'ち', kAnyStrokes, NeedsBow<19>},
    {u'つ', kAnyStrokes, PenalizeTsu},
    {u'て', kAnyStrokes, NeedsBend<32, 800>},
    {u'と', 2, NeedsLine<0, 20>},
    {u'な', 4, PenalizeNa},
    {u'に', 2, PenalizeNi},
    {u'ね', 2, NeedsRightBow},
    {u'は', kAnyStrokes, PenalizeHa},
    {u'ひ', kAnyStrokes, NeedsBend<32, 1600>},
    {u'ふ', 2, PenalizeFu},
    {u'ふ', 4, PenalizeWideFu},
    {u'へ', kAnyStrokes, NeedsBend<16, 800>},
    {u'ほ', kAnyStrokes, PenalizeHo},
    {u'も', 3, NeedsTwoLines},
    {u'よ', kAnyStrokes, NeedsBow<15>},
    {u'ら', kAnyStrokes, NeedsBow<20>},
    {u'り', 2, PenalizeRi},
    {u'れ', 2, NeedsRightBow},
    {u'わ', 2, NeedsRightBow},
    {u'を', 1, NeedsBow<15>},
    {u'を', 2, NeedsBow<15>},
    {u'を', 3, PenalizeWo},
    {u'ゝ', kAnyStrokes, PenalizeOdori},
    {u'イ', 1, NeedsBend<20, 800>},
    {u'ケ', 3, NeedsLine<2, 20>},
    {u'シ', 3, PenalizeKatakanaShi},
    {u'タ', 3, PenalizeTa},
    {u'ツ', 3, PenalizeKatakanaTsu},
    {u'ト', 2, NeedsLine<1, 13>},
    {u'ネ', 2, PenalizeNe},
    {u'ハ', 2, PenalizeKatakanaHa},
    {u'ヘ', kAnyStrokes, NeedsBend<16, 800>},
    {u'ム', 2, PenalizeMu},
    {u'レ', kAnyStrokes, PenalizeRe},
};

}  // namespace

// The first row that fits answers, so a second one for the same code and count would have no
// effect. The result is never negative.
int GetKanaShapePenalty(const Kana& k, char16_t code) {
  for (const auto& row : kRows) {
    if (row.code != code || (row.strokes != kAnyStrokes && row.strokes != k.strokes())) continue;
    return k.Ask(row.get_penalty);
  }
  return 0;
}

}  // namespace umber
