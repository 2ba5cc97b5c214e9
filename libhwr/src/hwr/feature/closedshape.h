#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// For each writing point whether it lies on a closed shape. Reads NormalizeValue, TraceLength and OverLap.
class ClosedShape : public Feature {
 public:
  static constexpr int kId = 2008;
  enum Shape : int32_t {
    kOpen = 0,
    kCrossed = 1,   // on a loop that ends where its stroke crosses itself
    kSelfOver = 2,  // of a stroke that runs back over itself and ends close to its beginning
  };
  using DataType = FeatureArray<kId, int32_t>;

  ClosedShape* Clone() const override { return new ClosedShape(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;

  // Whether the lines a-b and c-d cross, or one begins on the other. Where one only ends on the other they don't: in a
  // stroke the next line begins there. Lines in one direction, one behind the other, don't either.
  static bool Intersect(const Point& a, const Point& b, const Point& c, const Point& d);
};

}  // namespace kavrin::hwr
