/*
 * Ranks templates by how cheaply their strokes can be aligned with those of the ink, where one
 * point may pair with several. Run takes the candidates from m_results, or builds them first, and
 * Score measures them: packed templates go through LineUp and Race, the others through
 * AlignInPlace. The limit tightens as near templates turn up, so that far ones drop out early. The
 * survivors gather in m_scored, which Run swaps into m_results at the end. The lists and rows used
 * on the way are members that later calls reuse, so one object can do only one run at a time.
 */
#include "hwr/apexor/dynamic_time_warping.h"

#include <algorithm>
#include <tuple>

#include "hwr/apexor/ink_analyzer.h"
#include "hwr/apexor/point_cost.h"

namespace SCRB {
namespace {

constexpr uint32_t kNoMatch = TemplateDistance::kNoMatch;

}  // namespace

ResultCode DynamicTimeWarping::Run(Ink* ink) {
  Templates templates;
  ResultCode result = GetTemplates(&templates);
  if (Failed(result)) return result;
  TemplateMatchingContext& matching = *templates.matching;
  vector<TemplateDistance>& results = matching.m_results;
  const uint32_t cutoff = static_cast<uint32_t>(m_pContext->m_value.cutoff);
  // Without a list from an earlier pass, the templates with the ink's number of strokes come in
  // with the distance of their dots.
  if (!IsSelected()) {
    result = BuildInitTable(*ink, templates, cutoff, nullptr);
    if (Failed(result)) return result;
  }
  if (ink->m_strokes.empty()) {
    // Nothing but dots, which have been compared: only the order counts.
    matching.SortResults(0xFFFFFFFF);
    for (TemplateDistance& entry : results) entry.distance = 0;
    return kSuccess;
  }

  // A negative setting would turn into a huge unsigned number, and 0 would keep nothing.
  const uint32_t wanted = static_cast<uint32_t>(std::max(m_pContext->m_value.max_candidates, 1));
  result = Score(*ink, templates, wanted);
  if (Failed(result)) return result;
  // If the best template has regions, the candidates are scored again with no bound on their
  // number, so that the limit stays at the cut-off. This works because m_results is untouched
  // until the swap below.
  if (!m_scored.empty() && matching.GetTemplate(m_scored[0]).region_count() != 0) {
    result = Score(*ink, templates, kNoMatch);
  }
  results.Swap(m_scored);
  return result;
}

ResultCode DynamicTimeWarping::Score(const Ink& ink, const Templates& templates, uint32_t wanted) {
  const vector<TemplateDistance>& results = templates.matching->m_results;
  // The largest distance that's still of interest.
  uint32_t limit = static_cast<uint32_t>(m_pContext->m_value.cutoff);
  const PackedInk packed(ink);
  const bool fits = packed.fits && limit < uint32_t{kFarStroke};
  m_scored.Clear();
  std::span<TemplateDistance> likely, others;
  // Three times as many as wanted count as likely. The product has 64 bits because wanted can be
  // kNoMatch.
  if (fits && !LineUp(templates, 3 * uint64_t{wanted}, &likely, &others)) return kObjectMissing;
  const size_t racing = likely.size() + others.size();
  for (std::span<TemplateDistance> racers : {likely, others}) {
    if (!Race(packed, *templates.table, limit, &racers)) return kObjectMissing;
    if (!m_scored.Append(racers.data(), racers.data() + racers.size())) return kObjectMissing;
    // The likely racers come first, so this tightens the limit before the others start.
    limit = FindLikely(m_scored, limit, wanted);
  }
  // Aligns one by one what Race didn't get: the templates that aren't packed, or all of them if
  // the fast way is ruled out.
  for (uint32_t i = 0; i < results.size() && racing < results.size(); ++i) {
    if (fits && results[i].strokes != MatchTable::kNotPacked) continue;
    TemplateDistance scored = results[i];
    scored.before = scored.distance;
    // The distance of an earlier pass only served to select and now just settles ties through
    // `before`. Without such a pass it is the dots' share, and the strokes are added to it.
    if (IsSelected()) scored.distance = 0;
    const ResultCode code = AlignInPlace(ink, templates.matching->GetTemplate(scored), limit, &scored.distance);
    if (Failed(code)) return code;
    if (scored.distance > limit) continue;
    if (!m_scored.push_back(scored)) return kObjectMissing;
    // A recount walks through all of m_scored, so it is done only after every 32 additions.
    if (m_scored.size() % 32 == 0) limit = FindLikely(m_scored, limit, wanted);
  }
  TakeNearest(limit, wanted);
  return kSuccess;
}

void DynamicTimeWarping::TakeNearest(uint32_t limit, uint32_t wanted) {
  // Some templates passed while the limit was still looser.
  DropFar(limit, &m_scored);
  // Of equally distant templates the one that was nearer before wins, then the first one.
  std::sort(m_scored.begin(), m_scored.end(), [](const TemplateDistance& a, const TemplateDistance& b) {
    return std::tie(a.distance, a.before, a.set, a.index) < std::tie(b.distance, b.before, b.set, b.index);
  });
  m_scored.Resize(std::min(m_scored.size(), wanted));
}

// The likely templates race first: with some of these the limit is about right for the others, which then drop out
// after a part of their strokes, or of their only one.
bool DynamicTimeWarping::LineUp(const Templates& templates, uint64_t wanted, std::span<TemplateDistance>* likely,
                                std::span<TemplateDistance>* others) {
  const vector<TemplateDistance>& results = templates.matching->m_results;
  // The likely ones fill the room from the front, the others from the back. With a slot for each
  // result the two can't overlap. The others end up in reverse order, which the final sort makes
  // good.
  if (!m_racers.Resize(std::max(m_racers.size(), results.size()))) return false;
  const int32_t cutoff = IsSelected() ? m_pContext->m_value.static_cutoff : m_pContext->m_value.cutoff;
  const uint32_t nearest = FindLikely(results, static_cast<uint32_t>(cutoff), wanted);
  // Serves as a mask: 0 wipes the distance of an earlier pass, all ones keep the dots' share.
  const uint32_t counted = IsSelected() ? 0 : kNoMatch;
  TemplateDistance* front = m_racers.begin();
  TemplateDistance* back = m_racers.end();
  for (const TemplateDistance& result : results) {
    if (result.strokes == MatchTable::kNotPacked) continue;
    const bool isLikely = result.distance <= nearest;
    TemplateDistance* const racer = isLikely ? front : back - 1;
    *racer = result;
    racer->before = result.distance;
    racer->distance &= counted;
    front += isLikely ? 1 : 0;
    back -= isLikely ? 0 : 1;
  }
  *likely = {m_racers.begin(), front};
  *others = {back, m_racers.end()};
  return true;
}

// Goes on to the next stroke with those templates that are still within the limit. Which ones these are can't be
// foreseen, so the loops over them do without branches.
bool DynamicTimeWarping::Race(const PackedInk& ink, const MatchTable& table, uint32_t limit,
                              std::span<TemplateDistance>* racers) {
  // No template is packed: there may not even be a table.
  if (racers->empty()) return true;
  const uint32_t strokes = table.strokes().size();
  if (!m_isListed.Resize(strokes) || !m_distances.Resize(strokes) ||
      !m_strokes.Resize(std::max<size_t>(m_strokes.size(), racers->size() + 1))) {
    return false;
  }
  const uint32_t* const distances = m_distances.data();
  const uint32_t* const ids = table.stroke_ids();
  for (uint32_t k = 0; k < ink.strokes; ++k) {
    m_warping.Run(table, ink, k, ink.strokes == 1 ? ListSingleStrokes(ids, *racers) : ListStrokes(ids + k, *racers),
                  m_distances.data(), limit);
    // Compacts the racers in place. The write position is at or behind the one being read, so no
    // unread racer is lost. With a limit of 100, one that goes from 40 to 110 is overwritten by
    // the next.
    TemplateDistance* kept = racers->data();
    for (const TemplateDistance& racer : *racers) {
      const uint32_t distance = racer.distance + distances[ids[racer.strokes + k]];
      *kept = racer;
      kept->distance = distance;
      kept += distance <= limit ? 1 : 0;
    }
    *racers = {racers->data(), kept};
  }
  return true;
}

// Templates of several strokes often share some: variants that differ in the order of writing. Those of one stroke
// don't.
std::span<uint32_t> DynamicTimeWarping::ListSingleStrokes(const uint32_t* ids,
                                                          std::span<const TemplateDistance> racers) {
  for (size_t i = 0; i < racers.size(); ++i) m_strokes[i] = ids[racers[i].strokes];
  return {m_strokes.data(), racers.size()};
}

// Lists each stroke once, however many racers share it. For the ids 4, 7, 4 the third write lands
// in slot 2, but the count stays at 2, so the list is 4, 7.
std::span<uint32_t> DynamicTimeWarping::ListStrokes(const uint32_t* ids, std::span<const TemplateDistance> racers) {
  uint32_t* const listed = m_strokes.data();
  uint8_t* const isListed = m_isListed.data();
  uint32_t count = 0;
  for (const TemplateDistance& racer : racers) {
    const uint32_t id = ids[racer.strokes];
    listed[count] = id;
    count += isListed[id] == 0 ? 1 : 0;
    isListed[id] = 1;
  }
  // The marks must be zero again for the next stroke. Clearing just the listed ones spares a pass
  // over the whole table.
  for (uint32_t i = 0; i < count; ++i) isListed[listed[i]] = 0;
  return {listed, count};
}

// Adds to the distance that the caller passes in and hands each stroke only what is left of the
// limit. With a limit of 100 and 40 used up, a stroke that costs 70 exceeds the remaining 60 and
// makes it kNoMatch. Comparing before adding also keeps the sum from overflowing.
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
  // Directions count only if both strokes have one for each point; otherwise each pair has weight
  // 1.
  const bool weighted = slopes.size() == a.size() && b.m_slopes.size() == columns;
  m_row.Clear();
  if (!m_row.Resize(columns, kFar)) return kObjectMissing;
  // For the template (0,0), (10,0), (10,9) and the ink (0,0), (10,0), unweighted, the rows are 0
  // 10, then 10 0, then 29 9. The last cell, 9, is the distance: the third point pairs with (10,0)
  // again.
  for (uint32_t i = 0; i < a.size(); ++i) {
    const tagPoint point = a[i];
    const uint8_t* weights = QSLOPE_COST_TABLE[weighted ? slopes[i] & 7 : 0];
    uint32_t left = kFar;
    // Only the very first cell starts at zero, so an alignment has to begin with the first points
    // of both strokes.
    uint32_t diagonal = i == 0 ? 0 : kFar;
    uint32_t least = kNoMatch;
    for (uint32_t j = 0; j < columns; ++j) {
      const tagPoint other = b.m_points[j];
      const uint32_t weight = weighted ? weights[b.m_slopes[j] & 7] : 1;
      const uint32_t cost = CityBlock(point, other) * weight;
      // Besides choosing the cheapest way into the cell, this caps it at kFar, which leaves room
      // for the cost added next.
      const uint32_t before = std::min({m_row[j], diagonal, left, kFar});
      // Saves the previous row's value before it is overwritten; the next column needs it as its
      // diagonal.
      diagonal = m_row[j];
      left = before + cost;
      m_row[j] = left;
      least = std::min(least, left);
    }
    // Each alignment passes through every row and costs are not negative, so the total can't fall
    // back below this. The distance stays kNoMatch.
    if (least > limit) return kSuccess;
  }
  *distance = m_row[columns - 1];
  return kSuccess;
}

