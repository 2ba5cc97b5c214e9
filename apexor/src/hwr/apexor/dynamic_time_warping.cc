#include "hwr/apexor/dynamic_time_warping.h"

#include <algorithm>
#include <array>
#include <utility>

#include "hwr/apexor/point_cost.h"

namespace SCRB {
namespace {

constexpr uint32_t kNoMatch = TemplateDistance::kNoMatch;
constexpr uint32_t kNoTask = 0xFFFFFFFF;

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
  // The first pass put the likely ones in front: with a few of their distances the limit is about right for the rest.
  uint32_t count = 48;
  m_racers.Clear();
  for (TemplateDistance& result : results) {
    const MatchTable::Entry* entry = templates.table->Find(result.set, result.index);
    if (fits && entry != nullptr && entry->points != 0) {
      const uint32_t before = std::exchange(result.distance, kNoMatch);
      if (before > limit->value()) continue;
      if (!m_racers.push_back({&result, templates.table->stroke_ids(*entry), before, 0})) return kObjectMissing;
      if (m_racers.size() < count) continue;
      if (!Race(packed, *templates.table, limit)) return kObjectMissing;
      count = 0xFFFFFFFF;
      continue;
    }
    const ResultCode code =
        AlignInPlace(ink, templates.matching->GetTemplate(result), limit->value(), &result.distance);
    if (Failed(code)) return code;
    limit->Add(result.distance);
  }
  if (!Race(packed, *templates.table, limit)) return kObjectMissing;
  templates.matching->SortResults(limit->value());
  return kSuccess;
}

// Goes on to the next stroke with those templates that are still within the limit. Which ones these are can't be
// foreseen, so the loops over them do without branches.
bool DynamicTimeWarping::Race(const PackedInk& ink, const MatchTable& table, FallingLimit* limit) {
  if (!m_tasks.Resize(table.strokes().size()) || !m_taskOfStroke.Resize(table.strokes().size(), kNoTask)) return false;
  LaneWarping::Task* const tasks = m_tasks.data();
  uint32_t* const taskOfStroke = m_taskOfStroke.data();
  Racer* const racers = m_racers.data();
  const uint32_t cutoff = limit->value();
  uint32_t size = m_racers.size();
  for (uint32_t k = 0; k < ink.strokes; ++k) {
    // Templates that share the stroke share the task.
    uint32_t count = 0;
    for (uint32_t i = 0; i < size; ++i) {
      const uint32_t stroke = racers[i].strokes[k];
      const uint32_t room = cutoff - std::min(racers[i].distance, cutoff);
      const uint32_t task = std::min(taskOfStroke[stroke], count);
      taskOfStroke[stroke] = racers[i].task = task;
      const bool known = task < count;
      tasks[task] = {stroke, known ? std::max(tasks[task].limit, room) : room, 0};
      count += known ? 0 : 1;
    }
    for (uint32_t i = 0; i < count; ++i) taskOfStroke[tasks[i].stroke] = kNoTask;
    if (!m_warping.Run(table, ink, k, {tasks, count})) return false;

    uint32_t kept = 0;
    for (uint32_t i = 0; i < size; ++i) {
      Racer racer = racers[i];
      racer.distance += tasks[racer.task].distance;
      racers[kept] = racer;
      kept += racer.distance <= cutoff ? 1 : 0;
    }
    size = kept;
  }
  for (uint32_t i = 0; i < size; ++i) {
    racers[i].result->distance = racers[i].distance;
    limit->Add(racers[i].distance);
  }
  m_racers.Clear();
  return true;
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
