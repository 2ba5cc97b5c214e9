#pragma once

#include "hwr/apexor/classifier.h"

namespace SCRB {

// The cheap first pass: compares ink and template point by point as they stand, which resampling made possible, and
// drops what lies beyond the static cut-off.
class StaticMatching : public Classifier {
 public:
  using Classifier::Classifier;
  ResultCode Run(Ink* ink) override;

 private:
  vector<uint32_t> m_distances;  // of the match table's outlines
};

}  // namespace SCRB
