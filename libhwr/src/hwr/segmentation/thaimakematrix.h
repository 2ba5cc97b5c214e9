#pragma once

#include "hwr/segmentation/makematrix.h"

namespace kavrin::hwr {

// Thai characters have up to three parts. Their marks stand above and below other letters, so overlap rejects no cell.
class ThaiMakeMatrix : public MakeMatrix {
 public:
  ThaiMakeMatrix() : MakeMatrix(3, kAnyPenalty) {}
  ThaiMakeMatrix* Clone() const override { return new ThaiMakeMatrix(*this); }
};

}  // namespace kavrin::hwr
