/*
 * Takes out strokes without points, then collapses runs of equal points, and reports when no
 * stroke is left.
 */
#include "hwr/apexor/cleanup_ink.h"

#include <algorithm>

namespace SCRB {

ResultCode CleanupInk::Run(Ink* ink) {
  RemoveEmptyStroke(ink);
  // Can't empty a stroke, as one point of each run stays, so the step above needn't be repeated.
  RemoveDuplicatePoint(ink);
  return ink->m_strokes.empty() ? kNoStrokes : kSuccess;
}

void CleanupInk::RemoveEmptyStroke(Ink* ink) {
  vector<Ink::Stroke>& strokes = ink->m_strokes;
  const auto isEmpty = [](const Ink::Stroke& stroke) { return stroke.m_points.empty(); };
  strokes.Erase(std::remove_if(strokes.begin(), strokes.end(), isEmpty), strokes.end());
}

void CleanupInk::RemoveDuplicatePoint(Ink* ink) {
  for (Ink::Stroke& stroke : ink->m_strokes) {
    vector<tagPoint>& points = stroke.m_points;
    points.Erase(std::unique(points.begin(), points.end()), points.end());
  }
}

}  // namespace SCRB
