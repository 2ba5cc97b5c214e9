#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// The box of each stroke: (0,0,0,0) for one without elements, the whole 32-bit plane for one of marks only.
class SegmentBound : public Feature {
 public:
  static constexpr int kId = 2002;
  using DataType = FeatureArray<kId, Rect>;

  SegmentBound* Clone() const override { return new SegmentBound(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

}  // namespace kavrin::hwr
