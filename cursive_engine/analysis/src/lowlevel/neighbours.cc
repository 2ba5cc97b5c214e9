// What stands beside a loop. The elements before and after an o, an e or a small loop often repeat a part of it; they
// are removed, or get the shape of the side that they stand for. In the end an o is its sides: the loop itself goes.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/shapes.h"

namespace lowlevel {
namespace {

// Bit 0x40 marks a turn inside the loop. Neighbours steps over such turns, and CheckNextLoop sets
// the bit.
bool IsInner(const SPEC_TYPE* e) { return e->extra & 0x40; }
bool Overlap(const SPEC_TYPE* a, const SPEC_TYPE* b) { return a && b && CrossInTime(a, b); }

_RECT BoxOf(const low_type* low, int first, int last) {
  _RECT box;
  GetTraceBox(low->x, low->y, first, last, &box);
  return box;
}
_RECT BoxOf(const low_type* low, const SPEC_TYPE* e) { return BoxOf(low, e->first, e->last); }
int TopOf(const low_type* low, const SPEC_TYPE* e) { return TopOf(low, e->first, e->last); }
int BottomOf(const low_type* low, const SPEC_TYPE* e) { return BottomOf(low, e->first, e->last); }
int Tallness(const low_type* low, const SPEC_TYPE* e) { return BottomOf(low, e) - TopOf(low, e); }

// The earlier pass of a merged loop. It left the list but keeps its points, in the slot behind the loop.
SPEC_TYPE* EarlierPass(const low_type* low, SPEC_TYPE* c) {
  // Goes by the array, not the list, so it holds only while the slots keep their places.
  return c + 1 < low->specl + low->specl_len ? c + 1 : nullptr;
}

bool IsInsideCircle(const low_type* low, SPEC_TYPE* c, const SPEC_TYPE* e) {
  if (c->shape != O) {
    const _RECT outer = BoxOf(low, c), inner = BoxOf(low, e);
    return inner.left >= outer.left && inner.right <= outer.right && inner.top >= outer.top &&
           inner.bottom < outer.bottom;
  }
  const SPEC_TYPE* pass = EarlierPass(low, c);
  if (!pass || c->point2 <= 0) return false;
  // The area of an o is taken from its points between the middle of the earlier pass and halfway
  // from point2 to the end; the middle of e must lie in it. where starts at 2, so a call that
  // leaves it alone does not count as inside.
  const int from = Middle(pass), to = (c->point2 + c->last) / 2, m = Middle(e);
  int where = 2;
  return from < to &&
         IsPointInsideArea(low->x + from, low->y + from, to - from + 1, low->x[m], low->y[m], &where) == 0 && where < 2;
}

// One loop and its neighbours. The checks change the list and what counts as neighbour.
struct Neighbours {
  low_type* low;
  SPEC_TYPE* c;
  SPEC_TYPE* b;  // before; at least the head
  SPEC_TYPE* n;  // after, or null
  int height;
  int turn;
  int upper_inner = 0;
  int lower_inner = 0;

  Neighbours(low_type* low_, SPEC_TYPE* c_)
      : low(low_), c(c_), b(c_->prev), n(c_->next), height(Zone(c_)), turn(Turn(c_)) {
    // Steps back over inner turns and counts them by kind. The head has no prev, which stops the
    // walk, so b is not null.
    for (; IsInner(b) && b->prev; b = b->prev) {
      upper_inner += b->shape == UU2;
      lower_inner += b->shape == UD2;
    }
    if (Is(c, O, GD) && turn == kTurnCounter && Is(b->next, UU, IU)) b = b->next;
    while (n && IsInner(n) && n->first < c->last) n = n->next;
  }

  // height is a copy of the zone in place, so both must change together; place also carries the
  // turn.
  void SetHeight(int zone) {
    height = zone;
    c->place = static_cast<uint8_t>(zone | turn);
  }

