#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// For each stroke the direction from its first to its last point, as Analyzer::GetSlope gives it; 90 without points.
class SlopeStroke : public Feature {
 public:
  static constexpr int kId = 2015;
  using DataType = FeatureArray<kId, int32_t>;

  SlopeStroke* Clone() const override { return new SlopeStroke(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

}  // namespace kavrin::hwr
