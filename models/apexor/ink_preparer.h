#pragma once

#include <cstdint>
#include <vector>

#include "apexor/ink.h"
#include "common/ink_file.h"
#include "hwr/apexor/context.h"
#include "hwr/apexor/preprocessor.h"

namespace models {

// Coordinates are unsigned in the engine.
SCRB::Ink ToEngineInk(const std::vector<InkStroke>& strokes);

// Prepares ink as the engine prepares what it recognises.
class InkPreparer {
 public:
  // The bits are those of the language: SCRB::LanguageBit.
  explicit InkPreparer(uint32_t bits);

  // False for ink that the engine refuses.
  bool Run(const std::vector<InkStroke>& strokes, SCRB::Ink* out);

  SCRB::Context* context() { return &context_; }

 private:
  SCRB::Context context_;
  SCRB::PreprocessorManager preprocessors_;
};

}  // namespace models
