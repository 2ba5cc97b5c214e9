/*
 * Measures for each stroke the signed distance between its box and the core zone. SegmentBound and
 * BaseLine must have run on the same map before.
 */
#include "hwr/feature/baseapartlength.h"

#include "hwr/feature/baseline.h"
#include "hwr/feature/segmentbound.h"

namespace kavrin::hwr {

Result BaseApartLength::Run(const Trace&, const Segment& strokes, FeatureMap& map) {
  const auto* boxes = FindArray<SegmentBound>(map, strokes.size());
  const auto* zone = map.Find<BaseLine>();
  if (boxes == nullptr || zone == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  auto lengths = MakeArray<BaseApartLength>(strokes.size());
  // Lack of memory isn't an error here: the map just gets no lengths, so readers must expect them
  // to be absent.
  if (lengths == nullptr) return kSuccess;
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    const Rect& box = (*boxes)[i];
    // With a zone of 30-50, a box ending at 25 gets -5 and one starting at 62 gets 12.
    if (box.bottom < zone->top) {
      (*lengths)[i] = ClampToInt32(int64_t{box.bottom} - zone->top);
    } else if (box.top > zone->bottom) {
      (*lengths)[i] = ClampToInt32(int64_t{box.top} - zone->bottom);
    }
  }
  (void)map.Store(lengths.release());
  return kSuccess;
}

}  // namespace kavrin::hwr
