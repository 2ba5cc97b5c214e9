// A curve as a few coefficients: resampled at 32 points of equal distance and transformed in fixed point.
#pragma once

#include <cstdint>

namespace lowlevel {

// A pen lift has y = -1; z tells where the pen is.
struct _3DPOINT {
  int16_t x;
  int16_t y;
  int16_t z;
};

inline constexpr int kMaxCoefficients = 16;

// Coefficients 0 to count - 1 (4 to kMaxCoefficients) of a curve of n points. False for curves without extent.
bool Trace3DToDct(int n, const _3DPOINT* points, int count, _3DPOINT* coefficients);

// In place, unnormalised: v[k] = sum of v[i] cos((2 i + 1) k pi / 64).
void FDCT32(int32_t* v);

}  // namespace lowlevel
