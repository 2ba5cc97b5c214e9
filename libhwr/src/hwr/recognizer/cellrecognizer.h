#pragma once

#include "hwr/context/context.h"
#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

// A recognizer that reads each cell of a line as one character and lets the path search join them. Of a single
// character each cell is a position; without segmentation the whole ink is one.
class CellRecognizer : public Recognizer {
 public:
  explicit CellRecognizer(Context* context) : context_(context) {}

  Result Run(const Ink& ink, Reading& reading) final;

  // The whole trace as one character.
  virtual Result Run(const Trace&, Candidates&) { return kNotSupported; }
  // The cells of a line. One that can't be read gets an empty block.
  virtual Result Run(const Trace& trace, FeatureMap& features, const Segmentation::CellMatrix& cells,
                     BlockMatrix& blocks) = 0;

 protected:
  Context* context_;
};

}  // namespace kavrin::hwr
