// Breaks between strokes. How wide the gap is, measured where the strokes come closest within the line, tells whether
// the strokes are parts of a letter, letters or words.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/placement.h"
#include "lowlevel/shapes.h"

namespace lowlevel {
namespace {

// Stands in point1 of a break without a measured gap; MeasureBreak clamps real gaps below it, so
// the two can't be confused.
constexpr int kUnmeasured = INT16_MAX;

// `extra` of breaks.
constexpr uint8_t kBehindMark = 0x01, kBeforeBar = 0x02, kNarrow = 0x04, kCut = 0x08, kRises = 0x10;

// Walks back to the first point after a lift; an index that is itself a lift comes back unchanged.
// There is no bounds check, so a lift must lie before the piece, as one must lie behind it for
// PieceEnd.
int PieceStart(const low_type* low, int i) {
  while (!IsLift(low, i) && !IsLift(low, i - 1)) --i;
  return i;
}
int PieceEnd(const low_type* low, int i) {
  while (!IsLift(low, i) && !IsLift(low, i + 1)) ++i;
  return i;
}

// The side of a piece that faces the other: its outermost point in each third of the line.
struct Edge {
  int nearest;
  // Holds a real position only when `single` is false; otherwise it is still the starting value of
  // FindEdge and must not enter a gap.
  int second;
  bool single;  // the piece reaches only one third
  bool top;     // the nearest point lies in the upper third, the lower one
  bool bottom;
};

// Looks for the outermost upright x in each third, keeps the best two and remembers which third
// the best came from. With `right` set larger values win, else smaller ones; `sign` lets one
// comparison serve both.
Edge FindEdge(const low_type* low, int a, int b, bool right) {
  constexpr int kThirds[] = {kUpperLine, 10161, 10187, kBaseLine};
  const int16_t *x = low->x, *y = low->y;
  const int sign = right ? 1 : -1, none = right ? 0 : INT16_MAX;
  Edge edge = {none, none, true, false, false};
  bool any = false, two = false;
  for (int k = 0; k < 3; ++k) {
    _RECT box;
    int xmax, xmin, ymax, ymin;
    if (!GetTraceBoxInsideYZone(x, y, a, b, kThirds[k], kThirds[k + 1], &box, &xmax, &xmin, &ymax, &ymin)) continue;
    const int v = Upright(low, right ? xmax : xmin);
    if (!any || sign * (v - edge.nearest) > 0) {
      if (any) edge.second = edge.nearest;
      edge.nearest = v;
      edge.top = k == 0;
      edge.bottom = k == 2;
    } else if (!two || sign * (v - edge.second) > 0) {
      edge.second = v;
    }
    // Order matters: `two` takes the old value of `any`, so it turns true only at the second third
    // that the piece reaches.
    two = any;
    any = true;
  }
  edge.single = !two;
  if (any) return edge;
  // The piece has no part in any third, so its first point decides between top and bottom, and the
  // whole piece is searched for its outermost point.
  edge.top = y[a] <= kUpperLine;
  edge.bottom = !edge.top;
  int at = right ? ixMax(a, b, x, y) : ixMin(a, b, x, y);
  // For the last piece of the trace, if it starts below the upper line, the starting point counts
  // instead of the leftmost one.
  if (!right && b == low->n_points - 2 && y[a] > kUpperLine) at = a;
  edge.nearest = Upright(low, std::max(at, 0));
  return edge;
}

// When the facing points lie at opposite heights, one high and one low, their distance says little
// about the room between the strokes, so the second points join in. With left points 100 and 90
// and right points 110 and 130, nearest is 10, behind 30 and before 20, which gives (10 + 20) / 2
// = 15.
int GetDxBetweenStrokes(const low_type* low, int a, int s, int b, int c) {
  const Edge l = FindEdge(low, a, s, true), r = FindEdge(low, b, c, false);
  const bool falls = l.top && r.bottom, rises = l.bottom && r.top;
  const int nearest = r.nearest - l.nearest, behind = r.second - l.nearest, before = r.nearest - l.second;
  // These cases keep `second` of a single edge out of the result: `behind` is returned only when
  // the right edge has one, `before` only when the left edge has one.
  if (l.single && r.single) return nearest;
  if (falls && l.single) return behind;
  if (!falls && !rises) return nearest;
  if (!falls && l.single) return behind;
  if (r.single) return before;
  return (nearest + std::min(behind, before)) >> 1;
}

// A bar that crosses two stems.
bool IsOverTwo(const low_type* low, const SPEC_TYPE* e) {
  if (e->shape != XT || e->extra & (kCutBar | kSecondCopy)) return false;
  const SPEC_TYPE* stems = CrossedStems(low, e);
  return stems && stems->point1 > 0 && stems->point2 > 0;
}

struct Gaps {
  int64_t sum = 0, wide_sum = 0;
  int count = 0, wide = 0;
};

// Whether a dot behind the last stroke belongs to it.
bool IsDotBelow(const low_type* low, int last, const SPEC_TYPE* dot) {
  // Compares the dot with the lowest point of the last piece. It must lie below that point and not
  // far to its right: at dy 9 the limit is 9 + 10 / 3 = 12, so a dx of 11 still passes.
  const int16_t *x = low->x, *y = low->y;
  const int j = iyMax(PieceStart(low, last), last, y);
  if (Zone(dot) <= 7 || j < 0) return false;
  const int dx = x[dot->first] - x[j], dy = y[dot->first] - y[j];
  return dx < std::max<int>(low->writing_step, 20) && dy > 0 && dx < dy + (dy + 1) / 3;
}

// False when the word ends with a dot behind this break: there is nothing more to measure.
bool MeasureBreak(const low_type* low, SPEC_TYPE* e, Gaps* gaps) {
  const int16_t* y = low->y;
  const int step = low->writing_step;
  const SPEC_TYPE *bar = nullptr, *before = e->prev, *after = e->next;
  // Bars and dots beside the break are stepped over, since the gap is to be measured between
  // strokes; a bar over two stems is remembered on the way.
  for (; before && IsXTorST(before); before = before->prev) {
    if (IsOverTwo(low, before)) bar = before;
  }
  if (!before || before->shape == 0 || !after) return true;
  for (; IsXTorST(after) && after->next; after = after->next) {
    if (IsOverTwo(low, after)) bar = after;
  }
  if (after->shape == XT) return true;
  // The loop above stops at a dot only when nothing follows it, so this dot ends the list.
  if (after->shape == ST) {
    if (IsDotBelow(low, before->last, after)) e->shape = ZZ;
    return false;
  }
  // Without such a bar next to the break, the elements back to the previous break are searched for
  // one.
  for (const SPEC_TYPE* q = before; !bar && q && !IsAnyBreak(q); q = q->prev) {
    if (IsOverTwo(low, q)) bar = q;
  }
  const int s = before->last, a = PieceStart(low, s), b = after->first, c = PieceEnd(low, b);
  int d = b;
  const bool keep = low->rc->rec_flags & kKeepStrokes;
  // A low downstroke at the start is left out of the measurement: d moves on to the last point
  // before the trace gets back to the upper line or reaches the next element.
  if (keep && Is(after, ID, UDT1) && Zone(after) >= 8) {
    const SPEC_TYPE* n = after->next;
    if (n && !IsAnyBreak(n) && n->mark != END) {
      int k = after->last + (y[after->last] > kUpperLine);
      while (k > after->last && k < n->first && y[k] > kUpperLine) ++k;
      d = std::max(k - 1, b);
    }
  }
  const int gap = GetDxBetweenStrokes(low, a, s, d, c);
  if (bar) {
    const SPEC_TYPE* stems = CrossedStems(low, bar);
    const auto left = [&](int p) { return a <= p && p <= s; };
    const auto right = [&](int p) { return b <= p && p <= c; };
    // One bar holds a stem on either side of the break, so the strokes belong together however
    // wide the gap is, and it stays out of the sums.
    if ((left(stems->point1) && right(stems->point2)) || (left(stems->point2) && right(stems->point1))) {
      e->shape = ZZ;
      return true;
    }
  }
  if (a == 1 && SecondHigherFirst(low, e, 1, s, b, c)) {
    e->shape = ZZ3;
    e->extra = kRises;
    return true;
  }
  // At a step of 24 the limit is 126 / 12 = 10, so a gap of 11 is wide.
  if (gap > (5 * step + 6) / 12) e->shape = ZZ4;
  if (keep && gap <= (step + 3) / 7) {
    e->shape = ZZ;
    e->extra = kNarrow;
    return true;
  }
  // The clamp stops one short of INT16_MAX, which is kUnmeasured.
  e->point1 = static_cast<int16_t>(std::clamp(gap, INT16_MIN, INT16_MAX - 1));
  gaps->sum += e->point1;
  ++gaps->count;
  if (e->shape == ZZ4) {
    gaps->wide_sum += e->point1;
    ++gaps->wide;
  }
  return true;
}

// Which of two neighbours says nothing new; null when both stay.
SPEC_TYPE* Superfluous(const low_type* low, SPEC_TYPE* a, SPEC_TYPE* b) {
  const bool overlap = CrossInTime(a, b);
  // Returns the longer one, as the result names the element to remove; at equal length b goes.
  const auto shorter_stays = [&] { return a->last - a->first > b->last - b->first ? a : b; };
  if (Is(a, UU, UU2) && Is(b, UL1, GU) && overlap) return a;
  if (Is_IU_or_ID(a) && a->mark == CROSS && b->shape == a->shape) return shorter_stays();
  if (Is(a, GU, GD) && b->shape == a->shape && overlap) return b;
  if (a->shape == UR2 && b->shape == UR2) return a;
  if (a->shape == UL1 && b->shape == UL1) return b;
  if (a->shape == GS4) {
    if (IsRomanceOrGerman(low->rc->language)) {
      // This changes an element outside the pair, although the function otherwise only picks the
      // one to remove.
      if (Is(a->prev, ID) && CrossInTime(a->prev, a)) a->prev->shape = UD;
    } else if (b->shape == IU) {
      return shorter_stays();
    }
  }
  if (IsTurning(a, kTurnClockwise, UD2) && Is(b, CDL, DDL) && overlap) return b;
  return nullptr;
}

}  // namespace

// True when the second piece starts no further right than the first ends, reaches at least as high
// and extends further right. Both must also consist of a few simple elements, the first nearly
// straight and the second clearly curved.
bool SecondHigherFirst(const low_type* low, const SPEC_TYPE* brk, int a, int s, int b, int c) {
  const int16_t *x = low->x, *y = low->y;
  _RECT first, second;
  GetTraceBox(x, y, a, s, &first);
  GetTraceBox(x, y, b, c, &second);
  if (HeightInLine(second.top, low) > 4 || second.left > first.right || first.right >= second.right ||
      second.top > first.top) {
    return false;
  }
  const auto simple = [](const SPEC_TYPE* e) { return Is(e, IU, ID, UU, UD, UUT1, UDT1); };
  int count = 0;
  for (const SPEC_TYPE* e = brk->prev; e && e != low->specl; e = e->prev) {
    if (!simple(e) || ++count > 4) return false;
    if (e->mark == BEG) break;
  }
  count = 0;
  for (const SPEC_TYPE* e = brk->next; e; e = e->next) {
    if (simple(e)) {
      if (++count > 6) return false;
    } else if (!IsAnyAngle(e) && !Is(e, D_ARC, C_ARC)) {
      return false;
    }
    if (e->mark == END) break;
  }
  if (std::abs(CurvMeasure(x, y, a, s, -1)) > 4 || std::abs(CurvMeasure(x, y, b, c, -1)) <= 9) return false;
  while (b <= c && y[b] > first.top) ++b;
  while (c >= b && y[c] > first.top) --c;
  // What is left of the second piece runs between its outermost points level with or above the
  // first one's top. One of them must share its exact x with a point of the first, so that it
  // really passes over it.
  for (int i = b; i <= c; ++i) {
    if (std::find(x + a, x + s + 1, x[i]) != x + s + 1) return true;
  }
  return false;
}

// Treats neighbouring bars that stick out to the right as one run. Only a run at the end of a word
// gets a break, placed before its first bar, and the walk then resumes behind the run.
void InsertBreakBeforeRightKrest(low_type* low) {
  const auto sticks_out = [](const SPEC_TYPE* e) { return Is(e, XT) && e->extra & kRightOfLetter; };
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (!sticks_out(e)) continue;
    SPEC_TYPE* last = e;
    while (sticks_out(last->next)) last = last->next;
    if (NULL_or_ZZ_after(last)) AddBreak(low, e->prev, ZZ3, kBeforeBar, e->prev->last, e->first);
    e = last;
  }
}

