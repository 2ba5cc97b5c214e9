#include "hwr/preprocessor/normalizetimespace.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {
namespace {

using Stroke = std::span<const Point>;
// Distances from a stroke's first point along its path.
using Distances = MutableArray<int64_t>;

// Coordinates and distances are handled in tenths.
constexpr int32_t kPrecision = 10;
// New points to a stretch of ink as long as the writing's core is high.
constexpr int64_t kNormalizeRate = 8;

__extension__ using Int128 = __int128;

int64_t MulDiv(int64_t a, int64_t b, int64_t divisor) {
  int64_t product;
  if (!__builtin_mul_overflow(a, b, &product)) return product / divisor;
  return static_cast<int64_t>(Int128{a} * b / divisor);
}

int64_t GetDistance(const Point& a, const Point& b, int32_t precision) {
  const int64_t dx = (int64_t{a.x} - b.x) * precision;
  const int64_t dy = (int64_t{a.y} - b.y) * precision;
  // Up to here the squares fit, and the root is rounded to the same number.
  constexpr int64_t kShort = 1 << 24;
  if (std::max(std::abs(dx), std::abs(dy)) <= kShort) {
    return static_cast<int64_t>(std::sqrt(static_cast<double>(dx * dx + dy * dy)) + 0.5);
  }
  return static_cast<int64_t>(std::hypot(static_cast<double>(dx), static_cast<double>(dy)) + 0.5);
}

int64_t GetLength(Stroke stroke, int32_t precision) {
  int64_t length = 0;
  for (size_t i = 1; i < stroke.size(); ++i) length += GetDistance(stroke[i - 1], stroke[i], precision);
  return length;
}

void GetKnots(Stroke stroke, Distances& knots) {
  knots.Clear();
  knots.PushBack(0);
  for (size_t i = 1; i < stroke.size(); ++i) {
    knots.PushBack(knots.back() + GetDistance(stroke[i - 1], stroke[i], kPrecision));
  }
}

// `count` even places from 0 to `length`.
void LinearSpaced1D(int64_t length, int64_t count, Distances& out) {
  out.Clear();
  out.PushBack(0);
  for (int64_t k = 1; k < count; ++k) out.PushBack(MulDiv(length, k, count - 1));
}

// Writes one coordinate of the points at `places` along the stroke.
void LinearInterPolation(Stroke stroke, const Distances& knots, const Distances& places, int32_t Point::*coordinate,
                         Point* out) {
  const auto value = [&](size_t i) { return int64_t{stroke[i].*coordinate} * kPrecision; };
  const auto put = [&](size_t k, int64_t tenths) {
    out[k].*coordinate = static_cast<int32_t>((tenths + kPrecision / 2) / kPrecision);
  };
  const size_t last_knot = stroke.size() - 1;
  const size_t last = places.size() - 1;
  put(0, value(0));
  put(last, value(last_knot));

  if (last == 1 && value(0) == value(last_knot)) {
    // A small closed stroke keeps its extent: it goes out to its farthest point.
    int64_t farthest = value(0);
    for (size_t i = 1; i < last_knot; ++i) {
      if (std::abs(value(i) - value(0)) > std::abs(farthest - value(0))) farthest = value(i);
    }
    put(1, farthest);
    return;
  }

  size_t next = 1;
  for (size_t k = 1; k < last; ++k) {
    while (next < last_knot && knots[next] <= places[k]) ++next;
    const int64_t from = value(next - 1);
    const int64_t step = knots[next] - knots[next - 1];
    // Only a stroke of no length has no step here.
    put(k, step == 0 ? from : from + MulDiv(places[k] - knots[next - 1], value(next) - from, step));
  }
}

// Appends `base` plus the index of the nearest target for each place, of equally near ones the first. Both ascend from
// 0.
void AppendNearest(const Distances& places, const Distances& targets, uint32_t base, MutableArray<uint32_t>& out) {
  uint32_t below = 0;  // the first of the greatest targets below the place
  uint32_t next = 0;   // the first target that isn't below it
  for (const int64_t place : places) {
    for (; next < targets.size() && targets[next] < place; ++next) {
      if (targets[next] != targets[below]) below = next;
    }
    const bool is_next = next < targets.size() && targets[next] - place < place - targets[below];
    out.PushBack(base + (is_next ? next : below));
  }
}

}  // namespace

