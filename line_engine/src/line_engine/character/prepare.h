#pragma once

#include <span>

#include "line_engine/features.h"

namespace line_engine {

// The side of the square into which a character's ink is brought, and that of the grid on which it is measured.
inline constexpr int kInkSide = 512;
inline constexpr int kGridSide = 64;

// Copies at most kMaxStrokes strokes without repeated points and fits them into the ink square. A single point becomes
// a stroke of two. The copy always ends with an end mark; what doesn't fit in is left out. Returns the number of
// strokes.
int CleanInk(const InkPoint* ink, std::span<InkPoint> clean);

// Moves the ink into 0 to side - 1, and scales it down when it is larger. Nothing happens to ink that fits.
void FitInk(InkPoint* ink, int side);

// Brings clean ink to the grid: balanced about its centre, its proportions evened out. Returns the number of strokes, 0
// for a dot or an unknown feature type.
int NormalizeInk(const Script& script, int type, InkPoint* ink);

}  // namespace line_engine
