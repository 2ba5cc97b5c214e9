#pragma once

#include "hwr/segmentation/makematrix.h"

namespace kavrin::hwr {

// Printed Latin letters reach over each other, so that overlap rejects no cell and costs little. Wide gaps part them.
class LatinMakeMatrix : public MakeMatrix {
 public:
  LatinMakeMatrix() : MakeMatrix(5, 100, 25, 30) {}
  LatinMakeMatrix* Clone() const override { return new LatinMakeMatrix(*this); }
};

}  // namespace kavrin::hwr
