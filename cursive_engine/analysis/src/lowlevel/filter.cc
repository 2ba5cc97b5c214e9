/*
 * Cleans a trajectory in passes that hand a point map on: Errorprov leaves it in buffer 3, PreFilt
 * or Filt in mode 0 turn it into one in buffer 2, and Filt in mode 1 renews that one. PreFilt and
 * Filt share Resample, which writes points to buffers 0 and 1 while it still reads low->x and
 * low->y, so the input must not lie there. Each pass copies map values from its source, so a map
 * leads straight back to the points Errorprov was given. PSProc uses it through NewIndex to move
 * the elements.
 */
#include "lowlevel/filter.h"

#include <algorithm>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"

namespace lowlevel {
namespace {

// The output of a filter, in buffers 0 and 1. It begins with a pen lift.
struct Output {
  int16_t* x;
  int16_t* y;
  int16_t* map;
  int last = 0;

  Output(const low_type* low, int16_t* map, int16_t source) : x(low->buffers[0].ptr), y(low->buffers[1].ptr), map(map) {
    Set(0, kPenLift, source);
  }
  // Resample can still add a point, the closing lift and a zeroed entry after this turns true, so
  // x and y need kMaxFilteredPoints + 4 entries.
  bool full() const { return last >= kMaxFilteredPoints; }
  void Set(int px, int py, int16_t source) {
    x[last] = static_cast<int16_t>(px);
    y[last] = static_cast<int16_t>(py);
    map[last] = source;
  }
  void Append(int px, int py, int16_t source) {
    ++last;
    Set(px, py, source);
  }
};

// Points at every `step` on the way from the output's last point to (dx, dy) from it.
void Fill(Output* out, int dx, int dy, int64_t square, int step, int16_t source) {
  int distance = HWRMathILSqrt(square);
  if (square < 128 && distance * distance > square) --distance;
  if (distance <= step) return;
  const int x = out->x[out->last], y = out->y[out->last];
  // With distance 10 and step 3 the points stand at 3, 6 and 9. The first keeps the source of the
  // point before; the others, past half way, take the new one. Each is reckoned from the fixed
  // start, so truncation doesn't add up.
  for (int way = step;; way += step) {
    const int16_t from = way >= distance / 2 ? source : out->map[out->last];
    out->Append(static_cast<int>(x + int64_t{dx} * way / distance), static_cast<int>(y + int64_t{dy} * way / distance),
                from);
    if (out->full() || way + step >= distance) return;
  }
}

// Thins out the trajectory and, with a step, fills its gaps. Notes are what a pen lift's x may carry.
Output Resample(const low_type* low, int eps2, const int16_t* from, int16_t* to, int step, bool keep_notes) {
  const int16_t *x = low->x, *y = low->y;
  Output out(low, to, from[0]);
  int p = 1;
  for (; p < low->n_points && !out.full(); ++p) {
    if (y[p] == kPenLift) {
      out.Append(keep_notes ? x[p] : 0, kPenLift, from[p]);
      continue;
    }
    if (out.y[out.last] == kPenLift) {
      out.Append(x[p], y[p], from[p]);
      continue;
    }
    // Measured from the last point written, not the last one read, so a slow drift of close points
    // still yields a point once it exceeds eps2.
    const int dx = x[p] - out.x[out.last], dy = y[p] - out.y[out.last];
    const int64_t square = int64_t{dx} * dx + int64_t{dy} * dy;
    if (square > eps2) {
      if (step) Fill(&out, dx, dy, square, step, from[p]);
      out.Append(x[p], y[p], from[p]);
    } else if (p + 1 < low->n_points && y[p + 1] == kPenLift) {
      // A stroke's end stays, at least in place of the point before.
      if (square > (eps2 + 2) >> 2) ++out.last;
      // With eps2 16, an end at squared distance 5 to 16 gets a slot of its own; at 4 or less it
      // overwrites the last point.
      out.Set(x[p], y[p], from[p]);
    }
  }
  if (out.y[out.last] == kPenLift) {
    out.x[out.last] = 0;
  } else {
    out.Append(0, kPenLift, from[p - 1]);
  }
  out.x[out.last + 1] = out.y[out.last + 1] = 0;
  return out;
}

// len must be at least 1, because the new last element ends the chain. Marks are popped from the
// back, which needs marked_idx in ascending order.
void CutList(low_type* low, int len) {
  low->specl_len = static_cast<int16_t>(len);
  low->specl_last = static_cast<int16_t>(len - 1);
  low->specl[len - 1].next = nullptr;
  while (low->marked_count && low->marked_idx[low->marked_count - 1] >= len) --low->marked_count;
}

}  // namespace

void Errorprov(low_type* low) {
  int16_t* map = low->buffers[3].ptr;
  int count = 0;
  for (int i = 0; i < low->n_points; ++i) {
    // The last lift of a run is the one that stays, along with its x.
    if (i + 1 < low->n_points && low->y[i] == kPenLift && low->y[i + 1] == kPenLift) continue;
    low->x[count] = low->x[i];
    low->y[count] = low->y[i];
    map[count++] = static_cast<int16_t>(i);
  }
  low->n_points = static_cast<int16_t>(count);
}

int PreFilt(int eps2, low_type* low) {
  const Output out = Resample(low, eps2, low->buffers[3].ptr, low->buffers[2].ptr, 0, false);
  low->n_points = static_cast<int16_t>(out.last + 1);
  std::copy_n(out.x, low->n_points, low->x);
  std::copy_n(out.y, low->n_points, low->y);
  low->x[low->n_points] = low->y[low->n_points] = 0;
  return 0;
}

int Filt(low_type* low, int eps2, int mode) {
  const int16_t* from = low->buffers[mode ? 2 : 3].ptr;
  int16_t* to = low->buffers[mode ? 3 : 2].ptr;
  const Output out = Resample(low, eps2, from, to, std::max<int>(HWRMathISqrt(eps2), 2), true);
  low->x = out.x;
  low->y = out.y;
  low->n_points = static_cast<int16_t>(out.last + 1);
  if (mode) {
    // PSProc reads the map from buffer 2 and the new y and n_points from low, so these are set
    // before the call.
    std::copy_n(to, low->n_points, low->buffers[2].ptr);
    PSProc(low, out.last);
  }
  return 0;
}

int NewIndex(const int16_t* map, const int16_t* y, int old, int count, int mode) {
  // The map must not descend. For map 0, 2, 2, 5 an old index 2 gives ahead 1 and back 2; an old
  // index 3 gives ahead 3 and back 2.
  const int ahead = static_cast<int>(std::lower_bound(map, map + count, old) - map);
  if (ahead == count || mode < 0 || mode > 2) return kNone;
  const int back = static_cast<int>(std::upper_bound(map, map + count, old) - map) - 1;
  if (mode == 2) return back;
  if (mode == 1) return (ahead + back) >> 1;
  return y[ahead] == kPenLift ? ahead - 1 : ahead;
}

int PSProc(low_type* low, int last) {
  const int16_t* map = low->buffers[2].ptr;
  const int result = last == low->n_points - 1 ? 0 : 1;
  if (last >= low->n_points) last = low->n_points - 1;
  const int limit = last - 1;
  const auto index = [&](int old, int mode) {
    return static_cast<int16_t>(NewIndex(map, low->y, old, low->n_points, mode));
  };
  for (int i = 1; i < low->specl_len; ++i) {
    SPEC_TYPE& e = low->specl[i];
    if (e.mark != STROKE && e.mark != HATCH && e.mark != DOT) continue;
    const int16_t first = index(e.first, 0);
    int16_t end = index(e.last, 2);
    if (end > limit) end = kNone;
    if (first == kNone) {
      // The element begins past the end. A hatch or dot also loses its opening element at i - 1.
      CutList(low, e.mark == STROKE ? i : i - 1);
      break;
    }
    const bool beyond = end == kNone;
    if (beyond) end = static_cast<int16_t>(limit);
    if (e.mark == STROKE) {
      e.first = beyond ? first : index(e.first, 1);
      e.last = beyond ? end : index(e.last, 1);
    } else {
      e.first = first;
      e.last = end;
      SPEC_TYPE &beg = low->specl[i - 1], &close = low->specl[i + 1];
      beg.first = beg.last = first;
      close.first = close.last = end;
    }
    if (e.mark != DOT && e.point1 != kNone && e.point2 != kNone) {
      e.point1 = index(e.point1, 1);
      e.point2 = index(e.point2, 1);
    }
    if (beyond) {
      CutList(low, e.mark == STROKE ? i + 1 : i + 2);
      break;
    }
  }
  return result;
}

}  // namespace lowlevel
