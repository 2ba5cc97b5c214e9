#include "hwr/preprocessor/skewcorrection.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "hwr/common/analyzer.h"
#include "hwr/common/normalizespace.h"
#include "hwr/feature/englishbaseline.h"
#include "hwr/preprocessor/bottompoints.h"
#include "porting/math.h"

namespace kavrin::hwr {

void AbstactSkewCorrection::RotateStroke(Trace& trace, int32_t degrees) {
  const Float cosine = Math::Cos(degrees);
  const Float sine = Math::Sin(degrees);
  for (Point& p : trace) {
    if (Trace::IsMark(p)) continue;
    const int64_t x = int64_t{p.x} * cosine.value + int64_t{p.y} * sine.value;
    const int64_t y = int64_t{p.y} * cosine.value - int64_t{p.x} * sine.value;
    p.x = Trace::ClampX(x / cosine.scale);
    p.y = ClampToInt32(y / cosine.scale);
  }
}

namespace english {
namespace {

constexpr uint32_t kMinFeet = 3;

// The bottom points that are no farther from the base line than they are on average. False when too few are left.
bool GetMinimaValues(const Trace& trace, int32_t base_line, Trace& minima) {
  if (!GetBottomPoints(trace, minima) || minima.size() < kMinFeet) return false;
  const auto get_distance = [=](const Point& p) { return std::abs(int64_t{p.y} - base_line); };
  int64_t limit = 0;
  for (const Point& p : minima) limit += get_distance(p);
  limit /= minima.size();
  minima.Erase(std::remove_if(minima.begin(), minima.end(), [&](const Point& p) { return get_distance(p) > limit; }),
               minima.end());
  return minima.size() >= kMinFeet;
}

// How far the base line falls to the right, in degrees; 0 where it can't be told.
int32_t GetSkew(const Trace& trace, int32_t base_line) {
  Trace minima, line;
  Analyzer::Values deviations;
  int32_t slope, intercept;
  if (!GetMinimaValues(trace, base_line, minima) ||
      !Analyzer::LinearCurveFitting(minima, line, slope, intercept, deviations, nullptr, nullptr)) {
    return 0;
  }
  return Math::Atan2(slope, Analyzer::kDivideErrorCorrectValue);
}

}  // namespace

Result SkewCorrection::Run(Trace& trace) {
  mapper.MakeIdentical(&trace);
  NormalizeLargeTrace(trace);
  const BaseLine::Zone area = EnglishBaseLine::GetCorpusArea(trace, Segment(trace, Trace::kAnyMark), 0);
  const int32_t angle = GetSkew(trace, area.bottom);
  if (angle == 0) return kSuccess;
  RotateStroke(trace, angle);
  trace.Move({0, 0, 0});
  return kSuccess;
}

void SkewCorrection::NormalizeLargeTrace(Trace& trace) {
  constexpr int32_t kMaxSize = 1000;
  // Beyond it the scale, in whole thousandths, would be 0 and the ink gone.
  constexpr int64_t kMaxScalable = int64_t{kMaxSize} * 1000;
  if (!Trace::HasPoints(trace.All())) return;
  Rect box;
  Trace::GetBound(trace.All(), box);
  const int64_t width = box.Width();
  const int64_t height = box.Height();
  const bool is_high = height > kMaxSize;
  const int64_t size = is_high ? height : width;
  if (size <= kMaxSize || size > kMaxScalable) return;
  NormalizeSpace normalize;
  normalize.mode = is_high ? NormalizeSpace::kFitHeight : NormalizeSpace::kFitWidth;
  // The other side is as large as the ink, which keeps coordinates above 0 and their rounding even.
  normalize.target = {0, 0, is_high ? ClampToInt32(width + 1) : kMaxSize,
                      is_high ? kMaxSize : ClampToInt32(height + 1)};
  (void)normalize.Run(trace);
  trace.Move({0, 0, 0});
  mapper = std::move(normalize.mapper);
}

}  // namespace english
}  // namespace kavrin::hwr
