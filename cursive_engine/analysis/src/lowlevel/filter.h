// Cleaning and resampling of the working trajectory. Every filter writes for each of its points which point of its
// input it comes from, so that elements can be reported in the caller's indices. The output begins and ends with a pen
// lift; what would go beyond kMaxFilteredPoints is cut off.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// Makes one pen lift of several. In place; the map goes to buffer 3.
void Errorprov(low_type* low);
// Drops points within squared distance eps2 of the one before. In place; the map goes from buffer 3 to 2.
int PreFilt(int eps2, low_type* low);
// Drops close points and fills gaps with a point each step. Output and x, y go to buffers 0 and 1. Mode 0: the map goes
// from buffer 3 to 2. Mode 1: buffer 2 keeps it, and the element list follows to the new points.
int Filt(low_type* low, int eps2, int mode);
int PSProc(low_type* low, int last);
// The new index of one of the caller's points: mode 0 the first at or behind it, 2 the last at or before it, 1 between
// them. kNone beyond the end.
int NewIndex(const int16_t* map, const int16_t* y, int old, int count, int mode);

}  // namespace lowlevel
