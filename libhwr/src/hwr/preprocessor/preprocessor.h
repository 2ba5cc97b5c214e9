#pragma once

#include "hwr/trace.h"
#include "porting/utility/processormanager.h"

namespace kavrin::hwr {

// Edits a trace in place before its strokes are measured.
class Preprocessor : public ProcessorPrototype {
 public:
  virtual Result Run(Trace& trace) = 0;
};

using PreprocessorManager = ProcessorManagerMap<Preprocessor>;

}  // namespace kavrin::hwr
