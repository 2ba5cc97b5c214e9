/*
 * Decides from bare point arrays whether one stroke is a slash or a fraction line, and whether two
 * strokes together make a sign. Both single-stroke tests trim their range, refuse a pen lift
 * inside it, can cut hooks at the ends, and then sample the rest in steps against the chord from
 * end to end. chk_sign splits its range at the pen lift, runs these tests on the two halves and
 * weighs crossing, distance and extent. Ranges are inclusive indices, and no state is kept between
 * calls.
 */
#include "lowlevel/signs.h"

#include <algorithm>
#include <cstdlib>

#include "lowlevel/geometry.h"

namespace lowlevel {
namespace {

// The offset of v from a line of slope rise / run, rounded.
int Deviation(int v, int along, int rise, int run) {
  // Half the run is added with the sign of the product, so the division rounds to nearest instead
  // of toward zero: along 5, rise 3, run 10 gives (15 + 5) / 10 = 2, and rise -3 gives -2. This
  // counts on `along` having the sign of run. Run must not be 0, which both callers rule out
  // first.
  const int half = std::abs(run) / 2 * ((rise < 0) != (run < 0) ? -1 : 1);
  return v - (along * rise + half) / run;
}

// Narrows a range to its points; false when there are fewer than n, or a pen lift among them.
bool Trim(const int16_t* y, int* first, int* last, int n) {
  *first = nobrk_right(y, *first, *last);
  *last = nobrk_left(y, *last, *first);
  return *last - *first + 1 >= n && brk_right(y, *first, *last) > *last;
}

}  // namespace

void FindStraightPart(const int16_t* x, const int16_t* y, int* first, int* last) {
  const int third = (*last - *first + 1) / 3;
  // Within the outer third at one end, the point farthest from the chord becomes the new end if
  // the path bends clearly there. On a nearly straight third its two arms point in opposite
  // directions, the cosine falls below the limit and the old end stays.
  const auto hook = [&](int end, int inner) {
    const int far = iMostFarFromChord(x, y, std::min(end, inner), std::max(end, inner));
    return far != end && far != inner && cos_vect(far, end, far, inner, x, y) >= -79 ? far : end;
  };
  const int a = hook(*first, *first + third), b = hook(*last, *last - third);
  *first = a;
  *last = b;
}

bool chk_slash(const int16_t* x, const int16_t* y, int first, int last, int min_height, bool exact) {
  if (!Trim(y, &first, &last, 1)) return false;
  if (!exact) {
    const int quarter = (last - first + 2) / 4;
    FindStraightPart(x, y, &first, &last);
    const auto [lo, hi] = std::minmax({iYup_range(y, first, last), iYdown_range(y, first, last)});
    // A highest or lowest point replaces an end only when it is less than a quarter of the trimmed
    // range away; one farther in is left for the checks below to judge.
    if (lo - first < quarter) first = lo;
    if (last - hi < quarter) last = hi;
  }
  const int dy = y[last] - y[first], dx = x[last] - x[first], height = std::abs(dy);
  // Five points are the least. The test for height 0 matters when min_height is 0, as chk_sign
  // passes it for line heights below 16, because dy is a divisor below.
  if (last - 3 <= first || height < min_height || height == 0 || std::abs(dx) >= height + height / 2) return false;
  const int step = std::max((last - first + 4) / 16, 1), most = std::max(height / 10, 2), tolerance = std::abs(dx) / 16;
  int reference = first, back = 0, reversals = 0, jump = 0, change = x[first + step] - x[first];
  for (int i = first + step, k = 1; i <= last; i += step, ++k) {
    // One sample that falls back by `most` or more is forgiven and leaves the reference in place,
    // so the next is measured against the same point. A second in a row ends the test.
    if ((y[i] - y[reference]) * (dy < 0 ? 1 : -1) >= most) {
      if (++back == 2) return false;
    } else {
      back = 0;
      reference = i;
    }
    if (k % 2 == 0) {
      const int c = x[i] - x[i - 2 * step], j = c - change, limit = (std::abs(c) + 2) / 4;
      if (c >= 2 && ((j > tolerance && jump < -limit) || (j < -tolerance && jump > limit)) && ++reversals == 2) {
        return false;
      }
      if (std::abs(j) > most) {
        jump = j;
        change = c;
      }
    }
    const int off = std::abs(Deviation(x[i] - x[first], y[i] - y[first], dx, dy));
    if (off > 1 && off >= dy / 2 - 1) return false;
  }
  return true;
}

bool MayBeFrline(const int16_t* x, const int16_t* y, int first, int last, int min_width) {
  if (!Trim(y, &first, &last, 2)) return false;
  FindStraightPart(x, y, &first, &last);
  const int dx = x[last] - x[first], dy = y[last] - y[first], width = std::abs(dx);
  if (width < min_width || width <= 2 * std::abs(dy)) return false;
  const int v = (width + std::abs(dy) / 2 + 3) / 6, tolerance = std::max(v, 2), half = tolerance / 2;
  const int step = std::max((last - first + 12) / 24, 1);
  int side = 0, back = 0;
  for (int i = first + step, k = 1; i <= last; i += step, ++k) {
    const int off = Deviation(y[i] - y[first], x[i] - x[first], dy, dx);
    if (std::abs(off) > tolerance) return false;
    if (k % 2) continue;
    // The first offset beyond half the tolerance fixes the side to which the line bows. A later
    // one on the other side is refused, so a shallow arc passes and an S does not.
    if (std::abs(off) > half && (side == 0 || (off < 0) != (side < 0))) {
      if (side) return false;
      side = off;
    }
    back = (x[i] - x[i - 2 * step]) * (dx < 0 ? -1 : 1) > 0 ? 0 : back + 1;
    if (back == 2) return false;
  }
  return true;
}

Sign chk_sign(const int16_t* x, const int16_t* y, int first, int last, int min_width, int line_height) {
  const int s1 = nobrk_right(y, first, last), e2 = nobrk_left(y, last, first);
  const int e1 = brk_right(y, s1, e2) - 1, s2 = nobrk_right(y, e1 + 1, e2);
  // Without a pen lift e1 reaches e2, and a lift behind s2 means a third stroke; both end here.
  if (s1 >= e2 || e1 >= e2 - 3 || s2 >= e2 || brk_right(y, s2, e2) <= e2) return kNoSign;
  const int t1 = (e1 - s1 + 1) / 6, t2 = (e2 - s2 + 1) / 6, least = line_height / 16;
  const auto crosses = [&] {
    const int a = s1 + t1, b = e1 - t1, c = s2 + t2, d = e2 - t2;
    return is_cross(x[a], y[a], x[b], y[b], x[c], y[c], x[d], y[d]);
  };
  _RECT one, two, both;
  GetTraceBox(x, y, s1, e1, &one);
  GetTraceBox(x, y, s2, e2, &two);
  GetTraceBox(x, y, s1, e2, &both);
  const int w1 = one.right - one.left, w2 = two.right - two.left;
  const bool line1 = MayBeFrline(x, y, s1, e1, min_width), line2 = MayBeFrline(x, y, s2, e2, min_width);
  // A crossed first line settles the answer, so parallel lines and short strokes are no longer
  // tried.
  if (line1 && crosses()) return chk_slash(x, y, s2, e2, least, false) ? kCrossedLine : kNoSign;
  if (line1 && line2) {
    const int d = std::abs((one.top + one.bottom) / 2 - (two.top + two.bottom) / 2);
    if ((line_height == 0 || d < 2 * line_height) &&
        std::min(std::abs(one.right - two.left), std::abs(two.right - one.left)) > d / 2 && one.left <= two.right &&
        two.left <= one.right && w1 > (w2 + 2) / 3 && w2 > (w1 + 2) / 3) {
      return kParallelLines;
    }
  }
  if (!line1 && line2 && chk_slash(x, y, s1, e1, least, false) && crosses()) return kCrossedLine;

  // Two short strokes: the second one begins again on the side where the first began.
  if (x[s2] == x[e1] || (x[s2] > x[e1]) != (x[s1] > x[e2]) || x[s1] == x[e2]) return kNoSign;
  const int w = both.right - both.left, h = both.bottom - both.top;
  // Narrow pairs may be up to a third higher than the line: with line height 80, h must stay below
  // 107. Wider pairs must also consist of two level strokes.
  if (min_width > w && h < line_height + (line_height + 1) / 3) return kShortStrokes;
  if (w >= 6 * min_width || h >= line_height + line_height / 2) return kNoSign;
  const auto level = [](const _RECT& box, int width) {
    const int height = box.bottom - box.top;
    return width > height + (height + 1) / 3;
  };
  return level(one, w1) && level(two, w2) ? kShortStrokes : kNoSign;
}

}  // namespace lowlevel