// Hatches go first, because one between two breaks would hide that they are neighbours. Of two
// neighbouring breaks the first goes if it is ZZ3, or if only the second is ZZ4; otherwise the
// second goes.
void del_ZZ_HATCH(low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->mark == HATCH_CROSS) DelFromSPECLList(e);
  }
  for (SPEC_TYPE* e = low->specl->next; e && e->next;) {
    SPEC_TYPE* next = e->next;
    if (e->mark == DROP && IsAnyBreak(next)) {
      if (e->shape == ZZ3 || (e->shape != ZZ4 && next->shape == ZZ4)) {
        DelFromSPECLList(e);
      } else {
        DelFromSPECLList(next);
        continue;  // e may stand before another one
      }
    }
    e = next;
  }
}

// A last stroke far left of the word's end, which nothing has claimed, is a slip of the pen.
void CheckStrokesForDxTimeMatch(low_type* low) {
  const int16_t *x = low->x, *y = low->y;
  SPEC_TYPE* head = low->specl;
  if (low->group_count <= 1 || low->writing_step_state == 1) return;
  SPEC_TYPE* last = head;
  for (SPEC_TYPE* e = head->next; e; e = e->next) {
    if (!IsAnyBreak(e)) last = e;
  }
  const int g =
      last == head || (last->shape == XT && last->extra & kRightOfLetter) ? kNone : GetGroupNumber(low, last->first);
  if (g == kNone) return;
  // Steps back to the first element of the last group, so that the whole stroke is judged and
  // removed together.
  SPEC_TYPE* f = last;
  while (f->prev != head && f->prev->first >= low->groups[g].first) f = f->prev;
  bool detached = false;
  if (f == last) {
    detached = IsXTorST(last);
    if (last->shape == ST && last->extra & 0x0C) return;
  } else {
    while (f != last && (IsAnyBreak(f) || IsXTorST(f))) f = f->next;
  }
  SPEC_TYPE* before = f->prev;
  while (before != head && (IsAnyBreak(before) || IsXTorST(before))) before = before->prev;
  // The stroke may span at most a quarter of the trace: with 200 points that is 202 / 4 = 50.
  if (before == head || last->last - f->first > (low->n_points + 2) / 4) return;
  const int right = ixMax(f->first, last->last, x, y), earlier = ixMax(0, before->last, x, y);
  if (right < 0 || earlier < 0) return;
  const int limit = (detached && Zone(f) > 6 ? 3 : 2) * low->writing_step;
  // At a step of 20 the stroke must end more than 40 short of the earlier right edge, or more than
  // 60 for a detached mark in a low zone.
  if (Upright(low, earlier) <= Upright(low, right) + limit) return;
  SPEC_TYPE *brk = f->prev, *after = last->next;
  // Linking brk to what follows takes f up to last out of the list. The break before them then
  // goes too if it would end the list or meet another break.
  Attach2ndTo1st(brk, after);
  if (IsAnyBreak(brk) && NULL_or_ZZ_this(after)) DelFromSPECLList(brk);
}

