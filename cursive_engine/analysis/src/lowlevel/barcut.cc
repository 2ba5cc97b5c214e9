// The bar of a t or an f that begins a stroke and goes on into the next letter. The stroke's first long level segment
// is the candidate. It has to cross a stem written before it, or nearly so, the rest of the stroke has to leave to the
// right, and no part of it may come near the stem again: then it would be a letter.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"
#include "lowlevel/marks.h"
#include "lowlevel/picture.h"
#include "lowlevel/segments.h"

namespace lowlevel {
namespace {

constexpr int16_t kCutNote = -4;  // x of a pen lift that a cut made
// As the target of InsertBreakAfter it stands for "none given", and the point after the cut is
// used.
constexpr PS_point_type kNowhere = {kNone, kNone};

// How sure it is that the bar ends where it is cut.
enum Evidence { kNoEnd, kPassed, kRightTurn, kReturns };

// Indices of points in the trace, both ends included.
struct Range {
  int first;
  int last;
};

// What is known of one bar and one stem while HatchureS tries them as a pair. The crossing comes
// first, from Crosses or DrawCross, because the later checks start from the steps and the point it
// sets. RestLeaves then shortens `bar`, and Judge looks at what is left of it. x and y point into
// the trace of `low`, so a point moved there is seen here at once.
struct Bar {
  low_type* low;
  const int16_t* x;
  const int16_t* y;
  const int32_t* bounds;
  const SPEC_TYPE* stroke;
  // The stem and, of both, the steps that cross. `drawn` when they only nearly do.
  Range stem = {}, stem_step = {};
  POINTS_GROUP stem_stroke = {};
  int stem_group = 0;
  bool drawn = false;
  Range bar = {}, bar_step = {};
  PS_point_type cross = kNowhere;

  // y grows downwards, so a stem drawn down begins at its smaller y.
  bool StemDown() const { return y[stem.first] < y[stem.last]; }
  int LeastX(int a, int b) const {
    int16_t least, most;
    xMinMax(a, b, x, y, &least, &most);
    return least;
  }
  int Distance(int i, PS_point_type p) const { return HWRMathILSqrt(SquareDistance(x[i], y[i], p.x, p.y)); }
  // RelHigh takes the bottom before the top, the reverse of the order here. Greater codes lie
  // higher.
  void Codes(int a, int b, uint8_t* top, uint8_t* bottom) const { RelHigh(y, a, b, bounds, bottom, top); }

  // The first turning point of a kind that shares points with a..b.
  const SPEC_TYPE* First(int a, int b, int mark) const {
    if (a > b) return nullptr;
    // Element 0 is passed over, and the first element without a positive range ends the search.
    // One shared point is enough: an element at 10..14 is found for 14..20.
    for (int i = 1; i < low->specl_len; ++i) {
      const SPEC_TYPE* e = low->specl + i;
      if (e->first <= 0 || e->last <= 0) break;
      if (e->mark == mark && e->first <= b && e->last >= a) return e;
    }
    return nullptr;
  }

  _SDS_TYPE Piece(int a, int b) const {
    _SDS_TYPE piece = {};
    piece.first = static_cast<int16_t>(a);
    piece.last = static_cast<int16_t>(b);
    int foot_x, foot_y;
    iMostFarDoubleSide(x, y, &piece, &foot_x, &foot_y, true);
    piece.share = 100;
    return piece;
  }

  // Find_Cross narrows copies, so both ranges stay whole when nothing crosses and shrink to the
  // crossing steps when something does.
  bool Crosses(Range* a, Range* b, PS_point_type* at) const {
    POINTS_GROUP ga = {static_cast<int16_t>(a->first), static_cast<int16_t>(a->last), {}};
    POINTS_GROUP gb = {static_cast<int16_t>(b->first), static_cast<int16_t>(b->last), {}};
    if (!Find_Cross(low, at, &ga, &gb)) return false;
    *a = {ga.first, ga.last};
    *b = {gb.first, gb.last};
    return true;
  }

