/*
 * Stores the direction of the steps within strokes, under the point numbers that WritingPoints
 * gives.
 */
#include "hwr/feature/slope.h"

#include "hwr/common/analyzer.h"
#include "hwr/feature/writingpoints.h"

namespace kavrin::hwr {

Result Slope::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  const WritingPoints points(trace, strokes);
  auto slopes = MakeArray<Slope>(points.size());
  if (!points.complete() || slopes == nullptr) return kSuccess;
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    // No step leads from one stroke into the next. Written as k + 1, the test also holds for an
    // empty first stroke, where first(i + 1) - 1 would wrap around.
    for (uint32_t k = points.first(i); k + 1 < points.first(i + 1); ++k) {
      (*slopes)[k] = Analyzer::GetSlope(points.all()[k], points.all()[k + 1]);
    }
  }
  (void)map.Store(slopes.release());
  return kSuccess;
}

}  // namespace kavrin::hwr
