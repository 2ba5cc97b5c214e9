// The ends of strokes. A pen that touches down beside its letter leaves a short hook there: it joins the turn next to
// it, which becomes an arc with a tail, and so does an end that runs out level.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/shapes.h"
#include "lowlevel/steps.h"

namespace lowlevel {
namespace {

// Merges short hooks at the ends of strokes into the turn beside them and reshapes ends that run
// out level into arcs with tails. lk_duga sets the order: in digit mode narrow turns are protected
// first, then arcs_processing joins hooks through JoinArc and JoinTip, and conv_sticks_to_arcs
// looks at the ends that are left. The steps talk to each other through bits of extra: 0x01 from
// prevent_arcs and 0x10 from JoinTip keep an end from being converted later.
constexpr int kHookHeight = 27;  // least allowed distance between an end and its turn

bool IsTip(const SPEC_TYPE* e, int shape, int mark) { return Is(e, shape) && e->mark == mark; }
// Distance in x between the first and last point, which can be less than the full width of a
// curved element.
int Extent(const SPEC_TYPE* e, const int16_t* x) { return std::abs(x[e->last] - x[e->first]); }

// In numbers, narrow turns are pointed and stay so.
void prevent_arcs(low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    const bool tip = IsBegTip(e) || IsEndTip(e);
    const bool turn = (e->shape == UU && e->mark == MIN) || (e->shape == UD && e->mark == MAX);
    if (!(tip || turn) || Extent(e, low->x) >= 20) continue;
    // The bit makes conv_sticks_to_arcs pass over the element. The pointed shape set below also
    // keeps a turn away from JoinArc, which takes just UU and UD.
    e->extra = 1;
    if (turn) e->shape = e->shape == UU ? IU : ID;
  }
}

// How far apart an arc and a tip may stand; -1 if they may not join.
int DyLimit(const low_type* low, const SPEC_TYPE* arc, const SPEC_TYPE* tip, const SPEC_TYPE* before,
            const SPEC_TYPE* after) {
  // Looks away from the tip for the nearest turn of the opposite kind and derives the limit from
  // it. A break or the end of the list on the way gives the plain limit of 27.
  const int16_t* y = low->y;
  const bool upper = Is(arc, UU, IU);
  const SPEC_TYPE* r = before ? before : after;
  while (r && !IsAnyBreak(r) && !(upper ? IsLowerElem(r) : IsUpperElem(r))) r = before ? r->prev : r->next;
  if (NULL_or_ZZ_this(r)) return kHookHeight;
  const int at = HasPoint(r) ? r->point1 : Middle(r);
  const int ya = y[arc->point1], yr = y[at];
  const int zone = Zone(arc), other = Zone(r);
  if (std::abs(zone - other) > 3 || other < 3 || other > 11) {
    // A quarter of the letter's height is allowed if that is more: turns 140 apart give 142 / 4 =
    // 35.
    return std::max(kHookHeight, (std::abs(ya - yr) + 2) / 4);
  }
  const bool forbidden = upper && Turn(arc) == kTurnClockwise && IsTurning(r, kTurnCounter, UD2, UD) && zone >= 7 &&
                         zone <= 9 && tip->mark == END && 2 * (y[tip->point1] - ya) >= yr - ya &&
                         2 * (tip->point1 - arc->point1) >= arc->point1 - at;
  return forbidden ? -1 : kHookHeight;
}

bool AreArcsOK(const low_type* low, const SPEC_TYPE* arc, const SPEC_TYPE* tip, int limit) {
  return std::abs(low->y[tip->point1] - low->y[arc->point1]) <= limit && Extent(tip, low->x) < Extent(arc, low->x);
}

bool AreTipsOK(const low_type* low, const SPEC_TYPE* e, const SPEC_TYPE* tip, int limit) {
  // Near the top of the line, hooks may be larger: the limit grows from 27 to 40 and dx from 15 to
  // 22. A crossing, or bit 0x02, adds another 10 to dx.
  int dx = 15;
  if (Zone(e) < 3 || Zone(tip) < 3) {
    limit += limit / 2;
    dx = 22;
  }
  if (CrossInTime(e, tip) || e->extra & 0x02) dx += 10;
  return std::abs(low->y[tip->point1] - low->y[e->point1]) < limit &&
         std::abs(low->x[tip->point1] - low->x[e->point1]) < dx && Extent(tip, low->x) < 20;
}

bool IsTipOK(const low_type* low, const SPEC_TYPE* arc, const SPEC_TYPE* tip) {
  const bool counter = Turn(arc) == kTurnCounter;
  // With a counterclockwise arc the tip may run at most 19 to the right, while its way to the left
  // is not limited.
  return counter ? low->x[tip->last] - low->x[tip->first] <= 19 : !(tip->extra & 0x10 && Turn(arc) == kTurnClockwise);
}

// A round turn beside a pointed end of the other kind: the end takes it over.
void JoinArc(low_type* low, SPEC_TYPE* arc) {
  const bool upper = arc->shape == UU;
  const int tip_shape = upper ? ID : IU;
  SPEC_TYPE *b = arc->prev, *a = arc->next;
  // The tip stays in the list and takes over the arc's place and point. The arc is read after it
  // is unlinked, here and by the loop in arcs_processing, so DelFromSPECLList must leave its
  // fields and its next pointer intact.
  const auto take = [&](SPEC_TYPE* tip, bool first_kind) {
    DelFromSPECLList(arc);
    tip->place = arc->place;
    tip->point1 = arc->point1;
    tip->shape = upper ? (first_kind ? UUT1 : UUT2) : (first_kind ? UDT1 : UDT2);
  };
  if (IsTip(b, tip_shape, BEG) && HasPoint(b)) {
    const int limit = DyLimit(low, arc, b, nullptr, a);
    if (limit >= 0 && AreArcsOK(low, arc, b, limit) && (!upper || IsTipOK(low, arc, b))) {
      b->last = arc->last;
      take(b, Turn(arc) == (upper ? kTurnClockwise : kTurnCounter));
      return;
    }
  }
  // A limit of -1 needs no test here, as no distance can be that small. The turn that gives the
  // first kind is the opposite of the one at a beginning.
  if (IsTip(a, tip_shape, END) && HasPoint(a) && AreArcsOK(low, arc, a, DyLimit(low, arc, a, b, nullptr))) {
    a->first = arc->first;
    take(a, Turn(arc) == (upper ? kTurnCounter : kTurnClockwise));
  }
}

// A pointed turn beside a pointed end of the other kind: the end was only a hook.
void JoinTip(low_type* low, SPEC_TYPE* e) {
  const int16_t* y = low->y;
  const int other = e->shape == ID ? IU : ID;
  SPEC_TYPE *b = e->prev, *a = e->next;
  const bool tb = IsTip(b, other, BEG) && HasPoint(b), ta = IsTip(a, other, END) && HasPoint(a);
  const auto distance = [&](const SPEC_TYPE* tip) {
    const int dy = y[e->point1] - y[tip->point1];
    return e->shape == ID ? dy : -dy;
  };
  // Here the turn survives and the tip goes. The turn inherits its mark and now begins or ends at
  // its own point, so the hook's points belong to no turn.
  const auto merge = [&](SPEC_TYPE* tip) {
    DelFromSPECLList(tip);
    e->mark = tip->mark;
    (tip == b ? e->first : e->last) = e->point1;
    e->extra = static_cast<uint8_t>((e->extra | tip->extra | 0x10) & ~0x40);
  };
  if (tb && e->mark != END) {
    // With hooks on both sides, 39 units of height are enough and the other limits are not asked.
    // One call merges at most one tip.
    const bool hook = e->mark == BEG && ta && distance(b) <= 39;
    const int limit = DyLimit(low, e, b, nullptr, a);
    if (hook || (limit >= 0 && AreTipsOK(low, e, b, limit))) return merge(b);
  }
  if (ta && e->mark != BEG) {
    const bool hook = e->mark == END && tb && distance(a) <= 39;
    const int limit = DyLimit(low, e, a, b, nullptr);
    if (hook || (limit >= 0 && AreTipsOK(low, e, a, limit))) merge(a);
  }
}

void arcs_processing(low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->shape == DUR && e->point2 > 0) e->first = e->point2;
    if (Is(e, UL2, DDL) && e->point2 > 0) e->last = e->point2;
    if (!HasPoint(e)) continue;
    if (Is(e, UD, UU)) JoinArc(low, e);
    if (Is_IU_or_ID(e)) JoinTip(low, e);
  }
}

