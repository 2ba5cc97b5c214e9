/*
 * Measures trajectories held as 16-bit x and y arrays in which a y of kPenLift separates strokes,
 * and manages the memory they live in. Several searches have no index limit and stop at a pen
 * lift, so the arrays must begin and end with one. InitGroupsBorder records the strokes as groups,
 * which GetGroupNumber and GetTraceBoxWithoutXT_ST rely on until the points change. Products of
 * coordinates are mostly taken in 64 bits, and ratios come back as whole percentages. LowAlloc
 * must come before the work on low's arrays and low_dealloc after it.
 */
#include "lowlevel/geometry.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <functional>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"

namespace lowlevel {
namespace {

int16_t Clamp16(int64_t v) { return static_cast<int16_t>(std::clamp<int64_t>(v, INT16_MIN, INT16_MAX)); }

// Zero counts as positive, so delta_interval passes over steps with a zero difference before it
// asks for a sign.
int Sign(int64_t v) { return v < 0 ? -1 : 1; }

// The first point of a..b whose value is greatest by `better`, or -1.
template <typename Better>
int Best(int a, int b, const int16_t* v, const int16_t* y, Better better) {
  int best = -1;
  for (int i = a; i <= b; ++i) {
    if (y[i] != kPenLift && (best < 0 || better(v[i], v[best]))) best = i;
  }
  // For values 3, 7, 7, 7, 2 from index 10 the search finds 11 and the result is 12, the middle of
  // the plateau, but not beyond b.
  return best < 0 ? -1 : iMidPointPlato(best, b, v, y);
}

// Walks in steps of `step` while sign x x stays within eps of the best.
int Walk(const int16_t* x, const int16_t* y, int i, int eps, int sign, int step) {
  // With sign 1 and eps 1, the values 5, 6, 5, 7, 5 lead to the 7: the first drop of 1 is
  // tolerated, the later one of 2 ends the walk. Sign -1 seeks a minimum in the same way.
  int best = i;
  for (int j = i + step; y[i] != kPenLift && y[j] != kPenLift && sign * (x[best] - x[j]) <= eps; j += step) {
    if (sign * (x[j] - x[best]) > 0) best = j;
  }
  // Going right, best is the plateau's first point; going left it is the rightmost, so the plateau
  // is measured backwards below. A start on a pen lift gives i - 1 to the right and i itself to
  // the left.
  if (step > 0) return iMidPointPlato(best, INT16_MAX, x, y);
  int end = best;
  while (y[end] != kPenLift && x[end] == x[best]) --end;
  return y[best] == kPenLift ? best : (best + end + 1) / 2;
}

// An interval inside the other counts in both modes. Otherwise 0..10 and 4..30 pass the loose
// test, as the centre 5 lies in the second, but not the strict one, as the centre 17 lies outside
// the first.
bool HardOverlap(int a1, int b1, int a2, int b2, bool strict) {
  if ((a1 <= a2 && b1 >= b2) || (a2 <= a1 && b2 >= b1)) return true;
  const int c1 = (a1 + b1) / 2, c2 = (a2 + b2) / 2;
  const bool first = c1 > a2 && c1<b2, second = c2> a1 && c2 < b1;
  return strict ? first && second : first || second;
}

int64_t Cross(int64_t x1, int64_t y1, int64_t x2, int64_t y2) { return x1 * y2 - x2 * y1; }

// Position w / e (e > 0) of the crossing on segment 3-4; false when the segments don't meet. e is 0 for parallel lines.
bool Meet(int64_t x1, int64_t y1, int64_t x2, int64_t y2, int64_t x3, int64_t y3, int64_t x4, int64_t y4, int64_t* w,
          int64_t* e) {
  // For (0,0)-(10,0) and (5,-5)-(5,5), u, w and e end as 50, 50 and 100: the crossing is half way
  // along both segments. Comparing u and w with e spares the division, and touching ends count as
  // meeting.
  int64_t d = (y4 - y3) * (x2 - x1) - (x4 - x3) * (y2 - y1);
  int64_t u = (y1 - y3) * (x4 - x3) - (y4 - y3) * (x1 - x3);
  *w = (y2 - y1) * (x1 - x3) - (x2 - x1) * (y1 - y3);
  *e = -d;
  // Segments on the same line also end here, even where they overlap. Callers recognise the case
  // by e being 0.
  if (d == 0) return false;
  if (*e < 0) {
    *e = -*e;
    *w = -*w;
  } else {
    u = -u;
  }
  return u >= 0 && u <= *e && *w >= 0 && *w <= *e;
}

}  // namespace

// Undoes the redirection of x and y to the buffers by Filt. n_points and the elements stay as they
// are.
void SetXYToInitial(low_type* low) {
  low->x = low->x_init;
  low->y = low->y_init;
}

int MaxPointsGrown(int n) { return n + 1; }

void trace_to_xy(int16_t* x, int16_t* y, int n, const PS_point_type* trace) {
  for (int i = 0; i < n; ++i) {
    x[i] = trace[i].x;
    y[i] = trace[i].y;
  }
}

void ClearGroupsBorder(low_type* low) {
  std::fill_n(low->groups, low->group_max, POINTS_GROUP{});
  low->group_count = 0;
}

// Returns 1 when the points aren't enclosed in pen lifts or the groups run out; in the latter case
// those already found remain. Two lifts in a row produce an empty group whose last is first - 1,
// which Errorprov prevents by merging them.
int InitGroupsBorder(low_type* low, int with_box) {
  ClearGroupsBorder(low);
  const int last = low->n_points - 1;
  if (last < 1 || low->y[0] != kPenLift || low->y[last] != kPenLift) return 1;
  int first = 1;
  for (int i = 1; i <= last; ++i) {
    if (low->y[i] != kPenLift) continue;
    if (low->group_count >= low->group_max) return 1;
    POINTS_GROUP& group = low->groups[low->group_count++];
    group.first = static_cast<int16_t>(first);
    group.last = static_cast<int16_t>(i - 1);
    if (with_box) GetTraceBox(low->x, low->y, first, i - 1, &group.box);
    first = i + 1;
  }
  return 0;
}

int GetGroupNumber(const low_type* low, int i) {
  if (i < 0 || i >= low->n_points || low->y[i] == kPenLift) return kNone;
  for (int g = 0; g < low->group_count; ++g) {
    if (i >= low->groups[g].first && i <= low->groups[g].last) return g;
  }
  return kNone;
}

// The first element with this mark that holds the point decides: 3 at its start, 4 at its end, 5
// in between. An element of a single point gives 3. The search begins at slot 1 of the array and
// doesn't follow the next links.
int IsPointCont(const low_type* low, int i, int mark) {
  if (i < 0 || i >= low->n_points || low->y[i] == kPenLift) return kNone;
  for (const SPEC_TYPE* e = low->specl + 1; e < low->specl + low->specl_len; ++e) {
    if (e->mark != mark) continue;
    if (i > e->first && i < e->last) return 5;
    if (i == e->first) return 3;
    if (i == e->last) return 4;
  }
  return kNone;
}

int IsPointBelongsToXT_ST(int i, const SPEC_TYPE* e) {
  for (; e; e = e->next) {
    if (IsXTorST(e) && e->first <= i && i <= e->last) return 1;
  }
  return 0;
}

// The result runs from 1 to 13 and needs hz_bound in ascending order. A y equal to a bound still
// belongs to the zone before it; one beyond all twelve bounds gives 13.
int HeightInLine(int y, const low_type* low) {
  int zone = 0;
  while (zone < 12 && y > low->hz_bound[zone]) ++zone;
  return zone + 1;
}

int MidPointHeight(const SPEC_TYPE* e, const low_type* low) {
  return HeightInLine(low->y[(e->first + e->last) / 2], low);
}

int HeightMeasure(int a, int b, const low_type* low, int* top_zone, int* bottom_zone) {
  int16_t top, bottom;
  yMinMax(a, b, low->y, &top, &bottom);
  // A range of nothing but pen lifts leaves yMinMax's starting values, INT16_MAX and 0. The zones
  // are then left unset.
  if (top > bottom) return 0;
  *top_zone = HeightInLine(top, low);
  *bottom_zone = HeightInLine(bottom, low);
  return 1;
}

void GetTraceBox(const int16_t* x, const int16_t* y, int a, int b, _RECT* rect) {
  xMinMax(a, b, x, y, &rect->left, &rect->right);
  yMinMax(a, b, y, &rect->top, &rect->bottom);
}

int GetBoxFromTrace(const PS_point_type* trace, int a, int b, _RECT* rect) {
  *rect = kEmptyRect;
  for (int i = a; i <= b; ++i) {
    if (trace[i].y == kPenLift) continue;
    rect->left = std::min(rect->left, trace[i].x);
    rect->right = std::max(rect->right, trace[i].x);
    rect->top = std::min(rect->top, trace[i].y);
    rect->bottom = std::max(rect->bottom, trace[i].y);
  }
  return 1;
}

int xMinMax(int a, int b, const int16_t* x, const int16_t* y, int16_t* min, int16_t* max) {
  *min = INT16_MAX;
  *max = 0;
  for (int i = a; i <= b; ++i) {
    if (y[i] == kPenLift) continue;
    *min = std::min(*min, x[i]);
    *max = std::max(*max, x[i]);
  }
  return 1;
}

int yMinMax(int a, int b, const int16_t* y, int16_t* min, int16_t* max) { return xMinMax(a, b, y, y, min, max); }

void GetLowDataRect(low_type* low) { GetTraceBox(low->x, low->y, 0, low->n_points - 1, &low->box); }

// Both zone limits are inclusive. With no point in the zone the result is 0, the indices are -1
// and the box is kEmptyRect.
int GetTraceBoxInsideYZone(const int16_t* x, const int16_t* y, int a, int b, int ylo, int yhi, _RECT* rect, int* i_xmax,
                           int* i_xmin, int* i_ymax, int* i_ymin) {
  *rect = kEmptyRect;
  *i_xmax = *i_xmin = *i_ymax = *i_ymin = -1;
  for (int i = a; i <= b; ++i) {
    if (y[i] == kPenLift || y[i] < ylo || y[i] > yhi) continue;
    if (*i_xmax < 0 || x[i] > x[*i_xmax]) *i_xmax = i;
    if (*i_xmin < 0 || x[i] < x[*i_xmin]) *i_xmin = i;
    if (*i_ymax < 0 || y[i] > y[*i_ymax]) *i_ymax = i;
    if (*i_ymin < 0 || y[i] < y[*i_ymin]) *i_ymin = i;
  }
  // The first accepted point sets all four indices, so one test is enough. They then move to the
  // middle of their plateaus, which may lie outside the zone, as iMidPointPlato knows nothing of
  // it.
  if (*i_xmax < 0) return 0;
  *rect = {x[*i_xmin], y[*i_ymin], x[*i_xmax], y[*i_ymax]};
  *i_xmax = iMidPointPlato(*i_xmax, b, x, y);
  *i_xmin = iMidPointPlato(*i_xmin, b, x, y);
  *i_ymax = iMidPointPlato(*i_ymax, b, y, y);
  *i_ymin = iMidPointPlato(*i_ymin, b, y, y);
  return 1;
}

// a and b merely select groups: the box covers the first and last group whole, even if a or b lies
// in their middle. The groups must be those of the present points.
int GetTraceBoxWithoutXT_ST(const low_type* low, int a, int b, _RECT* rect) {
  if (a < 0 || b >= low->n_points || a > b || low->y[a] == kPenLift || low->y[b] == kPenLift) return 0;
  *rect = kEmptyRect;
  const int first = GetGroupNumber(low, a), last = GetGroupNumber(low, b);
  if (first < 0 || last < 0) return 0;
  for (int g = first; g <= last; ++g) {
    const POINTS_GROUP& group = low->groups[g];
    // A group's middle point decides for the whole group.
    if (IsPointBelongsToXT_ST((group.first + group.last) / 2, low->specl)) continue;
    _RECT box;
    GetTraceBox(low->x, low->y, group.first, group.last, &box);
    rect->left = std::min(rect->left, box.left);
    rect->top = std::min(rect->top, box.top);
    rect->right = std::max(rect->right, box.right);
    rect->bottom = std::max(rect->bottom, box.bottom);
  }
  return *rect != kEmptyRect;
}

// v[i] must begin the plateau, since the scan goes right only. It has no bound but the next pen
// lift; limit caps the result, not the scan. On a pen lift the result is the point before.
int iMidPointPlato(int i, int limit, const int16_t* v, const int16_t* y) {
  if (y[i] == kPenLift) return std::min(i - 1, limit);
  int j = i + 1;
  while (y[j] != kPenLift && v[j] == v[i]) ++j;
  return std::min((i + j - 1) / 2, limit);
}

int ixMin(int a, int b, const int16_t* x, const int16_t* y) { return Best(a, b, x, y, std::less<int>()); }
int ixMax(int a, int b, const int16_t* x, const int16_t* y) { return Best(a, b, x, y, std::greater<int>()); }
int iyMin(int a, int b, const int16_t* y) { return ixMin(a, b, y, y); }
int iyMax(int a, int b, const int16_t* y) { return ixMax(a, b, y, y); }

// Reports a range without points as INT16_MAX instead of -1, the value that iRefPoint checks for.
int iYup_range(const int16_t* y, int a, int b) {
  const int i = iyMin(a, b, y);
  return i < 0 ? INT16_MAX : i;
}

int iYdown_range(const int16_t* y, int a, int b) {
  const int i = iyMax(a, b, y);
  return i < 0 ? INT16_MAX : i;
}

int iXmax_right(const int16_t* x, const int16_t* y, int i, int eps) { return Walk(x, y, i, eps, 1, 1); }
int iXmin_right(const int16_t* x, const int16_t* y, int i, int eps) { return Walk(x, y, i, eps, -1, 1); }
int iXmax_left(const int16_t* x, const int16_t* y, int i, int eps) { return Walk(x, y, i, eps, 1, -1); }
int iXmin_left(const int16_t* x, const int16_t* y, int i, int eps) { return Walk(x, y, i, eps, -1, -1); }

// Like Walk, but for the weighted sum of x and y, and without centring on a plateau: the first of
// equal points is returned. With weights 2 and -1 the value grows to the right and towards smaller
// y.
int iXYweighted_max_right(const int16_t* x, const int16_t* y, int i, int eps, int wx, int wy) {
  const auto value = [&](int j) { return wx * x[j] + wy * y[j]; };
  int best = i;
  for (int j = i + 1; y[i] != kPenLift && y[j] != kPenLift && value(best) - value(j) <= eps; ++j) {
    if (value(j) > value(best)) best = j;
  }
  return best;
}

// The cross product is the distance times the chord's length, which is the same for each point, so
// no division is needed. Neighbours at equal distance give their middle: on a straight run from 0
// to 4 points 1 to 4 tie and the result is 2.
int iMostFarFromChord(const int16_t* x, const int16_t* y, int a, int b) {
  int first = a, last = a;
  int64_t farthest = -1;
  const int dx = x[b] - x[a], dy = y[b] - y[a];
  for (int i = a + 1; i <= b; ++i) {
    if (y[i] == kPenLift) continue;
    const int64_t distance = std::abs(Cross(dx, dy, x[i] - x[a], y[i] - y[a]));
    if (distance > farthest) {
      farthest = distance;
      first = last = i;
    } else if (distance == farthest && last == i - 1) {
      last = i;
    }
  }
  return (first + last) / 2;
}

// Pen lifts aren't skipped here, so a..b should lie within one stroke. The first of equally close
// points wins.
int iClosestToXY(int a, int b, const int16_t* x, const int16_t* y, int px, int py) {
  int best = a;
  for (int i = a + 1; i <= b; ++i) {
    if (SquareDistance(x[i], y[i], px, py) < SquareDistance(x[best], y[best], px, py)) best = i;
  }
  return best;
}

// Both ends must be points, or the result is -1; pen lifts between them are passed over.
int iClosestToY(const int16_t* y, int i1, int i2, int yv) {
  if (i1 > i2 || y[i1] == kPenLift || y[i2] == kPenLift) return -1;
  int best = i1;
  for (int i = i1 + 1; i <= i2; ++i) {
    if (y[i] != kPenLift && std::abs(y[i] - yv) < std::abs(y[best] - yv)) best = i;
  }
  return best;
}

// An upper element is represented by its point of least y, a lower one by that of greatest y, and
// others by their middle index. If both tests hold, the lower one prevails.
int iRefPoint(const SPEC_TYPE* e, const int16_t* y) {
  if (IsAnyBreak(e) || e->first >= e->last) return e->first;
  int i = INT16_MAX;
  if (IsUpperElem(e)) i = iYup_range(y, e->first, e->last);
  if (IsLowerElem(e)) i = iYdown_range(y, e->first, e->last);
  return i == INT16_MAX ? (e->first + e->last) / 2 : i;
}

int MaxesCount(const int16_t* x, const low_type* low) {
  const int16_t* y = low->y;
  const int end = low->n_points - 1;
  int count = 0;
  // Each round runs to a low and from there to a high, tolerating reversals of 1. i has to grow
  // for the loop to end, so when the high isn't past i, or the stroke ends behind it, the search
  // goes on in the next stroke.
  for (int i = nobrk_right(y, 0, end); i < end;) {
    const int max = iXmax_right(x, y, iXmin_right(x, y, i, 1), 1);
    if (max > i) ++count;
    i = max > i && y[max + 1] != kPenLift ? max : nobrk_right(y, brk_right(y, i, end), end);
  }
  return count;
}

// Without a pen lift up to b the result is b + 1. The three searches below likewise return one
// step past their limit when they find nothing.
int brk_right(const int16_t* y, int i, int b) {
  while (i <= b && y[i] != kPenLift) ++i;
  return i;
}

int brk_left(const int16_t* y, int i, int a) {
  while (i >= a && y[i] != kPenLift) --i;
  return i;
}

int nobrk_right(const int16_t* y, int i, int b) {
  while (i <= b && y[i] == kPenLift) ++i;
  return i;
}

int nobrk_left(const int16_t* y, int i, int a) {
  while (i >= a && y[i] == kPenLift) --i;
  return i;
}

int64_t DistanceSquare(int i, int j, const int16_t* x, const int16_t* y) {
  return SquareDistance(x[i], y[i], x[j], y[j]);
}

int64_t SquareDistance(int x1, int y1, int x2, int y2) {
  const int64_t dx = x2 - x1, dy = y2 - y1;
  return dx * dx + dy * dy;
}

// Approximates the distance without a root: sides 3 and 4 give 5, sides 10 and 0 give 10, and
// sides 10 and 10 give 13 where the true value is about 14.
int Distance8(int x1, int y1, int x2, int y2) {
  const int dx = std::abs(x2 - x1), dy = std::abs(y2 - y1);
  return std::max({dx, dy, (2 * (dx + dy) + 1) / 3});
}

// slope is in percent, and halves round away from zero: h 5 at slope 30 gives 2, h -5 gives -2.
int SlopeShiftDx(int h, int slope) {
  const int product = h * slope;
  return (product + (product < 0 ? -50 : 50)) / 100;
}

// Sums trapezoids along the path and closes it by the chord from b to a. The path (0,0), (10,0),
// (10,10) gives 50; run backwards it gives -50. err becomes 1 for a reversed range and 2 for a pen
// lift inside, with INT16_MAX as the result.
int64_t ClosedSquare(const int16_t* x, const int16_t* y, int a, int b, int* err) {
  *err = 0;
  if (a == b) return 0;
  if (a > b) *err = 1;
  for (int i = a; i <= b && !*err; ++i) *err = y[i] == kPenLift ? 2 : 0;
  if (*err) return INT16_MAX;
  int64_t sum = int64_t{x[b] - x[a]} * (y[b] + y[a]);
  for (int i = a; i < b; ++i) sum += int64_t{x[i] - x[i + 1]} * (y[i] + y[i + 1]);
  return sum / 2;
}

int64_t TriangleSquare(const int16_t* x, const int16_t* y, int a, int b, int c) {
  if (a > b || b > c || y[a] == kPenLift || y[b] == kPenLift || y[c] == kPenLift) return 0;
  // The sign is that of ClosedSquare: positive for a bulge to the left of the pen's way.
  return Cross(x[b] - x[a], y[b] - y[a], x[c] - x[a], y[c] - y[a]) / 2;
}

int CurvFromSquare(const int16_t* x, const int16_t* y, int a, int b) {
  int err;
  const int64_t signed_area = ClosedSquare(x, y, a, b, &err);
  if (a == b || err) return 0;
  const int64_t area = std::abs(signed_area), chord = DistanceSquare(a, b, x, y);
  if (chord == 0) return 1000 * Sign(signed_area);
  // Beyond this the bend is 1000 anyway, and the product needn't fit.
  if (area > 100 * chord) return 1000 * Sign(signed_area);
  // About 250 times the square of area over squared chord. An area of 50 on a squared chord of 200
  // gives a first quotient of 25 and a bend of 16.
  const int64_t bend = (5 * area * ((100 * area + chord / 2) / chord) + chord) / (2 * chord);
  return static_cast<int>(std::min<int64_t>(1000, bend)) * Sign(signed_area);
}

int CalcDistBetwXr(const int16_t* x, const int16_t* y, int a1, int b1, int a2, int b2, int* err) {
  *err = 0;
  int least = INT16_MAX;
  // For 10..20 the samples are 10, 12, 14, 16 and 20. One that falls on a pen lift is replaced by
  // the range's start, so an error arises just when a start is itself a lift.
  const auto sample = [&](int a, int b, int k) {
    const int i = k == 4 ? b : a + k * (b - a) / 5;
    return y[i] == kPenLift ? a : i;
  };
  for (int k = 0; k < 5; ++k) {
    const int i = sample(a1, b1, k);
    for (int l = 0; l < 5; ++l) {
      const int j = sample(a2, b2, l);
      if (y[i] == kPenLift || y[j] == kPenLift) {
        *err = 1;
        return INT16_MAX;
      }
      least = std::min(least, Distance8(x[i], y[i], x[j], y[j]));
    }
  }
  return least;
}

bool IsRightGulfLikeIn3(const int16_t* x, const int16_t* y, int a, int b, int* out) {
  // The tolerance is an eighth of the height, at least 1: a height of 40 gives 5.
  const int eps = std::max(1, (y[b] - y[a] + 4) / 8);
  if (y[b] > y[a]) {
    const int p1 = iXYweighted_max_right(x, y, a, eps, 2, -1);
    const int p2 = iXYweighted_max_right(x, y, p1, eps, -2, 1);
    const int p3 = iXYweighted_max_right(x, y, p2, eps, 2, 1);
    // The path has to turn one way, back, and the first way again, at points strictly in order.
    // Then out is the notch p2 between the two bulges; otherwise it is the rightmost point.
    if (a < p1 && p1 < p2 && p2 < p3 && p3 < b && TriangleSquare(x, y, a, p1, p2) > 0 &&
        TriangleSquare(x, y, p1, p2, p3) < 0 && TriangleSquare(x, y, p2, p3, b) > 0) {
      *out = p2;
      return true;
    }
  }
  *out = ixMax(a, b, x, y);
  return false;
}

// Squared distance to the infinite line through the chord, not to the segment. For the chord
// (0,0)-(10,0) and the point (3,4) it is 25 - 900 / 100 = 16. A chord of no length gives the
// distance to its point.
int64_t QDistFromChord(int x1, int y1, int x2, int y2, int x, int y) {
  const int64_t distance = SquareDistance(x1, y1, x, y);
  const int64_t chord = SquareDistance(x1, y1, x2, y2);
  if (chord == 0) return distance;
  const int64_t dot = int64_t{x2 - x1} * (x - x1) + int64_t{y2 - y1} * (y - y1);
  // dot^2 / chord in parts that fit.
  const int64_t q = dot / chord, r = dot % chord;
  // r * r fits 64 bits while r is below 2^31; beyond that the product is taken in 128 bits.
  const int64_t rest =
      std::abs(r) < (int64_t{1} << 31) ? r * r / chord : static_cast<int64_t>(static_cast<__int128>(r) * r / chord);
  return distance - q * dot - q * r - rest;
}

int R_ClosestToLine(const int16_t* x, const int16_t* y, const PS_point_type* p, const POINTS_GROUP* range, int* idx) {
  *idx = iClosestToXY(range->first, range->last, x, y, p->x, p->y);
  return HWRMathILSqrt(SquareDistance(x[*idx], y[*idx], p->x, p->y));
}

// On an error, 1 for a reversed range and 2 for a pen lift, the result is 0 and chord isn't
// written. A single point has length 0 but chord 1.
int64_t LengthOfTraj(const int16_t* x, const int16_t* y, int i1, int i2, int* chord, int* err) {
  *err = i1 > i2 ? 1 : 0;
  for (int i = i1; i <= i2 && !*err; ++i) *err = y[i] == kPenLift ? 2 : 0;
  if (*err) return 0;
  *chord = i1 == i2 ? 1 : HWRMathILSqrt(DistanceSquare(i1, i2, x, y));
  int64_t length = 0;
  for (int i = i1; i < i2; ++i) length += HWRMathILSqrt(DistanceSquare(i, i + 1, x, y));
  return length;
}

// Slope in percent, with steep and flat ones snapped: dx 2, dy 31 makes 1550 and counts as
// vertical, INT16_MAX; dx 40, dy 1 makes 2 and counts as 0.
int ChordSlope(int dx, int dy) {
  if (dx == 0) return INT16_MAX;
  const int slope = dy * 100 / dx;
  if (std::abs(slope) > 1500) return INT16_MAX;
  return std::abs(slope) <= 3 ? 0 : slope;
}

int HordIncl(const int16_t* x, const int16_t* y, int i1, int i2) { return ChordSlope(x[i2] - x[i1], y[i2] - y[i1]); }

int StrLine(const int16_t* x, const int16_t* y, int i1, int i2, int* far, int* dist, int* foot_x, int* foot_y,
            int* slope) {
  *far = iMostFarFromChord(x, y, i1, i2);
  const int64_t dx = x[i2] - x[i1], dy = y[i2] - y[i1], chord = dx * dx + dy * dy;
  // The ends coincide, so there is no line: slope and dist get values that mark this, and the foot
  // is the common point. far is set all the same.
  if (chord == 0) {
    *slope = -INT16_MAX;
    *dist = -2;
    *foot_x = x[i1];
    *foot_y = y[i1];
    return 0;
  }
  // t / chord is the position of the foot along the chord. With (0,0)-(10,0) and a farthest point
  // (3,4), t is 30, chord is 100 and the foot is (3,0).
  const int64_t t = (x[*far] - x[i1]) * dx + (y[*far] - y[i1]) * dy;
  *foot_x = static_cast<int>(x[i1] + dx * t / chord);
  *foot_y = static_cast<int>(y[i1] + dy * t / chord);
  *slope = ChordSlope(static_cast<int>(dx), static_cast<int>(dy));
  // For a chord that counts as vertical or horizontal, the distance is taken along one axis from
  // the chord's middle, so it can differ a little from the true one.
  if (*slope == INT16_MAX) {
    *dist = std::abs(x[*far] - (x[i1] + x[i2]) / 2);
  } else if (*slope == 0) {
    *dist = std::abs(y[*far] - (y[i1] + y[i2]) / 2);
  } else {
    *dist = HWRMathILSqrt(QDistFromChord(x[i1], y[i1], x[i2], y[i2], x[*far], y[*far]));
  }
  return 0;
}

// The squared height of the bulge as a percentage of the squared chord: height 5 on chord 10 gives
// 25. The sign agrees with that of ClosedSquare for the same bulge, except that coinciding ends
// give 1000 either way.
int CurvMeasure(const int16_t* x, const int16_t* y, int i1, int i2, int far) {
  const int64_t chord = DistanceSquare(i1, i2, x, y);
  if (chord == 0) return 1000;
  // A far below 1 asks for the search; index 0 holds the opening pen lift and can't be meant.
  if (far < 1) far = iMostFarFromChord(x, y, i1, i2);
  const int64_t q = QDistFromChord(x[i1], y[i1], x[i2], y[i2], x[far], y[far]);
  const int bulge = chord < q / 1000 ? 1000 : static_cast<int>((q * 100 + chord / 2) / chord);
  return Cross(x[i2] - x[i1], y[i2] - y[i1], x[far] - x[i1], y[far] - y[i1]) > 0 ? -bulge : bulge;
}

int iMostCurvedPoint(const int16_t* x, const int16_t* y, int i1, int i2, int dir) {
  // Each candidate is judged with the points two before and two behind it, hence the margins.
  const int first = std::max(i1, 3), last = i2 - 2;
  if (first + 1 >= last) return (first + last) / 2;
  int best = first, sharpest = -100;
  for (int k = first; k <= last; ++k) {
    if (y[k - 2] == kPenLift || y[k - 1] == kPenLift || y[k + 1] == kPenLift || y[k + 2] == kPenLift) continue;
    // Both vectors start at k, so a straight passage gives -100 and a reversal 100: the greater,
    // the sharper. If no candidate beats -100, the first one is returned.
    const int c = cos_vect(k, k - 2, k, k + 2, x, y);
    if (c <= sharpest) continue;
    if (dir) {
      const int64_t along =
          int64_t{x[k + 2] - x[k - 2]} * (x[last] - x[first]) + int64_t{y[k + 2] - y[k - 2]} * (y[last] - y[first]);
      // A bend is wanted with the sign of dir where the path runs along the overall direction, and
      // with the opposite sign where it runs back.
      const bool same = (CurvMeasure(x, y, k - 2, k + 2, k) < 0) == (dir < 0);
      if (same != (along >= 0)) continue;
    }
    sharpest = c;
    best = k;
  }
  return best;
}

// The cosine of the angle between vectors 1-2 and 3-4, times 100. For (3,4) against (10,0) the dot
// product is 30 and the root 50, which gives 60. A vector of no length gives 0, the same as a
// right angle.
int cos_pointvect(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4) {
  const int64_t ax = x2 - x1, ay = y2 - y1, bx = x4 - x3, by = y4 - y3;
  const int64_t a = ax * ax + ay * ay, b = bx * bx + by * by;
  // The exact root where the product is small, else that of each.
  const bool large = (a > 32766 && b > 32766) || ((a + 32767) >> 16) * b > 16382 || ((b + 32767) >> 16) * a > 16382;
  const int64_t product = large ? int64_t{HWRMathILSqrt(a)} * HWRMathILSqrt(b) : HWRMathILSqrt(a * b);
  return product < 1 ? 0 : static_cast<int>((ax * bx + ay * by) * 100 / product);
}

int cos_vect(int i1, int i2, int i3, int i4, const int16_t* x, const int16_t* y) {
  return cos_pointvect(x[i1], y[i1], x[i2], y[i2], x[i3], y[i3], x[i4], y[i4]);
}

int cos_horizline(int i1, int i2, const int16_t* x, const int16_t* y) {
  return cos_pointvect(x[i1], y[i1], x[i2], y[i2], 0, 0, 10, 0);
}

int cos_normalslope(int i1, int i2, int slope, const int16_t* x, const int16_t* y) {
  return cos_pointvect(x[i1], y[i1], x[i2], y[i2], 0, 0, 100, slope);
}

// When the segments don't meet, the result is false but the point is still that of the extended
// lines, clamped to 16 bits. Parallel lines give INT16_MAX for both coordinates.
bool FindCrossPoint(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4, int* px, int* py) {
  int64_t w, e;
  const bool met = Meet(x1, y1, x2, y2, x3, y3, x4, y4, &w, &e);
  if (e == 0) {
    *px = *py = INT16_MAX;
    return false;
  }
  *px = Clamp16(x3 + (w * (x4 - x3) + (e >> 1)) / e);
  *py = Clamp16(y3 + (w * (y4 - y3) + (e >> 1)) / e);
  return met;
}

bool is_cross(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4) {
  int64_t w, e;
  return Meet(x1, y1, x2, y2, x3, y3, x4, y4, &w, &e);
}

bool CurveHasSelfCrossing(const int16_t* x, const int16_t* y, int i1, int i2, int* a, int* b, int min_area) {
  if (i1 >= i2) return false;
  if (y[i1] == kPenLift) ++i1;
  if (y[i2] == kPenLift) --i2;
  for (int k = i1; k + 3 <= i2; ++k) {
    if (y[k] == kPenLift || y[k + 1] == kPenLift) continue;
    const auto [left, right] = std::minmax(x[k], x[k + 1]);
    const auto [top, bottom] = std::minmax(y[k], y[k + 1]);
    // Starting at k + 3 leaves out the next segment, which shares point k + 1 and would count as
    // crossing.
    for (int m = k + 3; m <= i2; ++m) {
      if (y[m - 1] == kPenLift || y[m] == kPenLift) continue;
      // Segments whose boxes are apart can't cross, which saves the exact test for them.
      if (std::max(x[m - 1], x[m]) < left || std::min(x[m - 1], x[m]) > right || std::max(y[m - 1], y[m]) < top ||
          std::min(y[m - 1], y[m]) > bottom) {
        continue;
      }
      if (!is_cross(x[k], y[k], x[k + 1], y[k + 1], x[m - 1], y[m - 1], x[m], y[m])) continue;
      if (min_area >= 1) {
        int err;
        // ClosedSquare fails if a pen lift lies between k and m, so with a min_area the loop has
        // to be within one stroke; without one, a crossing between strokes counts too.
        const int64_t area = ClosedSquare(x, y, k, m, &err);
        if (err || std::abs(area) < min_area) continue;
      }
      if (a) *a = k;
      if (b) *b = m;
      return true;
    }
  }
  return false;
}

bool IsPointOnBorder(const int16_t* xs, const int16_t* ys, int i, int j, int px, int py, bool* crossed) {
  int cx, cy;
  *crossed = FindCrossPoint(1, py, px, py, xs[i], ys[i], xs[j], ys[j], &cx, &cy);
  if (*crossed) return cx == px && cy == py;
  return ys[i] == py && ys[j] == py && px >= std::min(xs[i], xs[j]) && px <= std::max(xs[i], xs[j]);
}

// where becomes 0 on the border, 1 inside and 2 outside. The return value tells whether there was
// a polygon to test; if it is 1, where isn't written.
int IsPointInsideArea(const int16_t* xs, const int16_t* ys, int n, int px, int py, int* where) {
  if (!xs || !ys || n < 3) return 1;
  bool inside = false;
  for (int i = 0, j = n - 1; i < n; j = i++) {
    bool crossed;
    if (IsPointOnBorder(xs, ys, j, i, px, py, &crossed)) {
      *where = 0;
      return 0;
    }
    // Each vertex belongs to the half plane above it, so one that the polygon only touches with counts twice or never.
    if ((ys[i] > py) == (ys[j] > py)) continue;
    // Counts the edges that pass the point on the side of smaller x, by sign and without division.
    // An edge at x = 5 from y 0 to 10 flips the state for the point (7,5) but not for (3,5).
    const int64_t side = Cross(xs[i] - xs[j], ys[i] - ys[j], px - xs[j], py - ys[j]);
    if ((side < 0) == (ys[i] > ys[j])) inside = !inside;
  }
  *where = inside ? 1 : 2;
  return 0;
}

bool xHardOverlapRect(const _RECT* r1, const _RECT* r2, bool strict) {
  return HardOverlap(r1->left, r1->right, r2->left, r2->right, strict);
}

bool yHardOverlapRect(const _RECT* r1, const _RECT* r2, bool strict) {
  return HardOverlap(r1->top, r1->bottom, r2->top, r2->bottom, strict);
}

bool HardOverlapRect(const _RECT* r1, const _RECT* r2, bool strict) {
  return xHardOverlapRect(r1, r2, strict) && yHardOverlapRect(r1, r2, strict);
}

bool SoftInRect(const _RECT* r1, const _RECT* r2, bool strict) {
  const int left = r1->left - r2->left, top = r1->top - r2->top;
  const int right = r1->right - r2->right, bottom = r1->bottom - r2->bottom;  // positive: r1 sticks out
  // right > left means that r1 is wider than r2, bottom > top that it is taller; either rules it
  // out.
  if (right > left || bottom > top || !HardOverlapRect(r1, r2, true)) return false;
  // Strict demands that r1 lie wholly within r2. Otherwise it may stick out on a side if it is the
  // smaller in that direction: 4..12 against 0..10 passes, 2..12 doesn't.
  if (top >= 0 ? bottom > 0 && (strict || top <= bottom) : strict || -top >= -bottom) return false;
  if (left >= 0) return right <= 0 || (!strict && left > right);
  return !strict && -left < -right;
}

bool delta_interval(const int16_t* x, const int16_t* y, int a, int b, int ratio, int slope, int64_t* sum_dx,
                    int64_t* sum_dy, int* count, bool trim) {
  *sum_dx = *sum_dy = *count = 0;
  a = nobrk_right(y, a, b);
  b = nobrk_left(y, b, a);
  if (b - a < 2) return false;
  int64_t least_dx = INT32_MAX, most_dx = 0, least_dy = INT32_MAX, most_dy = 0;
  const auto measure = [&](int start, int end) {
    const int64_t dy = y[end] - y[start];
    const int64_t dx = std::abs(x[end] - x[start] + SlopeShiftDx(static_cast<int>(dy), slope));
    const int64_t height = std::abs(dy);
    // Counts runs of at least three steps whose width and height, after the slant is taken out,
    // differ by less than the factor ratio.
    if (end - start < 3 || dx * ratio <= height || dx >= ratio * height) return;
    *sum_dx += dx;
    *sum_dy += height;
    ++*count;
    least_dx = std::min(least_dx, dx);
    most_dx = std::max(most_dx, dx);
    least_dy = std::min(least_dy, height);
    most_dy = std::max(most_dy, height);
  };
  int start = a, end = a, run_dx = 0, run_dy = 0;  // signs of the run's steps, 0 before its first
  for (int i = a; i < b; ++i) {
    if (y[i] == kPenLift || y[i + 1] == kPenLift) {
      if (run_dx) measure(start, end);
      start = end = i + 1;
      run_dx = run_dy = 0;
      continue;
    }
    const int dx = x[i + 1] - x[i], dy = y[i + 1] - y[i];
    // A level or upright step neither ends a run nor extends it, so flat stretches at its end stay
    // out of the measure.
    if (dx == 0 || dy == 0) continue;
    if (run_dx && (Sign(dx) != run_dx || Sign(dy) != run_dy)) {
      measure(start, end);
      start = i;
    }
    run_dx = Sign(dx);
    run_dy = Sign(dy);
    end = i + 1;
  }
  if (run_dx) measure(start, end);
  // The least and greatest width and height go, even if they belong to different runs. Four runs
  // thus leave a count of 2.
  if (trim && *count >= 4) {
    *sum_dx -= least_dx + most_dx;
    *sum_dy -= least_dy + most_dy;
    *count -= 2;
  }
  return *count != 0;
}

int DefineWritingStep(const low_type* low, int16_t* step, bool use_default) {
  int slant = std::max<int>(low->slope, 0);
  // Slant beyond 50 counts half: 90 becomes 70.
  if (slant > 50) slant = 50 + (slant - 50) / 2;
  int64_t sum_dx, sum_dy;
  int count;
  delta_interval(low->x, low->y, 0, low->n_points - 1, 4, slant, &sum_dx, &sum_dy, &count, true);
  *step = count > 3 ? Clamp16((5 * sum_dx + 3 * count / 2) / (3 * count)) : int16_t{0};
  if (*step == 0) {
    if (use_default) *step = 40;
    return 1;
  }
  if (count > 7) return 0;
  // With few runs the measured step is averaged with the default: 25 becomes 32. The return value
  // 2 marks such a weak estimate, 1 marks none and 0 a well supported one.
  if (use_default) *step = static_cast<int16_t>((*step + 40) / 2);
  return 2;
}

// The elements aren't initialised here. The caller owns them and gives them back through
// DeallocSpecl, which clears the pointer so that a second call does nothing.
bool AllocSpecl(SPEC_TYPE** specl, int n) {
  *specl = static_cast<SPEC_TYPE*>(HWRMemoryAlloc(static_cast<uint32_t>(n) * sizeof(SPEC_TYPE)));
  return *specl;
}

void DeallocSpecl(SPEC_TYPE** specl) {
  if (*specl) HWRMemoryFree(*specl);
  *specl = nullptr;
}

int LowAlloc(int16_t** block, int count, int size, low_type* low) {
  constexpr int kGroupSize = sizeof(POINTS_GROUP) / sizeof(int16_t);
  // max_points, marked_max and group_max must be set in low beforehand. One block holds x_init,
  // y_init, the groups, marked_idx and the buffers in this order, and size has to fit 16 bits
  // because each buffer records it so.
  const int total = 2 * low->max_points + low->marked_max + count * size + kGroupSize * low->group_max;
  *block = static_cast<int16_t*>(HWRMemoryAlloc(static_cast<uint32_t>(total) * sizeof(int16_t)));
  if (!*block) return 1;
  // The result must not depend on what stood there before.
  std::fill_n(*block, total, int16_t{0});
  int16_t* p = *block;
  low->x_init = p;
  low->y_init = p += low->max_points;
  // Placing groups among 16-bit values relies on POINTS_GROUP needing no stricter alignment than
  // int16_t.
  low->groups = reinterpret_cast<POINTS_GROUP*>(p += low->max_points);
  low->marked_idx = p += kGroupSize * low->group_max;
  p += low->marked_max;
  for (int i = 0; i < count; ++i, p += size) low->buffers[i] = {p, static_cast<int16_t>(size)};
  return 0;
}

// Frees everything LowAlloc laid out at once. The pointers in low aren't reset and must not be
// used afterwards.
int low_dealloc(int16_t** block) {
  if (*block) HWRMemoryFree(*block);
  *block = nullptr;
  return 0;
}

int alloc_rastr(int32_t** p, int a, int b) {
  // Taken in 64 bits so that the size is compared with kMaxBlock before it is narrowed for the
  // allocator. A size too large ends like a failed allocation: a null pointer and 1.
  const uint64_t size = uint64_t{static_cast<uint32_t>(a)} * static_cast<uint32_t>(b) * 4;
  *p = size > kMaxBlock ? nullptr : static_cast<int32_t*>(HWRMemoryAlloc(static_cast<uint32_t>(size)));
  if (!*p) return 1;
  std::memset(*p, 0, static_cast<size_t>(size));
  return 0;
}

int dealloc_rastr(int32_t** p) {
  if (*p) HWRMemoryFree(*p);
  *p = nullptr;
  return 0;
}

}  // namespace lowlevel
