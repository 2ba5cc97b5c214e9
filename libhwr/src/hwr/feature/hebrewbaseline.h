#pragma once

#include "hwr/feature/baseline.h"

namespace kavrin::hwr {

// The core zone of Hebrew writing, in place of BaseLine. Its letters have bars along both lines and little between
// them, so that the densest rows are those of one line; and a word of י, ו and ן, which only their height tells apart,
// has any density. The zone comes from where the broad letters begin and end.
class HebrewBaseLine : public Feature {
 public:
  static constexpr int kId = BaseLine::kId;
  using DataType = BaseLine::DataType;

  HebrewBaseLine* Clone() const override { return new HebrewBaseLine(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

}  // namespace kavrin::hwr
