// Features that tell how a stroke bends and whether it closes on itself.

#include <algorithm>
#include <cstdlib>

#include "hwr/apexor/character_features.h"
#include "hwr/apexor/feature_measures.h"
#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {
namespace {

// The y of the first place where a later part of the stroke crosses a segment that the test accepts; the first third of
// the stroke is not looked at.
template <typename IsCandidate>
ResultCode FindCrossing(const vector<tagPoint>& p, IsCandidate is_candidate, int32_t* value) {
  const int n = static_cast<int>(p.size());
  *value = -1000;
  for (int j = n / 3 + 2; j < n; ++j) {
    if (!is_candidate(p[j - 2], p[j - 1])) continue;
    // The next segment touches this one at their common point, so it's left out.
    for (int k = j + 1; k < n; ++k) {
      tagPoint crossing = {0, 0};
      (void)InkAnalyzer::FindIntersectPoint(p[j - 2], p[j - 1], p[k - 1], p[k], &crossing);
      if (crossing.x == 0 && crossing.y == 0) continue;
      *value = crossing.y;
      return kSuccess;
    }
  }
  return kSuccess;
}

}  // namespace

// The chord against the path of the first arc: from the start to where x begins to fall after it rose, within the
// stroke's first half.
ResultCode Feature_CurveClockWise(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  if (p.size() <= 2) return kNotApplicable;
  int end = 0;
  bool rising = false;
  for (int i = 1; i < static_cast<int>(p.size()) / 2; ++i) {
    if (p[i].x > p[i - 1].x) rising = true;
    if (p[i].x < p[i - 1].x && rising) {
      end = i;
      rising = false;
    }
  }
  const int64_t chord = CityBlock(p[end], p[0]);
  int64_t path = 0;
  for (int i = 0; i + 1 < end; ++i) path += CityBlock(p[i + 1], p[i]);
  *value = Straightness(chord, path);
  return kSuccess;
}

ResultCode Feature_CurveCounterClockWise(const Ink::Stroke& stroke, int32_t* value) {
  return Feature_CurveClockWise(stroke, value);
}

ResultCode Feature_AIsIntersectCW(const Ink::Stroke& stroke, int32_t* value) {
  const auto leftward = [](tagPoint from, tagPoint to) { return to.x <= from.x; };
  return FindCrossing(stroke.m_points, leftward, value);
}

ResultCode Feature_AIsIntersectCCW(const Ink::Stroke& stroke, int32_t* value) {
  const auto rightward = [](tagPoint from, tagPoint to) { return to.x >= from.x; };
  return FindCrossing(stroke.m_points, rightward, value);
}

ResultCode Feature_AAreaSizeRatioByPoint(const Ink::Stroke& stroke, int32_t* value) {
  const int32_t n = static_cast<int32_t>(stroke.m_points.size());
  *value = 0;
  if (n < 3) return kSuccess;
  int32_t area = 0;
  const ResultCode result = InkAnalyzer::GetPolygonAreaSize(&stroke.m_points, 0, &area);
  *value = area / (n - 2);
  return result;
}

// How far the first half bulges sideways, against a tangent that is drawn to it from the stroke's start.
ResultCode Feature_FHXDiffRatio(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  const int n = static_cast<int>(p.size());
  const int half = n / 2;

  // A stroke that sets out to the left starts where it turns. `skip` is that point, which is no end for a tangent.
  int skip = -1, start = 0;
  if (n >= 5) {
    skip = 0;
    while (skip + 1 < n && p[skip + 1].x < p[skip].x) ++skip;
    start = skip == n / 5 ? 0 : skip;
  }

  int tangent = -1;
  for (int i = 0; i < half; ++i) {
    if (i == skip) continue;
    tangent = i;
    int32_t side = 0;
    InkAnalyzer::IsConvexLine(&stroke, p[start], p[i], &side);
    if (side == 2) break;
  }
  if (tangent < 0) return kNotApplicable;

  int bulge = -1;
  int64_t largest = 0;
  for (int i = 0; i < half; ++i) {
    if (i == tangent || i == skip) continue;
    const int64_t area = std::abs(Cross(p[start], p[tangent], p[i]));
    if (area > largest) {
      largest = area;
      bulge = i;
    }
  }
  if (bulge < 0) return kNotApplicable;

  const int from_start = std::abs(p[bulge].x - p[start].x);
  const int from_tangent = std::abs(p[bulge].x - p[tangent].x);
  *value = std::min(from_start * 500 / (from_tangent + 1) - 1000, 1000);
  return kSuccess;
}

}  // namespace SCRB
