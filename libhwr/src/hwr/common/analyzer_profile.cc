/*
 * Counts ink along an axis, as drawn pixels or as strokes that cover each coordinate, and finds
 * the height of a writing's core from its rows. Pixel counts go through CountInk, which may shrink
 * the ink and hands back the ratio: Histogram stretches the counts by it, while GetNormalizeRate
 * only multiplies its result. Ink that is too large is refused before a histogram is touched.
 */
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
  // Starting from 0 means that ink with only negative coordinates still gets a field of one pixel.
  int32_t x = 0;
  int32_t y = 0;
};

Extent GetExtent(const Trace& trace) {
  Extent extent;
  for (const Point& p : trace) {
    if (Trace::IsMark(p)) continue;
    extent.x = std::max(extent.x, p.x);
    extent.y = std::max(extent.y, p.y);
  }
  return extent;
}

// An array of n zeros.
bool MakeZeros(Analyzer::Values& values, int64_t n) {
  values.Clear();
  // Cleared first, so that no old value outlasts the resizing.
  return values.Reserve(n) && values.Resize(n);
}

Result CountPixels(const Trace& trace, int32_t columns, int32_t rows, Analyzer::Axis axis, Analyzer::Values& histogram,
                   bool skip_rightward, int32_t width) {
  Trace copy;
  if (!copy.Assign(trace)) return kOutOfMemory;
  // The strokes are cut from the copy that is drawn, so the callers' own segments aren't needed.
  const Segment strokes(copy, Trace::kAnyMark);
  Analyzer::Image image;
  if (!strokes.complete() || !image.Resize(columns, rows)) return kOutOfMemory;
  const Result result = Analyzer::DrawTraceToImage(copy, strokes, image, skip_rightward, width);
  if (result != kSuccess) return result;
  if (!MakeZeros(histogram, axis == Analyzer::kAxisX ? columns : rows)) return kOutOfMemory;
  for (int32_t y = 0; y < rows; ++y) {
    for (int32_t x = 0; x < columns; ++x) histogram[axis == Analyzer::kAxisX ? x : y] += image.At(x, y);
  }
  return kSuccess;
}

// Analyzer::Histogram of the ink drawn `ratio` times smaller, which is given back.
Result CountInk(const Trace& trace, Analyzer::Axis axis, Analyzer::Values& histogram, bool skip_rightward,
                int32_t width, int32_t& ratio) {
  const Extent extent = GetExtent(trace);
  const int64_t size = (int64_t{extent.x} + 1) * (int64_t{extent.y} + 1);
  // Rounds up in tenths: 2000 by 1000 is 2000000, so (20 + 9) / 10 = 2, and both sides are halved.
  // Up to 1099999 the scale stays 1.
  const int64_t scale = size > kMaxPixels ? (size / (kMaxPixels / 10) + 9) / 10 : 1;
  const int64_t columns = extent.x / scale + 1;
  const int64_t rows = extent.y / scale + 1;
  // Tests the length after stretching, which also keeps the casts below in range.
  if (std::max(columns, rows) * scale > Analyzer::kMaxProfile) return KAVRIN_FAIL(kFailed);
  ratio = 1;
  // Any other axis succeeds with the histogram left as it was. The ratio is set before, because
  // Histogram reads it after each success.
  if (axis != Analyzer::kAxisX && axis != Analyzer::kAxisY) return kSuccess;
  ratio = static_cast<int32_t>(scale);

  const Trace* drawn = &trace;
  Trace scaled;
  if (ratio > 1) {
    if (!scaled.Assign(trace)) return kOutOfMemory;
    for (Point& p : scaled) {
      // Marks stay unscaled, as they still have to part the strokes.
      if (!Trace::IsMark(p)) p = {p.x / ratio, p.y / ratio, 0};
    }
    drawn = &scaled;
  }
  const auto w = static_cast<int32_t>(columns);
  const auto h = static_cast<int32_t>(rows);
  // Whoever is in a hurry counts rows.
  if (axis == Analyzer::kAxisY && !skip_rightward && CountInkRows(*drawn, w, h, width, histogram)) return kSuccess;
  // Columns, skipped rightward lines and whatever CountInkRows turns down go through an image.
  return CountPixels(*drawn, w, h, axis, histogram, skip_rightward, width);
}

}  // namespace

