// Features that tell where a stroke starts and ends and in which direction it leaves its start and reaches its end.

#include <algorithm>
#include <cstdlib>

#include "hwr/apexor/character_features.h"
#include "hwr/apexor/feature_measures.h"
#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {

ResultCode Feature_StartPointPosVerti(const Ink::Stroke& stroke, int32_t* value) {
  *value = stroke.m_points[0].y * 10;
  return kSuccess;
}

ResultCode Feature_StartPointPosHoriz(const Ink::Stroke& stroke, int32_t* value) {
  *value = (stroke.m_points[0].x - BoundOf(stroke).left) * 10;
  return kSuccess;
}

ResultCode Feature_EndPointPos(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  *value = p[p.size() - 1].y * 1000 / std::max<int32_t>(BoundOf(stroke).bottom, 1);
  return kSuccess;
}

ResultCode Feature_APointSize(const Ink::Stroke& stroke, int32_t* value) {
  *value = static_cast<int32_t>(stroke.m_points.size()) * 100;
  return kSuccess;
}

ResultCode Feature_StartAngle(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  *value = HeadingUnits(p[std::min<int>(5, p.size() - 1)], p[0]);
  return kSuccess;
}

ResultCode Feature_EndAngle(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  const int last = static_cast<int>(p.size()) - 1;
  *value = HeadingUnits(p[last], p[std::max(last - 2, 0)]);
  return kSuccess;
}

ResultCode Feature_AngleofStartEndPoint(const Ink::Stroke& stroke, int32_t* value) {
  int32_t slope = 0;
  uint32_t length = 0, deviation = 0;
  const ResultCode result = InkAnalyzer::FitLine(&stroke.m_points, &slope, &length, &deviation);
  *value = std::clamp(slope / 10, -1000, 1000);
  return result;
}

// The heading over the first three steps, turned by about a quarter so that the wrap lies at "up", where the trained
// characters rarely start.
ResultCode Feature_FirstAvgQslope(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  if (p.size() < 4) return kNotApplicable;
  const int32_t heading = HeadingUnits(p[0], p[3]);
  *value = heading > 500 ? heading - 1500 : heading + 500;
  return kSuccess;
}

// How much the direction code wanders over the first eight steps. Codes are compared as plain numbers: from 7 to 0 is a
// change of 7.
ResultCode Feature_StartSlopeSummation(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  const int last = static_cast<int>(p.size()) - 1;
  int sum = 0, previous = 0;
  for (int i = 1; i <= 8 && i < last; ++i) {
    // The models were trained with codes that count from "up" (y falls), hence the exchanged axes.
    const tagPoint to = {p[i - 1].y, p[i].x};
    const tagPoint from = {p[i].y, p[i - 1].x};
    const int code = InkAnalyzer::QuantizedSlope(&to, &from);
    sum += std::abs(code - previous);
    previous = code;
  }
  *value = sum * 100;
  return kSuccess;
}

// The sharpest corner of the first rightward run, when the run ends within the stroke's first half.
ResultCode Feature_HMinAng(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  *value = -1000;
  const int half = static_cast<int>(p.size()) / 2;
  int start = 0;
  for (int i = 1; i < half; ++i) {
    if (p[i].x > p[i - 1].x && start == 0) start = i;
    if (p[i].x >= p[i - 1].x || start == 0) continue;
    int16_t index = 0, angle = 180;
    (void)InkAnalyzer::GetMinAngle(&stroke, static_cast<int16_t>(start), static_cast<int16_t>(i), &index, &angle);
    *value = std::clamp(angle * 1000 / 180 - 1000, -1000, 1000);
    break;
  }
  return kSuccess;
}

}  // namespace SCRB
