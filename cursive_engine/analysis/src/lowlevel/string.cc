// Writes the element list as the string: codes, costs, where letters may end, and all points in the caller's indices.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"
#include "lowlevel/xr.h"

namespace lowlevel {
namespace {

// An element list may fill so many slots, the opening break included. Breaks are inserted only into such strings.
constexpr int kMaxListed = kMaxXr - 3;

// `place` packs the turning direction and the height zone into one byte, so heights must be
// compared through Zone; the raw byte of a turning element would also carry the turn bits.
int Turn(const SPEC_TYPE* e) { return e->place & kTurnBits; }
int Zone(const SPEC_TYPE* e) { return e->place & kZoneBits; }

// Codes of shapes that have one for each direction.
int Directed(const SPEC_TYPE* e, int clockwise, int counter) { return Turn(e) == kTurnClockwise ? clockwise : counter; }

// The marks BEG and END win over the direction. A clockwise tip marked CROSS counts as a stick
// only when the next element turns counter-clockwise.
int UpperTipCode(const SPEC_TYPE* e) {
  if (e->mark == BEG) return X_IU_BEG;
  if (e->mark == END) return X_IU_END;
  if (Turn(e) != kTurnClockwise) return X_IU_2;
  if (e->mark == STICK) return X_IU_STK;
  return e->mark == CROSS && e->next && Turn(e->next) == kTurnCounter ? X_IU_STK : X_IU;
}

// The mirror of UpperTipCode: here the counter-clockwise tip is the one that may be a stick, and
// CROSS plays no part.
int LowerTipCode(const SPEC_TYPE* e) {
  if (e->mark == BEG) return X_ID_BEG;
  if (e->mark == END) return X_ID_END;
  if (Turn(e) != kTurnCounter) return X_ID;
  return e->mark == STICK ? X_ID_STK : X_ID_2;
}

// The umlaut is tried first. With `extra` 0x12 both bits are set: French yields X_ST_UML, English
// plain X_ST, as the test shows.
int DotCode(const SPEC_TYPE* e, int32_t language) {
  if (IsUmlautSupport(language) && e->extra & 0x02) return X_ST_UML;
  return IsCedillaSupport(language) && e->extra & 0x10 ? X_ST_CED : X_ST;
}

// X_NONE for elements that don't stand in the string. `point` is the element's characteristic point or kNone.
int Code(const SPEC_TYPE* e, int32_t language, int* point) {
  *point = kNone;
  // Sets the point and returns the code in one expression. Cases that return a bare code leave
  // kNone, and exchange() then takes the middle of the element.
  const auto at = [&](int index, int code) {
    *point = index;
    return code;
  };
  const auto at_side = [&](int code) { return at(e->point2, code); };
  const auto at_side_unless_crossed = [&](int code) { return at(e->mark == CROSS ? kNone : e->point2, code); };
  switch (e->shape) {
    case ZZ:
      // Only a break at the very end of the list becomes X_BR; inner ones keep their grade.
      // exchange() looks for that final X_BR to decide whether it must add a closing break.
      return e->next ? X_BR3 : X_BR;
    case ZZ2:
      return e->next ? X_BR2 : X_BR;
    case ZZ3:
      return e->next ? X_BR4 : X_BR;
    case ZZ4:
      return X_BR;
    case UU:
      return at(e->point1, Directed(e, X_UU_1, X_UU_2));
    case IU:
      return at(e->point1, UpperTipCode(e));
    case GU:
      return at(e->point1, X_GU);
    case GD:
      return at(e->point1, X_GD);
    case ID:
      return at(e->point1, LowerTipCode(e));
    case UD:
      return at(e->point1, Directed(e, X_UD_1, X_UD_2));
    case UUT1:
      return at(e->point1, Directed(e, X_UUT1_1, X_UUT1_2));
    case UUT2:
      return at(e->point1, Directed(e, X_UUT2_1, X_UUT2_2));
    case UDT1:
      return at(e->point1, Directed(e, X_UDT1_1, X_UDT1_2));
    case UDT2:
      return at(e->point1, Directed(e, X_UDT2_1, X_UDT2_2));
    case XT:
      return e->extra & 0x04 ? X_XT_NEAR : X_XT;
    case AN1:
      return at(e->point1, X_AN1);
    case AN2:
      return at(e->point1, X_AN2);
    case STR:
      return X_STR;
    case ST:
      return DotCode(e, language);
    case DUR:
      return at_side(X_DUR);
    case UR2:
      return at_side_unless_crossed(X_UR2);
    case UL1:
      return at_side_unless_crossed(X_UL1);
    case UL2:
      return at_side(X_UL2);
    case DR1:
      return at_side(X_DR1);
    case DR2:
      return at_side_unless_crossed(X_DR2);
    case CDL:
      return at_side_unless_crossed(X_CDL);
    case DDL:
      return at_side(X_DDL);
    case GS1:
      return at(e->point1, X_GS1);
    case GS2:
      return at(e->point1, X_GS2);
    case GS3:
      return X_GS3;
    case GS4:
      return X_GS4;
    case UU2:
      return at(e->point1, Directed(e, X_UU2_1, X_UU2_2));
    case UD2:
      return at(e->point1, Directed(e, X_UD2_1, X_UD2_2));
    case S_ARC:
      return X_S_ARC;
    case Z_ARC:
      return X_Z_ARC;
    case D_ARC:
      return X_D_ARC;
    case C_ARC:
      return X_C_ARC;
    case HM:
      return IsRomanceOrGerman(language) ? int{X_HM} : DotCode(e, language);
    case AN3:
      return X_AN3;
    case AN4:
      return X_AN4;
    default:
      // exchange() leaves such an element out of the string, but it stays in the list and still
      // counts as a neighbour in NeighbourTerm and EndsLetter.
      return X_NONE;
  }
}

// What an element costs more that stands much higher or lower than its neighbours.
int NeighbourTerm(const SPEC_TYPE* e) {
  if (IsAnyBreak(e) || IsXTorST(e)) return 0;
  const SPEC_TYPE *before = e->prev, *after = e->next;
  while (before && IsXTorST(before)) before = before->prev;
  while (after && IsXTorST(after)) after = after->next;
  // `before->prev` is null only for the head of the list, so the first real element gets no term,
  // nor does one without a neighbour on either side.
  if (!after || !before || !before->prev) return 0;
  const auto difference = [&](const SPEC_TYPE* k) { return IsAnyBreak(k) ? 0 : std::abs(Zone(e) - Zone(k)); };
  // Zone 9 between zones 5 and 2 gives 4 + 7 = 11 and costs 4; between 3 and 3 it gives 12 and
  // costs 8. An angle pays 1 in both cases. A break as neighbour adds nothing.
  const int sum = difference(before) + difference(after);
  if (sum < 6) return 0;
  if (IsAnyAngle(e)) return 1;
  return sum > 11 ? 8 : 4;
}

// The early returns take a cost that was stored in the element itself, or a fixed one; they skip
// the tables, the neighbour term and the limit of 18. Their order counts, since the first match
// wins.
int Penalty(const SPEC_TYPE* e, int code, int32_t language) {
  const int shape = e->shape;
  if (shape == AN3 || shape == AN4 || shape == S_ARC || shape == Z_ARC) return e->extra;
  // Only the low byte of `point2` is the cost: 0x103 gives 3. Without a stored value the angle
  // goes on to the table.
  if ((shape == AN1 || shape == AN2) && e->point2 != kNone) return e->point2 & 0xFF;
  if ((shape == ZZ3 || shape == ZZ4) && e->extra & 0x0A) return 0;
  if (shape == XT && e->extra & 0x08) return 2;
  if ((Is_IU_or_ID(e) || IsAnyArcWithTail(e)) && e->extra & 0x08) return 0;
  const bool german = language == kGerman;
  // The table is indexed by the code in the string, not by the shape, so two directions of one
  // shape may cost differently.
  int penalty = (german ? penlDefX_German : penlDefX)[code];
  if (shape != ST && !IsAnyAngle(e) && !(german && code == X_XT)) penalty += penlDefH[Zone(e)];
  // Either bit 0x02 alone is enough, or bit 0x04 together with a nonzero `point1` and a zero
  // `point2`.
  if (shape == XT && (e->extra & 0x02 || (e->extra & 0x04 && e->point1 != 0 && e->point2 == 0))) penalty += 6;
  if (shape == GU && Zone(e) <= 2) penalty += 6;
  if (shape == GD && Zone(e) > 11) penalty += 6;
  if (german && shape == HM) {
    // Bit 0x02 drops all that was added so far, the height term included; NeighbourTerm is still
    // added below.
    if (e->extra & 0x02) {
      penalty = 0;
    } else if (e->extra & 0x08) {
      penalty += 8;
    }
  }
  return std::min(penalty + NeighbourTerm(e), 18);
}

// Whether a letter may end with a lower loop that an upper turn follows.
bool EndsAfterLoop(const low_type* low, const SPEC_TYPE* next) {
  // The question of position arises only before these upper shapes; before anything else the loop
  // may end a letter.
  if (next->shape != UU2 && next->shape != UU && next->shape != IU) return true;
  const SPEC_TYPE* w = next->next;
  while (w && !IsAnyBreak(w) && !IsStrongElem(w)) w = w->next;
  // The next strong element must be the last one before a break or the end of the list, and a
  // lower shape as well. Otherwise the letter may end here without a look at the geometry.
  if (!w || !NULL_or_ZZ_after(w)) return true;
  if (w->shape != UDT1 && w->shape != ID && w->shape != UDT2 && w->shape != DDL && w->shape != DR1) return true;
  _RECT box;
  GetTraceBox(low->x, low->y, next->first, w->last, &box);
  // An x centre against the sum of two y bounds: letters were trained so.
  return (box.left + box.right) >> 1 <= ((box.top + box.bottom) & ~1);
}

// Whether a letter may end with e. The element before it may turn out to be a letter's end, too.
bool EndsLetter(xrd_el_type* xr, const low_type* low, const SPEC_TYPE* e) {
  // The rules are tried from top to bottom and the first that fits decides, so moving one changes
  // the result for elements that fit several.
  if (e == low->specl || IsAnyBreak(e)) return true;
  const SPEC_TYPE *before = e->prev, *next = e->next;
  // The last element before a break isn't marked; the break carries the mark instead, as in
  // "ID_END BR|".
  if (NULL_or_ZZ_this(next)) return false;
  const int32_t language = low->rc->language;
  const bool latin = IsRomance(language);
  const int s = e->shape, ns = next->shape;
  const bool clockwise = Turn(e) == kTurnClockwise, counter = Turn(e) == kTurnCounter;
  const SPEC_TYPE* second = next->next;
  const bool next_is_last = NULL_or_ZZ_this(second);
  if (s == XT && ns == XT && e->extra & 0x20 && next->extra & 0x20) return true;
  // Just after a break or the head, little can be a whole letter: XT and ST, or certain shapes
  // after a ZZ3.
  if (before == low->specl || IsAnyBreak(before)) {
    if (IsXTorST(e)) return true;
    if (before->shape != ZZ3) return false;
    return next_is_last ? s == UUT1 || s == IU : Is_IU_or_ID(e) || IsAnyArcWithTail(e);
  }
  // Must stand before the next test, which refuses every other element that is last but one. So
  // UD_2 before the final ID_END may end a letter in French but not in English.
  if (latin && s == UD && counter && next_is_last) return true;
  // From here on `second` is a real element, so the tests below may read its shape without a null
  // check.
  if (next_is_last) return false;
  if (s == GS2) return true;
  // A clockwise UD2 is settled here; the plain test for UD2 further down therefore sees only the
  // others.
  if (s == GD || (s == UD2 && clockwise)) return EndsAfterLoop(low, next);
  if (s == DDL || s == GS3 || s == UL1 || s == CDL || s == UL2 || (s == UD && counter)) return true;
  if (e->mark == STROKE || s == UD2 || s == ST || s == AN4 || s == ID || s == XT) return true;
  if (IsRomanceOrGerman(language) && e->mark == EMPTY && s == AN1) return true;
  if (ns == DUR || ns == UR2 || ns == GU || ns == GS4 || ns == GS1 || ns == AN3 || ns == STR || IsXTorST(next)) {
    return true;
  }
  if (latin && ns == HM) return true;
  const auto inner_arc = [](const SPEC_TYPE* k) { return k->shape == UD2 && Turn(k) == kTurnCounter; };
  if (inner_arc(before) || inner_arc(second) || before->shape == GU) return true;
  if (latin && inner_arc(next) && s == UU) return true;
  if (s == IU && e->mark != STICK && e->mark != MIN) return false;
  if (!((s == UU || s == IU) && clockwise) && !(s == UD && counter)) return false;
  // Marks the string's previous entry, whatever is returned for e. That entry is the angle itself,
  // because AN1 always gets a code and is never left out of the string.
  if (before->shape == AN1) xr[-1].flags |= kLetterEnd;
  return ns == AN2;
}

void MarkXrAsLastInLetter(xrd_el_type* xr, const low_type* low, const SPEC_TYPE* e) {
  if (EndsLetter(xr, low, e)) xr->flags |= kLetterEnd;
}

bool IsBar(const xrd_el_type& xr) { return (xr.type == X_XT || xr.type == X_XT_NEAR) && xr.flags & kSticksOutRight; }

// Flags the elements on both sides of every break. It needs the closing break in place, or the
// last element would get no flag.
void MarkStrokeEdges(xrd_el_type* xr) {
  for (int i = 0; xr[i].type; ++i) {
    if (!X_IsBreak(&xr[i])) continue;
    if (i > 0) xr[i - 1].flags |= kStrokeEdge;
    // Bars that stick out to the right may be the last thing before the break. The element before
    // them is flagged too, since it is where the rest of the stroke ends; `k > 0` keeps the
    // opening break out.
    if (i >= 2 && IsBar(xr[i - 1])) {
      int k = i - 1;
      while (k > 0 && IsBar(xr[k])) --k;
      if (k > 0) xr[k].flags |= kStrokeEdge;
    }
    xrd_el_type& first = xr[i + 1];
    if (!first.type) continue;
    first.flags |= kStrokeEdge;
    switch (first.type) {
      case X_UUT1_1:
      case X_IU_BEG:
      case X_UUT2_2:
      case X_GS3:
      case X_GS1: {
        const int j = xr[i + 2].type == X_AN1 ? i + 3 : i + 2;
        const int lower = xr[j].height - first.height;
        // The stroke may start with a small tip before its first lower turn, so that turn is an
        // edge as well. A tip at height 5 and a turn at 9 differ by 4: enough after the opening
        // break, too much after a later one.
        if (xr[j].type == X_UD_2 && lower >= 0 && (i == 0 || lower < 4)) xr[j].flags |= kStrokeEdge;
        break;
      }
      default:
        break;
    }
  }
}

// Gives an element of one point a second one, inside its stroke.
void Widen(xrd_el_type* xr, const low_type* low) {
  // Expects indices already converted to the caller's trace, because it looks for pen lifts there.
  // The ends of the trace count as lifts, and the range is tested before the point is read.
  const int n = low->rc->point_count;
  const auto lift = [&](int i) { return i < 1 || i >= n - 1 || low->trace[i].y == kPenLift; };
  const bool before = lift(xr->first - 1), after = lift(xr->first + 1);
  // A stroke of a single point can't give another one; the element keeps its one point.
  if (before && after) return;
  if (before) {
    ++xr->last;
    return;
  }
  if (after) {
    --xr->first;
    return;
  }
  // With room on both sides the type decides: some shapes grow backward, others forward, sticks
  // only right after a break. Types not listed stay at one point.
  switch (xr->type) {
    case X_UUT2_1:
    case X_UUT1_2:
    case X_IU_END:
    case X_UDT2_2:
    case X_ID_END:
    case X_UDT1_1:
      --xr->first;
      break;
    case X_UUT1_1:
    case X_IU_BEG:
    case X_UUT2_2:
    case X_UDT1_2:
    case X_UDT2_1:
    case X_ID_BEG:
      ++xr->last;
      break;
    case X_IU_STK:
    case X_ID_STK:
      if (X_IsBreak(xr - 1)) ++xr->last;
      break;
    default:
      break;
  }
}

// Relies on the zeroed slots behind the last element, which exchange() provides by clearing the
// array first.
int Length(const xrd_el_type* xr) {
  int count = 0;
  while (count < kMaxXr && xr[count].type) ++count;
  return count;
}

// Inserts a break before element `pos`; true when the string can take no more.
bool PutZintoXrd(const low_type* low, xrd_el_type* xr, int pos, int* count) {
  // std::minmax returns references into the string. The indices are copied before the elements
  // move, or they would be read from shifted slots.
  const auto [a, b] = std::minmax(xr[pos - 1].last, xr[pos].first);
  const int16_t first = a, last = b;
  // The range includes the terminating empty slot, so the string stays closed after the shift.
  std::move_backward(xr + pos, xr + *count + 1, xr + *count + 2);
  xrd_el_type& brk = xr[pos];
  brk = {X_BR5, kLetterEnd, 5, 7, 0, 6, 6, 0, first, first, last, {}};
  GetBoxFromTrace(low->trace, first, last, &brk.box);
  return ++*count >= kMaxXr - 1;
}

// Inserts breaks where a new letter evidently begins.
void check_xrdata(xrd_el_type* xr, const low_type* low) {
  // `count` is passed on by pointer and grows with each inserted break, so both loops run over the
  // lengthened string.
  int count = Length(xr);
  if (count > kMaxListed) return;
  if (count > 4) {
    for (int j = 3; j + 2 < count; ++j) {
      const xrd_el_type& next = xr[j + 1];
      if (xr[j - 1].type != X_UD2_2 || (next.type != X_IU && next.type != X_UU_1) || X_IsBreak(&xr[j + 2])) continue;
      _RECT box;
      GetBoxFromTrace(low->trace, xr[j - 2].first, xr[j].last, &box);
      if (box.left == INT16_MAX || box.right == 0 || box.top == INT16_MAX || box.bottom == 0) continue;
      // With a box from x 100 to 180 the next element must reach beyond 200, a quarter of the
      // width further. With a height of 60 the tops must differ by less than 20.
      const bool beyond = next.box.right - box.right > (box.right - box.left) / 4;
      const bool level = std::abs(next.box.top - box.top) < (box.bottom - box.top) / 3;
      if (beyond && level && PutZintoXrd(low, xr, j + 1, &count)) break;
    }
  }
  if (count <= 6 || count >= kMaxXr - 1) return;
  for (int i = 3; i < count - 3; ++i) {
    const int next = xr[i + 1].type, second = xr[i + 2].type;
    if (xr[i].type != X_STR || X_IsBreak(&xr[i + 1])) continue;
    if (next == X_UUT2_1 || next == X_UDT2_2 || next == X_IU_END || next == X_ID_END) continue;
    if ((next == X_UD_2 || next == X_UU_1) && (second == X_ID_END || second == X_IU_END)) continue;
    if (PutZintoXrd(low, xr, i + 1, &count)) return;
    // Together with the loop's own step this passes over the new break and goes on with the
    // element behind it.
    ++i;
  }
}

// The first point of the first stroke that isn't a mark.
int FirstStrokeStart(const low_type* low) {
  // Marks at the front are skipped, but not past the last element before a break, so a word of
  // marks alone still gives a start. From there the index goes back to the pen lift, as an element
  // may begin inside its stroke.
  const SPEC_TYPE* e = low->specl->next;
  while (e && IsXTorST(e) && !NULL_or_ZZ_after(e)) e = e->next;
  if (!e) return 1;
  int i = e->first;
  while (i > 0 && low->y[i - 1] != kPenLift) --i;
  return i;
}

}  // namespace

// Returns 1 when the capacity can't hold a string, else 0. Elements are written with indices of
// the filtered points first and converted only after the stroke edges are marked; breaks are
// inserted last, so they work on the caller's indices.
int exchange(low_type* low, xrdata_type* xrdata) {
  xrd_el_type* xr = xrdata->elements;
  const int capacity = std::min(xrdata->capacity, kMaxXr);
  std::fill_n(xr, capacity, xrd_el_type{});
  if (capacity < 4) return 1;
  const int16_t* map = low->buffers[2].ptr;
  const int32_t language = low->rc->language;
  SPEC_TYPE* head = low->specl;
  if (low->specl_len < 2) head->next = nullptr;
  if (IsRomanceOrGerman(language)) {
    // A separate pass ahead of the main loop: NeighbourTerm reads the heights of later elements,
    // too. It changes the element list itself.
    for (SPEC_TYPE* e = head->next; e; e = e->next) {
      if (e->shape == HM) e->place = 7;
    }
  }
  xr[0] = {X_BR, kLetterEnd, 5, 7, 0, 0, 6, 0, 1, 1, static_cast<int16_t>(FirstStrokeStart(low)), {}};
  int count = 1;
  const SPEC_TYPE* e = head->next;
  // The opening break already stands for a break at the front of the list.
  if (e && (e->shape == ZZ || e->shape == ZZ2 || e->shape == ZZ3)) e = e->next;
  // The free slots take the closing break and leave empty ones behind it, on which Length and the
  // look-ahead in MarkStrokeEdges depend. What doesn't fit is cut off.
  for (; e && count < capacity - 3; e = e->next) {
    int point;
    const int code = Code(e, language, &point);
    if (code == X_NONE) continue;
    xrd_el_type& to = xr[count];
    to.type = static_cast<uint8_t>(code);
    to.height = static_cast<uint8_t>(Zone(e));
    to.point = point >= 0 && point < low->n_points ? map[point] : int16_t{0};
    to.penalty = static_cast<uint8_t>(Penalty(e, code, language));
    if (e->shape == XT && e->extra & 0x20) to.flags = kSticksOutRight;
    to.first = e->first;
    to.last = e->last;
    GetLinkBetweenThisAndNextXr(low, e, &to);
    // Must follow the assignment to `flags` above, which would wipe out the mark.
    MarkXrAsLastInLetter(&to, low, e);
    // 0 means that no usable point was found; the middle of the element replaces it, except for
    // breaks.
    if (to.point == 0 && !IsAnyBreak(e)) to.point = map[(e->first + e->last) / 2];
    ++count;
  }
  // A string of only the opening break ends in X_BR as well, so it is tested apart; it still needs
  // a closing one.
  if (count == 1 || xr[count - 1].type != X_BR) {
    xr[count++] = {X_BR, kLetterEnd, 5, 7, 0, 6, 6, 0, 0, 0, 0, {}};
  }
  xrd_el_type& closing = xr[count - 1];
  closing.first = closing.last = xr[count - 2].last;
  // Only the point is converted here. `first` and `last` go through the map in the loop below, and
  // doing it twice would give wrong indices.
  closing.point = map[closing.last];

  MarkStrokeEdges(xr);
  for (int i = 0; i < count; ++i) {
    xr[i].first = map[xr[i].first];
    xr[i].last = map[xr[i].last];
    if (!X_IsBreak(&xr[i]) && xr[i].first == xr[i].last) Widen(&xr[i], low);
    GetBoxFromTrace(low->trace, xr[i].first, xr[i].last, &xr[i].box);
  }
  // check_xrdata takes its limits from kMaxXr, so a smaller array must not reach it.
  if (capacity == kMaxXr) check_xrdata(xr, low);
  xrdata->count = Length(xr);
  FillXrFeatures(xrdata, low);
  return 0;
}

}  // namespace lowlevel
