#pragma once

#include "hwr/common/analyzer.h"
#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// The core zone of a line of writing: the rows between the tops of the small letters and the line on which they stand.
// It is found in the ink's row profile, where ascenders and descenders leave few pixels.
class BaseLine : public Feature {
 public:
  static constexpr int kId = 2009;
  // First and last row of the zone; the last one is the base line.
  struct Zone {
    int32_t top = 0;
    int32_t bottom = 0;
    int64_t Height() const { return int64_t{bottom} - top; }
    friend bool operator==(const Zone&, const Zone&) = default;
  };
  using DataType = FeatureRecord<kId, Zone>;

  BaseLine* Clone() const override { return new BaseLine(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;

  // `strokes` are those of the trace, cut at every mark. 5 without memory, as below.
  static Result GetCorpusArea(const Trace& trace, const Segment& strokes, Zone* zone);

  // The zone in a profile with an entry per row, which gets smoothed. Ink that leaves the profile empty (it lies at
  // negative coordinates) has its whole height for a zone.
  static Result GetCorpusArea(const Trace& trace, Analyzer::Values& profile, Zone* zone);

  // The longest run of rows above the threshold, the lowest on the page among equals. Where that is shorter than a
  // fifth of the ink's height: from the first to the last row above the threshold.
  static Zone EstimateCoreRegion(const Trace& trace, const Analyzer::Values& profile, int32_t threshold);
};

}  // namespace kavrin::hwr
