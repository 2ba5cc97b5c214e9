#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// One size for the whole trace, the height of the rows that are dense with ink. Size-dependent rules measure by it.
class NormalizeValue : public Feature {
 public:
  static constexpr int kId = 2001;
  struct Size {
    int32_t rate = 0;
  };
  using DataType = FeatureRecord<kId, Size>;

  NormalizeValue* Clone() const override { return new NormalizeValue(*this); }
  // kFailed for ink that can't be drawn.
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

}  // namespace kavrin::hwr
