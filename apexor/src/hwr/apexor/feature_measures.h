// Small measures that the character features share.
#pragma once

#include <algorithm>
#include <cstdlib>

#include "apexor/ink.h"
#include "hwr/apexor/ink_analyzer.h"
#include "porting/geometry.h"

namespace SCRB {

// Null when there's no such stroke or it has no points.
inline const Ink::Stroke* FindStroke(const vector<Ink::Stroke>& strokes, uint32_t index) {
  return index < strokes.size() && !strokes[index].m_points.empty() ? &strokes[index] : nullptr;
}

inline tagRect BoundOf(const Ink::Stroke& stroke) {
  tagRect box;
  (void)InkAnalyzer::GetBound(&stroke, &box);
  return box;
}

using kavrin::geometry::Cross;

// The direction from one point to the other in ten-thousandths of a radian; positive angles point down the page.
inline int32_t Heading(tagPoint from, tagPoint to) { return MathHelper::Atan2(to.y - from.y, to.x - from.x); }

// The same on the features' scale, where a half turn is 981.
inline int32_t HeadingUnits(tagPoint from, tagPoint to) { return Heading(from, to) / 32; }

// 1000 when the path is the chord or there's no chord, 0 when it's twice as long, towards -1000 for longer ones.
inline int32_t Straightness(int64_t chord, int64_t path) {
  const int64_t part = (chord == 0 ? 2000 : chord * 2000) / std::max<int64_t>(path, 1);
  return static_cast<int32_t>(std::min<int64_t>(part - 1000, 1000));
}

inline int32_t YesOrNo(bool yes) { return yes ? 1000 : -1000; }

}  // namespace SCRB
