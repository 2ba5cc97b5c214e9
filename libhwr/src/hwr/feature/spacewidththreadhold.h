#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// The gap between strokes from which on they belong to different words: the height of the core zone, but at least
// half that of a character, and hardly more where the zone is as high as the characters; less where all letters have
// one height and some gaps are far wider than the others. Reads BaseLine, CorpusLine and SegmentBound.
class SpaceWidthThreadhold : public Feature {
 public:
  static constexpr int kId = 2014;
  // In trace units; 0 or less for ink without a proper core zone.
  struct Width {
    int32_t threshold = 0;
    int32_t even = 0;  // above 0 where narrower spaces are left to the path search: as likely a space as none
  };
  using DataType = FeatureRecord<kId, Width>;

  SpaceWidthThreadhold* Clone() const override { return new SpaceWidthThreadhold(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

// For Latin words: people who print write their letters wide apart, but as evenly as their words. A space is as much
// wider than the gap that letters usually have on the line as a character's height is wider than the space. Reads
// CorpusLine and SegmentBound.
class LatinSpaceWidthThreadhold : public SpaceWidthThreadhold {
 public:
  LatinSpaceWidthThreadhold* Clone() const override { return new LatinSpaceWidthThreadhold(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

// For digits and signs, which all have the height of a capital: 80 percent of the height from the top of the main
// strokes to the base line, or to the lowest point where that lies deeper, and less for such gaps. Without main strokes
// it is a large negative number. Reads BaseLine, CorpusLine and SegmentBound.
class DigitSpaceWidthThreadhold : public SpaceWidthThreadhold {
 public:
  DigitSpaceWidthThreadhold* Clone() const override { return new DigitSpaceWidthThreadhold(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;
};

// Arabic letters are measured like digits.
class ArabicSpaceWidthThreadhold : public DigitSpaceWidthThreadhold {
 public:
  ArabicSpaceWidthThreadhold* Clone() const override { return new ArabicSpaceWidthThreadhold(*this); }
};

}  // namespace kavrin::hwr
