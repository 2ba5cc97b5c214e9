#pragma once

#include "hwr/recognizer/apexor/apexor.h"

namespace kavrin::hwr {

// Hebrew. Letters such as י, ו and ן have one shape and differ in where they begin and end, so a character loses score
// that leaves the place on the line that it should have.
class HebrewApexor : public Apexor {
 public:
  using Apexor::Apexor;
  HebrewApexor* Clone() const override { return new HebrewApexor(context_); }

  // Changes scores and order.
  Result PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) override;
};

}  // namespace kavrin::hwr
