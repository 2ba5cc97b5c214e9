#pragma once

#include "hwr/apexor/preprocessor.h"

namespace SCRB {

// Removes what later stages must never meet: strokes without points, and the repeated points of a resting pen.
class CleanupInk : public Preprocessor {
 public:
  using Preprocessor::Preprocessor;
  // kNoStrokes: nothing is left.
  ResultCode Run(Ink* ink) override;

 private:
  static void RemoveEmptyStroke(Ink* ink);
  static void RemoveDuplicatePoint(Ink* ink);
};

}  // namespace SCRB
