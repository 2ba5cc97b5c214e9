/*
 * Finds where the pen swings out sideways between an upper and a lower turn. SideExtr does the
 * measuring and names the kind of swing. FindSideExtr uses it on plain MIN and MAX elements to
 * stretch turns at the ends of strokes, while PostFindSideExtr needs elements that already have
 * shapes and heights and puts new angles among them. For the latter, a Pair takes two turns,
 * corrects the answer for upstrokes and changes the list between them. The language decides how
 * fine a swing still counts.
 */
#include "lowlevel/sides.h"

#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/placement.h"
#include "lowlevel/shapes.h"
#include "lowlevel/steps.h"

namespace lowlevel {
namespace {

bool HasFineSides(const low_type* low) { return IsRomanceOrGerman(low->rc->language); }
// Portuguese follows only some of these rules.
bool HasFinestSides(const low_type* low) { return HasFineSides(low) && low->rc->language != kPortuguese; }

// AN3 and AN4, which the Pair adds itself, are not in this set, so a walk stops at them.
bool IsRealAngleOrPoint(const SPEC_TYPE* e) { return Is(e, AN1, AN2, XT, ST); }

// The starting element is not tested. Going forward the result is null at the end of the list;
// going back it may be the list's head, which callers compare with low->specl.
template <class Skip>
SPEC_TYPE* Walk(SPEC_TYPE* e, SPEC_TYPE* SPEC_TYPE::*link, Skip skip) {
  if (!e) return e;
  do e = e->*link;
  while (e && skip(e));
  return e;
}

int Sign(int v) { return (v > 0) - (v < 0); }

// Whether a piece swings out far enough and to one side only. In line units, so that size doesn't matter.
bool IsSwing(const low_type* low, int i1, int p, int i2, int least_height) {
  const int16_t *x = low->x, *y = low->y;
  int err = 0;
  // The triangle over the chord stands for height times width, which saves a division. The area
  // under the curve must stay below four thirds of it: under 120 for a triangle of 90.
  const int64_t triangle = std::abs(TriangleSquare(x, y, i1, p, i2));
  return triangle >= int64_t{least_height} * Distance8(x[i1], y[i1], x[i2], y[i2]) &&
         std::abs(ClosedSquare(x, y, i1, i2, &err)) < triangle + (triangle + 1) / 3;
}

// Whether anything but marks stands between two elements; corners count unless they share points with lo..hi.
bool IsSmthRelevant_InBetween(const SPEC_TYPE* a, const SPEC_TYPE* b, int lo, int hi) {
  for (const SPEC_TYPE* e = a->next; e && e != b; e = e->next) {
    // A corner on the same points is no obstacle, since it may be the older one that Process takes
    // out after the insertion.
    const bool corner = Is(e, AN1, AN2) && e->first <= hi && e->last >= lo;
    if (!IsXTorST(e) && e->shape != HM && !corner) return true;
  }
  return false;
}

bool BeginsStroke(const low_type* low, const SPEC_TYPE* e) {
  return e->mark == BEG || !e->prev || e->prev == low->specl || IsAnyBreak(e->prev);
}

// Two consecutive turns and what is between them.
struct Pair {
  low_type* low;
  const int16_t* x;
  const int16_t* y;
  SPEC_TYPE* a;
  SPEC_TYPE* b;
  bool up;
  int from = 0, to = 0;  // points
  int kind = 0;          // as SideExtr answers
  int side = 0;
  // Set by FindHiddenLoop. It keeps Relax from changing the kind again and answers Bulges without
  // measuring.
  bool hidden = false;

  int Extreme(const SPEC_TYPE* e, bool highest) const {
    return highest ? iYup_range(y, e->first, e->last) : iYdown_range(y, e->first, e->last);
  }
  static bool IsPass(const SPEC_TYPE* e) { return e->shape == IU && (e->mark == CROSS || e->mark == STICK); }

