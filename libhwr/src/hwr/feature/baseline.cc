#include "hwr/feature/baseline.h"

#include <algorithm>
#include <numeric>

namespace kavrin::hwr {
namespace {

BaseLine::Zone GetExtent(const Trace& trace) {
  const Rect box = Trace::GetPointBound(trace.All());
  return {box.top, box.bottom};
}

// Rows of the profile to look at. In finer ones single strokes show, and the zone breaks up.
constexpr int64_t kMaxRows = 100;

// Smooths the profile of ink of this height. Where it has more than kMaxRows, several count as one.
void Smooth(int64_t height, Analyzer::Values& profile) {
  const int64_t ratio = std::max<int64_t>(1, height / kMaxRows);
  const int64_t size = profile.size();
  const int64_t rows = (size + ratio - 1) / ratio;
  for (int64_t i = 0; i < rows && ratio > 1; ++i) {
    const int32_t* const first = profile.begin() + i * ratio;
    const int32_t* const end = profile.begin() + std::min(size, (i + 1) * ratio);
    profile[i] = static_cast<int32_t>(std::accumulate(first, end, int64_t{0}) / ratio);
  }
  (void)profile.Resize(rows);
  Analyzer::SmoothValues(profile);
  (void)profile.Resize(size);
  for (int64_t i = size - 1; i >= 0 && ratio > 1; --i) profile[i] = int32_t{profile[i / ratio]};
}

}  // namespace

Result BaseLine::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  map.Store(new DataType(GetCorpusArea(trace, strokes)));
  return kSuccess;
}

BaseLine::Zone BaseLine::GetCorpusArea(const Trace& trace, const Segment& strokes) {
  Analyzer::Values profile;
  if (Analyzer::Histogram(trace, strokes, Analyzer::kAxisY, profile, false, 1) != kSuccess) return GetExtent(trace);
  return GetCorpusArea(trace, profile);
}

BaseLine::Zone BaseLine::GetCorpusArea(const Trace& trace, Analyzer::Values& profile) {
  if (std::all_of(profile.begin(), profile.end(), [](int32_t count) { return count == 0; })) return GetExtent(trace);
  const Zone extent = GetExtent(trace);
  Smooth(int64_t{extent.bottom} - extent.top, profile);
  // Rows that all hold the same have no threshold: then each one with ink is inside.
  int32_t threshold = 0;
  Analyzer::GetThreshold(profile, threshold);
  return EstimateCoreRegion(trace, profile, threshold);
}

BaseLine::Zone BaseLine::EstimateCoreRegion(const Trace& trace, const Analyzer::Values& profile, int32_t threshold) {
  const auto is_inside = [=](int32_t count) { return count > threshold; };
  const int32_t* const end = profile.end();
  const int32_t* run = std::find_if(profile.begin(), end, is_inside);
  if (run == end) return {};

  Zone all = {static_cast<int32_t>(run - profile.begin()), 0};
  Zone longest;
  while (run != end) {
    const int32_t* const behind = std::find_if_not(run, end, is_inside);
    const Zone zone = {static_cast<int32_t>(run - profile.begin()), static_cast<int32_t>(behind - profile.begin()) - 1};
    if (zone.bottom - zone.top >= longest.bottom - longest.top) longest = zone;
    all.bottom = zone.bottom;
    run = std::find_if(behind, end, is_inside);
  }
  const Zone extent = GetExtent(trace);
  const int64_t height = int64_t{extent.bottom} - extent.top;
  return longest.bottom - longest.top >= height / 5 ? longest : all;
}

}  // namespace kavrin::hwr
