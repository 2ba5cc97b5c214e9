#include "lowlevel/angles.h"

#include <algorithm>

#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"

namespace lowlevel {
namespace {

constexpr int kMargin = 13;     // points at both ends of the word without angles
constexpr int kLiftMargin = 6;  // and beside each pen lift
constexpr int kFast = 1000;     // squared way over 12 points of a quickly written part
constexpr int kFlattest = -60;  // 100 x cosine between the ways back and ahead

}  // namespace

int make_angl(low_type* low, int i, int first, int last, int cosine) {
  const int16_t *x = low->x, *y = low->y;
  const int u = (x[i - 4] + x[i + 4]) / 2 - x[i], v = (y[i - 4] + y[i + 4]) / 2 - y[i];
  const int a = u * 373 / 100;  // tan 75: the opening's direction in quarters, wide ones above and below
  int direction;
  if (a + v >= 1) {
    direction = a - v > 0 ? 64 : 16;
  } else {
    direction = a - v > 0 ? 32 : 128;
  }
  if (first + 1 >= last && (direction == 16 || direction == 32)) return 0;
  return Mark(low, ANGLE, 0, cosine < 0 ? 1 : 0, direction, first, last, i, kNone);
}

int angl(low_type* low) {
  const int n = low->n_points;
  if (n < 22) return 0;
  const int16_t *x = low->x, *y = low->y;
  int16_t* skip = low->buffers[3].ptr;
  std::fill_n(skip, n, int16_t{0});
  const auto leave_out = [&](int from, int to) {
    for (int i = std::max(from, 0); i <= std::min(to, n - 1); ++i) skip[i] = 1;
  };
  leave_out(0, kMargin - 1);
  leave_out(n - kMargin, n - 1);
  for (int i = 0; i < n; ++i) {
    if (y[i] == kPenLift) leave_out(i - kLiftMargin, i + kLiftMargin);
  }
  for (const SPEC_TYPE* e = low->specl; e < low->specl + low->specl_len; ++e) {
    if (e->mark == HATCH || e->mark == DOT) leave_out(e->first, e->last);
  }
  int start = -1, sharpest = 0, best = 0;
  for (int k = 0; k < n; ++k) {
    const bool fast = skip[k] || DistanceSquare(k - 6, k + 6, x, y) > kFast;
    const int cosine = fast ? -100 : cos_vect(k, k - 4, k, k + 4, x, y);
    if (cosine < kFlattest) {
      if (start >= 0 && start < k - 1 && make_angl(low, sharpest, start, k - 1, best)) return 1;
      start = -1;
    } else if (start < 0 || cosine > best) {
      if (start < 0) start = k;
      sharpest = k;
      best = cosine;
    }
  }
  return 0;
}

}  // namespace lowlevel