  // The middle of a turn, or its tip when that lies on the side of the other one.
  int Tip(const SPEC_TYPE* e, bool highest, int direction) const {
    const int m = Middle(e), tip = Extreme(e, highest);
    // Direction is 1 for the first turn and -1 for the second. With points 30 to 50 and middle 40,
    // a tip at 44 is used for the first turn but not for the second.
    if (tip == INT16_MAX || (tip - m) * direction <= 0) return m;
    const int width = std::abs(x[e->last] - x[e->first]);
    // On a wide, flat top the highest point can be anywhere along it, so the middle is steadier.
    const bool level = Is(e, UU, UUT1, UUT2) && 2 * width >= std::abs(y[tip] - y[e->first]) &&
                       2 * width >= std::abs(y[tip] - y[e->last]);
    return level ? m : tip;
  }

  void FindEnds() {
    // Shapes listed here are left at their last point, or entered at their first, instead of at a
    // tip.
    from = Is(a, GD, GU, GS1, UL2, DDL) || IsPass(a) ? a->last : Tip(a, !up, 1);
    const bool at_first = Is(b, GD, GU, GS1, DUR, DR1) || IsPass(b) || (b->shape == UR2 && HasFineSides(low));
    to = at_first ? b->first : Tip(b, up, -1);
  }

  int Distance(int i, int j) const { return Distance8(x[i], y[i], x[j], y[j]); }

  // An upstroke that turns in its middle.
  void Rescue() {
    if (kind != 0 || !IsTurning(a, kTurnCounter, ID, UD, UDT1, UD2) || b->shape == UU2 || Is(b->next, CDL)) return;
    const int d1 = Distance(from, side), d2 = Distance(to, side);
    // The side point needs some distance from both ends: with 90 on one side, at least 30 on the
    // other.
    if (d1 < (d2 + 1) / 3 || d2 < (d1 + 1) / 3 || CurvMeasure(x, y, from, to, side) <= 0) return;
    const int m = (from + side) / 2;
    // The bend is taken from halfway down the upstroke, so that the curve near the turn decides;
    // if that point is too close to give a direction, the lower end serves.
    const int back = Distance(m, side) > (d2 + 2) / 4 ? m : from;
    if (cos_vect(side, back, side, to, x, y) >= -60) kind = 4;
  }

  // A loop that was left open: the upstroke passes the top before it on the left.
  void FindHiddenLoop() {
    if (kind == 1 || kind == 3 || kind == 5 || !IsTurning(a, kTurnCounter, ID, UD, UD2)) return;
    if (kind == 0 && Turn(b) != kTurnClockwise) return;
    const SPEC_TYPE* p = SkipRealAnglesAndPointsBefore(a);
    if (b->shape == UR2 || b->mark == END || !b->next || b->next->mark == END) return;
    if (!p || p == low->specl || !IsUpperElem(p) || !BeginsStroke(low, p)) return;
    const int k = ixMax(p->first, p->last, x, y), bottom = Extreme(a, false), top = Extreme(b, true);
    if (k <= 0 || bottom == INT16_MAX || top == INT16_MAX) return;
    const int j = iClosestToY(y, from, top, y[k]);
    const int d = y[bottom] - y[k];
    // The bowl has to be more than 40 deep, and j must have climbed more than two thirds of the
    // depth.
    if (d <= 40 || j <= 0 || y[bottom] - y[j] <= std::max(40, (2 * d + 1) / 3)) return;
    if (kind == 0 && d <= (2 * (y[bottom] - y[top]) + 1) / 3) return;
    int err = 0;
    const int64_t area = ClosedSquare(x, y, k, j, &err);
    if (err) return;
    // Area over depth is the bowl's mean width; the sign admits one direction of turning. It must
    // clearly exceed the opening at the top: with depth 100 and gap 20, h has to be above 30.
    const int64_t h = -area / d;
    const int gap = x[j] - x[k] + SlopeShiftDx(y[j] - y[k], low->slope);
    if (h <= 13 || h <= d / 6 || h <= gap * 3 / 2) return;
    hidden = true;
    kind = 4;
    // Puts the side point just before the end. With to at 60, side is 59 and InsertSide's third
    // point is also 59, so the angle covers a single point.
    if (side < to) side = to - 1;
  }

