#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// For each writing point the length of the step to the next one of its stroke, cut to whole units; 0 for a stroke's
// last point. Summed up, they give the length of any stretch of ink.
class TraceLength : public Feature {
 public:
  static constexpr int kId = 2004;
  using DataType = FeatureArray<kId, int32_t>;

  TraceLength* Clone() const override { return new TraceLength(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

}  // namespace kavrin::hwr
