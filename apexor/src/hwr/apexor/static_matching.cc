#include "hwr/apexor/static_matching.h"

#include <algorithm>

#include "hwr/apexor/lane_warping.h"
#include "hwr/apexor/point_cost.h"

namespace SCRB {
namespace {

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
  const std::span<const MatchTable::Entry> entries = table.GetEntries(ink->m_strokes.size());
  const uint32_t count = static_cast<uint32_t>(entries.size());
  if (!m_distances.Resize(std::max(m_distances.size(), count))) return kObjectMissing;
  uint32_t* const distances = m_distances.data();
  if (packed.fits && count != 0) {
    GetLaneKernels()[0].compare(packed.outline, &table.outline(entries[0]), count, distances);
  }
  // Outlines tell the distance of inks of one length only.
  for (uint32_t i = 0; i < count; ++i) {
    if (packed.fits && entries[i].points == packed.points) continue;
    distances[i] = CompareInPlace(*ink, templates.matching->GetTemplate(entries[i]));
  }
  return BuildInitTable(*ink, templates, static_cast<uint32_t>(m_pContext->m_value.static_cutoff), distances);
}

}  // namespace SCRB
