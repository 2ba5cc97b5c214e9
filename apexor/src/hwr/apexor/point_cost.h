#pragma once

#include <cstdint>
#include <cstdlib>

#include "apexor/ink.h"

namespace SCRB {

// How much the distance of two points weighs, by the direction codes of the steps that lead to them.
inline constexpr uint8_t QSLOPE_COST_TABLE[8][8] = {
    {1, 2, 3, 5, 5, 5, 3, 2}, {2, 1, 2, 3, 5, 5, 5, 3}, {3, 2, 1, 2, 3, 5, 5, 5}, {5, 3, 2, 1, 2, 3, 5, 5},
    {5, 5, 3, 2, 1, 2, 3, 5}, {5, 5, 5, 3, 2, 1, 2, 3}, {3, 5, 5, 5, 3, 2, 1, 2}, {2, 3, 5, 5, 5, 3, 2, 1},
};
inline constexpr int32_t kMaxSlopeCost = 5;

// City-block.
inline uint32_t PointDistance(int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
  return static_cast<uint32_t>(std::abs(x1 - x2) + std::abs(y1 - y2));
}

}  // namespace SCRB
