/*
 * Matches one stroke of an ink against listed strokes of a MatchTable, as many at a time as the
 * chosen kernel has lanes. The kernel header is included once per instruction set, each time in
 * its own namespace with another LANE_COUNT, and GetLaneKernels offers those the processor
 * supports. Run unpacks the ink's stroke into InkColumns once, then fills a StrokeGroup, has the
 * kernel align it and stores the results by stroke id.
 */
#include "hwr/apexor/lane_warping.h"

#include <algorithm>

#include "hwr/apexor/point_cost.h"

#ifdef __x86_64__
#include <immintrin.h>
#endif
#ifdef __aarch64__
#include <arm_neon.h>
#endif

// Warns of vectors as parameters. Whatever takes one here is inlined.
#pragma GCC diagnostic ignored "-Wpsabi"
#define INLINE __attribute__((always_inline)) static inline

namespace SCRB {
namespace {

constexpr uint32_t kRowsAtOnce = 4;
// Room for the sums in 16 bits: kFarStroke is 32767 - 10200 = 22567, and four more rows at up to 2
// * 255 * 5 = 2550 each add 10200, which just reaches 32767.
static_assert(kFarStroke + kRowsAtOnce * 2 * kMaxPackedCoordinate * kMaxSlopeCost <= 0x7FFF);

// A row of QSLOPE_COST_TABLE as often as the widest vector has room for it.
struct alignas(64) WeightRow {
  uint8_t v[64];
};
[[maybe_unused]] constexpr std::array<WeightRow, 8> kWeightRows = [] {
  std::array<WeightRow, 8> rows{};
  for (uint32_t i = 0; i < 8; ++i) {
    for (uint32_t j = 0; j < 64; ++j) rows[i].v[j] = QSLOPE_COST_TABLE[i][j % 8];
  }
  return rows;
}();

namespace every_processor {
#define LANE_COUNT 8
#include "hwr/apexor/lane_kernel.h"
#undef LANE_COUNT
}  // namespace every_processor

#ifdef __x86_64__

#ifdef __clang__
#pragma clang attribute push(__attribute__((target("avx2"))), apply_to = function)
#else
#pragma GCC push_options
#pragma GCC target("avx2")
#endif
namespace avx2 {
#define LANE_COUNT 16
#define WIDE(operation) _mm256_##operation
#include "hwr/apexor/lane_kernel.h"
#undef WIDE
#undef LANE_COUNT
}  // namespace avx2
#ifdef __clang__
#pragma clang attribute pop
#else
#pragma GCC pop_options
#endif

#ifdef __clang__
#pragma clang attribute push(__attribute__((target("avx512bw"))), apply_to = function)
#else
#pragma GCC push_options
#pragma GCC target("avx512bw,prefer-vector-width=512")
#endif
namespace avx512 {
#define LANE_COUNT 32
#define WIDE(operation) _mm512_##operation
#include "hwr/apexor/lane_kernel.h"
#undef WIDE
#undef LANE_COUNT
}  // namespace avx512
#ifdef __clang__
#pragma clang attribute pop
#else
#pragma GCC pop_options
#endif

#endif

}  // namespace

std::span<const LaneKernel> GetLaneKernels() {
  static constexpr LaneKernel kKernels[] = {
#ifdef __x86_64__
      {"avx512bw", avx512::Compare, 32, avx512::Align},
      {"avx2", avx2::Compare, 16, avx2::Align},
#endif
      {"every processor", every_processor::Compare, 8, every_processor::Align},
  };
  // The numbers count rows from the front of kKernels, so they must change with that list. The
  // last row is never skipped, so element 0 exists for the default argument of LaneWarping.
  static const size_t skipped = [] {
#ifdef __x86_64__
    if (!__builtin_cpu_supports("avx2")) return 2;
    if (!__builtin_cpu_supports("avx512bw")) return 1;
#endif
    return 0;
  }();
  return std::span(kKernels).subspan(skipped);
}

InkColumns::InkColumns(const PackedInk& ink, uint32_t stroke) : count(ink.stroke_sizes[stroke]) {
  uint32_t point = 0;
  for (uint32_t k = 0; k < stroke; ++k) point += ink.stroke_sizes[k];
  for (uint32_t j = 0; j < count; ++j, ++point) {
    // x = 3 and y = 2 give 3 | 2 << 8 = 515. From y = 128 on the int16_t turns negative, but its
    // bits stay the same.
    const int place = ink.outline.v[point] | ink.outline.v[kMaxPackedPoints + point] << 8;
    columns[j] = {static_cast<int16_t>(place), ink.slopes[point]};
  }
}

void LaneWarping::Run(const MatchTable& table, const PackedInk& ink, uint32_t stroke, std::span<const uint32_t> ids,
                      uint32_t* distances, uint32_t limit) const {
  const InkColumns columns(ink, stroke);
  const uint32_t lanes = m_kernel.lanes;
  StrokeGroup group;
  group.limit = static_cast<int16_t>(std::min<uint32_t>(limit, kFarStroke));
  // With 16 lanes, 40 ids make groups of 16, 16 and 8; the min keeps subspan within the list in
  // the last one.
  for (; !ids.empty(); ids = ids.subspan(std::min<size_t>(lanes, ids.size()))) {
    uint32_t rows = 0;
    for (uint32_t l = 0; l < lanes; ++l) {
      // Spare lanes repeat the first one.
      const MatchTable::Stroke& other = table.strokes()[ids[l < ids.size() ? l : 0]];
      group.points[l] = table.points() + other.first_point;
      group.sizes[l] = static_cast<int16_t>(other.size);
      rows = std::max(rows, other.size);
    }
    m_kernel.align(columns, rows, &group);
    // Stops at the end of the list, since spare lanes only hold copies of the group's first
    // answer.
    for (uint32_t l = 0; l < lanes && l < ids.size(); ++l)
      distances[ids[l]] = static_cast<uint32_t>(group.distances[l]);
  }
}

}  // namespace SCRB
