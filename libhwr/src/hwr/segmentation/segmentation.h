#pragma once

#include "hwr/context/context.h"
#include "hwr/feature/feature.h"
#include "porting/matrix.h"

namespace kavrin::hwr {

// A step from strokes to the spans that may be characters. The steps hand their work on through the feature map; the
// last one appends a matrix of cells for each group of parts.
class Segmentation : public ProcessorPrototype {
 public:
  // A stroke as a part of a group. It points into the trace.
  struct Part {
    Range range;
    int32_t index;  // of the stroke in the trace
    int32_t order;  // place in the group from 1; the stroke's index in single-character mode
  };

  // The parts i to j of a group taken as one character; without parts when that can't be one.
  struct Cell {
    MutableArray<Range> ranges;
    MutableArray<uint32_t> strokes;
    MutableArray<uint32_t> orders;
    Rect bound = {0, 0, 0, 0};
    int32_t penalty = 0;  // in percent, for how much the strokes belong with others outside the cell
  };
  struct CellMatrix : TriangularMatrix<Cell> {
    bool continues_word = false;  // of the matrix before it: the word was too long for one
  };

  virtual Result Run(Context* context, Trace& trace, FeatureMap& map, MutableArray<CellMatrix>& matrices) = 0;
};

using SegmentationManager = ProcessorManagerMap<Segmentation>;

}  // namespace kavrin::hwr
