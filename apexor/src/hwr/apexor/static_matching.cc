#include "hwr/apexor/static_matching.h"

#include <algorithm>

#include "hwr/apexor/point_cost.h"

namespace SCRB {
namespace {

// The common case. A fixed number of byte differences is what the compiler knows the best vector code for.
uint32_t Compare(const Outline& a, const Outline& b) {
  uint32_t distance = 0;
  for (uint32_t i = 0; i < sizeof(a.v); ++i) distance += static_cast<uint32_t>(std::abs(a.v[i] - b.v[i]));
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
      distance += PointDistance(a.x, a.y, b.x, b.y);
    }
  }
  return static_cast<uint32_t>(std::min<uint64_t>(distance, TemplateDistance::kNoMatch));
}

}  // namespace

ResultCode StaticMatching::Run(Ink* ink) {
  Templates templates;
  const ResultCode result = GetTemplates(&templates);
  if (Failed(result)) return result;
  const MatchTable& table = *templates.table;
  const PackedInk packed(*ink);
  const auto measure = [&](const MatchTable::Entry& entry) {
    return packed.fits && entry.points == packed.points ? Compare(table.outline(entry), packed.outline)
                                                        : CompareInPlace(*ink, templates.matching->GetTemplate(entry));
  };
  return BuildInitTable(*ink, templates, static_cast<uint32_t>(m_pContext->m_value.static_cutoff), measure);
}

}  // namespace SCRB
