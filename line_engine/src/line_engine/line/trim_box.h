#pragma once

#include "line_engine/line/blocks.h"

namespace line_engine {

// One long tail stretches a box, and then blocks seem to overlap. Both functions tell where the body of the ink is.

// A stroke's box, moved inward to where a line across the ink meets more than the tail.
InkBox FindBodyEdges(const InkPoint* ink, const StrokeSpan& stroke, const Block& block);

// A lopsided box, made even around the mean of its points.
InkBox CenterBox(const InkBox& box, int mean_x, int mean_y);

}  // namespace line_engine
