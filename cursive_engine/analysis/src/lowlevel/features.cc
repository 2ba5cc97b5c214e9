// What an element of the string says besides its code: how the pen goes on from it, in which direction, and how tall it
// is and how far aside it stands against its neighbours.
#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"
#include "lowlevel/segments.h"
#include "lowlevel/xr.h"

namespace lowlevel {
namespace {

constexpr int kStraight = 6;

int GetMovementLink(int shape) {
  switch (shape) {
    case S_ARC:
      return 12;
    case Z_ARC:
      return 15;
    case D_ARC:
      return 11;
    case C_ARC:
      return 1;
    default:
      return 0;
  }
}

int GetCurveLink(int depth, bool negative) {
  int level = 5;
  for (int limit : {9, 14, 19, 29}) {
    if (depth <= limit) break;
    --level;
  }
  return negative ? 12 - level : level;
}

bool IsArc(const SPEC_TYPE* e) {
  switch (e->shape) {
    case GD:
    case GU:
    case UU:
    case UD:
    case UU2:
    case UD2:
      return true;
    case IU:
    case ID:
      return e->mark == CROSS;
    default:
      return IsAnyArcWithTail(e);
  }
}

int LinkPoint(const SPEC_TYPE* e) {
  const bool has_point = e->point1 != 0 && e->point1 != kNone && e->shape != HM;
  return has_point ? e->point1 : (e->first + e->last) / 2;
}

int CalculateLinkWithoutSDS(const low_type* low, const SPEC_TYPE* a, const SPEC_TYPE* b) {
  const int16_t *x = low->x, *y = low->y;
  const bool arcs =
      IsArc(a) && IsArc(b) && ((a->place & kTurnBits) == (b->place & kTurnBits) || Is_IU_or_ID(a) || Is_IU_or_ID(b));
  const int p1 = arcs ? a->point1 : LinkPoint(a), p2 = arcs ? b->point1 : LinkPoint(b);
  if (p2 - p1 < 9 || p1 < 0 || p2 >= low->n_points) return kStraight;
  _SDS_TYPE chord = {};
  chord.first = static_cast<int16_t>(p1);
  chord.last = static_cast<int16_t>(p2);
  int foot_x, foot_y;
  iMostFarDoubleSide(x, y, &chord, &foot_x, &foot_y, false);
  int neg = chord.dist_neg, pos = chord.dist_pos;
  const int i_neg = chord.idx_neg, i_pos = chord.idx_pos, depth = chord.far_ratio;
  if (neg && pos && chord.mark == kPlainChord) {
    const auto inside = [&](int i) { return i > p1 + 1 && i < p2 - 1; };
    const auto along = [&](int i) { return cos_vect(i - 2, i + 2, p1, p2, x, y); };
    if (!inside(i_neg)) {
      neg = 0;
    } else if (!inside(i_pos)) {
      pos = 0;
    } else {
      (along(i_neg) > along(i_pos) ? pos : neg) = 0;
    }
  }
  if (neg > 4 * pos && pos <= 9) {
    pos = 0;
  } else if (pos > 4 * neg && neg <= 9) {
    neg = 0;
  }
  if (depth <= 4) return kStraight;
  if (neg == 0) return GetCurveLink(depth, false);
  if (pos == 0) return GetCurveLink(depth, true);
  if (depth <= 19) return kStraight;
  if (i_neg > i_pos) return depth > 25 ? 12 : 13;
  return depth > 25 ? 15 : 14;
}

// --- Height and shift

constexpr int kHeightLevels[15] = {10, 20, 30, 40, 50, 60, 75, 90, 111, 133, 166, 200, 250, 400, 32000};
constexpr int kShiftLevels[15] = {-32000, -100, -60, -30, -10, 10, 30, 60, 100, 150, 210, 280, 360, 450, 32000};

uint8_t Level(int64_t value, const int* limits, int divisor = 1) {
  int k = 0;
  while (k < 14 && value >= limits[k] / divisor) ++k;
  return static_cast<uint8_t>(k + 1);
}

// Classes of elements that serve as references.
constexpr int kU = kXrUpper, kL = kXrLower, kN = kXrNeither;

class References {
 public:
  explicit References(const xrdata_type* xrdata) : xr_(xrdata->elements), count_(xrdata->count) {}

