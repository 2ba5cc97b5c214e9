// How downstrokes bend. One that bends one way in its upper half and the other way below is an s or its mirror image,
// one that bulges to one side is a bow; both get an element of their own. Ends of strokes that bend far enough become
// arcs with a tail.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/placement.h"
#include "lowlevel/shapes.h"
#include "lowlevel/sides.h"

namespace lowlevel {
namespace {

// Signed area between a piece and its chord, in percent of the chord's square; positive when it bulges to the right on
// the way down. 0 across a pen lift.
int Bend(const int16_t* x, const int16_t* y, int i, int j) {
  // ClosedSquare reports through err when it can't give an area, and the bend then counts as 0.
  int err = 0;
  const int64_t area = i < j ? ClosedSquare(x, y, i, j, &err) : 0;
  if (i >= j || err) return 0;
  const int64_t d = DistanceSquare(i, j, x, y);
  // Rounded and capped at 1000, which also stands for a piece that ends where it began. A chord of
  // length 20 has d = 400; an area of 40 gives (200 + 4000) / 400 = 10.
  const int v = d == 0 ? 1000 : static_cast<int>(std::min<int64_t>((d / 2 + 100 * std::abs(area)) / d, 1000));
  return area < 0 ? -v : v;
}

bool AreOpposite(int c1, int c2, int least) { return (c1 >= least && c2 <= -least) || (c1 <= -least && c2 >= least); }

// Splits at the middle index, not at the outermost point. Pieces of up to 3 steps are too short to
// tell and count as no S.
bool LooksLikeSZ(const int16_t* x, const int16_t* y, int i, int j) {
  const int m = (i + j) / 2;
  return j - i > 3 && AreOpposite(Bend(x, y, i, m), Bend(x, y, m, j), 5);
}

// One downstroke between an upper element and the lower one after it. The steps called by Process
// narrow start, mid and stop, which index the working trajectory, and take the bends from the
// caller's points through map. Their results stay in the fields, so each step relies on those
// before it.
struct Downstroke {
  low_type* low;
  SPEC_TYPE* upper;
  SPEC_TYPE* lower;
  const int16_t *x, *y;    // the working trajectory
  const int16_t *xo, *yo;  // the caller's, at map[i]
  // Read from buffers[2], which must hold the index of the caller's point for each working point
  // before this is built.
  const int16_t* map;
  SPEC_TYPE* added = nullptr;
  int up_first0 = 0, up_last0 = 0, low_first0 = 0, low_last0 = 0;
  int start = 0, mid = 0, stop = 0;
  int far1 = 0, far2 = 0;    // the outermost points of both halves
  int curv1 = 0, curv2 = 0;  // their bends
  int dx_mid = 0;            // how far right of the chord's the middle is
  bool back = false;         // swings right, left and right again

  Downstroke(low_type* low_, SPEC_TYPE* u, SPEC_TYPE* l)
      : low(low_),
        upper(u),
        lower(l),
        x(low->x),
        y(low->y),
        xo(low->x_init),
        yo(low->y_init),
        map(low->buffers[2].ptr) {}

  bool Opposite() const { return (curv1 < 0 && curv2 > 0) || (curv1 > 0 && curv2 < 0); }
  // The height of the stroke in zones. An S or Z needs at least 3; above 5 a bow is treated as
  // tall.
  int Rise() const { return Zone(lower) - Zone(upper); }
  bool UpperRight() const { return x[upper->first] < x[upper->last]; }
  bool LowerRight() const { return x[lower->first] < x[lower->last]; }

  // An element that shrinks to one of the caller's points is widened by one towards the middle of
  // the stroke, unless a pen lift is there. The two must still leave each other apart.
  bool FillBasics() {
    up_first0 = map[upper->first];
    up_last0 = map[upper->last];
    low_first0 = map[lower->first];
    low_last0 = map[lower->last];
    if (up_first0 >= up_last0 && yo[++up_last0] == kPenLift) return false;
    if (low_last0 <= low_first0 && yo[--low_first0] == kPenLift) return false;
    return up_last0 < low_first0;
  }

