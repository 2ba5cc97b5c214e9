/*
 * Tells two similar kana apart by the form of a stroke or two. A rule picks a stroke, finds
 * extreme points among its points 0 to 11, and measures the bulges to the left and right between
 * them; a few go back to the ink for loops and sharp corners. Many answer kUndecided where the
 * feature they need is missing. The rules share no state and don't check stroke counts, so those
 * that read the second, third or fourth stroke must be asked for characters that have it.
 */
#include "bpmf/kanarules.h"

namespace umber {
namespace {

// The side bulge of a stroke that may have two: when the whole shows none, before or behind its other one.
template <typename Side>
Bulge FindSide(Side side, int other) {
  // The whole stroke comes first, then the part before the other bulge, then the part behind it;
  // the first bulge found is taken, not the deepest.
  for (const auto& [from, to] : {std::pair(0, 11), std::pair(0, other), std::pair(other, 11)}) {
    if (const Bulge bulge = side(from, to)) return bulge;
  }
  return {};
}

}  // namespace

char16_t pair_3044_from_306b(const Kana& k) {
  const KanaStroke s = k[1];
  const Bulge right = FindSide([&s](int a, int b) { return s.Right(a, b); }, s.Left(0, 11).index);
  const Bulge left = FindSide([&s](int a, int b) { return s.Left(a, b); }, s.Right(0, 11).index);
  // に has to bulge by 10 to both sides; 10 and 9 give い.
  return left.height >= 10 && right.height >= 10 ? u'に' : u'い';
}

char16_t pair_3044_from_308a(const Kana& k) {
  const auto top = [&k](int i) { return k[i].y(k[i].Max(0, 3, 160)); };
  const auto bottom = [&k](int i) { return k[i].y(k[i].Min(7, 11, 160)); };
  const int first = bottom(0) + 1 - top(0);
  const int second = bottom(1) - top(1);
  // Compares the heights of the two strokes. 60 against 45 gives い, since 300 > 276. 20 against 40
  // passes this test and gives り on the next line, the second being twice the first.
  if (5 * first > 6 * second + 6) return u'い';
  if (second >= 2 * first) return u'り';
  const int deeper = bottom(1) - bottom(0);
  // Strokes of similar height go by how much lower the second one ends: 14 gives い, 26 gives り,
  // and 15 to 25 stay open.
  return deeper < 15 ? u'い' : deeper < 26 ? kUndecided : u'り';
}

char16_t pair_3046_from_3089(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int i = s.Left(0, 11).index;
  if (i == kNone) return kUndecided;
  const Bulge right = s.Right(0, i);
  if (!right) return u'う';
  if (right.height >= 15) return u'ら';
  // Worked out on demand: bulges below 7 or from 15 on are settled without it. In between, an
  // angle of 26 or more at the start of the stroke gives ら.
  const auto bend = [&] { return newGetThreePtAngleB(k.Other()[11], s[0], s[right.index]); };
  return right.height < 7 || std::abs(bend()) < 26 ? u'う' : u'ら';
}

char16_t pair_304a_from_3080(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int i = s.Right(s.Highest(0, 2), 11).index;
  const int e = s.Max(i, 11, 90);
  if (e == kNone) return kUndecided;
  const int j = s.Left(i, e).index;
  if (j == kNone) return u'む';
  // む swings back to the right behind its left bulge: 5 is enough, 4 gives お.
  return s.Right(j, e).height < 5 ? u'お' : u'む';
}

char16_t pair_304d_from_3082(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int t = s.Highest(0, 2);
  const int i = s.Right(t, 11).index;
  const int length = s.Distance(t + 1, i);
  const Bulge left = s.Left(t + 1, i);
  // The left bulge counts in proportion to the stretch it lies in: for a length of 120, 10 gives き
  // and 9 gives も.
  return !left || 12 * left.height < length ? u'も' : u'き';
}

char16_t pair_304f_from_3057(const Kana& k) {
  const KanaStroke s = k[0];
  const auto [i, height] = s.Right(0, 11);
  if (i == kNone) return kUndecided;
  // A corner that is shallow, low or late in the stroke means し. One at point 4 or before means く,
  // so just points 5 to 8 are left for the direction.
  if (height < 21 || s.y(i) > 86 || i > 8) return u'し';
  if (i <= 4) return u'く';
  const int angle = s.PreciseDirection(0, i);
  if (angle <= 239) return u'く';
  // Directions from 240 to 259 are open and go on to the bends of the two halves.
  if (angle > 259 || s.y(11) - s.y(i) < 5) return u'し';
  const Bulge upper = s.Right(0, i);
  const Bulge lower = s.Right(i, 11);
  // The upper half is bent when its bulge exceeds a fifth of its length, the lower one when it
  // exceeds a sixth. For a length of 40, 9 is a bend and 8 is not. The lower half is asked only if
  // the upper one has a bulge at all.
  const bool bends = upper && (s.Distance(0, i) < 5 * upper.height || (lower && s.Distance(11, i) < 6 * lower.height));
  return bends ? u'し' : u'く';
}

char16_t pair_304f_from_3093(const Kana& k) {
  const KanaStroke s = k[0];
  const int r = s.Rightmost(8, 11);
  const Bulge right = s.Right(s.Highest(0, 2), r);
  if (right.height <= 0) return kUndecided;
  // Moves on by one point unless the stroke already rises there, so that the next search starts
  // where the upward part begins.
  const int corner = right.index + (s.y(right.index + 1) < s.y(right.index) ? 0 : 1);
  const Bulge second = s.Right(corner + 1, r);
  const int j = second ? second.index : r;
  const Bulge left = s.Left(corner, j);
  const int length = s.Distance(corner, j);
  // ん needs a left bulge of 6 or more that exceeds an eighth of the stretch: for a length of 64, 9
  // passes and 8 gives く.
  if (!left || left.height < 6 || 8 * left.height <= length) return u'く';
  // Stricter where no second right bulge limits the stretch and it runs to the last point: in
  // certain directions the bulge must then reach a seventh.
  return j == 11 && s.PreciseDirection(11, corner) < 160 && 7 * left.height < length ? u'く' : u'ん';
}

char16_t pair_3055_from_3061(const Kana& k) {
  const KanaStroke s = k.Deep();
  // Looks for the first turn of more than 34 and compares the bulges behind it. The right one must
  // be alone or deeper for さ; equal ones give ち. A stroke without such a turn stays undecided.
  for (int m = s.Highest(0, 3) + 2; m <= 9; ++m) {
    if (std::abs(s.Turn(m)) <= 34) continue;
    const Bulge right = s.Right(m, 11);
    const Bulge left = s.Left(m, 11);
    return right && (!left || left.height < right.height) ? u'さ' : u'ち';
  }
  return kUndecided;
}

char16_t pair_3055_from_3088(const Kana& k) {
  const KanaStroke s = k.Deep();
  const auto [i, height] = s.Right(0, 11);
  if (height <= 4) return kUndecided;
  // False if the stroke runs strictly downwards through the bulge, as y grows downwards; then it
  // is さ whichever way it turns.
  const bool peaks = s.y(i) <= s.y(i - 1) || s.y(i + 1) <= s.y(i);
  return peaks && s.Cross(i - 1, i, i + 1) > 0 ? u'よ' : u'さ';
}

char16_t pair_3055_from_3092(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int e = s.Max(0, 2, 30);
  const int i = s.Left(e, s.Leftmost(6, 10)).index;
  if (i == kNone) return kUndecided;
  const Bulge right = s.Right(e, i);
  // A right bulge of more than a sixth of the distance gives を: for 60, 11 does and 10 gives さ.
  return right && s.Distance(e, i) < 6 * right.height ? u'を' : u'さ';
}

char16_t pair_3059_from_3061(const Kana& k) {
  const KanaStroke s = k.Deep();
  int i = s.Right(1, 11).index;
  // Without a right bulge, the turning point is sought between a low and a high peak instead.
  if (i == kNone) {
    const int a = s.MinPeak(2, 9, 0);
    i = s.Min(a, s.MaxPeak(a, 10, 0), 90);
  }
  if (i == kNone) return kUndecided;
  // Too near the end for a loop to follow.
  if (i >= 10) return u'ち';
  const int loop = s.Loop(1, 11, i);
  if (loop == 0) return u'ち';
  if (loop > 20) return u'す';
  const Bulge left = s.Left(1, i);
  const int reach = s.x(s.Max(i, 11, 140)) - s.x(left ? left.index : i);
  // Weighs the way to the right after the loop against the loop's share of the height. With a loop
  // of 10 in a height of 100, a reach of 22 gives 88 - 50 = 38 and す; 23 gives 42 and ち.
  return 4 * reach - 5 * (loop * 100 / k.box().nHeight) < 40 ? u'す' : u'ち';
}

char16_t pair_305d_from_308b(const Kana& k) {
  const KanaStroke s = k[0];
  const int i = s.Right(s.Left(s.Min(2, 6, 135), 11).index, 11).index;
  if (i == kNone) return kUndecided;
  const int at = s.Source(i);
  // The corner is taken close to the bulge, a third of the way to each neighbour: with the
  // neighbours at 24 and 36 and the bulge at 30, the points 26 and 34.
  const auto corner = s.Corner((at + 2 * s.Source(i - 1)) / 3, i, (at + 2 * s.Source(i + 1)) / 3);
  if (!corner) return kUndecided;
  const auto& [a, b, c] = *corner;
  const bool goes_right = (c.x > b.x && b.x >= a.x) || (c.x == b.x && b.x > a.x);
  // A positive turn gives る, unless the stroke falls and runs to the right there, which is how そ
  // goes on.
  return !(corner->Falls() && goes_right) && corner->Turn() > 0 ? u'る' : u'そ';
}

char16_t pair_305d_from_308d(const Kana& k) {
  const KanaStroke s = k[0];
  const int end = s.Min(8, 11, 30);
  const int i = s.Left(s.Min(s.Max(0, 4, 135), 6, 135), end).index;
  if (i == kNone) return kUndecided;
  return s.Right(i, end).height < 7 ? u'ろ' : u'そ';
}

char16_t pair_305f_from_306a(const Kana& k) {
  const KanaStroke s = k[3];
  const auto [i, height] = s.Right(0, 11);
  if (i == kNone) return u'た';
  const int span = s.y(s.Lowest(0, 11)) - s.y(s.Highest(0, 11));
  // Both sides must be round in relation to the height: a span of 30 needs a right bulge of 10 and
  // left ones of 8 together for な.
  return span <= 3 * height && span <= 4 * (s.Left(0, i).height + s.Left(i, 11).height) ? u'な' : u'た';
}

char16_t pair_305f_from_306a_2(const Kana& k) {
  const KanaStroke s = k[2];
  const int e = s.Max(0, 5, 135);
  const int i = s.Right(e, 11).index;
  if (i == kNone) return kUndecided;
  // A loop of more than a twentieth of the size gives な: for 100, 6 does and 5 gives た.
  return k.box().nSize < 20 * s.Loop(e, 11, i) ? u'な' : u'た';
}

char16_t pair_3061_from_3089(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int t = s.Highest(0, 3);
  const auto at = Meet(k.Other(), 0, 11, s, t, 7);
  // ち is crossed by the other stroke below its top: the meeting point must be at least 5 away from
  // it. No meeting, or one right at the top, gives ら.
  return at && Distance(s[t], *at) >= 5 ? u'ち' : u'ら';
}

char16_t pair_3061_from_3092(const Kana& k) {
  const KanaStroke s = k.Deep();
  int upper = 0;
  int lower = 0;
  // Tries each peak as the place where the stroke divides and keeps the one with the greatest sum
  // of right bulges. Each search must lead beyond the last peak, or the loop wouldn't end.
  for (int i = s.MaxPeak(2, 11, 90); i != kNone; i = s.MaxPeak(i, 11, 90)) {
    const int a = s.Right(1, i).height;
    const int b = s.Right(i, 11).height;
    if (a + b <= upper + lower) continue;
    upper = a;
    lower = b;
  }
  // All three limits must be passed: 20 and 9 make 29 and give を, 20 and 8 make 28 and give ち.
  return upper > 10 && lower > 6 && upper + lower > 28 ? u'を' : u'ち';
}

char16_t pair_3064_from_308d(const Kana& k) {
  const KanaStroke s = k[0];
  const int b = s.Lowest(8, 11);
  // The lowest point is 8 or later, so the range starts at 4 or later.
  const int end = s.Max(b - 4, b, 135);
  const int start = s.Min(0, 2, 70);
  if (const Bulge right = s.Right(start, end); right.height >= 1) {
    return s.Left(start, right.index).height < 8 ? u'つ' : u'ろ';
  }
  // No right bulge in the whole stretch: the left one then divides it, and a right bulge behind
  // that one is measured.
  const int m = s.Left(start, end).index;
  if (m == kNone) return kUndecided;
  return s.Right(m, end).height < 8 ? u'つ' : u'ろ';
}

char16_t pair_3064_from_309d(const Kana& k) {
  const KanaStroke s = k[0];
  const int e = s.Min(0, 2, 70);
  const int i = s.Left(e, 11).index;
  if (i == kNone) return kUndecided;
  const int angle = s.PreciseDirection(e, i);
  if (angle >= 271 && angle <= 314) return u'ゝ';
  if (angle < 50 || angle > 345) return u'つ';
  const Bulge a = s.Left(e, i);
  const Bulge b = s.Left(i, 11);
  // Other directions go by the left bulges of the two halves. つ needs both, and 6 in each or 13 in
  // the first: 12 and 5 give ゝ, 13 and 5 give つ.
  return !a || !b || a.height < 6 || (b.height < 6 && a.height < 13) ? u'ゝ' : u'つ';
}

char16_t pair_3064_from_3078(const Kana& k) {
  const KanaStroke s = k[0];
  const auto [i, height] = s.Left(0, 11);
  const int angle = s.PreciseDirection(11, 0) - 90;
  if (i == kNone || angle < 0) return kUndecided;
  const int length = s.Distance(0, 11);
  const auto swings = [&s](int a, int b) {
    const Bulge right = s.Right(a, b);
    return right && s.Distance(a, b) < 8 * right.height;
  };
  // The sign of both offsets depends on the slant. For any whole angle exactly one of them is
  // turned round, so the limits at 45 and 44 must be changed together.
  const int first = s.Offset(angle, 0, i) * (angle < 45 ? -1 : 1);
  const int second = s.Offset(angle, 11, i) * (angle > 44 ? -1 : 1);
  const Bulge upper = s.Left(0, i);
  const Bulge lower = s.Left(i, 11);
  // Where a half has no left bulge, its offset from the slanted line stands in for the height.
  const int round = (upper ? upper.height : first) + (lower ? lower.height : second);
  // Nine signs count for へ and four for つ, and an equal count stays undecided. A negative offset
  // counts twice, being below zero and below the share of the length.
  const int he = swings(0, i) + swings(i, 11) + (4 * length < 3 * height) + (first < 0) + (4 * first < length) +
                 (angle >= 91) + !upper + !lower + (round < 12);
  const int tsu = (second < 0) + (5 * second < length) + (angle < 50) + (round >= 21);
  return he == tsu ? kUndecided : he > tsu ? u'へ' : u'つ';
}

char16_t pair_3064_from_30d5(const Kana& k) {
  const KanaStroke s = k[0];
  const int corner = s.Max(2, 9, 135);
  // The two limbs of フ are nearly straight: left bulges of 9 in sum still pass, 10 gives つ.
  return s.Left(s.Min(0, 2, 90), corner).height + s.Left(corner, s.Min(9, 11, 0)).height < 10 ? u'フ' : u'つ';
}

char16_t pair_3057_from_30ec(const Kana& k) {
  const KanaStroke s = k[0];
  const int corner = s.Min(2, 9, 135);
  // The same test as for フ, with the bulges on the right side.
  return s.Right(s.Max(0, 2, 0), corner).height + s.Right(corner, s.Max(9, 11, 90)).height < 10 ? u'レ' : u'し';
}

char16_t pair_3066_from_3068(const Kana& k) {
  const KanaStroke s = k[0];
  const int t = s.Highest(0, 1);
  return s.Right(t, s.Max(t, 7, 120)).height >= 16 ? u'と' : u'て';
}

char16_t pair_3066_from_3072(const Kana& k) {
  const KanaStroke s = k[0];
  return s.Left(s.Min(5, 8, 40), s.Max(9, 11, 60)).height > 9 ? u'ひ' : u'て';
}

char16_t pair_3086_from_308f(const Kana& k) {
  const KanaStroke s = k[k.Rightmost()];
  return s.Left(0, s.Lowest(1, 5)).height >= 8 ? u'わ' : u'ゆ';
}

char16_t pair_308c_from_308f(const Kana& k) {
  const KanaStroke s = k[k.Rightmost()];
  const int arch = s.Left(s.Right(0, 7).index, 11).index;
  if (arch == kNone) return kUndecided;
  // Any right bulge behind the arch, however flat, gives れ.
  return s.Right(arch, 11) ? u'れ' : u'わ';
}

char16_t pair_306c_from_3081(const Kana& k) {
  // The stroke that starts farther right is measured, whichever was written first; on a tie it is
  // the second one.
  const KanaStroke s = k[1].x(0) >= k[0].x(0) ? k[1] : k[0];
  const int e = s.Max(5, 8, 30);
  const Bulge left = s.Left(e, 10);
  // Starts from the extreme point if there is no left bulge to start from. A right bulge of 5
  // gives ぬ, 4 gives め.
  return s.Right(left ? left.index : e, 11).height > 4 ? u'ぬ' : u'め';
}

char16_t pair_306d_from_308c(const Kana& k) {
  const KanaStroke s = k[k.Rightmost()];
  const int i = s.Left(s.Min(1, 6, 140), 11).index;
  const int j = s.Right(i, 11).index;
  if (j == kNone) return kUndecided;
  // The end has to come back to the left before a loop is possible, so れ is certain enough here
  // without a look at the corner.
  if (s.Left(i, j).height == 0) return u'れ';
  const int at = s.Source(j);
  // Halfway to each neighbour, so wider than the corner of そ and る, which uses thirds.
  const auto corner = s.Corner((s.Source(j - 1) + at) / 2, j, (at + s.Source(j + 1)) / 2);
  if (!corner) return kUndecided;
  if (corner->Falls() && corner->b.x <= corner->c.x) return u'れ';
  return corner->Turn() > 0 ? u'ね' : u'れ';
}

char16_t pair_307e_from_3082(const Kana& k) {
  const KanaStroke s = k.Deep();
  const int i = s.Right(2, 11).index;
  if (i == kNone) return kUndecided;
  const auto corner = s.Corner(s.Source(i - 1), i, s.Source(i + 1));
  if (!corner) return kUndecided;
  const bool goes_right = corner->a.x < corner->b.x && corner->b.x < corner->c.x;
  if ((corner->Falls() && goes_right) || corner->Turn() < 0) return u'も';
  // A turn of exactly zero speaks for neither.
  return corner->Turn() > 0 ? u'ま' : kUndecided;
}

char16_t pair_308b_from_3090(const Kana& k) {
  const KanaStroke s = k[0];
  const int e = s.Max(0, 4, 135);
  const int i = s.Right(e, 7).index;
  if (i == kNone) return kUndecided;
  // The loop is measured up to the next peak, or up to point 9 if there is none.
  const int peak = s.MaxPeak(i + 1, 9, 90);
  // For a size of 120, a loop of 10 gives ゐ and 9 gives る.
  return k.box().nSize <= 12 * s.Loop(e, peak == kNone ? 9 : peak, i) ? u'ゐ' : u'る';
}

char16_t pair_308b_from_308d(const Kana& k) {
  const KanaStroke s = k[0];
  // Follows the zigzag from the start: each extreme point begins the search for the next, so the
  // right bulge is sought behind the third one.
  const auto [i, height] = s.Right(s.Max(s.Min(s.Max(0, 3, 145), 5, 110), 8, 160), 11);
  if (height < 4) return u'ろ';
  const int at = s.Source(i);
  const auto corner = s.Corner((s.Source(i - 1) + at) / 2, i, (at + s.Source(i + 1)) / 2);
  if (!corner) return kUndecided;
  return corner->Turn() > 0 ? u'る' : u'ろ';
}

char16_t pair_3089_from_308d(const Kana& k) {
  const KanaStroke s = k[0];
  const int i = s.Right(0, 8).index;
  const int j = s.Left(0, i).index;
  if (j == kNone) return kUndecided;
  const auto [m, height] = s.Right(j, i);
  // The right bulge must be deeper than 4 and lie in the upper two thirds between the two points:
  // with y 10 and 40 the limit is (10 + 80) / 3 = 30, so y 29 gives ら and 30 gives ろ.
  return height > 4 && s.y(m) < (s.y(j) + 2 * s.y(i)) / 3 ? u'ら' : u'ろ';
}

}  // namespace umber
