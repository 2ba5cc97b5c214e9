// Turning points of the working trajectory. Each stroke gets a BEG element, the extrema of up to four projections (y,
// x, x + y, x - y) and an END element.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// Bits of `families`. x - y comes with x + y, too.
inline constexpr int kFamilyX = 1;
inline constexpr int kFamilyY = 2;
inline constexpr int kFamilySum = 4;
inline constexpr int kFamilyDifference = 8;

// A projection (cx x + cy y) / norm of one stroke, and the marks of its extrema.
struct _ENVIRONS {
  int16_t first;
  int16_t last;
  int16_t eps;
  int16_t cx;
  int16_t cy;
  int16_t norm;
  uint8_t max_mark;
  uint8_t min_mark;
};

// Extrema of every stroke that isn't yet a dot or a bar as a whole. An extremum differs by eps from what surrounds it.
// Where y gives nothing it is tried again up to `retries` times with a smaller tolerance. When the list is full, what
// this call added is dropped and the answer is 1.
int Extr(low_type* low, int eps_y, int eps_x, int eps_d1, int eps_d2, int retries, int families);
int BigExtr(low_type* low, int first, int last, int kind, int eps);
// Whether point i begins an extremum; e.mark is 0 if not. `goes_on` when the point before was asked and didn't.
void DirectExtr(const low_type* low, const _ENVIRONS* env, SPEC_TYPE* e, int i, bool goes_on = false);

// Removes strokes without an extremum from the array and links it in its order.
int OperateSpeclArray(low_type* low);

}  // namespace lowlevel
