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

// Which strokes make up each word of a line, the words from left to right. Marks that were written later come to the
// word that they stand over.
std::vector<std::vector<int>> CutWords(const Strokes& strokes);

}  // namespace recognizer
