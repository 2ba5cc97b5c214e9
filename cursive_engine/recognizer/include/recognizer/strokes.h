#pragma once

#include <cstdint>
#include <vector>

namespace recognizer {

struct StrokePoint {
  int32_t x;
  int32_t y;  // growing downward
};
using Strokes = std::vector<std::vector<StrokePoint>>;

// Which strokes make up each line, from top to bottom, by the height at which most of each word lies. So lines may
// touch.
std::vector<std::vector<int>> CutLines(const Strokes& strokes);

// The numbers of the strokes with points as they are read: dots and bars that were written before their word come
// behind it.
std::vector<int> ReadingOrder(const Strokes& strokes);

// How high letters like "n" are.
double SmallLetterHeight(const Strokes& strokes);

}  // namespace recognizer