  int Bits(int i) const { return xr_[i].type < 64 ? xr_type_merits[xr_[i].type] & 0xFF : 0; }

  // The nearest element of a class before or behind i; 0 for none and for i = 0.
  int Back(int i, int classes) const {
    while (--i > 0) {
      if (Bits(i) & classes) return i;
    }
    return 0;
  }
  int Forward(int i, int classes) const {
    if (i == 0) return 0;
    while (++i < count_) {
      if (Bits(i) & classes) return i;
    }
    return 0;
  }

  // Four elements: the first two measure the surroundings, the others element i. False without them.
  bool Find(int i, int (&r)[4]) const {
    const int bits = ClassOf(i);
    if (bits & kXrBreak) {
      const int lb = Back(i, kL | kN), ub = Back(lb, kU | kN), uf = Forward(i, kU | kN), lf = Forward(uf, kL | kN);
      return Set(r, ub, lb, lf, uf);
    }
    if (bits & kU) return Set(r, Back(i, kL | kN), i, i, Forward(i, kL | kN));
    if (bits & kL) return Set(r, Back(i, kU | kN), i, i, Forward(i, kU | kN));
    if (bits & kXrMovable) return FindForMark(i, r);
    if (bits & kN) return FindForLoop(i, r);
    const int f = Forward(i, kL | kN);
    return Set(r, Back(i, kU | kN), f, f, i);
  }

 private:
  static bool Set(int (&r)[4], int a, int b, int c, int d) {
    r[0] = a, r[1] = b, r[2] = c, r[3] = d;
    return a && b && c && d;
  }

  // A loop or arc of neither zone beside a break stands for the turn that would be due there.
  int ClassOf(int i) const {
    const int bits = Bits(i);
    if (!(bits & kN) || i + 1 >= count_ || !(Bits(i + 1) & kXrBreak)) return bits;
    int k = i - 1;
    while (k > 0 && !(Bits(k) & (kU | kL | kXrBreak))) --k;
    if (k <= 0 || Bits(k) & kXrBreak) k = Forward(i, kU | kL);
    return Bits(k) & kU ? kL : kU;
  }

  bool FindForMark(int i, int (&r)[4]) const {
    const int uf = Forward(i, kU | kN), lf = Forward(uf, kL | kN), lb = Back(i, kL | kN), ub = Back(lb, kU | kN);
    const bool ahead = uf && lf && (!(xr_[i].flags & kSticksOutRight) || !lb);
    const int upper = ahead ? uf : ub, lower = ahead ? lf : lb;
    if (!upper || !lower) return false;
    const _RECT& box = xr_[i].box;
    return Set(r, upper, lower, lower, xr_[lower].box.bottom < (box.top + box.bottom) / 2 ? lower : i);
  }

  bool FindForLoop(int i, int (&r)[4]) const {
    int a = Back(i, kU | kL | kN), j = Forward(i, kU | kL | kN);
    if (Bits(i - 1) & kXrBreak) {
      if (Bits(j) & kU) a = Back(i, kU);
      if (Bits(j) & kL) a = Back(i, kL);
    }
    if (i + 1 < count_ && Bits(i + 1) & kXrBreak) {
      if (Bits(a) & kU) j = Forward(i, kU);
      if (Bits(a) & kL) j = Forward(i, kL);
    }
    return Set(r, a, i, i, j);
  }

