/*
 * Stores one direction per stroke, from its end points alone; the path between them has no
 * influence.
 */
#include "hwr/feature/slopestroke.h"

#include "hwr/common/analyzer.h"
#include "hwr/feature/writingpoints.h"

namespace kavrin::hwr {

Result SlopeStroke::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  const WritingPoints points(trace, strokes);
  auto slopes = MakeArray<SlopeStroke>(strokes.size());
  if (!points.complete() || slopes == nullptr) return kSuccess;
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    // Marks are already dropped here, so a stroke may be empty, and front() and back() need a
    // point.
    const std::span<const Point> stroke = points[i];
    (*slopes)[i] = stroke.empty() ? Analyzer::GetSlope(0, 0) : Analyzer::GetSlope(stroke.front(), stroke.back());
  }
  (void)map.Store(slopes.release());
  return kSuccess;
}

}  // namespace kavrin::hwr
