#pragma once

#include "hwr/common/analyzer.h"
#include "hwr/preprocessor/preprocessor.h"
#include "porting/assocarray.h"

namespace kavrin::hwr {

// Straightens slanted writing. A script's class finds the angle.
class AbstractSlantCorrection : public Preprocessor {
 public:
  static constexpr int kId = 4;

  // Moves each point right by y times the angle's tangent.
  static void ShearTransform(Trace& trace, int32_t degrees);
};

namespace english {

// Takes the angle at which the most ink of the downward strokes stands upright. Writing with fewer than three downward
// strokes that go up again tells too little and stays as it is, and so does ink too large to be drawn. What was sheared
// begins at (0, 0).
class SlantCorrection : public AbstractSlantCorrection {
 public:
  SlantCorrection* Clone() const override { return new SlantCorrection(*this); }
  // Always kSuccess.
  Result Run(Trace& trace) override;

  // Tries steps + 1 angles from the range's first to its second, in degrees. Answers the shear that puts the best one
  // upright; 0 without ink or steps.
  static int32_t FindBestShearAngle(const Analyzer::Image& image, const Pair<int32_t, int32_t>& range, int32_t steps);
};

}  // namespace english
}  // namespace kavrin::hwr
