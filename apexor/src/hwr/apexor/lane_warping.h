#pragma once

#include "hwr/apexor/match_table.h"

namespace SCRB {

// Aligns a stroke of the ink with many strokes of templates, a group of them at a time.
class LaneWarping {
 public:
  struct Task {
    uint32_t stroke;    // id in the table
    uint32_t limit;     // below kFar
    uint32_t distance;  // the answer; exact up to the limit, anything beyond it only says "beyond"
  };
  // Rows of a matrix that are filled together.
  static constexpr int16_t kRowsAtOnce = 3;
  // The matrix's numbers are signed and have 16 bits. From here on a value only means "far": it still has room for a
  // step in each of these rows.
  static constexpr int16_t kFar = 0x7FFF - kRowsAtOnce * 2 * kMaxPackedCoordinate * 5;

  // False without memory. The ink fits the packed form.
  [[nodiscard]] bool Run(const MatchTable& table, const PackedInk& ink, uint32_t stroke, std::span<Task> tasks);

 private:
  bool SortBySize(const MatchTable& table, std::span<Task> tasks);

  vector<Task*> m_order;
};

}  // namespace SCRB
