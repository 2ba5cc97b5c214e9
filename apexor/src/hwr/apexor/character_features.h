// The character features themselves; callers go through FeatureManager. What each one measures stands with its
// definition, and feature_test.cc shows its values.
#pragma once

#include "apexor/ink.h"
#include "hwr/apexor/feature_set.h"

namespace SCRB {

// Features that read their parameters or look at the whole ink.

// point_features.cc: between points that the template chooses
ResultCode Feature_Angle2P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_Existence(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_Distance2P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_Area2P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_Count2P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_Curvature(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_AspectRatio(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_Angle3P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);

// shape_features.cc: the ink's box, dots and head lines; look-alikes of one script
ResultCode Feature_Position(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_LanguageDependent(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_RawRectRatio(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_DotPos(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_AreaYPos(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_HasShirorekha(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);
ResultCode Feature_DotCount(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);

// Features of one stroke, which has at least one point.

// peak_features.cc: where the stroke turns back, and how sharply
ResultCode Feature_FitlinePeakDiff(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_FitlinePeakAngle(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_XPeakPlus(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_XPeakMinus(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_XPeakMinusSolo(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_YPeakPlus(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_YPeakMinus(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_XPeakCount(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_BHPeakAngle(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_BHPeakArea(const Ink::Stroke& stroke, int32_t* value);
// These two have no id of their own that a template set could name.
ResultCode Feature_AIsXPeakMinus(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_AIsYPeakMinus(const Ink::Stroke& stroke, int32_t* value);

// turning_features.cc: where the pen stops rising or falling
ResultCode Feature_YConvexCave(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_YConvexCaveAngle(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_YConcave(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_YConcaveAngle(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_YConcaveVex(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_YConcaveVexAngle(const Ink::Stroke& stroke, int32_t* value);

// end_features.cc: the stroke's ends and the directions there
ResultCode Feature_AngleofStartEndPoint(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_StartPointPosVerti(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_StartPointPosHoriz(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_EndPointPos(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_FirstAvgQslope(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_StartAngle(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_EndAngle(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_StartSlopeSummation(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_HMinAng(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_APointSize(const Ink::Stroke& stroke, int32_t* value);

// curve_features.cc: how the stroke bends, and whether it closes on itself
ResultCode Feature_CurveClockWise(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_CurveCounterClockWise(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_FHXDiffRatio(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_AAreaSizeRatioByPoint(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_AIsIntersectCW(const Ink::Stroke& stroke, int32_t* value);
ResultCode Feature_AIsIntersectCCW(const Ink::Stroke& stroke, int32_t* value);

}  // namespace SCRB
