#pragma once

#include "hwr/common/tracemapper.h"
#include "hwr/preprocessor/preprocessor.h"

namespace kavrin::hwr {

// Turns writing whose base line climbs or falls until it is horizontal. A script's class finds the angle.
class AbstactSkewCorrection : public Preprocessor {
 public:
  static constexpr int kId = 5;

  // Turns the trace around (0, 0). A line that falls to the right by the angle becomes horizontal.
  static void RotateStroke(Trace& trace, int32_t degrees);
};

namespace english {

// Lays the base line through the feet of the letters. Writing with fewer than three feet isn't turned. Ink wider or
// higher than 1000 is first brought to that size. What was changed begins at (0, 0).
class SkewCorrection : public AbstactSkewCorrection {
 public:
  SkewCorrection* Clone() const override { return new SkewCorrection(*this); }
  // Always kSuccess.
  Result Run(Trace& trace) override;

  // From the points before the last Run to those after it.
  TraceMapper mapper;

 private:
  void NormalizeLargeTrace(Trace& trace);
};

}  // namespace english
}  // namespace kavrin::hwr