  // Languages with accents tell more letters by their sides.
  void Relax() {
    if (hidden || !HasFineSides(low) || (kind != 0 && kind != 5) || Is(b, GS4, GU, GS1)) return;
    if (!(a->shape == ID && a->mark == STICK) && !IsTurning(a, kTurnCounter, ID, UD) && !Is(a, DR1, DDL, GS2, GS4)) {
      return;
    }
    const SPEC_TYPE* n = SkipRealAnglesAndPointsAfter(b);
    // Goes on if b ends the stroke, nothing follows, or the stroke ends after a short descent.
    // After an upstroke 90 high, a descent of 60 or more is too long.
    if (b->mark != END && n && (n->mark != END || y[Middle(n)] - y[to] >= (2 * (y[from] - y[to]) + 1) / 3)) return;
    // Kind 5 is a weak swing that counts only if this function accepts it. Left at 5, it matches
    // neither end in InsertSide and adds nothing.
    if (kind == 5) {
      kind = 3;
    } else if (CurvMeasure(x, y, from, to, side) > 1 || CurvMeasure(x, y, (side + from) / 2, to, side) > 1 ||
               ComesBack()) {
      kind = 4;
    }
  }
  bool ComesBack() const {
    const SPEC_TYPE* p = SkipRealAnglesAndPointsBefore(a);
    if (!p || p == low->specl || !(IsUpperElem(p) || p->shape == HM)) return false;
    const int q = (from + Middle(p)) / 2;
    // Seen from the bottom, the way up and the way down must point almost the same way, at the
    // side point and again halfway to it: the pen retraces its path.
    if (cos_vect(from, side, from, q, x, y) <= 54) return false;
    if (cos_vect(from, (side + from) / 2, from, (q + from) / 2, x, y) <= 54) return false;
    // At the height of the upper end, the downstroke must not lie right of the upstroke's end. If
    // it has no point there, the retraced path is enough.
    const int j = iClosestToY(y, Middle(p), from, y[to]);
    return j < 0 || x[j] <= x[to];
  }

  // False when the pair is to be passed over.
  bool CheckUR2() {
    if (HasFineSides(low) || b->shape != UR2 || (kind != 4 && kind != 2)) return true;
    const SPEC_TYPE* n = SkipRealAnglesAndPointsAfter(b);
    const int k = n ? ixMin(b->last, n->last, x, y) : -1;
    if (k > 0 && x[side] > x[k]) kind = 0;
    // b[1] is the neighbour in the array, not in the list, which is why the array's end is checked
    // first.
    return !((b->mark == STICK || b->mark == CROSS) && b + 1 < low->specl + low->specl_len && b[1].first < side);
  }

  bool Bulges() const {
    int err = 0;
    return hidden || (ClosedSquare(x, y, from, to, &err) > 0 && !err);
  }
  // Whether the next letter's bottom is as high as this top.
  bool IsFlat(const SPEC_TYPE* lower, const SPEC_TYPE* upper) const {
    if (!lower || !IsLowerElem(lower)) return false;
    return std::abs(BottomOf(low, lower->first, lower->last) - TopOf(low, upper->first, upper->last)) <= 25;
  }

  // Null when no element is free. Process fills in the height and the side point afterwards.
  SPEC_TYPE* New(SPEC_TYPE* after, int shape, int first, int last) const {
    SPEC_TYPE* e = NewSPECLElem(low);
    if (!e) return nullptr;
    e->shape = static_cast<uint8_t>(shape);
    e->first = static_cast<int16_t>(first);
    e->last = static_cast<int16_t>(last);
    e->point2 = kNone;
    Insert2ndAfter1st(after, e);
    return e;
  }

