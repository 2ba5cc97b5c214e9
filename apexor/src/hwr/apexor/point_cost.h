#pragma once

#include <cstdint>

namespace SCRB {

// How much the distance of two points weighs, by the direction codes of the steps that lead to them.
inline constexpr uint8_t QSLOPE_COST_TABLE[8][8] = {
    {1, 2, 3, 5, 5, 5, 3, 2}, {2, 1, 2, 3, 5, 5, 5, 3}, {3, 2, 1, 2, 3, 5, 5, 5}, {5, 3, 2, 1, 2, 3, 5, 5},
    {5, 5, 3, 2, 1, 2, 3, 5}, {5, 5, 5, 3, 2, 1, 2, 3}, {3, 5, 5, 5, 3, 2, 1, 2}, {2, 3, 5, 5, 5, 3, 2, 1},
};
inline constexpr int32_t kMaxSlopeCost = 5;

}  // namespace SCRB
