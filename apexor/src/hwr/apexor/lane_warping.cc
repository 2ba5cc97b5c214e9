// Every value of the warping matrix is a vector with a lane per template. Only one row of the matrix is kept: a row
// needs no more than its predecessor. A value waits for the one on its left; so that the processor has something to do
// meanwhile, a few rows are filled at once.

#include "hwr/apexor/lane_warping.h"

#include <algorithm>
#include <cstring>

#include "hwr/apexor/point_cost.h"

// Warns of vectors as parameters. Whatever takes one here is inlined.
#pragma GCC diagnostic ignored "-Wpsabi"
#define INLINE __attribute__((always_inline)) inline

namespace SCRB {
namespace {

constexpr uint32_t kLanes = 16;
constexpr int16_t kFar = LaneWarping::kFar;
constexpr uint32_t kRowsAtOnce = LaneWarping::kRowsAtOnce;

static_assert(kFar + kRowsAtOnce * 2 * kMaxPackedCoordinate * kMaxSlopeCost <= 0x7FFF);

// The compiler splits these where registers are smaller.
typedef int16_t Lanes __attribute__((vector_size(2 * kLanes)));
typedef uint32_t WideLanes __attribute__((vector_size(4 * kLanes)));

INLINE Lanes Repeat(int16_t value) { return Lanes{} + value; }
INLINE Lanes Min(const Lanes& a, const Lanes& b) { return a < b ? a : b; }
INLINE Lanes Magnitude(const Lanes& a) { return a < 0 ? -a : a; }

class Group {
 public:
  Group(const PackedInk& ink, uint32_t stroke);

  void SetLane(uint32_t lane, const PackedPoint* points, uint32_t size, uint32_t limit) {
    m_points[lane] = points;
    m_sizes[lane] = static_cast<int16_t>(size);
    m_limits[lane] = static_cast<int16_t>(limit);
  }
  // `rows` is the size of the longest stroke.
  void Align(uint32_t rows);
  uint32_t distance(uint32_t lane) const { return static_cast<uint32_t>(m_distances[lane]); }

 private:
  // A point of the ink, repeated in all lanes.
  struct Column {
    Lanes x, y;
    uint32_t slope;
  };

  // The templates' points of one row, and what they weigh by the direction code of the ink's point.
  struct Row {
    Lanes x, y;
    Lanes weights[8];
    Lanes Cost(const Column& column) const;
  };

  void AlignRows(uint32_t rows);
  void AlignRowsWide(uint32_t rows);
  void FetchRow(uint32_t index, Row* row) const;
  void ComputeWeights(const Lanes& slopes, Lanes (&weights)[8]) const;
  // Keeps the last row. `left` gets the last value of each.
  void FillRows(const Row (&rows)[kRowsAtOnce], const Lanes& corner, Lanes (&left)[kRowsAtOnce]);
  bool IsWithin(int16_t rows) const;

