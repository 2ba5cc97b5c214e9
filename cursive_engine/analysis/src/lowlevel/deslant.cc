// Sets a word upright before it is analysed.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/geometry.h"
#include "lowlevel/lowlevel.h"

namespace lowlevel {
namespace {

// The slant in x units per 100 units of height, positive to the right. Steep parts count, downstrokes eightfold.
int GetTraceSlopeAndBox(rc_type* rc) {
  const int n = rc->point_count;
  const PS_point_type* trace = rc->trace;
  GetBoxFromTrace(trace, 0, n - 1, &rc->trace_box);
  if (n <= 9) return 0;
  int64_t sum_dy = 300, sum_dx = 0;
  for (int p = 0, from = 0; p < n; ++p) {
    if (trace[p].y == kPenLift) {
      from = p + 1;
      continue;
    }
    const int dx = trace[p].x - trace[from].x, dy = trace[from].y - trace[p].y;
    if (std::abs(dx) + std::abs(dy) <= 10) continue;
    if (dy != 0 && std::abs(dx) * 100 / std::abs(dy) <= 200) {
      const int weight = dy > 0 ? 1 : -8;
      sum_dx += weight * dx;
      sum_dy += weight * dy;
    }
    from = p;
  }
  // Of words that aren't long the slant says little.
  const _RECT& box = rc->trace_box;
  if (box.right - box.left < 2 * (box.bottom - box.top)) return 0;
  const int slope = static_cast<int>(std::clamp<int64_t>(sum_dx * 100 / sum_dy, -100, 100));
  return n < 100 ? slope / 2 : slope;
}

void DeslopeTrajectory(rc_type* rc) {
  int64_t slope = GetTraceSlopeAndBox(rc);
  if (rc->ws_results && rc->ws_results[2]) slope = (slope + rc->ws_results[2]) / 2;
  const int64_t k = slope * 1024 / 100;
  const _RECT& box = rc->trace_box;
  const int64_t base = std::abs((box.bottom - box.top) * k);
  for (int i = 0; i < rc->point_count; ++i) {
    PS_point_type& p = rc->trace[i];
    if (p.y == kPenLift) continue;
    const int64_t x = p.x + ((base - k * (box.bottom - p.y)) >> 10);
    p.x = static_cast<int16_t>(std::clamp<int64_t>(x, INT16_MIN, INT16_MAX));
  }
  rc->slope = 0;
}

}  // namespace

int PreprocessTrajectory(rc_type* rc) {
  DeslopeTrajectory(rc);
  return 0;
}

}  // namespace lowlevel
