#pragma once

#include <limits>
#include <span>

#include "hwr/feature/overlapvalue.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/segmentation/segmentation.h"

namespace kavrin::hwr {

// The last step: for each group a matrix of the spans of parts that may be one character, or several where the group is
// too long for one. Cell (i, j) is for the parts i to j. Cells of too many parts, of several parts that lie far too
// wide, and those that would part strokes written over each other stay empty; those that part what looks like one
// letter, or have a gap, get a penalty. In single-character mode the whole group has the one cell. Reads SortPart,
// SegmentBound and, for words, OverLapValue.
class MakeMatrix : public Segmentation {
 public:
  static constexpr int kId = 4003;
  // Longer groups are cut where their gap is widest. Few lines have as many letters, and no word has.
  static constexpr uint32_t kMaxParts = 128;

  MakeMatrix() = default;
  MakeMatrix* Clone() const override { return new MakeMatrix(*this); }
  // Replaces `matrices`. kInvalidArgument, and no change, without the records; kOutOfMemory, and a part of the result,
  // without memory.
  Result Run(Context* context, Trace& trace, FeatureMap& map, MutableArray<CellMatrix>& matrices) override;

 protected:
  static constexpr int32_t kAnyGap = 100000;  // in percent
  static constexpr int32_t kAnyPenalty = std::numeric_limits<int32_t>::max();

  // Cells that overlap others by more percent than the largest penalty stay empty. Of the rest, a share counts.
  // So do those of high strokes with a gap wider than that share of their height.
  MakeMatrix(uint32_t max_parts, int32_t max_penalty, int32_t overlap_percent = 100, int32_t max_gap = kAnyGap)
      : max_parts_(max_parts), max_penalty_(max_penalty), overlap_percent_(overlap_percent), max_gap_(max_gap) {}

 private:
  struct Strokes {
    const SegmentBound::DataType& bounds;
    const OverLapValue::DataType& overlaps;
  };
  // The one cell of a character, however many parts it has.
  static bool FillCell(std::span<const Part> parts, const SegmentBound::DataType& bounds, CellMatrix& matrix);
  // `before` counts the group's parts in earlier matrices.
  bool FillMatrix(std::span<const Part> parts, uint32_t before, const Strokes& strokes, CellMatrix& matrix) const;

  uint32_t max_parts_ = 5;
  int32_t max_penalty_ = 50;
  int32_t overlap_percent_ = 100;
  int32_t max_gap_ = kAnyGap;
};

}  // namespace kavrin::hwr
