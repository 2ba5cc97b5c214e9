/*
 * Cuts a line's blocks into words by the gaps between them. The constructor sorts the gaps into
 * narrow and wide ones and may lower the parting gap for this line; GetNext then cuts by it, but
 * joins a possible vowel again.
 */
#include "lines/hangulwords.h"

#include <algorithm>
#include <cstdlib>
#include <span>

#include "common/blockmeasures.h"

namespace umber {

HangulWords::HangulWords(const BlockList& blocks, int size, int gap)
    : blocks_(blocks), size_(size), sure_gap_(gap), gap_(gap) {
  int32_t gaps[kMaxStrokes] = {};
  int n = 0;
  for (uint32_t i = 1; i < blocks.size() && n < kMaxStrokes; ++i) {
    // Gaps in front of possible vowels stay out, as they may be wide inside a word.
    if (!MayBeVowel(i)) gaps[n++] = std::min(std::max(GapBefore(i), 1), size);  // the size may be 0
  }
  if (n < 2) return;
  // Those between letters and those between words.
  int32_t centres[2] = {*std::min_element(gaps, gaps + n), *std::max_element(gaps, gaps + n)};
  WORD_K_Means(centres, gaps, n);
  int32_t widest_within = 0;
  int32_t least_between = size;
  for (const int32_t gap_here : std::span(gaps, n)) {
    if (std::abs(gap_here - centres[0]) < std::abs(gap_here - centres[1])) {
      widest_within = std::max(widest_within, gap_here);
    } else {
      least_between = std::min(least_between, gap_here);
    }
  }
  // Gaps of 12, 55, 15 and 58 at size 100 and gap 66: 550 is not below 195, so the middle, 35, is
  // raised to 50.
  if (10 * least_between < 13 * widest_within) return;
  // Letters that stand apart in a word leave less than half a syllable.
  gap_ = std::min(gap, std::max((widest_within + least_between) / 2, size / 2));
}

tagCFORM HangulWords::GetNext(const tagKAVRC& rc, int first) const {
  const int size = static_cast<int>(blocks_.size());
  tagCFORM word = WORD_GetNextBlockSegment(rc, blocks_, first, gap_);
  // A possible vowel is held to the wider sure gap: 57 parts other blocks at a gap of 50, but not
  // this one at 66.
  for (int next = first + word.nBlock; next < size && word.nBlock < kMaxSegmentBlocks; next = first + word.nBlock) {
    if (!MayBeVowel(next) || GapBefore(next) > sure_gap_) break;
    word.nBlock = std::min(word.nBlock + WORD_GetNextBlockSegment(rc, blocks_, next, gap_).nBlock, kMaxSegmentBlocks);
  }
  return word;
}

bool HangulWords::MayBeVowel(uint32_t block) const {
  const tagKAVRECT& box = blocks_[block].udRect;
  return 2 * box.Height() > size_ && 2 * box.Width() < box.Height();
}

int HangulWords::GapBefore(uint32_t block) const {
  return blocks_[block].udRect.nLeft - blocks_[block - 1].udRect.nRight;
}

}  // namespace umber
