/*
 * Keeps a long, flat head line from dominating the ink, in two separate steps that change the ink
 * in place. One picks the likeliest stroke, stores a level line in its place among the shapes and
 * erases it; the other keeps the stroke but shrinks it to the width of the rest. Both take their
 * limits from the context and report success even if there is no head line.
 */
#include "hwr/apexor/shirorekha.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {

ResultCode RemoveShirorekha::Run(Ink* ink) {
  uint32_t stroke;
  if (Find(*ink, m_pContext->m_value.headline_slope, &stroke) == kSuccess) EraseStroke(ink, stroke);
  return kSuccess;
}

// The head line is the longest flat, straight stroke that doesn't reach the ink's bottom. Where the second longest is
// nearly as long, the straighter one of the two wins.
ResultCode RemoveShirorekha::Find(const Ink& ink, int32_t maxSlope, uint32_t* stroke) {
  // A lone stroke is never taken, so removal can't empty the ink.
  if (ink.m_strokes.size() < 2) return kNotFound;
  tagRect whole;
  (void)InkAnalyzer::GetBound(&ink, &whole, InkAnalyzer::kSkipNone, false);

  LineFeature longest = {};
  LineFeature second = {};
  for (uint32_t i = 0; i < ink.m_strokes.size(); ++i) {
    const Ink::Stroke& candidate = ink.m_strokes[i];
    if (candidate.m_points.size() < 2) continue;
    tagRect box;
    (void)InkAnalyzer::GetBound(&candidate, &box);
    if (box.bottom == whole.bottom) continue;
    int32_t slope;
    LineFeature line = {0, 0, i};
    (void)InkAnalyzer::FitLine(&candidate.m_points, &slope, &line.length, &line.deviation);
    // In whole numbers, 15 percent of a length below 7 is 0, so such short strokes always drop out
    // here.
    if (std::abs(slope) >= maxSlope || line.deviation >= line.length * 15 / 100) continue;
    if (line.length > longest.length) {
      // The former longest moves down to second place.
      second = std::exchange(longest, line);
    } else if (line.length > second.length) {
      second = line;
    }
  }
  if (longest.length == 0) return kNotFound;
  // Clear means that the second is shorter by more than a fifth: 100 against 70 is clear, 100
  // against 85 isn't. With only one candidate the second has length 0, so it can't win by its
  // deviation of 0.
  const bool isClear = longest.length * 2 / 10 < longest.length - second.length;
  *stroke = !isClear && second.deviation < longest.deviation ? second.stroke : longest.stroke;
  return kSuccess;
}

void RemoveShirorekha::EraseStroke(Ink* ink, uint32_t stroke) {
  tagRect box;
  (void)InkAnalyzer::GetBound(&ink->m_strokes[stroke], &box);
  const auto middle = static_cast<uint16_t>(box.top + (box.bottom - box.top) / 2);
  Shape line;
  line.m_type = Shape::kHeadLine;
  if (line.m_points.push_back({box.left, middle}) && line.m_points.push_back({box.right, middle})) {
    ink->m_shapes.push_back(std::move(line));
  }
  // Comes last, since the box is read from this stroke.
  ink->m_strokes.Erase(&ink->m_strokes[stroke]);
}

ResultCode ResizeShirorekha::Run(Ink* ink) {
  tagRect rest;  // the box of the other strokes, once a head line was seen
  (void)InkAnalyzer::GetBound(ink, &rest, InkAnalyzer::kSkipNone, false);
  if (ink->m_strokes.size() < 2 || rest.left == rest.right) return kSuccess;

  for (uint32_t i = 0; i < ink->m_strokes.size(); ++i) {
    Ink::Stroke& stroke = ink->m_strokes[i];
    if (!IsHeadLine(stroke)) continue;
    tagRect box;
    (void)InkAnalyzer::GetBound(&stroke, &box);
    // Must be taken before `rest` is overwritten: it counts from the left edge of the box that
    // still includes this stroke.
    const int reach = box.right - rest.left;
    (void)InkAnalyzer::GetBound(ink, &rest, static_cast<uint16_t>(i), false);
    const int width = rest.right - rest.left;
    // Beyond this point the factor is at most 10000, which stands for equal widths: 300 against
    // 400 gives 7500.
    if (width > reach) continue;
    (void)InkAnalyzer::Resize(&stroke.m_points, width * 10000 / reach);
    (void)InkAnalyzer::MoveTo(&stroke.m_points, {std::max(rest.left, box.left), box.top});
    break;
  }
  return kSuccess;
}

bool ResizeShirorekha::IsHeadLine(const Ink::Stroke& stroke) const {
  const Settings& limits = m_pContext->m_value;
  int32_t slope;
  int32_t error;
  // Slope and error are read only if the fit succeeded. A stroke that can't be fitted is no head
  // line.
  return InkAnalyzer::LinearCurveFitting(&stroke.m_points, nullptr, &slope, nullptr, &error, nullptr, nullptr) ==
             kSuccess &&
         limits.resize_min_slope <= slope && slope <= limits.resize_max_slope && error <= limits.resize_max_error;
}

}  // namespace SCRB
