#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>

namespace line_engine {

// The engine's integer arithmetic. Whatever was trained rests on these roundings.

// The floor of the root; 0 for negative numbers.
int32_t SquareRoot(int32_t value);

// The length of a vector, some percent short.
int32_t VectorLength(int32_t dx, int32_t dy);

// The direction of a vector in steps of a full turn, from +x towards +y; 0 for no vector. There are 16, 32 or 256 steps
// to a turn, for any other number 8.
int32_t Direction(int32_t dx, int32_t dy, int32_t steps);

// From a forward to b on a circle.
constexpr int32_t Turn(int32_t a, int32_t b, int32_t steps) {
  const int32_t turn = b - a;
  return turn < 0 ? turn + steps : turn > steps ? turn - steps : turn;
}
// The shorter way between a and b.
constexpr int32_t Angle(int32_t a, int32_t b, int32_t steps) {
  const int32_t way = a < b ? b - a : a - b;
  return way > steps / 2 ? steps - way : way;
}

}  // namespace line_engine
