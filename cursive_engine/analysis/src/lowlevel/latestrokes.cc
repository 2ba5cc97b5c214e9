// The last look at the list: strokes that were written late, and turns that two strokes share.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/placement.h"
#include "lowlevel/shapes.h"
#include "lowlevel/steps.h"

namespace lowlevel {
namespace {

constexpr uint8_t kReversed = 0x20;  // `extra` of a stick that was written upward
constexpr uint8_t kSettled = 0x28;   // reversed, or its stroke was cut

// JoinDots passes over an ST with extra set, so extra is cleared for the new dot to take part.
void ConvertToDot(SPEC_TYPE* e, int place) {
  RefreshElem(e, DOT, ST, static_cast<uint8_t>(place));
  e->extra = 0;
}

// A short stick alone above the line is the dot of an i.
void conv_top_elem_to_ST(low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    SPEC_TYPE* n = e->next;
    if (!Is(e, IU, ID) || Zone(e) > 4 || !Is(e->prev, ZZ2)) continue;
    if (NULL_or_ZZ_this(n)) {
      ConvertToDot(e, 2);
    } else if (Is(n, IU, ID) && n->shape != e->shape && Zone(n) <= 4 && NULL_or_ZZ_after(n)) {
      const SPEC_TYPE* after = n->next ? n->next->next : nullptr;
      if (Is(after, ST) && Zone(after) > 6) continue;
      _RECT box;
      GetTraceBox(low->x, low->y, e->first, n->last, &box);
      // The stroke has to be at least twice as high as wide: 5 by 10 becomes a dot, 6 by 10 stays.
      if (2 * (box.right - box.left) > box.bottom - box.top) continue;
      e->last = n->last;
      ConvertToDot(e, MidPointHeight(e, low));
      DelFromSPECLList(n);
    }
  }
}

// A pen that touches down several times for a dot makes one.
void JoinDots(low_type* low) {
  constexpr int kApart = 10;
  const int16_t *x = low->x, *y = low->y;
  // Each touch is compared with the first one: of touches 8 and 16 away from it the nearer goes
  // and the farther stays, even if those two are close. The walk goes on from n after its removal,
  // so DelFromSPECLList has to leave its next link alone.
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->shape != ST || e->extra) continue;
    const int i = Middle(e);
    for (SPEC_TYPE* n = e->next; n && (IsAnyBreak(n) || n->shape == ST); n = n->next) {
      const int j = Middle(n);
      if (n->shape == ST && !n->extra && Distance8(x[i], y[i], x[j], y[j]) < kApart) DelFromSPECLList(n);
    }
  }
}

// Sticks written upward are stored like those written downward.
void redirect_sticks(low_type* low) {
  const int16_t *x = low->x, *y = low->y;
  for (SPEC_TYPE* e = low->specl->next; e && e->next; e = e->next) {
    SPEC_TYPE* n = e->next;
    if (e->mark != BEG || e->shape != ID || e->extra & 0x09 || e->prev->mark == BEG) continue;
    if (n->mark != END || n->shape != IU || n->extra & 0x08 || IsMark(n->next, END)) continue;
    if (!HasPoint(e) || !HasPoint(n)) continue;
    const int a = e->point1, b = n->point1;
    // A curved stroke passes only if it is steep: with 29 between the ends in y, they may lie at
    // most 9 apart in x. A nearly straight one passes at any slant.
    if (std::abs(CurvMeasure(x, y, a, b, -1)) > 2 && std::abs(x[b] - x[a]) >= (std::abs(y[a] - y[b]) + 1) / 3) continue;
    // Shapes and zones change places while the points stay, so the list reads top then bottom and
    // the indices still run in time. The flag keeps JoinBottoms and JoinTops away from the pair.
    e->shape = IU;
    n->shape = ID;
    const int zone = Zone(e);
    SetZone(e, Zone(n));
    SetZone(n, zone);
    e->extra = n->extra = kReversed;
  }
}

// The end of a high simple stroke; null if it is a letter.
SPEC_TYPE* EndOfSimpleStroke(SPEC_TYPE* e) {
  // Needs an END mark before the next break. Angles, movements and STR may lie in any zone, the
  // other permitted shapes only down to zone 7.
  for (; !NULL_or_ZZ_this(e); e = e->next) {
    if (!IsAnyAngle(e) && !IsAnyMovement(e) && e->shape != STR &&
        (Zone(e) > 7 || !(Is(e, IU, ID, UU, UD) || IsAnyArcWithTail(e)))) {
      return nullptr;
    }
    if (e->mark == END) return e;
  }
  return nullptr;
}

