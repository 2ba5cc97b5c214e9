// Loops: what the trajectory between the two passes of a crossing is. Its turning points tell, and for loops of one
// turn how wide it is: a narrow one is a stick that was meant to be retraced. Afterwards a loop is one element from its
// first pass to its second, and what lies within it is gone, unless it tells an o from an e.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/shapes.h"

namespace lowlevel {
namespace {

// Tries to give each crossing without a shape the shape of a loop, then folds the pairs that got
// one into single elements and takes the others out of the list. In the list the later pass stands
// right before the earlier one, its partner, and what was written between them is found by going
// back from the later pass. analize_circles must run first, because del_inside_circles goes by the
// shape, turn and extra bits it leaves. Classify counts the turning points, and their number
// decides whether the loop is measured as one without turns, with one turn, or as a ready O.
constexpr int kMadeByHand = 100;  // `extra` of a pair that closes a loop left open

// c must be the later pass, with its partner right behind it in the list. max_dx and outer_low are
// filled in afterwards by ClassifyOneTurn, and Isgammathin and IsO depend on them.
struct CrossInfo {
  low_type* low;
  SPEC_TYPE* c;  // the later pass
  SPEC_TYPE* p;  // the earlier one
  const SPEC_TYPE* outer_low = nullptr;
  _RECT box;
  int width, height;
  int max_dx = 0;
  int xc, yc;        // where it crosses
  int cos_passes;    // between the directions of the two passes
  int pass_share;    // how much of the loop are its passes, in percent
  int rel_x, rel_y;  // where in the box it crosses, in percent

  CrossInfo(low_type* low_, SPEC_TYPE* c_) : low(low_), c(c_), p(c_->next) {
    const int16_t *x = low->x, *y = low->y;
    const int mc = Middle(c), mp = Middle(p);
    GetTraceBox(x, y, mp, mc, &box);
    width = box.right - box.left;
    height = box.bottom - box.top;
    xc = (x[mc] + x[mp]) / 2;
    yc = (y[mc] + y[mp]) / 2;
    // A pass of just two points gives its direction from both; of a longer one only the half at
    // the loop's outer end is used.
    const int to = c->last == c->first + 1 ? c->last : mc, from = p->last == p->first + 1 ? p->first : mp;
    cos_passes = cos_vect(c->first, to, from, p->last, x, y);
    // Passes at 10 to 12 and 40 to 43 have 7 of 34 points, so 20 percent. The maximum keeps the
    // divisor above 0.
    pass_share = (c->last - c->first + 1 + p->last - p->first + 1) * 100 / std::max(c->last - p->first + 1, 1);
    rel_x = width ? (xc - box.left) * 100 / width : 0;
    rel_y = height ? (yc - box.top) * 100 / height : 0;
  }