  // An upstroke that swings near its top gets AN4 before b, and a downstroke that swings near its
  // top gets AN3 after a. Other cases go to InsertAngle.
  SPEC_TYPE* InsertSide(const SPEC_TYPE* last_new) const {
    const bool near_start = kind == 1 || kind == 3, near_end = kind == 2 || kind == 4;
    if (up && near_end && y[side] < y[from]) {
      // The angle reaches from the side point a third of the way to the turn: side 50 and to 80
      // give 50 to 60.
      const int t = (to + 1 + 2 * side) / 3;
      if (IsSmthRelevant_InBetween(a, b, side, t) || IsFlat(SkipRealAnglesAndPointsAfter(b), b) || !Bulges()) {
        return nullptr;
      }
      SPEC_TYPE* before = b->prev;
      SPEC_TYPE* e = New(before, AN4, std::min(side, t), std::max(side, t));
      // The angle belongs to the stroke, so it goes in front of a mark that stood before b.
      if (e && IsXTorST(before)) SwapThisAndNext(before);
      return e;
    }
    if (!up && near_start) {
      const SPEC_TYPE* p = SkipRealAnglesAndPointsBefore(a);
      const int t = (from + 1 + 2 * side) / 3;
      // If the angle just added on the way up stands before this top, a second one on the way down
      // is refused, so one top doesn't get both.
      if ((last_new && p == last_new) || IsSmthRelevant_InBetween(a, b, t, side) || IsFlat(p, a) || !Bulges()) {
        return nullptr;
      }
      SPEC_TYPE* e = New(a, AN3, std::min(t, side), std::max(t, side));
      if (!e) return e;
      if (Is(e->next, HM)) SwapThisAndNext(e);
      // Moves the mark from before the top to behind it, so that it doesn't part the top from what
      // precedes it.
      if (IsXTorST(a->prev)) SwapThisAndNext(a->prev);
      return e;
    }
    return InsertAngle(near_start, near_end);
  }

  SPEC_TYPE* InsertAngle(bool near_start, bool near_end) const {
    int shape = 0;
    if (up && near_start && HasFineSides(low) && x[from] < x[side]) shape = AN2;
    // Portuguese gets this corner only where the two turns make up a whole stroke.
    if (!up && near_end && x[side] < x[to] && (HasFinestSides(low) || IsWholeStroke())) shape = AN1;
    if (!shape) return nullptr;
    // The corner covers the side point and one neighbour on either side, held within the pair. The
    // loop then moves it past angles that begin earlier, so they stay ordered by point.
    SPEC_TYPE* e = New(a, shape, std::max(from, side - 1), std::min(to, side + 1));
    while (e && e->next && IsAnyAngle(e->next) && e->next->first < e->first) SwapThisAndNext(e);
    return e;
  }
  bool IsWholeStroke() const {
    const SPEC_TYPE* p = SkipRealAnglesAndPointsBefore(a);
    const bool begins = a->mark == BEG || !p || p == low->specl || p->mark == BEG;
    return begins && (b->mark == END || !b->next || b->next->mark == BEG);
  }