  // Whether the bar, drawn a little longer, meets a line through the stem's top.
  bool DrawCross() {
    if (y[stem.first] == y[stem.last]) return false;
    // The upper end of the stem, whichever way it was drawn.
    const int p = StemDown() ? stem.first : stem.last;
    uint8_t top, bottom;
    Codes(p, p, &top, &bottom);
    if (top <= 4) return false;
    const bool digits = low->rc->rec_flags & kDigitsInText;
    const int left = ixMin(bar.first, bar.last, x, y), right = ixMax(bar.first, bar.last, x, y);
    if (left < 0 || right < 0) return false;
    int px, py;
    // The bar becomes a straight line between its leftmost and rightmost points, begun 5 units
    // further left but not left of 0. The stem becomes an upright line through its top: with the
    // top at y 100 it runs from 110 to 80, or to 50 if digits are expected.
    if (!FindCrossPoint(std::max(x[left] - (digits ? 30 : 5), 0), y[left], x[right], y[right], x[p], y[p] + 10, x[p],
                        y[p] - (digits ? 50 : 20), &px, &py)) {
      return false;
    }
    cross = {static_cast<int16_t>(px), static_cast<int16_t>(py)};
    stem_step = {p, p};
    bar_step.first = iClosestToXY(bar.first, bar.last, x, y, px, py);
    // If the closest point is the bar's last one, the step is that single point and stays inside
    // the bar.
    bar_step.last = std::min(bar_step.first + 1, bar.last);
    return true;
  }

  // Whether the stroke goes back to the left behind the bar, as the first stroke of a letter would.
  bool GoesBack() const {
    // bar.last is still the candidate's own end here; the shortening comes later, in RestLeaves.
    const int least = LeastX(bar.last, stroke->last);
    if (least <= LeastX(bar.first, bar_step.last)) return true;
    const bool down = StemDown();
    // The stem's lower end comes after the crossing if it was drawn down and before it if it was
    // drawn up. The turning point there is the limit the rest has to stay right of; without one,
    // the lower end of the stick serves.
    const SPEC_TYPE* foot =
        down ? First(stem_step.last, stem_stroke.last, MAX) : First(stem_stroke.first, stem_step.first, MAX);
    return least <= x[foot ? foot->point1 : down ? stem.last : stem.first];
  }

  // Looks for turns of two kinds between the crossing and the bar's end and cuts at the earliest.
  // Without any the bar keeps its length.
  Evidence CutAtRightTurn() {
    int cut = INT16_MAX;
    for (int mark : {MAXD2, MAXD1}) {
      const SPEC_TYPE* e = First(bar_step.last, bar.last, mark);
      if (!e || x[e->last] <= x[bar.first] + 10) continue;
      const bool begins = e->first >= bar_step.last, ends = e->last <= bar.last;
      // For a range 40..60, a turn at 45..52 cuts at its point1, one at 35..44 at 44 and one at
      // 55..66 at 55. A turn that covers the whole range gives no place to cut.
      if (begins || ends) cut = std::min<int>(cut, begins && ends ? e->point1 : ends ? e->last : e->first);
    }
    if (cut == INT16_MAX) return kPassed;
    bar.last = cut;
    return kRightTurn;
  }