  int Height(int y) const { return HeightInLine(y, low); }
  int BoxHeight() const { return Height((box.top + box.bottom) / 2); }
  void SetBoth(uint8_t shape) { c->shape = p->shape = shape; }
};

// The widest level chord between the passes' middles a and b, around the turn at m.
int GetMaxDxInGamma(int a, int b, int m, const low_type* low, bool upper, int* left, int* right) {
  const int16_t *x = low->x, *y = low->y;
  const int sign = upper ? 1 : -1;  // away from the turn
  const int depth = upper ? std::min(y[a], y[b]) - y[m] : y[m] - std::max(y[a], y[b]);
  int widest = 0, i = m, j = m;
  *left = *right = m;
  // Goes away from the turn one unit at a time, up to the nearer pass. i and j only move outward,
  // so the points are passed once. A loop less than two units deep gives 0, with both ends at m.
  for (int k = 1; k < depth; ++k) {
    const int level = y[m] + sign * k;
    while (i > a && sign * (level - y[i]) > 0) --i;
    while (j < b && sign * (level - y[j]) > 0) ++j;
    const int chord = std::abs(x[j] - x[i]);
    if (chord > widest) {
      widest = chord;
      *left = i;
      *right = j;
    }
  }
  return widest;
}

bool PassesCross(const CrossInfo& ci) {
  const int16_t *x = ci.low->x, *y = ci.low->y;
  const SPEC_TYPE *p = ci.p, *c = ci.c;
  return is_cross(x[p->first], y[p->first], x[p->last], y[p->last], x[c->first], y[c->first], x[c->last], y[c->last]);
}

// Narrow loops become the pointed turn that they were meant to be.
bool Isgammathin(CrossInfo& ci, const SPEC_TYPE* e) {
  const int16_t *x = ci.low->x, *y = ci.low->y;
  SPEC_TYPE *c = ci.c, *p = ci.p;
  const rc_type* rc = ci.low->rc;
  if (c->shape == GU) {
    bool thin = ci.max_dx <= 12 && e->shape == IU;
    if (!thin) {
      // A clockwise upper loop whose passes do not really cross is thin below a chord of 31, or of
      // 21 from zone 4 on; with a pointed turn a height of up to 59 is enough.
      thin = Turn(e) == kTurnClockwise &&
             ((ci.height <= 59 && e->shape == IU) || ci.max_dx < (Zone(e) < 4 ? 31 : 21)) && !PassesCross(ci);
    }
    if (!thin) return false;
    ci.SetBoth(IU);
    SetTurn(c, x[p->first] < x[c->last] ? kTurnClockwise : kTurnCounter);
    SetTurn(p, Turn(e));
    return true;
  }
  if (c->shape != GD) return false;
  const int me = Middle(e);
  // The later pass ends lower than the loop's own bottom and to the left of it, so this is no loop
  // that hangs down.
  if (y[me] < y[c->last] && x[c->last] < x[me]) {
    ci.SetBoth(DUR);
    c->place = static_cast<uint8_t>(ci.Height(TopOf(ci.low, p->first, c->last)) | kTurnClockwise);
    return true;
  }
  const bool cross = PassesCross(ci), counter = Turn(e) == kTurnCounter;
  const bool digits = rc->rec_flags & kDigitsInText;
  const int zone = Zone(e);
  const bool thin = (rc->language == kGerman && ci.max_dx < 20 && counter && zone >= 8 && zone <= 10) ||
                    ci.max_dx <= 12 || (ci.max_dx < 31 && digits) ||
                    (!cross && counter && ((ci.max_dx < 30 && ci.height < 41) || ci.max_dx < 21));
  if (!thin) return false;
  // A round bottom with a chord over 12 remains a loop except among digits; the bit records that
  // it was nearly thin.
  if (e->shape == UD && ci.max_dx > 12 && !digits) {
    c->extra |= 0x02;
    return false;
  }
  // If the passes cross, their middles lie close together, so the direction is taken from their
  // outer ends.
  const int a = cross ? p->first : Middle(p), b = cross ? c->last : Middle(c);
  ci.SetBoth(ID);
  SetTurn(c, x[a] < x[b] ? kTurnCounter : kTurnClockwise);
  c->extra = 1;
  return true;
}

// Small loops: on which side of the crossing they lie.
void CheckSmallGamma(CrossInfo& ci) {
  const int16_t *x = ci.low->x, *y = ci.low->y;
  const int m = (Middle(ci.c) + Middle(ci.p)) / 2;
  // Compares the way from the crossing to the point halfway between the passes with the vector
  // (100, slope). Below 70 the loop lies over or under the crossing, GS1 or GS2; otherwise it lies
  // beside it, and the sign tells the side.
  const int c = cos_pointvect(ci.xc, ci.yc, x[m], y[m], 0, 0, 100, ci.low->slope);
  if (std::abs(c) < 70) {
    ci.SetBoth(y[m] < ci.yc ? GS1 : GS2);
  } else {
    ci.SetBoth(c < 0 ? GS3 : GS4);
  }
}

bool IsEndOfStrokeInsideCross(const CrossInfo& ci) {
  const low_type* low = ci.low;
  const int m = Middle(ci.p), g = GetGroupNumber(low, m);
  if (g == kNone) return false;
  const int end = low->groups[g].last;
  // Starts at 2 so that the test below fails if the call leaves it unset.
  int where = 2;
  return IsPointInsideArea(low->x + m, low->y + m, Middle(ci.c) - m + 1, low->x[end], low->y[end], &where) == 0 &&
         where < 2;
}

// A loop with its turn at the top: an e's, or an o that was begun high.
bool IsO(const CrossInfo& ci) {
  const bool beg = IsLift(ci.low, ci.p->first - 1), end = IsLift(ci.low, ci.c->last + 1);
  const int d = ci.max_dx, s = ci.pass_share;
  if (beg && end) return true;
  if (Is(ci.outer_low, UD) && CrossInTime(ci.outer_low, ci.p)) {
    if (end || (beg && d >= 61) || IsEndOfStrokeInsideCross(ci)) return true;
  }
  // A chord of 61 or more together with a share of 71 or more passes at once. Otherwise a crossing
  // low and to the left in the box speaks against an o: at rel_y 40 and rel_x 30 the answer is no.
  if (d < 61 || s < 71) {
    if (ci.rel_y > 38 && ci.rel_x < 33) return false;
    if (ci.rel_y > 24 && (ci.rel_x < 68 || ci.rel_y > 86) && (s < 56 || (Zone(ci.c) < 4 && d < 61))) return false;
  }
  return true;
}

// The turning points between a crossing's passes.
struct Turns {
  int iu_in = 0, min_in = 0, id_in = 0, max_in = 0;
  int iu_out = 0, min_out = 0, id_out = 0, max_out = 0;
  SPEC_TYPE *min_in_at = nullptr, *max_in_at = nullptr, *max_out_at = nullptr;
  int turn = 0;  // of the round ones within
  bool stick_iu = false;