ResultCode DynamicTimeWarping::ComputeDistance(const StrokeRO& stroke, const QSlopeRO& slopes, const Ink::Stroke& ink,
                                               uint32_t* distance) {
  // With kNoMatch as the limit no row can exceed it, so the alignment runs to its end.
  return AlignStroke(stroke, slopes, ink, kNoMatch, distance);
}

ResultCode DynamicTimeWarping::ComputeDistance(const Ink::Stroke& a, const Ink::Stroke& b, uint32_t* distance) {
  return AlignStroke(a.m_points, a.m_slopes, b, kNoMatch, distance);
}

// Compares strokes by position and leaves dots out. A different number of strokes, or a pair
// without a match, gives kNoMatch together with kSuccess.
ResultCode DynamicTimeWarping::ComputeDistance(const Ink& a, const Ink& b, uint32_t* distance) {
  *distance = kNoMatch;
  if (a.m_strokes.size() != b.m_strokes.size()) return kSuccess;
  uint64_t sum = 0;
  for (uint32_t k = 0; k < a.m_strokes.size(); ++k) {
    uint32_t stroke = 0;
    const ResultCode result = ComputeDistance(a.m_strokes[k], b.m_strokes[k], &stroke);
    if (Failed(result)) return result;
    if (stroke == kNoMatch) return kSuccess;
    // Added up in 64 bits, then capped, so that a huge sum can't wrap round to a small distance.
    sum += stroke;
  }
  *distance = static_cast<uint32_t>(std::min<uint64_t>(sum, kNoMatch));
  return kSuccess;
}

}  // namespace SCRB