Result Analyzer::Histogram(const Trace& trace, const Segment&, Axis axis, Values& histogram, bool skip_rightward,
                           int32_t width) {
  int32_t ratio;
  const Result result = CountInk(trace, axis, histogram, skip_rightward, width, ratio);
  if (result != kSuccess || ratio == 1) return result;
  return ConvertHistogramByRatio(ratio, histogram);
}

Result Analyzer::HistogramByStroke(const Trace& trace, const Segment& strokes, Axis axis, Values& histogram) {
  histogram.Clear();
  if (axis != kAxisX && axis != kAxisY) return kSuccess;
  const Extent extent = GetExtent(trace);
  const int64_t size = int64_t{axis == kAxisX ? extent.x : extent.y} + 1;
  if (size > kMaxProfile) return KAVRIN_FAIL(kFailed);
  if (!MakeZeros(histogram, size)) return kOutOfMemory;

  // First where strokes begin and end, then the running sum.
  for (const Range& stroke : strokes) {
    // A stroke of marks alone covers nothing, but an empty one goes on to GetBound.
    if (!stroke.empty() && !Trace::HasPoints(stroke)) continue;
    Rect box;
    Trace::GetBound(stroke, box);
    const int64_t first = std::max(axis == kAxisX ? box.left : box.top, 0);
    // In 64 bits, last + 1 can't overflow. A stroke that ends before 0 is dropped below, and one
    // that only begins there is cut.
    const int64_t last = axis == kAxisX ? box.right : box.bottom;
    if (last < first) continue;
    if (first < size) ++histogram[first];
    if (last + 1 < size) --histogram[last + 1];
  }
  // Strokes over 1 to 4 and 3 to 6 leave 0 1 0 1 0 -1 0, which sums to 0 1 1 2 2 1 1.
  std::partial_sum(histogram.begin(), histogram.end(), histogram.begin());
  return kSuccess;
}

Result Analyzer::ConvertHistogramByRatio(int32_t ratio, Values& histogram) {
  const size_t repeats = std::max(ratio, 0);
  const size_t size = histogram.size();
  if (!histogram.Reserve(size * repeats) || !histogram.Resize(size * repeats)) return kOutOfMemory;
  if (repeats == 0) return kSuccess;
  // Goes from the back, since entry i lands at i * repeats or later and so can't overwrite an
  // entry still to be read.
  for (size_t i = size; i-- > 0;) std::fill_n(histogram.begin() + i * repeats, repeats, int32_t{histogram[i]});
  return kSuccess;
}

Result Analyzer::GetNormalizeRate(const Trace& trace, const Segment&, int32_t& rate) {
  constexpr int32_t kPenWidth = 3;
  Values rows;
  int32_t ratio;
  const Result result = CountInk(trace, kAxisY, rows, false, kPenWidth, ratio);
  if (result != kSuccess) return result;

  int32_t ink = 0;
  int32_t inked_rows = 0;
  for (const int32_t count : rows) {
    ink += count;
    inked_rows += count != 0;
  }
  if (inked_rows == 0) {
    // Returning here also keeps the mean below from dividing by 0.
    rate = 1;
    return kSuccess;
  }
  // The fullest row is never below half the mean, so there is a first and a last one. Rows without ink are none, also
  // where the others hold one point each: those of an upright line.
  const int32_t threshold = std::max(ink / 2 / inked_rows, 1);
  const int32_t* first = rows.begin();
  while (*first < threshold) ++first;
  const int32_t* last = rows.end() - 1;
  while (*last < threshold) --last;
  // Thin or empty rows between the two count as well, so the gap inside a letter is part of its
  // height.
  rate = static_cast<int32_t>(last - first + 1) * ratio;
  return kSuccess;
}

}  // namespace kavrin::hwr
