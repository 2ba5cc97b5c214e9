/*
 * Finds the core rows of a line of writing from a histogram of its ink by rows. GetCorpusArea
 * builds and smooths the profile and derives a threshold from it, and EstimateCoreRegion picks the
 * rows above that. Ink without a usable profile gets its whole height.
 */
#include "hwr/feature/englishbaseline.h"

#include <algorithm>

namespace kavrin::hwr {

Result EnglishBaseLine::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  (void)map.Store(new DataType(GetCorpusArea(trace, strokes, 0)));
  // With a min_length of 0 the lowest run is always long enough, so the longest run is taken.
  return kSuccess;
}

BaseLine::Zone EnglishBaseLine::GetCorpusArea(const Trace& trace, const Segment& strokes, int32_t min_length) {
  Analyzer::Values profile;
  // A failed histogram is treated like an empty one, and the test below then holds for it.
  if (Analyzer::Histogram(trace, strokes, Analyzer::kAxisY, profile, false, 1) != kSuccess) profile.Clear();
  // An empty profile has the ink's whole height for a zone.
  if (std::all_of(profile.begin(), profile.end(), [](int32_t count) { return count == 0; })) {
    BaseLine::Zone zone;
    (void)BaseLine::GetCorpusArea(trace, profile, &zone);
    return zone;
  }
  (void)Analyzer::SmoothValues(profile);
  int32_t threshold = 0;
  Analyzer::GetThreshold(profile, threshold);
  return EstimateCoreRegion(profile, threshold, min_length);
}

BaseLine::Zone EnglishBaseLine::EstimateCoreRegion(const Analyzer::Values& profile, int32_t threshold,
                                                   int32_t min_length) {
  const auto is_inside = [=](int32_t count) { return count > threshold; };
  const int32_t* const first = std::find_if(profile.begin(), profile.end(), is_inside);
  if (first == profile.end()) return {};
  // Needs no lower bound, since a row above the threshold is known to exist.
  const int32_t* last = profile.end() - 1;
  while (!is_inside(*last)) --last;
  const int32_t* last_run = last;
  while (last_run != first && is_inside(last_run[-1])) --last_run;

  // Ink of no height lets the base class take the longest run, however short.
  if (last - last_run >= min_length) return BaseLine::EstimateCoreRegion(Trace(), profile, threshold);
  // In 0 5 5 0 5 5 0 with threshold 0 the lowest run is 4-5, of length 1. A min_length of 2
  // therefore gives 1-5.
  return {static_cast<int32_t>(first - profile.begin()), static_cast<int32_t>(last - profile.begin())};
}

}  // namespace kavrin::hwr
