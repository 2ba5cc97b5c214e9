#include <algorithm>
#include <numeric>

#include "hwr/common/analyzer.h"
#include "hwr/common/inkrows.h"

namespace kavrin::hwr {
namespace {

// Larger ink is drawn at a smaller scale.
constexpr int64_t kMaxPixels = 1000000;

// The ink's largest coordinates, 0 where it has none.
struct Extent {
  int64_t x = 0;
  int64_t y = 0;
};

Extent GetExtent(const Trace& trace) {
  Extent extent;
  for (const Point& p : trace) {
    if (Trace::IsMark(p)) continue;
    extent.x = std::max<int64_t>(extent.x, p.x);
    extent.y = std::max<int64_t>(extent.y, p.y);
  }
  return extent;
}

// An array of n zeros.
bool MakeZeros(Analyzer::Values& values, int64_t n) {
  values.Clear();
  return values.Reserve(n) && values.Resize(n);
}

}  // namespace

Result Analyzer::Histogram(const Trace& trace, const Segment&, Axis axis, Values& histogram, bool skip_rightward,
                           int32_t width) {
  const Extent extent = GetExtent(trace);
  const int64_t size = (extent.x + 1) * (extent.y + 1);
  const int64_t ratio = size > kMaxPixels ? (size / (kMaxPixels / 10) + 9) / 10 : 1;
  const int64_t columns = extent.x / ratio + 1;
  const int64_t rows = extent.y / ratio + 1;
  if (std::max(columns, rows) * ratio > kMaxProfile) return KAVRIN_FAIL(kFailed);
  if (axis != kAxisX && axis != kAxisY) return kSuccess;

  const bool by_column = axis == kAxisX;
  InkRows ink(static_cast<int32_t>(by_column ? rows : columns), static_cast<int32_t>(by_column ? columns : rows),
              width);
  const auto scale = [ratio](const Point& p) {
    if (ratio == 1) return p;
    return Point{static_cast<int32_t>(p.x / ratio), static_cast<int32_t>(p.y / ratio), 0};
  };
  Point from{};
  bool is_down = false;
  // A last point that no mark closes belongs to no stroke.
  for (uint32_t i = 0; i + 1 < trace.size(); ++i) {
    if (Trace::IsMark(trace[i])) {
      is_down = false;
      continue;
    }
    const Point to = scale(trace[i]);
    const int32_t x = by_column ? to.y : to.x;
    const int32_t y = by_column ? to.x : to.y;
    const bool skips = is_down && skip_rightward && IsSkipped(from, to, kIgnoreRightward);
    if (!is_down || skips) ink.MoveTo(x, y);
    if (!skips && !ink.LineTo(x, y)) return kFailed;
    from = to;
    is_down = true;
  }
  if (!ink.Count(histogram)) return kOutOfMemory;
  return ratio > 1 ? ConvertHistogramByRatio(static_cast<int32_t>(ratio), histogram) : kSuccess;
}

Result Analyzer::HistogramByStroke(const Trace& trace, const Segment& strokes, Axis axis, Values& histogram) {
  histogram.Clear();
  if (axis != kAxisX && axis != kAxisY) return kSuccess;
  const Extent extent = GetExtent(trace);
  const int64_t size = (axis == kAxisX ? extent.x : extent.y) + 1;
  if (size > kMaxProfile) return KAVRIN_FAIL(kFailed);
  if (!MakeZeros(histogram, size)) return kOutOfMemory;

  // First where strokes begin and end, then the running sum.
  for (const Range& stroke : strokes) {
    if (!stroke.empty() && !Trace::HasPoints(stroke)) continue;
    Rect box;
    Trace::GetBound(stroke, box);
    const int64_t first = std::max(axis == kAxisX ? box.left : box.top, 0);
    const int64_t last = axis == kAxisX ? box.right : box.bottom;
    if (last < first) continue;
    if (first < size) ++histogram[first];
    if (last + 1 < size) --histogram[last + 1];
  }
  std::partial_sum(histogram.begin(), histogram.end(), histogram.begin());
  return kSuccess;
}

Result Analyzer::ConvertHistogramByRatio(int32_t ratio, Values& histogram) {
  const size_t repeats = std::max(ratio, 0);
  const size_t size = histogram.size();
  if (!histogram.Reserve(size * repeats) || !histogram.Resize(size * repeats)) return kOutOfMemory;
  if (repeats == 0) return kSuccess;
  for (size_t i = size; i-- > 0;) std::fill_n(histogram.begin() + i * repeats, repeats, int32_t{histogram[i]});
  return kSuccess;
}

Result Analyzer::GetNormalizeRate(const Trace& trace, const Segment& strokes, int32_t& rate) {
  constexpr int32_t kPenWidth = 3;
  Values rows;
  if (Histogram(trace, strokes, kAxisY, rows, false, kPenWidth) != kSuccess) return kFailed;

  const int64_t inked = rows.size() - std::count(rows.begin(), rows.end(), 0);
  if (inked == 0) {
    rate = 1;
    return kSuccess;
  }
  const int64_t threshold = std::accumulate(rows.begin(), rows.end(), int64_t{0}) / 2 / inked;
  // The fullest row is never below half the mean, so there is a first and a last one.
  const auto is_core = [=](int32_t count) { return count >= threshold; };
  const int32_t* const first = std::find_if(rows.begin(), rows.end(), is_core);
  const int32_t* last = rows.end() - 1;
  while (!is_core(*last)) --last;
  rate = static_cast<int32_t>(last - first + 1);
  return kSuccess;
}

}  // namespace kavrin::hwr
