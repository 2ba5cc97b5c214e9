/*
 * Scores the ink against the templates that the match table lists for its stroke count, then thins
 * out the result list. Entries with as many points as the ink go through the packed outline kernel
 * in one batch, the others through CompareInPlace one at a time. Both put the distance at the
 * entry's own position in m_distances, which BuildInitTable gets before FindLikely and DropFar cut
 * down m_results.
 */
#include "hwr/apexor/static_matching.h"

#include <algorithm>

#include "hwr/apexor/ink_analyzer.h"
#include "hwr/apexor/lane_warping.h"

namespace SCRB {
namespace {

// Both inks are one sequence of points each; the shorter one ends it.
uint32_t CompareInPlace(const Ink& ink, const InkRO& model) {
  uint64_t distance = 0;
  uint32_t stroke = 0;
  uint32_t point = 0;
  for (const StrokeRO points : model.strokes()) {
    for (uint32_t i = 0; i < points.size(); ++i, ++point) {
      // A loop, since strokes without points have to be passed over too. Stroke borders need not
      // agree: ink strokes of 2 and 3 points line up with model strokes of 4 and 1.
      while (stroke < ink.m_strokes.size() && point == ink.m_strokes[stroke].m_points.size()) {
        ++stroke;
        point = 0;
      }
      if (stroke == ink.m_strokes.size()) break;
      const tagPoint a = points[i];
      const tagPoint b = ink.m_strokes[stroke].m_points[point];
      distance += CityBlock(a, b);
    }
  }
  return static_cast<uint32_t>(std::min<uint64_t>(distance, TemplateDistance::kNoMatch));
}

}  // namespace

ResultCode StaticMatching::Run(Ink* ink) {
  Templates templates;
  ResultCode result = GetTemplates(&templates);
  if (Failed(result)) return result;
  const MatchTable& table = *templates.table;
  const PackedInk packed(*ink);
  const std::span<const MatchTable::Entry> entries = table.GetEntries(ink->m_strokes.size());
  // The buffer grows but never shrinks, so places past the last entry may hold distances of an
  // earlier ink.
  if (!m_distances.Resize(std::max<size_t>(m_distances.size(), entries.size()))) return kObjectMissing;
  // Outlines tell the distance of inks of one length only. Hardly any template has another one.
  const uint32_t points = packed.fits ? packed.points : kMaxPackedPoints + 1;
  // Both searches need the entries in ascending order of their point counts.
  const auto first = std::partition_point(entries.begin(), entries.end(),
                                          [points](const MatchTable::Entry& entry) { return entry.points < points; });
  const auto last = std::partition_point(first, entries.end(),
                                         [points](const MatchTable::Entry& entry) { return entry.points == points; });
  if (first != last) {
    GetLaneKernels()[0].compare(packed.outline, &table.outline(*first), static_cast<uint32_t>(last - first),
                                &m_distances[first - entries.begin()]);
  }
  for (const auto others : {std::span(entries.begin(), first), std::span(last, entries.end())}) {
    for (const MatchTable::Entry& entry : others) {
      m_distances[&entry - entries.data()] = CompareInPlace(*ink, templates.matching->GetTemplate(entry));
    }
  }
  const auto cutoff = static_cast<uint32_t>(m_pContext->m_value.static_cutoff);
  result = BuildInitTable(*ink, templates, cutoff, m_distances.data());
  if (Failed(result)) return result;
  vector<TemplateDistance>& results = templates.matching->m_results;
  DropFar(FindLikely(results, cutoff, CountLikely(m_pContext->m_value)), &results);
  return kSuccess;
}

}  // namespace SCRB