// The last upstroke of a word may run out high without meaning it.
void change_last_IU_height(low_type* low) {
  const int16_t* x = low->x;
  SPEC_TYPE* last = low->specl;
  int count = 0;
  for (; last->next; last = last->next) ++count;
  if (last->mark == DROP) last = last->prev;
  if (count <= 10 || !IsEndTip(last) || last->shape != IU || last->place >= 5) return;
  if (!IsTurning(last->prev, kTurnCounter, UD)) return;
  int16_t least, most;
  xMinMax(0, last->first - 1, x, low->y, &least, &most);
  // Even the leftmost end of the stroke must be at or beyond all that was written before it.
  if (std::min(x[last->first], x[last->last]) >= most) SetZone(last, 5);
}

// Works in passes, because a break is judged against the mean of the other gaps, which is known
// only once all are measured. Until then point1 holds the gap of each break.
void make_different_breaks(low_type* low) {
  const int step = low->writing_step;
  if (step == 0) return;
  Gaps gaps;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (Is(e, ZZ2, ZZ4)) e->point1 = kUnmeasured;
  }
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    // Behind a dot that ends the word nothing is measured, so any break still there keeps
    // kUnmeasured.
    if (e->shape == ZZ2 && !MeasureBreak(low, e, &gaps)) break;
  }
  for (SPEC_TYPE* e = low->specl->next; e && gaps.count > 0; e = e->next) {
    if (!Is(e, ZZ2, ZZ4)) continue;
    const int gap = e->point1;
    if (e->shape == ZZ2) {
      if (gap == kUnmeasured || gaps.count < 2) continue;
      // The break's own gap is taken out of the mean. Of gaps 4, 20 and 24, the first is held
      // against (44 / 2 + 2) / 4 = 6 and becomes ZZ.
      if (gap <= ((gaps.sum - gap) / (gaps.count - 1) + 2) / 4) {
        e->shape = ZZ;
        e->extra = kNarrow;
      }
    } else if (gap != kUnmeasured && !(e->extra & (kBehindMark | kBeforeBar | kCut)) && gaps.wide > 0) {
      const int64_t mean = gaps.wide > 1 ? (gaps.wide_sum - gap) / (gaps.wide - 1) : 0;
      const bool narrow = gap <= step / 2;
      // A lone wide break has no others to compare with, so only the step counts: at 24, a gap of
      // 12 goes back to ZZ2 and 13 stays.
      if (gaps.wide == 1 ? narrow : gap <= mean / 2 || (gap <= (2 * mean + 1) / 3 && narrow)) e->shape = ZZ2;
    }
  }
}

