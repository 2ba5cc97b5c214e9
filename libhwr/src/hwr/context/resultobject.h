#pragma once

#include "porting/string.h"

namespace kavrin::hwr {

// The result handle of the C interface: lines of blocks in reading order, each with its ranked texts.
class ResultObject : public BuiltinBase {
 public:
  enum CompleteType : int32_t { kCompleteNone = 0, kCompletePart = 1, kCompleteAll = 2 };

  struct Block {
    MutableArray<WideString> candidates;  // best first
    CompleteType complete_type = kCompleteNone;
    int32_t stroke_count = 0;  // strokes processed up to the end of this block
    int32_t score = 0;         // of the best candidate
  };
  using Line = MutableArray<Block>;

  void Clear();
  // Starts a new line; 1, and none, while the result is empty.
  Result PushLine();
  // Appends the block to the last line, with its first candidates only when it has too many. 2 for a block without
  // text, 5 without memory.
  Result PushBlock(Block&& block);

  const MutableArray<Line>& lines() const { return lines_; }

  // Of each block, whichever engine read it.
  uint32_t max_candidates = 10;

 private:
  MutableArray<Line> lines_;
};

}  // namespace kavrin::hwr
