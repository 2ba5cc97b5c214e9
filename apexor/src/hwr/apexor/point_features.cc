// Features that measure a stroke between points that the template chooses with its search block: the start, the lowest
// point, a crossing and so on. The four parameter words choose the variant.

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "hwr/apexor/character_features.h"
#include "hwr/apexor/feature_measures.h"
#include "hwr/apexor/feature_point.h"
#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {
namespace {

using Words = decltype(FeatureParam::words);

// A stroke and the points that the template's search found on it.
struct Chosen {
  static constexpr int kMaxPoints = 4;
  const Ink::Stroke* stroke = nullptr;
  int count = 0;
  uint16_t index[kMaxPoints] = {};

  const vector<tagPoint>& points() const { return stroke->m_points; }
  const tagPoint& operator[](int i) const { return stroke->m_points[index[i]]; }
};

// kDegenerate: the search failed. kNotApplicable: there is no such stroke, or a kind had no hit.
ResultCode FindPoints(const Ink& ink, const FeatureParam& param, uint16_t stroke, bool saved, Chosen* chosen) {
  chosen->stroke = FindStroke(saved ? ink.m_rawStrokes : ink.m_strokes, stroke);
  if (chosen->stroke == nullptr) return kNotApplicable;
  vector<FeaturePoint::Result> found;
  if (Failed(FeaturePointManager::GetInstance()->Run(chosen->stroke, &param.search, &found))) {
    return kDegenerate;
  }
  chosen->count = std::min<int>(found.size(), Chosen::kMaxPoints);
  for (int i = 0; i < chosen->count; ++i) {
    if (found[i].index >= chosen->points().size()) return kNotApplicable;
    chosen->index[i] = found[i].index;
  }
  return kSuccess;
}

void LogNoPoints() { KAVRIN_LOG(kDebug, "FeaturePointManager return fail\n"); }

// For the features that can't do with any other number of points.
ResultCode FindExactly(int count, const Ink& ink, const FeatureParam& param, uint16_t stroke, bool saved,
                       Chosen* chosen) {
  const ResultCode result = FindPoints(ink, param, stroke, saved, chosen);
  if (result == kDegenerate) LogNoPoints();
  if (result != kSuccess) return result;
  return chosen->count == count ? kSuccess : kDegenerate;
}

bool HasDot(const Ink& ink) {
  return std::any_of(ink.m_shapes.begin(), ink.m_shapes.end(), [](const Shape& s) { return s.m_type == Shape::kDot; });
}

// The peak threshold of Existence, which for saved strokes is a percentage of the writing box. Width goes with y and
// height with x: the trained models rest on it.
int32_t PeakThreshold(const Ink& ink, const Words& words) {
  if (words[2] != 1) return words[3];
  const tagRect& box = ink.m_box;
  if (words[0] == 0) return static_cast<int32_t>(int64_t{std::abs(box.top - box.bottom)} * words[3] / 100);
  if (words[0] == 1) return static_cast<int32_t>(int64_t{std::abs(box.left - box.right)} * words[3] / 100);
  return words[3];
}

}  // namespace

// word 0 = 1: on the strokes as written.
ResultCode Feature_Angle2P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value) {
  Chosen at;
  const ResultCode result = FindExactly(2, ink, param, stroke, param.words[0] == 1, &at);
  if (result != kSuccess) return result;
  *value = HeadingUnits(at[0], at[1]);
  return kSuccess;
}

// The angle at the second point. word 0 = 1: on the strokes as written.
ResultCode Feature_Angle3P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value) {
  Chosen at;
  const ResultCode result = FindExactly(3, ink, param, stroke, param.words[0] == 1, &at);
  if (result != kSuccess) return result;
  *value = (Heading(at[0], at[1]) - Heading(at[2], at[1])) / 32;
  return kSuccess;
}

// Whether there is, between two points, a maximum (word 1 = 0), a minimum (1) or a crossing of the stroke with itself
// (3); or a dot anywhere in the ink (2). word 0: peaks of 0 = x, 1 = y, 2 = x + y. word 2 = 1: on the strokes as
// written. word 3: the peak threshold.
ResultCode Feature_Existence(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value) {
  const Words& words = param.words;
  if (words[1] == 2) {
    *value = YesOrNo(HasDot(ink));
    return kSuccess;
  }
  Chosen at;
  const ResultCode result = FindPoints(ink, param, stroke, words[2] == 1, &at);
  if (result != kSuccess) return result;
  if (at.count < 2) return kNotApplicable;

  vector<uint16_t> hits;
  if (words[1] <= 1) {
    const bool maxima = words[1] == 0;
    (void)InkAnalyzer::FindPeakPoint(&at.points(), static_cast<uint8_t>(words[0]), PeakThreshold(ink, words),
                                     maxima ? &hits : nullptr, maxima ? nullptr : &hits);
    const auto between = [&at](uint16_t k) { return at.index[0] <= k && k <= at.index[1]; };
    *value = YesOrNo(std::any_of(hits.begin(), hits.end(), between));
  } else if (words[1] == 3) {
    vector<tagPoint> part;
    if (InkAnalyzer::SubPolyline(&at.points(), at.index[0], at.index[1], &part) == kObjectMissing) {
      return kObjectMissing;
    }
    (void)InkAnalyzer::FindIntersectPoint(&part, &hits);
    *value = YesOrNo(hits.size() > 0);
  }
  return kSuccess;
}

