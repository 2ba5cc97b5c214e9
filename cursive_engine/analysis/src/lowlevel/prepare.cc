/*
 * Turns the raw element list of a word into shaped elements, with a shape and a height for stroke
 * ends, turns and angles and with breaks between strokes. lk_begin runs the steps, and their order
 * matters: the thresholds feed the tests for bars and breaks, sorting puts a usable element beside
 * the ends of strokes, process_ZZ lets the ends absorb it, and angles are then judged against
 * those ends. The list headed by low->specl is changed in place, so a step that answers 1 leaves
 * it half done and stops the chain.
 */
#include "lowlevel/prepare.h"

#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"

namespace lowlevel {
namespace {

// Compared as a whole value, while the constants below are bits that can stand together.
constexpr uint8_t kDuplicate = 99;   // extra of a crossing that may be a part of another
constexpr uint8_t kSlashArc = 0x01;  // extra of a STROKE
constexpr uint8_t kCut = 0x08;       // extra: the stroke was cut here
constexpr uint8_t kJudged = 0x01;    // extra of an angle: not (yet) in the string

// A crossing is two neighbouring elements, one for each pass, so sorting has to move both
// together.
bool IsPair(const SPEC_TYPE* e) { return IsAnyCrossing(e) && e->next; }

// What Sort_specl accepts directly behind a BEG.
bool IsTurnOrMark(int mark) {
  switch (mark) {
    case MIN:
    case MAX:
    case MINX:
    case MAXX:
    case MIND1:
    case MAXD1:
    case MIND2:
    case MAXD2:
    case HATCH:
    case DOT:
      return true;
    default:
      return mark == 2 || mark == 4;
  }
}

// The shape of a stroke's end from what stands there; 0 for elements that can't.
uint8_t EndShape(const SPEC_TYPE* e) {
  switch (e->mark) {
    case MIN:
      return IU;
    case MAX:
      return ID;
    case STROKE:
      return e->extra & kSlashArc ? HM : STR;
    case HATCH:
      return XT;
    case DOT:
      return ST;
    default:
      return 0;
  }
}

int MidPoint(const SPEC_TYPE* e) { return (e->first + e->last) / 2; }

// The height of a turning point, or of a mark's middle.
int EndHeight(const SPEC_TYPE* e, const low_type* low) {
  return e->mark == MIN || e->mark == MAX ? HeightInLine(low->y[e->point1], low) : MidPointHeight(e, low);
}

// Takes out crossings of e's stroke that go back over the joint at point `lift`.
void RemoveCrossingsOver(SPEC_TYPE* e, int lift) {
  for (SPEC_TYPE* q = e->next; q && q->mark != END; q = q->next) {
    if ((q->mark != CROSS && q->mark != STICK) || !q->next) continue;
    // The pass listed first lies behind the joint and its partner before it. With lift 40 the pair
    // 45..50 and 30..35 goes, but 45..50 and 42..44 stays.
    if (q->first > lift && q->next->last < lift) DelCrossingFromSPECLList(q);
    q = q->next;
  }
}

// The break between two strokes, or their joint. Answers false when `e` left the list. `slot` is the element that the
// stroke before e no longer needs.
void BreakBefore(SPEC_TYPE* e, SPEC_TYPE* slot, low_type* low) {
  SPEC_TYPE* before = e->prev;
  bool passed_mark = false;
  // A mark between the strokes is stepped over, but it rules out a joint.
  for (; before && (IsXTorST(before) || before->mark == HATCH_CROSS); before = before->prev) passed_mark = true;
  // Without an END in front there is no gap to fill. That includes the word's first stroke, for
  // which slot is still null.
  if (!before || before->mark != END) return;
  const SPEC_TYPE* next = e;
  if (IsXTorST(e)) {
    passed_mark = true;
    while (next && (IsXTorST(next) || next->mark == HATCH_CROSS || next->mark == END)) next = next->next;
    if (!next || next->mark != BEG) next = e;
  }
  // A non-zero x right behind the END means that the trace runs on: the stroke was cut, the pen
  // not lifted.
  const bool cut = low->x[before->last + 1] != 0;
  const bool close = DistanceSquare(before->last, next->first, low->x, low->y) <= low->zz_dist_limit;
  if (!cut && close && !(low->rc->rec_flags & (kKeepStrokes | kDigitsInText)) && !passed_mark) {
    // Close ends that aren't both IU or ID get neither a break nor a joint; END and BEG stay side
    // by side.
    if (!Is_IU_or_ID(before) || !Is_IU_or_ID(e)) return;
    // An upper and a lower end make one continuous line, so both disappear; equal shapes go on to
    // get a break. The crossings go first, while e is still linked. No mark was passed, so e
    // stands directly behind `before`.
    if (before->shape != e->shape) {
      RemoveCrossingsOver(e, e->first - 1);
      DelThisAndNextFromSPECLList(before);
      return;
    }
  }
  // The element that the last END absorbed is used again, so a break needs no free place in the
  // list.
  InitSpeclElement(slot);
  RefreshElem(slot, DROP, cut ? ZZ4 : ZZ2, 7);
  if (cut) slot->extra = kCut;
  slot->first = before->last;
  slot->last = next->first;
  Insert2ndAfter1st(before, slot);
}

// `place` changes its meaning here: until now it told the kind of angle, from now on it holds the
// height.
void MakeAngle(SPEC_TYPE* a, int shape, int height) {
  a->extra &= static_cast<uint8_t>(~kJudged);
  a->shape = static_cast<uint8_t>(shape);
  a->place = static_cast<uint8_t>(height);
}

// An angle stands in the string unless a turning point beside it says the same.
void JudgeAngle(SPEC_TYPE* a, low_type* low) {
  const int16_t* x = low->x;
  const bool obtuse = a->place == 1;
  // How far off a neighbour still counts as touching. If the one before ends at point 40, an
  // obtuse angle may begin at 45, another at 40 at the latest.
  const int margin = obtuse ? 5 : 0;
  a->extra |= kJudged;

  SPEC_TYPE* before = a->prev;
  while (before && before->mark == CROSS && before->extra) before = before->prev;
  // Crossings are remembered for the touch test and then passed, so that `before` and `after` are
  // elements of another kind.
  const SPEC_TYPE* cross_before = nullptr;
  if (before && IsAnyCrossing(before)) {
    cross_before = before->prev && IsAnyCrossing(before->prev) ? before->prev : before;
    while (before && IsAnyCrossing(before)) before = before->prev;
  }
  SPEC_TYPE* after = a->next;
  const SPEC_TYPE* cross_after = nullptr;
  if (after && IsAnyCrossing(after)) {
    cross_after = after;
    while (after && IsAnyCrossing(after)) after = after->next;
  }
  if (!before || !after) {
    DelFromSPECLList(a);
    return;
  }
  const bool over_before = a->first <= before->last + margin, over_after = a->last >= after->first - margin;
  const bool behind = cross_after ? cross_after->first - margin <= a->last : over_after;
  const bool in_front = cross_before ? cross_before->last + margin >= a->first : over_before;
  const int plain_shape = (a->extra & 0xF0) == 0x80 ? AN2 : AN1;
  if (!behind && !in_front) {
    MakeAngle(a, plain_shape, MidPointHeight(a, low));
    return;
  }
  // Only a crossing touches the angle and stands for it; the bit left in `extra` tells which kind.
  // `cross` can't be null, since without a touching neighbour `behind` or `in_front` can only come
  // from a crossing.
  if (!over_before && !over_after) {
    const SPEC_TYPE* cross = cross_after ? cross_after : cross_before;
    a->extra |= cross->mark == STICK ? 0x04 : 0x02;
    DelFromSPECLList(a);
    return;
  }
  if (IsRomanceOrGerman(low->rc->language) &&
      ((over_before && before->extra & 0x01) || (over_after && after->extra & 0x01))) {
    MakeAngle(a, plain_shape, MidPointHeight(a, low));
    // Keeps the order of the trace: a corner that comes before the neighbour's middle goes in
    // front of it.
    if (a->shape == AN1 && a->point1 < MidPoint(before) && before->prev) Move2ndAfter1st(a, before);
    return;
  }

  const int corner = a->point1;
  SPEC_TYPE* other = nullptr;  // null: the neighbour stands for the angle
  if (over_before && over_after) {
    if (!obtuse && before->mark != BEG && after->mark != END) other = before;
  } else if (over_before) {
    // An obtuse angle needs the neighbour's bit 0x01 to get as far as the distance test. Another
    // gives way at once only to a BEG whose middle lies past the corner.
    const bool keep = obtuse ? before->extra & 0x01 : !(before->mark == BEG && MidPoint(before) > corner);
    if (keep) other = before;
  } else {
    const bool rightward = after->mark == END && after->shape == IU && x[after->last] > x[after->first];
    const bool keep = obtuse ? rightward || after->extra & 0x01 : !(after->mark == END && MidPoint(after) < corner);
    if (keep) other = after;
  }
  if (other) {
    int middle = MidPoint(other), limit = -1;
    if (other->mark == BEG || other->mark == END) {
      limit = 2;
    } else if ((other->mark == MAX || other->mark == MIN || other->mark == STROKE) &&
               x[other->last] > x[other->first]) {
      limit = 6;
      // Measures half the way to the arc's far end instead of the way to its middle. For a MIN at
      // 10..30 and a corner at 24, middle becomes (24 + 10) / 2 = 17; that is 7 points off, over
      // the limit of 6, and the angle stays. The true middle, 20, would be only 4 off.
      if (other->mark == MIN) middle = (corner + (middle < corner ? other->first : other->last)) / 2;
    }
    // A limit of -1, as for arcs that run leftward, drops the angle at any distance.
    if (limit >= 0 && std::abs(middle - corner) > limit) {
      MakeAngle(a, x[middle] <= x[corner] ? AN2 : AN1, HeightInLine(low->y[corner], low));
      // A BEG has to stay first in its stroke, so the angle remains behind it even if its corner
      // comes earlier.
      if (other == before && corner < middle && before->mark != BEG) Move2ndAfter1st(a, before);
      return;
    }
  }
  DelFromSPECLList(a);
}

}  // namespace

// Bounds in rising y, from the top down. A word that reaches past an outer bound pulls it half way
// to the word's own edge, and the three next to it are spread over the new distance d: with d = 90
// they lie 60, 30 and 15 from the line.
void DefLineThresholds(low_type* low) {
  const int top = low->box.top, bottom = low->box.bottom;
  int b[13] = {10054, 10081, 10107, 10121, 10152, 10170, 10179, 10197, 10227, 10241, 10267, 10294, INT16_MAX};
  if (top < b[0]) {
    b[0] = (top + b[0]) >> 1;
    const int d = kUpperLine - b[0];
    b[1] = kUpperLine - (2 * d + 1) / 3;
    b[2] = kUpperLine - (d + 1) / 3;
    b[3] = kUpperLine - (d + 3) / 6;
  }
  if (bottom > b[11]) {
    b[11] = (bottom + b[11]) >> 1;
    const int d = b[11] - kBaseLine;
    b[10] = kBaseLine + (2 * d + 1) / 3;
    b[9] = kBaseLine + (d + 1) / 3;
    b[8] = kBaseLine + (d + 3) / 6;
  }
  std::copy_n(b, 13, low->hz_bound);
  const bool numbers = low->rc->line_mode == kNumberMode;
  low->circle_limit = numbers ? 27 : 40;
  // Limits a squared distance: 400 allows a gap of 20, 200 one of about 14.
  low->zz_dist_limit = numbers ? 200 : 400;
}

int Sort_specl(SPEC_TYPE* head, int count) {
  if (count < 3) return 0;
  // Passes until nothing moves. Elements that begin at the same point keep their order.
  int left = count * count;
  for (bool moved = true; moved;) {
    moved = false;
    for (SPEC_TYPE* e = head->next; e;) {
      const bool pair = IsPair(e);
      SPEC_TYPE* next = pair ? e->next->next : e->next;
      if (!next) break;
      if (e->first <= next->first) {
        e = next;
        continue;
      }
      // A bound on the moves, so that a list that never settles ends in failure, not in an endless
      // loop.
      if (--left < 0) return 1;
      moved = true;
      SPEC_TYPE* after = IsPair(next) ? next->next : next;
      // e stays current and meets its new neighbour next, so it can sink a long way in one pass.
      if (pair) {
        MoveCrossing2ndAfter1st(after, e);
      } else {
        Move2ndAfter1st(after, e);
      }
    }
  }
  for (SPEC_TYPE* e = head->next; e; e = e->next) {
    if (e->mark == BEG) {
      // BEG goes ahead of everything that begins at its point, and the shortest turn or mark among
      // these comes directly behind it, where process_ZZ looks for the stroke's first shape.
      SPEC_TYPE* before = e->prev;
      while (before && before != head && before->first == e->first) before = before->prev;
      if (!before) return 1;
      if (before != e->prev) Move2ndAfter1st(before, e);
      SPEC_TYPE* best = nullptr;
      for (SPEC_TYPE* k = e->next; k && k->first == e->first; k = k->next) {
        if (IsTurnOrMark(k->mark) && (!best || k->last - k->first < best->last - best->first)) best = k;
      }
      if (!best) return 1;
      if (best != e->next) Move2ndAfter1st(e, best);
    } else if (e->mark == END) {
      // END goes behind the elements that end at its point, so that one of them stands right
      // before it to be absorbed.
      SPEC_TYPE* after = e;
      while (after->next && after->next->last == e->last) after = after->next;
      if (after != e) Move2ndAfter1st(after, e);
    }
  }
  return 0;
}

int Clear_specl(SPEC_TYPE* head, int count) {
  if (count < 4 || !head->next) return 1;
  for (SPEC_TYPE* e = head->next; e; e = e->next) {
    if (e->mark == BEG && e->next && e->next->mark == END) {
      DelThisAndNextFromSPECLList(e);
      // Goes on from the deleted element, whose link must therefore still lead back into the list.
      e = e->next;
    }
  }
  bool in_stroke = false;
  for (const SPEC_TYPE* e = head->next; e; e = e->next) {
    if (e->mark != BEG && e->mark != END) continue;
    // BEG and END have to alternate, beginning with BEG.
    if (in_stroke != (e->mark == END)) return 1;
    in_stroke = !in_stroke;
  }
  return in_stroke || !head->next;
}

int init_proc_XT_ST_CROSS(low_type* low) {
  const int16_t *x = low->x, *y = low->y;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    const auto width = [&] { return std::abs(x[e->last] - x[e->first]); };
    if (e->mark == HATCH) {
      // Collects the bar's crossings from the strokes after it and puts them right behind it,
      // which is what the test for a dot then looks at. `next` is taken first because the move
      // changes q's links.
      for (SPEC_TYPE* q = FindMarkRight(e, BEG); q;) {
        if (q->mark != HATCH_CROSS || !q->next) {
          q = q->next;
          continue;
        }
        SPEC_TYPE* next = q->next->next;
        if (FirstBelongsTo2nd(q->next, e)) MoveCrossing2ndAfter1st(e, q);
        q = next;
      }
      const bool crosses = e->next && e->next->mark == HATCH_CROSS;
      if (low->rc->rec_mode != kDigitsOnly && !crosses && y[MidPoint(e)] < kUpperLine && width() < 31) e->mark = DOT;
    } else if (e->mark == CROSS && e->next) {
      SPEC_TYPE* partner = e->next;
      if (e->extra == kDuplicate) {
        // Looks through the whole stroke for another crossing whose two passes take in both of
        // these.
        for (SPEC_TYPE* q = FindMarkLeft(e, BEG); q && q->mark != END; q = q->next) {
          if ((q->mark != CROSS && q->mark != STICK) || !q->next) continue;
          if (q != e && FirstBelongsTo2nd(e, q) && FirstBelongsTo2nd(partner, q->next)) {
            DelCrossingFromSPECLList(e);
            break;
          }
          q = q->next;
        }
      }
      e = partner;
    } else if (e->mark == DOT) {
      // The reverse case: a wide, level mark low in the line is a bar. Needs hz_bound, hence
      // DefLineThresholds before.
      if (y[MidPoint(e)] >= low->hz_bound[5] && width() >= 30 && std::abs(y[e->last] - y[e->first]) <= 5) {
        e->mark = HATCH;
        e->point1 = e->point2 = kNone;
      }
    } else if (e->mark == END) {
      const auto can_end = [](const SPEC_TYPE* q) {
        return q->mark != ANGLE && q->mark != STROKE && q->mark != CROSS && q->mark != STICK;
      };
      // process_ZZ takes an END's shape from the element before it. If that one isn't suitable,
      // the nearest suitable one to the left is moved there; reaching the BEG without one is a
      // failure.
      if (can_end(e->prev)) continue;
      SPEC_TYPE* turn = e->prev;
      while (turn && (can_end(turn) ? turn->mark == HATCH_CROSS : true)) turn = turn->prev;
      if (!turn || turn->mark == BEG || !turn->prev) return 1;
      Move2ndAfter1st(e->prev, turn);
    }
  }
  return 0;
}