// A stroke written late and far left of the word's end is a bar.
void FindDelayedStroke(low_type* low) {
  const int16_t *x = low->x, *y = low->y;
  for (SPEC_TYPE* s = low->specl->next; s; s = s->next) {
    if (s->mark != BEG || s->first <= 1) continue;
    const SPEC_TYPE* e = EndOfSimpleStroke(s);
    if (!e) continue;
    _RECT box;
    GetTraceBox(x, y, s->first, e->last, &box);
    const int right = ixMax(s->first, e->last, x, y), before = ixMax(0, s->first - 1, x, y);
    if (right < 0 || before < 0) continue;
    const bool german = low->rc->language == kGerman;
    const int r1 = german ? Upright(low, right) : x[right], r0 = german ? Upright(low, before) : x[before];
    // With a step of 20 and earlier writing up to 200, a stroke that reaches 180 stays and one
    // that reaches only 179 becomes a bar.
    if (r0 <= r1 + low->writing_step) continue;
    s->shape = XT;
    SetZone(s, HeightInLine((box.top + box.bottom) / 2, low));
    s->last = e->last;
    s->extra = 0;
    Attach2ndTo1st(s, e->next);
    SPEC_TYPE* c = find_CROSS(low, s->first, s->last);
    if (!c || CrossInTime(c + 1, s)) continue;
    // The new mark also takes the pair out of FindCrossing's reach, which wants CROSS on both, so
    // no later stroke gets the same crossing.
    c[0].mark = c[1].mark = HATCH_CROSS;
    c[0].next = c + 1;  // both left the list
    CheckInsertCrossing2ndAfter1st(low, s, c);
  }
}

// In a run of marks, dots come before bars and high bars before low ones.
void SortXT_ST(low_type* low) {
  const int16_t* y = low->y;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->shape != XT) continue;
    SPEC_TYPE* before = e->prev;
    SPEC_TYPE* last = e;
    for (SPEC_TYPE *q = e->next, *next; q && IsXTorST(q); q = next) {
      next = q->next;
      if (q->shape == ST) {
        Move2ndAfter1st(before, q);
        before = q;
        continue;
      }
      // An insertion sort on y, where smaller is higher. Bars at 40, 20, 30 become 20, 40 and then
      // 20, 30, 40; last remains the 40, and equal heights keep their order.
      SPEC_TYPE* at = last;  // bars so far are in order
      while (at != before && y[Middle(at)] > y[Middle(q)]) at = at->prev;
      if (at != last) {
        Move2ndAfter1st(at, q);
      } else {
        last = q;
      }
    }
    e = last;
  }
}

// The second stroke of an x, written after the word, comes behind the first. `e` is its end.
void PlaceX(low_type* low, SPEC_TYPE* e) {
  const int16_t* x = low->x;
  SPEC_TYPE* b = e->prev;
  if (!IsMark(b, BEG) || Zone(b) > 7 || Zone(e) < 7) return;
  if (!Is(b, IU) && !IsTurning(b, kTurnClockwise, UUT1) && !IsTurning(b, kTurnCounter, UUT2)) return;
  if (!Is(e, ID) && !IsTurning(e, kTurnClockwise, UDT1) && !IsTurning(e, kTurnCounter, UDT2)) return;
  SPEC_TYPE* p = b->prev;
  while (p && p != low->specl && (IsAnyBreak(p) || IsXTorST(p) || p->mark == HATCH_CROSS)) p = p->prev;
  if (!p || p == low->specl) return;
  SPEC_TYPE* q = b->prev;  // the break before it
  while (q != p && !IsAnyBreak(q)) q = q->prev;
  int16_t least, most;
  xMinMax(0, p->last, x, low->y, &least, &most);
  // The stroke is late only if its start, its end and its middle point all lie left of the
  // rightmost point written before.
  if (std::max({x[b->first], x[e->last], x[(b->first + e->last) / 2]}) >= most) return;
  const bool nordic = low->rc->language == kNorwegian || low->rc->language == kDanish;
  const SPEC_TYPE* c = nordic ? find_CROSSLowest(low, b->first, e->last) : find_CROSS(low, b->first, e->last);
  if (!c) return;
  const int at = c[1].last;
  // A crossing within the last two elements before the stroke means that it already stands behind
  // its partner.
  if (p->prev->first <= at && at <= p->last) return;
  // The first stroke comes to its bottom behind the crossing. One before it mostly is that of the letter before.
  const auto distance = [at](const SPEC_TYPE* s) { return s->last >= at ? s->last - at : 3 * (at - s->last); };
  SPEC_TYPE* g = nullptr;
  for (SPEC_TYPE* s = p; s != low->specl; s = s->prev) {
    const bool round = IsTurning(s, kTurnCounter, UD) || (nordic && IsTurning(s, kTurnCounter, UD2));
    if (!(round || Is(s, ID)) || Zone(s) <= 6) continue;
    // Points before the crossing count three times: with the crossing at 100, a bottom that ends
    // at 130 costs 30 and beats one at 88, which costs 36. On a tie the one nearer the end of the
    // list stays.
    if (!g || distance(s) < distance(g)) g = s;
  }
  // AddBreak comes last in the test, so no break is added when there is no bottom to go to or no
  // break before the stroke.
  if (!g || q == p || !AddBreak(low, e, ZZ4, 1, e->last, e->last)) return;
  SPEC_TYPE* brk = e->next;
  q->shape = ZZ3;
  // Break, stroke and new break move one behind the other: g h p q b e becomes g q b e brk h p.
  SPEC_TYPE* to = g;
  for (SPEC_TYPE* s : {q, b, e, brk}) {
    Move2ndAfter1st(to, s);
    to = s;
  }
}

