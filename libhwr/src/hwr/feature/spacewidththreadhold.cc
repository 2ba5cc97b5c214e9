#include "hwr/feature/spacewidththreadhold.h"

#include <algorithm>

#include "hwr/feature/baseline.h"
#include "hwr/feature/corpusline.h"

namespace kavrin::hwr {

Result SpaceWidthThreadhold::Run(const Trace&, const Segment&, FeatureMap& map) {
  const auto* zone = map.Find<BaseLine>();
  if (zone == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  int64_t width = int64_t{zone->bottom} - zone->top;
  if (const auto* corpus = map.Find<CorpusLine>()) {
    // Among tall letters, as in "fill 42" or "THE END", the core zone takes in all of their height.
    const int64_t size = corpus->char_size;
    if (10 * width > 9 * size) width = 6 * size / 10;
    // Words like "area" have so many bars in the middle that only these rows count as the core zone.
    width = std::max(width, size / 2);
  }
  (void)map.Store(new DataType({ClampToInt32(width)}));
  return kSuccess;
}

Result DigitSpaceWidthThreadhold::Run(const Trace& trace, const Segment&, FeatureMap& map) {
  const auto* zone = map.Find<BaseLine>();
  const auto* corpus = map.Find<CorpusLine>();
  if (zone == nullptr || corpus == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  // The core zone can end at the bar of a 7, far above the line.
  const int64_t bottom = std::max(zone->bottom, Trace::GetPointBound(trace.All()).bottom);
  const double height = static_cast<double>(bottom - corpus->top);
  (void)map.Store(new DataType({ClampToInt32(static_cast<int64_t>(height * 0.8))}));
  return kSuccess;
}

}  // namespace kavrin::hwr
