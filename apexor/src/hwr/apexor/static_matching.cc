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
  if (packed.fits && !entries.empty()) {
    if (!m_distances.Resize(std::max<size_t>(m_distances.size(), entries.size()))) return kObjectMissing;
    GetLaneKernels()[0].compare(packed.outline, &table.outline(entries[0]), static_cast<uint32_t>(entries.size()),
                                m_distances.data());
  }
  const auto measure = [&](const MatchTable::Entry& entry) {
    // Outlines tell the distance of inks of one length.
    return packed.fits && entry.points == packed.points ? m_distances[&entry - entries.data()]
                                                        : CompareInPlace(*ink, templates.matching->GetTemplate(entry));
  };
  return BuildInitTable(*ink, templates, static_cast<uint32_t>(m_pContext->m_value.static_cutoff), measure);
}

}  // namespace SCRB