  // Uses the indices from FillBasics. y grows downwards, so the lower element must have the larger
  // y, and no break may come before its end.
  bool IsWorthLooking() const {
    if (!IsUpperElem(upper) || Zone(upper) > 7 || !IsLowerElem(lower)) return false;
    if (Zone(lower) > 10 && Zone(upper) > 4 && Rise() < 4) return false;
    return yo[low_first0] > yo[up_last0] && brk_right(yo, up_first0, low_last0) > low_last0;
  }

  bool FillStretch() {
    const int first = upper->first, last = lower->last;
    mid = (first + last) / 2;
    dx_mid = x[mid] - (x[first] + x[last]) / 2 + SlopeShiftDx(y[mid] - (y[first] + y[last]) / 2, low->slope);
    // Starts at the middle of the upper element, or a quarter of the way down where a stroke
    // begins with another shape. With points 100 to 180, mid is 140, start is 100 + 42 / 4 = 110
    // and stop is 180 - 42 / 4 = 170.
    start = upper->shape == GU || upper->mark != BEG ? Middle(upper) : first + (mid + 2 - first) / 4;
    stop = lower->shape == GD || lower->mark != END ? Middle(lower) : last - (last + 2 - mid) / 4;
    // Where the lower element runs on to the right, the stretch ends at the point from ixMin, so
    // that the way out isn't taken for a bend.
    if (lower->shape == DDL || (lower->shape != GD && LowerRight())) {
      const int k = ixMin(lower->first, last, x, y);
      if (lower->first < k && k < stop) stop = k;
    }
    // Points set on the elements can only shorten the stretch, never lengthen it.
    if (HasPoint(upper)) start = std::max<int>(start, upper->point1);
    if (HasPoint(lower)) stop = std::min<int>(stop, lower->point1);
    return stop >= start && FillBends();
  }

  // Moves mid halfway between the outermost points of both halves, or to a gulf on the right if
  // there is one, and measures the bends on either side of it. False when the halves can't be told
  // apart.
  bool FillBends() {
    far1 = iMostFarFromChord(x, y, start, mid);
    far2 = iMostFarFromChord(x, y, mid, stop);
    mid = (far1 + far2) / 2;
    const int b = HasPoint(upper) ? (upper->point1 + start) / 2 : start;
    const int a = HasPoint(lower) ? (lower->point1 + stop) / 2 : stop;
    int gulf;
    if (b < a && IsRightGulfLikeIn3(x, y, b, a, &gulf)) mid = gulf;
    int s = map[start], e = map[stop];
    const int m = map[mid];
    // Several working points can share one of the caller's, so both halves are checked for a
    // length of their own.
    if (s >= m || m >= e) return false;
    // A single step has no area to its chord, so a half that short borrows one point from outside
    // the stretch, but not across a pen lift.
    if (m - s < 2 && s >= 1 && yo[s - 1] != kPenLift) --s;
    if (e - m < 2 && yo[e + 1] != kPenLift) ++e;
    curv1 = Bend(xo, yo, s, m);
    curv2 = Bend(xo, yo, m, e);
    if ((curv1 < 0) == (curv2 < 0)) return true;
    // With opposite bends, a half that is an S in itself means more than one change of direction,
    // which fits neither shape.
    return !LooksLikeSZ(x, y, start, mid) && !LooksLikeSZ(x, y, mid, stop);
  }