  // A loop that begins and ends with tips is its left side, its inner turn and its right side.
  bool ToThreeElements() {
    // All tests come before the first change, so false leaves the list as it was. True means the
    // three sides are in place, and the caller goes on to the next loop.
    if (turn != kTurnCounter || !(c->shape == GU || upper_inner + lower_inner == 1)) return false;
    if (!Overlap(b, c) || !(IsBegTip(b) || IsAnyArcWithTail(b))) return false;
    if (n && !(n->last == c->last && (IsEndTip(n) || IsAnyArcWithTail(n)))) return false;
    SPEC_TYPE* pass = EarlierPass(low, c);
    if (!n && !pass) return false;
    b->shape = CDL;
    if (Is(b->next, UD)) DelFromSPECLList(b->next);
    const bool whole = c->shape == O;
    SPEC_TYPE* at = c;
    // An o leaves the list, and its inner turn serves as the middle element. Any other loop
    // becomes the middle element itself.
    if (whole) {
      at = c->prev;
      DelFromSPECLList(c);
    } else {
      c->shape = UU2;
    }
    if (n) {
      n->shape = DR2;
      if (whole && Is(n->prev, UD)) DelFromSPECLList(n->prev);
    } else {
      // With nothing after the loop, the slot of the earlier pass is reused as a right side of a
      // single point. Its old range is lost, so IsInsideCircle cannot use this loop any more.
      pass->shape = DR2;
      pass->first = pass->last = c->last;
      pass->place = static_cast<uint8_t>(HeightInLine(low->y[c->last], low));
      Insert2ndAfter1st(at, pass);
    }
    return true;
  }

  void MakeCDL() {
    if (turn != kTurnClockwise || !n || !Is(c->prev, UU2)) return;
    if (n->shape == UDT1 || (n->shape == ID && n->mark == END && Overlap(n, c))) n->shape = CDL;
  }

  void CheckAroundGU() {
    if (turn == kTurnClockwise) {
      if (height >= 7 && height <= 9 && (IsUpperElem(b) || b->shape == O)) {
        if (IsTurning(c->prev, kTurnClockwise, UU2)) DelFromSPECLList(c->prev);
        // As a GS3 it is no longer a loop to delete_CROSS_elements and stays in the list.
        c->shape = GS3;
        c->place = 9;
        return;
      }
      if (IsTurning(n, kTurnClockwise, O, GD) && (Zone(n) == 8 || Zone(n) == 9) && Overlap(n, c)) {
        Attach2ndTo1st(c, n);
        n->shape = GS3;
      }
    }
    MakeCDL();
  }

  void ChangeBefore(int hb) {
    const bool far = (hb < 6 && b->shape == GU && turn == kTurnCounter) || (hb > 8 && b->shape == GD);
    // The loop must start inside b and run more than 20 points past it. With b ending at 100, a
    // loop to 130 is measured again from 100 on; one to 118 stays as it is.
    if (!far || c->first > b->last || b->last >= c->last - 20) return;
    const int top = TopOf(low, b->last, c->last), bottom = BottomOf(low, b->last, c->last);
    if (b->shape == GU && HeightInLine(bottom, low) > 11) {
      c->shape = GD;
      c->first = b->last;
      SetHeight(12);
      return;
    }
    if (hb < 4) c->first = b->last;
    SetHeight(HeightInLine((top + bottom) / 2, low));
  }

  // Two loops one above the other.
  bool Is8() {
    if (b->shape != GS1) return false;
    // Leaves out a quarter at each end: points 40 to 78 give q = 10 and the range 50 to 68.
    const int q = (b->last + 2 - b->first) / 4;
    const _RECT upper = BoxOf(low, b->first + q, b->last - q), lower = BoxOf(low, c);
    if (yHardOverlapRect(&upper, &lower, false)) return false;
    if (turn == kTurnCounter) {
      // Changes b as well as answering. IsUpperPart asks this last in its condition, and b then
      // fails the remaining tests there, so it stays in the list.
      b->shape = UU2;
      SetTurn(b, kTurnClockwise);
    }
    return true;
  }

