#pragma once

#include "common/records.h"
#include "porting/array.h"

// How a line is read: its strokes are grouped into blocks, blocks into word segments, and each span of a segment's
// blocks is recognised as one character. What was found stands in the segment's matrix, which a path search reads.
namespace umber {

inline constexpr int kMaxSegments = 100;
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
  int32_t nBlock;  // at most kMaxSegmentBlocks

  // Block i has the strokes Boundary(i) to Boundary(i + 1) - 1.
  int32_t Boundary(int i) const { return i == 0 ? pudBlock[0].nFirstStroke : pudBlock[i - 1].nEndStroke; }
};

// A word segment with the readings of its spans. (s, e) is the span of the blocks s to e, read as one character.
//
// Who fills it calls Start, then Add for every span worth a try. Behind a block that couldn't be read the rows matter,
// too: the search leaves the block out and goes on.
struct tagMATRIXLST {
  tagCFORM udForm{};
  kavrin::MutableArray<int32_t> nResult;  // by span: index into udResult, -1 for a span that wasn't tried
  kavrin::MutableArray<tagKAVRESULT> udResult;
  bool goes_on = false;  // the next segment belongs to the same word, which was too long for one

  // A matrix without readings. False when memory is exhausted.
  [[nodiscard]] bool Start(const tagCFORM& form) {
    udForm = form;
    nResult.Resize(0);
    udResult.Resize(0);
    goes_on = false;
    return nResult.Resize(form.nBlock * form.nBlock, -1);
  }

  // An empty result for the span, valid until the next call; null when memory is exhausted.
  tagKAVRESULT* Add(int s, int e) {
    const uint32_t size = udResult.size();
    if (!udResult.Resize(size + 1)) return nullptr;
    nResult[s * udForm.nBlock + e] = static_cast<int32_t>(size);
    udResult.back().Clear();
    return &udResult.back();
  }

  // Null for a span that wasn't tried.
  tagKAVRESULT* Result(int s, int e) {
    const int32_t i = nResult[s * udForm.nBlock + e];
    return i < 0 ? nullptr : &udResult[i];
  }
  const tagKAVRESULT* Result(int s, int e) const { return const_cast<tagMATRIXLST*>(this)->Result(s, e); }

  // That of the best candidate; kUnread without one. Rules that raise it to kUnread reject the span.
  int32_t Distance(int s, int e) const {
    const tagKAVRESULT* result = Result(s, e);
    return result == nullptr || result->nCand < 1 ? kUnread : std::min(result->udCandList[0].nDist, kUnread);
  }
};

// One character of a path.
struct tagBSEGMENT {
  int32_t nStart, nEnd;     // first and last block
  int32_t nCandIdx;         // which candidate the path uses
  tagKAVRESULT* pudResult;  // the matrix's
};

// A way to read a segment, or a part of one.
struct tagPATHCANDIDATE {
  int32_t nChar;
  int32_t nScore;    // ten times the mean distance of a character, with penalties; smaller is better
  int32_t nPenalty;  // of shapes, kept for the composition of mixed words
  tagBSEGMENT udSeg[kMaxSegmentBlocks];
};

}  // namespace umber