  // Looks for a swing to the right, to the left and to the right again after start. Nothing is
  // changed before the last test is passed, so after false CheckSZ finds the stretch as
  // FillStretch left it.
  bool SwingsBack() {
    const int i1 = iXmax_right(x, y, start, 5);
    if (std::abs(Rise()) < 3) return false;
    if (x[i1] <= x[start] + 5 && !IsTurning(upper, kTurnClockwise, UU, UUT1)) return false;
    const int i2 = iXmin_right(x, y, i1, 5), i3 = iXmax_right(x, y, i2, 5);
    const int d1 = y[i2] - y[i1], d2 = y[i3] - y[i2];
    // Neither part may be much lower than the other: with d2 = 30, d1 must be at least 31 / 3 =
    // 10.
    if (d1 < 1 || d2 < 1 || d1 < (d2 + 1) / 3 || d2 < (d1 + 1) / 3) return false;
    if (i3 > iYdown_range(y, lower->first, lower->last)) return false;
    if (x[i1] - x[i2] < 5 && x[i3] - x[i2] < 5) return false;
    if (i3 >= lower->last - (stop + 4 - start) / 8 || stop > iXmin_right(x, y, i3, 5)) return false;
    // Nor may one part have half as many points as the other, or fewer.
    if (i2 - i1 <= (i3 - i2) / 2 || i3 - i2 <= (i2 - i1) / 2) return false;
    start = i1;
    mid = i2;
    stop = i3;
    dx_mid = x[i2] - (x[i3] + x[i1]) / 2;
    FillBends();
    // Lets CheckBow pass over its tests for opposite bends and roundness, and return without tails
    // once the arc is in.
    back = true;
    return true;
  }

  // Links an element for the whole stretch right behind the upper one. On failure added stays
  // null, and Process then leaves the neighbours alone.
  bool Insert(uint8_t shape) {
    added = NewSPECLElem(low);
    if (!added) return false;
    added->shape = shape;
    added->place = 7;
    added->first = static_cast<int16_t>(start);
    added->last = static_cast<int16_t>(stop);
    added->point1 = added->point2 = kNone;
    Insert2ndAfter1st(upper, added);
    return true;
  }

  void MakeTail(SPEC_TYPE* e, uint8_t shape, int turn) const {
    e->shape = shape;
    SetTurn(e, turn);
  }
  // Tails replace plain ends only: an IU that begins a stroke or an ID that ends one.
  bool CanTail(const SPEC_TYPE* e) const {
    return e == upper ? e->shape == IU && e->mark == BEG : e->shape == ID && e->mark == END;
  }

  // --- S and Z

  // Whether a half keeps to one bend.
  bool IsConsistent(int i, int j) const {
    // A half without one of the caller's points strictly inside can't be judged and counts as
    // inconsistent.
    const int a = map[i], b = map[j], m = map[(i + j) / 2];
    return m != a && m != b && !AreOpposite(Bend(xo, yo, a, m), Bend(xo, yo, m, b), 8);
  }

  // The outermost point must lie beside the middle of the half's chord, not far above or below it.
  // 10 units to the side allow 15 units of height.
  bool IsHalfRound(int far, int end) const {
    const int dx = std::abs(x[far] - (x[end] + x[mid]) / 2);
    return std::abs(y[far] - (y[end] + y[mid]) / 2) <= dx + dx / 2;
  }

  // Whether the upper half bulges beyond the upstroke before it. If not, it only follows that.
  bool LeavesUpstroke() const {
    const SPEC_TYPE* p = SkipAnglesBefore(upper);
    // Without a lower element before it there is no upstroke to follow, and a bulge to the left
    // can't come from one.
    if (curv1 <= 0 || upper->mark == BEG || !p || !IsLowerElem(p) || p->first >= start) return true;
    const int pm = Middle(p);
    const int j1 = iClosestToY(y, pm, start, y[far1]), j3 = iClosestToY(y, pm, start, y[mid]);
    int j2 = iClosestToY(y, pm, start, y[far2]);
    if (j1 < 0 || j2 < 0 || j3 < 0) return false;
    const SPEC_TYPE* pp = p->prev;
    // The downstroke before may lie further right at this height; then the distance is measured
    // from there.
    if (pp && pp != low->specl && IsUpperElem(pp) && pp->first < pm) {
      const int k = iClosestToY(y, Middle(pp), pm, y[far2]);
      if (k >= 0 && x[k] > x[j2]) j2 = k;
    }
    // The distance at the upper bulge must exceed that at the lower one by about a third: 9 below
    // asks for 9 + 10 / 3 = 12 above. Otherwise it is enough if the distance at mid is no larger
    // than at the upper bulge.
    const int v = std::abs(x[far2] - x[j2]);
    return std::abs(x[far1] - x[j1]) >= v + (v + 1) / 3 || std::abs(x[mid] - x[j3]) <= x[far1] - x[j1];
  }

