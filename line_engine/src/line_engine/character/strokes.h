#pragma once

#include <span>

#include "line_engine/ink.h"

namespace line_engine {

struct StrokeBox {
  InkBox box;
  int first;  // place of the stroke's first point in the ink
  int count;  // of its points
};

// The strokes of an ink that have points, as many as fit in. Returns how many that were.
int FindStrokes(const InkPoint* ink, std::span<StrokeBox> strokes);

// The box around some strokes, at least one.
InkBox JoinBoxes(std::span<const StrokeBox> strokes);

}  // namespace line_engine
