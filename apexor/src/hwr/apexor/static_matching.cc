#include "hwr/apexor/static_matching.h"

#include <algorithm>
#include <cstdlib>

#include "hwr/apexor/match_table.h"

namespace SCRB {
namespace {

// The common case. A sum stays below 2^16 x 2, whatever the packed form holds.
uint32_t ComparePacked(const int16_t* x, const int16_t* y, const PackedInk& ink, uint32_t count) {
  uint32_t distance = 0;
  for (uint32_t i = 0; i < count; ++i) {
    distance += static_cast<uint32_t>(std::abs(x[i] - ink.x[i]) + std::abs(y[i] - ink.y[i]));
  }
  return distance;
}

// Both inks are one sequence of points each; the shorter one ends it.
uint32_t CompareInPlace(const Ink& ink, const InkRO& model) {
  uint64_t distance = 0;
  uint32_t stroke = 0;
  uint32_t point = 0;
  for (const StrokeRO points : model.strokes()) {
    for (uint32_t i = 0; i < points.size(); ++i, ++point) {
      while (stroke < ink.m_strokes.size() && point == ink.m_strokes[stroke].m_points.size()) {
        ++stroke;
        point = 0;
      }
      if (stroke == ink.m_strokes.size()) break;
      const tagPoint a = points[i];
      const tagPoint b = ink.m_strokes[stroke].m_points[point];
      distance += static_cast<uint32_t>(std::abs(a.x - b.x) + std::abs(a.y - b.y));
    }
  }
  return static_cast<uint32_t>(std::min<uint64_t>(distance, TemplateDistance::kNoMatch));
}

}  // namespace

ResultCode StaticMatching::Run(Ink* ink) {
  Templates templates;
  ResultCode result = GetTemplates(&templates);
  if (!Failed(result)) result = BuildInitTable(*ink, templates);
  if (Failed(result)) return result;

  const MatchTable& table = *templates.table;
  const auto entries = table.GetEntries(ink->m_strokes.size());
  const PackedInk packed(*ink);
  vector<TemplateDistance>& results = templates.matching->m_results;
  for (uint32_t i = 0; i < results.size(); ++i) {
    const MatchTable::Entry& entry = entries[i];
    uint32_t distance = 0;
    if (packed.fits && entry.points != 0) {
      // Behind the last point both are filled up with zeros, so that equal sizes can be compared in whole vectors.
      const uint32_t count =
          entry.points == packed.points ? (packed.points + 7) & ~7u : std::min<uint32_t>(entry.points, packed.points);
      distance = ComparePacked(table.x() + entry.first_point, table.y() + entry.first_point, packed, count);
    } else {
      distance = CompareInPlace(*ink, templates.matching->GetTemplate(results[i]));
    }
    results[i].distance += std::min(distance, TemplateDistance::kNoMatch - results[i].distance);
  }
  templates.matching->SortResults(static_cast<uint32_t>(m_pContext->m_value.static_cutoff));
  return kSuccess;
}

}  // namespace SCRB
