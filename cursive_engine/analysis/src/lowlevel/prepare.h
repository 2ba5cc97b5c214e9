// Between finding elements and judging loops: height zones, the list's order, breaks between strokes and the first
// shapes.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

void DefLineThresholds(low_type* low);
// Puts the list in the trajectory's order. 1 when a stroke has nothing between its ends.
int Sort_specl(SPEC_TYPE* head, int count);
// Removes empty strokes; 1 when the list isn't a row of strokes.
int Clear_specl(SPEC_TYPE* head, int count);

int lk_begin(low_type* low);
int init_proc_XT_ST_CROSS(low_type* low);
int process_ZZ(low_type* low);
int process_AN(low_type* low);
int process_curves(low_type* low);
// The middle of the first run of least (MIN) or greatest (MAX) y.
int extremum(int kind, int from, int to, const int16_t* y);
int get_last_in_specl(low_type* low);

}  // namespace lowlevel