int process_ZZ(low_type* low) {
  SPEC_TYPE* slot = nullptr;
  for (SPEC_TYPE *e = low->specl->next, *next; e; e = next) {
    next = e->next;
    if (e->mark == END) {
      SPEC_TYPE* last = e->prev;
      e->shape = EndShape(last);
      if (!e->shape) {
        DelFromSPECLList(e);
        continue;
      }
      // END now covers the absorbed element from its first point on, and its turn bits survive
      // beside the new height.
      e->first = last->first;
      e->point1 = last->point1;
      e->place = static_cast<uint8_t>((e->place & kTurnBits) | EndHeight(last, low));
      DelFromSPECLList(last);
      slot = last;
    } else if (e->mark == BEG) {
      SPEC_TYPE* first = e->next;
      while (first && first->mark != END && !EndShape(first)) first = first->next;
      if (!first || first->mark == END) return 1;
      e->shape = EndShape(first);
      e->last = first->last;
      e->extra = first->extra;
      e->point1 = first->point1;
      e->place = static_cast<uint8_t>(EndHeight(first, low));
      next = first->next;
      // Unlinks the absorbed element together with anything between it and the BEG.
      Attach2ndTo1st(e, next);
      // Comes after `extra` is copied, which would wipe the bit, and before BreakBefore, which may
      // put a break between e and the earlier END.
      if (e->first > 0 && low->x[e->first - 1] != 0) {
        e->extra |= kCut;
        if (Is_IU_or_ID(e->prev)) e->prev->extra |= kCut;
      }
      // May take e out of the list; the loop goes on from `next`, fetched above.
      BreakBefore(e, slot, low);
    }
  }
  return 0;
}

