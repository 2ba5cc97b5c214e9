/*
 * Finds a feature by its id and runs it on an ink. One constant table ties ids to functions.
 * GetPointSize and Run look a row up through GetObject, which passes over reserved ids, while
 * GetFeatureSize and GetFeatureID go by position and see every row. Nothing is stored between
 * calls, so they may come in any order.
 */
#include "hwr/apexor/feature_manager.h"

#include <algorithm>
#include <iterator>

#include "hwr/apexor/character_features.h"
#include "hwr/apexor/feature_measures.h"

namespace SCRB {
namespace {

// Picks the stroke for a feature that measures just that.
template <ResultCode (*kMeasure)(const Ink::Stroke& stroke, int32_t* value)>
ResultCode OnStroke(const Ink& ink, const FeatureParam&, uint16_t index, int32_t* value) {
  // An index past the last stroke, or a stroke without points, ends in kNotApplicable and leaves
  // the value as it was. A measure therefore gets at least one point and needn't check for none.
  const Ink::Stroke* stroke = FindStroke(ink.m_strokes, index);
  return stroke == nullptr ? kNotApplicable : kMeasure(*stroke, value);
}

// GetFeatureID exposes the order of the rows, so one put in the middle shifts the positions after
// it. Ids must differ, because the lookup stops at the first match.
constexpr Feature kFeatures[] = {
    {0, 2, Feature_Angle2P},
    {1, 2, Feature_Existence},
    {2, 2, Feature_Distance2P},
    {3, 2, Feature_Area2P},
    {4, 2, Feature_Count2P},
    {5, 2, Feature_Curvature},
    {6, 0, Feature_Position},
    {7, 0, Feature_LanguageDependent},
    {8, 2, Feature_RawRectRatio},
    {9, 2, Feature_AspectRatio},
    {10, 3, Feature_Angle3P},
    {0x8000, 0, OnStroke<Feature_FitlinePeakDiff>},
    {0x8001, 0, OnStroke<Feature_FitlinePeakAngle>},
    {0x8002, 0, OnStroke<Feature_AngleofStartEndPoint>},
    {0x8003, 0, OnStroke<Feature_StartPointPosVerti>},
    {0x8004, 0, OnStroke<Feature_StartPointPosHoriz>},
    {0x8005, 0, OnStroke<Feature_EndPointPos>},
    {0x8006, 0, OnStroke<Feature_FirstAvgQslope>},
    {0x8007, 0, OnStroke<Feature_CurveClockWise>},
    {0x8008, 0, OnStroke<Feature_XPeakPlus>},
    {0x8009, 0, OnStroke<Feature_XPeakMinus>},
    {0x800A, 0, OnStroke<Feature_XPeakMinusSolo>},
    {0x800B, 0, OnStroke<Feature_YPeakPlus>},
    {0x800C, 0, OnStroke<Feature_YPeakMinus>},
    {0x800D, 0, OnStroke<Feature_StartAngle>},
    {0x800E, 0, OnStroke<Feature_EndAngle>},
    {0x800F, 0, OnStroke<Feature_YConvexCave>},
    {0x8010, 0, OnStroke<Feature_YConvexCaveAngle>},
    {0x8011, 0, OnStroke<Feature_YConcave>},
    {0x8012, 0, OnStroke<Feature_YConcaveAngle>},
    {0x8013, 0, Feature_DotPos},
    {0x8014, 0, Feature_AreaYPos},
    {0x8015, 0, Feature_HasShirorekha},
    {0x8016, 0, Feature_DotCount},
    {0x8017, 0, OnStroke<Feature_YConcaveVex>},
    {0x8018, 0, OnStroke<Feature_YConcaveVexAngle>},
    {0x8019, 0, OnStroke<Feature_XPeakCount>},
    {0x801A, 0, OnStroke<Feature_CurveCounterClockWise>},
    {0x801B, 0, OnStroke<Feature_StartSlopeSummation>},
    {0x801C, 0, OnStroke<Feature_FHXDiffRatio>},
    {0x801D, 0, OnStroke<Feature_HMinAng>},
    {0x801E, 0, OnStroke<Feature_BHPeakAngle>},
    {0x801F, 0, OnStroke<Feature_BHPeakArea>},
    {0x8020, 0, OnStroke<Feature_APointSize>},
    {0x8021, 0, OnStroke<Feature_AAreaSizeRatioByPoint>},
    {0x8022, 0, OnStroke<Feature_AIsIntersectCW>},
    {0x8023, 0, OnStroke<Feature_AIsIntersectCCW>},
    {0xF001, 0, nullptr},
    {0xF002, 0, nullptr},
    {0xF003, 0, nullptr},
};

}  // namespace

ResultCode FeatureManager::GetFeatureSize(int32_t* size) {
  *size = std::size(kFeatures);
  return kSuccess;
}

ResultCode FeatureManager::GetFeatureID(uint32_t index, uint32_t* id) {
  // Positions aren't ids: position 10 gives id 10, but position 11 gives 0x8000.
  if (index >= std::size(kFeatures)) return kOutOfRange;
  *id = kFeatures[index].id;
  return kSuccess;
}

ResultCode FeatureManager::GetObject(uint32_t id, const Feature** feature) {
  // A row with a null function counts as not found, so 0xF001 is listed by GetFeatureID yet
  // refused here. That keeps Run from calling a null pointer.
  const Feature* found = std::find_if(std::begin(kFeatures), std::end(kFeatures),
                                      [id](const Feature& f) { return f.id == id && f.Run != nullptr; });
  if (found == std::end(kFeatures)) return kOutOfRange;
  *feature = found;
  return kSuccess;
}

ResultCode FeatureManager::GetPointSize(uint32_t id, uint16_t* count) {
  const Feature* feature = nullptr;
  const ResultCode result = GetObject(id, &feature);
  // Id 10 gives 3. On failure the caller's count stays as it was.
  if (result == kSuccess) *count = feature->pointCount;
  return result;
}

ResultCode FeatureManager::Run(const FeatureSet& set, const Ink& ink, uint16_t stroke, int32_t* value) {
  const Feature* feature = nullptr;
  const ResultCode result = GetObject(set.id, &feature);
  // An unknown id returns before anything is measured, and the value keeps what it held.
  return result == kSuccess ? feature->Run(ink, set.param, stroke, value) : result;
}

}  // namespace SCRB