  bool IsUpperPart(int hb) {
    const SPEC_TYPE* after = b->next;
    const bool deep =
        (c->shape == GD && turn == kTurnClockwise) || (IsTurning(after, kTurnClockwise, UD2) && Zone(after) > 12);
    bool stick = false, tail = false, overlap = false;
    if (b->shape == IU) stick = !deep && !((b->mark == CROSS || b->mark == STICK) && hb <= 4);
    if (b->shape == UUT1) {
      // Bit 0x04 keeps RemoveTips from taking this tip away later; CheckNextSpecial sets it for
      // the same end.
      if (deep) b->extra |= 0x04;
      tail = !deep;
    }
    if (b->shape == O) {
      const SPEC_TYPE* second = c->next ? c->next->next : nullptr;
      if (Turn(b) == turn || !NULL_or_ZZ_this(second)) {
        const _RECT one = BoxOf(low, b), two = BoxOf(low, c);
        overlap = HardOverlapRect(&one, &two, false);
      }
    }
    // Below zone 9 nothing is an upper part, and above zone 3 or in zones 8 and 9 just a UUT2 or a
    // stick is. The wider choice is for zones 3 to 7.
    if (hb > 9) return false;
    if (hb < 3 || hb > 7) return b->shape == UUT2 || stick;
    if (overlap || b->shape == DUR) return true;
    if (IsAnyGsmall(b) && !(b->shape == GS4 && low->rc->language == kGerman) && !Is8()) return true;
    return tail || b->shape == UUT2 || stick;
  }

  bool IsLowerPart(int hb) {
    const int16_t* y = low->y;
    bool flag = false;
    if (b->shape == ID) {
      const SPEC_TYPE* q = b->prev;
      // A downstroke that opens a stroke or follows a break, starts above the loop and falls by at
      // least 40 units stands for itself and is not a part of the loop.
      const bool begins =
          Is(q, UUT2, IU, UUT1) && HasPoint(q) && HasPoint(b) && y[q->point1] < TopOf(low, c) &&
          y[b->point1] - y[q->point1] > 39 && q->prev &&
          (q->prev == low->specl || IsAnyBreak(q->prev) || IsXTorST(q->prev) || q->prev->mark == HATCH_CROSS);
      flag = !begins && !((Is(q, UU) || (Is(q, IU) && q->mark == MIN)) && hb >= 8 && Zone(q) <= 3);
    }
    if (hb < 5 || hb > 9 || !(flag || b->shape == GD)) return false;
    // The loop takes over the points of b, which CheckBefore then removes or relabels.
    c->first = std::min(c->first, b->first);
    return true;
  }

  void RemoveBefore() {
    SPEC_TYPE* before = b->prev;
    DelFromSPECLList(b);
    b = before;
  }

  void CheckBefore() {
    const int hb = Zone(b);
    ChangeBefore(hb);
    if (b == low->specl || height < 3 || height > 9) return;
    if (!Overlap(b, c) && !IsInsideCircle(low, c, b)) return;
    if (!IsUpperPart(hb) && !(turn == kTurnCounter && IsLowerPart(hb))) return;
    // Another O, or an element with a UU2 behind it, is not needed and goes. Any other b stays as
    // a side: UL1 before a clockwise turn, unless it was a UUT2, and UR2 otherwise.
    if (b->shape == O || Is(b->next, UU2)) {
      RemoveBefore();
    } else {
      b->shape = b->next && Turn(b->next) == kTurnClockwise && b->shape != UUT2 ? UL1 : UR2;
      b = b->prev;
    }
    if (b->shape == ID && b->mark == STICK && FirstBelongsTo2nd(b, c)) RemoveBefore();
  }

  void RemoveAfter() {
    DelFromSPECLList(n);
    // Relies on DelFromSPECLList leaving the removed element's own next pointer in place, as the
    // walks over the list do too.
    n = n->next;
  }

  // A second round of the same loop.
  void CheckNextLoop() {
    if (!n || Turn(n) != turn) return;
    if (n->shape == O && Overlap(n, c)) {
      SPEC_TYPE* before = n->prev;
      DelFromSPECLList(n);
      if (before == c) {
        if (lower_inner == 2 && Is(c->prev, UD2)) DelFromSPECLList(c->prev);
      } else if (before->shape == UD2 && Tallness(low, n) < Tallness(low, c)) {
        DelFromSPECLList(before);
      }
      c->last = n->last;
      n = c->next;
    } else if (n->shape == GU && turn == kTurnCounter) {
      // max covers a point2 that is not set or lies before first.
      const _RECT outer = BoxOf(low, c), inner = BoxOf(low, n->first, std::max(n->first, n->point2));
      const int w = outer.right - outer.left, h = outer.bottom - outer.top;
      if (inner.right > outer.right || outer.top > inner.top || w <= 0 || h <= 0) return;
      // A second round fills more than 80 percent of the loop both ways: in a loop of 100 by 80,
      // at least 81 by 65.
      if ((inner.right - inner.left) * 100 / w <= 80 || (inner.bottom - inner.top) * 100 / h <= 80) return;
      if (Is(c->prev, UU2)) {
        DelFromSPECLList(n);
      } else {
        // No UU2 stands before the loop yet, so the second round becomes one and moves ahead of
        // it.
        n->shape = UU2;
        n->extra |= 0x40;
        Move2ndAfter1st(c->prev, n);
      }
      n = c->next;
    }
  }

