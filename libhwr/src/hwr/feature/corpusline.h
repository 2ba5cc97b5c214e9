#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// What the height checks of letters start from. Reads MainSub, SegmentBound and BaseLine.
class CorpusLine : public Feature {
 public:
  static constexpr int kId = 2012;
  struct Measures {
    // The highest row of the main strokes; 0x7fffffff without any.
    int32_t top = 0x7fffffff;
    // Whether enough of the ink stays clearly below a character's height above the base line. Only then do heights
    // tell tall letters from small ones.
    bool trust = false;
    int32_t char_size = 0;
    // Whether one letter at least is small beside the others, as in "What", whose line isn't trusted.
    bool has_small = false;
  };
  using DataType = FeatureRecord<kId, Measures>;

  // Strokes that belong together: those that overlap horizontally, and those written in between.
  struct Block {
    Rect rect;
    // Rows of its points; both 0 when it has none.
    int32_t top;
    int32_t bottom;

    int64_t height() const { return int64_t{bottom} - top; }
  };

  CorpusLine* Clone() const override { return new CorpusLine(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;

  // False without memory.
  static bool BlockConstruct(const MutableArray<Range>& strokes, MutableArray<Block>& blocks);
  // The mean height of the higher half of the blocks, else that of the first one; 0 without blocks.
  static int64_t EstimateCharSize(const MutableArray<Block>& blocks);
  static bool IsTrust(const MutableArray<Block>& blocks, int32_t base_line);
  static bool HasSmall(const MutableArray<Block>& blocks, int32_t base_line);
};

}  // namespace kavrin::hwr
