#include "hwr/apexor/dynamic_time_warping.h"

#include <algorithm>
#include <array>

#include "hwr/apexor/lane_warping.h"
#include "hwr/apexor/slope_cost.h"

namespace SCRB {
namespace {

constexpr uint32_t kNoMatch = TemplateDistance::kNoMatch;

}  // namespace

// The largest distance that's still of interest: the cut-off, and once enough templates are nearer, the last of these.
// Equal distances stay of interest.
class DynamicTimeWarping::FallingLimit {
 public:
  // Keeps to the cut-off when `wanted` is 0 or more than there's room for.
  FallingLimit(uint32_t cutoff, uint32_t wanted) : m_value(cutoff), m_wanted(wanted) {}

  uint32_t value() const { return m_value; }

  void Add(uint32_t distance) {
    if (m_wanted == 0 || m_wanted > m_nearest.size() || distance > m_value) return;
    if (m_count == m_wanted) std::pop_heap(m_nearest.begin(), m_nearest.begin() + m_count--);
    m_nearest[m_count++] = distance;
    std::push_heap(m_nearest.begin(), m_nearest.begin() + m_count);
    if (m_count == m_wanted) m_value = m_nearest[0];
  }

 private:
  uint32_t m_value;
  uint32_t m_wanted;
  uint32_t m_count = 0;
  std::array<uint32_t, 32> m_nearest;  // a heap with the largest in front
};

ResultCode DynamicTimeWarping::Run(Ink* ink) {
  Templates templates;
  ResultCode result = GetTemplates(&templates);
  if (Failed(result)) return result;
  TemplateMatchingContext& matching = *templates.matching;
  vector<TemplateDistance>& results = matching.m_results;
  const uint32_t cutoff = static_cast<uint32_t>(m_pContext->m_value.cutoff);
  if (m_pContext->m_value.pre_classifier != 0) {
    // The first pass only selects; its distances don't count.
    for (TemplateDistance& entry : results) entry.distance = 0;
  } else {
    result = BuildInitTable(*ink, templates);
    if (Failed(result)) return result;
    matching.SortResults(cutoff);
  }
  if (ink->m_strokes.empty() || results.empty()) return kSuccess;

  if (!m_before.Assign(results)) return kObjectMissing;
  const uint32_t wanted = static_cast<uint32_t>(std::max(m_pContext->m_value.max_candidates, 1));
  FallingLimit limit(cutoff, wanted);
  result = Score(*ink, templates, &limit);
  if (Failed(result)) return result;
  if (results.empty() || matching.GetTemplate(results[0]).region_count() == 0) {
    results.Resize(std::min(results.size(), wanted));
    return kSuccess;
  }
  results.Swap(m_before);
  FallingLimit all(cutoff, 0);
  return Score(*ink, templates, &all);
}

ResultCode DynamicTimeWarping::Score(const Ink& ink, const Templates& templates, FallingLimit* limit) {
  vector<TemplateDistance>& results = templates.matching->m_results;
  const PackedInk packed(ink);
  const bool fits = packed.fits && limit->value() < static_cast<uint32_t>(LaneWarping::kFar);
  LaneWarping warping(*templates.table, packed);
  TemplateDistance* lanes[LaneWarping::kLanes];
  const auto finish = [&] {
    warping.Run(limit->value());
    for (uint32_t l = 0; l < warping.size(); ++l) {
      lanes[l]->distance += warping.distance(l);
      limit->Add(lanes[l]->distance);
    }
    warping.Clear();
  };
  for (TemplateDistance& result : results) {
    const MatchTable::Entry* entry = templates.table->Find(result.set, result.index);
    if (!fits || entry == nullptr || entry->points == 0) {
      const ResultCode code =
          AlignInPlace(ink, templates.matching->GetTemplate(result), limit->value(), &result.distance);
      if (Failed(code)) return code;
      limit->Add(result.distance);
      continue;
    }
    if (result.distance > limit->value() || !warping.Add(*entry, limit->value() - result.distance)) {
      result.distance = kNoMatch;
      continue;
    }
    lanes[warping.size() - 1] = &result;
    if (warping.full()) finish();
  }
  if (warping.size() != 0) finish();
  templates.matching->SortResults(limit->value());
  return kSuccess;
}

ResultCode DynamicTimeWarping::AlignInPlace(const Ink& ink, const InkRO& model, uint32_t limit, uint32_t* distance) {
  if (model.strokes().size() != ink.m_strokes.size()) {
    *distance = kNoMatch;
    return kSuccess;
  }
  auto points = model.strokes().begin();
  for (uint32_t k = 0; k < ink.m_strokes.size() && *distance <= limit; ++k, ++points) {
    uint32_t added = 0;
    const ResultCode result = AlignStroke(*points, model.slope(k), ink.m_strokes[k], limit - *distance, &added);
    if (Failed(result)) return result;
    *distance = added > limit - *distance ? kNoMatch : *distance + added;
  }
  return kSuccess;
}

// One row of the matrix is enough: m_row holds the previous row from the current column on, the current one before it.
// Strokes without points match nothing.
template <typename Points, typename Slopes>
ResultCode DynamicTimeWarping::AlignStroke(const Points& a, const Slopes& slopes, const Ink::Stroke& b, uint32_t limit,
                                           uint32_t* distance) {
  // Room for the dearest step, so that no sum overflows.
  constexpr uint32_t kFar = kNoMatch - 2 * 0xFFFF * kMaxSlopeCost;
  *distance = kNoMatch;
  const uint32_t columns = b.m_points.size();
  if (a.size() == 0 || columns == 0) return kSuccess;
  const bool weighted = slopes.size() == a.size() && b.m_slopes.size() == columns;
  m_row.Clear();
  if (!m_row.Resize(columns, kFar)) return kObjectMissing;
  for (uint32_t i = 0; i < a.size(); ++i) {
    const tagPoint point = a[i];
    const uint8_t* weights = QSLOPE_COST_TABLE[weighted ? slopes[i] & 7 : 0];
    uint32_t left = kFar;
    uint32_t diagonal = i == 0 ? 0 : kFar;
    uint32_t least = kNoMatch;
    for (uint32_t j = 0; j < columns; ++j) {
      const tagPoint other = b.m_points[j];
      const uint32_t weight = weighted ? weights[b.m_slopes[j] & 7] : 1;
      const uint32_t cost = PointDistance(point.x, point.y, other.x, other.y) * weight;
      const uint32_t before = std::min({m_row[j], diagonal, left, kFar});
      diagonal = m_row[j];
      left = before + cost;
      m_row[j] = left;
      least = std::min(least, left);
    }
    if (least > limit) return kSuccess;
  }
  *distance = m_row[columns - 1];
  return kSuccess;
}

ResultCode DynamicTimeWarping::ComputeDistance(const StrokeRO& stroke, const QSlopeRO& slopes, const Ink::Stroke& ink,
                                               uint32_t* distance) {
  return AlignStroke(stroke, slopes, ink, kNoMatch, distance);
}

ResultCode DynamicTimeWarping::ComputeDistance(const Ink::Stroke& a, const Ink::Stroke& b, uint32_t* distance) {
  return AlignStroke(a.m_points, a.m_slopes, b, kNoMatch, distance);
}

ResultCode DynamicTimeWarping::ComputeDistance(const Ink& a, const Ink& b, uint32_t* distance) {
  *distance = kNoMatch;
  if (a.m_strokes.size() != b.m_strokes.size()) return kSuccess;
  uint64_t sum = 0;
  for (uint32_t k = 0; k < a.m_strokes.size(); ++k) {
    uint32_t stroke = 0;
    const ResultCode result = ComputeDistance(a.m_strokes[k], b.m_strokes[k], &stroke);
    if (Failed(result)) return result;
    if (stroke == kNoMatch) return kSuccess;
    sum += stroke;
  }
  *distance = static_cast<uint32_t>(std::min<uint64_t>(sum, kNoMatch));
  return kSuccess;
}

}  // namespace SCRB
