/*
 * Moves and scales the points of a trace with one linear map for each axis, in whole numbers. Run
 * picks the two maps from the mode and the ink's bound and applies them to the points. Bins may
 * then correct the height and the bottom. Points that fell together are removed last, and the
 * mapper follows that removal.
 */
#include "hwr/common/normalizespace.h"

#include <algorithm>
#include <cstdlib>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {

namespace {

constexpr int64_t kUnit = 1000;

// x becomes (x * scale + offset) / 1000.
struct Axis {
  int64_t scale = kUnit;
  int64_t offset = 0;

  // The axis that maps `from` to `to`.
  static Axis Through(int64_t scale, int64_t from, int64_t to) { return {scale, to * kUnit - scale * from}; }
  // The division cuts toward zero: with scale 1300 and offset -1500, 0 becomes -1 and 10 becomes
  // 11.
  int64_t operator()(int64_t x) const { return (x * scale + offset) / kUnit; }
};

void Apply(const Axis& x, const Axis& y, Trace& trace) {
  for (Point& p : trace) {
    if (!Trace::IsMark(p)) p = {Trace::ClampX(x(p.x)), ClampToInt32(y(p.y)), p.z};
  }
}

// Thousandths; a scale beyond the limit, which would overflow the products with coordinates, is cut to it.
int64_t Scale(int64_t to, int64_t from) {
  // A coordinate has at most 31 bits, so the product stays within 2^61. The offset is hardly
  // larger, and their sum fits 64 bits. `from` must not be 0.
  constexpr int64_t kLimit = int64_t{1} << 30;
  return std::clamp(to * kUnit / from, -kLimit, kLimit);
}

Rect Bound(const Trace& trace) { return Trace::GetPointBound(trace.All()); }

// The first of those closest to the value; 0 without bins.
int64_t Nearest(std::span<const int32_t> bins, int64_t value) {
  // On a tie min_element keeps the earlier bin, so the order of bins matters: 20 goes to 26 in
  // {50, 26, 14}.
  const auto closer = [value](int64_t a, int64_t b) { return std::abs(a - value) < std::abs(b - value); };
  return bins.empty() ? 0 : *std::min_element(bins.begin(), bins.end(), closer);
}

}  // namespace

Result NormalizeSpace::Run(Trace& trace) {
  const bool by_reference = (mode & (kFitReferenceRight | kFitReferenceCentre)) != 0 && (mode & kFitCore) == 0;
  if (mode == 0 || (by_reference && reference.Height() == 0)) return KAVRIN_FAIL(kFailed);
  // Has to come before any point is removed. Moving points changes no ordinal, so Apply has
  // nothing to report.
  mapper.MakeIdentical(&trace);

  const Rect bound = Bound(trace);
  const Point centre = bound.GetCenter();
  Axis x, y;
  if (mode & kFitCore) {
    int32_t core = 0;
    if (Analyzer::GetNormalizeRate(trace, Segment(trace, Trace::kEndStroke), core) != kSuccess) {
      return KAVRIN_FAIL(kFailed);
    }
    const int64_t scale = Scale(target.Height(), core);
    x = Axis::Through(scale, bound.left, 1);
    // Only the target's height counts here. Row 0 goes to 1, and the ink keeps its scaled distance
    // from it: with scale 10000, row 10 goes to 101.
    y = Axis::Through(scale, 0, 1);
  } else if (by_reference) {
    const int64_t scale = Scale(target.Height(), reference.Height());
    if (mode & kFitReferenceRight) {
      x = Axis::Through(scale, centre.x, target.right);
      y = Axis::Through(scale, reference.bottom, target.bottom);
    } else {
      x = Axis::Through(scale, centre.x, target.GetCenter().x);
      y = Axis::Through(scale, centre.y, target.GetCenter().y);
    }
  } else if ((mode & kKeepLineSize) && (mode & (kFitWidth | kFitHeight)) && Analyzer::IsStraightLine(trace)) {
    x = Axis::Through(kUnit, bound.right, target.right);
    y = Axis::Through(kUnit, bound.bottom, target.bottom);
  } else if (mode & (kFitWidth | kFitHeight)) {
    // A bound without extent keeps its size, which also avoids a division by 0.
    const auto fit = [](int64_t to, int64_t from) { return from == 0 ? kUnit : Scale(to, from); };
    const int64_t by_width = mode & kFitWidth ? fit(target.Width(), bound.Width()) : 0;
    const int64_t by_height = mode & kFitHeight ? fit(target.Height(), bound.Height()) : 0;
    // An axis without its bit has 0 here and borrows the other's scale. Fitting x from 100 to 600
    // into a width of 250 gives 500 for both axes.
    x = Axis::Through(by_width == 0 ? by_height : by_width, by_width == 0 ? centre.x : bound.right, target.right);
    y = Axis::Through(by_height == 0 ? by_width : by_height, by_width != 0 && by_height == 0 ? centre.y : bound.bottom,
                      target.bottom);
  }
  Apply(x, y, trace);

  // The height goes first, because scaling around the centre moves the bottom.
  if (mode & kHeightBins) NormalizeHeightBins(trace);
  if (mode & kBottomBins) NormalizeBottomBins(trace);
  return Analyzer::RemoveDuplicatedPoint(&trace, mapper);
}

void NormalizeSpace::NormalizeHeightBins(Trace& trace) const {
  const Rect bound = Bound(trace);
  const int64_t height = bound.Height();
  // Without bins Nearest answers 0, and that scale would flatten the ink to a point.
  if (height == 0 || height_bins.empty()) return;
  const int64_t scale = Scale(Nearest(height_bins, height), height);
  const Point centre = bound.GetCenter();
  Apply(Axis::Through(scale, centre.x, centre.x), Axis::Through(scale, centre.y, centre.y), trace);
}

void NormalizeSpace::NormalizeBottomBins(Trace& trace) const {
  const int64_t bottom = Bound(trace).bottom;
  // Without bins the bottom goes to 0.
  Apply(Axis(), Axis::Through(kUnit, bottom, Nearest(bottom_bins, bottom)), trace);
}

}  // namespace kavrin::hwr