  void CheckNextCommon() {
    if (!n) return;
    const int hn = Zone(n), end = HeightInLine(low->y[n->last], low);
    constexpr int kLevel = 17;  // tops that differ by this much stand side by side
    const bool small = IsAnyGsmall(n) && hn > 3 && end < 8;
    const bool upper =
        n->shape == GU && Turn(n) == turn && end < 8 && (hn > 4 || (hn >= 3 && TopOf(low, n) > kUpperLine - 21));
    if ((small || upper) && Overlap(n, c) && std::abs(TopOf(low, n) - TopOf(low, c)) <= kLevel) {
      if (Is(c->prev, UU2)) {
        DelFromSPECLList(n);
      } else {
        n->shape = UL1;
      }
      n = n->next;
    } else if (hn < 4 && n->shape == GU && Turn(n) == turn && height < 7 && Overlap(n, c)) {
      // The loop gives up the points that it shares with a high GU after it, and its zone is
      // measured anew for CheckNextSpecial.
      c->last = n->first;
      SetHeight(HeightInLine((TopOf(low, c) + BottomOf(low, c)) / 2, low));
    }
  }

  void CheckNextSpecial() {
    if (!n) return;
    const int hn = Zone(n);
    const auto make = [&](uint8_t shape) {
      n->shape = shape;
      n = n->next;
    };
    if (height > 4 && turn == kTurnCounter) {
      const bool overlap = Overlap(n, c);
      SPEC_TYPE* before = c->prev;
      const SPEC_TYPE* after = n->next;
      if (overlap && Is(n, DDL, UDT1)) {
        if (!Is(before, UL1, UU2, UU)) {
          make(UL1);
        } else {
          // An upper turn already stands before the loop, so it takes in the points of n, and n
          // goes.
          if (before->shape == UU) before->shape = UU2;
          before->last = n->last;
          RemoveAfter();
        }
      } else if (overlap && IsTurning(n, kTurnCounter, UU) && after && after->shape != UDT2 &&
                 !(after->shape == UD && Zone(after) > hn)) {
        make(UL1);
      } else if (n->shape == IU && n->first <= c->last + 5 && hn > 4 && Is(after, ID, UD) &&
                 MidPointHeight(after, low) < 9) {
        make(UL1);
      }
    }
    const SPEC_TYPE* before = c->prev;
    if (Is(n, UUT1, IU) && turn == kTurnCounter && Is(before, UD2) && NULL_or_ZZ_after(n)) {
      if (c->extra & 0x0A) {
        n->extra |= 0x04;
      } else if (HeightInLine(TopOf(low, c), low) - hn <= 1) {
        n->shape = UL1;
      }
    }
    if (Is(n, UUT2, IU, UUT1) && turn == kTurnClockwise && Is(before, UD2) && NULL_or_ZZ_after(n)) {
      const SPEC_TYPE* pass = EarlierPass(low, c);
      const int h = Zone(n);
      if (pass && pass->extra == 100) {
        n->shape = UR2;
      } else if (h < 6 && !(c->extra & 0x08)) {
        // A tip a little behind the loop fits too: with the middle of before at 50 and the loop's
        // end at 88, the slack is (90 - 50) / 4 = 10 points, so a middle up to 97 will do.
        if (Overlap(n, c) || Middle(n) - c->last < (c->last + 2 - Middle(before)) / 4) n->shape = UR2;
      } else if ((h == 6 || h == 7) && low->x[n->last] > low->x[before->last]) {
        n->extra |= 0x04;
      }
    }
    MakeCDL();
  }

  void CheckAfter() {
    if (height > 2 && turn == kTurnCounter && !(c->extra & 0x08)) {
      // Comes first, since it may remove n and put another element in its place for the next
      // checks.
      CheckNextLoop();
      CheckNextCommon();
    }
    CheckNextSpecial();
  }

