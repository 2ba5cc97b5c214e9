#pragma once

#include "line_engine/ink.h"

namespace line_engine {

// Takes repeated points, strokes of a single point and empty ones out of the ink, in place. Returns how many entries
// are left, or 0 when that would be nothing; the ink then stays as it was.
int CleanLine(InkPoint* ink);

}  // namespace line_engine