// word 0: 0 = along x, 1 = along y, 2 = the sum of both. word 1 = 0: without sign.
ResultCode Feature_Distance2P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value) {
  Chosen at;
  const ResultCode result = FindExactly(2, ink, param, stroke, false, &at);
  if (result != kSuccess) return result;
  int dx = at[1].x - at[0].x;
  int dy = at[1].y - at[0].y;
  if (param.words[1] == 0) {
    dx = std::abs(dx);
    dy = std::abs(dy);
  }
  const int measures[] = {dx, dy, dx + dy};
  *value = param.words[0] < std::size(measures) ? measures[param.words[0]] * 10 : -10;
  return kSuccess;
}

// The area that the stroke sweeps between two points. word 1: the area's mode. word 2 = 1: on the strokes as written,
// and divided by the chord.
ResultCode Feature_Area2P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value) {
  *value = 0;
  Chosen at;
  const ResultCode result = FindPoints(ink, param, stroke, param.words[2] == 1, &at);
  if (result == kDegenerate) {
    LogNoPoints();
    return kSuccess;
  }
  if (result != kSuccess) return result;
  if (at.count != 2 || at.index[1] - at.index[0] <= 1) return kSuccess;

  vector<tagPoint> part;
  if (InkAnalyzer::SubPolyline(&at.points(), at.index[0], at.index[1], &part) != kSuccess) return kObjectMissing;
  const uint8_t mode = param.words[1] <= 3 ? static_cast<uint8_t>(param.words[1]) : 0;
  (void)InkAnalyzer::GetPolygonAreaSize(&part, mode, value);
  if (param.words[2] == 1) {
    // Unsigned on purpose: a negative area becomes a very large one, as in the models' training.
    const uint32_t chord = std::max<uint32_t>(CityBlock(at[0], at[1]), 1);
    *value = static_cast<int32_t>(static_cast<uint32_t>(*value) / chord);
  }
  return kSuccess;
}

// The peaks between two points. word 0: of 0 = x, 1 = y, 2 = x + y. word 1: 0 = maxima, 1 = minima, 2 = both. word 3:
// threshold. With a search for another number of points the value of the feature before this one stays.
ResultCode Feature_Count2P(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value) {
  const Words& words = param.words;
  Chosen at;
  const ResultCode result = FindPoints(ink, param, stroke, false, &at);
  if (result != kSuccess) return result;
  if (at.count != 2) return kSuccess;
  if (at.index[0] >= at.index[1]) return kDegenerate;

  vector<tagPoint> part;
  vector<uint16_t> maxima, minima;
  if (InkAnalyzer::SubPolyline(&at.points(), at.index[0], at.index[1], &part) != kSuccess) return kObjectMissing;
  (void)InkAnalyzer::FindPeakPoint(&part, static_cast<uint8_t>(words[0]), words[3], &maxima, &minima);
  int count = 0;
  if (words[1] == 0 || words[1] == 2) count += static_cast<int>(maxima.size());
  if (words[1] == 1 || words[1] == 2) count += static_cast<int>(minima.size());
  *value = count * 100;
  return kSuccess;
}

// The chord between two points against the path. word 1 = 1 counts only the steps that turn in the sense of word 0 and
// lengthens the path by how round it runs. word 0 = 1: on the strokes as written.
ResultCode Feature_Curvature(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value) {
  const Words& words = param.words;
  Chosen at;
  const ResultCode result = FindPoints(ink, param, stroke, words[0] == 1, &at);
  if (result != kSuccess) return result;
  if (at.count == 0) return kNotFound;
  if (at.count < 2) return kNotApplicable;

  const vector<tagPoint>& p = at.points();
  const bool oriented = words[1] == 1;
  int64_t path = 0;
  for (int i = at.index[0]; i < at.index[1]; ++i) {
    if (oriented) {
      if (i + 2 >= static_cast<int>(p.size())) break;
      int16_t side = 0;
      (void)InkAnalyzer::PointOrientation(p[i], p[i + 2], p[i + 1], &side);
      if (side != words[0]) continue;
    }
    path += CityBlock(p[i + 1], p[i]);
  }
  if (oriented) {
    int32_t roundness = 0;
    (void)InkAnalyzer::GetCircleTrackSimilarity(at.stroke, at.index[0], at.index[1], static_cast<uint8_t>(words[0]),
                                                &roundness, false);
    path = std::max<int64_t>(path, 1) + (roundness > 9 ? 4 * roundness : roundness);
  }
  if (words[1] <= 1) *value = Straightness(CityBlock(at[0], at[1]), path);
  *value = std::clamp(*value, -1000, 1000);
  return kSuccess;
}

// How far the stroke bulges to one side of the chord between two points, in per cent of the chord. word 0 = 1: on the
// strokes as written.
ResultCode Feature_AspectRatio(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value) {
  *value = 0;
  Chosen at;
  const ResultCode result = FindExactly(2, ink, param, stroke, param.words[0] == 1, &at);
  if (result != kSuccess) return result;
  const double dx = at[0].x - at[1].x;
  const double dy = at[0].y - at[1].y;
  const double chord = std::max(std::sqrt(dx * dx + dy * dy), 1.0);
  int32_t bulge = 0;
  for (const tagPoint& p : at.points()) {
    bulge = std::max(bulge, static_cast<int32_t>(static_cast<double>(Cross(at[0], at[1], p)) / chord));
  }
  *value = static_cast<int32_t>(bulge / chord * 100);
  return kSuccess;
}

}  // namespace SCRB
