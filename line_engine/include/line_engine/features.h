#pragma once

#include <cstdint>

#include "line_engine/ink.h"
#include "line_engine/script.h"

namespace line_engine {

// What a character's model is trained on: the ink is brought to a grid of 64 x 64 cells, and counted is which stroke
// directions one meets there, and in which order, coming from the edges.

// Bytes of a feature type (1 to 5), 0 for others.
int FeatureSize(int type);

// Measures the ink of one character. `features` takes FeatureSize(type) bytes. Returns the number of strokes, 0 when
// there are none, when the ink is a mere dot, or when there is no such type; the features are then undefined.
int MeasureFeatures(const Script& script, int type, const InkPoint* ink, uint8_t* features);

}  // namespace line_engine