Result NormalizeTimeSpace::Run(Trace& trace) {
  ClearMaps();
  const Segment strokes(trace, Trace::kAnyMark);
  const WritingPoints points(trace, strokes);
  Bins bins;
  if (!strokes.complete() || !points.complete() || !bins.Reserve(points.strokes())) return kOutOfMemory;
  if (setting_value > 0) {
    if (!GetBinsBySettingValue(points, bins)) return kSuccess;
  } else if (!GetBinsByHistogram(trace, strokes, points, bins)) {
    return KAVRIN_FAIL(kFailed);
  }
  return Resample(points, bins, trace);
}

bool NormalizeTimeSpace::GetBinsByHistogram(const Trace& trace, const Segment& strokes, const WritingPoints& points,
                                            Bins& bins) const {
  bool only_dots = true;
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    bins.PushBack(points[i].size());
    only_dots &= points[i].size() <= 1;
  }
  if (only_dots) return points.first(points.strokes()) > 0;

  if (band_top != band_bottom) return GetBinsByRate(points, (int64_t{band_bottom} - band_top) * 2 + 2, bins);
  int32_t rate = 0;
  return Analyzer::GetNormalizeRate(trace, strokes, rate) == kSuccess && GetBinsByRate(points, rate, bins);
}

bool NormalizeTimeSpace::GetBinsByRate(const WritingPoints& points, int64_t rate, Bins& bins) {
  bins.Clear();
  if (rate < 1) return false;
  int64_t total = 0;
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    const Stroke stroke = points[i];
    const int64_t length = GetLength(stroke, kPrecision);
    total += length;
    // Beyond this the stroke alone gets too many points, and the product may not fit.
    if (length / rate > 2 * kMaxPoints) return false;
    const int64_t count = (length * kNormalizeRate * kPrecision / rate + 99) / 100 + 1;
    bins.PushBack(stroke.size() <= 1 ? stroke.size() : std::max<int64_t>(count, 2));
  }
  return total != 0;
}

bool NormalizeTimeSpace::GetBinsBySettingValue(const WritingPoints& points, Bins& bins) const {
  int64_t total = 0;
  for (uint32_t i = 0; i < points.strokes(); ++i) total += GetLength(points[i], 1);
  if (total == 0) return false;
  int64_t rest = setting_value;
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    const Stroke stroke = points[i];
    const int64_t count = std::max<int64_t>(MulDiv(GetLength(stroke, 1), setting_value, total), 2);
    bins.PushBack(stroke.size() <= 1 ? stroke.size() : count);
    rest -= bins.back();
  }
  // The stroke with the most points takes what rounding left over or used too much.
  int64_t& largest = *std::max_element(bins.begin(), bins.end());
  largest = std::max<int64_t>(largest + rest, 2);
  return true;
}

Result NormalizeTimeSpace::Resample(const WritingPoints& points, const Bins& bins, Trace& trace) {
  const int64_t total = std::accumulate(bins.begin(), bins.end(), int64_t{0});
  if (total > kMaxPoints) return KAVRIN_FAIL(kFailed);
  Trace out;
  Distances knots, places;
  if (!out.Reserve(total + points.strokes()) || !knots.Reserve(points.size()) || !places.Reserve(total) ||
      !forward_.Reserve(points.size()) || !inverse_.Reserve(total)) {
    return kOutOfMemory;
  }

  for (uint32_t i = 0; i < points.strokes(); ++i) {
    const Stroke stroke = points[i];
    if (stroke.empty()) continue;
    GetKnots(stroke, knots);
    LinearSpaced1D(knots.back(), bins[i], places);

    const uint32_t first_in = forward_.size();
    const uint32_t first_out = inverse_.size();
    AppendNearest(knots, places, first_out, forward_);
    AppendNearest(places, knots, first_in, inverse_);

    if (stroke.size() == 1) {
      out.PushBack(stroke[0]);
    } else {
      const uint32_t at = out.size();
      out.Resize(at + places.size());
      LinearInterPolation(stroke, knots, places, &Point::x, out.begin() + at);
      LinearInterPolation(stroke, knots, places, &Point::y, out.begin() + at);
    }
    out.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  trace.Swap(out);
  return kSuccess;
}

}  // namespace kavrin::hwr
