#pragma once

#include "hwr/optimalpath/basicoptimalpath.h"

namespace kavrin::hwr {

// Hebrew has no language data: a reading is as good as its last character.
class HebrewOptimalPath : public BasicOptimalPath {
 public:
  using BasicOptimalPath::BasicOptimalPath;
  HebrewOptimalPath* Clone() const override { return new HebrewOptimalPath(context_); }

 protected:
  int32_t ComputeScore(bool, Segment*, int32_t candidate_score) override { return candidate_score; }
};

}  // namespace kavrin::hwr
