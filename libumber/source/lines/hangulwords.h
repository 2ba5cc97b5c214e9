#pragma once

#include "common/segments.h"

namespace umber {

// Where the words of a Korean line end. Many writers leave less than two thirds of a syllable between words, so that
// width can't tell them for all: a line whose gaps are clearly of two kinds shows itself which ones part its words.
class HangulWords {
 public:
  // `gap` parts words for sure, `size` is that of a syllable. The blocks must outlive this.
  HangulWords(const BlockList& blocks, int size, int gap);

  // The blocks from first on that belong to one word.
  tagCFORM GetNext(const tagKAVRC& rc, int first) const;

 private:
  // Whether a block may be the vowel of the syllable in front of it, which stands apart in some hands.
  bool MayBeVowel(uint32_t block) const;
  int GapBefore(uint32_t block) const;

  const BlockList& blocks_;
  int size_;
  int sure_gap_;
  int gap_;
};

}  // namespace umber
