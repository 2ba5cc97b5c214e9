#pragma once

#include "hwr/preprocessor/preprocessor.h"

namespace kavrin::hwr {

// Many people dot their i and cross their t when the word is complete. Puts such strokes behind the letter that they
// belong to: the path search joins only what was written one after the other. For a line of ink of StandardInk's size.
class LateMarks : public Preprocessor {
 public:
  static constexpr int kId = 8;

  LateMarks* Clone() const override { return new LateMarks(*this); }
  // Without memory, kOutOfMemory and an unchanged trace.
  Result Run(Trace& trace) override;
};

}  // namespace kavrin::hwr
