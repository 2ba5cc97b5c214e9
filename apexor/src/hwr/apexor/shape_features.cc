// Features of the ink as a whole: where its box lies, how it is proportioned, which dots and head lines were split off;
// and the tests that tell a few look-alike characters of one script apart.

#include <algorithm>
#include <cstdlib>

#include "hwr/apexor/character_features.h"
#include "hwr/apexor/feature_measures.h"
#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {
namespace {

uint16_t Width(const tagRect& box) { return static_cast<uint16_t>(box.right - box.left); }
uint16_t Height(const tagRect& box) { return static_cast<uint16_t>(box.bottom - box.top); }
int32_t CentreX(const tagRect& box) { return box.left + Width(box) / 2; }
int32_t CentreY(const tagRect& box) { return box.top + Height(box) / 2; }

const Shape* FindShape(const Ink& ink, uint16_t type) {
  for (const Shape& shape : ink.m_shapes) {
    if (shape.m_type == type) return &shape;
  }
  return nullptr;
}

// The digits one and seven by the proportions of the box.
ResultCode Latin_0031_0037_SIZE(const Ink& ink, uint16_t, int32_t* value) {
  const tagRect& box = ink.m_box;
  if (std::max({box.left, box.top, box.right, box.bottom}) == kUnset) return kInvalidArgument;
  *value = std::min((box.bottom - box.top) * 100 / std::max<int>(Width(box), 1), 1000);
  return kSuccess;
}

// The digits one and seven by how far below the top the pen was set down.
ResultCode Latin_0031_0037_ANGLE(const Ink& ink, uint16_t, int32_t* value) {
  const tagRect& box = ink.m_box;
  if (ink.m_rawStrokes.size() != 1 || ink.m_rawStrokes[0].m_points.size() == 1) return kInvalidArgument;
  const Ink::Stroke* stroke = FindStroke(ink.m_rawStrokes, 0);
  if (stroke == nullptr) return kNotApplicable;
  const int drop = stroke->m_points[0].y - box.top;
  *value = std::min((box.right - box.left) * 100 / (drop == 0 ? 1 : drop), 1000);
  return kSuccess;
}

// Vav, yod and final nun by their height.
ResultCode Hebrew_05d5_05d9_05df(const Ink& ink, uint16_t, int32_t* value) {
  *value = (ink.m_box.bottom - ink.m_box.top) * 5;
  return kSuccess;
}

// A stroke's vertical extent by its two ends, and the x of the upper one.
struct Extent {
  explicit Extent(const Ink::Stroke& stroke) {
    const tagPoint first = stroke.m_points.front(), last = stroke.m_points.back();
    top = std::min(first.y, last.y);
    bottom = std::max(first.y, last.y);
    x_top = first.y <= last.y ? first.x : last.x;
  }
  int top, bottom, x_top;
};

// He, het and qof by how the second stroke hangs beside and below the first one: 1000 for a long leg that reaches below
// the first stroke, -1000 for one that doesn't.
ResultCode Hebrew_05d4_05d7_05e7(const Ink& ink, uint16_t stroke, int32_t* value) {
  if (stroke == 0xFFFF || stroke + 1u >= ink.m_strokes.size()) return kDegenerate;
  const Ink::Stroke* first = FindStroke(ink.m_strokes, stroke);
  const Ink::Stroke* second = FindStroke(ink.m_strokes, stroke + 1u);
  if (first == nullptr || second == nullptr) return kNotApplicable;
  const Extent roof(*first), leg(*second);

  const int quarter = roof.bottom / 4;
  const int length = leg.bottom - leg.top;
  const bool far = leg.x_top - roof.x_top > quarter;
  const bool near = !far && leg.top - roof.top <= quarter;
  if (near || roof.top >= leg.top) {
    const bool reaches_below = 2 * leg.bottom >= 3 * roof.bottom;
    *value = length < roof.bottom / 2 ? -1000 : reaches_below ? 1000 : 0;
  } else if (roof.bottom >= leg.bottom || roof.bottom / 3 > length) {
    *value = -1000;
  } else if (roof.bottom <= leg.top) {
    *value = 1000;
  } else if (quarter >= leg.bottom - roof.bottom) {
    *value = -1000;
  } else if (length >= roof.bottom) {
    *value = 1000;
  } else {
    *value = length <= 2 * (roof.bottom - leg.top) ? -1000 : 1000;
  }
  return kSuccess;
}

// Two letters by the side on which the stroke starts, seen from the nearer end of the stroke before it.
ResultCode Devanagari_09a3_09a8(const Ink& ink, uint16_t stroke, int32_t* value) {
  if (stroke == 0) return kDegenerate;
  const Ink::Stroke* current = FindStroke(ink.m_strokes, stroke);
  const Ink::Stroke* before = FindStroke(ink.m_strokes, stroke - 1u);
  if (current == nullptr || before == nullptr) return kNotApplicable;
  const tagPoint start = current->m_points.front();
  const tagPoint first = before->m_points.front();
  const tagPoint last = before->m_points.back();
  const tagPoint nearer = CityBlock(first, start) < CityBlock(last, start) ? first : last;
  *value = (start.x - nearer.x) * 10;
  return kSuccess;
}

struct ScriptCase {
  uint16_t script;     // word 1
  uint16_t character;  // word 2
  ResultCode (*run)(const Ink& ink, uint16_t stroke, int32_t* value);
};
constexpr ScriptCase kScriptCases[] = {
    {1, 4, Latin_0031_0037_SIZE},  {1, 5, Latin_0031_0037_ANGLE}, {4, 2, Hebrew_05d5_05d9_05df},
    {4, 3, Hebrew_05d4_05d7_05e7}, {6, 1, Devanagari_09a3_09a8},
};

}  // namespace

