// Bowls left open: the round part of an a, d or g whose ends don't quite meet. The crossing search can't see them.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// Closes the first such bowl with a crossing pair of its own, whose elements carry 99 and 100 in `extra`. 1 when the
// list is full, else 0. Needs the turning points of the y family in the list.
int Circle(low_type* low);

}  // namespace lowlevel
