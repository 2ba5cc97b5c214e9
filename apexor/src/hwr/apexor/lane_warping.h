#pragma once

#include "hwr/apexor/match_table.h"

namespace SCRB {

// Aligns one ink with many templates at a time: every value of the warping matrix is a vector with a lane per template.
//
//   LaneWarping warping(table, ink);
//   warping.Add(entry, limit)   until full() or out of templates
//   warping.Run(limit);         then read distance(lane)
//   warping.Clear();
//
// A distance is exact up to the limit; anything beyond it only says "beyond".
class LaneWarping {
 public:
  static constexpr uint32_t kLanes = 16;
  // Lanes hold signed 16-bit numbers. From here on a value only means "far": it still has room for one more step.
  static constexpr int16_t kFar = 0x7FFF - 2 * kMaxPackedCoordinate * 5;
  struct Lanes {
    alignas(32) int16_t v[kLanes];
  };

  // Both must outlive this object. The ink fits the packed form.
  LaneWarping(const MatchTable& table, const PackedInk& ink);

  // Gives the template a lane; false when it's beyond the limit at first sight. The limit is below kFar.
  bool Add(const MatchTable::Entry& entry, uint32_t limit);
  uint32_t size() const { return m_size; }
  bool full() const { return m_size == kLanes; }
  void Run(uint32_t limit);
  uint32_t distance(uint32_t lane) const { return m_distance[lane]; }
  void Clear() { m_size = 0; }

 private:
  // A point of the ink, repeated in all lanes.
  struct Column {
    Lanes x, y;
  };

  void AlignStroke(uint32_t stroke, uint32_t firstColumn, uint32_t limit);
  static void FillRow(const Column* columns, const uint8_t* slopes, uint32_t count, const Lanes& x, const Lanes& y,
                      const Lanes (&weights)[8], bool first, Lanes* row);

  const MatchTable& m_table;
  const PackedInk& m_ink;
  uint32_t m_size = 0;
  const MatchTable::Entry* m_entries[kLanes];
  uint32_t m_nextPoint[kLanes];  // of each template's current stroke
  uint32_t m_distance[kLanes];
  Column m_columns[kMaxPackedPoints];
  Lanes m_row[kMaxPackedPoints];  // the latest row of the matrix
};

}  // namespace SCRB
