// Sharp corners of slowly written parts, as ANGLE elements.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

int angl(low_type* low);
int make_angl(low_type* low, int sharpest, int first, int last, int cosine);

}  // namespace lowlevel
