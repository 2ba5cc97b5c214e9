#pragma once

#include "hwr/feature/baseline.h"

namespace kavrin::hwr {

// The core zone of Thai writing, in place of BaseLine. Vowels and tone marks stand above and below the letters, so few
// strokes take the first one's height, and longer writing takes its base line from how many strokes cover each row.
// The zone's top may then lie below its bottom. Reads SegmentBound.
class ThaiBaseLine : public Feature {
 public:
  static constexpr int kId = BaseLine::kId;
  using DataType = BaseLine::DataType;

  ThaiBaseLine* Clone() const override { return new ThaiBaseLine(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;

  static Result GetCorpusArea(const Trace& trace, const Segment& strokes, BaseLine::Zone* zone);
};

}  // namespace kavrin::hwr
