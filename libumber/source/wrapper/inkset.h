#pragma once

#include "common/records.h"
#include "hwr/trace.h"

namespace umber {

// Fills the engine's ink from a trace, and the writing area with it: both move until the ink begins at 0 and are halved
// until they fit, or doubled until small letters are large enough. An ink of many points loses those that tell little,
// until at most max_points are left. False for a trace without points.
bool MInkSet(const kavrin::hwr::Trace& trace, const kavrin::hwr::Rect& area, int max_points, tagKAVINK& ink,
             tagKAVRECT& moved_area);

// The same from a list of points in which (-1, 0) ends a stroke and (-1, -1) the ink; nothing is moved or left out.
void ConvertInkToKavInk(const tagKAVPOINT* points, tagKAVINK& ink);

}  // namespace umber
