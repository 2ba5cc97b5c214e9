#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// For each stroke the others whose boxes overlap its own horizontally, in stroke order. Reads SegmentBound.
class OverLapValue : public Feature {
 public:
  static constexpr int kId = 2007;
  struct Data {
    int32_t index;  // of the other stroke
    int32_t value;  // percent of the narrower box, 1 to 100
    friend bool operator==(const Data&, const Data&) = default;
  };
  using DataType = FeatureArray<kId, MutableArray<Data>>;

  // Entries for one trace. Strokes that overlap more than this can't be segmented anyway.
  static constexpr uint32_t kMaxEntries = 4000000;

  OverLapValue* Clone() const override { return new OverLapValue(*this); }
  // kOutOfMemory above kMaxEntries.
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;

  // 0 to 100. Boxes that only touch don't overlap; one without a width inside the other does so fully.
  static int32_t GetOverLapValue(const Rect& a, const Rect& b);
};

}  // namespace kavrin::hwr
