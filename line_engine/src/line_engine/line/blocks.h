#pragma once

#include <span>

#include "line_engine/ink.h"
#include "line_engine/limits.h"

namespace line_engine {

// A line's ink in blocks: strokes in writing order that belong to one character at most. A character is a run of one to
// kMaxRun blocks, so there are rather too many blocks than too few.

struct Block {
  InkBox box;  // without tails that would stretch it
  int first_stroke;
  int last_stroke;
  int size;       // the longer side
  int near_size;  // the largest size around, its own included

  bool operator==(const Block& other) const {
    return box == other.box && first_stroke == other.first_stroke && last_stroke == other.last_stroke;
  }
};

struct StrokeSpan {
  uint16_t first;
  uint16_t end;  // its stroke end
};

class Blocks {
 public:
  void Clear() { count_ = 0; }

  // Cuts the ink's first `strokes` strokes, kMaxStrokes at most. Returns how many leading blocks are as they were for
  // the last ink, or 0 when the change begins further back than a character reaches.
  int Segment(const InkPoint* ink, int strokes) { return Segment(ink, strokes, false); }

  // For several lines of writing. First it moves what was written below or above to the right end of the first line, in
  // the caller's ink; then only blocks that overlap are joined.
  int SegmentLines(InkPoint* ink, int strokes);

  int size() const { return count_; }
  const Block& operator[](int i) const { return blocks_[i]; }
  // Most blocks are about as large.
  int typical_size() const { return typical_size_; }

  InkBox UnionBox(int first, int last) const;
  // The points of the blocks, with the last stroke's end.
  StrokeSpan PointsOf(int first, int last) const {
    return {strokes_[blocks_[first].first_stroke].first, strokes_[blocks_[last].last_stroke].end};
  }
  // Of each stroke, tails included.
  std::span<const InkBox> StrokeBoxesOf(int first, int last) const {
    return {&stroke_boxes_[blocks_[first].first_stroke], &stroke_boxes_[blocks_[last].last_stroke] + 1};
  }
  // Between two blocks' boxes, 0 when they overlap; and in 1/256 of the typical size, 1,024 at most.
  int Gap(int a, int b) const;
  int RelativeGap(int a, int b) const;
  // The same between a block's ink and that of the next one, tails included.
  int InkGapAfter(int block) const;

  // The nearest block on either side of a run among those around it, and how far its edge is: 255 at most. -1: none.
  struct Neighbour {
    int block;
    int gap;
  };
  Neighbour LeftOf(int first, int last) const;
  Neighbour RightOf(int first, int last) const;

  // Whether a run is too wide, too high, or too clearly split, to be one character.
  bool IsSplit(int first, int last) const;

 private:
  int Segment(const InkPoint* ink, int strokes, bool only_overlapping);
  void JoinLines(InkPoint* ink) const;
  int FindStrokes(const InkPoint* ink, int strokes);
  void TrimByEdges(const InkPoint* ink);
  void TrimByGravity(const InkPoint* ink);
  template <typename Test>
  bool Merge(const Test& belongs);
  void CutTrailingMarks(const InkPoint* ink, const Block* strokes);
  void MeasureTypicalSize();
  void RaiseNearSizes();
  InkBox Centered(const InkPoint* ink, const Block& block) const;
  std::span<Block> all() { return {blocks_, static_cast<size_t>(count_)}; }

  int count_ = 0;
  int typical_size_ = 0;
  StrokeSpan strokes_[kMaxStrokes];
  InkBox stroke_boxes_[kMaxStrokes];
  Block blocks_[kMaxStrokes];
};

}  // namespace line_engine
