#include "line_engine/character/direction_map.h"

#include <algorithm>
#include <cstdlib>

namespace line_engine {

void DirectionMap::DrawStrokes(const InkPoint* ink) {
  for (; !ink->IsInkEnd(); ink++) {
    if (!ink->IsMark() && !ink[1].IsMark()) DrawSegment(ink[0], ink[1]);
  }
}

void DirectionMap::DrawLinks(const InkPoint* ink) {
  for (; !ink->IsInkEnd(); ink++) {
    if (!ink->IsMark() && ink[1].IsStrokeEnd() && !ink[2].IsMark()) DrawSegment(ink[0], ink[2]);
  }
}

void DirectionMap::Mark(int x, int y, int direction) {
  const uint8_t bit = static_cast<uint8_t>(1 << direction);
  m_cells[y * kGridSide + x] |= bit;
  const uint64_t at_x = uint64_t{1} << x;
  Lines& lines = m_planes[direction];
  lines[kFirstLine[kRows] + y] |= at_x;
  lines[kFirstLine[kFalling] + x - y + kGridSide - 1] |= at_x;
  lines[kFirstLine[kColumns] + x] |= uint64_t{1} << y;
  lines[kFirstLine[kRising] + x + y] |= at_x;
}

void DirectionMap::DrawSegment(InkPoint from, InkPoint to) {
  if (from == to) return;
  const int dx = to.x - from.x, dy = to.y - from.y;
  const int step_x = (dx > 0) - (dx < 0), step_y = (dy > 0) - (dy < 0);
  const bool steep = std::abs(dx) < std::abs(dy);
  const int major = std::max(std::abs(dx), std::abs(dy)), minor = std::min(std::abs(dx), std::abs(dy));
  const int straight = steep ? (dy > 0 ? 2 : 6) : (dx > 0 ? 0 : 4);
  const int diagonal = dx > 0 ? (dy > 0 ? 1 : 7) : (dy > 0 ? 3 : 5);
  int x = from.x, y = from.y, error = 2 * minor - major;
  for (int i = 0; i <= major; i++) {
    if (error < 0) {
      Mark(x, y, straight);
      (steep ? y : x) += steep ? step_y : step_x;
      error += 2 * minor;
      continue;
    }
    Mark(x, y, diagonal);
    // The cell at the side closes the gap between two cells that touch at a corner.
    if (i < major) Mark(x + step_x, y, diagonal);
    x += step_x;
    y += step_y;
    error += 2 * (minor - major);
  }
}

}  // namespace line_engine
