// Sticks: where the pen went back on its own line, as at the foot of an n. The crossing search gives them as a pair of
// passes around the turn. Here each pair becomes one element with a shape, or nothing.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/prepare.h"
#include "lowlevel/shapes.h"
#include "lowlevel/steps.h"

namespace lowlevel {
namespace {

// About 28 units between the two ends of a pass.
constexpr int kShortPass = 800;  // squared length

int PointHeight(const low_type* low, int i) { return HeightInLine(low->y[i], low); }

SPEC_TYPE* SkipCrossBefore(SPEC_TYPE* e) {
  while (IsMark(e, CROSS)) e = e->prev;
  return e;
}

bool IsCrossingOrAngle(const SPEC_TYPE* e) { return IsAnyCrossing(e) || IsAnyAngle(e); }

// Gives back e itself when it is already plain, so callers that want a neighbour pass e->next or
// e->prev.
SPEC_TYPE* FirstPlain(SPEC_TYPE* e, bool after) {
  while (e && IsCrossingOrAngle(e)) e = after ? e->next : e->prev;
  return e;
}

// Positive when the first element's point is the deeper one, as y grows downward. Both elements
// need a valid point1, so callers test HasPoint first.
int DepthBetween(const low_type* low, const SPEC_TYPE* lower, const SPEC_TYPE* upper) {
  return low->y[lower->point1] - low->y[upper->point1];
}

// The partner behind the pair in the list is the earlier pass, so partner->first to pair->last
// spans both passes and the turn between them. The height of the highest point there shares
// `place` with the turn bit.
void SetPairShape(low_type* low, SPEC_TYPE* pair, uint8_t shape) {
  pair->shape = shape;
  pair->place = static_cast<uint8_t>(HeightInLine(TopOf(low, pair->next->first, pair->last), low) | kTurnClockwise);
}

// The stroke runs back to the left of all three turns before it goes down to c.
bool IsShapeDUR(const SPEC_TYPE* b, const SPEC_TYPE* a, const SPEC_TYPE* c, const SPEC_TYPE* lower,
                const low_type* low) {
  const int16_t* x = low->x;
  int16_t least, most;
  xMinMax(a->last + 1, c->first - 1, x, low->y, &least, &most);
  return least < x[a->last] && least < std::min(x[lower->first], x[lower->last]) && least < x[b->last];
}

// Tells three cases apart by the turns found within the pair: none, where the turn before must
// fit; an upper and a lower one, where a matching upper turn is sought on the far side of the
// lower; and a lower one alone, which needs upper turns on both sides and a further lower turn.
// The one deletion comes after all checks, so a false leaves the list unchanged.
bool IsStickDUR(SPEC_TYPE* pair, SPEC_TYPE* upper, SPEC_TYPE* lower, low_type* low) {
  if (PointHeight(low, pair->first) >= 10) return false;
  if (!lower) {
    if (upper) return false;
    const SPEC_TYPE* before = SkipAnglesBefore(pair);
    return IsTurning(before, kTurnClockwise, UU) && CrossInTime(before, pair->next);
  }
  if (upper) {
    // When the upper turn comes first it must run clockwise and its match is sought after the
    // lower one; otherwise it must run counterclockwise and the match is sought before. The two
    // upper points may differ by up to 39 units in height.
    const bool ahead = upper->first < lower->first;
    if (Turn(upper) != (ahead ? kTurnClockwise : kTurnCounter) || (!ahead && upper->shape == IU)) return false;
    SPEC_TYPE* n = FirstPlain(ahead ? SkipAnglesAfter(lower) : SkipAnglesBefore(lower), ahead);
    if (!(Is(n, UU) || (Is(n, IU) && Zone(lower) < 9)) || Turn(n) != OppositeTurn(upper)) return false;
    if (!HasPoint(upper) || !HasPoint(n) || std::abs(DepthBetween(low, upper, n)) >= 40) return false;
    DelFromSPECLList(n);
    return true;
  }
  SPEC_TYPE* b = SkipAnglesBefore(lower);
  SPEC_TYPE* a = FirstPlain(lower->next, true);
  if (!IsTurning(b, kTurnClockwise, UU) || !IsTurning(a, kTurnCounter, UU, IU)) return false;
  if (!HasPoint(lower) || !HasPoint(a) || !HasPoint(b)) return false;
  if (DepthBetween(low, lower, b) > 79 || DepthBetween(low, lower, a) > 79) return false;
  const SPEC_TYPE* c = FirstPlain(a->next, true);
  if (!IsTurning(c, kTurnCounter, UD) || !IsShapeDUR(b, a, c, lower, low)) return false;
  DelFromSPECLList(a);
  return true;
}

bool IsCrossDUR(SPEC_TYPE* lower, low_type* low) {
  if (!lower || !HasPoint(lower)) return false;
  SPEC_TYPE* b = FirstPlain(lower->prev, false);
  SPEC_TYPE* a = FirstPlain(lower->next, true);
  if (!IsTurning(b, kTurnClockwise, UU, IU) || !IsTurning(a, kTurnCounter, UU, IU)) return false;
  if (!HasPoint(a) || !HasPoint(b) || std::abs(DepthBetween(low, b, a)) > 39) return false;
  const SPEC_TYPE* c = FirstPlain(a->next, true);
  if (!IsTurning(c, kTurnCounter, UD) || !HasPoint(c)) return false;
  // The closing turn c must lie at least 28 units below both upper turns and 21 below the lower
  // one.
  if (DepthBetween(low, c, b) < 28 || DepthBetween(low, c, a) < 28 || DepthBetween(low, c, lower) < 21) return false;
  if (!IsShapeDUR(b, a, c, lower, low)) return false;
  // A counterclockwise UD keeps the upper turn before it, and IsDUR then gives the pair GS4
  // instead of DUR. The upper turn after it goes in either case.
  if (!IsTurning(lower, kTurnCounter, UD)) DelFromSPECLList(b);
  DelFromSPECLList(a);
  return true;
}

// Gives a level stick beside the end of a stroke its shape: which side of the stem it stands on.
bool EndIUIDNearStick(const SPEC_TYPE* end, SPEC_TYPE* partner, const int16_t* x, const int16_t* y) {
  if (!IsMark(partner, STICK) || partner->first > end->first) return false;
  SPEC_TYPE* stick = partner->prev;
  if (!stick || Middle(end) >= stick->last) return false;
  const int dx = std::abs(x[stick->last] - x[stick->first]), dy = std::abs(y[stick->last] - y[stick->first]);
  // Level means less than half as high as wide: with dx 20, dy 9 passes and 10 does not. A
  // vertical stick always fails, as dx / 2 is 0.
  if (dy >= dx / 2) return false;
  const auto skipped = [&](const SPEC_TYPE* e) {
    return IsAnyCrossing(e) || (IsAnyAngle(e) && std::abs(y[e->last] - y[partner->first]) <= 9) ||
           e->first >= partner->first;
  };
  SPEC_TYPE* r = stick->prev;
  while (r && skipped(r)) r = r->prev;
  if (!r || !r->prev) return false;
  // An element that runs on into the partner says little about the stem before it, so an earlier
  // one that has ended by then is preferred. If the search reaches the list's head, the first find
  // stays.
  if (r->last > partner->first) {
    SPEC_TYPE* earlier = r->prev;
    while (earlier && (skipped(earlier) || earlier->last > partner->first)) earlier = earlier->prev;
    if (earlier && earlier->prev) r = earlier;
  }
  // The farthest point between m, on the way to the stick, and the stick's start tells the side.
  // If it has the same x as that start, a point halfway back to m is used, so that the comparison
  // isn't a tie merely because of it.
  const int m = (partner->first + Middle(r)) / 2;
  const int k = iMostFarFromChord(x, y, m, stick->first);
  const int xk = x[k] == x[stick->first] ? x[(k + m) / 2] : x[k];
  const bool left = x[stick->first] <= xk;
  if (y[stick->first] < y[m]) {
    stick->shape = left ? UL2 : DUR;
  } else {
    stick->shape = left ? DDL : DR1;
  }
  return true;
}

// The turning points between the two passes.
struct Loop {
  // Upper turns count as iu or min and lower ones as id or max, depending on their shape; a turn
  // is never in both counts of its kind.
  int iu = 0, min = 0, id = 0, max = 0;
  SPEC_TYPE* last_min = nullptr;
  SPEC_TYPE* last_max = nullptr;
  SPEC_TYPE* stop = nullptr;

