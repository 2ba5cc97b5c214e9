#pragma once

#include "hwr/preprocessor/normalizetimespace.h"

namespace kavrin::hwr {

// Resamples like its base, but for a caller who knows how high the writing's core is:
//
//   NormalizeTimeSpaceKnownBaseline normalize;
//   normalize.Run(trace, base_line - top_line);
class NormalizeTimeSpaceKnownBaseline : public NormalizeTimeSpace {
 public:
  NormalizeTimeSpaceKnownBaseline* Clone() const override { return new NormalizeTimeSpaceKnownBaseline(*this); }

  // As the base, which measures the ink itself.
  using NormalizeTimeSpace::Run;
  // The rate counts in whole units. kFailed, and the trace as it was, for one below 1 or beyond 32 bits, for ink of no
  // length (dots only, too) and when it would need more than kMaxPoints.
  Result Run(Trace& trace, double rate);
};

}  // namespace kavrin::hwr