// Signs, and the late strokes of other letters, may follow it.
void placement_X(low_type* low) {
  constexpr int kLastStrokes = 4;
  SPEC_TYPE* e = low->specl;
  while (e->next) e = e->next;
  SPEC_TYPE* ends[kLastStrokes];
  // The ends are collected before anything moves, since PlaceX relinks the list under such a walk;
  // they are then handled from the leftmost on.
  int count = 0;
  for (e = FindMarkLeft(e, END); e != nullptr && count < kLastStrokes; e = FindMarkLeft(e->prev, END))
    ends[count++] = e;
  while (count > 0) PlaceX(low, ends[--count]);
}

int PointDistance(const low_type* low, const SPEC_TYPE* a, const SPEC_TYPE* b) {
  // Without both points the answer is so large that a limit of a third of it, 10922, no longer
  // binds and the callers' fixed limit decides.
  if (!a || !b || !HasPoint(a) || !HasPoint(b)) return INT16_MAX;
  return Distance8(low->x[a->point1], low->y[a->point1], low->x[b->point1], low->y[b->point1]);
}

// Two strokes that end at the same bottom have it once.
void JoinBottoms(low_type* low, SPEC_TYPE* a) {
  SPEC_TYPE* b = a->next;
  while (b && (IsAnyBreak(b) || b->shape == IU)) b = b->next;
  if (!Is(b, ID) || b->mark != END || b->extra & kReversed) return;
  const int d = PointDistance(low, a->prev, b->prev);
  int err;
  const int c = CalcDistBetwXr(low->x, low->y, a->first, a->last, b->first, b->last, &err);
  // The gap must be under a third of the distance between the tops: tops 29 apart allow a gap of
  // 9, not 10, and 14 is the most in any case.
  if (c > 14 || c >= (d + 1) / 3) return;
  // If b ends a longer stroke, that stroke's bottom serves and a goes. Otherwise two single
  // strokes become one: b's top is the new end, a the turn in the middle, and the break behind a
  // goes.
  if (b->prev->mark != BEG) {
    DelFromSPECLList(a);
    return;
  }
  b->prev->mark = END;
  DelFromSPECLList(b);
  if (a->next && IsAnyBreak(a->next)) DelFromSPECLList(a->next);
  a->mark = MAX;
  SetTurn(a, kTurnCounter);
}

// The same for a top that one stroke leaves and the next one begins with.
void JoinTops(low_type* low, SPEC_TYPE* a) {
  const int16_t *x = low->x, *y = low->y;
  bool broken = false;
  SPEC_TYPE *n = a->next, *b = n;
  for (; b && !Is(b, IU, UU); b = b->next) {
    if (IsAnyBreak(b)) {
      broken = true;
    } else if (b->shape != ID && !(IsXTorST(b) && Zone(b) <= 9)) {
      return;
    }
  }
  if (a->mark == END && !(IsMark(a->prev, BEG) && Is(a->prev, UDT2, ID, UDT1))) return;
  SPEC_TYPE* c = b ? b->next : nullptr;
  if (!c || (b->mark != BEG && b->mark != MIN) || (b->shape == IU && b->extra & kReversed) || Zone(c) > 10) return;
  int d = INT16_MAX;
  const bool round = IsTurning(b, kTurnClockwise, UU);
  if (broken || round) {
    if (Is(n, ID) && Zone(n) < 8) return;
    if (round && std::abs(x[b->last] - x[b->first]) > 10) return;
    if (broken) {
      if (b->shape == UU || !Is(c, ID, UD)) return;
      const int i1 = ixMin(a->first, b->first - 1, x, y), i2 = ixMin(b->first, c->last, x, y);
      if (i1 < 0 || i2 < 0) return;
      if (x[i2] < x[i1]) {
        const SPEC_TYPE* z = c->next;
        if (c->mark == END) {
          if (std::abs(CurvMeasure(x, y, b->first, c->last, -1)) > 5) return;
        } else if (z && x[(c->first + b->first) / 2] < x[(a->first + n->first) / 2] &&
                   std::abs(CurvMeasure(x, y, b->first, z->last, -1)) > 5) {
          return;
        }
      }
      if (n->shape == ID) d = PointDistance(low, n, c);
    }
  }
  const int limit = Zone(a) > 2 && Zone(b) >= 3 ? 15 : 25;
  const bool point = b->shape == UU && HasPoint(b);
  int err;
  const int distance =
      CalcDistBetwXr(x, y, a->first, a->last, point ? b->point1 : b->first, point ? b->point1 : b->last, &err);
  if (distance >= limit || distance >= (d + 1) / 3) return;
  SPEC_TYPE* before = a->prev;
  DelFromSPECLList(a);
  // Marks that stood before a step behind n: M1 M2 n becomes n M1 M2, in their old order.
  while (IsXTorST(before) && before->next) {
    SPEC_TYPE* mark = before;
    before = before->prev;
    SwapThisAndNext(mark);
  }
  SPEC_TYPE* brk = b->prev;
  while (brk && IsXTorST(brk)) brk = brk->prev;
  if (!brk || brk == low->specl || !IsAnyBreak(brk)) return;
  // With a gone, the bottom n has to open the joined stroke. Top, bottom, break, top, bottom
  // becomes bottom, turn, bottom.
  if (n->mark == END) n->mark = BEG;
  DelFromSPECLList(brk);
  b->mark = MIN;
  SetTurn(b, kTurnClockwise);
}

