/*
 * Stores step lengths under the point numbers of WritingPoints, gathered stroke by stroke.
 */
#include "hwr/feature/tracelength.h"

#include <algorithm>

#include "hwr/common/analyzer.h"
#include "hwr/feature/writingpoints.h"

namespace kavrin::hwr {

Result TraceLength::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  const WritingPoints points(trace, strokes);
  auto lengths = MakeArray<TraceLength>(points.size());
  if (!points.complete() || lengths == nullptr) return kSuccess;
  Analyzer::Values steps;
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    // Leaving here frees the lengths gathered so far, so the map never holds a half-filled array.
    if (Analyzer::GetDistance(points[i], steps) != kSuccess) return kSuccess;
    // Starting at first(i) puts a step under the number of the point where it begins.
    std::copy(steps.begin(), steps.end(), lengths->begin() + points.first(i));
  }
  (void)map.Store(lengths.release());
  return kSuccess;
}

}  // namespace kavrin::hwr
