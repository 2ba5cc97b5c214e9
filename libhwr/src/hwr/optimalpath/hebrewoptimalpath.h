#pragma once

#include "hwr/optimalpath/basicoptimalpath.h"

namespace kavrin::hwr {

// Hebrew has no language data: a reading is as good as its characters on average.
class HebrewOptimalPath : public BasicOptimalPath {
 public:
  using BasicOptimalPath::BasicOptimalPath;
  HebrewOptimalPath* Clone() const override { return new HebrewOptimalPath(context_); }
};

}  // namespace kavrin::hwr