  const xrd_el_type* xr_;
  int count_;
};

int FillSHR(int slope, xrdata_type* xrdata, const low_type* low) {
  const int count = xrdata->count;
  if (count <= 2) return 1;
  const References references(xrdata);
  const auto place = [&](int i) {
    const xrd_el_type& xr = xrdata->elements[i];
    const int bits = references.Bits(i);
    PS_point_type p = {static_cast<int16_t>((xr.box.left + xr.box.right) / 2),
                       static_cast<int16_t>((xr.box.top + xr.box.bottom) / 2)};
    if (xr.point) p = low->trace[xr.point];
    if (bits & kXrUpper) p.y = xr.box.top;
    if (bits & kXrLower) p.y = xr.box.bottom;
    if (bits & kXrLeft) p.x = xr.box.left;
    if (bits & kXrRight) p.x = xr.box.right;
    return p;
  };
  int raw[kMaxXr] = {};
  for (int i = 0; i < count; ++i) {
    xrd_el_type& xr = xrdata->elements[i];
    xr.height = xr.shift = 0;
    int r[4];
    if (!references.Find(i, r)) continue;
    const PS_point_type a = place(r[0]), b = place(r[1]), c = place(r[2]), d = place(r[3]);
    const int64_t around = std::max(std::abs(a.y - b.y), 1), own = std::max(std::abs(c.y - d.y), 1);
    xr.height = Level(100 * own / around, kHeightLevels);
    const int64_t lean = int64_t{slope} * ((d.y - c.y) - (a.y - b.y));
    const int64_t aside = references.Bits(i) & kXrBreak ? d.x - a.x : (d.x - c.x) - (a.x - b.x);
    const int64_t shift = (lean + aside * 100) / ((around + own) / 2);
    xr.shift = Level(shift, kShiftLevels);
    raw[i] = shift <= -511 ? -127 : shift >= 511 ? 127 : static_cast<int>(shift / 4);
  }
  if (count <= 10) return 0;
  // Wide or narrow writing shifts everything: long words are brought to the usual mean.
  int n = 0, sum = 0;
  for (int v : raw) {
    n += v != 0;
    sum += v;
  }
  if (n <= 8) return 0;
  const int mean = sum * 100 / n;
  if (mean < 501 || mean >= 80000) return 0;
  const int factor = (230000 / mean * 3 + 100) >> 2;
  for (int i = 0; i < count; ++i) {
    if (raw[i]) xrdata->elements[i].shift = Level(factor * raw[i] / 100, kShiftLevels, 4);
  }
  return 0;
}

// --- Direction

int Middle(const xrd_el_type& xr) { return (xr.first + xr.last) / 2; }
int PointOf(const xrd_el_type& xr) { return xr.point ? xr.point : Middle(xr); }

// A third of the usual height between an upper and a lower element: so far the pen's course is followed.
int CourseLength(const xrdata_type* xrdata, const low_type* low) {
  int sum = 0, steps = 0, y = 0, zone = 0;
  for (int i = 1; i < xrdata->count - 1; ++i) {
    const xrd_el_type& xr = xrdata->elements[i];
    for (int bit : {kXrUpper, kXrLower}) {
      if (!(xr_type_merits[xr.type] & bit) || zone == bit) continue;
      const int edge = bit == kXrUpper ? xr.box.top : xr.box.bottom;
      if (zone) {
        sum += std::abs(edge - y);
        ++steps;
      }
      y = edge;
      zone = bit;
    }
  }
  return steps > 1 ? sum / steps / 3 : (low->rc->ink_box.bottom - low->rc->ink_box.top) / 3;
}

// From element i on, the point at which a probe has to stop: that of the next upper or lower element.
int GetBlp(int step, int i, const xrdata_type* xrdata) {
  for (i += step; i >= 1 && i <= xrdata->count - 1; i += step) {
    if (GetXrHT(&xrdata->elements[i])) return PointOf(xrdata->elements[i]);
  }
  return 0;
}

struct Vector {
  int dx;
  int dy;  // upward
};

Vector Between(const PS_point_type& from, const PS_point_type& to) { return {to.x - from.x, from.y - to.y}; }

// The pen's way from a point on, `length` long or up to the stop point.
Vector GetVect(int step, int start, int stop, const low_type* low, int length) {
  const PS_point_type* trace = low->trace;
  const int n = low->rc->point_count;
  constexpr Vector kRight = {10, 0};
  if (start < 1 || start > n - 1) return kRight;
  const auto distance = [&](int i) {
    return int{HWRMathILSqrt(SquareDistance(trace[start].x, trace[start].y, trace[i].x, trace[i].y))};
  };
  for (int i = start + step; i >= 0 && i < n; i += step) {
    if (trace[i].y == kPenLift) {
      if (i == stop) break;
      continue;
    }
    const int far = distance(i);
    if (far <= length && i != stop) continue;
    const int before = i - step;
    const bool nearer = far > length && trace[before].y != kPenLift && length - distance(before) < far - length;
    const PS_point_type& end = trace[nearer ? before : i];
    return step > 0 ? Between(trace[start], end) : Between(end, trace[start]);
  }
  return kRight;
}

int FillOrients(int slope, xrdata_type* xrdata, const low_type* low) {
  const int length = CourseLength(xrdata, low);
  const PS_point_type* trace = low->trace;
  for (int i = 1; i < xrdata->count; ++i) {
    xrd_el_type& xr = xrdata->elements[i];
    const xrd_el_type& before = xrdata->elements[i - 1];
    Vector v;
    if (IsXrLink(&xr)) {
      const int start = IsEndedArc(&before) ? before.last : PointOf(before);
      v = GetVect(-1, start, GetBlp(-1, i - 1, xrdata), low, length);
    } else if (GetXrMovable(&xr)) {
      v = Between(trace[xr.first], trace[xr.last]);
    } else if (i + 1 < xrdata->count && IsXrLink(&xrdata->elements[i + 1])) {
      v = Between(trace[xr.last], trace[xrdata->elements[i + 1].last]);
    } else {
      int start = PointOf(xr);
      if (GetXrMetrics(&xr) & kXrLoop) start = (start + xr.last) / 2;
      v = GetVect(1, start, GetBlp(1, i, xrdata), low, length);
    }
    xr.orient = static_cast<uint8_t>(GetAngle(v.dx - v.dy * slope / 100, v.dy));
  }
  return 0;
}

}  // namespace

int GetLinkBetweenThisAndNextXr(const low_type* low, const SPEC_TYPE* e, xrd_el_type* xr) {
  const auto link = [&] {
    const SPEC_TYPE* next = e->next;
    while (next && IsXTorST(next)) next = next->next;
    if (IsAnyBreak(e) || NULL_or_ZZ_this(next) || IsXTorST(e)) return kStraight;
    const bool angle = IsAnyAngle(e);
    if (angle && CrossInTime(e, next) && !IsAnyMovement(next) && next->shape != STR) return kStraight;
    if (IsAnyMovement(e)) return GetMovementLink(e->shape);
    while (next && IsAnyAngle(next) && CrossInTime(e, next)) next = next->next;
    if (e->shape == STR || NULL_or_ZZ_this(next) || next->shape == STR) return kStraight;
    if (!angle) {
      const SPEC_TYPE* movement = next;
      while (movement && IsAnyAngle(movement)) movement = movement->next;
      if (movement && IsAnyMovement(movement)) return GetMovementLink(movement->shape);
    } else if (IsAnyMovement(next)) {
      next = next->next;
      if (NULL_or_ZZ_this(next)) return kStraight;
    }
    return CalculateLinkWithoutSDS(low, e, next);
  };
  xr->link = static_cast<uint8_t>(link());
  return xr->link;
}

int FillXrFeatures(xrdata_type* xrdata, const low_type* low) {
  const int slope = low->rc->slope;
  return FillSHR(slope, xrdata, low) + FillOrients(slope, xrdata, low);
}

int GetAngle(int dx, int dy) {
  constexpr int kSectors[8] = {10, 31, 54, 83, 123, 190, 321, 1088};  // 100 x tangent, every 11.25 degrees
  const int64_t up = std::abs(dy), aside = std::abs(dx);
  const int64_t ratio = aside ? up * 100 / aside : up ? 32000 : 0;
  const int k = static_cast<int>(std::upper_bound(kSectors, std::end(kSectors), ratio) - kSectors);
  if (dy >= 0) return dx >= 0 ? k : 16 - k;
  return dx >= 0 ? (32 - k) % 32 : 16 + k;
}

}  // namespace lowlevel
