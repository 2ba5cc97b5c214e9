#pragma once

#include "hwr/feature/baseline.h"

namespace kavrin::hwr {

// A core zone that may be as narrow as the caller allows, in place of BaseLine and under its key.
class EnglishBaseLine : public BaseLine {
 public:
  EnglishBaseLine* Clone() const override { return new EnglishBaseLine(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;

  // `strokes` are those of the trace, cut at every mark.
  static Zone GetCorpusArea(const Trace& trace, const Segment& strokes, int32_t min_length);

  // The longest run of rows above the threshold, the lowest on the page among equals. Where the lowest run of all is
  // shorter than min_length: from the first to the last row above the threshold. A run's length is last - first.
  static Zone EstimateCoreRegion(const Analyzer::Values& profile, int32_t threshold, int32_t min_length);
};

}  // namespace kavrin::hwr
