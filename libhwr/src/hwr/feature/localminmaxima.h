#pragma once

#include "hwr/feature/featurerecord.h"
#include "hwr/feature/writingpoints.h"

namespace kavrin::hwr {

// For each writing point whether the pen turns there vertically: kHighest where y stops falling and begins to grow, on
// the page a top; kLowest where it stops growing, a bottom; else 0. The last point of a flat stretch counts.
class LocalMinMaxima : public Feature {
 public:
  static constexpr int kId = 2005;
  static constexpr int32_t kHighest = 1;
  static constexpr int32_t kLowest = -1;
  using DataType = FeatureArray<kId, int32_t>;

  LocalMinMaxima* Clone() const override { return new LocalMinMaxima(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;

  // A second finder, for chains that want it: it only looks at steps steeper than 30 degrees, by the record of Slope,
  // and takes the extreme point between two that go opposite ways. `turn` is kHighest or kLowest; `flags` gets an entry
  // per writing point. kInvalidArgument, and no change, without Slope's record.
  static Result FindLocalValueByAngle(const WritingPoints& points, const FeatureMap& map, int32_t turn,
                                      MutableArray<bool>& flags);
};

}  // namespace kavrin::hwr