  int inside() const { return iu_in + min_in + id_in + max_in; }
  int outside() const { return iu_out + min_out + id_out + max_out; }

  // False when the loop holds what no loop can.
  bool Count(const low_type* low, const SPEC_TYPE* c);

 private:
  bool CountTurn(const SPEC_TYPE* c, SPEC_TYPE* q);
};

bool Turns::CountTurn(const SPEC_TYPE* c, SPEC_TYPE* q) {
  // Within means strictly between the passes; a turning point that shares a point with either of
  // them counts as outside.
  const bool in = q->last < c->first && q->first > c->next->last;
  if (q->mark == MIN) {
    ++(in ? (q->shape == IU ? iu_in : min_in) : (q->shape == IU ? iu_out : min_out));
    if (in) min_in_at = q;
  } else {
    ++(in ? (q->shape == ID ? id_in : max_in) : (q->shape == ID ? id_out : max_out));
    (in ? max_in_at : max_out_at) = q;
  }
  // Pointed turns have no say in the direction. The first round one sets it, and another that
  // turns the other way means that this is no loop.
  if (!in || Is_IU_or_ID(q)) return true;
  if (!turn) turn = Turn(q);
  return turn == Turn(q);
}

bool Turns::Count(const low_type* low, const SPEC_TYPE* c) {
  const int from = c->next->first;
  SPEC_TYPE* q = c->prev;
  // Going back from c, sticks come first and then perhaps another crossing. A stick that lies
  // between the passes, or a crossing with a shape that reaches into them, rules the loop out.
  for (; IsMark(q, STICK); q = q->prev) {
    if (q->first >= from && q->last <= c->last) return false;
  }
  if (IsMark(q, CROSS)) {
    if (q->shape && q->last >= from && (!q->prev || q->prev->last <= c->last)) return false;
    q = q->prev;
  }
  for (; q && q != low->specl && q->first >= from; q = q->prev) {
    switch (q->mark) {
      case MIN:
      case MAX:
        if (!CountTurn(c, q)) return false;
        break;
      case STICK:
        if (q->shape != IU) return false;
        stick_iu = true;
        break;
      case CROSS:
        if (q->shape) return false;
        break;
      case BEG: {
        // q + 1 is the neighbour in the array, not in the list, so it is still found when it has
        // been unlinked.
        if (q + 1 < low->specl + low->specl_len && q[1].mark == STICK) break;  // it was a stick
        const SPEC_TYPE* b = q;
        while (b && (b->mark == HATCH_CROSS || b->mark == BEG)) b = b->prev;
        // The pen was lifted between the passes. The count ends here, and the loop stands unless a
        // break or an XT or ST element begins within it.
        return !(b && (IsAnyBreak(b) || IsXTorST(b)) && b->first >= from);
      }
      case DROP:
        return false;
      default:
        break;
    }
  }
  return true;
}

void ClassifyWithoutTurns(CrossInfo& ci, const Turns& turns) {
  low_type* low = ci.low;
  SPEC_TYPE* c = ci.c;
  c->place = static_cast<uint8_t>(ci.BoxHeight());
  const int limit = low->circle_limit;
  if ((ci.width > limit && ci.width < 2 * ci.height) || ci.height > limit) {
    const int round = turns.min_out + turns.max_out;
    // For large loops the turns that touch the passes decide: a single pointed one gives GS1 or
    // GS2, placed at the box's top or bottom. One or three round ones make an O only if the loop
    // is higher than wide or over 59 both ways.
    if (round == 0) {
      if (turns.iu_out == 1) {
        ci.SetBoth(GS1);
        c->place = static_cast<uint8_t>(ci.Height(ci.box.top));
      }
      if (turns.id_out == 1) {
        ci.SetBoth(GS2);
        c->place = static_cast<uint8_t>(ci.Height(ci.box.bottom));
      }
    } else if (round < 4) {
      if (turns.max_out_at && IsDUR(c, nullptr, turns.max_out_at, low)) return;
      const SPEC_TYPE* r = c->prev;
      while (r && r != low->specl && !Is(r, UU, UD)) r = r->prev;
      if (Is(r, UU, UD) && (round == 2 || ci.width < ci.height || (ci.width > 59 && ci.height > 59))) {
        ci.SetBoth(O);
        SetTurn(c, Turn(r));
      }
    }
  }
  if (c->shape == 0) CheckSmallGamma(ci);
}

// A loop with one turning point within. False when it has its final shape.
bool ClassifyOneTurn(CrossInfo& ci, Turns& turns) {
  low_type* low = ci.low;
  const int16_t* x = low->x;
  SPEC_TYPE *c = ci.c, *p = ci.p;
  const bool upper = c->shape == GU;
  SPEC_TYPE* e = upper ? turns.min_in_at : turns.max_in_at;
  // Must be set before IsO is asked, as must max_dx, which the thin test also needs.
  ci.outer_low = turns.max_out_at;
  c->point1 = e->point1;
  c->place = static_cast<uint8_t>(ci.Height(low->y[Middle(e)]));
  if (turns.stick_iu && Zone(c) > 9) {
    ci.SetBoth(0);
    return false;
  }
  int left, right;
  ci.max_dx = GetMaxDxInGamma(Middle(p), Middle(c), Middle(e), low, upper, &left, &right);
  if (Isgammathin(ci, e)) {
    if (turns.stick_iu) ci.SetBoth(0);
    return false;
  }
  // Too wide for a point, so the turn becomes a round one. left is the end reached earlier: over
  // the top from left to right is clockwise, along the bottom it is counterclockwise.
  if (Is_IU_or_ID(e)) {
    e->shape = upper ? UU : UD;
    turns.turn = (x[left] < x[right]) == upper ? kTurnClockwise : kTurnCounter;
    SetTurn(e, turns.turn);
    c->extra |= 0x08;
  }
  const bool was_pointed = c->extra & 0x08;
  if (upper) {
    const int zone = Zone(e);
    if (Turn(e) == kTurnCounter && zone <= 7 && zone > 2 && ci.max_dx > 21 && !was_pointed && IsO(ci)) c->shape = O;
  } else if (Zone(c) <= 11) {
    // A counterclockwise lower loop in zone 6 stays GD with a chord of 30 and becomes an O with
    // 31; a clockwise one goes by the angle between its passes.
    if (turns.turn == kTurnClockwise ? ci.cos_passes >= 0 : !((Zone(c) < 8 || was_pointed) && ci.max_dx <= 30)) {
      c->shape = O;
    }
  }
  if (c->shape == O) {
    c->extra |= 0x01;
    c->place = static_cast<uint8_t>(ci.BoxHeight() | turns.turn);
  }
  return true;
}

void Classify(low_type* low, SPEC_TYPE* c) {
  Turns turns;
  // Returning without a shape means that the pair closes no loop, and del_inside_circles will
  // unlink it.
  if (!turns.Count(low, c)) return;
  if (turns.inside() == 0) {
    if (turns.stick_iu || turns.outside() == 0 || c->next->extra == kMadeByHand) return;
    CrossInfo ci(low, c);
    ClassifyWithoutTurns(ci, turns);
    return;
  }
  if (turns.stick_iu && turns.turn != kTurnCounter) return;
  SPEC_TYPE* min_in = turns.min_in_at;
  if (turns.min_in + turns.iu_in == 1 && !(turns.min_in == 1 && turns.max_in == 1 && Zone(min_in) <= 5) &&
      is_DDL(c, min_in, low)) {
    return;
  }
  SPEC_TYPE* lower = nullptr;
  // Takes the only lower turn within, or the only one outside if there is none within, as the
  // candidate for a DUR.
  if ((turns.id_out == 0 && turns.id_in == 1) || (turns.max_out == 0 && turns.max_in == 1)) {
    lower = turns.max_in_at;
  } else if ((turns.id_out == 1 && turns.id_in == 0) || (turns.max_out == 1 && turns.max_in == 0)) {
    lower = turns.max_out_at;
  }
  if (lower && Zone(lower) <= 9 && IsDUR(c, min_in, lower, low)) return;

  const int round = turns.min_in + turns.max_in, pointed = turns.iu_in + turns.id_in;
  if (round + pointed == 1) {
    if (turns.stick_iu && turns.max_in != 1) return;
    c->shape = turns.min_in + turns.iu_in ? GU : GD;
  } else if (turns.min_in == 1 && turns.max_in == 1 && pointed == 0) {
    c->shape = O;
  } else {
    return;
  }
  CrossInfo ci(low, c);
  if (c->shape == O) {
    c->place = static_cast<uint8_t>(ci.BoxHeight() | turns.turn);
  } else if (!ClassifyOneTurn(ci, turns)) {
    return;
  }
  const int limit = low->circle_limit;
  const bool small = ci.width < limit && ci.height < limit;
  // A flat loop, at least twice as wide as high, gets its shape from the side on which it lies,
  // whatever its turn was.
  if (!small && ci.width > limit && ci.width >= 2 * ci.height && ci.height < limit) {
    CheckSmallGamma(ci);
  } else if (Is(c, GU, GD)) {
    const bool upper = c->shape == GU;
    c->place = static_cast<uint8_t>(ci.Height(upper ? ci.box.top : ci.box.bottom) | turns.turn);
    // The bit tells these apart from the GS1 and GS2 of CheckSmallGamma; Merge asks for it.
    if (small) {
      c->shape = upper ? GS1 : GS2;
      c->extra |= 0x04;
    }
  }
}

// --- What lies within a loop

bool IsOutsideOfCrossing(const SPEC_TYPE* c, const SPEC_TYPE* p, const SPEC_TYPE* partner, const low_type* low) {
  const SPEC_TYPE* after = partner->next;
  const bool low_end = p->mark == MIN && (!after || (Is(after, ID, UD) && MidPointHeight(after, low) > 7));
  const bool turning = (Is(c, IU, ID, GU, GD) || IsAnyGsmall(c)) &&
                       (p->mark == MIN || p->mark == MAX || p->mark == STICK || p->mark == STROKE);
  const bool from_pass = Is(c, IU, ID, GU, GD) || IsTurning(c, kTurnCounter, O) ||
                         (c->shape == GS1 && p->shape == UD) || (c->shape == GS2 && p->shape == UU);
  // With a later pass at 40 to 43, an element that ends at 41 is outside if from_pass holds and
  // within if not.
  if (p->last < (from_pass ? c->first : c->last)) return false;
  return turning || (c->shape == O && p->mark == STROKE) || (Is(c, O, GD) && (p->mark == STICK || low_end)) ||
         (p->shape == HM && (IsTurning(c, kTurnCounter, GU) || Is(c, GS1, GS3)));
}

bool IsInnerAngle(const low_type* low, const SPEC_TYPE* partner, const SPEC_TYPE* c, const SPEC_TYPE* p) {
  if (p->shape != AN1 || (p->extra & 0xF0) != 0x40 || !IsTurning(c, kTurnClockwise, GU, O) || CrossInTime(p, c) ||
      CrossInTime(p, partner)) {
    return false;
  }
  const int top = iyMin(partner->last, c->first, low->y), bottom = iyMax(partner->last, c->first, low->y);
  int out;
  return top >= 0 && bottom >= 0 && top < bottom && IsRightGulfLikeIn3(low->x, low->y, top, bottom, &out);
}

// Marks p as kept or takes it out.
void CheckInsideCrossing(const SPEC_TYPE* c, SPEC_TYPE* p, const SPEC_TYPE* partner, int* renamed) {
  // What stays depends on the loop: an upper counterclockwise one keeps lower turns, a lower
  // clockwise one keeps upper turns, and the small ones at the side keep nothing.
  const bool lower = Is(p, ID, UD, UD2), upper = Is(p, UU, IU, UU2);
  bool stays;
  if (Is(c, IU, GS1) || IsTurning(c, kTurnCounter, GU)) {
    stays = lower;
  } else if (Is(c, ID, GS2) || IsTurning(c, kTurnClockwise, GD)) {
    stays = upper;
  } else if (Is(c, GS3, GS4, DDL, DUR)) {
    stays = false;
  } else if (IsAnyAngle(p) || p->shape == ID) {
    // An ID that touches the earlier pass of an O is left as it is, neither marked nor removed.
    if (c->shape == O && p->shape == ID && CrossInTime(p, partner)) return;
    stays = c->shape == GU && p->shape == ID;
  } else {
    stays = true;
    // Round turns that run the same way as the loop get shapes of their own, at most two in a loop
    // and not where they touch the later pass.
    if (Is(p, UD, UU) && Turn(p) == Turn(c) && !CrossInTime(p, c) && *renamed < 2) {
      p->shape = p->shape == UD ? UD2 : UU2;
      ++*renamed;
    }
  }
  if (stays) {
    p->extra |= 0x40;
  } else {
    DelFromSPECLList(p);
  }
}

void Merge(low_type* low, SPEC_TYPE* c) {
  SPEC_TYPE* partner = c->next;
  const SPEC_TYPE* moved = partner;
  int renamed = 0;
  SPEC_TYPE* before;
  for (SPEC_TYPE* p = c->prev; p && p != low->specl && p->mark != BEG; p = before) {
    // Fetched first, because p may be moved or unlinked below.
    before = p->prev;
    if (p->mark == CROSS && p->shape == 0) continue;
    if (p->first < partner->first || p->mark == CROSS) break;
    if (IsOutsideOfCrossing(c, p, partner, low)) {
      p->extra |= 0x80;
      Move2ndAfter1st(partner, p);
      moved = p;
    } else if (IsInnerAngle(low, partner, c, p)) {
      p->extra |= 0x48;
    } else {
      CheckInsideCrossing(c, p, partner, &renamed);
    }
  }
  // Read after the walk, when the neighbours are those that remain.
  const SPEC_TYPE *n = partner->next, *b = c->prev;
  const auto angle_there = [c](const SPEC_TYPE* e) { return Is(e, AN1) && CrossInTime(e, c); };
  if (!angle_there(b) && !angle_there(n)) {
    const bool lost = (IsTurning(c, kTurnCounter, O) && !IsTurning(b, kTurnCounter, UU2, UU, IU)) ||
                      ((IsTurning(c, kTurnClockwise, GU) || (IsTurning(c, kTurnClockwise, GS1) && c->extra & 0x04)) &&
                       !IsTurning(b, kTurnClockwise, UD2, UD, ID)) ||
                      (IsTurning(c, kTurnClockwise, IU) && Turn(moved) == kTurnClockwise);
    if (lost) Restore_AN(low, c, 3, 2);
  }
  // Keeps where the second pass began; the next line overwrites first, and with it that place
  // would be lost.
  if (!Is(c, DDL, DUR)) c->point2 = c->first;
  c->first = partner->first;
  DelFromSPECLList(partner);
  if (Is_IU_or_ID(c)) check_IU_ID_in_crossing(low, c);
}

// A crossing that closes no loop may still tell how two strokes follow each other.
void Drop(low_type* low, SPEC_TYPE* c) {
  const SPEC_TYPE* beg = FindMarkLeft(c, BEG);
  SPEC_TYPE* e = beg ? beg->prev : nullptr;
  while (e && (IsXTorST(e) || e->mark == HATCH_CROSS)) e = e->prev;
  // A ZZ2 that begins no earlier than the first pass is settled by the side: ZZ if the later pass
  // starts left of the BEG, otherwise ZZ3. This needs the pair still in the list, so the unlinking
  // comes last.
  if (Is(e, ZZ, ZZ2, ZZ3) && e->first >= c->next->first) {
    if (e->shape == ZZ2) e->shape = low->x[c->first] < low->x[beg->first] ? ZZ : ZZ3;
    Restore_AN(low, c, 3, 2);
  }
  DelCrossingFromSPECLList(c);
}

bool IsPair(const SPEC_TYPE* c) { return c->mark == CROSS && IsMark(c->next, CROSS); }

}  // namespace

int analize_circles(low_type* low) {
  for (SPEC_TYPE* c = low->specl->next; c; c = c->next) {
    if (!IsPair(c) || c->shape) continue;
    c->extra = 0;
    Classify(low, c);
    // Needed because Classify sometimes sets only c. Stepping on to the partner then keeps it from
    // being taken for the later pass of another pair.
    c->next->shape = c->shape;
    c = c->next;
  }
  return 0;
}

int del_inside_circles(low_type* low) {
  for (SPEC_TYPE* c = low->specl->next; c; c = c->next) {
    if (!IsPair(c)) continue;
    if (c->shape) {
      // c stays in the list and now leads past its partner, so the walk can go on from it.
      Merge(low, c);
    } else {
      SPEC_TYPE* partner = c->next;
      Drop(low, c);
      c = partner;  // it still leads on
    }
  }
  return 0;
}

}  // namespace lowlevel
