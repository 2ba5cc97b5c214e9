#pragma once

#include "hwr/preprocessor/preprocessor.h"

namespace kavrin::hwr {

// Brings strokes that were added later to their place in the line: the last stroke of an earlier character goes behind
// its others, the tone marks of a finished word each behind their letter, and a word that was put in front before those
// on its right. Whoever searches for the texts of a line joins only what was written one after the other. Lines of
// writing stay apart, and ink that goes on to the right stays as it is.
class LateStrokes : public Preprocessor {
 public:
  static constexpr int kId = 7;

  LateStrokes* Clone() const override { return new LateStrokes(*this); }
  // Without memory, kOutOfMemory and an unchanged trace.
  Result Run(Trace& trace) override;
};

}  // namespace kavrin::hwr
