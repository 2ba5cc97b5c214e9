#pragma once

#include <cstdint>
#include <vector>

namespace recognizer {

struct StrokePoint {
  int32_t x;
  int32_t y;  // growing downward
};
using Strokes = std::vector<std::vector<StrokePoint>>;

// The numbers of the strokes with points as they are read: dots and bars that were written before their word come
// behind it.
std::vector<int> ReadingOrder(const Strokes& strokes);

// How high letters like "n" are.
double SmallLetterHeight(const Strokes& strokes);

}  // namespace recognizer