// Stretches each break from the end of the piece before it to the start of the piece after it.
// Bars and dots in between are passed over unless nothing else stands on that side.
void AdjustZZ_BegEnd(low_type* low) {
  SPEC_TYPE* head = low->specl;
  for (SPEC_TYPE* e = head->next; e; e = e->next) {
    if (!IsAnyBreak(e) || e->prev == head || !e->next) continue;
    const SPEC_TYPE *before = e->prev, *after = e->next;
    while (IsXTorST(before) && before->prev != head && !IsAnyBreak(before->prev)) before = before->prev;
    while (IsXTorST(after) && !NULL_or_ZZ_after(after)) after = after->next;
    e->first = static_cast<int16_t>(PieceEnd(low, before->last));
    e->last = static_cast<int16_t>(PieceStart(low, after->first));
  }
}

void CheckSequenceOfElements(low_type* low) {
  for (SPEC_TYPE *a = low->specl->next, *next; a && a->next; a = next) {
    SPEC_TYPE* b = a->next;
    SPEC_TYPE* gone = Superfluous(low, a, b);
    // Chosen before the removal, so that the walk doesn't depend on the links of an element that
    // is gone.
    next = gone == b ? b->next : b;
    if (gone) DelFromSPECLList(gone);
  }
}

}  // namespace lowlevel
