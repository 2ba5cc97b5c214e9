/*
 * Geometric rules that tell two or three similar letters apart. A stroke is a run of points
 * numbered 0 to 11, with y growing downwards. A typical rule finds landmarks such as a hook at the
 * start, a corner or an extreme point, then measures a bulge, an offset or a distance between them
 * and holds it against a limit. The rules keep no state and change nothing in the character: they
 * return a letter or kUndecided, and the caller applies it. Several with two strokes rely on their
 * order, while others sort them by size first.
 */
#include "pairs/europeanrules.h"

#include <cstdlib>

#include "pairs/accentpairs.h"
#include "pairs/vietnamese.h"

namespace umber {
namespace {

// How far the stretch from a to b leaves the line between its ends, and to which side. None when it is straight.
struct Hook {
  // A bulge of zero means that no side is known, so clockwise says nothing then.
  int bulge = 0;
  bool clockwise = false;
};

Hook GetChordBulge(const Stroke& s, int a, int b) {
  // Without a point between the ends there is nothing to measure.
  if (b - a < 2) return {};
  const int angle = s.PreciseDirection(a, b);
  int farthest = a + 1;
  const auto distance = [&](int i) { return std::abs(s.Offset(angle, a, i)); };
  for (int i = a + 2; i <= b; ++i) {
    if (distance(i) > distance(farthest)) farthest = i;
  }
  const int turn = s.Cross(a, farthest, b);
  if (turn == 0) return {};
  return {distance(farthest), turn > 0};
}

int FindStartHook(const Stroke& s, int limit, int angle) {
  const int i = s.First(1, limit, [&](int k) { return std::abs(s.Turn(k)) >= angle; });
  // With no sharp turn the hook has no length, so the letter proper begins at point 0.
  return i == kNone ? 0 : i;
}

int FindEndHook(const Stroke& s, int limit, int angle) {
  // Stops at 10, since the last point has nothing after it to turn towards; 11 stands for no hook.
  const int i = s.Last(limit, 10, [&](int k) { return std::abs(s.Turn(k)) >= angle; });
  return i == kNone ? 11 : i;
}

// The first point of a range where the stroke turns by more than the angle.
int FindBend(const Stroke& s, int from, int to, int angle) {
  // Unlike the hook searches, this wants more than the angle and hands back kNone, so that callers
  // can pick their own fallback.
  return s.First(from, to, [&](int i) { return std::abs(s.Turn(i)) > angle; });
}

// The point before the one where the stroke first goes down through a level.
int FindWayDown(const Stroke& s, int from, int to, int level) {
  const int i = s.First(from, to, [&](int k) { return s.y(k) < level && s.y(k + 1) >= level; });
  // A stroke that never passes the level in this range is cut at its middle. For level 50, heights
  // 40 and then 55 give the point at 40.
  return i == kNone ? 6 : i;
}

// The hook at the lower end of a stem.
Hook GetStemHook(const Stroke& s) {
  // The bend is sought from halfway down the stem, so a hook at the top cannot be taken for the
  // lower one.
  const int bend = FindBend(s, FindWayDown(s, 3, 7, 50), 9, 20);
  return GetChordBulge(s, bend == kNone ? 6 : bend, 11);
}

// The top of a thorn's bow: where the stroke goes down after having gone up.
int GetHumpY(const Stroke& s) {
  bool rises = false;
  for (int i = 2; i <= 9; ++i) {
    if (s.y(i + 1) < s.y(i)) rises = true;
    // Heights of 90, 40, 30, 35 from point 2 on give 30. If there is no hump the result is 0,
    // which the thorn rules then count as near the top.
    if (s.y(i + 1) > s.y(i) && rises) return s.y(i);
  }
  return 0;
}

// How far the stretch from a to b lies above the line between its ends, or right of a steep one, where that is least:
// negative when it sags.
std::optional<int> GetLeastOffset(const Stroke& s, int a, int b) {
  const int angle = s.PreciseDirection(a, b);
  const int i = s.Min(a, b, angle);
  if (i == kNone) return std::nullopt;
  return s.Offset(angle, a, i);
}

// Of the mark over an l.
enum class LMark { kUnclear, kCaron, kAcute };
// Draws the line of the stem from its top downwards and looks where the mark's lowest point lies
// beside it. A stem whose direction is outside 236 to 300 is too slanted to judge by.
LMark GetLAccentMarkClass(const Stroke& body, const Stroke& mark) {
  const int top = body.Max(FindStartHook(body, 1, 85), 6, 0);
  const int left = body.Min(top, 11, 120);
  const int angle = body.PreciseDirection(top, left);
  if (angle < 236 || angle > 300) return LMark::kUnclear;
  const tagKAVPOINTB& end = mark[mark.Bottom()];
  const int right = GetPtLineDist(angle, body[top], end);
  const int along = GetPtLineDist(angle - 90, body[top], end);
  // The mark is an acute up to 1.3 times as far to the side as along the stem: with 10 along, 13
  // is still an acute and 14 a caron.
  return right < 1 || 10 * right <= 13 * along ? LMark::kAcute : LMark::kCaron;
}

char16_t ChooseLMark(const Character& c, char16_t acute, char16_t caron) {
  const int mark = c.TopStroke();
  // The mark's own shape is asked first; its place beside the stem matters just when that does not
  // say caron. The two lookups need a letter of exactly two strokes.
  if (pair_caron_from_acute(c[mark]) == kCaron) return caron;
  switch (GetLAccentMarkClass(c[1 - mark], c[mark])) {
    case LMark::kCaron:
      return caron;
    case LMark::kAcute:
      return acute;
    default:
      return kUndecided;
  }
}

// Whether a stem ends in an ogonek, which bends the other way than a comma.
bool HasOgonek(const Stroke& s) {
  // The last sharp turn is taken, so the measured stretch is the hook alone and not the end of the
  // stem.
  const int bend = s.Last(7, 9, [&](int i) { return std::abs(s.Turn(i)) > 100; });
  if (bend == kNone) return false;
  const Hook hook = GetChordBulge(s, bend, 11);
  return hook.bulge >= 6 && !hook.clockwise;
}

}  // namespace

// --- Thorn ------------------------------------------------------------------------------------------------------

char16_t pair_p_from_thorn_1(const Stroke& s) { return GetHumpY(s) - s.min_y() < s.height() / 4 ? 'p' : kUndecided; }

char16_t pair_b_from_thorn_1(const Stroke& s) {
  int end = 11;
  while (end > 0 && s.y(end) < s.y(end - 1)) --end;
  // The loop above steps back over a final upstroke to its low point: heights 80, 95, 90, 85 at
  // the end stop at 95. If that leads back before point 7, it is more than a flick, and the real
  // end counts.
  if (end < 7) end = 11;
  return s.max_y() - s.y(end) < s.height() / 4 ? 'b' : kUndecided;
}

char16_t pair_D_from_thorn_1(const Stroke& s) {
  const int limit = s.height() / 5;
  // For a height of 50, the hump must lie less than 10 below the top and the end less than 10
  // above the bottom.
  return GetHumpY(s) - s.min_y() < limit && s.max_y() - s.y(11) < limit ? 'D' : kUndecided;
}

char16_t pair_D_P_from_thorn_2(const Stroke& s0, const Stroke& s1) {
  const int rest = s0.max_y() - s1.max_y();
  // Expects the stem first and the bow second. With a stem of 60, one that reaches up to 10 below
  // the bow makes a D. Beyond that the bow must start within 10 of the top, and then 15 is still a
  // D and 16 a p.
  if (rest <= s0.height() / 6) return 'D';
  if (s1.min_y() - s0.min_y() > s0.height() / 6) return kUndecided;
  return rest > s0.height() / 4 ? 'p' : 'D';
}

bool confirm_thorn_circle_2(const Stroke& s0, const Stroke& s1) {
  // The circle must nearly close: at a height of 40 its ends may differ by up to 7 in x and in y,
  // and the stem must be taller than 60.
  const int limit = s1.height() / 5;
  return 2 * s0.height() > 3 * s1.height() && s1.min_y() > s0.min_y() && s1.max_y() < s0.max_y() &&
         std::abs(s1.x(0) - s1.x(11)) < limit && std::abs(s1.y(0) - s1.y(11)) < limit;
}

// --- Bodies -----------------------------------------------------------------------------------------------------

char16_t pair_y_from_g_2(const Stroke& s0, const Stroke& s1) { return s1.x(0) - s0.x(0) < 21 ? 'g' : 'y'; }

char16_t pair_y_from_i_1(const Stroke& s) {
  const int i = s.Max(0, 4, 35);
  const int j = s.Max(i, 8, 125);
  // Being wide is not enough: a low point must lie between the two ends, as in the cup of a y.
  // From x 20 the far end must reach 29.
  return s.x(j) + 1 - s.x(i) > 9 && s.MinPeak(i, j, 0) != kNone ? 'y' : 'i';
}

char16_t pair_y_from_z_1(const Stroke& s) {
  const int i = s.Max(0, 2, 40);
  const int j = s.Max(i, 6, 130);
  const int angle = s.PreciseDirection(i, j);
  if (i == j || (angle >= 45 && angle <= 314)) return 'z';
  const std::optional<int> sag = GetLeastOffset(s, i, j);
  if (!sag) return 'z';
  // A deep sag settles it for y: over a distance of 30, 21 is enough and 20 is not. Anything
  // flatter depends on the next stretch, which may sag by 3 at most.
  if (3 * std::abs(*sag) > 2 * s.Distance(i, j)) return 'y';
  const int k = s.Min(j + 1, 11, 0);
  const int l = s.Max(j, k, 225);
  if (j == l) return 'z';
  const std::optional<int> bend = GetLeastOffset(s, j, l);
  return bend && *bend >= -3 ? 'y' : 'z';
}

char16_t pair_K_from_R_2(const Stroke& s0, const Stroke& s1) {
  const int i = s1.Max(0, 6, 110);
  // A second stroke that has its extreme at its very start, well away from the stem, is the arm of
  // a K and has no bow.
  if (i < 2 && s1.x(i) - s0.x(s0.Max(0, 3, 150)) > 20) return 'K';
  const int k = s1.Leftmost(i + 1, 9);
  const int angle = s1.PreciseDirection(k, i);
  // The part before the extreme is held against the line of the leg; one point more than 20 off it
  // shows the bow of an R.
  const int far = s1.First(0, i - 1, [&](int m) { return std::abs(s1.Offset(angle, k, m)) > 20; });
  return far == kNone ? 'K' : 'R';
}

char16_t pair_N_from_r_1(const Stroke& s) {
  const int start = FindStartHook(s, 1, 120);
  const int top = s.MaxPeak(start, 6, 0);
  const int bottom = top == kNone ? kNone : s.MinPeak(top, 10, 0);
  if (bottom == kNone) return 'r';
  const int angle = s.PreciseDirection(start, top);
  if ((angle >= 150 && angle <= 210) || angle < 31 || angle > 329) return kUndecided;
  // The low point after the top must lie at least 21 off the line of the first stem to make the
  // second half of an N.
  return s.Offset(angle, top, bottom) < 21 ? 'r' : 'N';
}

char16_t pair_I_from_T_2(const Stroke& s0, const Stroke& s1) {
  // The strokes may come in either order: the one reaching lower is the stem, and on a tie the
  // first.
  const Stroke& stem = s1.max_y() > s0.max_y() ? s1 : s0;
  const Stroke& bar = &stem == &s0 ? s1 : s0;
  if (bar.width() < 20) return 'I';
  const int i = stem.Min(3, 11, 135);
  const int j = stem.Max(3, 11, 45);
  if (i == j || stem.Distance(i, j) < 21) return 'T';
  // A stem that doubles back sharply near its end has drawn the foot of an I, so the other stroke
  // is its top bar.
  return std::abs(stem.Turn(std::min(i, j))) < 121 ? 'T' : 'I';
}

char16_t pair_z_from_L(const Stroke& s) {
  const int start = FindStartHook(s, 1, 115);
  const int corner = s.First(start + 1, 4, [&](int k) {
    int next = k + 1;
    while (next < 5 && s.x(next) == s.x(k)) ++next;
    return s.x(k) > s.x(start) + 20 && s.x(k) > s.x(k - 1) && s.x(next) < s.x(k);
  });
  if (corner == kNone) return 'L';
  const int turn = std::abs(s.Turn(corner));
  // The limit depends on the side of the turn: one way it must almost reverse, with 160 or more,
  // the other way 30 is enough.
  if (s.Cross(corner - 1, corner, corner + 1) < 1) return turn > 159 ? 'z' : 'L';
  return turn < 30 ? 'L' : 'z';
}

char16_t pair_r_from_L(const Stroke& s) {
  const int start = FindStartHook(s, 3, 85);
  const int foot =
      s.First(start + 1, 8, [&](int k) { return s.y(k) >= 71 && s.y(k) >= s.y(k - 1) && s.y(k) > s.y(k + 1); });
  if (foot == kNone) return 'L';
  // Keeps the division below from dividing by zero.
  if (s.y(start) == s.y(foot)) return kUndecided;
  // Slant in hundredths: from x 40, y 20 to x 30, y 80 it is -16.
  const int slope = 100 * (s.x(start) - s.x(foot)) / (s.y(start) - s.y(foot));
  if (std::abs(slope) > 110) return kUndecided;
  const tagKAVPOINTB middle = {static_cast<uint8_t>((s.x(start) + s.x(foot)) / 2),
                               static_cast<uint8_t>((s.y(start) + s.y(foot)) / 2)};
  const int end = FindEndHook(s, 9, 75);
  const int high = s.First(foot + 1, end, [&](int k) { return kavGetYDist(slope, middle, s[k]) >= 0; });
  return high == kNone ? 'L' : 'r';
}

char16_t pair_s_from_l_1(const Stroke& s) {
  tagENGFEATURE straight = s.feature();
  const int hook = FindStartHook(s, 3, 105);
  // Flattens the hook in a copy by moving its points onto the place where it ends, so that the
  // hook does not count as the sway of an s.
  std::fill_n(straight.ucPoints, hook, s[hook]);
  return Stroke(straight).IsSteadyInX(5) ? 'l' : 's';
}

char16_t pair_u_from_e6_1(const Stroke& s) {
  const int i = s.Max(0, 3, 0);
  const int j = s.MinPeak(i, 6, 30);
  if (j == kNone) return kUndecided;
  const int k = s.Max(j + 1, 9, 0);
  int l = s.MinPeak(k, 11, 150);
  if (l == kNone) l = 11;
  const auto crosses = [&](int from, int to) {
    // An æ needs the middle stretch to be crossed by the part before it and by the part after it;
    // one crossing leaves a u.
    for (int m = from; m < to; ++m) {
      if (kavIsCrossing(s[j + 1], s[k - 1], s[m], s[m + 1])) return true;
    }
    return false;
  };
  return crosses(i, j) && crosses(k, l) ? u'æ' : u'u';
}

// --- Hooks below ------------------------------------------------------------------------------------------------

char16_t pair_a_from_105_1(const Stroke& s) {
  const int i = s.Min(2, 5, 0);
  const int j = s.Max(i + 1, 8, 10);
  // Capped at 10, so that the peak found next still has a stretch up to point 11 to be measured.
  const int k = std::min(s.Min(j + 1, 11, 0), 10);
  const int l = s.MaxPeak(j + 1, k, s.PreciseDirection(j, k));
  if (l == kNone) return 'a';
  const std::optional<int> bend = GetLeastOffset(s, l, 11);
  return bend && *bend < -5 ? u'ą' : u'a';
}

char16_t pair_a_from_105_2(const Stroke& s0, const Stroke& s1) {
  const Stroke& a = s1.height() < s0.height() ? s1 : s0;
  const Stroke& b = &a == &s0 ? s1 : s0;
  const int below = b.max_y() - a.max_y();
  // For an a of height 30, a tail less than 10 below it is none, and one more than 22 below is a
  // hook. Between those, the tail must climb by more than 10 after its lowest point.
  if (3 * below < a.height()) return 'a';
  if (4 * below > 3 * a.height()) return u'ą';
  const int i = b.Min(8, 11, 0);
  return b.y(i) - b.y(b.Max(i, 11, 90)) > 10 ? u'ą' : u'a';
}

char16_t pair_173_from_105_1(const Stroke& s) {
  const int i = s.Min(2, 5, 0);
  const int j = s.Max(0, i, 110);
  const int k = s.MaxPeak(i, 10, 0);
  if (k == kNone) return u'ų';
  const int left = s.Offset(90, k, s.Min(j, i, 90));
  // Compares the gap at the top with the depth of the bowl: a gap of 10 makes ą for a depth of 21
  // or more.
  return 2 * (s.x(k) - s.x(j)) < std::abs(left) ? u'ą' : u'ų';
}

// The rule for ą looks for the hook below, so it serves the u as well and just its answer is
// translated.
char16_t pair_u_from_173_1(const Stroke& s) { return pair_a_from_105_1(s) == 'a' ? u'u' : u'ų'; }
char16_t pair_l_from_12e_1(const Stroke& s) { return GetStemHook(s).bulge < 11 ? u'l' : u'Į'; }
char16_t pair_l_from_13c_1(const Stroke& s) { return GetStemHook(s).bulge < 7 ? u'l' : u'ļ'; }

char16_t pair_13c_from_12e_1(const Stroke& s) {
  const Hook hook = GetStemHook(s);
  // The side of a small bulge is not relied on: it takes 10 to choose, while the l rule above
  // already keeps ļ from 7.
  if (hook.bulge <= 9) return kUndecided;
  return hook.clockwise ? u'ļ' : u'Į';
}

char16_t pair_13c_from_12e_2(const Character& c) {
  const AccentShape hook = GetAccentShapeInfo(c[c.LowStroke()]);
  // A nearly straight mark has no clear side, so its direction decides instead.
  const bool is_comma = hook.bulge > 4 ? hook.clockwise : hook.angle >= 90 && hook.angle <= 270;
  return is_comma ? u'ļ' : u'Į';
}

char16_t pair_s_from_13c_1(const Stroke& s) {
  const int bend = FindBend(s, FindWayDown(s, 3, 7, 70), 8, 30);
  const Hook hook = GetChordBulge(s, 0, bend == kNone ? 8 : bend);
  // Measured from the start and not at the foot: an s bows out by 20 or more before its lower
  // bend, and counterclockwise.
  return hook.bulge < 20 || hook.clockwise ? u'ļ' : u's';
}

char16_t pair_t_from_12e_2(const Stroke& s0) {
  return std::abs(s0.x(s0.Max(0, 6, 135)) - s0.x(s0.Min(0, 6, 45))) <= 6 ? u't' : u'Į';
}

char16_t pair_I_from_12e_2(const Stroke&, const Stroke& s1) { return HasOgonek(s1) ? u'Į' : u'I'; }
char16_t pair_i_from_12f_2(const Character& c) { return HasOgonek(c[c.LowStroke()]) ? u'į' : u'i'; }

char16_t pair_T_from_162_2(const Character& c) {
  const Stroke s = c[c.LowStroke()];
  const int bend = FindBend(s, 5, 8, 30);
  if (bend == kNone) return 'T';
  const Hook hook = GetChordBulge(s, bend, 11);
  return hook.bulge >= 6 && hook.clockwise ? u'Ţ' : u'T';
}

char16_t pair_t_from_163_2(const Character& c) {
  // Takes the taller stroke and not the lowest, so the hook is looked for at the end of the stem.
  // Without a bend it is measured from point 5, where the capital's rule gives up.
  const Stroke s = c[c.data.udStroke[0].nHeight > c.data.udStroke[1].nHeight ? 0 : 1];
  const int bend = FindBend(s, 5, 8, 30);
  const Hook hook = GetChordBulge(s, bend == kNone ? 5 : bend, 11);
  return hook.bulge >= 6 && hook.clockwise ? u'ţ' : u't';
}

// --- Bars -------------------------------------------------------------------------------------------------------

char16_t pair_t_from_141_2(const Stroke& s0, const Stroke& s1) {
  const int top = s0.Max(0, 3, 0);
  const int end = s0.Max(9, 11, 110);
  const int corner = s0.Min(top, end, s0.PreciseDirection(top, end));
  if (corner == kNone) return kUndecided;
  const int stem = s0.Distance(corner, top);
  const int up = s0.PreciseDirection(corner, top);
  const int foot = s0.Offset(up, corner, end);
  const Hook hook = GetChordBulge(s0, corner, end);
  // A shallow curve to a foot longer than four fifths of the stem is an Ł whatever the bar does:
  // for a stem of 50, from 41 on.
  const bool is_level = hook.bulge > 0 && hook.bulge < 7 && 5 * foot > 4 * stem;
  if (is_level) return u'Ł';
  if (3 * foot < stem) return 't';
  int bar = s1.PreciseDirection(0, 10);
  // The bar may be drawn either way, so 200 becomes 20. It makes an Ł if it is 1 to 59 flatter
  // than the stem: for a stem at 90, a bar at 40 does and one at 20 does not.
  if (bar > 180) bar -= 180;
  return bar >= up || up - bar > 59 ? u't' : u'Ł';
}

char16_t pair_f_from_142_2(const Stroke& s0, const Stroke& s1) {
  const Stroke& stem = s0.height() > s1.height() ? s0 : s1;
  const Stroke& bar = &stem == &s0 ? s1 : s0;
  const int start = std::max(FindStartHook(stem, 2, 165), stem.MinPeak(0, 3, 0));
  const Hook hook = GetChordBulge(stem, start, FindWayDown(stem, 1, 8, 45));
  if (hook.bulge == 0 || hook.clockwise) return u'ł';
  if (hook.bulge > 6) return 'f';
  if (hook.bulge < 4) return u'ł';
  const int angle = bar.PreciseDirection(0, 11);
  // Reached for a bulge of 4 to 6, where the top alone does not tell. A bar within 20 of level,
  // drawn either way, makes an f and a slanting one an ł.
  return angle >= 21 && angle <= 339 && (angle < 160 || angle > 200) ? u'ł' : u'f';
}

char16_t pair_013a_from_013e(const Character& c) { return ChooseLMark(c, u'ĺ', u'ľ'); }
char16_t pair_0139_from_013d(const Character& c) { return ChooseLMark(c, u'Ĺ', u'Ľ'); }

}  // namespace umber
