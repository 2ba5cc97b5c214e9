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

#define LANE_COUNT 8
namespace every_processor {
typedef int16_t Lanes __attribute__((vector_size(2 * LANE_COUNT)));

#ifdef __aarch64__
INLINE Lanes GetCost(const Lanes& a, const Lanes& b, const Lanes& weights) {
  const uint16x8_t distance = vpaddlq_u8(vabdq_u8(vreinterpretq_u8_s16(a), vreinterpretq_u8_s16(b)));
  return vreinterpretq_s16_u16(distance) * weights;
}
INLINE Lanes GetWeights(uint32_t code, const Lanes& codes) {
  return vreinterpretq_s16_u8(vqtbl1q_u8(vld1q_u8(kWeightRows[code].v), vreinterpretq_u8_s16(codes))) & 0xFF;
}
#else
INLINE Lanes GetCost(const Lanes& a, const Lanes& b, const Lanes& weights) {
  typedef uint8_t Bytes __attribute__((vector_size(2 * LANE_COUNT)));
  const Bytes x = reinterpret_cast<Bytes>(a);
  const Bytes y = reinterpret_cast<Bytes>(b);
  const Lanes distances = reinterpret_cast<Lanes>((x > y ? x : y) - (x < y ? x : y));
  return ((distances & 0xFF) + (distances >> 8 & 0xFF)) * weights;
}
// Computed, as not every processor looks up bytes: the weight depends on the difference of the directions only.
INLINE Lanes GetWeights(uint32_t code, const Lanes& codes) {
  const Lanes difference = (codes - static_cast<int16_t>(code)) & 7;
  const Lanes turn = difference < 8 - difference ? difference : 8 - difference;  // 0 to 4
  return turn + 1 - (turn == 3);                                                 // a lane of a comparison is 0 or -1
}
#endif

#include "hwr/apexor/lane_kernel.h"
}  // namespace every_processor
#undef LANE_COUNT

#ifdef __x86_64__
#define LANE_COUNT 16
#ifdef __clang__
#pragma clang attribute push(__attribute__((target("avx2"))), apply_to = function)
#else
#pragma GCC push_options
#pragma GCC target("avx2")
#endif
namespace avx2 {
typedef int16_t Lanes __attribute__((vector_size(2 * LANE_COUNT)));

INLINE Lanes GetCost(const Lanes& a, const Lanes& b, const Lanes& weights) {
  const __m256i x = reinterpret_cast<__m256i>(a);
  const __m256i y = reinterpret_cast<__m256i>(b);
  const __m256i distances = _mm256_sub_epi8(_mm256_max_epu8(x, y), _mm256_min_epu8(x, y));
  return reinterpret_cast<Lanes>(_mm256_maddubs_epi16(distances, reinterpret_cast<__m256i>(weights)));
}
INLINE Lanes GetWeights(uint32_t code, const Lanes& codes) {
  const __m256i row = _mm256_load_si256(reinterpret_cast<const __m256i*>(kWeightRows[code].v));
  return reinterpret_cast<Lanes>(_mm256_shuffle_epi8(row, reinterpret_cast<__m256i>(codes)));
}

#include "hwr/apexor/lane_kernel.h"
}  // namespace avx2
#ifdef __clang__
#pragma clang attribute pop
#else
#pragma GCC pop_options
#endif
#undef LANE_COUNT

#define LANE_COUNT 32
#ifdef __clang__
#pragma clang attribute push(__attribute__((target("avx512bw"))), apply_to = function)
#else
#pragma GCC push_options
#pragma GCC target("avx512bw,prefer-vector-width=512")
#endif
namespace avx512 {
typedef int16_t Lanes __attribute__((vector_size(2 * LANE_COUNT)));

INLINE Lanes GetCost(const Lanes& a, const Lanes& b, const Lanes& weights) {
  const __m512i x = reinterpret_cast<__m512i>(a);
  const __m512i y = reinterpret_cast<__m512i>(b);
  const __m512i distances = _mm512_sub_epi8(_mm512_max_epu8(x, y), _mm512_min_epu8(x, y));
  return reinterpret_cast<Lanes>(_mm512_maddubs_epi16(distances, reinterpret_cast<__m512i>(weights)));
}
INLINE Lanes GetWeights(uint32_t code, const Lanes& codes) {
  const __m512i row = _mm512_load_si512(kWeightRows[code].v);
  return reinterpret_cast<Lanes>(_mm512_shuffle_epi8(row, reinterpret_cast<__m512i>(codes)));
}

#include "hwr/apexor/lane_kernel.h"
}  // namespace avx512
#ifdef __clang__
#pragma clang attribute pop
#else
#pragma GCC pop_options
#endif
#undef LANE_COUNT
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
    const int place = ink.outline.v[point] | ink.outline.v[kMaxPackedPoints + point] << 8;
    columns[j] = {static_cast<int16_t>(place), ink.slopes[point]};
  }
}

void LaneWarping::Run(const MatchTable& table, const PackedInk& ink, uint32_t stroke, std::span<const uint32_t> ids,
                      uint32_t* distances) const {
  const InkColumns columns(ink, stroke);
  const uint32_t lanes = m_kernel.lanes;
  StrokeGroup group;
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
    for (uint32_t l = 0; l < lanes && l < ids.size(); ++l)
      distances[ids[l]] = static_cast<uint32_t>(group.distances[l]);
  }
}

}  // namespace SCRB
