#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "hwr/trace.h"

namespace kavrin::hwr {

// For tests and benchmarks: a letter as one stroke, an oval with a tail, 40 units high and 30 wide from (x, y) on. Its
// shape and size vary with the seed.
inline void Letter(int32_t x, int32_t y, uint32_t seed, int32_t points, Trace& ink) {
  const double height = 16 + seed * 7 % 5;
  const double turn = seed * 13 % 6;
  for (int32_t i = 0; i < points; ++i) {
    const double angle = turn + 7.5 * i / points;
    ink.PushBack({x + 15 + static_cast<int32_t>(15 * std::cos(angle)),
                  y + 20 + static_cast<int32_t>(height * std::sin(angle)), 0});
  }
  ink.PushBack(Trace::Mark(Trace::kEndStroke));
}

// A page: words of five letters, lines 100 units apart. The lines wave a little, as those of a hand do.
inline Trace Page(int32_t lines, int32_t letters, int32_t points) {
  Trace ink;
  for (int32_t line = 0; line < lines; ++line) {
    for (int32_t i = 0; i < letters; ++i) {
      Letter(i * 34 + i / 5 * 30, line * 100 + static_cast<int32_t>(8 * std::sin(i * 0.3 + line)), line * 31 + i,
             points, ink);
    }
  }
  return ink;
}

}  // namespace kavrin::hwr
