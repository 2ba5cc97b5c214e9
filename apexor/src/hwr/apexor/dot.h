#pragma once

#include "hwr/apexor/preprocessor.h"

// Dots: strokes so small that only their place counts, not their shape. Both preprocessors run after size
// normalisation, whose units the dot size is in.
namespace SCRB {

// Turns every dot from a stroke into a shape at the centre of its box.
class FindDot : public Preprocessor {
 public:
  using Preprocessor::Preprocessor;
  ResultCode Run(Ink* ink) override;
};

// Drops every dot.
class RemoveDot : public Preprocessor {
 public:
  using Preprocessor::Preprocessor;
  ResultCode Run(Ink* ink) override;
};

}  // namespace SCRB
