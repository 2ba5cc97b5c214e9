// Side turns: where a stroke between a top and a bottom swings out to one side, close to either of them.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// 1 or 3: i1..i2 swings out near its beginning, 2 or 4: near its end (3 and 4 less clearly), 5: hardly, 0: nowhere.
// `point` is where. `strict` also takes pieces that bend both ways.
int SideExtr(const low_type* low, int i1, int i2, int slope, bool strict, int* point);

// Pass over corners, bars and dots, the third over moves along slash arcs, too. Null at the list's end.
SPEC_TYPE* SkipRealAnglesAndPointsAfter(SPEC_TYPE* e);
SPEC_TYPE* SkipRealAnglesAndPointsBefore(SPEC_TYPE* e);
SPEC_TYPE* SkipRealAnglesAndPointsAndHMovesAfter(SPEC_TYPE* e);

}  // namespace lowlevel