  // True when the pair is settled.
  bool CheckSZ() {
    if (std::abs(Rise()) < 3 || y[stop] <= y[start]) return false;
    bool sz = true;
    // An S that drifts to the right is doubtful. For a height of 60, a drift above 30 ends the
    // check, 21 to 30 leaves only tails possible, and 16 to 20 allows the element if start isn't
    // right of mid.
    if (curv1 < 0 && x[stop] > x[start]) {
      const int dy = y[stop] - y[start], dx = x[stop] - x[start];
      if (dx > dy / 2) return false;
      if (dx > (dy + 1) / 3) {
        sz = false;
      } else if (dx > (dy + 2) / 4) {
        sz = x[start] <= x[mid];
      }
    }
    // A straight stroke comes near -100. From -60 on there is a corner at mid, and if one of its
    // legs is also flat, a new element is ruled out; above -30 the pair is no S at all.
    const int c = cos_vect(mid, start, mid, stop, x, y);
    if (c >= -60) {
      const auto flat = [&](int end) { return std::abs(y[mid] - y[end]) < (2 * std::abs(x[mid] - x[end]) + 1) / 3; };
      if (flat(start) || flat(stop)) {
        if (c > -30) return false;
        sz = false;
      }
    }
    if (!Opposite()) return false;
    sz = sz && AreOpposite(curv1, curv2, 8) && IsConsistent(start, mid) && IsConsistent(mid, stop);
    const int lo = std::min(std::abs(curv1), std::abs(curv2)), hi = std::max(std::abs(curv1), std::abs(curv2));
    // One bend that outweighs the other eightfold is a bow with a crooked end: 8 against 64 is
    // already too uneven.
    if (8 * lo <= hi) return false;
    const bool big = sz && 15 * hi > 100;
    if (big && IsHalfRound(far1, start) && IsHalfRound(far2, stop) &&
        std::abs(x[far1] - x[far2]) >= (std::abs(dx_mid) + 1) / 3 && LeavesUpstroke()) {
      if (!Insert(curv1 > 0 ? Z_ARC : S_ARC)) return false;
      // Tells how even the bends are, by whole division: 13 against 51 gives 3 and so 4, 13
      // against 52 gives 4 and so 2.
      added->extra = lo <= 12 ? 0 : hi / lo > 3 ? 2 : 4;
    }

    // A clear bend needs a box wider than half its height, a weak one above 3 a box wider than one
    // and a half times that. For 20 units of height these are 11 and 31 units of width.
    const auto wide = [&](int a, int b, int curv) {
      _RECT box;
      GetTraceBox(xo, yo, a, b, &box);
      const int w = box.right - box.left, h = box.bottom - box.top;
      return ((big || std::abs(curv) > 8) && w > h / 2) || (w > h + h / 2 && std::abs(curv) > 3);
    };
    const bool up = CanTail(upper) && wide(up_first0, std::max<int>(up_last0, map[far1]), curv1);
    const bool down = CanTail(lower) && wide(std::min<int>(low_first0, map[far2]), low_last0, curv2);
    // The end must run towards the side to which its half bulges, or the arc would have no tail to
    // show.
    if (up && UpperRight() == (curv1 > 0)) {
      MakeTail(upper, curv1 > 0 ? UUT1 : UUT2, curv1 > 0 ? kTurnClockwise : kTurnCounter);
    }
    if (down && LowerRight() == (curv1 > 0)) {
      MakeTail(lower, curv1 > 0 ? UDT2 : UDT1, curv1 > 0 ? kTurnCounter : kTurnClockwise);
    }
    // Settled even if no element or tail came out of it, so CheckBow isn't tried on opposite
    // bends.
    return true;
  }

  // --- Bows

