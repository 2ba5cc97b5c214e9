/*
 * Tells apart katakana that are easily confused. The two hexadecimal numbers in a function's name
 * are the code points of its pair. Each function is independent and keeps no state: it picks
 * characteristic points on one or more strokes, measures bulges, directions or crossings between
 * them, and compares these with fixed limits. The answer is one of the characters or, in many of
 * the rules, kUndecided when the measure falls between two limits or a needed point is missing.
 * Points run from 0 to 11 along a stroke, and y grows downwards.
 */
#include "bpmf/kanarules.h"

namespace umber {
namespace {

// Where a bar is crossed: near its left end, near its right one, or between.
enum class Place { kLeft, kRight, kBetween };
// The limits are ratios, and not symmetric: kLeft reaches up to left = 2.5 * right, so a bar
// crossed in its middle is kLeft too. kRight begins above left = 5 * right. With right 10, a left
// of 24 is kLeft, 30 is kBetween and 51 is kRight. A negative left with a positive right gives
// kLeft, the reverse gives kRight.
Place GetPlace(int left, int right) {
  return 2 * left < 5 * right ? Place::kLeft : 5 * right < left ? Place::kRight : Place::kBetween;
}

}  // namespace

char16_t pair_30a2_from_30d5(const Kana& k) {
  const KanaStroke s = k[0];
  const int e = s.Max(2, 6, 120);
  const Bulge left = s.Left(e + 2, 11);
  // The search for the right bulge stops at the left one, so that a later part of the stroke can't
  // supply it. Without a left bulge it runs to the last point.
  const auto [i, height] = s.Right(e, left ? left.index : 11);
  return height > 9 && s.y(i) < 70 ? u'ア' : u'フ';
}

char16_t pair_30a2_from_30de(const Kana& k) {
  const KanaStroke s = k[0];
  const int b = s.Min(8, 11, 0);
  const auto [i, height] = s.Right(s.Left(s.Min(0, 3, 90), b).index, b);
  if (height <= 4) return kUndecided;
  const int angle = s.PreciseDirection(i, b);
  // From 286 to 292 the angle alone doesn't settle it, and a left bulge has to support ア: at 290 a
  // height of 5 gives ア, a height of 4 gives マ.
  return angle < 293 && (angle < 286 || s.Left(i, b).height > 4) ? u'ア' : u'マ';
}

char16_t pair_30a2_from_30de_2(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int t = s.Highest(0, 3);
  const int b = s.Lowest(8, 11);
  const Bulge left = s.Left(t, b - 2);
  const int down = s.PreciseDirection(left ? left.index : t, b);
  // A steep enough first angle settles it before the other stroke is looked at.
  if (down >= 291) return u'マ';
  const KanaStroke other = k.Other();
  const int l = other.Leftmost(0, 3);
  const int back = other.PreciseDirection(other.Max(l + 1, 8, 120), l);
  if (back < 90) return kUndecided;
  // The angle between the two strokes decides, with a gap for doubtful ones. With down at 280, a
  // back of 185 differs by 95 and gives ア, 175 differs by 105 and stays undecided, 170 differs by
  // 110 and gives マ.
  return down - back < 99 ? u'ア' : down - back < 108 ? kUndecided : u'マ';
}

char16_t pair_30a6_from_30e9(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int e = 2 * s.Max(3, 8, 135) / 3;
  // Bulges on both sides are added and compared with a quarter of the chord: for a distance of 40
  // they must total at least 11 for ウ.
  return s.Distance(0, e) < 4 * (s.Left(0, e).height + s.Right(0, e).height) ? u'ウ' : u'ラ';
}

char16_t pair_30a8_from_30f1(const Kana& k) {
  // The stem is read from the second stroke below, so there must be one.
  if (k.strokes() < 2) return kUndecided;
  const KanaStroke s = k[0];
  const int r = s.Rightmost(8, 11);
  const int l = s.Leftmost(0, 3);
  const int bend = s.Cross(l, r, 11);
  if (r == 11 || bend < 0) return u'エ';
  const int height = s.Share(bend, s.Distance(l, r));
  if (height <= 4) return u'エ';
  if (height >= 11) return u'ヱ';
  // Heights from 5 to 10 are doubtful, so the widths to the right of the stem decide. When the
  // stroke ends 20 from the stem, its rightmost point gives エ below 30, ヱ above 40, and nothing in
  // between.
  const int stem = k[1].x(k[1].Highest(0, 3));
  const int end = s.x(11) - stem;
  const int right = s.x(r) - stem;
  return 2 * right < 3 * end ? u'エ' : right <= 2 * end ? kUndecided : u'ヱ';
}

char16_t pair_30a8_from_30f1_2(const Kana& k) {
  const KanaStroke s = k[0];
  const int l = s.Leftmost(0, 3);
  const int r = s.Rightmost(l + 1, 8);
  const auto [i, height] = s.Right(r, s.Lowest(r + 1, 11));
  if (height < 3) return kUndecided;
  return s.Distance(l, r) < 8 * s.Height(r, i, l) ? u'ヱ' : u'エ';
}

char16_t pair_30ab_from_30e4(const Kana& k) {
  const KanaStroke top = k[k.Topmost()];
  // This yields the other stroke only while Topmost() is 0 or 1, so the rule is meant for
  // characters of two strokes.
  const KanaStroke other = k[1 - k.Topmost()];
  const int a = other.Max(0, 3, 30);
  const int b = other.Max(a + 1, 7, 135);
  const int end = top.Lowest(9, 11);
  // Both cross products in this rule are taken over the same points a and b, so they can be
  // compared directly, without dividing by a length.
  const int height = Cross(other[b], top[end], other[a]);
  const bool is_ka =
      top.PreciseDirection(top.Highest(0, 3), end) < 281 && 2 * height <= 3 * other.Cross(b, other.Lowest(9, 11), a);
  return is_ka ? u'カ' : u'ヤ';
}

char16_t pair_30b1_from_30af(const Kana& k) {
  const KanaStroke s = k[k.Rightmost()];
  const int i = s.Left(0, 11).index;
  // Must come before the next searches, which start from this bulge.
  if (i == kNone) return kUndecided;
  const Bulge next = s.Left(i, 11);
  const auto [m, height] = s.Right(i, next ? next.index : 11);
  return height > 6 && s.y(m) < 65 ? u'ケ' : u'ク';
}

char16_t pair_30b1_from_30af_2(const Kana& k) {
  const KanaStroke s = k[0];
  const int e = s.Max(2, 8, 115);
  const int f = s.Min(e + 1, 11, 0);
  const Bulge left = s.Left(e + 2, f);
  return s.Right(e, left ? left.index : f).height > 7 ? u'ケ' : u'ク';
}

char16_t pair_30b1_from_30c1(const Kana& k) {
  const KanaStroke stem = k.Deep();
  const KanaStroke s = k.Other();
  const int t = s.Highest(0, 2);
  const int e = s.Min(t + 1, 8, 135);
  const int r = s.Rightmost(e + 1, 11);
  const int top = stem.Highest(0, 2);
  const int before = Cross(s[t], stem[top], s[e]);
  // The two signs are settled first. Only a stem that begins on the positive side of both parts of
  // the stroke needs its crossing measured.
  if (before < 1) return u'チ';
  if (Cross(s[e], stem[top], s[r]) <= 0) return u'ケ';
  const auto at = Meet(s, e, r, stem, top, 8);
  // No crossing counts as ケ. Otherwise the stem's length above the crossing is compared with half
  // its height over the first part: for a height of 30, 14 gives ケ and 15 gives チ.
  return !at || 2 * Distance(stem[top], *at) < s.Share(before, s.Distance(t, e)) ? u'ケ' : u'チ';
}

char16_t pair_30b3_from_30e6(const Kana& k) {
  const KanaStroke top = k[k.Topmost()];
  const KanaStroke s = k[1 - k.Topmost()];
  const int e = top.Max(2, 9, 125);
  const int b = top.Lowest(e + 1, 11);
  const int right = Cross(top[e], s[s.Rightmost(6, 11)], top[b]);
  if (right < 1) return u'コ';
  const int left = Cross(top[b], s[s.Leftmost(0, 5)], top[e]);
  if (left <= 0) return kUndecided;
  // With right at 10, a left up to 28 gives ユ, 29 to 33 stays undecided, and 34 or more gives コ.
  return 7 * left < 20 * right ? u'ユ' : 10 * right < 3 * left ? u'コ' : kUndecided;
}

char16_t pair_30bb_from_30d2(const Kana& k) {
  const KanaStroke s = k.Other();
  const auto [i, height] = s.Left(s.Leftmost(0, 4), 11);
  // A bulge of 7 to 14 counts only if it comes late in the stroke: a height of 10 at point 7 gives
  // セ, at point 6 ヒ.
  return height > 6 && (height > 14 || i > 6) ? u'セ' : u'ヒ';
}

char16_t pair_30bb_from_30e4(const Kana& k) {
  const KanaStroke s = k.Deep();
  const auto [i, height] = s.Right(s.Highest(0, 6), 11);
  // A height of 16 to 20 is enough only when the bulge lies at most 24 above the lowest point that
  // follows.
  return height > 20 || (height > 15 && s.y(i) >= s.y(s.Lowest(i, 11)) - 24) ? u'セ' : u'ヤ';
}

char16_t pair_30bd_from_30af(const Kana& k) {
  const KanaStroke s = k[0];
  const int e = s.Min(0, 3, 150);
  if (e == 0) return kUndecided;
  const int height = s.Left(e, s.Max(e + 1, 8, 134)).height;
  if (height <= 0) return u'ソ';
  const int angle = s.PreciseDirection(0, e);
  return height > 15 || angle < 265 ? u'ク' : angle < 281 ? kUndecided : u'ソ';
}

char16_t pair_30c1_from_30ad(const Kana& k) {
  const KanaStroke s = k[0];
  const int l = s.Leftmost(0, 11);
  const int r = s.Rightmost(0, 11);
  return s.Share(Cross(s[l], k[2][k[2].Highest(0, 3)], s[r]), s.Distance(l, r)) < 8 ? u'チ' : u'キ';
}

char16_t pair_30c1_from_30e2(const Kana& k) {
  const KanaStroke s = k.Deep();
  const auto [i, height] = s.Right(s.Highest(0, 3), s.Rightmost(9, 11));
  return height > 10 && s.y(i) > 50 ? u'モ' : u'チ';
}

char16_t pair_30c1_from_30f2(const Kana& k) {
  const KanaStroke stem = k[2];
  const int t = stem.Highest(0, 3);
  const int b = stem.Lowest(6, 11);
  // Bar 1 is asked first. Bar 0 is consulted only when the crossing of bar 1 is kBetween, and if
  // that is kBetween as well, the answer is kUndecided.
  for (const int bar : {1, 0}) {
    const KanaStroke s = k[bar];
    const int l = s.Leftmost(0, 3);
    const int r = s.Rightmost(6, 11);
    const auto at = Meet(s, l, r, stem, t, b);
    if (!at && bar == 1) return u'ヲ';
    // Only bar 0 can get here without a crossing. The x of the stem's top then stands in for it,
    // and may lie outside the bar, which makes one of the distances negative.
    const Place place =
        at ? GetPlace(Distance(s[l], *at), Distance(s[r], *at)) : GetPlace(stem.x(t) - s.x(l), s.x(r) - stem.x(t));
    if (place != Place::kBetween) return place == Place::kLeft ? u'チ' : u'ヲ';
  }
  return kUndecided;
}

char16_t pair_30c4_from_30ef(const Kana& k) {
  const KanaStroke s = k[1];
  if (s.x(0) - k[0].x(0) < 18) return u'ワ';
  const int i = s.Left(1, 8).index;
  if (i == kNone) return kUndecided;
  // Only the part before the left bulge is measured. Heights from 5 to 8 stay undecided.
  const int height = s.Right(0, i).height;
  return height < 5 ? u'ワ' : height < 9 ? kUndecided : u'ツ';
}

char16_t pair_30c6_from_30c1(const Kana& k) {
  if (k.strokes() != 3) return kUndecided;
  const int deepest = k.Deepest();
  int upper = deepest == 0 ? 1 : 0;
  // The indices 0, 1 and 2 add up to 3, so this is the remaining stroke. It relies on the check
  // for three strokes above.
  int lower = 3 - deepest - upper;
  if (k[upper].box().nMaxY > k[lower].box().nMaxY) std::swap(upper, lower);
  const KanaStroke stem = k[deepest];
  // How far the stem begins above a bar.
  const int t = stem.Highest(0, 2);
  const auto rise = [&](const KanaStroke& bar) {
    const int l = bar.Leftmost(0, 2);
    const int r = bar.Rightmost(8, 11);
    return std::pair(Cross(bar[l], stem[t], bar[r]), bar.Distance(l, r));
  };
  const auto [above, length] = rise(k[lower]);
  if (above < 0) return u'テ';
  const auto [below, upper_length] = rise(k[upper]);
  if (below > 0) return u'チ';
  // Here the stem begins between the bars. 8 above the lower bar and 12 below the upper one
  // compare as 24 <= 24 and give テ; 9 above gives チ.
  return 3 * stem.Share(above, length) <= 2 * stem.Share(-below, upper_length) ? u'テ' : u'チ';
}

char16_t pair_30c6_from_30e9(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int i = s.Left(0, 11).index;
  const auto [m, height] = s.Right(i, 11);
  if (i == kNone) return kUndecided;
  return height >= 8 && s.y(m) <= (s.y(i) + s.y(0)) / 2 + 24 ? u'テ' : u'ラ';
}

char16_t pair_30ca_from_30e1(const Kana& k) {
  // Degrees away from horizontal, whichever way the stroke was written: 200 and 340 both give 20,
  // 270 gives 90.
  const auto tilt = [&k](int i) {
    const int angle = k[i].PreciseDirection(0, 11);
    const int folded = angle > 270 ? 360 - angle : angle;
    return std::min(folded, std::abs(180 - folded));
  };
  const int bar = tilt(0) < tilt(1) ? 0 : 1;
  if (tilt(bar) >= 36) return u'メ';
  const KanaStroke s = k[bar];
  const int angle = s.PreciseDirection(s.Leftmost(0, 5), s.Rightmost(6, 11));
  return angle >= 270 && angle <= 350 ? u'メ' : u'ナ';
}

char16_t pair_30cb_from_30f3(const Kana& k) {
  const KanaStroke s = k[1];
  // Without a bulge the stroke's first point is used, so that i stays a valid index.
  const int i = std::max(s.Right(0, 6).index, 0);
  const int r = s.Rightmost(i + 1, 11);
  if (s.x(r) - s.x(i) <= 9) return u'ニ';
  const int lower = s.PreciseDirection(r, i);
  const KanaStroke bar = k[0];
  const int left = bar.Leftmost(0, 11);
  const int right = bar.Rightmost(0, 11);
  const int upper = bar.PreciseDirection(right, left);
  if (lower > 222 || bar.x(right) - bar.x(left) < 5 || upper < 135 || upper > 240) return u'ン';
  // Differences from 15 to 30 are left open: 200 against 180 is undecided.
  return lower - upper > 30 ? u'ン' : lower - upper > 14 ? kUndecided : u'ニ';
}

char16_t pair_30cf_from_30eb(const Kana& k) {
  const KanaStroke s = k[k.Rightmost()];
  return s.Right(s.Highest(0, 4), s.Rightmost(8, 11)).height > 20 ? u'ル' : u'ハ';
}

char16_t pair_30d8_from_30fd(const Kana& k) {
  const KanaStroke s = k[0];
  const int t = s.Highest(0, 7);
  // A stroke that is highest at its first point has no rising part and is ヽ.
  return t != 0 && s.Height(0, t, 11) > 10 ? u'ヘ' : u'ヽ';
}

char16_t pair_30de_from_30b9(const Kana& k) {
  const KanaStroke s = k[0];
  const int a = s.Max(1, 4, 135);
  const int b = s.Min(a + 1, 8, 115);
  const int c = s.Max(b + 1, 11, 90);
  const auto [i, height] = s.Left(b, c);
  if (height < 10 || (height < 15 && s.y(b) < s.y(c))) return u'マ';
  const auto at = Meet(s, a, b, s, i, c);
  if (!at) return u'ス';
  // A crossing close to the turn at b is the mark of マ: with 80 between b and a, it must be less
  // than 20 away.
  if (4 * Distance(s[b], *at) < s.Distance(b, a)) return u'マ';
  const int d = s.Max(i - 1, i, 25);
  return s.Distance(d, c) <= 5 * Distance(s[d], *at) ? u'ヌ' : u'ス';
}

char16_t pair_30de_from_30b9_2(const Kana& k) {
  const KanaStroke s = k[0];
  const KanaStroke t = k[1];
  const int a = s.Max(0, 6, 120);
  const int b = s.Min(9, 11, 120);
  const int c = t.Max(0, 5, 18);
  const int d = t.Min(9, 11, 30);
  const int length = t.Distance(c, d);
  // Tries each pair of segments in order; the first crossing decides and ends the search.
  for (int i = a; i < b; ++i) {
    for (int m = c; m < d; ++m) {
      if (!kavIsCrossing(s[i], s[i + 1], t[m], t[m + 1])) continue;
      // How far the ends lie beyond the crossing; on the wrong side they count as far away.
      const int below = t.Share(Cross(t[m + 1], s[b], t[m]), t.Distance(m, m + 1));
      if (below >= 0 && s.Distance(a, b) > 7 * below) return u'マ';
      const int before = s.Share(Cross(s[i + 1], t[c], s[i]), s.Distance(i, i + 1));
      return before >= 0 && before < 12 && 5 * before < length ? u'ス' : u'ヌ';
    }
  }
  return t.Share(Cross(t[d], t[c], s[b]), length) < -13 ? u'ス' : u'マ';
}

char16_t pair_30e6_from_30f1(const Kana& k) {
  const KanaStroke s = k[0];
  const int a = s.Max(2, 6, 120);
  const int b = s.Max(9, 11, 60) - 1;
  const int height = s.Right(a, b).height;
  // The bulge must also be large for its span: over a distance of 64, a height of 8 is still ユ, 9
  // is ヱ.
  return height < 6 || 8 * height <= s.Distance(a, b) ? u'ユ' : u'ヱ';
}

char16_t pair_30ea_from_30bd(const Kana& k) {
  const KanaStroke s = k[0];
  const KanaStroke t = k[1];
  const int top = s.Highest(0, 3);
  const int bottom = s.Lowest(5, 11);
  const int first = s.PreciseDirection(top, bottom);
  const int e = t.Max(0, 4, 135) + 1;
  const int across = Direction(s[top], t[e]);
  // The line between the tops must be roughly level, within 45 degrees, because it is used below
  // to find equal depths on both strokes.
  if (first == 0 || (across >= 45 && across <= 314)) return kUndecided;
  // The second stroke as far down as the first one goes.
  int m = e + 1;
  while (m < 11 && GetPtLineDist(across % 360, s[bottom], t[m]) >= 1) ++m;
  const int lean = first - t.PreciseDirection(e, m);
  return lean >= 24 ? u'ソ' : lean < 16 ? u'リ' : kUndecided;
}

char16_t pair_30ea_from_30bd_2(const Kana& k) {
  const KanaStroke s = k[0];
  const int e = s.Min(0, 3, 150);
  if (e == 0) return kUndecided;
  const tagKAVPOINT* ink = s.ink();
  // Looks in the full ink, halfway to the neighbours of e, for the true lowest point, which
  // resampling may have missed.
  int low = (s.Source(e - 1) + s.Source(e)) / 2;
  for (int i = low + 1; i <= (s.Source(e) + s.Source(e + 1)) / 2; ++i) {
    if (ink[i].y > ink[low].y) low = i;
  }
  const int f = s.Max(e + 1, 7, 150);
  int g = f + 2;
  while (g < 11 && s.y(g) < s.y(e)) ++g;
  const int lean = newGetTwoPtAngle(ink[0], ink[low]) - s.PreciseDirection(f, g);
  // Unlike in pair_30ea_from_30bd, a lean of exactly 24 is undecided.
  return lean > 24 ? u'ソ' : lean < 16 ? u'リ' : kUndecided;
}

char16_t pair_30ef_from_30af(const Kana& k) {
  const KanaStroke s = k[k.Rightmost()];
  const KanaStroke other = k[1 - k.Rightmost()];
  const int top = other.Highest(0, 11);
  const int bottom = other.Lowest(0, 11);
  const int angle = other.PreciseDirection(top, bottom);
  const int i = s.Left(0, 7).index;
  if (angle < 181 || i == kNone) return kUndecided;
  const int e = s.Min(0, i - 1, 50);
  // Votes for each character, so that no single measure decides against the others. An angle from
  // 255 to 270 votes for neither, nor does an opening from 70 to 82, and a tie is kUndecided.
  int ku = angle < 255;
  int wa = angle >= 271;
  if (std::abs(s.Turn(i)) > 44) {
    const int opening = angle - s.PreciseDirection(i, e);
    ku += opening < 70;
    wa += opening > 82;
  }
  ku += 2 * (other.y(bottom) - s.y(e)) <= 3 * (s.y(e) - other.y(top));
  wa += 4 * k.box().nHeight < 5 * k.box().nWidth;
  return ku == wa ? kUndecided : ku > wa ? u'ク' : u'ワ';
}

}  // namespace umber
