// The last step: the element list as the string that the search reads.
#pragma once

#include "lowlevel/lowlevel.h"
#include "lowlevel/types.h"

namespace lowlevel {

int exchange(low_type* low, xrdata_type* xrdata);

// How the pen goes on from an element to the next one.
int GetLinkBetweenThisAndNextXr(const low_type* low, const SPEC_TYPE* e, xrd_el_type* xr);
// Direction, relative height and shift of every element.
int FillXrFeatures(xrdata_type* xrdata, const low_type* low);
int GetAngle(int dx, int dy);  // 0 right, 8 up, 16 left, 24 down

}  // namespace lowlevel
