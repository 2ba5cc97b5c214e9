#pragma once

#include "hwr/common/tracemapper.h"
#include "hwr/preprocessor/preprocessor.h"

namespace kavrin::hwr {

// Tidies a trace. What it does is chosen by `mode`, in the order of the list below.
class CleanUp : public Preprocessor {
 public:
  static constexpr int kId = 1;
  enum Mode : int32_t {
    kRemoveDuplicates = 0x1,  // points equal to the one before them in their stroke
    kMoveToOrigin = 0x2,      // the ink's box then begins at (1, 1)
    kRemoveEventError = 0x8,
    kRemoveFirstDot = 0x4,
  };

  CleanUp* Clone() const override { return new CleanUp(*this); }
  // kInvalidArgument for a trace without points or when a step fails; the steps before it are then done.
  Result Run(Trace& trace) override;

  // Of marks in a row only the last one stays, and the last stroke gets closed.
  static Result RemoveEventError(Trace& trace);
  // Brings the first stroke of several points to the front when dots come before it. Closes the last stroke. kFailed
  // when all strokes are dots.
  static Result RemoveFirstDot(Trace& trace);

  int32_t mode = kRemoveDuplicates;
  // From the points before the last Run to those after it, without the move of kRemoveFirstDot.
  TraceMapper mapper;
};

}  // namespace kavrin::hwr
