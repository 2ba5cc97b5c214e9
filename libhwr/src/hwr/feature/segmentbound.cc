/*
 * Measures strokes with Trace::GetBound and stores the boxes in stroke order, so that box i
 * belongs to stroke i.
 */
#include "hwr/feature/segmentbound.h"

namespace kavrin::hwr {

Result SegmentBound::Run(const Trace&, const Segment& strokes, FeatureMap& map) {
  auto boxes = MakeArray<SegmentBound>(strokes.size());
  if (boxes == nullptr) return KAVRIN_FAIL(kOutOfMemory);
  for (uint32_t i = 0; i < strokes.size(); ++i) Trace::GetBound(strokes[i], (*boxes)[i]);
  return map.Store(boxes.release());
}

}  // namespace kavrin::hwr
