#pragma once

#include <cstdint>
#include <vector>

#include "cursive/stroke.h"

namespace cursive {

enum SHAPETYPE {
  kTriangle = 1,
  kCircle = 2,
  kQuadrilateral = 8,
  kLine = 0x10,
  kArrow = 0x20,
  kZigzag = 0x40,
  kDrawableShapes = 191  // all that have points to draw
};

// Recognises a rough drawing as one of the shapes in `mask` and answers which one, or 0. `out` receives the points of
// the clean shape, but for zigzags; what a failure leaves there means nothing.
int RecognizeShape(const POINT* points, int count, int mask, std::vector<POINTS>* out);

}  // namespace cursive