void del_close_MAX_MIN(low_type* low) {
  // Both joins may take a out of the list, and the loop still reads its shape and next afterwards,
  // so a removed element has to keep them.
  for (SPEC_TYPE* a = low->specl->next; a && a->next; a = a->next) {
    if (a->extra & kSettled) continue;
    if (a->shape == ID && a->mark == END && IsMark(a->prev, BEG)) JoinBottoms(low, a);
    if (a->shape == IU && (a->mark == BEG || a->mark == END)) JoinTops(low, a);
  }
}

// Searches the array, not the list, so crossings count whether linked or not. A pair fills two
// neighbouring slots; the answer is the first, with its partner right behind it. Without a better
// one the lowest slot wins.
template <class Better>
SPEC_TYPE* FindCrossing(const low_type* low, int first, int last, Better better) {
  SPEC_TYPE* found = nullptr;
  const int from = low->uml_data ? std::max<int>(low->uml_data->cross_start, 1) : 1;
  for (int i = from; i + 1 < low->specl_len; i += 2) {
    SPEC_TYPE *c = low->specl + i, *p = c + 1;
    if (c->mark != CROSS || p->mark != CROSS) continue;
    // A merged loop has the points of both its passes.
    const bool in = c->first >= first && c->last <= last, partner_in = p->first >= first && p->last <= last;
    if (in && !partner_in && (!found || better(c, found))) found = c;
  }
  return found;
}

}  // namespace

SPEC_TYPE* find_CROSS(const low_type* low, int first, int last) {
  return FindCrossing(low, first, last, [](const SPEC_TYPE*, const SPEC_TYPE*) { return false; });
}

SPEC_TYPE* find_CROSSLowest(const low_type* low, int first, int last) {
  return FindCrossing(low, first, last,
                      [low](const SPEC_TYPE* a, const SPEC_TYPE* b) { return low->y[Middle(a)] > low->y[Middle(b)]; });
}

// The order matters: sticks become dots before JoinDots merges them, redirect_sticks sets the flag
// that del_close_MAX_MIN reads, and FindDelayedStroke makes its bars before SortXT_ST orders the
// marks.
int xt_st_zz(low_type* low) {
  const rc_type* rc = low->rc;
  const int classes = rc->mark_classes;
  conv_top_elem_to_ST(low);
  JoinDots(low);
  // Language and class bits must both allow a search. Class 9 meets the masks 0x0E and 0x08 but
  // not 0x04; class 2 meets the first alone.
  if (IsUmlautSupport(rc->language) && classes & 0x0E) find_umlaut(low);
  if (IsAngstremSupport(rc->language) && classes & 0x08) find_angstrem(low);
  if (IsRomance(rc->language) && classes & 0x04) find_numero(low);
  redirect_sticks(low);
  FindDelayedStroke(low);
  placement_XT_ST(low);
  InsertBreakBeforeRightKrest(low);
  FindDArcs(low);
  if (rc->line_mode == kTextMode) del_close_MAX_MIN(low);
  SortXT_ST(low);
  placement_X(low);
  FindMisplacedParentheses(low);
  del_ZZ_HATCH(low);
  CheckStrokesForDxTimeMatch(low);
  change_last_IU_height(low);
  make_different_breaks(low);
  AdjustZZ_BegEnd(low);
  CheckSequenceOfElements(low);
  return 0;
}

}  // namespace lowlevel
