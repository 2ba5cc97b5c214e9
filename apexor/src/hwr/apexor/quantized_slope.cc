/*
 * Fills each stroke's list of direction codes, one per point, from pairs of neighbouring points.
 */
#include "hwr/apexor/quantized_slope.h"

#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {

ResultCode QuantizedSlope::Run(Ink* ink) {
  for (Ink::Stroke& stroke : ink->m_strokes) {
    const vector<tagPoint>& points = stroke.m_points;
    // Old codes go first, so that a repeated run doesn't append a second set.
    stroke.m_slopes.Clear();
    if (!stroke.m_slopes.reserve(static_cast<int32_t>(points.size()))) return kObjectMissing;
    for (uint32_t i = 0; i < points.size(); ++i) {
      stroke.m_slopes.push_back(i == 0 ? 0 : InkAnalyzer::QuantizedSlope(&points[i], &points[i - 1]));
    }
  }
  return kSuccess;
}

}  // namespace SCRB
