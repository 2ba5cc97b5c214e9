#pragma once

#include <string_view>

#include "common/candidates.h"
#include "common/resample.h"
#include "common/segments.h"
#include "common/state.h"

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

  // Reads every span: read(character, s, e, result) answers whether the blocks s to e are one. Codes of simple strokes
  // come easily to any stroke, so their distance is at least this.
  struct SimpleStrokes {
    std::u16string_view codes;
    int32_t least;
  };
  template <typename Reader>
  void ReadSpans(const tagKAVINK& ink, const SimpleStrokes& simple, Reader read) {
    for (int s = 0; s < blocks(); ++s) {
      for (int e = s; e <= LastEnd(s); ++e) {
        tagKAVRESULT& result = *Result(s, e);
        if (!Ink2InkC2(ink, form_.Boundary(s), form_.Boundary(e + 1), engine._udInkC)) continue;
        if (!read(engine._udInkC, s, e, result)) {
          ClearCandidates(result);
          continue;
        }
        const tagCANDINFO& top = result.udCandList[0];
        if (Strokes(s, e) > 1 || simple.codes.find(top.unCode) == simple.codes.npos) continue;
        if (top.nDist < simple.least) kavAddResScore(result, simple.least - top.nDist);
      }
    }
  }

  // Writes the characters of the best path, at most max, and answers their number. Blocks that belong to no readable
  // span are left out, and what lies between them is read on its own.
  int Read(const tagKAVRC& rc, tagKAVRESULT* results, int max);

 private:
  // The best way to read the blocks first to last: by its first block, where each character ends, kSkipped for a block
  // that is left out. Answers the mean distance of a character, in hundredths.
  static constexpr int kSkipped = -1;
  int64_t FindBestPath(int first, int last, int* ends) const;
  // revise: small kana and words are still to be found.
  int ReadPart(const tagKAVRC& rc, int first, int last, const int* ends, bool revise, tagKAVRESULT* results, int max);

  tagCFORM form_{};
  int starts_[kMaxStrokes + 2];  // of the spans that begin with a block
  kavrin::MutableArray<tagKAVRESULT> results_;
};

// The ink of a line, larger where it was written so small that a unit more or less would matter.
class LineInk {
 public:
  explicit LineInk(const tagKAVINK& written);
  const tagKAVINK& ink() const { return ink_; }
  // Brings the boxes of characters that were read from it to the size of the written ink.
  void ScaleBack(tagKAVRESULT* results, int count) const;

 private:
  tagKAVINK ink_;
  int scale_;
};

// The strokes of a line and their blocks.
struct LineBlocks {
  explicit LineBlocks(const tagKAVINK& ink);

  // Strokes belong to one block when they lie over each other in x, or nearly: by a part of the largest stroke. apart:
  // not when one is far below the other. False when memory is exhausted.
  [[nodiscard]] bool Cut(int part, bool apart);
  // Of a character. After Cut.
  int GetCharSize() const;

  BlockList blocks;

 private:
  int strokes_, width_, height_;
  tagKAVRECT boxes_[kMaxStrokes];
};

}  // namespace umber
