#pragma once

#include "hwr/optimalpath/basicoptimalpath.h"

namespace kavrin::hwr {

// Holds the path search of the current chain.
class OptimalPathManager : public ProcessorManager<BasicOptimalPath> {
 public:
  // Appends one list of ranked texts for each line or word, which may have several matrices. What the search can't read
  // gets an empty list; it doesn't cost the user the others.
  Result Run(const MutableArray<Recognizer::BlockMatrix>& matrices, MutableArray<Recognizer::Candidates>& lines);
};

}  // namespace kavrin::hwr