int process_AN(low_type* low) {
  for (SPEC_TYPE *e = low->specl->next, *next; e; e = next) {
    // Fetched first, since JudgeAngle may delete e.
    next = e->next;
    if (e->mark == ANGLE) JudgeAngle(e, low);
  }
  return 0;
}

int process_curves(low_type* low) {
  const int16_t *x = low->x, *y = low->y;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->mark == MAX || e->mark == MIN) {
      const int tip = extremum(e->mark, e->first, e->last, y);
      const bool pointed = cos_vect(tip, e->first, tip, e->last, x, y) >= 50;
      const bool lower = e->mark == MAX;
      // y grows downward, so a lower turn run from right to left is clockwise, and an upper one
      // from left to right.
      const bool clockwise = lower ? x[e->first] > x[e->last] : x[e->first] < x[e->last];
      e->shape = lower ? (pointed ? ID : UD) : (pointed ? IU : UU);
      e->place = static_cast<uint8_t>(HeightInLine(y[e->point1], low) | (clockwise ? kTurnClockwise : kTurnCounter));
    } else if (e->mark == STROKE) {
      e->shape = EndShape(e);
      if (e->shape == HM) e->point1 = static_cast<int16_t>(MidPoint(e));
      e->place = static_cast<uint8_t>(MidPointHeight(e, low));
    }
  }
  return 0;
}