  // Returns the added element or null. Elements are inserted or deleted between a and b, and both
  // of these stay in the list, so the caller can go on from b.
  SPEC_TYPE* Process(const SPEC_TYPE* last_new) {
    FindEnds();
    if (from >= to) return nullptr;
    kind = SideExtr(low, from, to, low->slope, false, &side);
    if (up) {
      // The order matters: the loop search looks at the kind that Rescue leaves, and Relax must
      // know whether a loop was found.
      Rescue();
      FindHiddenLoop();
      Relax();
      if (!CheckUR2()) return nullptr;
    }
    if (!kind) return nullptr;
    SPEC_TYPE* e = InsertSide(last_new);
    if (!e) return e;
    int zone = HeightInLine(y[kind == 1 || kind == 3 ? from : to], low);
    // The mean of the near turn's height and the side point's, rounded down: 4 and 7 give 5.
    if (HasFineSides(low)) zone = (zone + HeightInLine(y[side], low)) / 2;
    e->place = static_cast<uint8_t>(zone);
    e->point1 = static_cast<int16_t>(side);
    if (Is(e, AN3, AN4)) {
      // Clear swings, kinds 1 and 2, are told apart from the weaker ones here.
      e->extra = kind <= 2 ? 6 : 2;
    } else {
      e->point2 = 0;
    }
    // An older corner there says the same.
    const int corner = e->shape == AN3 ? int{AN2} : e->shape == AN4 ? int{AN1} : e->shape;
    for (SPEC_TYPE* q = a->next; q && q != b; q = q->next) {
      if (q == e || !CrossInTime(q, e) || !Is(q, e->shape, corner)) continue;
      DelFromSPECLList(q);
      break;
    }
    return e;
  }
};

}  // namespace

SPEC_TYPE* SkipRealAnglesAndPointsAfter(SPEC_TYPE* e) { return Walk(e, &SPEC_TYPE::next, IsRealAngleOrPoint); }
SPEC_TYPE* SkipRealAnglesAndPointsBefore(SPEC_TYPE* e) { return Walk(e, &SPEC_TYPE::prev, IsRealAngleOrPoint); }
SPEC_TYPE* SkipRealAnglesAndPointsAndHMovesAfter(SPEC_TYPE* e) {
  return Walk(e, &SPEC_TYPE::next, [](const SPEC_TYPE* q) { return IsRealAngleOrPoint(q) || q->shape == HM; });
}

// Answers 0 for no swing, 1 or 2 for a clear one near the first or last point, 3 or 4 for a weaker
// one there, and 5 for a faint one near the start of an upstroke. The side point is written before
// the first return, because Rescue and Relax use it even when the answer is 0.
int SideExtr(const low_type* low, int i1, int i2, int slope, bool strict, int* point) {
  const int16_t *x = low->x, *y = low->y, *xo = low->x_init, *yo = low->y_init, *map = low->buffers[2].ptr;
  const bool fine = HasFineSides(low);
  // A negative slope counts for about a quarter: -40 becomes -10.
  if (slope < 0) slope = (slope + 2) >> 2;
  const int far = iMostFarFromChord(x, y, i1, i2);
  const int curved = iMostCurvedPoint(x, y, (i1 + far) / 2, (i2 + far) / 2, CurvMeasure(x, y, i1, i2, far));
  // The point lies between the farthest and the most curved one, nearer the latter: 40 and 46 give
  // 133 / 3 = 44.
  const int p = (far + 2 * curved + 1) / 3;
  *point = p;
  if (std::abs(y[i1] - y[i2]) < 16) return 0;
  // How far the side point lies from both ends.
  const int a = std::abs(y[p] - y[i1]), b = std::abs(y[p] - y[i2]);
  // Steps in x from the first end to the side point and from there to the last end, with the slant
  // taken out. Opposite signs mean that the pen goes out and comes back.
  const int l = x[p] - x[i1] + SlopeShiftDx(y[p] - y[i1], slope);
  const int r = x[i2] - x[p] - SlopeShiftDx(y[p] - y[i2], slope);
  const int al = std::abs(l), ar = std::abs(r);
  // Curvature is measured on the initial trace, so the point numbers are translated first.
  const int m1 = map[i1], m2 = map[i2], mp = map[p];
  const int c0 = CurvMeasure(xo, yo, m1, m2, mp);
  const int c1 = CurvMeasure(xo, yo, m1, mp, -1), c2 = CurvMeasure(xo, yo, mp, m2, -1);
  // Clear when the whole piece and both its halves bend the same way.
  const bool clear = strict || (c1 && c2 && (c0 < 0) == (c1 < 0) && (c0 < 0) == (c2 < 0));

  const bool near_start =
      (a + 2) / 4 < b && (clear || a / 2 < b) && (a < b || (al > (ar + 4) / 8 && (clear || al > (ar + 2) / 5)));
  // A side point near the middle belongs to neither end. With a clear bend, heights of 10 and 60
  // pass as near the start, while 20 and 60 end here.
  if (near_start && (b + 2) / 4 < a && (clear || b / 2 < a)) return 0;
  if (!IsSwing(low, i1, p, i2, fine ? 6 : 10)) return 0;
  int type;
  if (near_start) {
    // If the pen doesn't come back, the steps decide. With al at 30, ar up to 20 gives type 1, up
    // to 40 type 3, and beyond that there is no swing.
    type = (l < 0) != (r < 0) || ar <= (2 * al + 1) / 3 ? 1 : 3;
    if (type == 3 && ar > al + (al + 1) / 3) return 0;
  } else {
    type = (r > 0 && l < 0) || al <= (2 * ar + 1) / 3 ? 2 : 4;
    if (type == 4 && al > ar + (ar + 1) / 3) return 0;
  }

  const int64_t dx = x[i1] - x[i2], dy = y[i1] - y[i2];
  // Wide pieces get a bonus of up to 10: 3 when dx equals dy. dy can't be 0 here, since heights
  // under 16 have returned.
  const int width = static_cast<int>(std::min<int64_t>(3 * dx * dx / (dy * dy), 10));
  const bool first = type == 1;
  const int bend = first ? c1 : c2, out = first ? al : ar, depth = first ? b : a;
  // A swing that is shallow for its depth must be more strongly bent. Without a penalty a strength
  // of 10 is enough; with the full one it takes 20.
  int penalty = 10;
  if (out >= depth / 2) {
    penalty = 0;
  } else if (out > (depth + 2) / 4) {
    penalty = bend == 0 ? 5 : Sign(bend) * Sign(c0) < 0 ? 0 : 10;
  }
  const int strength = std::abs(c0) + width;
  if (strength - penalty > 9) return type;
  const int v = first ? a : b;
  if (strength >= (fine ? 5 : 6) && !(bend > 6 && c0 > 0) && !(bend < -6 && c0 < 0) &&
      !(std::abs(bend) > 3 && v > out - (out + 2) / 4)) {
    return type % 2 ? 3 : 4;
  }
  return fine && !strict && y[i1] > y[i2] && type % 2 ? 5 : 0;
}

// Turns at the ends of strokes reach towards a side turn beside them.
int FindSideExtr(low_type* low) {
  for (SPEC_TYPE* a = low->specl->next; a && a->next; a = a->next) {
    SPEC_TYPE* b = a->next;
    if (!((a->mark == MIN && b->mark == MAX) || (a->mark == MAX && b->mark == MIN))) continue;
    // A pen lift between the two turns means they belong to different strokes.
    if (a->last >= b->first || brk_right(low->y, a->last, b->first) <= b->first) continue;
    int side;
    const int kind = SideExtr(low, Middle(a), Middle(b), 0, true, &side);
    if ((kind == 1 || kind == 3) && a->prev->mark == BEG && a->last < side) {
      // Halfway to the side point: a turn ending at 20 with the side at 30 now ends at 25. The
      // turn before a stroke's end is stretched the other way below.
      a->last = static_cast<int16_t>((a->last + side) / 2);
    }
    if ((kind == 2 || kind == 4) && (!b->next || b->next->mark == END) && side < b->first) {
      b->first = static_cast<int16_t>((b->first + side) / 2);
    }
  }
  return 1;
}

int PostFindSideExtr(low_type* low) {
  const bool fine = HasFineSides(low), finest = HasFinestSides(low);
  const SPEC_TYPE* last_new = nullptr;
  // b becomes the next a, so a turn can close one pair and open the following one.
  for (SPEC_TYPE *a = low->specl->next, *b; a; a = b) {
    b = fine ? SkipRealAnglesAndPointsAndHMovesAfter(a) : SkipRealAnglesAndPointsAfter(a);
    if (!b) break;
    const bool down = IsUpperElem(a) && Zone(a) <= 9 && IsLowerElem(b) && Zone(b) >= 7 && (fine || !Is(a, DUR, UR2));
    const bool up = IsLowerElem(a) && Zone(a) >= 7 && (IsUpperElem(b) || b->shape == GS4) && Zone(b) <= 9 &&
                    (finest || !Is(b, UL1, UL2));
    if (!down && !up) continue;
    Pair pair = {low, low->x, low->y, a, b, up};
    if (const SPEC_TYPE* added = pair.Process(last_new)) last_new = added;
  }
  return 1;
}

}  // namespace lowlevel