  // How near the rest of the stroke comes to the stem on its way back to the left.
  struct Gap {
    // With 4 the rest doesn't return, and the huge distances pass the limits in RestLeaves. 3 and
    // 2 are returns that NearestReturn tells apart.
    int kind = 4;
    int dx = INT16_MAX;
    int distance = INT16_MAX;
    int closest = kNone;
  };
  // Follows the rest past its first lower turning point to the left turns behind it, then measures
  // from there to the stem. A rest without such a turning point keeps the default gap.
  Gap NearestReturn() const {
    Gap gap;
    const int end = stroke->last;
    const SPEC_TYPE* foot = end > bar.last + 1 ? First(bar.last + 1, end, MAX) : nullptr;
    if (!foot) return gap;
    const SPEC_TYPE* top = First(bar_step.last, foot->point1, MIN);
    const int from = std::max<int>(bar.last, top ? top->last : 0) + 1;
    const SPEC_TYPE* left = First(from, end, MINX);
    // A left turn that is missing, or that isn't wholly inside the rest, is no return. Nor is one
    // whose foot comes earlier and ends further left. Only the stem's bulge is then reported, for
    // IsOnBulge.
    if (!left || left->first < from || left->last > end ||
        (foot->last < left->first && x[foot->last] < x[left->point1])) {
      const SPEC_TYPE* bulge = First(stem.last, stem_stroke.last, MAXX);
      if (bulge) gap.closest = bulge->point1;
      return gap;
    }
    const SPEC_TYPE* second = First(left->last + 1, end, MINX);
    // It is 2 only if there is a second left turn, the foot doesn't run rightward, and that turn
    // is no further right than the foot's end.
    gap.kind = !second || x[foot->first] < x[foot->last] || x[foot->last] < x[second->point1] ? 3 : 2;
    const int turn = (second ? second : left)->point1;
    const int lowest = iyMax(stem_step.first, stem_stroke.last, y);
    const auto search = [&](int i, int a, int b) {
      const PS_point_type p = {x[i], y[i]};
      const POINTS_GROUP range = {static_cast<int16_t>(a), static_cast<int16_t>(b), {}};
      Gap found;
      // This call fills `closest`, which the next line uses as an index.
      found.distance = R_ClosestToLine(x, y, &p, &range, &found.closest);
      found.dx = std::abs(x[i] - x[found.closest]);
      found.kind = gap.kind;
      return found;
    };
    if (lowest < 0) return gap;
    // If the turn is as low as the stem's lowest point or lower, the distance is taken from that
    // lowest point to the rest. Otherwise it is taken from the turn to the part of the stem's
    // stroke on the lower side of the crossing.
    if (y[turn] >= y[lowest]) {
      gap = search(lowest, bar.last + 1, end);
    } else if (StemDown()) {
      gap = search(turn, stem_step.first, stem_stroke.last);
    } else {
      gap = search(turn, stem_stroke.first, stem_step.first);
    }
    // With two left turns the smaller distance counts, but `closest` is the first turn's in either
    // case.
    if (second) {
      const Gap other = search(left->point1, stem_step.first, stem_stroke.last);
      const int closest = other.closest;
      if (other.distance < gap.distance) gap = other;
      gap.closest = closest;
    }
    // Zero is below every limit in RestLeaves, so this case is refused there.
    if (gap.kind == 2 && stem_group == 0) gap.distance = 0;
    return gap;
  }

  // Whether that point lies on the stem's own bulge to the right.
  bool IsOnBulge(int closest) const {
    if (closest == kNone || !StemDown()) return false;
    const SPEC_TYPE* bulge = First(stem.last - 1, stem_stroke.last, MAXX);
    return bulge && bulge->first <= closest && closest <= bulge->last;
  }

  // Whether the stem is one: it reaches down, and above the bar.
  bool IsStemTall(bool on_bulge, int to_left) const {
    uint8_t top, bottom;
    Codes(stem.first, stem.last, &top, &bottom);
    if (bottom > (stem_group == 0 ? 4 : 3)) return false;
    if (y[stem.first] == y[stem.last]) return false;
    int a = stem.first, b = stem.last;
    // Moves the start back along the stroke as long as its steps keep the stem's direction, since
    // the stick may be only a part of the stem.
    const auto extend = [&](auto goes_on) {
      while (a > stem_stroke.first && goes_on(y[a - 1], y[a])) --a;
    };
    if (StemDown()) {
      const SPEC_TYPE* foot = First(stem.first, stem_stroke.last, MAX);
      if (!foot) return true;
      extend([](int before, int at) { return before <= at; });
      b = foot->point1;
    } else {
      const SPEC_TYPE* head = First(stem.first, stem_stroke.last, MIN);
      if (!head) return true;
      extend([](int before, int at) { return before >= at; });
      b = head->point1;
    }
    Codes(a, b, &top, &bottom);
    if (top > 7) return true;
    if (stem_group != 0 && bottom < 2) return false;
    int16_t stem_top, bar_top, ignored;
    // The turning point may come before the start, hence the ordering of the two.
    yMinMax(std::min(a, b), std::max(a, b), y, &stem_top, &ignored);
    // The point after the bar exists: RestLeaves gets here only while the bar ends before its
    // stroke does.
    yMinMax(bar.first, bar.last + 1, y, &bar_top, &ignored);
    return bar_top - stem_top > 19 || to_left > 29 || on_bulge;
  }