int extremum(int kind, int from, int to, const int16_t* y) {
  if (kind != MIN && kind != MAX) return 0;
  if (from > to) return from;
  int best = from;
  for (int i = from + 1; i <= to; ++i) {
    if (kind == MIN ? y[i] < y[best] : y[i] > y[best]) best = i;
  }
  // On a level stretch the answer is its middle: with equal lowest points 11, 12 and 13, end is 14
  // and (11 + 14) / 2 = 12. Of two equal points it is the later.
  int end = best + 1;
  while (end <= to && y[end] == y[best]) ++end;
  return (best + end) / 2;
}

int lk_begin(low_type* low) {
  DefLineThresholds(low);
  if (Sort_specl(low->specl, low->specl_len) || init_proc_XT_ST_CROSS(low) || process_ZZ(low)) return 1;
  process_AN(low);
  process_curves(low);
  low->writing_step_state = static_cast<int16_t>(DefineWritingStep(low, &low->writing_step, true));
  return 0;
}

int get_last_in_specl(low_type* low) {
  if (low->specl_len < 1) return 1;
  const SPEC_TYPE* e = low->specl;
  while (e->next) e = e->next;
  // The elements lie in one array but are linked in another order, so the tail's index has to be
  // worked out from its address.
  const auto index = e - low->specl;
  if (index >= low->specl_len) return 1;
  low->specl_last = static_cast<int16_t>(index);
  return 0;
}

}  // namespace lowlevel
