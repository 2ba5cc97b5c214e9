/*
 * Finds the core zone by counting ink per row, smoothing the counts and keeping the rows above a
 * threshold. Run stores what GetCorpusArea finds; EstimateCoreRegion picks among the dense runs.
 * Ink without a usable profile falls back to its full extent.
 */
#include "hwr/feature/baseline.h"

#include <algorithm>

#include "hwr/arrangestroke/linesegmentation.h"

namespace kavrin::hwr {
namespace {

BaseLine::Zone GetExtent(const Trace& trace) {
  const Rect box = Trace::GetPointBound(trace.All());
  return {box.top, box.bottom};
}

}  // namespace

Result BaseLine::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  Zone zone;
  const Result result = GetCorpusArea(trace, strokes, &zone);
  return result == kSuccess ? map.Store(new DataType(zone)) : KAVRIN_FAIL(result);
}

Result BaseLine::GetCorpusArea(const Trace& trace, const Segment& strokes, Zone* zone) {
  Analyzer::Values profile;
  const Result result = Analyzer::Histogram(trace, strokes, Analyzer::kAxisY, profile, false, 1);
  // Only this failure is passed on; any other leads to the empty profile below.
  if (result == kOutOfMemory) return result;
  // Ink too large to draw is all zone.
  if (result != kSuccess) profile.Clear();
  return GetCorpusArea(trace, profile, zone);
}

Result BaseLine::GetCorpusArea(const Trace& trace, Analyzer::Values& profile, Zone* zone) {
  // Also true for an empty profile, so the steps below always have some ink to work on.
  if (std::all_of(profile.begin(), profile.end(), [](int32_t count) { return count == 0; })) {
    *zone = GetExtent(trace);
    return kSuccess;
  }
  (void)Analyzer::SmoothValues(profile);
  // Rows that all hold the same have no threshold: then each one with ink is inside.
  int32_t threshold = 0;
  if (!Analyzer::GetThreshold(profile, threshold)) return kOutOfMemory;
  *zone = EstimateCoreRegion(trace, profile, threshold);
  // Round letters are dense at their tops and at their feet, and neither is the zone.
  if (5 * zone->Height() < 2 * int64_t{LineSegmentation::EstimateCharSize(trace)}) {
    // The zone is under two fifths of the character size, say 10 for a size of 30, so it is
    // widened to reach from the first dense row to the last.
    const auto is_inside = [=](int32_t count) { return count > threshold; };
    const auto* const first = std::find_if(profile.begin(), profile.end(), is_inside);
    const auto* last = profile.end();
    while (last != first && !is_inside(last[-1])) --last;
    // Without a dense row the estimate from above stays.
    if (first != last) {
      *zone = {static_cast<int32_t>(first - profile.begin()), static_cast<int32_t>(last - profile.begin()) - 1};
    }
  }
  return kSuccess;
}

BaseLine::Zone BaseLine::EstimateCoreRegion(const Trace& trace, const Analyzer::Values& profile, int32_t threshold) {
  const auto is_inside = [=](int32_t count) { return count > threshold; };
  const int32_t* const end = profile.end();
  const int32_t* run = std::find_if(profile.begin(), end, is_inside);
  // No row above the threshold gives 0-0.
  if (run == end) return {};

  Zone all = {static_cast<int32_t>(run - profile.begin()), 0};
  Zone longest;
  while (run != end) {
    const int32_t* const behind = std::find_if_not(run, end, is_inside);
    const Zone zone = {static_cast<int32_t>(run - profile.begin()), static_cast<int32_t>(behind - profile.begin()) - 1};
    // `>=` lets the lower of two equal runs win: of 1-2 and 4-5 it keeps 4-5.
    if (zone.Height() >= longest.Height()) longest = zone;
    all.bottom = zone.bottom;
    run = std::find_if(behind, end, is_inside);
  }
  const Zone extent = GetExtent(trace);
  const int64_t height = extent.Height();
  // Height is bottom minus top, so a single row has 0. For ink of height 25 the run needs at least
  // 5; for height 9 a run like 4-5 is enough.
  return longest.Height() >= height / 5 ? longest : all;
}

}  // namespace kavrin::hwr