// Ends that run out level.
void ConvertTip(low_type* low, SPEC_TYPE* e) {
  const int16_t* x = low->x;
  const int a = e->first, b = e->last;
  const bool beg = e->mark == BEG, upper = e->shape == IU;
  // The outer end of the tip, or its middle if bit 0x02 is set, shows which way the pen ran.
  const int m = e->extra & 0x02 ? Middle(e) : beg ? a : b;
  const bool right = beg ? x[m] < x[b] : x[a] < x[m];
  const bool far_left = upper && beg && !right;
  if (far_left) {
    // An upper beginning that runs to the left needs more than 14 units of width and skips the
    // tests of length and slope below.
    if (x[m] - x[b] <= 14) return;
  } else {
    if (b - a <= 4) return;
    // Five to nine points are too few to trust the slope alone, so the path to the neighbouring
    // turn must also bend by at least 21.
    if (b - a < 10) {
      const SPEC_TYPE* n = beg ? e->next : e->prev;
      if (!n || n == low->specl) return;
      const int at = HasPoint(n) ? n->point1 : Middle(n);
      if (std::abs(CurvMeasure(x, low->y, beg ? m : at, beg ? at : m, -1)) < 21) return;
    }
    if (std::abs(cos_horizline(a, b, x, low->y)) <= 84) return;
  }
  // The arc opens to the side where the stroke goes on.
  const bool leftmost = beg == right;
  // The arc's point is its outermost one in x, and the element is cut there. If none is found, the
  // new shape and place stay but the bounds are left alone.
  const int k = leftmost ? ixMin(a, b, x, low->y) : ixMax(a, b, x, low->y);
  e->shape = upper ? (leftmost ? UUT1 : UUT2) : (leftmost ? UDT1 : UDT2);
  e->place = static_cast<uint8_t>(MidPointHeight(e, low) | (right == upper ? kTurnClockwise : kTurnCounter));
  if (k < 0) return;
  e->point1 = static_cast<int16_t>(k);
  (beg ? e->first : e->last) = e->point1;
}

void conv_sticks_to_arcs(low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if ((IsBegTip(e) || IsEndTip(e)) && !(e->extra & 0x11)) ConvertTip(low, e);
  }
}

}  // namespace

int lk_duga(low_type* low) {
  if (low->rc->rec_mode == kDigitsOnly) prevent_arcs(low);
  arcs_processing(low);
  // This must follow the joining: it turns IU and ID ends into arcs with tails, which IsTip would
  // no longer recognise as hooks.
  conv_sticks_to_arcs(low);
  del_before_after_circles(low);
  delete_CROSS_elements(low);
  check_IUb_IDf_small(low);
  delete_UD_before_DDL(low);
  return 0;
}

}  // namespace lowlevel
