#pragma once

#include "common/records.h"
#include "porting/array.h"

// How a line is read: its strokes are grouped into blocks, blocks into word segments, and each span of a segment's
// blocks is recognised as one character. What was found stands in the segment's matrix, which a path search reads.
namespace umber {

inline constexpr int kMaxSegments = 20;
inline constexpr int kMaxSegmentBlocks = 50;

// Consecutive strokes that belong together.
struct tagBasicBlock {
  int32_t nFirstStroke;
  int32_t nEndStroke;  // one past the last
  tagKAVRECT udRect;
  int32_t nShape;  // 0 ordinary, 1 flat, 2 tall
};
using BlockList = kavrin::MutableArray<tagBasicBlock>;

// The blocks of one word segment: a view of the line's list, which must outlive it.
struct tagCFORM {
  const tagBasicBlock* pudBlock;
  int32_t nBlock;

  // Block i has the strokes Boundary(i) to Boundary(i + 1) - 1.
  int32_t Boundary(int i) const { return i == 0 ? pudBlock[0].nFirstStroke : pudBlock[i - 1].nEndStroke; }
};

// What a span of blocks is read as.
struct tagMCELL {
  int32_t nResult;  // index into the matrix's results; -1 when the span wasn't tried
  int32_t nDist;    // kUnread, the distance of the best candidate, or a path's sum: see WORD_CalcCharAccDist
  int32_t nNblk;    // characters of that path
};

// A word segment with the readings of its spans. Cell (s, e) is that of the blocks s to e.
struct tagMATRIXLST {
  tagCFORM udForm;
  kavrin::MutableArray<tagMCELL> udCell;
  kavrin::MutableArray<tagKAVRESULT> udResult;
  kavrin::MutableArray<int32_t> nBestStart;  // by last block: where the last character of the best path begins

  tagMCELL& Cell(int s, int e) { return udCell[s * udForm.nBlock + e]; }
  const tagMCELL& Cell(int s, int e) const { return udCell[s * udForm.nBlock + e]; }
  // Null for a span that wasn't tried.
  tagKAVRESULT* Result(int s, int e) {
    const int32_t i = Cell(s, e).nResult;
    return i < 0 ? nullptr : &udResult[i];
  }
  const tagKAVRESULT* Result(int s, int e) const { return const_cast<tagMATRIXLST*>(this)->Result(s, e); }
};

// One character of a path.
struct tagBSEGMENT {
  int32_t nStart, nEnd;     // first and last block
  int32_t nCandIdx;         // which candidate the path uses
  tagKAVRESULT* pudResult;  // the matrix's
};

// A way to read a segment.
struct tagPATHCANDIDATE {
  int32_t nChar;
  int32_t nScore;    // smaller is better
  int32_t nPenalty;  // of shapes, kept for the composition of mixed words
  tagBSEGMENT udSeg[kMaxSegmentBlocks];
};

}  // namespace umber