  // Whether what is cut off is a bar (HATCH), and what remains a letter. kNone: no cut.
  int Judge() {
    // Point bar.last + 1 is the one InsertBreakAfter turns into a pen lift, so what remains begins
    // one further on.
    const int tail = bar.last + 2, end = stroke->last;
    BarKind kind = kBarPiece;
    int bar_end = end;
    uint8_t top, bottom, end_top, end_bottom;
    if (end > tail) {
      Codes(tail, end, &top, &bottom);
      Codes(bar.last, bar.last, &end_top, &end_bottom);
      // What remains has to reach low on the line, and lower than the bar's end, to be a letter.
      if (bottom > 4 || bottom >= end_bottom) return kNone;
      const _SDS_TYPE whole = Piece(stroke->first, tail);
      if (std::abs(whole.slope) > 100 || whole.far_ratio >= 44) return kNone;
      if (IsMark(tail, end, kBarWithTail, true)) return kNone;
      kind = kBarWithTail;
      bar_end = bar.last;
    }
    const _SDS_TYPE level = Piece(bar.first, bar_end), upright = Piece(stem.first, stem.last);
    if (!Differ(upright.slope, level.slope)) return kNone;
    const bool hatch = IsMark(bar.first, bar_end, kind, false);
    if (!hatch && level.slope > 65) return kNone;
    // Too little is left for a letter, so the whole stroke is the bar or nothing is. With the
    // bar's end at the stroke's end, HatchureS inserts no pen lift.
    if (bar_end == end) {
      if (!hatch) return kNone;
      bar.last = end;
    }
    // 0 still cuts the stroke but leaves its mark alone. A crossing that was only drawn isn't
    // enough for that.
    return hatch ? int{HATCH} : drawn ? kNone : 0;
  }

  // Asks the classifiers about points that have no segment of their own, by giving them a made-up
  // stroke of two records: a beginning with the piece's box, and the piece.
  bool IsMark(int a, int b, BarKind kind, bool or_dot) const {
    _SDS_TYPE records[2] = {{}, Piece(a, b)};
    records[0].mark = kStrokeBegin;
    records[0].far_ratio = 1;
    records[0].xmin = records[1].xmin;
    records[0].xmax = records[1].xmax;
    records[0].ymin = records[1].ymin;
    records[0].ymax = records[1].ymax;
    SPEC_TYPE e = {};
    e.first = static_cast<int16_t>(or_dot ? a : stroke->first);
    e.last = static_cast<int16_t>(b);
    Codes(a, b, &e.shape, &e.place);
    return (or_dot && Dot(low, &e, records)) || SPDClass(low, kind, &e, records);
  }

