/*
 * Resamples a trace by a rate that the caller gives, with the steps inherited from the base.
 */
#include "hwr/preprocessor/normalizetimespace_with_known_baseline.h"

#include <limits>

namespace kavrin::hwr {

Result NormalizeTimeSpaceKnownBaseline::Run(Trace& trace, double rate) {
  const Paths paths(trace, Segment(trace, Trace::kAnyMark));
  if (!Start(paths)) return kOutOfMemory;
  // NaN fails both comparisons. The range is checked before the cast, which needs a value that
  // fits.
  const bool is_valid = rate >= 1 && rate <= std::numeric_limits<int32_t>::max();
  if (!is_valid || !GetBinsByRate(paths, static_cast<int64_t>(rate))) return KAVRIN_FAIL(kFailed);
  return Resample(paths, trace);
}

}  // namespace kavrin::hwr
