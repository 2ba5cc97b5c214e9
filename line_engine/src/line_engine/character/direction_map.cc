/*
 * Draws ink into the grid of directions, as lines from point to point. DrawStrokes and DrawLinks
 * choose the pairs of points, DrawSegment walks the cells between them, and Mark enters a cell in
 * the cell array and in the planes. Bits are only ever added, so strokes and links can share one
 * map.
 */
#include "line_engine/character/direction_map.h"

#include <algorithm>
#include <cstdlib>

namespace line_engine {

void DirectionMap::DrawStrokes(const InkPoint* ink) {
  for (; !ink->IsInkEnd(); ink++) {
    if (!ink->IsMark() && !ink[1].IsMark()) DrawSegment<true>(ink[0], ink[1]);
  }
}

template <bool kDiagonals>
void DirectionMap::DrawLinks(const InkPoint* ink) {
  for (; !ink->IsInkEnd(); ink++) {
    // ink[1] is the mark between two strokes; if another mark follows it, there is no next stroke
    // to link to.
    if (!ink->IsMark() && ink[1].IsStrokeEnd() && !ink[2].IsMark()) DrawSegment<kDiagonals>(ink[0], ink[2]);
  }
}

template <bool kDiagonals>
[[gnu::always_inline]] inline void DirectionMap::Mark(int x, int y, int direction) {
  const uint8_t bit = static_cast<uint8_t>(1 << direction);
  m_cells[y * kGridSide + x] |= bit;
  const uint64_t at_x = uint64_t{1} << x;
  Lines& lines = m_planes[direction];
  lines[kFirstLine[kRows] + y] |= at_x;
  if (kDiagonals) lines[kFirstLine[kFalling] + x - y + kGridSide - 1] |= at_x;
  lines[kFirstLine[kColumns] + x] |= uint64_t{1} << y;
  if (kDiagonals) lines[kFirstLine[kRising] + x + y] |= at_x;
}

template <bool kDiagonals>
void DirectionMap::DrawSegment(InkPoint from, InkPoint to) {
  // A segment without length would start with an error of 0 and get a diagonal mark.
  if (from == to) return;
  const int dx = to.x - from.x, dy = to.y - from.y;
  const int step_x = (dx > 0) - (dx < 0), step_y = (dy > 0) - (dy < 0);
  const bool steep = std::abs(dx) < std::abs(dy);
  const int major = std::max(std::abs(dx), std::abs(dy)), minor = std::min(std::abs(dx), std::abs(dy));
  // By the signs of both steps. Tables, as the way of the pen is hard to guess for branches.
  static constexpr uint8_t kStraight[2][3] = {{4, 0, 0}, {6, 0, 2}};
  static constexpr uint8_t kDiagonal[3][3] = {{5, 5, 7}, {5, 5, 7}, {3, 3, 1}};
  const int straight = kStraight[steep][(steep ? step_y : step_x) + 1];
  const int diagonal = kDiagonal[step_y + 1][step_x + 1];
  const int straight_x = steep ? 0 : step_x, straight_y = steep ? step_y : 0;
  // From 0,0 to 4,1 the error starts at 2 - 4 = -2. Cell 0,0 is straight, then 0 makes 1,0
  // diagonal with 2,0 at its side, and 2,1 to 4,1 are straight again.
  int x = from.x, y = from.y, error = 2 * minor - major;
  for (int i = 0; i <= major; i++) {
    if (error < 0) {
      Mark<kDiagonals>(x, y, straight);
      x += straight_x;
      y += straight_y;
      error += 2 * minor;
      continue;
    }
    Mark<kDiagonals>(x, y, diagonal);
    // The cell at the side closes the gap between two cells that touch at a corner.
    if (i < major) Mark<kDiagonals>(x + step_x, y, diagonal);
    x += step_x;
    y += step_y;
    error += 2 * (minor - major);
  }
}

template void DirectionMap::DrawLinks<true>(const InkPoint*);
template void DirectionMap::DrawLinks<false>(const InkPoint*);

}  // namespace line_engine