  // Whether two chords have clearly different directions.
  bool Differ(int s1, int s2) const {
    // Slopes are in hundredths, and the last line compares 100 times the tangent of the angle
    // between them. For 300 and 20, dot is 160 and 28000 / 160 = 175, which is over 60: they
    // differ. For 50 and 20 it is 3000 / 110 = 27: they don't. The check on small values of dot
    // also keeps zero out of the division.
    if (s1 == INT16_MAX) return true;
    const int dot = (s1 * s2 + 10000) / 100;
    if (std::abs(dot) <= 99) return true;
    return std::abs((s1 - s2) * 100 / dot) > (low->rc->rec_flags & kDigitsInText ? 40 : 60);
  }
};

bool IsSmall(int a, int b, const low_type* low) {
  _RECT box;
  GetTraceBox(low->x, low->y, a, b, &box);
  return box.right - box.left < 27 && box.bottom - box.top < 27;
}

// The first segment of a stroke that may be a bar; null without any. Small movements before it don't count.
const _SDS_TYPE* FindBar(const low_type* low) {
  const int16_t* x = low->x;
  const _SDS_TYPE* begin = low->sds->records + low->sds->stroke_first;
  // The box that is tested runs from the stroke's beginning to the end of n, so small movements
  // add up and end the skipping together.
  const _SDS_TYPE* n = begin + 1;
  while (n->mark != kStrokeEnd && IsSmall(begin->first, n->last, low)) ++n;
  if (n->mark == kStrokeEnd) return nullptr;
  const _SDS_TYPE* m = n + 1;
  const bool first = n->chord > 24 && n->far_ratio < 65 && x[n->first] < x[n->last] && std::abs(n->slope) < 100;
  const bool second = m->mark != kStrokeEnd && m->chord >= 25 && m->far_ratio <= 19 && x[m->first] < x[m->last] &&
                      std::abs(m->slope) <= 99;
  // The second segment replaces a good first one only if it nearly covers it and goes on: for a
  // first at x 100..140 it has to begin by 110 and pass 150.
  if (first) return second && m->xmin <= n->xmin + 10 && m->xmax > n->xmax + 10 ? m : n;
  return second && m->xmax > n->xmax ? m : nullptr;
}

// Whether the stroke's rest leaves the bar behind. Shortens the bar to where it ends.
bool RestLeaves(Bar* b, int previous, Evidence* evidence) {
  low_type* low = b->low;
  const int end = b->stroke->last, step = b->bar_step.last;
  uint8_t top, bottom;
  // Height and reach are taken before CutAtRightTurn moves the bar's end.
  b->Codes(b->bar.first, b->bar.last, &top, &bottom);
  const int to_left = b->Distance(ixMin(b->bar.first, b->bar.last, b->x, b->y), b->cross);
  const bool far = top > 3 || to_left > 29;
  *evidence = b->CutAtRightTurn();
  if (end <= b->bar.last + 2) return true;

  Range tail = {b->bar.last + 1, end}, bar = {step - 1, b->bar.last};
  PS_point_type again;
  if (bar.first < bar.last && b->Crosses(&tail, &bar, &again)) {
    if (b->bar.first >= b->bar.last) return false;
    // If the rest crosses the bar again, the bar ends before that crossing; a bar of two points
    // can't get shorter. When both crossings fall on the same step, the last point kept would lie
    // before the stem, so it is moved halfway between them.
    if (b->bar.first + 1 != b->bar.last) {
      b->bar.last = bar.first;
      if (bar.last == step) {
        low->x[bar.first] = static_cast<int16_t>((b->cross.x + again.x) / 2);
        low->y[bar.first] = static_cast<int16_t>((b->cross.y + again.y) / 2);
      }
    }
    *evidence = kReturns;
    b->cross = again;
  }
  if (b->bar.last >= end) return true;
  const POINTS_GROUP& before = low->groups[previous];
  Range rest = {b->bar.last + 1, end}, letter = {before.first, before.last};
  PS_point_type at;
  if (b->Crosses(&rest, &letter, &at)) return false;
  const Bar::Gap gap = b->NearestReturn();
  const bool on_bulge = b->IsOnBulge(gap.closest);
  if (!b->IsStemTall(on_bulge, to_left) || !(far || on_bulge)) return false;
  if (gap.kind == 3 && !on_bulge && *evidence != kReturns) {
    // The gap has to be at least two fifths of the bar's reach beyond the crossing: for a reach of
    // 50, (100 + 2) / 5 = 20, so 19 is refused.
    const int right = ixMax(b->bar.first, std::min(b->bar.last + 2, end), b->x, b->y);
    if (gap.distance < (2 * b->Distance(right, b->cross) + 2) / 5) return false;
  }
  // The surer the bar's end, the less room is asked for, except that a right turn asks for more
  // than no sign at all.
  const int limit = *evidence == kReturns ? 6 : *evidence == kPassed ? 16 : 22;
  return gap.distance > limit && gap.dx > limit;
}

// Makes point i + 1 a pen lift, moves the next one towards `to` and mends what knows of strokes.
bool InsertBreakAfter(low_type* low, int i, PS_point_type to) {
  int16_t *x = low->x, *y = low->y;
  if (low->group_count >= low->group_max) return false;
  // The bar's last point, the new lift and two points of the remainder all have to lie in one
  // stroke.
  if (y[i] == kPenLift || y[i + 1] == kPenLift || y[i + 2] == kPenLift || y[i + 3] == kPenLift) return false;
  // Has to be read before the pen lift overwrites that point.
  if (to.x == kNone) to = {x[i + 1], y[i + 1]};
  // Keeps a fifth of the old value and takes four fifths of the target: 100 moved towards 50 gives
  // 20 + 50 - 10 = 60.
  const auto move = [](int16_t* v, int p) { *v = static_cast<int16_t>((*v + 2) / 5 + p - (p + 2) / 5); };
  move(&x[i + 2], to.x);
  move(&y[i + 2], to.y);
  const int cut = GetGroupNumber(low, i);
  x[i + 1] = kCutNote;
  y[i + 1] = kPenLift;
  _UM_MARKS_CONTROL* marks = low->uml_data;
  if (marks && marks->marks && IsCedillaSupport(low->rc->language)) {
    // Strokes behind the cut one count one higher from now on, so their marks follow.
    for (int k = 0; k < marks->count; ++k) marks->marks[k].group += marks->marks[k].group > cut;
  }
  for (int k = 0; k < low->stick_count; ++k) {
    POINTS_GROUP& stick = low->cross_buf[k];
    if (stick.first > i + 1 || stick.last < i + 1) continue;
    // A stick through the new pen lift survives only as its part behind the lift, and only if that
    // is still a vertical stick. Otherwise it is taken out and the later ones close up.
    if (stick.last > i + 2 && IsVerticalStick(low, i + 2, stick.last, 12)) {
      stick.first = static_cast<int16_t>(i + 2);
    } else {
      std::copy(low->cross_buf + k + 1, low->cross_buf + low->stick_count, low->cross_buf + k);
      --low->stick_count;
    }
    break;
  }
  return InitGroupsBorder(low, 1) == 0;
}

}  // namespace

// On entry stroke->point1 is the number of the group before this stroke; a HATCH replaces it with
// the crossing step of the stem. Sticks are tried from the last one back. One that doesn't meet
// the bar is skipped, but a failed check after that ends the search. 0 is returned both without a
// cut and for a cut that sets no mark; stroke->extra tells them apart.
int HatchureS(low_type* low, SPEC_TYPE* stroke, const int32_t* bounds) {
  if (stroke->point1 == kNone || stroke->first < 3) return 0;
  const _SDS_TYPE* candidate = FindBar(low);
  if (!candidate) return 0;
  const int previous = stroke->point1;
  for (int i = low->stick_count - 1; i >= 0; --i) {
    const POINTS_GROUP& stick = low->cross_buf[i];
    const int group = GetGroupNumber(low, stick.first);
    if (stick.last >= candidate->first || stick.first >= stick.last || group < previous - 2 || group > previous ||
        group == kNone) {
      continue;
    }
    Bar b = {low, low->x, low->y, bounds, stroke};
    b.stem = b.stem_step = {stick.first, stick.last};
    b.bar = b.bar_step = {candidate->first, candidate->last};
    b.stem_group = group;
    b.stem_stroke = low->groups[group];
    if (!b.Crosses(&b.bar_step, &b.stem_step, &b.cross)) {
      b.drawn = true;
      if (!b.DrawCross()) continue;
    }
    if (b.GoesBack()) return 0;
    const _RECT &own = low->groups[previous + 1].box, &other = low->groups[previous].box;
    // The stem is further back and the stroke before this one lies wholly inside this one's box,
    // so this stick is passed over.
    if (group < previous && other.left >= own.left && other.right <= own.right && other.top >= own.top &&
        other.bottom <= own.bottom) {
      continue;
    }
    // RestLeaves may replace the crossing, and the comparison below needs the first one.
    const PS_point_type cross = b.cross;
    Evidence evidence;
    if (!RestLeaves(&b, previous, &evidence)) return 0;
    const int result = b.Judge();
    if (result == kNone) return 0;
    const PS_point_type to =
        evidence == kReturns && (b.cross.x != cross.x || b.cross.y != cross.y) ? b.cross : kNowhere;
    if (b.bar.last != stroke->last && !InsertBreakAfter(low, b.bar.last, to)) return 0;  // then it stays whole
    if (result == HATCH) {
      stroke->mark = HATCH;
      stroke->point1 = static_cast<int16_t>(b.stem_step.first);
      stroke->point2 = static_cast<int16_t>(b.stem_step.last);
    }
    stroke->extra = kCutStroke;
    stroke->last = static_cast<int16_t>(b.bar.last);
    return result;
  }
  return 0;
}

}  // namespace lowlevel
