/*
 * Checks the first kana candidate by measuring its strokes again. Two tables tie a candidate, a
 * stroke count and a number to a test, some with further tests for certain answers, and
 * RunKanaRules gets a table together with the kana, the candidate and its info. The tests here
 * serve single candidates; the ones for pairs are shared between rows. A test may answer a
 * character other than the two its row suggests, and some may stay undecided. Tests that read a
 * fixed stroke rely on the stroke count in their row.
 */
#include "bpmf/kanarules.h"

namespace umber {
namespace {

// --- Tests for one first candidate -----------------------------------------------------------------------------------

char16_t TestE(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int a = s.Min(0, 2, 70);
  // A step of 10 to the right gives よ, one of 11 gives え.
  return s.x(s.Max(a + 1, 4, 135)) - s.x(a) < 11 ? u'よ' : u'え';
}

char16_t TestSa(const Kana& k) {
  const KanaStroke s = k.Other();
  // The second search starts behind the first extreme, so the difference in x measures the way
  // back to the left: 20 gives さ, 21 gives も.
  const int a = s.Max(3, 7, 135);
  return s.x(a) - s.x(s.Min(a + 1, 9, 135)) < 21 ? u'さ' : u'も';
}

// Without a right bulge it is ゝ. One that is low (y from 41) and at least 11 deep gives し at once;
// otherwise a low left bulge deeper than 10 speaks for ゝ. So a right bulge of 10 and a left one of
// 11 at y 41 give ゝ.
char16_t TestShi(const Kana& k) {
  const KanaStroke s = k[0];
  const int t = s.Highest(0, 3);
  const Bulge right = s.Right(t, 11);
  if (!right) return u'ゝ';
  if (s.y(right.index) >= 41 && right.height >= 11) return u'し';
  const Bulge left = s.Left(t, 11);
  return left.height > 10 && s.y(left.index) >= 41 ? u'ゝ' : u'し';
}

char16_t TestShiTo(const Kana& k) {
  const KanaStroke s = k[0];
  const int start = s.Min(0, 2, 70);
  const auto [i, height] = s.Left(start, s.Min(5, 10, 135));
  // と has to swing to the right before its left bulge; the left one alone, however deep, leaves し.
  return height > 9 && s.Right(start, i).height >= 3 ? u'と' : u'し';
}

// Two measures vote, the corner of the deepest stroke and the arch of the widest other one. Corner
// 30 and arch 20 give one vote for せ and none for や, so せ; corner 30 and arch 26 give one each, so
// it stays undecided.
char16_t TestSeYa(const Kana& k) {
  const int deepest = k.Deepest();
  const KanaStroke s = k[deepest];
  const int corner = s.Right(s.Max(0, 4, 40), s.Min(9, 11, 40)).height;
  int se = corner >= 26;
  int ya = corner <= 9;
  // Starts with a stroke that isn't the deepest one, as the bar must be another stroke. This needs
  // two strokes at least; the rows that lead here ask for three.
  int widest = deepest == 0 ? 1 : 0;
  for (int i = widest + 1; i < k.strokes(); ++i) {
    if (i != deepest && k[i].box().nWidth > k[widest].box().nWidth) widest = i;
  }
  const KanaStroke bar = k[widest];
  const int arch = bar.Left(bar.Min(0, 4, 90), bar.Min(9, 11, 20)).height;
  se += arch <= 9;
  ya += arch > 25;
  if (se < ya) return u'や';
  return ya < se && arch <= 25 ? u'せ' : kUndecided;
}

// Looks at the stroke that reaches farthest left, the earlier one on a tie. A left bulge of 21 at
// y 29 gives た; a shallower or a lower one gives に.
char16_t TestTa(const Kana& k) {
  int leftmost = 0;
  for (int i = 1; i < k.strokes(); ++i) {
    if (k[i].box().nMinX < k[leftmost].box().nMinX) leftmost = i;
  }
  const KanaStroke s = k[leftmost];
  const auto [i, height] = s.Left(0, 11);
  return height >= 21 && s.y(i) <= 29 ? u'た' : u'に';
}

char16_t TestTsu(const Kana& k) {
  const KanaStroke s = k[0];
  const auto [i, height] = s.Right(s.Left(0, 11).index, 11);
  // The right bulge is sought behind the left one. A bulge of 6 at y 90 gives て, the same one at y
  // 91 gives つ.
  return height >= 6 && s.y(i) < 91 ? u'て' : u'つ';
}

char16_t TestTeSo(const Kana& k) {
  const KanaStroke s = k[0];
  const int e = s.Max(0, 5, 145);
  const int i = s.Right(e, 10).index;
  if (i == kNone) return u'て';
  // A left bulge behind the right one decides alone: unless it is at least 5 deep and not below y
  // 90, the answer is て, and the part before i isn't looked at.
  if (const Bulge end = s.Left(i, 11)) {
    // The pair rule has the first say, so る is a possible answer as well; そ is the fallback.
    return s.y(end.index) <= 90 && end.height >= 5 ? Or(pair_305d_from_308b(k), u'そ') : u'て';
  }
  const Bulge left = s.Left(e, i);
  const Bulge right = s.Right(e, i);
  // The right bulge must come before the left one. Depths of 5 and 6 make 11 and are enough, 5 and
  // 5 are not.
  const bool swings = left && right && left.index > right.index && left.height + right.height > 10;
  return swings ? Or(pair_305d_from_308b(k), u'そ') : u'て';
}

char16_t TestTeHe(const Kana& k) {
  const KanaStroke s = k[0];
  const int r = s.Rightmost(8, 11);
  const int i = s.Left(0, r).index;
  // へ needs a left bulge with little swing behind it: a right bulge of 13 up to the rightmost
  // point already gives て.
  return i == kNone || s.Right(i, r).height >= 13 ? u'て' : u'へ';
}

char16_t TestTeKu(const Kana& k) {
  const KanaStroke s = k[0];
  // A left bulge of 16 gives て. Below that the pair rule decides, which may also answer し, with く
  // as the fallback.
  return s.Left(0, s.Min(4, 7, 120)).height > 15 ? u'て' : Or(pair_304f_from_3057(k), u'く');
}

char16_t TestTo(const Kana& k) {
  const KanaStroke s = k.Deep();
  return s.Left(s.Min(0, 6, 80), s.Min(9, 11, 120)).height > 9 ? u'そ' : u'と';
}

char16_t TestNi(const Kana& k) {
  const KanaStroke s = k[2];
  const int e = s.Max(0, 5, 135);
  const int i = s.Right(e, 11).index;
  // The loop must exceed a twentieth of the character's size: for a size of 100, 6 gives は and 5
  // gives に.
  return i != kNone && 20 * s.Loop(e, 11, i) > k.box().nSize ? u'は' : u'に';
}

char16_t TestNe(const Kana& k) {
  const KanaStroke s = k[k.Rightmost()];
  const int i = s.Left(s.Min(0, 8, 135), 11).index;
  // With a left bulge and no right one behind it, the answer comes from the rule for ゆ and わ, so ね
  // can change into either.
  return i == kNone || s.Right(i, 11) ? u'ね' : pair_3086_from_308f(k);
}

// Three features vote: where the bar starts relative to the left stroke, where it ends relative to
// the tail, and whether the tail swings. The first two abstain in a middle range; the third one
// votes in any case.
char16_t TestHa(const Kana& k) {
  const KanaStroke left = k[0];
  const KanaStroke bar = k[1];
  const KanaStroke tail = k[2];
  const int t = left.Highest(0, 4);
  // The start may be as late as 4, and 4 + 8 would lie behind the last point, 11.
  const int end = std::min(t + 8, 11);
  const int bar_start = Cross(left[t], left[end], bar[bar.Leftmost(0, 4)]);
  int na = bar_start >= 0;
  // A cross product divided by the length of its base is the distance from that line. Multiplying
  // the limit by the length avoids the division: for a length of 40, the product must be below
  // -600 to mean more than 15 away.
  int ha = bar_start < -15 * left.Distance(t, end);
  const int top = tail.Highest(0, 3);
  // The top is 3 at most, so four points further is 7 at most and still within the stroke.
  const int bar_end = Cross(tail[top], tail[top + 4], bar[bar.Rightmost(5, 11)]);
  ha += bar_end < 1;
  na += bar_end > 15 * tail.Distance(top, top + 4);
  const int e = tail.Max(5, 8, 50);
  // な gets this vote if the tail bulges left and then right by 3 or more each; anything else
  // counts for は.
  const Bulge upper = tail.Left(top, e);
  (upper.height >= 3 && tail.Right(upper.index, e).height >= 3 ? na : ha) += 1;
  // A tie, such as one vote each with one abstention, gives は.
  return ha < na ? u'な' : u'は';
}

char16_t TestHo(const Kana& k) {
  const KanaStroke s = k[2];
  return s.x(s.Max(0, 5, 135)) - s.x(0) > 9 ? u'ほ' : u'は';
}

// The second stroke gives ほ if it bulges to both sides by 10 or more in sum and its left bulge
// doesn't lie to the left of its right one.
char16_t TestHoBars(const Kana& k) {
  const KanaStroke s = k[1];
  const Bulge left = s.Left(0, 11);
  const Bulge right = s.Right(0, 11);
  if (!left || !right || left.height + right.height <= 9) return u'は';
  return s.x(left.index) >= s.x(right.index) ? u'ほ' : u'は';
}

char16_t TestMu(const Kana& k) {
  const KanaStroke s = k.Deep();
  return s.Right(s.Min(4, 6, 135), s.Max(9, 11, 0)).height < 15 ? u'よ' : u'む';
}

char16_t TestRa(const Kana& k) {
  const KanaStroke s = k.Deep();
  return s.Left(s.Min(0, 6, 135), 11).height >= 5 ? u'ら' : u'い';
}

char16_t TestRi(const Kana& k) {
  const KanaStroke s = k[0];
  // A left bulge is sought before the right one: 11 gives ろ, 10 gives り.
  return s.Left(0, s.Right(0, s.Max(4, 9, 135)).index).height > 10 ? u'ろ' : u'り';
}

char16_t TestRu(const Kana& k) {
  const KanaStroke s = k[0];
  const int m = s.Rightmost(9, 11);
  // The rightmost point is 9 or later, so the search starts at 5 or later.
  const int e = s.Min(m - 4, m, 135);
  // An ending that gains less than 25 in x is too short for ゑ, and the ink needn't be searched.
  if (s.x(m) - s.x(e) < 25) return u'る';
  // Source leads from a point of the stroke back to the ink, where a small turn can be found that
  // the few points would miss.
  if (KANAPAIR_FindArcTurn(s.ink(), s.Source(e), s.Source(m), ArcTurn::kUpward)) return u'ゑ';
  const int a = s.Max(1, 2, 135);
  const int b = s.Min(a + 1, a + 3, 120);
  const int c = s.Max(b, b + 2, 0);
  // Second chance for ゑ: a turn to the right further up, between the third extreme of the opening
  // zigzag and e.
  return KANAPAIR_FindArcTurn(s.ink(), s.Source(c), s.Source(e), ArcTurn::kRightward) ? u'ゑ' : u'る';
}

char16_t TestWo(const Kana& k) {
  const KanaStroke s = k[0];
  const int b = s.Min(s.Max(0, 3, 150) + 1, 6, 100);
  const int c = s.Min(8, 11, 160);
  const int i = s.Left(b, c).index;
  // A loop of more than a twelfth of the size gives を: for 120, 11 does and 10 doesn't. Below that
  // the pair rule chooses between る and そ, with そ as the fallback.
  if (i == kNone || 12 * s.Loop(b, c, i) > k.box().nSize) return u'を';
  return Or(pair_305d_from_308b(k), u'そ');
}

char16_t TestWoSu(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int b = s.Min(7, 11, 160);
  const int i = s.Left(s.MinPeak(s.Max(0, 3, 0), b, 160), b).index;
  // If す isn't confirmed, the pair rule takes over and may answer を, さ or nothing.
  return i != kNone && s.Right(i, b).height < 5 ? u'す' : pair_3055_from_3092(k);
}

char16_t TestWoTo(const Kana& k) {
  const KanaStroke s = k.Other();
  return s.Left(s.Min(0, 3, 70), s.Min(9, 11, 120)).height < 20 ? u'と' : u'を';
}

char16_t TestWoMu(const Kana& k) {
  const KanaStroke s = k.Deep();
  const auto [i, height] = s.Left(s.Min(6, 9, 40), 11);
  // む needs a left bulge of 10 or more that isn't below y 79; a lower one leaves を.
  return height > 9 && s.y(i) <= 79 ? u'む' : u'を';
}

// --- The table -------------------------------------------------------------------------------------------------------

constexpr KanaRow kRows[] = {
    {u'い', 2, 1, pair_3044_from_306b},
    {u'い', 2, 2, pair_3044_from_308a},
    {u'う', 2, 1, pair_3046_from_3089},
    {u'え', 2, 1, TestE},
    {u'お', 2, 1, pair_304a_from_3080},
    {u'お', 3, 1, pair_304a_from_3080},
    {u'き', kAnyStrokes, 1, pair_304d_from_3082},
    {u'き', kAnyStrokes, 2,
     [](const Kana& k) { return k.KANAPAIR_GetBulgeTurn(k.Deepest()) == Kana::kClockwise ? u'ま' : u'き'; }},
    {u'く', kAnyStrokes, 1, pair_304f_from_3057},
    {u'く', kAnyStrokes, 2, pair_304f_from_3093},
    {u'け', 3, 1, [](const Kana& k) { return k.KANAPAIR_GetBulgeTurn(2) == Kana::kClockwise ? u'は' : u'け'; }},
    {u'さ', 2, 1, pair_3055_from_3088},
    {u'さ', 2, 2, TestSa},
    {u'さ', 2, 8, pair_3055_from_3092},
    {u'さ', 2, 4, pair_3055_from_3061},
    {u'し', kAnyStrokes, 1, pair_304f_from_3057},
    {u'し', kAnyStrokes, 2, TestShi},
    {u'し', kAnyStrokes, 4, TestShiTo},
    {u'し', kAnyStrokes, 8, [](const Kana& k) { return pair_304f_from_3093(k) == u'ん' ? u'ん' : u'し'; }},
    {u'す', kAnyStrokes, 1, pair_3059_from_3061, {{u'ち', pair_3061_from_3092}, {u'ち', pair_3055_from_3061}}},
    {u'せ', 3, 1, TestSeYa},
    {u'そ', 1, 1, pair_305d_from_308d, {{u'ろ', pair_308b_from_308d}, {u'る', pair_308b_from_3090}}},
    {u'そ', 1, 2, pair_305d_from_308b},
    {u'た', 3, 1, TestTa},
    {u'た', 3, 4, pair_305f_from_306a_2},
    {u'た', 4, 2, pair_305f_from_306a},
    {u'ち', 2, 1, pair_3059_from_3061},
    {u'ち', 2, 2, pair_3061_from_3089},
    {u'ち', 2, 4, pair_3061_from_3092},
    {u'つ', kAnyStrokes, 1, pair_3064_from_309d},
    {u'つ', kAnyStrokes, 2, TestTsu},
    {u'つ', kAnyStrokes, 4, pair_3064_from_308d, {{u'ろ', pair_308b_from_308d}}},
    {u'つ', kAnyStrokes, 8, pair_3064_from_3078},
    {u'て', kAnyStrokes, 1, TestTeSo},
    {u'て', kAnyStrokes, 2, pair_3066_from_3068},
    {u'て', kAnyStrokes, 4, TestTeHe},
    {u'て', kAnyStrokes, 8, pair_3066_from_3072},
    {u'て', kAnyStrokes, 16, TestTeKu},
    {u'と', 1, 2, pair_3066_from_3068},
    {u'と', 2, 1, TestTo},
    {u'な', 3, 2, pair_305f_from_306a_2},
    {u'な', 4, 1, pair_305f_from_306a},
    {u'に', 2, 1, pair_3044_from_306b},
    {u'に', 3, 2, TestNi},
    {u'ぬ', 2, 1, pair_306c_from_3081},
    {u'ね', kAnyStrokes, 1, pair_306d_from_308c},
    {u'ね', kAnyStrokes, 2, TestNe},
    {u'は', 3, 1, TestHa},
    {u'ひ', kAnyStrokes, 1, pair_3066_from_3072},
    {u'へ', 1, 1, pair_3064_from_3078},
    {u'ほ', 3, 1, TestHo},
    {u'ほ', 3, 2, TestHoBars},
    {u'ま', kAnyStrokes, 1, pair_307e_from_3082, {{u'も', pair_304d_from_3082}}},
    {u'ま', kAnyStrokes, 2,
     [](const Kana& k) { return k.KANAPAIR_GetBulgeTurn(k.Deepest()) == Kana::kOnward ? u'き' : u'ま'; }},
    {u'む', 2, 1, pair_304a_from_3080},
    {u'む', 2, 2, TestMu},
    {u'む', 3, 1, pair_304a_from_3080},
    {u'め', 2, 1, pair_306c_from_3081},
    {u'も', kAnyStrokes, 1, pair_307e_from_3082},
    {u'も', kAnyStrokes, 3, pair_304d_from_3082},
    {u'や', 3, 1, TestSeYa},
    {u'ゆ', 2, 1, pair_3086_from_308f, {{u'わ', pair_308c_from_308f}, {u'れ', pair_306d_from_308c}}},
    {u'よ', 2, 1, pair_3055_from_3088},
    {u'ら', 1, 1, pair_3089_from_308d, {{u'ろ', pair_305d_from_308d}}},
    {u'ら', 2, 2, TestRa},
    {u'ら', 2, 4, pair_3046_from_3089},
    {u'ら', 2, 8, pair_3061_from_3089},
    {u'り', 1, 1, TestRi},
    {u'り', 2, 1, pair_3044_from_308a},
    {u'る', kAnyStrokes, 1, pair_308b_from_3090},
    {u'る', kAnyStrokes, 2, pair_305d_from_308b},
    {u'る', kAnyStrokes, 4, pair_308b_from_308d},
    {u'る', kAnyStrokes, 8, TestRu},
    {u'れ', kAnyStrokes, 1, pair_308c_from_308f},
    {u'れ', kAnyStrokes, 2, pair_306d_from_308c},
    {u'ろ', kAnyStrokes, 1, pair_305d_from_308d, {{u'そ', pair_305d_from_308b}, {u'る', pair_308b_from_3090}}},
    {u'ろ', kAnyStrokes, 2, pair_308b_from_3090, {{u'る', pair_308b_from_308d}}},
    {u'ろ', kAnyStrokes, 4, pair_3089_from_308d},
    {u'ろ', kAnyStrokes, 8, pair_3064_from_308d, {{u'つ', pair_3064_from_309d}, {u'つ', pair_3064_from_3078}}},
    {u'わ', kAnyStrokes, 1, pair_308c_from_308f, {{u'れ', pair_306d_from_308c}}},
    {u'わ', kAnyStrokes, 2, pair_3086_from_308f},
    {u'ゐ', kAnyStrokes, 1, pair_308b_from_3090, {{u'る', pair_308b_from_308d}, {u'ろ', pair_305d_from_308d}}},
    {u'を', 1, 1, TestWo},
    {u'を', 2, 2, TestWoSu},
    {u'を', 2, 4, TestWoTo},
    {u'を', 2, 8, TestWoMu},
    {u'ん', kAnyStrokes, 1, pair_304f_from_3093, {{u'く', pair_304f_from_3057}}},
    {u'ゝ', kAnyStrokes, 1, pair_3064_from_308d, {{u'つ', pair_3064_from_309d}, {u'ろ', pair_308b_from_308d}}},
};

// Pairs of a hiragana and a katakana, each listed from both sides with the same test. The numbers
// of つ and し are 16 here because 1, 2, 4 and 8 are taken by their rows in the table above.
constexpr KanaRow kMixedRows[] = {
    {u'つ', kAnyStrokes, 16, pair_3064_from_30d5},
    {u'し', kAnyStrokes, 16, pair_3057_from_30ec},
    {u'フ', kAnyStrokes, 4, pair_3064_from_30d5},
    {u'レ', kAnyStrokes, 2, pair_3057_from_30ec},
};

}  // namespace

// Both entries run the same rules and differ just in the table, so a row added to one has no
// effect on the other.
char16_t BasicHiraganaPairwise(const Kana& k, char16_t top, int info) { return RunKanaRules(kRows, k, top, info); }
char16_t MixedKanaPairwise(const Kana& k, char16_t top, int info) { return RunKanaRules(kMixedRows, k, top, info); }

}  // namespace umber
