/*
 * Decides whether the first katakana candidate should give way to a look-alike. A table links a
 * code, a stroke count and a bit of the template's info to a rule, and some rows add further
 * rules, each tied to a code. Rules shared with other candidates are declared in the header; those
 * here serve particular first candidates and often hand unclear cases to a shared one. They index
 * strokes directly, so the stroke count in the row is their precondition. kUndecided leaves the
 * candidate in place.
 */
#include "bpmf/kanarules.h"

namespace umber {
namespace {

// --- Tests for one first candidate -----------------------------------------------------------------------------------

char16_t TestA(const Kana& k) {
  // ヤ needs the second stroke to cross the first one and to start well before the crossing, or to
  // lean to the right on its way down. Strokes that don't meet settle it as ア at once.
  const KanaStroke s = k[0];
  const KanaStroke t = k[1];
  const int top = t.Highest(0, 3);
  const auto at = Meet(s, s.Leftmost(0, 3), s.Rightmost(6, 11), t, top, 5);
  if (!at) return u'ア';
  return Distance(t[top], *at) >= 7 || Direction(t[top], t[6]) >= 281 ? u'ヤ' : u'ア';
}

char16_t TestI(const Kana& k) {
  const KanaStroke s = k[0];
  const int a = s.Max(0, 2, 0);
  const int b = s.Min(a + 1, 5, 135);
  const int c = s.Max(b + 1, b + 4, 165);
  const int corner = s.Cross(a, c, b);
  const int length = s.Distance(a, b);
  // The stroke must come back by at least three tenths of the way from b to a. With a at 20 and b
  // at 70 that means c at 55 or less.
  const bool returns = 10 * s.y(c) <= 7 * s.y(b) + 3 * s.y(a);
  return returns && corner > 0 && 4 * corner >= length * length ? u'ク' : kUndecided;
}

// Counts votes for エ against the others. Points are found on the resampled stroke, but the bends
// are measured on the ink itself, reached through Source.
char16_t TestE(const Kana& k) {
  const KanaStroke s = k[0];
  const int l = s.Leftmost(0, 3);
  const int a = s.Max(l + 1, 7, 135);
  const int b = s.Min(a + 2, 9, 135);
  const tagKAVPOINT* ink = s.ink();
  const tagKAVPOINT& start = ink[s.Source(l)];
  const tagKAVPOINT& corner = ink[s.Source(a)];
  int i;
  int32_t right = 0;
  int e = 0;
  int other = 0;
  if (kavGetMaxCurvePoint(ink, s.Source(a), s.Source(b), 0, &i, &right)) {
    // The products are taken in 64 bits, as ink coordinates are multiplied with each other. A
    // length of 0, when start and corner coincide, gives no vote.
    const int64_t length = newGetPointDist(start, corner);
    const int64_t area =
        int64_t{ink[i].x - corner.x} * (start.y - corner.y) - int64_t{ink[i].y - corner.y} * (start.x - corner.x);
    e = length > 0 && (area < 1 || 4 * area < length * length);
  } else {
    other = 1;
  }
  int32_t left = 0;
  if (!kavGetMaxCurvePoint(ink, s.Source(a), s.Source(b), 1, &i, &left)) ++other;
  // Bends to both sides that are large for the distance weigh twice as much as another sign. With
  // 8 and 6 over a distance of 60, 70 is more than 60 and the votes count.
  if (right > 5 && 5 * (right + left) > newGetPointDist(corner, ink[s.Source(b)])) e += 2;
  const int base = s.Left(b, s.Rightmost(b, 11)).height;
  // A base from 5 to 15 votes for neither.
  e += base < 5;
  other += base >= 16;
  // A tie goes to エ; otherwise the shared rule chooses among the remaining look-alikes.
  return e >= other ? u'エ' : pair_30de_from_30b9(k);
}

char16_t TestKa(const Kana& k) {
  const KanaStroke s = k[0];
  // ロ needs a corner before the end of the stroke, and after it a point that is both low and on
  // the far side of the second stroke's line.
  const int a = s.Max(5, 11, 45);
  const int l = s.Leftmost(a, 11);
  return a != 11 && s.y(l) > 69 && Cross(k[1][0], s[l], k[1][11]) < 0 ? u'ロ' : u'カ';
}

// The bulge of the deepest stroke settles the clear cases, up to 3 and from 21. Between them it
// matters on which side of the line from a to e the other stroke's ends lie.
char16_t TestKu(const Kana& k) {
  const KanaStroke s = k.Deep();
  const KanaStroke other = k.Other();
  const int a = s.Min(0, 3, 45);
  const int height = s.Left(a, s.Lowest(7, 11)).height;
  if (height <= 3) return u'イ';
  if (height >= 21) return u'ク';
  const int e = s.Max(a + 2, 6, 120);
  const int above = Cross(s[e], s[a], other[other.Highest(0, 3)]);
  const int below = Cross(other[other.Lowest(7, 11)], s[a], s[e]);
  // With 30 above, 50 below still gives イ, since 60 is at least 50; 70 below gives ク.
  return above > 0 && (below < 1 || 2 * above >= below) ? u'イ' : u'ク';
}

char16_t TestKo(const Kana& k) {
  // The strokes are ordered by the tops of their boxes, whatever the order of writing; equal tops
  // make the first one the lower.
  const int lower = k[1].box().nMinY > k[0].box().nMinY ? 1 : 0;
  const KanaStroke s = k[lower];
  const KanaStroke other = k[1 - lower];
  const int angle = s.PreciseDirection(s.Rightmost(6, 11), s.Leftmost(0, 5));
  if (angle <= 158) return u'マ';
  if (angle >= 180) return u'コ';
  const int l = other.Leftmost(0, 3);
  const int back = other.PreciseDirection(other.Max(l + 1, 8, 120), l);
  // For angles from 159 to 179 the upper stroke has to differ enough from the lower one. At 165, a
  // back of 186 gives マ and one of 185 gives コ.
  return back > 89 && back - angle >= 21 ? u'マ' : u'コ';
}

char16_t TestToSe(const Kana& k) {
  const KanaStroke s = k[0];
  const auto [i, height] = s.Right(s.Highest(0, 3), s.Rightmost(8, 11));
  // The bulge must be both high enough and low enough on the character; just then is it worth
  // asking about セ and ヒ.
  return height >= 14 && s.y(i) >= 51 ? pair_30bb_from_30d2(k) : u'ト';
}

char16_t TestToNa(const Kana& k) {
  const KanaStroke stem = k.Deep();
  const KanaStroke s = k.Other();
  const int l = s.Leftmost(0, 4);
  const int r = s.Rightmost(7, 11);
  const auto at = Meet(s, l, r, stem, stem.Highest(0, 3), 11);
  // The part of the bar left of the stem must be at least half as long as the right part: 30
  // against 60 passes, 29 doesn't. Without a crossing it stays ト.
  return at && 2 * Distance(s[l], *at) >= Distance(s[r], *at) ? pair_30ca_from_30e1(k) : u'ト';
}

char16_t TestNaYa(const Kana& k) {
  const auto [i, height] = k[0].Left(0, 11);
  // A bulge over 14 is enough by itself, while one from 7 to 14 must lie in the later part of the
  // stroke: a height of 10 gives ナ at point 5 and ヤ at point 7.
  return height >= 7 && (height > 14 || i >= 7) ? u'ヤ' : u'ナ';
}

char16_t TestNaO(const Kana& k) {
  const KanaStroke s = k.Deep();
  return s.Right(s.Max(4, 8, 45), 11).height >= 21 ? u'オ' : kUndecided;
}

// Whether the right one of two strokes begins over the left one.
bool IsHe(const Kana& k) {
  const StrokeBox& right = k[k.Rightmost()].box();
  const StrokeBox& other = k[1 - k.Rightmost()].box();
  // In the test's ヘ, drawn from x 150 to 350 beside a stroke that ends at 150, the gap is 0 and
  // the tops are level, so both conditions hold. In its ハ the gap is 95 and the width 110, and 380
  // isn't below 110.
  return 4 * (right.nMinX - other.nMaxX) < right.nWidth && right.nWidth > 3 * std::abs(right.nMinY - other.nMinY);
}
char16_t HeOrHa(const Kana& k) { return IsHe(k) ? u'ヘ' : u'ハ'; }

char16_t TestHi(const Kana& k) {
  const KanaStroke s = k[0];
  const int l = s.Leftmost(6, 11);
  const auto at = Meet(s, 0, l, k[1], 0, 11);
  // Where the strokes cross far from the leftmost late point, the first stroke runs on well past
  // the second, as in メ.
  return at && Distance(s[l], *at) >= 21 ? u'メ' : kUndecided;
}

char16_t TestFu(const Kana& k) {
  const KanaStroke s = k[0];
  // A bulge before the turn rules out leaving it undecided: when the shared rule has no answer, ク
  // is taken.
  return s.Right(0, s.Max(2, 8, 150)).height >= 14 ? Or(pair_30bd_from_30af(k), u'ク') : kUndecided;
}

char16_t TestMa(const Kana& k) {
  const KanaStroke s = k[0];
  const KanaStroke t = k[1];
  const int a = s.Min(0, 3, 90);
  const int b = s.Max(a + 1, 8, 135);
  const int c = t.Max(0, 3, 25);
  for (int i = a; i < b; ++i) {
    // Looks for a crossing segment by segment. As c is at most 3, m + 1 reaches no further than
    // point 8 of the second stroke.
    for (int m = c; m <= c + 4; ++m) {
      if (kavIsCrossing(s[i], s[i + 1], t[m], t[m + 1])) return pair_30bb_from_30e4(k);
    }
  }
  return u'マ';
}

char16_t TestMi(const Kana& k) {
  const int angle = Direction(k[1][0], k[1][11]);
  // Accepts a middle stroke within 29 of direction 270.
  return angle >= 241 && angle <= 299 ? u'エ' : kUndecided;
}

char16_t TestYaHi(const Kana& k) {
  return k.Deep().Right(0, 11).height > 9 && k.Other().Left(2, 11).height <= 9 ? u'ヒ' : kUndecided;
}

// Whether the lower bar of a ユ or ヱ written in one stroke swings.
bool HasStraightBar(const Kana& k) { return k[0].Left(k[0].Min(4, 9, 135), 11).height < 16; }

char16_t TestYuRe(const Kana& k) {
  const KanaStroke s = k[0];
  return s.Left(s.Min(0, 2, 45), s.Min(3, 9, 135)).height < 15 ? u'レ' : u'ユ';
}

// A large bulge gives ユ outright. From 13 to 20 the start of the second stroke must also lie
// clearly off the first one's ending, on the proper side; failing that, the rule for ニ and ン is
// asked, with ニ when it is undecided.
char16_t TestYuNi(const Kana& k) {
  const KanaStroke s = k[0];
  const auto [i, height] = s.Left(s.Leftmost(0, 3), 11);
  if (height > 20) return u'ユ';
  if (height > 12) {
    const tagKAVPOINTB& next = k[1][0];
    if (std::abs(newGetThreePtAngleB(s[i], s[11], next)) > 20 && Cross(s[i], s[11], next) > 0) return u'ユ';
  }
  return Or(pair_30cb_from_30f3(k), u'ニ');
}

char16_t TestYuMa(const Kana& k) {
  const KanaStroke s = k[k.Topmost()];
  const KanaStroke other = k[1 - k.Topmost()];
  const int l = s.Leftmost(0, 3);
  const int r = other.Rightmost(7, 11);
  const int e = s.Max(5, 11, 135);
  // Both angles are taken towards the same point l, so their difference is the opening between the
  // upper stroke's bar and the far end of the lower stroke.
  const int upper = s.PreciseDirection(e, l);
  const int lower = other.PreciseDirection(r, l);
  if (e == 11 || upper == 0 || lower > 173 || upper - lower <= 14) return u'ユ';
  if (upper - lower > 20) return u'マ';
  const int left = Cross(s[e], s[11], other[other.Leftmost(0, 3)]);
  const int right = Cross(s[e], s[11], other[r]);
  // Openings from 15 to 20 come here. With left at 20, a right of -50 still gives ユ, as 100 equals
  // 100, while -60 gives マ.
  return left > 0 && (right >= 0 || 5 * left >= -2 * right) ? u'ユ' : u'マ';
}

// The strokes are compared from their upper to their lower ends, whichever way they were written.
// ハ needs them to spread downwards.
char16_t TestRi(const Kana& k) {
  const KanaStroke s = k[0];
  const KanaStroke t = k[1];
  const int s_top = s.Highest(0, 3);
  const int s_bottom = s.Lowest(7, 11);
  const int t_top = t.Highest(0, 3);
  const int t_bottom = t.Lowest(7, 11);
  const int first = Direction(s[s_top], s[s_bottom]);
  const int second = Direction(t[t_top], t[t_bottom]);
  const int opening = second - first;
  if (first < 181 || first > 279 || second < 261 || opening < 6) return u'リ';
  // When they lean to opposite sides, the spread must be over 14: 255 and 280 give ハ, 265 and 275
  // give リ.
  if (second >= 271 && first < 270) return opening > 14 ? u'ハ' : u'リ';
  // Otherwise a spread over 10 is enough, but the first stroke must then be at least a third as
  // high as the second.
  const bool as_long = 3 * (s.y(s_bottom) - s.y(s_top)) >= t.y(t_bottom) - t.y(t_top);
  return opening > 10 && as_long ? u'ハ' : u'リ';
}

char16_t TestRe(const Kana& k) {
  // The max keeps a missing bulge, whose index is no point, from being used as a start; the
  // measure then begins at point 0.
  return k[0].Left(std::max(k[0].Right(0, 11).index, 0), 11).height >= 16 ? u'ト' : kUndecided;
}

char16_t TestWi(const Kana& k) {
  const KanaStroke s = k[1];
  const int r = s.Rightmost(6, 11);
  const auto [i, height] = s.Right(0, r);
  if (height < 5) return u'キ';
  // A bulge that is high enough may still be slight for the length it spans, and キ is kept for
  // that too.
  return s.Share(s.Cross(r, i, 0), s.Distance(i, r)) <= 4 ? u'キ' : kUndecided;
}

char16_t TestOdori(const Kana& k) {
  const KanaStroke s = k[0];
  return s.Right(s.Highest(0, 4), s.Rightmost(8, 11)).height >= 29 ? u'レ' : u'ヽ';
}

// --- The table -------------------------------------------------------------------------------------------------------

constexpr KanaRow kRows[] = {
    {u'ア', 1, 1, pair_30a2_from_30d5},
    {u'ア', 1, 8, pair_30a2_from_30de, {{u'マ', pair_30de_from_30b9}}},
    {u'ア', 2, 2, pair_30a2_from_30de_2},
    {u'ア', 2, 4, TestA},
    {u'イ', 1, 1, TestI},
    {u'ウ', 2, 1, pair_30a6_from_30e9},
    {u'エ', 1, 4, TestE},
    {u'エ', 2, 1, pair_30a8_from_30f1},
    {u'エ', 2, 2, pair_30e6_from_30f1, {{u'ヱ', pair_30a8_from_30f1_2}}},
    {u'エ', 3, 1, pair_30a8_from_30f1},
    {u'カ', 2, 1, TestKa},
    {u'カ', 2, 2, pair_30ab_from_30e4},
    {u'キ', 3, 1,
     [](const Kana& k) {
       // Neither rule compares キ with ヲ, so チ stands between them: the second prefers チ to キ, the
       // first doesn't prefer チ to ヲ, and together they point to ヲ.
       return pair_30c1_from_30f2(k) != u'チ' && pair_30c1_from_30ad(k) == u'チ' ? u'ヲ' : kUndecided;
     }},
    {u'ク', 1, 1, pair_30b1_from_30af_2},
    {u'ク', 1, 2, pair_30bd_from_30af, {{u'ソ', pair_30ea_from_30bd_2}}},
    {u'ク', 2, 4, [](const Kana& k) { return pair_30c4_from_30ef(k) == u'ツ' ? u'ツ' : u'ク'; }},
    {u'ク', 2, 1, pair_30ef_from_30af},
    {u'ク', 2, 2, pair_30b1_from_30af},
    {u'ク', 2, 8, TestKu},
    {u'ケ', 1, 1, pair_30b1_from_30af_2},
    {u'ケ', 2, 1, pair_30b1_from_30af},
    {u'ケ', 2, 2, pair_30b1_from_30c1},
    {u'コ', 2, 1, TestKo},
    {u'コ', 2, 2, pair_30b3_from_30e6, {{u'ユ', pair_30e6_from_30f1}, {u'ヱ', pair_30a8_from_30f1_2}}},
    {u'ス', 1, 2, pair_30de_from_30b9},
    {u'ス', 2, 1, pair_30de_from_30b9_2},
    {u'セ', 2, 1, pair_30bb_from_30e4},
    {u'セ', 2, 2, pair_30bb_from_30d2},
    {u'ソ', 1, 1, pair_30bd_from_30af},
    {u'ソ', 1, 2, pair_30ea_from_30bd_2},
    {u'ソ', 2, 1, pair_30ea_from_30bd},
    {u'チ', 2, 2, pair_30b1_from_30c1},
    {u'チ', 3, 1, pair_30c1_from_30ad},
    {u'チ', 3, 4, pair_30c6_from_30c1},
    {u'チ', 3, 8, pair_30c1_from_30f2},
    {u'チ', 3, 16, pair_30c1_from_30e2},
    {u'ツ', 2, 1, pair_30c4_from_30ef, {{u'ワ', pair_30ef_from_30af}}},
    {u'テ', 2, 1, pair_30c6_from_30e9},
    {u'テ', 3, 2, pair_30c6_from_30c1, {{u'チ', pair_30c1_from_30e2}}},
    {u'ト', 2, 1, TestToSe},
    {u'ト', 2, 2, [](const Kana& k) { return k.Other().Left(0, 11).height >= 11 ? u'ヤ' : u'ト'; }},
    {u'ト', 2, 4, TestToNa},
    {u'ト', 2, 8, [](const Kana& k) { return k[0].Left(0, 11).height >= 21 ? u'ス' : u'ト'; }},
    {u'ナ', 2, 1, TestNaYa},
    {u'ナ', 2, 2, pair_30ca_from_30e1},
    {u'ナ', 2, 4, TestNaO},
    {u'ニ', 2, 1, pair_30cb_from_30f3},
    {u'ヌ', 1, 2, pair_30de_from_30b9},
    {u'ヌ', 2, 1, pair_30de_from_30b9_2},
    {u'ハ', 2, 1, pair_30cf_from_30eb},
    {u'ハ', 2, 2, HeOrHa},
    {u'ヒ', 2, 1, pair_30bb_from_30d2},
    {u'ヒ', 2, 2, TestHi},
    {u'フ', 1, 1, pair_30a2_from_30d5, {{u'ア', pair_30a2_from_30de}}},
    {u'フ', 1, 2, TestFu},
    {u'ヘ', 1, 2, pair_30d8_from_30fd},
    {u'ヘ', 2, 1, HeOrHa},
    {u'マ', 1, 4, pair_30a2_from_30de},
    {u'マ', 1, 8, pair_30de_from_30b9},
    {u'マ', 2, 1, pair_30de_from_30b9_2},
    {u'マ', 2, 2, pair_30a2_from_30de_2},
    {u'マ', 2, 4, TestMa},
    {u'ミ', 3, 1, TestMi},
    {u'メ', 2, 1, pair_30ca_from_30e1},
    {u'モ', 3, 1, pair_30c1_from_30e2, {{u'チ', pair_30c1_from_30ad}, {u'チ', pair_30c6_from_30c1}}},
    {u'ヤ', 2, 1, pair_30bb_from_30e4, {{u'セ', pair_30bb_from_30d2}}},
    {u'ヤ', 2, 2, TestNaYa},
    {u'ヤ', 2, 4, pair_30ab_from_30e4},
    {u'ヤ', 2, 8, TestYaHi},
    {u'ユ', 1, 4, [](const Kana& k) { return HasStraightBar(k) ? u'ユ' : pair_30de_from_30b9(k); }},
    {u'ユ', 1, 16, TestYuRe},
    {u'ユ', 2, 1, TestYuNi},
    {u'ユ', 2, 4, pair_30b3_from_30e6},
    {u'ユ', 2, 2, pair_30e6_from_30f1, {{u'ヱ', pair_30a8_from_30f1_2}}},
    {u'ユ', 2, 8, TestYuMa},
    {u'ラ', 2, 1, pair_30c6_from_30e9},
    {u'ラ', 2, 2, pair_30a6_from_30e9},
    {u'リ', 1, 1, [](const Kana& k) { return pair_30b1_from_30af_2(k) == u'ケ' ? u'ケ' : u'リ'; }},
    {u'リ', 1, 2, pair_30ea_from_30bd_2},
    {u'リ', 2, 1, pair_30ea_from_30bd},
    {u'リ', 2, 2, TestRi},
    {u'ル', 2, 1, pair_30cf_from_30eb, {{u'ハ', HeOrHa}}},
    {u'レ', 1, 1, TestRe},
    {u'ワ', 2, 1, pair_30ef_from_30af},
    {u'ワ', 2, 2, pair_30c4_from_30ef},
    {u'ヰ', 3, 1, TestWi},
    {u'ヱ', 1, 8, [](const Kana& k) { return HasStraightBar(k) ? u'ヱ' : pair_30de_from_30b9(k); }},
    {u'ヱ', 2, 1, pair_30e6_from_30f1},
    {u'ヱ', 2, 4, pair_30a8_from_30f1_2},
    {u'ヱ', 2, 2, pair_30a8_from_30f1},
    {u'ヱ', 3, 2, pair_30a8_from_30f1},
    {u'ヲ',
     3,
     1,
     [](const Kana& k) { return Or(pair_30c6_from_30c1(k), u'チ'); },
     {{u'チ', pair_30c1_from_30f2}, {u'チ', pair_30c1_from_30ad}}},
    {u'ン', 2, 2, [](const Kana& k) { return k[0].Left(0, 11).height >= 26 ? pair_30e6_from_30f1(k) : u'ン'; }},
    {u'ン', 2, 1, pair_30cb_from_30f3},
    {u'ヽ', kAnyStrokes, 1, pair_30d8_from_30fd},
    {u'ヽ', kAnyStrokes, 2, TestOdori},
};

}  // namespace

// The bits of info say which comparisons are worth making for a code. For ハ in two strokes, 1
// leads to the rule against ル and 2 to the one against ヘ; with 0 it keeps its place.
char16_t BasicKatakanaPairwise(const Kana& k, char16_t top, int info) { return RunKanaRules(kRows, k, top, info); }

}  // namespace umber