  // Walks back from the later pass until an element begins before `from`. Being the last seen,
  // last_min and last_max are the turns that stand first in the list. With `from` at INT16_MAX the
  // walk ends practically at once and the counts stay 0.
  Loop(const low_type* low, const SPEC_TYPE* stick, int from) {
    SPEC_TYPE* e = SkipCrossBefore(stick->prev);
    for (; e && e != low->specl && e->first >= from && e->mark != BEG; e = SkipCrossBefore(e->prev)) {
      if (e->mark == MIN) {
        ++(e->shape == IU ? iu : min);
        last_min = e;
      } else if (e->mark == MAX) {
        ++(e->shape == ID ? id : max);
        last_max = e;
      }
    }
    stop = e;
  }
  int uppers() const { return iu + min; }
  int lowers() const { return id + max; }
};

// The shape that the turns within a stick give it; 0 when none fits. False when the pair is to go.
bool Classify(low_type* low, SPEC_TYPE* s, const Loop& loop) {
  const int16_t *x = low->x, *y = low->y;
  SPEC_TYPE *p = s->next, *top = loop.last_min, *bottom = loop.last_max;
  const auto steep = [&](int a, int b) { return std::abs(cos_normalslope(a, b, low->slope, x, y)); };
  const auto set = [&](int shape, int zone) {
    s->shape = static_cast<uint8_t>(shape);
    SetZone(s, zone);
  };
  const int height = PointHeight(low, s->first);
  // End of the first third of the later pass: 30..38 gives 30 + 9 / 3 = 33. Its direction
  // separates a plain turn (IU, ID) from the shapes that depend on sides.
  const int third = s->first + (s->last + 1 - s->first) / 3;
  const auto extent = [&](const SPEC_TYPE* e) { return std::abs(x[e->first] - x[e->last]); };

  // With exactly one ID and one IU, the pair is either a DUR or superfluous. In the second case
  // both turns survive and get their directions here.
  if (loop.id == 1 && loop.iu == 1 && loop.max == 0 && loop.min == 0) {
    if (IsDUR(s, top, bottom, low)) return true;
    SetTurn(top, kTurnClockwise);
    SetTurn(bottom, kTurnCounter);
    return false;
  }
  if (loop.uppers() + loop.lowers() == 0) {
    if (!IsDUR(s, nullptr, nullptr, low)) set(x[s->first] <= x[s->last] ? GS3 : GS4, height);
  } else if (loop.lowers() == 0 && (loop.min == 1 || loop.iu == 1)) {
    if (is_DDL(s, top, low)) return true;
    if (steep(s->first, third) < (Zone(top) > 4 ? 75 : 85)) {
      set(IU, height);
      SetTurn(s, Turn(top));
    } else {
      // UL2 if the upper turn outlasts the later pass or its highest point lies left of where the
      // earlier pass began, DUR otherwise.
      const int k = extremum(MIN, top->first, top->last, y);
      set((loop.min == 1 && s->last < top->last) || x[k] < x[p->first] ? UL2 : DUR, height);
    }
  } else if (loop.uppers() == 0 && (loop.max == 1 || loop.id == 1)) {
    if (IsDUR(s, nullptr, bottom, low)) return true;
    if (steep(s->first, third) < 70) {
      set(ID, height);
      SetTurn(s, Turn(bottom));
    } else {
      set(x[p->first] < x[s->first] ? DR1 : DDL, height);
    }
  } else if (loop.max == 1 && loop.min == 1) {
    // The wider of the two turns decides which shape is tried. Equal widths try neither, and a
    // shape still 0 makes analize_sticks remove the pair.
    if (extent(top) > extent(bottom)) IsDUR(s, top, bottom, low);
    if (extent(top) < extent(bottom)) is_DDL(s, top, low);
  } else if ((loop.min == 2 && loop.lowers() == 1) || (loop.min == 1 && loop.id == 1)) {
    if (IsDUR(s, top, bottom, low) || Turn(top) == kTurnClockwise) return true;
    if (std::abs(y[Middle(top)] - y[Middle(bottom)]) <= 60) {
      set(UL2, HeightInLine(y[top->point1], low));
    } else {
      set(ID, HeightInLine(y[bottom->point1], low));
      SetTurn(s, Turn(bottom));
      // As IU the upper turn remains an upper one, and Clean leaves it in the list because the
      // stick is an ID.
      if (IsTurning(p->next, Turn(top), UU)) top->shape = IU;
    }
  } else if (loop.max == 1 && loop.iu == 1) {
    if (!is_DDL(s, top, low) && steep(s->first, s->last) > 70) set(x[s->last] > x[s->first] ? GS3 : GS4, Zone(top));
  }
  return true;
}

// Takes out what the stick stands for.
void Clean(low_type* low, SPEC_TYPE* s, int from) {
  // Removes the elements between the passes, except that an IU keeps lower turns and an ID keeps
  // upper ones. Afterwards q is the last element before the pair's span.
  SPEC_TYPE* q = SkipCrossBefore(s->prev);
  while (q && q != low->specl && q->first >= from && q->mark != BEG) {
    const bool stays = (s->shape == IU && Is(q, ID, UD)) || (s->shape == ID && Is(q, UU, IU));
    SPEC_TYPE* before = SkipCrossBefore(q->prev);
    if (!stays) DelFromSPECLList(q);
    q = before;
  }
  if (!q) return;
  // Taken before q moves back: linking an earlier q to r then drops everything passed over in one
  // step.
  SPEC_TYPE* r = q->next;
  if (s->shape == DUR) {
    if (q->shape == UU && q->last >= from && q->prev) q = q->prev;
    if (q->shape == ID && q->mark == BEG && q->last >= from && q->prev) q = q->prev;
    Attach2ndTo1st(q, r);
  } else if (s->shape == DDL && q->shape == UD && q->last >= from - 2) {
    Attach2ndTo1st(q->prev, r);
  }
  // The partner is still linked here, so mode 2 puts the angle behind it, and it follows the stick
  // directly once Merge has taken the partner out.
  if (Is(s, DUR, IU)) Restore_AN(low, s, 5, 2);
}

void Merge(low_type* low, SPEC_TYPE* s, const Loop& loop) {
  SPEC_TYPE* p = s->next;
  // Saved before s->first moves to the start of the earlier pass below. It marks where the later
  // pass began, unless a single matching turn gives a better point.
  s->point1 = s->first;
  const int turns = loop.uppers() + loop.lowers();
  // Clean has usually unlinked this turn by now; its point is read from the element itself, not
  // through the list.
  if (s->shape == IU && loop.iu == 1 && turns == 1) s->point1 = loop.last_min->point1;
  if (s->shape == ID && loop.id == 1 && turns == 1) s->point1 = loop.last_max->point1;
  if (Is(s, DUR, UL2, DDL)) s->point2 = p->last;
  s->first = p->first;
  DelFromSPECLList(p);
  SPEC_TYPE* n = s->next;
  if (n && CrossInTime(n, s)) {
    if (s->shape == DUR && n->shape == UU) DelFromSPECLList(n);
    if (s->shape == DDL && IsEndTip(n) && n->last <= s->last) DelFromSPECLList(n);
  }
  // Has to follow the widening of s->first, because the check looks for a pen lift just outside
  // the merged range.
  if (Is_IU_or_ID(s)) check_IU_ID_in_crossing(low, s);
}

}  // namespace

int TopOf(const low_type* low, int first, int last) {
  int16_t top, bottom;
  yMinMax(first, last, low->y, &top, &bottom);
  return top;
}

int BottomOf(const low_type* low, int first, int last) {
  int16_t top, bottom;
  yMinMax(first, last, low->y, &top, &bottom);
  return bottom;
}

// A STICK is judged by both turns, a CROSS by the lower one alone. On success neighbouring turns
// may already be gone from the list, so callers must not rely on links they read before.
bool IsDUR(SPEC_TYPE* pair, SPEC_TYPE* upper, SPEC_TYPE* lower, low_type* low) {
  const bool found = pair->mark == STICK   ? IsStickDUR(pair, upper, lower, low)
                     : pair->mark == CROSS ? IsCrossDUR(lower, low)
                                           : false;
  if (!found) return false;
  SetPairShape(low, pair, pair->mark == CROSS && IsTurning(lower, kTurnCounter, UD) ? GS4 : DUR);
  return true;
}

// Needs a clockwise UD shortly before the pair and a lower turn or falling end shortly after it,
// with the upper turn in between. Only shape and place of the pair change, and only on success.
bool is_DDL(SPEC_TYPE* pair, SPEC_TYPE* upper, low_type* low) {
  if (!upper) return false;
  const int16_t *x = low->x, *y = low->y;
  const SPEC_TYPE* p = pair->next;
  const SPEC_TYPE* n = p->next;
  while (n && (n->mark == STROKE || n->mark == CROSS || IsAnyAngle(n))) n = n->next;
  const bool falls = IsTurning(n, kTurnCounter, UD) || (Is(n, ID) && n->mark == END && x[n->first] < x[n->last]);
  // The following turn may begin up to 15 points after the pair: with pair->last at 60, 75 is
  // still near enough. Otherwise the element before the pair in the list has to be the lower turn.
  if (!falls || n->first > pair->last + 15) {
    n = pair->prev;
    if (!IsTurning(n, kTurnCounter, UD)) return false;
  }
  const SPEC_TYPE* q = upper->prev;
  while (q && (q->mark == CROSS || IsAnyAngle(q))) q = q->prev;
  if (!IsTurning(q, kTurnClockwise, UD) || q->last < p->first - 15) return false;
  const int yu = y[Middle(upper)], yq = y[Middle(q)], yn = y[Middle(n)];
  if (IsTurning(upper, kTurnCounter, UU) && Zone(upper) < 7 && std::abs(yu - yq) > 53 && Is(q->prev, IU) &&
      q->prev->mark == BEG) {
    return false;
  }
  if (low->rc->rec_mode != kDigitsOnly && x[Middle(upper)] >= x[Middle(q)]) return false;
  // The lower turn after the pair must be within 52 units in height of both the turn before and
  // the upper turn.
  if (std::abs(yn - yq) >= 53 || std::abs(yn - yu) >= 53) return false;
  SetPairShape(low, pair, DDL);
  return true;
}

void check_IU_ID_in_crossing(low_type* low, SPEC_TYPE* s) {
  SPEC_TYPE *n = s->next, *b = s->prev;
  while (IsMark(n, CROSS)) n = n->next;
  b = SkipCrossBefore(b);
  // No turn follows on this side: either something else stands there, or an IU or ID that is
  // itself the stroke's edge.
  const auto alone = [](const SPEC_TYPE* e, int edge) {
    return !Is(e, UD, UU, UD2, UU2) && (!Is(e, IU, ID) || e->mark == edge);
  };
  // At a stroke's start a lone stick becomes the BEG itself and replaces an old one at the same
  // point; the next branch mirrors this for END. If there is a turn beside it, the stick turns the
  // opposite way.
  if (IsLift(low, s->first - 1)) {
    if (alone(n, END)) {
      s->extra |= 0x01;
      s->mark = BEG;
      if (s->prev == b && IsMark(b, BEG) && b->first == s->first) DelFromSPECLList(b);
    } else {
      SetTurn(s, OppositeTurn(n));
    }
  } else if (IsLift(low, s->last + 1)) {
    if (alone(b, BEG)) {
      s->extra |= 0x01;
      s->mark = END;
      if (s->next == n && IsMark(n, END) && n->last == s->last) DelFromSPECLList(n);
    } else {
      SetTurn(s, OppositeTurn(b));
    }
  } else if (s->extra == 0) {
    // Going right over the top or left along the bottom is clockwise, the other two are
    // counterclockwise.
    const bool right = low->x[s->first] < low->x[s->last];
    SetTurn(s, right == (s->shape == IU) ? kTurnClockwise : kTurnCounter);
  }
}

void Restore_AN(low_type* low, SPEC_TYPE* at, int mask, int mode) {
  // Searches the array instead of the list, since the angle wanted has been unlinked. With mask 5,
  // extra 0x45 fits, 0x41 lacks a bit and 0x55 has the wrong upper half. The first fit is restored
  // and ends the search.
  for (int i = 1; i < low->specl_len; ++i) {
    SPEC_TYPE* e = low->specl + i;
    if (e->mark != ANGLE || (e->extra & mask) != mask || (e->extra & 0xF0) != 0x40 || !CrossInTime(e, at)) continue;
    // Linking one that is still there would make the list a ring. Its links don't tell: they outlive its removal.
    const SPEC_TYPE* linked = low->specl->next;
    while (linked && linked != e) linked = linked->next;
    if (linked) continue;
    e->shape = AN1;
    e->place = static_cast<uint8_t>(HeightInLine(low->y[e->point1], low));
    // With mask 5 this clears a bit that the mask demands, so the same angle is not restored
    // twice.
    e->extra ^= 0x01;
    Insert2ndAfter1st(mode == 2 && at->next ? at->next : at, e);
    return;
  }
}

// In each pair the later pass stands first in the list and its partner, the earlier pass, behind
// it; turns between them stand before both. Depending on position, length and these turns, the
// pair is merged into s or removed.
int analize_sticks(low_type* low) {
  const int16_t *x = low->x, *y = low->y;
  for (SPEC_TYPE* s = low->specl->next; s; s = s->next) {
    if (s->mark != STICK || !IsMark(s->next, STICK)) continue;
    SPEC_TYPE* p = s->next;
    SPEC_TYPE* end = FindMarkRight(s, END);
    if (Is(end, IU, ID) && EndIUIDNearStick(end, p, x, y)) {
      // EndIUIDNearStick sets just the shape, and the height has to be read before Merge moves
      // s->first.
      s->place = static_cast<uint8_t>(PointHeight(low, s->first));
      Merge(low, s, Loop(low, s, INT16_MAX));
      continue;
    }
    // A pair that goes keeps its own links, so the walk goes on behind its partner.
    const auto remove = [&] {
      DelCrossingFromSPECLList(s);
      s = p;
    };
    // A short later pass that ends with the stroke is no stick of its own. The end element keeps a
    // bit as a trace of it; below, a short earlier pass at the stroke's beginning is treated
    // likewise.
    if (end && s->last == end->last && DistanceSquare(s->first, s->last, x, y) < kShortPass) {
      end->extra |= 0x02;
      remove();
      continue;
    }
    const Loop loop(low, s, p->first);
    SPEC_TYPE* beg = loop.stop;
    if (IsMark(beg, BEG) && beg->first == p->first && DistanceSquare(p->last, p->first, x, y) < kShortPass) {
      if (loop.max == 1 || loop.id == 1) loop.last_max->extra |= 0x02;
      if (loop.min == 1 || loop.iu == 1) loop.last_min->extra |= 0x02;
      if (loop.uppers() + loop.lowers() == 0 && Is_IU_or_ID(beg)) beg->extra |= 0x02;
      remove();
      continue;
    }
    if (!Classify(low, s, loop) || s->shape == 0) {
      remove();
      continue;
    }
    // Clean comes first because it works while the partner is still linked; Merge then unlinks it.
    Clean(low, s, p->first);
    Merge(low, s, loop);
  }
  return 0;
}

// For each IU or ID that ends a stroke, the nearest pair before it that overlaps it in time gets
// its shape, and the search stops there whether or not one fits. It finds pairs only while both
// passes are in the list, so not after analize_sticks has merged them.
void CheckHorizSticks(low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (!Is_IU_or_ID(e) || !IsLift(low, e->last + 1)) continue;
    for (SPEC_TYPE* s = e->prev; s && s->mark != BEG; s = s->prev) {
      if (s->mark == STICK && IsMark(s->next, STICK) && CrossInTime(s, e)) {
        EndIUIDNearStick(e, s->next, low->x, low->y);
        break;
      }
    }
  }
}

int lk_cross(low_type* low) {
  analize_sticks(low);
  analize_circles(low);
  return del_inside_circles(low);
}

}  // namespace lowlevel
