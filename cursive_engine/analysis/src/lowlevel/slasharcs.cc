// Slash arcs: a rising piece of a stroke between the turn above it and the turn below it, as where a letter's second
// part begins to the right of its first.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"
#include "lowlevel/picture.h"
#include "lowlevel/segments.h"

namespace lowlevel {
namespace {

// Bits of `extra`.
constexpr uint8_t kArc = 0x01, kSlight = 0x02, kMedium = 0x04, kStrong = 0x08;

// How far a piece bulges, in percent of its chord; positive to the chord's negative side.
int CrookCalc(const low_type* low, int* distance, int i, int j) {
  _SDS_TYPE piece = {};
  piece.first = static_cast<int16_t>(i);
  piece.last = static_cast<int16_t>(j);
  int foot_x, foot_y;
  iMostFarDoubleSide(low->x, low->y, &piece, &foot_x, &foot_y, false);
  *distance = piece.dist_far;
  return piece.dist_pos < piece.dist_neg ? piece.far_ratio : -piece.far_ratio;
}

// Whether a piece, with a point more at either end, bends to the side of this sign.
bool ArcTurnsOK(const low_type* low, int sign, int i, int j) {
  const int before = low->y[i - 1] == kPenLift ? i : i - 1, after = low->y[j + 1] == kPenLift ? j : j + 1;
  int distance, most = -INT16_MAX;
  for (int a : {i, before}) {
    for (int b : {j, after}) most = std::max(most, sign * CrookCalc(low, &distance, a, b));
  }
  return most > 7;
}

uint8_t Bend(const low_type* low, int top, int bottom) {
  int distance;
  const int c = std::abs(CrookCalc(low, &distance, top, bottom));
  if (c <= 9 && distance <= 9) return 0;
  if (c <= 13) return distance > 20 || HeightInLine(low->y[bottom], low) > 10 ? kMedium : kSlight;
  return c >= 19 && distance > 18 ? kStrong : kMedium;
}

// The nearest upper or lower turn or end of the stroke, if it is of this mark.
const SPEC_TYPE* NearestTurn(const SPEC_TYPE* e, int mark, bool after) {
  const int edge = after ? END : BEG;
  do e = after ? e->next : e->prev;
  while (e && e->mark != MIN && e->mark != MAX && e->mark != edge);
  return e && e->mark == mark ? e : nullptr;
}

}  // namespace

int SlashArcs(low_type* low, int first, int last) {
  const int16_t *x = low->x, *y = low->y;
  const int count = low->specl_len;  // those added here are no candidates
  for (int i = 1; i + 1 < count && low->specl[i].first <= last; ++i) {
    SPEC_TYPE *e = low->specl + i, *e2 = e + 1;
    if (e->last < first || e->mark != MIND2 || e2->mark != MAXD2) continue;
    const SPEC_TYPE *top = NearestTurn(e, MIN, false), *bottom = NearestTurn(e2, MAX, true);
    if (!top || !bottom || !LastElemAnyKindFor(e, MAXD2)) continue;
    const SPEC_TYPE* next = top->next;
    while (next && next->mark != MAX) next = next->next;
    if (next != bottom) continue;
    if (e->point1 >= e2->point1 || y[bottom->point1] - y[e->last] <= 7) continue;
    if (HWRMathILSqrt(DistanceSquare(e->point1, e2->point1, x, y)) <= 10) continue;
    if (!ArcTurnsOK(low, -1, e->first, e->last) || !ArcTurnsOK(low, 1, e2->first, e2->last)) continue;
    const uint8_t bend = Bend(low, top->point1, bottom->point1);
    if (!bend) continue;
    SPEC_TYPE arc = {};
    arc.mark = STROKE;
    arc.extra = kArc | bend;
    arc.first = e->point1;
    arc.last = e2->point1;
    arc.point1 = top->point1;
    arc.point2 = bottom->point1;
    if (MarkSpecl(low, &arc)) return 1;
  }
  return 0;
}

bool MeadUpperThen(const low_type* low, const SPEC_TYPE* a, const SPEC_TYPE* b) {
  const int16_t* y = low->y;
  return y[a->first] + y[a->last] < y[b->first] + y[b->last];
}

bool MinLeftThen(const low_type* low, const SPEC_TYPE* a, const SPEC_TYPE* b) {
  int16_t left_a, left_b, ignored;
  xMinMax(a->first, a->last, low->x, low->y, &left_a, &ignored);
  xMinMax(b->first, b->last, low->x, low->y, &left_b, &ignored);
  return left_a < left_b;
}

}  // namespace lowlevel
