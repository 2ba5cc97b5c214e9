/*
 * Matches ink in two stages that share one list of results. Estimate compares coarse sketches of
 * the strokes, sixteen templates at a time, and Run keeps the likely ones. Measure then warps the
 * ink's strokes, forwards and reversed, against those templates' strokes, and PairStrokes finds
 * the cheapest pairing. The sketches stay between runs until the match table's version changes.
 * Takes has to accept an ink before Run gets it, since Run doesn't check that the packed form
 * fits.
 */
#include "hwr/apexor/any_order.h"

#include <algorithm>
#include <bit>
#include <tuple>

namespace SCRB {
namespace {

// So many templates are compared exactly.
constexpr uint64_t kLikely = 48;

// So many are looked at together before.
constexpr uint32_t kBlock = 16;
typedef uint8_t Block __attribute__((vector_size(kBlock)));

// A sketch of a stroke is four of its points, x and y, in steps of four units: sums of differences fit a byte.
constexpr uint32_t kSketchPoints = 4;
constexpr uint32_t kSketch = 2 * kSketchPoints;
constexpr uint32_t kSketchStep = 4;
// 255 / 8 = 31 steps, so eight differences add up to 248 at most and can't wrap. The price is that
// places from 124 on all look the same.
constexpr int kMostSteps = 0xFF / kSketch;

// The place in a stroke of such a point.
uint32_t GetSketched(uint32_t point, uint32_t size) { return point * (size - 1) / (kSketchPoints - 1); }

uint8_t ToSteps(uint32_t place) { return static_cast<uint8_t>(std::min<uint32_t>(place / kSketchStep, kMostSteps)); }

Block Repeat(uint8_t value) { return Block{} + value; }
Block Min(const Block& a, const Block& b) { return a < b ? a : b; }
Block GetDifference(const Block& a, const Block& b) { return (a > b ? a : b) - (a < b ? a : b); }

}  // namespace

// The strokes keep their order and sizes; only the points within each are turned round. A step now
// leads the other way, so its code turns by half a circle: 1 becomes 5, 6 becomes 2. The new first
// point has no step before it.
PackedInk Reverse(const PackedInk& ink) {
  PackedInk reversed = ink;
  uint32_t first = 0;
  for (uint32_t k = 0; k < ink.strokes; ++k) {
    const uint32_t size = ink.stroke_sizes[k];
    for (uint32_t i = 0; i < size; ++i) {
      const uint32_t from = first + size - 1 - i;
      reversed.outline.v[first + i] = ink.outline.v[from];
      reversed.outline.v[kMaxPackedPoints + first + i] = ink.outline.v[kMaxPackedPoints + from];
      // Codes belong to the steps that lead to the points.
      reversed.slopes[first + i] = i == 0 ? 0 : (ink.slopes[from + 1] + 4) & 7;
    }
    first += size;
  }
  return reversed;
}

// Builds on the sums of smaller sets instead of trying each order: 8 strokes take 1024 additions,
// not 40320 orders. With the rows {1, 5} and {2, 9}, ink stroke 0 alone costs 1 and stroke 1 alone
// 2; for both, 2 + 5 = 7 beats 1 + 9 = 10, and order becomes {1, 0}.
uint32_t PairStrokes(const StrokeDistances& distances, uint32_t strokes, uint8_t* order) {
  // The least sum of each set of the ink's strokes as the template's first ones.
  uint32_t sums[1 << kMostOrdered];
  sums[0] = 0;
  const uint32_t all = (1U << strokes) - 1;
  // Counting up is enough: a set without one of its strokes is a smaller number, so its sum is
  // ready.
  for (uint32_t set = 1; set <= all; ++set) {
    const auto last = static_cast<uint32_t>(std::popcount(set)) - 1;
    sums[set] = TemplateDistance::kNoMatch;
    for (uint32_t left = set; left != 0; left &= left - 1) {
      const auto i = static_cast<uint32_t>(std::countr_zero(left));
      sums[set] = std::min(sums[set], sums[set ^ (1U << i)] + distances[i][last]);
    }
  }
  uint32_t set = all;
  // Walks back from the full set. The stroke that reproduces the minimum is the one that took the
  // template's last open place.
  for (uint32_t last = strokes; order != nullptr && last-- > 0;) {
    uint32_t i = 0;
    while ((set >> i & 1) == 0 || sums[set ^ (1U << i)] + distances[i][last] != sums[set]) ++i;
    order[last] = static_cast<uint8_t>(i);
    set ^= 1U << i;
  }
  return sums[all];
}

bool AnyOrder::Takes(const Context& context, const Ink& ink) {
  return context.m_anyOrder && ink.m_strokes.size() <= kMostOrdered && PackedInk(ink).fits;
}

ResultCode AnyOrder::Run(Ink* ink) {
  const PackedInk packed(*ink);
  Templates templates;
  ResultCode result = GetTemplates(&templates);
  if (Failed(result)) return result;
  const MatchTable& table = *templates.table;
  if (m_version != table.version() && !MakeSketches(table)) return kObjectMissing;
  const auto count = static_cast<uint32_t>(table.GetEntries(packed.strokes).size());
  // Estimate writes whole blocks, up to 15 values past count: 20 templates fill 32.
  if (!m_estimates.Resize(std::max(m_estimates.size(), count + kBlock))) return kObjectMissing;
  Estimate(packed, count);

  // All templates, in the order of the estimates, with the distances of their dots.
  result = BuildInitTable(*ink, templates, TemplateDistance::kNoMatch, nullptr);
  if (Failed(result)) return result;
  const auto cutoff = static_cast<uint32_t>(m_pContext->m_value.cutoff);
  vector<TemplateDistance>& results = templates.matching->m_results;
  for (uint32_t i = 0; i < count; ++i) {
    // Keeps the dots' distance apart, because the exact stroke distances later replace the
    // estimate and are added to it afresh.
    results[i].before = results[i].distance;
    results[i].distance = results[i].strokes == MatchTable::kNotPacked ? TemplateDistance::kNoMatch
                                                                       : results[i].distance + m_estimates[i];
  }
  DropFar(FindLikely(results, cutoff, kLikely), &results);

  if (!Measure(packed, table, results)) return kObjectMissing;
  for (TemplateDistance& entry : results) {
    const uint32_t* const ids = table.stroke_ids() + entry.strokes;
    StrokeDistances distances;
    for (uint32_t i = 0; i < packed.strokes; ++i) {
      for (uint32_t k = 0; k < packed.strokes; ++k) distances[i][k] = m_distances[i * table.strokes().size() + ids[k]];
    }
    entry.distance = entry.before + PairStrokes(distances, packed.strokes);
  }
  DropFar(cutoff, &results);
  // Set and index break ties, since std::sort promises no order among equals.
  std::sort(results.begin(), results.end(), [](const TemplateDistance& a, const TemplateDistance& b) {
    return std::tie(a.distance, a.set, a.index) < std::tie(b.distance, b.set, b.index);
  });
  return kSuccess;
}

// For each block of templates, each of their strokes and each value of a sketch: that value of each template.
bool AnyOrder::MakeSketches(const MatchTable& table) {
  m_sketches.Clear();
  for (uint32_t strokes = 1; strokes <= kMostOrdered; ++strokes) {
    const std::span<const MatchTable::Entry> entries = table.GetEntries(strokes);
    const uint32_t first = m_firstSketches[strokes] = m_sketches.size();
    const auto blocks = static_cast<uint32_t>(entries.size() + kBlock - 1) / kBlock;
    if (!m_sketches.Resize(first + blocks * strokes * kSketch * kBlock)) return false;
    for (uint32_t t = 0; t < entries.size(); ++t) {
      // The lane stays unfilled; Run gives such a template kNoMatch whatever its estimate says.
      if (entries[t].strokes == MatchTable::kNotPacked) continue;
      // Template 18 of those with two strokes is lane 2 of block 1: its first x lies at 256 + 2 =
      // 258 after first, its first y 16 bytes further, its second stroke 128 bytes further.
      uint8_t* to = &m_sketches[first + t / kBlock * strokes * kSketch * kBlock + t % kBlock];
      for (uint32_t k = 0; k < strokes; ++k) {
        const MatchTable::Stroke& stroke = table.strokes()[table.stroke_ids()[entries[t].strokes + k]];
        for (uint32_t i = 0; i < kSketchPoints; ++i, to += 2 * kBlock) {
          const PackedPoint point = table.points()[stroke.first_point + GetSketched(i, stroke.size)];
          to[0] = ToSteps(point & 0xFF);
          to[kBlock] = ToSteps(point >> 8 & 0xFF);
        }
      }
    }
  }
  // Set last, so that after a failure the versions still differ and the next Run starts over.
  m_version = table.version();
  return true;
}

void AnyOrder::Estimate(const PackedInk& ink, uint32_t count) {
  uint8_t sketches[kMostOrdered][kSketch];
  for (uint32_t k = 0, first = 0; k < ink.strokes; first += ink.stroke_sizes[k++]) {
    for (uint32_t i = 0; i < kSketchPoints; ++i) {
      // Has to choose the same points as MakeSketches: 0, 3, 6 and 9 of a stroke of 10.
      const uint32_t point = first + GetSketched(i, ink.stroke_sizes[k]);
      sketches[k][2 * i] = ToSteps(ink.outline.v[point]);
      sketches[k][2 * i + 1] = ToSteps(ink.outline.v[kMaxPackedPoints + point]);
    }
  }
  const uint8_t* const first = m_sketches.data() + m_firstSketches[ink.strokes];
  for (uint32_t begin = 0; begin < count; begin += kBlock) {
    uint32_t* const estimates = m_estimates.data() + begin;
    std::fill_n(estimates, kBlock, 0);
    // Two strokes of the ink may pick the same template stroke here. Only PairStrokes rules that
    // out, so this merely ranks.
    for (uint32_t i = 0; i < ink.strokes; ++i) {
      const uint8_t* from = first + begin * ink.strokes * kSketch;
      Block nearest = Repeat(0xFF);
      for (uint32_t k = 0; k < ink.strokes; ++k) {
        Block forwards = {};
        Block backwards = {};
        // For the backward sum, 6 ^ v runs through 6, 7, 4, 5, 2, 3, 0, 1.
        for (uint32_t v = 0; v < kSketch; ++v, from += kBlock) {
          Block other;
          __builtin_memcpy(&other, from, sizeof(other));
          forwards += GetDifference(other, Repeat(sketches[i][v]));
          // The points from behind, each with its x before its y.
          backwards += GetDifference(other, Repeat(sketches[i][(kSketch - 2) ^ v]));
        }
        nearest = Min(nearest, Min(forwards, backwards));
      }
      // Four points in steps of four units make the sum roughly a point's mean gap, x plus y, in
      // units. If each point is 8 units off in x, that's 4 * 2 = 8, and 80 for a stroke of 10
      // points.
      for (uint32_t t = 0; t < kBlock; ++t) estimates[t] += uint32_t{nearest[t]} * ink.stroke_sizes[i];
    }
  }
}

bool AnyOrder::Measure(const PackedInk& ink, const MatchTable& table, const vector<TemplateDistance>& results) {
  const uint32_t all = table.strokes().size();
  if (!m_isListed.Resize(std::max(all, m_isListed.size())) || !m_backwards.Resize(std::max(all, m_backwards.size())) ||
      !m_distances.Resize(std::max(all * ink.strokes, m_distances.size()))) {
    return false;
  }
  m_ids.Clear();
  for (const TemplateDistance& entry : results) {
    for (uint32_t k = 0; k < ink.strokes; ++k) {
      const uint32_t id = table.stroke_ids()[entry.strokes + k];
      // Templates can share a stroke; listing its id once means warping it once.
      if (m_isListed[id] == 0 && !m_ids.push_back(id)) return false;
      m_isListed[id] = 1;
    }
  }
  for (const uint32_t id : m_ids) m_isListed[id] = 0;
  const PackedInk reversed = Reverse(ink);
  for (uint32_t i = 0; i < ink.strokes; ++i) {
    uint32_t* const distances = m_distances.data() + i * all;
    m_warping.Run(table, ink, i, {m_ids.data(), m_ids.size()}, distances);
    m_warping.Run(table, reversed, i, {m_ids.data(), m_ids.size()}, m_backwards.data());
    // Each pair settles its direction by itself, so one ink may match with some strokes forwards
    // and others backwards.
    for (const uint32_t id : m_ids) distances[id] = std::min(distances[id], m_backwards[id]);
  }
  return true;
}

}  // namespace SCRB