  // Whether the loop swallows the tip that begins its stroke.
  bool IsTipBefore() const {
    const bool fits = Is(b, UUT2, UUT1, UDT1) || (Is(b, UDT2, ID) && !IsTurning(c, kTurnClockwise, GU)) ||
                      (b->shape == IU && !(height >= 9 && c->shape == GD && turn == kTurnClockwise));
    if (!fits || b->extra & 0x04 || !b->prev) return false;
    return IsAnyBreak(b->prev) || b->prev->shape == 0 || IsXTorST(b->prev);
  }

  void RemoveTips() {
    if (IsTipBefore() && (c->first <= Middle(b) || IsInsideCircle(low, c, b))) DelFromSPECLList(b);
    if (!n || !(Is_IU_or_ID(n) || IsAnyArcWithTail(n)) || n->extra & 0x04 || !NULL_or_ZZ_after(n) || Is(c, GU, GD)) {
      return;
    }
    // A small loop has to reach three quarters into the tip, not just half: for points 100 to 120
    // that is 115 instead of 110.
    const int at = IsAnyGsmall(c) ? (n->first + 3 * n->last) / 4 : Middle(n);
    if (at <= c->last || IsInsideCircle(low, c, n)) DelFromSPECLList(n);
  }
};

// --- What becomes of the loops

// Whether a neighbour stands for the loop's third element.
bool IsThirdElement(bool fine, const SPEC_TYPE* e) {
  if (!e) return false;
  // Outside the Romance languages any element above zone 5 will do; for them the shape has to fit.
  return Is(e, UL2, UUT1, UU2, UL1, AN1, GS1, IU, GU, GS3) || IsTurning(e, kTurnCounter, UU) || (!fine && Zone(e) < 5);
}

void RestoreAngle(low_type* low, SPEC_TYPE* c, int from) {
  const int16_t first = c->first;
  // Narrows the element's range for the call to Restore_AN and puts first back after it.
  c->first = static_cast<int16_t>(from);
  Restore_AN(low, c, 1, 1);
  c->first = first;
}

// Puts a side element in place of a tall loop whose neighbours don't tell it; false when the loop is to go.
bool BecomesThirdElement(low_type* low, SPEC_TYPE* c) {
  // For the Romance languages the answer is false throughout: the loop goes, at most after
  // RestoreAngle was called for its last part.
  const bool fine = IsRomance(low->rc->language);
  if (Tallness(low, c) <= 60) return false;
  SPEC_TYPE *b = c->prev, *n = c->next;
  const int height = HeightInLine(low->y[c->last], low);
  const auto become = [&](uint8_t shape, int zone) {
    c->shape = shape;
    c->point1 = kNone;
    SetZone(c, zone);
    c->first = static_cast<int16_t>(c->last - 1);
  };
  if (c->shape == GU) {
    if (Is(n, GU)) n = n->next;
    const auto tells = [](const SPEC_TYPE* e) {
      return Is(e, DDL, UDT1, UD2, CDL, AN1, GS2, GS3, GS1) || IsTurning(e, kTurnClockwise, UD) ||
             (IsEndTip(e) && e->shape == ID);
    };
    if (tells(b) || tells(n)) return false;
    if (fine) {
      RestoreAngle(low, c, c->point2);
      return false;
    }
    become(CDL, height);
    return true;
  }
  if (c->shape == O && (Turn(c) != kTurnCounter || c->extra & 0x03)) return false;
  if (IsThirdElement(fine, b == low->specl ? nullptr : b) || IsThirdElement(fine, n)) return false;
  if (fine) {
    // Starts in the last quarter: points 40 to 78 give 78 - 10 = 68.
    RestoreAngle(low, c, c->last - (c->last + 2 - c->first) / 4);
  } else {
    become(UL1, height == 8 || height == 9 ? 7 : height);
  }
  if (Is(b, UU, IU)) SwapThisAndNext(b);
  return !fine;
}

// The turns around an o that was closed by a second round.
void ChangeArcsInCircle(low_type* low, SPEC_TYPE* c) {
  // The caller makes sure that c has a next and that b is not the head, so bb is at least the
  // head.
  SPEC_TYPE *b = c->prev, *n = c->next, *bb = b->prev;
  const auto bottom = [&](const SPEC_TYPE* e) { return IsTurning(e, kTurnCounter, UD2, UD) && Overlap(e, c); };
  if (!IsTurning(b, kTurnCounter, UU2) || !Overlap(b, c) || !bottom(n) || !bottom(bb)) return;
  // The first lower turn may lie at most 39 units below the second.
  if (!HasPoint(bb) || !HasPoint(n) || low->y[bb->point1] - low->y[n->point1] >= 40) return;
  const _RECT last = BoxOf(low, n), first = BoxOf(low, bb), pass = BoxOf(low, std::max<int>(c->point2, 1), c->last);
  if (!xHardOverlapRect(&last, &first, false) && !xHardOverlapRect(&pass, &last, true)) return;
  SPEC_TYPE* before = bb->prev;
  if (Is(before, UR2, IU, UU2) && Overlap(before, c)) {
    DelFromSPECLList(before);
    DelFromSPECLList(bb);
  } else {
    bb->shape = UD;
  }
  n->shape = UD2;
  // bb may be out of the list by now, but its slot still tells its zone. The lower of the two
  // zones wins.
  SetZone(n, std::max(Zone(n), Zone(bb)));
}

}  // namespace

// Needs the loops in the list, so it has to run before delete_CROSS_elements.
void del_before_after_circles(low_type* low) {
  for (SPEC_TYPE* c = low->specl->next; c; c = c->next) {
    if (c->mark != CROSS || Is(c, IU, ID, UR2, UL1)) continue;
    Neighbours around(low, c);
    if (c->shape == GU) {
      if (around.ToThreeElements()) continue;
      around.CheckAroundGU();
    } else if (Is(c, O, GD)) {
      if (c->extra & 0x01 && around.ToThreeElements()) continue;
      // The order counts: CheckBefore may move the loop's start and height, which CheckAfter uses,
      // and RemoveTips works on the neighbours that both leave.
      around.CheckBefore();
      around.CheckAfter();
    }
    around.RemoveTips();
  }
}

void delete_CROSS_elements(low_type* low) {
  const bool fine = IsRomance(low->rc->language);
  for (SPEC_TYPE* c = low->specl->next; c; c = c->next) {
    // A counterclockwise GU and a clockwise GD keep their places in the list.
    if (c->shape != O && !IsTurning(c, kTurnClockwise, GU) && !IsTurning(c, kTurnCounter, GD)) continue;
    if (fine && IsTurning(c, kTurnCounter, O) && c->next && c->prev != low->specl) ChangeArcsInCircle(low, c);
    if (!BecomesThirdElement(low, c)) DelFromSPECLList(c);
  }
}

int check_IUb_IDf_small(low_type* low) {
  const int16_t* x = low->x;
  const auto lower = [](const SPEC_TYPE* e) { return IsTurning(e, kTurnCounter, UD2, UD, UDT1, UDT2); };
  const auto upper = [](const SPEC_TYPE* e) { return IsTurning(e, kTurnClockwise, UU2, UU, UUT1, UUT2); };
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    const SPEC_TYPE *n = e->next, *p = e->prev;
    if (!n || !(IsTurning(e, kTurnCounter, IU) || IsTurning(e, kTurnClockwise, ID))) continue;
    if (Is(p, UL1)) p = p->prev;
    // A stick needs one lower counterclockwise turn beside it, a MIN needs one on both sides.
    if (e->shape == IU && ((e->mark == STICK && (lower(p) || lower(n))) || (e->mark == MIN && lower(p) && lower(n)))) {
      SetTurn(e, kTurnClockwise);
      continue;
    }
    if (e->shape == ID && e->mark == STICK && (upper(p) || upper(n))) {
      SetTurn(e, kTurnCounter);
      continue;
    }
    // Looks up to 10 points further each way, but not across a lift, to see whether the pen moves
    // right on the whole; if so, the turn is reversed.
    int a = e->first, b = e->last;
    while (a > e->first - 10 && !IsLift(low, a - 1)) --a;
    while (b < e->last + 10 && !IsLift(low, b + 1)) ++b;
    if (x[a] < x[b]) SetTurn(e, e->shape == IU ? kTurnClockwise : kTurnCounter);
  }
  return 0;
}

void delete_UD_before_DDL(low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    // The walk goes on from the removed element, whose next is the DDL itself.
    if (IsTurning(e, kTurnClockwise, UD) && Is(e->next, DDL)) DelFromSPECLList(e);
  }
}

}  // namespace lowlevel
