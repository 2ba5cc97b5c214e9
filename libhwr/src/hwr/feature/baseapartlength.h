#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// For each stroke how far its box lies from the core zone: negative above it, positive below it, 0 when they meet.
// Reads SegmentBound and BaseLine.
class BaseApartLength : public Feature {
 public:
  static constexpr int kId = 2010;
  using DataType = FeatureArray<kId, int32_t>;

  BaseApartLength* Clone() const override { return new BaseApartLength(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

}  // namespace kavrin::hwr
