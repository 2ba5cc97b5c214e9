// The writing line of a word: for every point of the caller's trace a lower border, on which small letters stand, and
// an upper one at their top.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// Finds the line from the turning points of the filtered trajectory, writes it into the control block and brings x and
// y (those of the caller's trace) into line units.
int transfrmN(low_type* low);

}  // namespace lowlevel
