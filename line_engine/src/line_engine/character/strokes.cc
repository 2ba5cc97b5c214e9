/*
 * Splits a run of ink points into measured strokes at its marks, and merges stroke boxes into one.
 */
#include "line_engine/character/strokes.h"

#include <algorithm>

namespace line_engine {

int FindStrokes(const InkPoint* ink, std::span<StrokeBox> strokes) {
  size_t found = 0;
  for (int i = 0; !ink[i].IsInkEnd() && found < strokes.size();) {
    // A mark met here has no points before it, so it makes no stroke.
    if (ink[i].IsMark()) {
      i++;
      continue;
    }
    StrokeBox& stroke = strokes[found++];
    stroke.first = i;
    while (!ink[i].IsMark()) i++;
    stroke.count = i - stroke.first;
    MeasureInk(ink + stroke.first, stroke.count, &stroke.box);
  }
  return static_cast<int>(found);
}

InkBox JoinBoxes(std::span<const StrokeBox> strokes) {
  // Starting from the first box keeps a default box from stretching the result.
  InkBox all = strokes.empty() ? InkBox{} : strokes[0].box;
  for (const StrokeBox& s : strokes) {
    all = {std::min(all.left, s.box.left), std::min(all.top, s.box.top), std::max(all.right, s.box.right),
           std::max(all.bottom, s.box.bottom)};
  }
  return all;
}

}  // namespace line_engine
