/*
 * Picks out dots and bars among a word's strokes and records which stems the bars cross. Pict
 * collects the steep straight pieces between turning points as sticks in cross_buf, then takes the
 * strokes in order: a dot or bar is flattened to a line in the trace itself, and a bar is then
 * tested against the sticks. Surgeon afterwards discards the elements in front of the first
 * whole-stroke element, turning points included, so it has to run after Pict.
 */
#include "lowlevel/picture.h"

#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"
#include "lowlevel/segments.h"
#include "lowlevel/steps.h"

namespace lowlevel {
namespace {

bool IsTurn(const SPEC_TYPE& e) { return e.mark == MIN || e.mark == MAX; }

// The piece between two turning points, without the bends at its ends if it needs that to be straight.
bool VertStickBorders(const low_type* low, const SPEC_TYPE* e, POINTS_GROUP* stick) {
  // Neighbours in the array need not be neighbours in the list: the loops below follow the links
  // from e to this element and look at the bends in between.
  const SPEC_TYPE* to = e + 1;
  *stick = {e->point1, to->point1, {}};
  if (IsVerticalStick(low, stick->first, stick->last, 12)) return true;
  const bool down = e->mark == MIN;
  const int start_marks[] = {down ? MAXD2 : MIND2, down ? MIND1 : MAXD1};
  const int end_marks[] = {down ? MIND2 : MIND1, down ? MAXD1 : MAXD2};
  int start = e->last, end = to->first;
  for (const SPEC_TYPE* f = e->next; f && f != to; f = f->next) {
    if (f->mark != start_marks[0] && f->mark != start_marks[1]) continue;
    // Cuts halfway between the bend's extreme point and its end. With e->last 20 and a bend with
    // point1 24 and last 30, the stick starts at 27.
    start = std::max(start, (f->last + f->point1) / 2);
    break;
  }
  for (const SPEC_TYPE* f = to->prev; f && f != e; f = f->prev) {
    if (f->mark != end_marks[0] && f->mark != end_marks[1]) continue;
    end = std::min(end, (f->first + 1 + f->point1) / 2);
    break;
  }
  if (start >= end) return false;
  stick->first = static_cast<int16_t>(start);
  stick->last = static_cast<int16_t>(end);
  // The trimmed piece may bulge more (35) than the untrimmed one (12).
  return IsVerticalStick(low, start, end, 35);
}

void VertSticksSelector(low_type* low) {
  low->stick_count = 0;
  for (int i = 2; i + 1 < low->specl_len && low->stick_count < kMaxSticks; ++i) {
    if (!IsTurn(low->specl[i]) || !IsTurn(low->specl[i + 1])) continue;
    // The borders are written into the next free slot at once, but the slot counts only if the
    // piece passes; otherwise the next candidate overwrites it.
    if (VertStickBorders(low, low->specl + i, low->cross_buf + low->stick_count)) ++low->stick_count;
  }
}

// Puts a straight line in place of a dot or a bar.
void FantomSt(const low_type* low, int first, int last, int mark) {
  if (last - first <= 1) return;
  int16_t *x = low->x, *y = low->y;
  PS_point_type start, end;
  if (mark == DOT) {
    _RECT box;
    GetTraceBox(x, y, first, last, &box);
    start = {box.right, box.top};
    end = {box.left, box.bottom};
  } else {
    int a = ixMin(first, last, x, y), b = ixMax(first, last, x, y);
    if (a < 0 || b < 0) return;
    // A bar without any width has no left and right end, so its highest and lowest points serve
    // instead.
    if (x[a] == x[b]) {
      a = iYup_range(y, first, last);
      b = iYdown_range(y, first, last);
    }
    // Keeps the direction of writing: the line starts at whichever end was written first.
    if (a > b) std::swap(a, b);
    start = {x[a], y[a]};
    end = {x[b], y[b]};
  }
  const int64_t dx = end.x - start.x, dy = end.y - start.y;
  const int length = HWRMathILSqrt(dx * dx + dy * dy);
  // The step is rounded down and the last point is set apart. A length of 100 over 8 steps gives
  // 0, 12, ... 84 and then 100. If the line is shorter than its number of steps, the step is 0 and
  // the points before the last one all lie on the start.
  const int step = length / (last - first);
  for (int k = 0; k < last - first; ++k) {
    x[first + k] = static_cast<int16_t>(length ? start.x + dx * k * step / length : start.x);
    y[first + k] = static_cast<int16_t>(length ? start.y + dy * k * step / length : start.y);
  }
  x[last] = end.x;
  y[last] = end.y;
}

// Whether a stick is the best part of its stroke.
bool IsStem(const low_type* low, const POINTS_GROUP& stick, const POINTS_GROUP& stroke) {
  const int16_t *x = low->x, *y = low->y;
  const auto distance = [&](int i, int j) { return Distance8(x[i], y[i], x[j], y[j]); };
  // The stick needs about a third of the stroke's points: for a stroke from 0 to 28, 30 / 3 = 10
  // points.
  if (stick.last + 1 - stick.first < (stroke.last + 2 - stroke.first) / 3) return false;
  // A low stick must also span at least half the length of the stroke's path, which rules out
  // short straight bits of a curly stroke.
  if (std::abs(y[stick.last] - y[stick.first]) < 60) {
    int64_t length = 0;
    for (int i = stroke.first; i < stroke.last; ++i) length += distance(i, i + 1);
    if (distance(stick.first, stick.last) < length / 2) return false;
  }
  return std::abs(CurvMeasure(x, y, stick.first, stick.last, -1)) <= 5;
}

// Notes which stems a bar crosses: none, one or two.
void FindPartners(const low_type* low, SPEC_TYPE* bar) {
  bar->point1 = bar->point2 = kNone;
  int partners = 0, before = kNone, span = 0;
  for (int i = 0; i < low->stick_count; ++i) {
    const POINTS_GROUP& stick = low->cross_buf[i];
    // A stick inside the bar's own points can't be a stem that it crosses.
    if (stick.first >= bar->first && stick.last <= bar->last) continue;
    const int g = GetGroupNumber(low, stick.first);
    if (g == kNone || !IsStem(low, stick, low->groups[g])) continue;
    // Find_Cross narrows what it is given, so it works on copies, and a.first is afterwards the
    // step of the stem where the crossing lies.
    POINTS_GROUP a = stick, b = {bar->first, bar->last, {}};
    PS_point_type at;
    if (!Find_Cross(low, &at, &a, &b)) continue;
    if (g == before) {
      // Two sticks of one stroke count as one partner; the later one replaces the earlier unless
      // it is shorter.
      if (stick.last - stick.first < span) continue;
    } else {
      const auto height = [&](int k) { return low->groups[k].box.bottom - low->groups[k].box.top; };
      // A third stroke, or two strokes of very unequal height, leaves the bar without partners.
      // Heights of 100 and 45 fail, since 45 is less than 50.
      if (partners == 2 || (partners == 1 && (height(g) < height(before) / 2 || height(before) < height(g) / 2))) {
        bar->point1 = bar->point2 = kNone;
        return;
      }
      ++partners;
    }
    (partners == 1 ? bar->point1 : bar->point2) = a.first;
    before = g;
    span = stick.last - stick.first;
  }
}

void FillCross(const low_type* low, SPEC_TYPE* e) {
  const bool german = low->rc->language == kGerman;
  if (!german && (e->mark == DOT || e->extra == kCutStroke)) return;
  const int16_t point = e->point1;
  if (e->mark != DOT) FindPartners(low, e);
  if (!german || !(e->extra & kCutStroke)) return;
  // In German a cut bar that crosses two stems is treated as an ordinary bar and loses its flag.
  // With fewer, both points get back the value from before the search.
  if (e->point1 == kNone || e->point2 == kNone) {
    e->point1 = e->point2 = point;
  } else {
    e->extra &= ~kCutStroke;
  }
}

int NoteWhole(low_type* low, SPEC_TYPE* e) {
  // The trace is straightened first, so that FillCross looks for crossings with the line and not
  // with the original wobble. The element is framed by BEG and END, and Surgeon counts on that
  // BEG.
  FantomSt(low, e->first, e->last, e->mark);
  if (Mark(low, BEG, 0, 0, 0, e->first, e->first, e->first, e->first)) return 1;
  FillCross(low, e);
  return MarkSpecl(low, e) || Mark(low, END, 0, 0, 0, e->last, e->last, e->last, e->last);
}

int LookAtStrokes(low_type* low) {
  int32_t bounds[11];
  BildHigh(low->box.top, low->box.bottom, bounds);
  VertSticksSelector(low);
  // Set when a stroke has been cut. Regrouping makes the remainder the next stroke, which isn't
  // cut again and gets no stroke before it in point1.
  bool after_cut = false;
  for (int g = 0; g < low->group_count; ++g) {
    SPEC_TYPE e = {};
    e.first = low->groups[g].first;
    e.last = low->groups[g].last;
    e.point1 = static_cast<int16_t>(g == 0 || after_cut ? kNone : g - 1);
    RelHigh(low->y, e.first, e.last, bounds, &e.place, &e.shape);
    if (StrElements(low, &e)) return 1;
    const _SDS_TYPE* begin = low->sds->records + low->sds->stroke_first;
    const bool was_cut = after_cut;
    after_cut = false;
    if (!SPDClass(low, kWholeStroke, &e, begin) && !Dot(low, &e, begin)) {
      if (!was_cut && HatchureS(low, &e, bounds) == 1) return 1;
      after_cut = e.extra == kCutStroke;
      if (after_cut ? InitGroupsBorder(low, 1) : InStr(low, begin, &e, bounds)) return 1;
    }
    if (e.mark == HATCH || e.mark == DOT) {
      if (NoteWhole(low, &e)) return 1;
    } else if (g < low->bad_group && !after_cut) {
      SlashArcs(low, e.first, e.last);
    }
  }
  return 0;
}

// Narrows a to the part that may meet b.
bool Close_To(const low_type* low, POINTS_GROUP* a, const POINTS_GROUP& b) {
  _RECT other;
  GetTraceBox(low->x, low->y, b.first, b.last, &other);
  const auto near = [&](int first, int last) {
    _RECT box;
    GetTraceBox(low->x, low->y, first, last, &box);
    return box.left <= other.right && other.left <= box.right && box.top <= other.bottom && other.top <= box.bottom;
  };
  if (!near(a->first, a->last)) {
    a->first = a->last = kNone;
    return false;
  }
  // Halves a while exactly one half's box touches b's. The middle point belongs to both halves, so
  // no step is lost. If both or neither touch, the piece stays as it is.
  while (a->last - a->first > 2) {
    const int16_t m = static_cast<int16_t>((a->first + a->last) / 2);
    const bool first = near(a->first, m), second = near(m, a->last);
    if (first == second) break;
    (first ? a->last : a->first) = m;
  }
  return true;
}

}  // namespace

bool IsVerticalStick(const low_type* low, int first, int last, int max_bulge) {
  _SDS_TYPE piece = {};
  piece.first = static_cast<int16_t>(first);
  piece.last = static_cast<int16_t>(last);
  int foot_x, foot_y;
  iMostFarDoubleSide(low->x, low->y, &piece, &foot_x, &foot_y, false);
  return std::abs(piece.slope) > 90 && piece.far_ratio < max_bulge && piece.chord > 10;
}

bool Find_Cross(const low_type* low, PS_point_type* at, POINTS_GROUP* a, POINTS_GROUP* b) {
  // b is compared with the already narrowed a, which leaves fewer pairs of steps to try. Even when
  // nothing is found, a and b may have been changed.
  if (!Close_To(low, a, *b) || !Close_To(low, b, *a)) return false;
  const int16_t *x = low->x, *y = low->y;
  for (int i = a->first; i < a->last; ++i) {
    for (int j = b->first; j < b->last; ++j) {
      if (y[i] == kPenLift || y[i + 1] == kPenLift || y[j] == kPenLift || y[j + 1] == kPenLift) continue;
      int px, py;
      if (!FindCrossPoint(x[i], y[i], x[i + 1], y[i + 1], x[j], y[j], x[j + 1], y[j + 1], &px, &py)) continue;
      *a = {static_cast<int16_t>(i), static_cast<int16_t>(i + 1), {}};
      *b = {static_cast<int16_t>(j), static_cast<int16_t>(j + 1), {}};
      *at = {static_cast<int16_t>(px), static_cast<int16_t>(py)};
      return true;
    }
  }
  return false;
}

int Pict(low_type* low) {
  low->cross_buf = static_cast<POINTS_GROUP*>(HWRMemoryAlloc(kMaxSticks * sizeof(POINTS_GROUP)));
  if (!low->cross_buf) return 1;
  // The sticks live only as long as this call; buffer and count are cleared on failure too.
  const int result = LookAtStrokes(low);
  HWRMemoryFree(low->cross_buf);
  low->cross_buf = nullptr;
  low->stick_count = 0;
  if (result == 0) Recount(low);
  return result;
}

int Surgeon(low_type* low) {
  SPEC_TYPE* specl = low->specl;
  const auto whole = [](const SPEC_TYPE& e) { return e.mark == STROKE || e.mark == HATCH || e.mark == DOT; };
  int from = 1;
  while (from < low->specl_len && !whole(specl[from])) ++from;
  // Without a whole-stroke element there is nothing to keep, and the list starts empty.
  if (from == low->specl_len) return InitSpecl(low, kMaxElements);
  if (specl[from].mark != STROKE) --from;  // its BEG
  const int count = low->specl_len - from;
  // With 40 elements and from = 30, elements 30 to 39 move to 1 to 10 and the length becomes 11.
  // The copied links still point to the old places, so the loop below ties them anew and rebuilds
  // marked_idx.
  std::copy(specl + from, specl + low->specl_len, specl + 1);
  low->marked_count = 0;
  specl->prev = nullptr;
  for (int i = 1; i <= count; ++i) {
    Attach2ndTo1st(specl + i - 1, specl + i);
    if (whole(specl[i])) low->marked_idx[low->marked_count++] = static_cast<int16_t>(i);
  }
  specl[count].next = nullptr;
  low->specl_len = static_cast<int16_t>(count + 1);
  low->specl_last = static_cast<int16_t>(count);
  InitSpeclElement(specl + count + 1);
  return 0;
}

}  // namespace lowlevel
