#pragma once

#include "cursive/stroke.h"

namespace cursive {

RECT Union(const RECT& a, const RECT& b);

// Whether the line from a to b has a point in the rectangle, edges included.
bool Crosses(const CVPoint& a, const CVPoint& b, const RECT& rect);

}  // namespace cursive
