#pragma once

#include "lm/processors.h"

namespace kavrin::lm {

// Joins an English ending to the word before it: "it 's" becomes "it's", "don 't" becomes "don't". Only the first one
// of each kind in a candidate, and never in a path's first candidate.
class SpaceConcat : public Postprocess {
 public:
  static constexpr int32_t kId = 0;

  SpaceConcat* Clone() const override { return new SpaceConcat(*this); }
  Result Run(Context& context) override;
};

}  // namespace kavrin::lm