// The centre of the box. word 0: 0 = x, 1 = y, 2 = the sum of both.
ResultCode Feature_Position(const Ink& ink, const FeatureParam& param, uint16_t, int32_t* value) {
  const int32_t centre[] = {CentreX(ink.m_box), CentreY(ink.m_box), CentreX(ink.m_box) + CentreY(ink.m_box)};
  if (param.words[0] >= std::size(centre)) return kDegenerate;
  *value = centre[param.words[0]] * 10;
  return kSuccess;
}

ResultCode Feature_LanguageDependent(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value) {
  for (const ScriptCase& c : kScriptCases) {
    if (c.script == param.words[1] && c.character == param.words[2]) return c.run(ink, stroke, value);
  }
  return kDegenerate;
}

// The longer side of the ink as written in whole multiples of the shorter one: positive when it is wide.
ResultCode Feature_RawRectRatio(const Ink& ink, const FeatureParam&, uint16_t, int32_t* value) {
  tagRect box;
  (void)InkAnalyzer::GetBound(&ink.m_rawStrokes, &box, InkAnalyzer::kSkipNone);
  const int w = Width(box), h = Height(box);
  *value = w == h ? 0 : w < h ? -100 * (h / std::max(w, 1)) : 100 * (w / std::max(h, 1));
  return kSuccess;
}

ResultCode Feature_DotPos(const Ink& ink, const FeatureParam&, uint16_t, int32_t* value) {
  *value = -1000;
  const Shape* dot = FindShape(ink, Shape::kDot);
  if (dot == nullptr) return kSuccess;
  if (dot->m_points.size() == 0) return kNotApplicable;
  *value = dot->m_points[0].x + dot->m_points[0].y;
  return kSuccess;
}

ResultCode Feature_DotCount(const Ink& ink, const FeatureParam&, uint16_t, int32_t* value) {
  uint32_t count = 0;
  const ResultCode result = InkAnalyzer::GetDotSize(&ink, &count);
  *value = static_cast<int32_t>(count) * 100;
  return result;
}

ResultCode Feature_AreaYPos(const Ink& ink, const FeatureParam&, uint16_t, int32_t* value) {
  *value = 0;
  if (ink.m_box.left == kUnset || ink.m_box.right == kUnset) return kNotApplicable;
  *value = CentreY(ink.m_box) * 10;
  return kSuccess;
}

// Not applicable when something else than a head line was split off.
ResultCode Feature_HasShirorekha(const Ink& ink, const FeatureParam&, uint16_t, int32_t* value) {
  const bool has_line = FindShape(ink, Shape::kHeadLine) != nullptr;
  *value = YesOrNo(has_line);
  return has_line || ink.m_shapes.empty() ? kSuccess : kNotApplicable;
}

}  // namespace SCRB