  void CheckBow() {
    if (!back && Opposite()) return;
    const rc_type* rc = low->rc;
    const int adx = std::abs(dx_mid), rise = Rise();
    const int lo = std::min(std::abs(curv1), std::abs(curv2)), hi = std::max(std::abs(curv1), std::abs(curv2));
    // Plain ends count in full for the width and height of the chord; other shapes count from
    // where the stretch begins or ends.
    const int p1 = Is(upper, UU, IU) ? upper->first : start, p2 = Is(lower, ID, UD) ? lower->last : stop;
    const int w = std::abs(x[p1] - x[p2]), h = std::abs(y[p1] - y[p2]), q = (h + 2) / 4;
    const bool whole = upper->mark == BEG && lower->mark == END;
    // For a height of 58, q is 15: the middle must stand out by 16 or more with the ends at most
    // 18 apart. They may be up to 57 apart if both bends exceed 3 or the stroke ends left of its
    // beginning.
    const bool upright = adx > q && (w < (h + 1) / 3 || (w < h && (lo > 3 || x[lower->last] < x[upper->first])));
    const bool round = (rise > 5 || (curv1 > 0 && curv2 > 0) || rc->line_mode == kNumberMode) && w < 2 * adx &&
                       (adx > q || (adx > q / 2 && y[lower->last] > kBaseLine) || (adx > (q + 1) / 3 && dx_mid > 0));
    if (!back && (!(upright || round) || (!whole && lo < 3))) return;

    if ((rise > 5 && lo > (hi + 1) / 3) || (lo > 0 && !(Is_IU_or_ID(upper) && Is_IU_or_ID(lower))) || back) {
      const int c = Bend(xo, yo, map[start], map[stop]);
      const int d1 = y[mid] - y[start], d2 = y[stop] - y[mid];
      if (c && std::abs(c) >= lo / 2 && d1 > 0 && d2 > 0 &&
          (back || ((c < 0) != (curv1 < 0) && (c < 0) != (curv2 < 0) && d1 > d2 / 2 && d2 > d1 / 2))) {
        // A middle to the left of the chord makes a C_ARC, one to the right a D_ARC. Without a
        // swing back the ends may still get tails below.
        if (!Insert(dx_mid < 1 ? C_ARC : D_ARC) || back) return;
      }
    }
    if (upper->mark != BEG && lower->mark != END) return;
    bool tail_up = true, tail_low = true;
    FindTails(adx < q / 2, whole, &tail_up, &tail_low);
    // With a weak bend to the left in the upper half, the way the stroke goes on decides about the
    // upper tail; if that can't be seen, neither end gets one.
    if (curv1 <= 0 && curv2 <= 0 && curv1 >= -3 && !IsUpperTailFree(&tail_up)) return;
    const bool bulges_right = dx_mid >= 1;
    const auto bends = [&](int curv) { return bulges_right ? curv > 0 : curv < 0; };
    if (!(rc->rec_flags & kDigitsInText) && CanTail(upper) && tail_up && UpperRight() == bulges_right && bends(curv1)) {
      MakeTail(upper, bulges_right ? UUT1 : UUT2, bulges_right ? kTurnClockwise : kTurnCounter);
    }
    // In a bow the two ends run to opposite sides: one that bulges to the right enters to the
    // right and leaves to the left.
    if (CanTail(lower) && tail_low && LowerRight() != bulges_right && bends(curv2)) {
      MakeTail(lower, bulges_right ? UDT1 : UDT2, bulges_right ? kTurnClockwise : kTurnCounter);
    }
  }

