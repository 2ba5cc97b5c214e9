#pragma once

#include "line_engine/features.h"

namespace line_engine {

// The features of ink that is on the grid already (NormalizeInk).
void MeasureGrid(const Script& script, int type, const InkPoint* ink, uint8_t* features);

// Their opening block from type 2 on: what one meets first and second from the four sides.
inline constexpr int kSideFeatures = 256;
void MeasureSides(const Script& script, const InkPoint* ink, uint8_t* features);

}  // namespace line_engine
