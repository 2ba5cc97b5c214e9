/*
 * Integer arithmetic for ink: a square root found bit by bit, and lengths and directions taken
 * from small tables by the ratio of a vector's shorter side to its longer one. Sides are widened
 * to 64 bits before their sign is dropped, so even INT32_MIN has an absolute value.
 */
#include "line_engine/base.h"

namespace line_engine {

int32_t SquareRoot(int32_t value) {
  int32_t root = 0;
  // Tries powers of four from the top. For 9, bit 4 leaves 5 and root 4, then bit 1 leaves 0 and
  // root 3. A negative value fails each comparison and gives 0.
  for (int32_t bit = 1 << 30; bit; bit >>= 2) {
    if (value >= root + bit) {
      value -= root + bit;
      root = (root >> 1) + bit;
    } else {
      root >>= 1;
    }
  }
  return root;
}

int32_t VectorLength(int32_t dx, int32_t dy) {
  // 128 times the root of 1 + (k / 16)².
  static constexpr uint8_t kFactors[] = {128, 128, 128, 130, 131, 134, 136, 139,
                                         143, 146, 150, 155, 160, 164, 170, 175};
  const int64_t a = std::abs(int64_t{dx}), b = std::abs(int64_t{dy});
  const int64_t major = std::max(a, b), minor = std::min(a, b);
  if (major <= 2) return static_cast<int32_t>(major);
  // Equal sides would give index 16, one past the table. For 3 and 4 the index is 12, and 4 * 160
  // / 128 = 5.
  return static_cast<int32_t>(major * kFactors[major == minor ? 15 : 16 * minor / major] >> 7);
}

int32_t Direction(int32_t dx, int32_t dy, int32_t steps) {
  // Tangents between neighbouring directions of the first eighth of a turn, times 256.
  static constexpr uint8_t k8[] = {106, 255};
  static constexpr uint8_t k16[] = {51, 171, 255};
  static constexpr uint8_t k32[] = {25, 78, 137, 213, 255};
  static constexpr uint8_t k256[] = {3,   9,   16,  22,  28,  35,  42,  48,  53,  62,  68,
                                     74,  81,  88,  95,  102, 110, 117, 125, 133, 141, 150,
                                     158, 167, 176, 185, 195, 205, 215, 226, 238, 250, 255};
  const uint8_t* const tangents = steps == 16 ? k16 : steps == 32 ? k32 : steps == 256 ? k256 : k8;
  if (steps != 16 && steps != 32 && steps != 256) steps = 8;

  const int64_t a = std::abs(int64_t{dx}), b = std::abs(int64_t{dy});
  if (!a && !b) return 0;
  int32_t step = 0;  // within a quarter, from the x axis
  if (a == b) {
    step = steps / 8;
  } else {
    // Unequal sides give at most 255, the last entry of each table, so the search below ends
    // there.
    const int64_t tangent = 256 * std::min(a, b) / std::max(a, b);
    while (tangent > tangents[step]) step++;
    if (a < b) step = steps / 4 - step;
  }
  // Mirrors the quarter into the other three. Step 0 must not become `steps`, which is no
  // direction.
  if (dx >= 0) return dy >= 0 ? step : step ? steps - step : 0;
  return dy >= 0 ? steps / 2 - step : steps / 2 + step;
}

}  // namespace line_engine
