#pragma once

#include "common/segments.h"

// A line of kana or Bopomofo, whatever its length: what its spans of blocks were read as, and the best way to read all
// of them. Only spans of up to six strokes can be a character, so only those are kept.
namespace umber {

class LineCells {
 public:
  // Cells without readings. The blocks must outlive them. False when memory is exhausted.
  [[nodiscard]] bool Start(const BlockList& blocks);

  const tagCFORM& form() const { return form_; }
  int blocks() const { return form_.nBlock; }
  // The last block of the longest span that begins with block s; s - 1 when that block alone has too many strokes.
  int LastEnd(int s) const { return s + starts_[s + 1] - starts_[s] - 1; }
  int Strokes(int s, int e) const { return form_.Boundary(e + 1) - form_.Boundary(s); }

  // Null for a span that is too long.
  tagKAVRESULT* Result(int s, int e) { return e > LastEnd(s) ? nullptr : &results_[starts_[s] + e - s]; }
  const tagKAVRESULT* Result(int s, int e) const { return const_cast<LineCells*>(this)->Result(s, e); }
  // That of the best candidate; kUnread when the span isn't a character.
  int32_t Distance(int s, int e) const {
    const tagKAVRESULT* result = Result(s, e);
    return result == nullptr || result->nCand < 1 ? kUnread : result->udCandList[0].nDist;
  }

  // Writes the characters of the best path, at most max, and answers their number. Blocks that belong to no readable
  // span are left out, and what lies between them is read on its own.
  int Read(const tagKAVRC& rc, tagKAVRESULT* results, int max);

 private:
  // The best way to read the blocks first to last: by its first block, where each character ends, kSkipped for a block
  // that is left out.
  static constexpr int kSkipped = -1;
  void FindBestPath(int first, int last, int* ends) const;
  int ReadPart(const tagKAVRC& rc, int first, int last, const int* ends, tagKAVRESULT* results, int max);

  tagCFORM form_{};
  int starts_[kMaxStrokes + 2];  // of the spans that begin with a block
  kavrin::MutableArray<tagKAVRESULT> results_;
};

// The size of a line's characters.
struct LineMeasures {
  tagKAVRECT boxes[kMaxStrokes];  // of the strokes
  int largest;                    // width or height of a stroke

  explicit LineMeasures(const tagKAVINK& ink);
  int GetCharSize(const BlockList& blocks) const;

 private:
  int width_, height_;
};

// Whether a stroke that begins at box lies over or under a block, or no more than gap to the right of it.
bool OverlapsInX(const tagKAVRECT& block, const tagKAVRECT& box, int gap);

}  // namespace umber
