#include "hwr/feature/thaibaseline.h"

#include <algorithm>

#include "hwr/feature/segmentbound.h"

namespace kavrin::hwr {

Result ThaiBaseLine::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  constexpr int64_t kFewStrokes = 3;
  const bool few = std::count_if(trace.begin(), trace.end(), Trace::EndsWriting) <= kFewStrokes;
  const auto* boxes = FindArray<SegmentBound>(map, 1);
  const BaseLine::Zone zone = few && boxes != nullptr ? BaseLine::Zone{boxes->front().top, boxes->front().bottom}
                                                      : GetCorpusArea(trace, strokes);
  (void)map.Store(new DataType(zone));
  return kSuccess;
}

BaseLine::Zone ThaiBaseLine::GetCorpusArea(const Trace& trace, const Segment& strokes) {
  Analyzer::Values profile;
  (void)Analyzer::HistogramByStroke(trace, strokes, Analyzer::kAxisY, profile);
  const BaseLine::Zone by_stroke = BaseLine::GetCorpusArea(trace, profile);
  // Ink that can't be drawn leaves the profile as it is; the zone's top comes from that one then.
  (void)Analyzer::Histogram(trace, strokes, Analyzer::kAxisY, profile, false, 1);
  const BaseLine::Zone by_pixel = BaseLine::GetCorpusArea(trace, profile);
  return {by_pixel.top, by_stroke.bottom};
}

}  // namespace kavrin::hwr
