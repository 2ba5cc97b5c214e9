#pragma once

#include <array>
#include <cstdint>

#include "line_engine/character/prepare.h"

namespace line_engine {

// The grid with the strokes in it. A cell holds a bit for each direction in which a stroke passes: 0 to the right, 1
// right and down, 2 down, and so on round to 7. Bits b and b + 4 are the two ways along one orientation.
//
// Beside the cells, each direction has its own plane, kept as 64-bit lines by row, column and both diagonals, so that
// whoever looks along a line finds the first cell with a count of trailing zeros.
class DirectionMap {
 public:
  static constexpr int kDirections = 8;
  enum Family { kRows, kFalling, kColumns, kRising, kFamilies };  // in the order of the orientations

  // A plane has all lines one behind the other: each family from its entry here on. Falling diagonals are numbered
  // x - y + 63, rising ones x + y. Bit i is the cell at x = i, for columns that at y = i.
  static constexpr int kFirstLine[kFamilies] = {0, 2 * kGridSide, kGridSide, 4 * kGridSide};
  using Lines = std::array<uint64_t, 6 * kGridSide>;

  // The strokes of ink that has been brought to the grid.
  void DrawStrokes(const InkPoint* ink);
  // The pen's way from each stroke to the next. Whoever reads no diagonals of the planes afterwards can leave them out.
  template <bool kDiagonals = true>
  void DrawLinks(const InkPoint* ink);

  uint8_t Cell(int x, int y) const { return m_cells[y * kGridSide + x]; }
  const Lines& GetPlane(int direction) const { return m_planes[direction]; }

 private:
  template <bool kDiagonals>
  void DrawSegment(InkPoint from, InkPoint to);
  template <bool kDiagonals>
  void Mark(int x, int y, int direction);

  std::array<uint8_t, kGridSide * kGridSide> m_cells{};
  std::array<Lines, kDirections> m_planes{};
};

}  // namespace line_engine
