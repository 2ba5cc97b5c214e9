/*
 * Finds the core zone of Thai writing and stores it under BaseLine's id, so features that read
 * BaseLine work on it unchanged. Up to three strokes take the box of the first one; otherwise, or
 * without boxes, GetCorpusArea works from two row profiles.
 */
#include "hwr/feature/thaibaseline.h"

#include <algorithm>

#include "hwr/feature/segmentbound.h"

namespace kavrin::hwr {

Result ThaiBaseLine::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  constexpr int64_t kFewStrokes = 3;
  const bool few = trace.CountStrokes() <= kFewStrokes;
  const auto* boxes = FindArray<SegmentBound>(map, 1);
  BaseLine::Zone zone;
  if (few && boxes != nullptr) {
    zone = {boxes->front().top, boxes->front().bottom};
  } else if (const Result result = GetCorpusArea(trace, strokes, &zone); result != kSuccess) {
    return KAVRIN_FAIL(result);
  }
  return map.Store(new DataType(zone));
}

Result ThaiBaseLine::GetCorpusArea(const Trace& trace, const Segment& strokes, BaseLine::Zone* zone) {
  Analyzer::Values profile;
  BaseLine::Zone by_stroke;
  BaseLine::Zone by_pixel;
  // The order matters: both measurements share one profile, so the zone by strokes must be read
  // before Histogram works on it again. The bottom comes from the first zone, the top from the
  // second.
  if (Analyzer::HistogramByStroke(trace, strokes, Analyzer::kAxisY, profile) == kOutOfMemory ||
      BaseLine::GetCorpusArea(trace, profile, &by_stroke) != kSuccess ||
      // Ink that can't be drawn leaves the profile as it is; the zone's top comes from that one then.
      Analyzer::Histogram(trace, strokes, Analyzer::kAxisY, profile, false, 1) == kOutOfMemory ||
      BaseLine::GetCorpusArea(trace, profile, &by_pixel) != kSuccess) {
    return kOutOfMemory;
  }
  *zone = {by_pixel.top, by_stroke.bottom};
  return kSuccess;
}

}  // namespace kavrin::hwr
