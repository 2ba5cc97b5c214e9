#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// For each writing point the direction of the step to the next one of its stroke, as Analyzer::GetSlope gives it; 0 for
// a stroke's last point.
class Slope : public Feature {
 public:
  static constexpr int kId = 2003;
  using DataType = FeatureArray<kId, int32_t>;

  Slope* Clone() const override { return new Slope(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

}  // namespace kavrin::hwr
