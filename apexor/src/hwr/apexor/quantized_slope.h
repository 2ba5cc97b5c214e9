#pragma once

#include "hwr/apexor/preprocessor.h"

namespace SCRB {

// Labels every point with the direction code of the step that leads to it (0 = right, then counter-clockwise in eighths
// of a turn as the user sees it). The first point of a stroke gets 0. Runs last, on the resampled points.
class QuantizedSlope : public Preprocessor {
 public:
  using Preprocessor::Preprocessor;
  ResultCode Run(Ink* ink) override;
};

}  // namespace SCRB
