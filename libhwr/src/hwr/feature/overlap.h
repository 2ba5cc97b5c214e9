#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// For each writing point the sides on which ink passes it in its row and in its column. A line from point to point
// passes where its middle lies, and counts at its ends too.
class OverLap : public Feature {
 public:
  static constexpr int kId = 2006;
  // `other`: a stroke of at least MainSub::kLimitPointSize points; `self`: the point's own stroke, without the two
  // lines that meet in the point. A middle level with the point counts as right or below.
  struct Item {
    bool other_left = false;
    bool other_right = false;
    bool other_above = false;
    bool other_below = false;
    bool self_above = false;
    bool self_below = false;
    friend bool operator==(const Item&, const Item&) = default;
  };
  using DataType = FeatureArray<kId, Item>;

  OverLap* Clone() const override { return new OverLap(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

}  // namespace kavrin::hwr
