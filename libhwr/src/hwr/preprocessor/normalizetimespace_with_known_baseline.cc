#include "hwr/preprocessor/normalizetimespace_with_known_baseline.h"

#include <limits>

namespace kavrin::hwr {

Result NormalizeTimeSpaceKnownBaseline::Run(Trace& trace, double rate) {
  ClearMaps();
  const Segment strokes(trace, Trace::kAnyMark);
  const WritingPoints points(trace, strokes);
  Bins bins;
  if (!strokes.complete() || !points.complete() || !bins.Reserve(points.strokes())) return kOutOfMemory;
  const bool is_valid = rate >= 1 && rate <= std::numeric_limits<int32_t>::max();
  if (!is_valid || !GetBinsByRate(points, static_cast<int64_t>(rate), bins)) return KAVRIN_FAIL(kFailed);
  return Resample(points, bins, trace);
}

}  // namespace kavrin::hwr
