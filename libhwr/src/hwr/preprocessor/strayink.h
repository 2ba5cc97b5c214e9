#pragma once

#include "hwr/context/context.h"
#include "hwr/preprocessor/preprocessor.h"

namespace kavrin::hwr {

// Whether every point of one stroke lies within a distance of the other's line.
bool LiesAlong(const Range& stroke, const Range& other, double distance);

// Removes the dots that a bouncing pen leaves on what it has just written or is about to write: templates match only
// ink with as many strokes. Needs ink of StandardInk's size. The context learns which strokes are missing.
class StrayInk : public Preprocessor {
 public:
  static constexpr int kId = 2;

  explicit StrayInk(Context* context) : context_(context) {}
  StrayInk* Clone() const override { return new StrayInk(*this); }
  Result Run(Trace& trace) override;

 private:
  Context* context_;
};

}  // namespace kavrin::hwr