  void FindTails(bool slight, bool whole, bool* tail_up, bool* tail_low) const {
    const bool digits = low->rc->rec_mode == kDigitsOnly;
    const int rise = Rise();
    const bool lenient = digits || rise < 6 || Zone(upper) > 4 || Zone(lower) < 10 || !whole || slight;
    const SPEC_TYPE* before = upper->prev;
    while (before && IsAnyBreak(before)) before = before->prev;
    const bool marked = before && IsXTorST(before);
    // Both flags keep the true that CheckBow gave them, so a tall, whole and clear bow may have
    // tails at both ends.
    if (!marked && !lenient) return;
    const int f = iMostFarFromChord(x, y, start, stop);
    const int a = std::abs(y[f] - y[start]), b = std::abs(y[stop] - y[f]);
    const bool half = digits || rise > 5;
    // A tail needs the outermost point not too far from its end. With a = 40 and b = 15, a half is
    // 20 and rules out the upper tail, a third is 13 and allows it.
    const int qa = half ? a / 2 : (a + 1) / 3, qb = half ? b / 2 : (b + 1) / 3;
    _RECT box1, box2;
    GetTraceBox(x, y, upper->first, std::max<int>(start, upper->last), &box1);
    GetTraceBox(x, y, std::min<int>(stop, lower->first), lower->last, &box2);
    const int w1 = box1.right - box1.left, h1 = box1.bottom - box1.top;
    const int w2 = box2.right - box2.left, h2 = box2.bottom - box2.top;
    *tail_up = (lower->mark == END || w1 >= w2 / 2) && qa <= b &&
               (marked ? h1 < w1 : 2 * h1 <= 3 * w1 || (rise > 3 && h1 <= 2 * w1));
    *tail_low = (upper->mark == BEG || w2 >= (w1 + 1) / 3) && qb <= a &&
                (marked ? h2 < w2 : h2 <= w2 + w2 / 2 || (h2 <= 2 * w2 && Zone(lower) > 9));
  }

  // A stroke that runs on into a side turn has no tail above. False without a turn to look at.
  bool IsUpperTailFree(bool* tail_up) const {
    // Looks at the lower element if the stroke ends there, otherwise at the next real element if
    // there is one.
    const SPEC_TYPE* t = lower;
    if (lower->mark != END) {
      const SPEC_TYPE* n = SkipRealAnglesAndPointsAfter(lower);
      if (!NULL_or_ZZ_this(n)) t = n;
    }
    const int i = iyMax(t->first, t->last, y);
    if (i < 0) return false;
    int side;
    const int kind = SideExtr(low, start, (i + t->last) / 2, 0, false, &side);
    if (kind == 2 || kind == 4) *tail_up = false;
    return true;
  }

  // --- What stands around a new element

  void Arrange() {
    // FindDArcs passes over angles and an HM between the pair, so an HM may now stand behind the
    // new arc; it is taken out.
    SPEC_TYPE* n = added->next;
    while (n && IsAnyAngle(n)) n = n->next;
    if (Is(n, HM)) DelFromSPECLList(n);
    const int s = added->first, e = added->last;
    const bool sz = Is(added, S_ARC, Z_ARC);
    SPEC_TYPE* next;
    for (SPEC_TYPE* q = added->next; q && IsAnyAngle(q); q = next) {
      // Kept beforehand, because q may be moved or unlinked below.
      next = q->next;
      // For an arc from 100 to 180, angles that end after 160 stay behind it, and those that begin
      // by 120 go in front. For an S or Z, those that begin up to mid go in front too, as do marks
      // other than ANGLE.
      if (q->last > (s + 3 * e + 2) / 4) continue;
      if (q->first <= (3 * s + e + 2) / 4 || (sz && (q->first <= mid || q->mark != ANGLE))) {
        Move2ndAfter1st(added->prev, q);
      } else if (q->mark == ANGLE) {
        const int end = q->point1 > mid ? e : s;
        // What is left lies inside the arc. A bow loses such angles; an S or Z keeps those sharp
        // enough for a value above 59.
        if (!sz || cos_vect(q->point1, mid, q->point1, end, x, y) <= 59) DelFromSPECLList(q);
      }
    }
  }

  void Process() {
    if (!FillBasics() || !IsWorthLooking() || !FillStretch()) return;
    // A swing back goes straight to CheckBow, since its opposite bends would mislead CheckSZ.
    // Otherwise the bow is tried only when CheckSZ leaves the pair open.
    if (SwingsBack() || !CheckSZ()) CheckBow();
    if (added) Arrange();
  }
};

}  // namespace

// Tries each element with the next one that is neither an angle nor an HM, unless the two overlap
// in time. The next element is read after Process, so a new arc is visited as well and goes
// further only if IsUpperElem accepts it.
void FindDArcs(low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    SPEC_TYPE* l = e->next;
    while (l && (IsAnyAngle(l) || l->shape == HM)) l = l->next;
    if (l && !CrossInTime(e, l)) Downstroke(low, e, l).Process();
  }
}

}  // namespace lowlevel
