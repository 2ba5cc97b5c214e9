#pragma once

#include <algorithm>

#include "hwr/apexor/classifier.h"

namespace SCRB {

// The cheap first pass: compares ink and template point by point as they stand, which resampling made possible, and
// drops what lies beyond the static cut-off or behind many others.
class StaticMatching : public Classifier {
 public:
  using Classifier::Classifier;

  // How many templates go on, if not a few more. Hardly ever is one of the others nearer in the end.
  static uint64_t CountLikely(const Settings& settings) {
    return 240 + 5 * static_cast<uint64_t>(std::max(settings.max_candidates, 1));
  }

  ResultCode Run(Ink* ink) override;

 private:
  vector<uint32_t> m_distances;  // of the match table's outlines
};

}  // namespace SCRB
