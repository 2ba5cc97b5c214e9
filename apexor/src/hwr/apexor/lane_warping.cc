// The loops over lanes have a fixed length and no branches, which lets the compiler make vector code of them on every
// processor. Only one row of the matrix is kept: a row needs no more than its predecessor.

#include "hwr/apexor/lane_warping.h"

#include <algorithm>

#include "hwr/apexor/slope_cost.h"

namespace SCRB {
namespace {

using Lanes = LaneWarping::Lanes;
constexpr uint32_t kLanes = LaneWarping::kLanes;
constexpr int16_t kFar = LaneWarping::kFar;
// Rows between two looks at whether it's worth going on.
constexpr uint32_t kRowsPerCheck = 3;

static_assert(kFar + 2 * kMaxPackedCoordinate * kMaxSlopeCost <= 0x7FFF);

// std::abs would widen the lanes to 32 bits.
inline int16_t Magnitude(int16_t value) { return std::max(value, static_cast<int16_t>(-value)); }

// The weights of QSLOPE_COST_TABLE for every code that an ink point can have, computed instead of looked up: they
// depend on the difference of the directions only. Codes half a turn apart share the work.
void ComputeWeights(const Lanes& slopes, Lanes (&weights)[8]) {
  for (int16_t code = 0; code < 4; ++code) {
    for (uint32_t l = 0; l < kLanes; ++l) {
      const int16_t across = Magnitude(static_cast<int16_t>(slopes.v[l] - code));
      const int16_t turn = std::min<int16_t>(across, static_cast<int16_t>(8 - across));  // 0 to 4
      weights[code].v[l] = static_cast<int16_t>(turn + 1 + (turn == 3 ? 1 : 0));
      weights[code + 4].v[l] = static_cast<int16_t>(5 - turn + (turn == 1 ? 1 : 0));
    }
  }
}

Lanes GetMinimum(const Lanes* row, uint32_t count) {
  Lanes least = row[0];
  for (uint32_t j = 1; j < count; ++j) {
    for (uint32_t l = 0; l < kLanes; ++l) least.v[l] = std::min(least.v[l], row[j].v[l]);
  }
  return least;
}

}  // namespace

LaneWarping::LaneWarping(const MatchTable& table, const PackedInk& ink) : m_table(table), m_ink(ink) {
  for (uint32_t i = 0; i < ink.points; ++i) {
    std::fill_n(m_columns[i].x.v, kLanes, ink.x[i]);
    std::fill_n(m_columns[i].y.v, kLanes, ink.y[i]);
  }
}

bool LaneWarping::Add(const MatchTable::Entry& entry, uint32_t limit) {
  // Every alignment pairs the first points and the last points of the strokes.
  const auto cost = [this](uint32_t a, uint32_t b) {
    return PointDistance(m_table.x()[a], m_table.y()[a], m_ink.x[b], m_ink.y[b]) *
           QSLOPE_COST_TABLE[m_table.slopes()[a]][m_ink.slopes[b]];
  };
  const uint8_t* sizes = m_table.stroke_sizes() + entry.first_stroke;
  uint32_t a = entry.first_point;
  uint32_t b = 0;
  uint32_t least = 0;
  for (uint32_t k = 0; k < m_ink.strokes; ++k) {
    least += cost(a, b);
    a += sizes[k];
    b += m_ink.stroke_sizes[k];
    if (sizes[k] > 1 || m_ink.stroke_sizes[k] > 1) least += cost(a - 1, b - 1);
  }
  if (least > limit) return false;
  m_entries[m_size++] = &entry;
  return true;
}

void LaneWarping::Run(uint32_t limit) {
  // Spare lanes repeat the first one.
  for (uint32_t l = 0; l < kLanes; ++l) {
    if (l >= m_size) m_entries[l] = m_entries[0];
    m_nextPoint[l] = m_entries[l]->first_point;
    m_distance[l] = 0;
  }
  uint32_t column = 0;
  for (uint32_t k = 0; k < m_ink.strokes; ++k) {
    AlignStroke(k, column, limit);
    column += m_ink.stroke_sizes[k];
    if (*std::min_element(m_distance, m_distance + kLanes) > limit) return;
  }
}

void LaneWarping::AlignStroke(uint32_t stroke, uint32_t firstColumn, uint32_t limit) {
  const uint32_t columns = m_ink.stroke_sizes[stroke];
  uint32_t sizes[kLanes];
  uint32_t results[kLanes];
  for (uint32_t l = 0; l < kLanes; ++l) {
    sizes[l] = m_table.stroke_sizes()[m_entries[l]->first_stroke + stroke];
    results[l] = kFar;
  }
  const auto [shortest, longest] = std::minmax_element(sizes, sizes + kLanes);
  const uint32_t rows = *longest;
  for (uint32_t row = 0; row < rows; ++row) {
    Lanes x, y, slopes, weights[8];
    for (uint32_t l = 0; l < kLanes; ++l) {
      // A lane with fewer points goes on with its last one; its result is taken before.
      const uint32_t point = m_nextPoint[l] + std::min(row, sizes[l] - 1);
      x.v[l] = m_table.x()[point];
      y.v[l] = m_table.y()[point];
      slopes.v[l] = m_table.slopes()[point];
    }
    ComputeWeights(slopes, weights);
    FillRow(m_columns + firstColumn, m_ink.slopes + firstColumn, columns, x, y, weights, row == 0, m_row);
    for (uint32_t l = 0; l < kLanes && row + 1 >= *shortest; ++l) {
      if (sizes[l] == row + 1) results[l] = static_cast<uint32_t>(m_row[columns - 1].v[l]);
    }

    if (row % kRowsPerCheck != kRowsPerCheck - 1) continue;
    // The way to a lane's result leads through every row.
    const Lanes least = GetMinimum(m_row, columns);
    bool within = false;
    for (uint32_t l = 0; l < kLanes; ++l) {
      const uint32_t atLeast = sizes[l] <= row + 1 ? results[l] : static_cast<uint32_t>(least.v[l]);
      within |= m_distance[l] + atLeast <= limit;
    }
    if (!within) break;
  }
  for (uint32_t l = 0; l < kLanes; ++l) {
    m_distance[l] += results[l];
    m_nextPoint[l] += sizes[l];
  }
}

void LaneWarping::FillRow(const Column* columns, const uint8_t* slopes, uint32_t count, const Lanes& x, const Lanes& y,
                          const Lanes (&weights)[8], bool first, Lanes* row) {
  Lanes left, diagonal;
  for (uint32_t l = 0; l < kLanes; ++l) {
    left.v[l] = kFar;
    diagonal.v[l] = first ? 0 : kFar;  // the first row starts from nothing
  }
  for (uint32_t j = 0; j < count; ++j) {
    const Column& column = columns[j];
    const Lanes& weight = weights[slopes[j]];
    for (uint32_t l = 0; l < kLanes; ++l) {
      const int16_t above = first ? kFar : row[j].v[l];
      const int16_t dx = Magnitude(static_cast<int16_t>(x.v[l] - column.x.v[l]));
      const int16_t dy = Magnitude(static_cast<int16_t>(y.v[l] - column.y.v[l]));
      const int16_t cost = static_cast<int16_t>((dx + dy) * weight.v[l]);
      const int16_t before = std::min(std::min(above, diagonal.v[l]), std::min(left.v[l], kFar));
      diagonal.v[l] = above;
      left.v[l] = static_cast<int16_t>(before + cost);
      row[j].v[l] = left.v[l];
    }
  }
}

}  // namespace SCRB
