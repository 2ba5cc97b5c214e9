// Dots, bars and neither. The limits depend on where a stroke stands: high above the line much may be a dot or a bar,
// across the line hardly anything.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"
#include "lowlevel/picture.h"
#include "lowlevel/segments.h"

namespace lowlevel {
namespace {

// By the height codes of a stroke's top and, within a line, of its bottom, which is never higher.
using ByHeight = int16_t[55];
// The rows of a table are stored end to end as a triangle: row t starts at t * (t + 1) / 2 and has
// t + 1 entries, so ten rows make 55. Top 4 and bottom 2 give 10 + 2 = entry 12. Codes above 9
// count as 9, and a bottom above the top is pulled down to it, which keeps the index at 54 or
// less.
int At(const ByHeight& table, const SPEC_TYPE* stroke) {
  const int top = std::min<int>(stroke->shape, 9), bottom = std::min<int>(stroke->place, top);
  return table[top * (top + 1) / 2 + bottom];
}

// Rules out a bar outright when used as a bulge limit, since SPDClass rejects a far_ratio that is
// equal to or above the limit.
constexpr int16_t kNever = -32767;

// Row is the top code, column the bottom code. A dot must be narrower than the entry; equal is
// already too wide.
constexpr ByHeight kDotWidth = {
    35,                                      //
    35, 35,                                  //
    35, 35, 32,                              //
    32, 32, 32, 32,                          //
    30, 30, 30, 30, 20,                      //
    30, 30, 30, 20, 18, 18,                  //
    30, 30, 30, 30, 20, 25, 25,              //
    30, 30, 30, 30, 30, 25, 30, 45,          //
    30, 30, 30, 30, 30, 30, 35, 65, 68,      //
    30, 30, 30, 30, 30, 30, 30, 68, 70, 90,  //
};
// Exclusive like the widths, and also the measure Dot uses to tell a short stem from a dot.
constexpr ByHeight kDotHeight = {
    30,                                       //
    30, 30,                                   //
    30, 30, 30,                               //
    32, 32, 25, 25,                           //
    35, 35, 22, 22, 22,                       //
    35, 35, 35, 22, 22, 22,                   //
    35, 35, 35, 35, 25, 28, 32,               //
    35, 35, 35, 35, 35, 32, 35, 43,           //
    35, 35, 35, 35, 35, 35, 40, 50, 60,       //
    35, 35, 35, 35, 35, 35, 35, 60, 85, 100,  //
};
// Limits on the absolute slope, in hundredths of rise per unit of run: 55 means 55 down or up for
// 100 across.
constexpr ByHeight kBarSlope = {
    55,                                      //
    55, 55,                                  //
    55, 55, 55,                              //
    55, 55, 55, 45,                          //
    45, 45, 55, 45, 50,                      //
    45, 45, 45, 40, 50, 55,                  //
    25, 45, 45, 40, 45, 58, 60,              //
    25, 25, 45, 45, 45, 55, 65, 68,          //
    22, 25, 25, 55, 45, 45, 68, 73, 73,      //
    22, 22, 25, 25, 45, 45, 45, 73, 75, 75,  //
};
// Limits on far_ratio. SPDClass also reads them as percentages of the chord, to get the tolerance
// for IsStraight.
constexpr ByHeight kBarBulge = {
    20,                                                      //
    20,     20,                                              //
    20,     20,     20,                                      //
    18,     20,     20,     20,                              //
    15,     16,     20,     20,     20,                      //
    8,      10,     12,     16,     18, 20,                  //
    4,      5,      6,      10,     14, 18, 20,              //
    kNever, 2,      3,      5,      8,  14, 20, 20,          //
    kNever, kNever, 1,      3,      6,  12, 18, 20, 24,      //
    kNever, kNever, kNever, kNever, 4,  10, 16, 20, 22, 24,  //
};
// The chord must be longer than the entry, unlike the other limits, which must not be reached.
constexpr ByHeight kBarLength = {
    28,                                      //
    28, 28,                                  //
    28, 28, 28,                              //
    28, 28, 28, 25,                          //
    15, 15, 15, 15, 15,                      //
    15, 15, 15, 15, 12, 12,                  //
    15, 15, 15, 15, 15, 12, 12,              //
    25, 25, 15, 15, 15, 15, 15, 15,          //
    22, 25, 25, 15, 15, 15, 15, 25, 25,      //
    22, 22, 25, 25, 15, 15, 15, 25, 32, 32,  //
};

struct BarLimits {
  int slope;
  int bulge;
  int length;
};

// The straighter and the more level a stroke is, the more is forgiven.
BarLimits FieldSt(const SPEC_TYPE* stroke, const _SDS_TYPE& longest) {
  // Later scalings build on these entries and on each other, and each truncates. With top 5 and
  // bottom 4, the bulge starts at 18; a slope of 5 makes it 22, and a share of 40 then halves it
  // to 11.
  BarLimits l = {At(kBarSlope, stroke), At(kBarBulge, stroke), At(kBarLength, stroke)};
  // kNever is a marker, not a measure, so it leaves unscaled.
  if (l.bulge < 0) return l;
  const auto scale = [](int& v, int percent) { v = v * percent / 100; };
  const int slope = std::abs(longest.slope), ratio = longest.far_ratio, share = longest.share;
  const int top = stroke->shape, bottom = stroke->place;
  if (slope <= 9) {
    scale(l.length, 85);
    scale(l.bulge, 125);
  } else if (slope <= 19) {
    scale(l.length, 95);
    scale(l.bulge, 115);
  } else if (slope > 40 && top <= 6 && bottom <= 6) {
    scale(l.bulge, 85);
  }
  // Raised slope and bulge limits are for strokes that stand wholly above code 6 and hardly bend.
  // With both codes 7 and a ratio of 4, the slope limit goes from 68 to 78.
  if (top > 6 && bottom > 6) {
    if (ratio <= 14) {
      scale(l.slope, ratio <= 4 ? 115 : 110);
      scale(l.bulge, ratio <= 4 ? 130 : ratio <= 9 ? 120 : 110);
    }
  } else if (bottom < 6) {
    // The smaller the share of the longest segment, the less bulge is allowed, as the rest of the
    // stroke then lies outside it. A bottom code of exactly 6 gets neither this cut nor the raise
    // above.
    if (share < 60) scale(l.bulge, share <= 24 ? 40 : share <= 34 ? 45 : share <= 49 ? 50 : 80);
    l.slope = std::min(l.slope, 84);
  }
  return l;
}

// Tests the points of the whole stroke, except its last, against the line through the chord's
// ends, so parts outside the chord count too. The tolerance must not be negative: it gets squared,
// and its sign would be lost.
bool IsStraight(const low_type* low, const SPEC_TYPE* stroke, const _SDS_TYPE& chord, int tolerance) {
  const int16_t *x = low->x, *y = low->y;
  const int a = chord.first, b = chord.last;
  // The distance from a point to the line is |off| / sqrt(10000 + slope * slope). Comparing
  // squares spares the root and the division, and 64 bits hold products that would overflow an
  // int.
  const int64_t slope = chord.slope, limit = int64_t{tolerance} * tolerance * (10000 + slope * slope);
  for (int j = stroke->first; j < stroke->last; ++j) {
    // INT16_MAX stands for an upright chord, where only x matters; it must not enter the formula
    // as a real slope.
    if (chord.slope == INT16_MAX) {
      if (std::abs((x[a] + x[b]) / 2 - x[j]) > tolerance) return false;
    } else if (chord.slope == 0) {
      if (std::abs((y[a] + y[b]) / 2 - y[j]) > tolerance) return false;
    } else {
      // With slope 50 and tolerance 4 the limit is 16 * 12500 = 200000. A point 10 across and 9
      // down gives -400, squared 160000, and passes; 10 down gives -500, squared 250000, and
      // fails.
      const int64_t off = slope * (x[j] - x[a]) - 100 * (y[j] - y[a]);
      if (off * off > limit) return false;
    }
  }
  return true;
}

// Whether what looks like a bar is the slanting part of a letter that crosses a stem far from its right end.
bool YFilter(const low_type* low, const _SDS_TYPE& chord, const SPEC_TYPE* stroke) {
  const int top = stroke->shape, bottom = stroke->place;
  // The sign matters here: y grows downwards, so only chords that fall to the right qualify.
  if (chord.slope < 15 || chord.slope > 48 || chord.far_ratio >= 19) return false;
  if ((top != 5 && top != 6) || (bottom != 3 && bottom != 4)) return false;
  const int g = GetGroupNumber(low, stroke->first);
  if (g == kNone) return false;
  for (int i = low->stick_count - 1; i >= 0; --i) {
    POINTS_GROUP stick = low->cross_buf[i];
    const int of = GetGroupNumber(low, stick.first);
    // Sticks are tried from the end of cross_buf, and one from a group before g - 1 ends the
    // search. This relies on the buffer being in group order.
    if (of < g - 1) return false;
    if (of != g - 1 && of != g + 1) continue;
    int16_t highest, lowest;
    yMinMax(stick.first, stick.last, low->y, &highest, &lowest);
    if (lowest < kBaseLine) return false;
    POINTS_GROUP bar = {chord.first, chord.last, {}};
    PS_point_type at;
    if (!Find_Cross(low, &at, &bar, &stick)) continue;
    const auto distance = [&](int k) { return Distance8(low->x[k], low->y[k], at.x, at.y); };
    const int left = distance(ixMin(chord.first, chord.last, low->x, low->y));
    const int right = distance(ixMax(chord.first, chord.last, low->x, low->y));
    // The first stick that is crossed decides. The crossing must be at least two and a half times
    // as far from the left end as from the right: 30 and 12 give 250 and pass, 29 and 12 give 241
    // and fail. A crossing right on the right end would divide by zero, so there the left distance
    // alone counts.
    return right == 0 ? left > 15 : left * 100 / right > 249;
  }
  return false;
}

}  // namespace

// Returns DOT and fills in the mark and both points, or returns 0 and leaves the stroke as it was.
// In begin, the first entry describes the whole stroke: its extents are the stroke's, and its
// far_ratio is the index of the longest segment.
int Dot(const low_type* low, SPEC_TYPE* stroke, const _SDS_TYPE* begin) {
  const auto found = [stroke] {
    stroke->mark = DOT;
    stroke->point1 = stroke->point2 = static_cast<int16_t>((stroke->first + stroke->last) / 2);
    return int{DOT};
  };
  // A single point is a dot wherever it stands, whatever the limits say.
  if (stroke->first == stroke->last) return found();
  int width = At(kDotWidth, stroke), height = At(kDotHeight, stroke);
  const int top = stroke->shape;
  const bool ends_word = stroke->last >= low->n_points - 2;
  // A stroke that closes the word gets more room unless it stands high. Top 4 and bottom 0 turn 30
  // by 35 into 36 by 43.
  if (stroke->last == low->n_points - 2 && top <= 6) {
    width = width * (top < 5 ? 120 : 110) / 100;
    height = height * (top < 5 ? 125 : 115) / 100;
  }
  if (low->rc->rec_mode == kDigitsOnly && stroke->place > 3) {
    width = width * 80 / 100;
    height = height * 80 / 100;
  }
  const int tall = begin->ymax - begin->ymin;
  if (begin->xmax - begin->xmin >= width || tall >= height) return 0;
  // Strokes at the end of the word or with a high top need only be small enough; the others must
  // also not look like a short stem.
  if (ends_word || top > 5) return found();
  const _SDS_TYPE& longest = begin[begin->far_ratio];
  const int slope = std::abs(longest.slope), share = longest.share;
  // The straighter part dominates the stroke, the less steep it needs to be to count as a stem.
  // With a height limit of 35, a stroke 22 tall reaches the 60 percent mark of 21, so share 95 and
  // slope 170 make it a stem.
  const bool stem = (tall >= height * 60 / 100 &&
                     ((share > 90 && slope >= 161) || (share > 80 && slope > 170) || (share > 70 && slope > 200))) ||
                    (tall >= height * 70 / 100 && share >= 51 && slope >= 501);
  return stem ? 0 : found();
}

// Clears the mark first, so a stroke that fails ends up unmarked; HATCH is set only after every
// test has passed.
int SPDClass(const low_type* low, BarKind kind, SPEC_TYPE* stroke, const _SDS_TYPE* begin) {
  stroke->mark = 0;
  const _SDS_TYPE& longest = begin[begin->far_ratio];
  BarLimits limits = FieldSt(stroke, longest);
  if (kind == kBarPiece) limits.slope = limits.slope * 122 / 100;
  // This must come before the tolerance is worked out: it turns away kNever, which would otherwise
  // give a huge tolerance once squared.
  if (longest.chord <= limits.length || longest.far_ratio >= limits.bulge || std::abs(longest.slope) >= limits.slope ||
      (stroke->place < 6 && longest.len_ratio > 129 && longest.far_ratio > 7)) {
    return 0;
  }
  // A chord of 40 with a bulge limit of 18 allows 7 units, or 8 for a kBarPiece.
  int tolerance = longest.chord * limits.bulge / 100;
  if (kind == kBarPiece) tolerance = tolerance * 122 / 100;
  if (!IsStraight(low, stroke, longest, tolerance)) return 0;
  if (kind != kBarWithTail && YFilter(low, longest, stroke)) return 0;
  stroke->mark = HATCH;
  return HATCH;
}

// Looks for a bar drawn without lifting the pen: a steep stem, a segment leading back, then a flat
// segment to the right that crosses the stem. Returns 1 once MarkSpecl accepts one. The stroke is
// narrowed to the candidate before that call, so it may have changed even when 0 comes back.
int InStr(low_type* low, const _SDS_TYPE* begin, SPEC_TYPE* stroke, const int32_t* bounds) {
  const int16_t *x = low->x, *y = low->y;
  int steepest = 40;
  // The loop starts at entry 3 and looks two back, so entries 1 and 2 must exist; entry 0 is the
  // summary, never a stem.
  if (begin[1].mark == kStrokeEnd || begin[2].mark == kStrokeEnd) return 0;
  for (const _SDS_TYPE* s = begin + 3; s->mark != kStrokeEnd; ++s) {
    if (s->chord <= 15 || x[s->first] >= x[s->last]) continue;
    uint8_t top, bottom;
    RelHigh(y, s->first, s->last, bounds, &bottom, &top);
    if (bottom <= 3) continue;
    if (bottom == 4) steepest = steepest * 75 / 100;
    const _SDS_TYPE &stem = s[-2], &between = s[-1];
    if (std::abs(s->slope) > steepest || s->far_ratio >= 21) continue;
    if (std::abs(stem.slope) <= 249 || stem.far_ratio >= 20 || stem.chord <= 15) continue;
    int px, py;
    if (!FindCrossPoint(x[s->first], y[s->first], x[s->last], y[s->last], x[stem.first], y[stem.first], x[stem.last],
                        y[stem.last], &px, &py)) {
      continue;
    }
    // A smaller y is higher: the bar may rise at most 5 units above the top of the segment that
    // leads to it.
    if (y[iYup_range(y, s->first, s->last)] < y[iYup_range(y, between.first, between.last)] - 5) continue;
    const int c = iClosestToXY(stem.first, stem.last, x, y, px, py);
    stroke->mark = STROKE;
    stroke->first = s->first;
    stroke->last = s->last;
    // The two points enclose the stem point nearest to the crossing. For c = 40 they are 39 and
    // 41, but a pen lift has no position, so c itself takes the place of a neighbour that is one.
    stroke->point1 = static_cast<int16_t>(y[c - 1] == kPenLift ? c : c - 1);
    stroke->point2 = static_cast<int16_t>(y[c + 1] == kPenLift ? c : c + 1);
    if (MarkSpecl(low, stroke)) return 1;
  }
  return 0;
}

}  // namespace lowlevel