  Lanes m_sizes, m_limits, m_distances;
  const PackedPoint* m_points[kLanes];
  uint32_t m_columnCount;
  uint32_t m_usedSlopes = 0;  // a bit per code
  Column m_columns[kMaxPackedPoints];
  Lanes m_row[kMaxPackedPoints + 1];  // the latest one; its last value is only read
};

Group::Group(const PackedInk& ink, uint32_t stroke) : m_columnCount(ink.stroke_sizes[stroke]) {
  uint32_t point = 0;
  for (uint32_t k = 0; k < stroke; ++k) point += ink.stroke_sizes[k];
  for (uint32_t j = 0; j < m_columnCount; ++j, ++point) {
    m_columns[j] = {Repeat(ink.outline.v[point]), Repeat(ink.outline.v[kMaxPackedPoints + point]), ink.slopes[point]};
    m_usedSlopes |= 1u << ink.slopes[point];
  }
  m_row[m_columnCount] = Repeat(kFar);
}

void Group::Align(uint32_t rows) {
#ifdef __x86_64__
  static const bool has_wide_registers = __builtin_cpu_supports("avx2");
  if (has_wide_registers) return AlignRowsWide(rows);
#endif
  AlignRows(rows);
}

#ifdef __x86_64__
// All lanes in one register.
__attribute__((target("avx2"))) void Group::AlignRowsWide(uint32_t rows) { AlignRows(rows); }
#endif

INLINE void Group::AlignRows(uint32_t rows) {
  m_distances = Repeat(kFar);
  for (uint32_t j = 0; j < m_columnCount; ++j) m_row[j] = Repeat(kFar);
  Lanes corner = {};  // the first row starts from nothing
  for (uint32_t first = 0; first < rows; first += kRowsAtOnce) {
    Row next[kRowsAtOnce];
    for (uint32_t i = 0; i < kRowsAtOnce; ++i) FetchRow(first + i, &next[i]);
    Lanes results[kRowsAtOnce];
    FillRows(next, corner, results);
    corner = Repeat(kFar);
    for (uint32_t i = 0; i < kRowsAtOnce; ++i) {
      m_distances = m_sizes == static_cast<int16_t>(first + i + 1) ? results[i] : m_distances;
    }
    if (!IsWithin(static_cast<int16_t>(first + kRowsAtOnce))) break;
  }
}

// A lane with fewer points reads on into whatever follows; its result is taken before.
INLINE void Group::FetchRow(uint32_t index, Row* row) const {
  WideLanes points;
  for (uint32_t l = 0; l < kLanes; ++l) points[l] = m_points[l][index];
  const Lanes place = __builtin_convertvector(points, Lanes);
  row->x = place & 0xFF;
  row->y = place >> 8 & 0xFF;
  ComputeWeights(__builtin_convertvector(points >> 16, Lanes), row->weights);
}

// The weights of QSLOPE_COST_TABLE for every code that an ink point can have, computed instead of looked up: they
// depend on the difference of the directions only. Codes half a turn apart share the work; pairs that the ink doesn't
// use are left out.
INLINE void Group::ComputeWeights(const Lanes& slopes, Lanes (&weights)[8]) const {
  for (int16_t code = 0; code < 4; ++code) {
    if ((m_usedSlopes >> code & 0x11) == 0) continue;
    const Lanes across = Magnitude(slopes - code);
    const Lanes turn = Min(across, 8 - across);  // 0 to 4
    // A lane of a comparison is 0 or -1.
    weights[code] = turn + 1 - (turn == 3);
    weights[code + 4] = 5 - turn - (turn == 1);
  }
}

INLINE Lanes Group::Row::Cost(const Column& column) const {
  return (Magnitude(x - column.x) + Magnitude(y - column.y)) * weights[column.slope];
}

INLINE void Group::FillRows(const Row (&rows)[kRowsAtOnce], const Lanes& corner, Lanes (&left)[kRowsAtOnce]) {
  for (Lanes& value : left) value = Repeat(kFar);
  Lanes above = m_row[0];
  // The lesser of the values above and across is ready before the one on the left is, so that a step waits for two
  // operations only.
  Lanes before = Min(above, corner);
  for (uint32_t j = 0; j < m_columnCount; ++j) {
    const Column& column = m_columns[j];
    for (uint32_t i = 0; i < kRowsAtOnce; ++i) {
      const Lanes across = left[i];
      left[i] = Min(before, across) + rows[i].Cost(column);
      before = Min(left[i], across);
    }
    m_row[j] = left[kRowsAtOnce - 1];
    const Lanes next = m_row[j + 1];
    before = Min(Min(above, next), Repeat(kFar));
    above = next;
  }
}

// Whether a template can still end up within its limit. The way to its result leads through every row.
INLINE bool Group::IsWithin(int16_t rows) const {
  Lanes least = m_row[0];
  for (uint32_t j = 1; j < m_columnCount; ++j) least = Min(least, m_row[j]);
  const Lanes within = (m_sizes <= rows ? m_distances : least) <= m_limits;
  constexpr Lanes kNone = {};
  return std::memcmp(&within, &kNone, sizeof(within)) != 0;
}

}  // namespace

bool LaneWarping::Run(const MatchTable& table, const PackedInk& ink, uint32_t stroke, std::span<Task> tasks) {
  if (!SortBySize(table, tasks)) return false;
  Group group(ink, stroke);
  for (uint32_t first = 0; first < m_order.size(); first += kLanes) {
    const uint32_t count = std::min(kLanes, m_order.size() - first);
    uint32_t rows = 0;
    for (uint32_t l = 0; l < kLanes; ++l) {
      // Spare lanes repeat the first one.
      const Task& task = *m_order[first + (l < count ? l : 0)];
      const MatchTable::Stroke& other = table.strokes()[task.stroke];
      group.SetLane(l, table.points() + other.first_point, other.size, task.limit);
      rows = std::max(rows, other.size);
    }
    group.Align(rows);
    for (uint32_t l = 0; l < count; ++l) m_order[first + l]->distance = group.distance(l);
  }
  return true;
}

// The longest stroke of a group decides how long it takes.
bool LaneWarping::SortBySize(const MatchTable& table, std::span<Task> tasks) {
  m_order.Clear();
  if (!m_order.Resize(tasks.size())) return false;
  uint32_t start[kMaxPackedPoints + 2] = {};
  for (const Task& task : tasks) ++start[table.strokes()[task.stroke].size + 1];
  for (uint32_t i = 1; i < std::size(start); ++i) start[i] += start[i - 1];
  for (Task& task : tasks) m_order[start[table.strokes()[task.stroke].size]++] = &task;
  return true;
}

}  // namespace SCRB
