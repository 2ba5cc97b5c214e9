/*
 * Cuts a line of strokes into blocks, then joins those that are too small or lie too low to stand
 * alone. A block is a range of stroke indexes with an exclusive end, a common box and a shape, so
 * its strokes are neighbours in the order given. WORD_BlockSegment grows one block at a time and
 * closes it at the first stroke that doesn't fit. WORD_MergeBasicBlock shrinks such a list in
 * place, so only the count that it answers is valid afterwards.
 */
#include "hangul/blocks.h"

#include "common/blockmeasures.h"

namespace umber {
namespace {

constexpr int kMaxBlockStrokes = 16;

enum Shape { kOrdinary, kFlat, kTall };
Shape WORD_DecideHV(const tagKAVRECT& box) {
  const int width = box.Width() + 1;
  const int height = box.Height() + 1;
  // 40 by 11 is flat, since 120 > 110, but 40 by 12 is ordinary.
  return 3 * width > 10 * height ? kFlat : 10 * width < 3 * height ? kTall : kOrdinary;
}

// Whether a stroke belongs to a block that it hardly overlaps.
bool WORD_Contain(const tagKAVRC& rc, const tagKAVRECT& block, const tagKAVRECT& stroke) {
  constexpr int kDot = 7;
  if ((rc.nRecogOption & kEmoticonOptions) != 0 && stroke.Height() <= kDot && stroke.Width() <= kDot) return false;
  const bool sticks_out = stroke.nLeft >= block.nLeft && stroke.nRight >= block.nRight;
  if (block.nBottom <= stroke.nTop && !sticks_out) return true;
  if (WORD_DecideHV(block) == kTall && stroke.nTop < block.nBottom - block.Height() / 4) return false;
  if (WORD_DecideHV(stroke) == kTall && stroke.nTop + stroke.Height() / 4 < block.nBottom) return false;
  // A stroke that runs out to the right must share more than 7/10 of the narrower width. For a
  // block from 0 to 100, one from 30 to 120 passes with 700 > 630 and one from 40 to 130 fails
  // with 600.
  return !sticks_out || 10 * (block.nRight - stroke.nLeft) > 7 * std::max(std::min(block.Width(), stroke.Width()), 1);
}

// Whether b belongs to a rather than to c.
bool WORD_ThreeBlockCheck(const tagKAVRECT* boxes, const tagBasicBlock& a, const tagBasicBlock& b,
                          const tagBasicBlock& c, const LineMeasures& line) {
  const tagKAVRECT& left = a.udRect;
  const tagKAVRECT& middle = b.udRect;
  const tagKAVRECT& right = c.udRect;
  if (b.nShape == kFlat && c.nShape != kTall && boxes[a.nEndStroke - 1].nTop < boxes[b.nFirstStroke].nBottom &&
      middle.nRight - right.nLeft <= 1) {
    return true;
  }
  tagKAVRECT next = boxes[c.nFirstStroke];
  // A first stroke more than four times as wide as high is measured together with the second one.
  if (4 * next.Height() < next.Width() && c.nEndStroke > c.nFirstStroke + 1) {
    WORD_MakeRect(next, boxes[c.nFirstStroke + 1]);
  }
  const int gap = middle.nLeft - left.nRight;
  if (middle.nTop <= next.nBottom || 10 * gap >= 3 * line.size) return false;
  return (middle.Height() <= line.height / 4 && gap < right.nLeft - middle.nRight + middle.Height() &&
          middle.nBottom - line.size / 3 < next.nTop) ||
         middle.nTop > left.nBottom - left.Height() / 2;
}

// Whether one of the two is too small for a syllable; inside a word only b under a counts.
bool WORD_TwoBlockCheck(const tagKAVRECT& a, const tagKAVRECT& b, int place, int last, const LineMeasures& line) {
  if (place != 0 && place != last) return a.nBottom < b.nTop;
  const tagKAVRECT& outer = place == 0 ? a : b;
  return outer.Height() < line.height / 3 || outer.Width() < line.width / 3;
}

}  // namespace

bool WORD_BlockSegment(const tagKAVRC& rc, const tagKAVRECT* boxes, int strokes, int overlap, BlockList& blocks) {
  blocks.Resize(0);
  // Each block holds at least one stroke, so this room is enough for every PushBack below.
  if (strokes == 0 || !blocks.Reserve(strokes)) return false;
  int start = 0;
  tagKAVRECT box = boxes[0];
  const auto begin_at = [&](int k) {
    blocks.PushBack({start, k, box, WORD_DecideHV(box)});
    start = k;
    box = boxes[k];
  };
  const auto belongs = [&](int k) { return boxes[k].nLeft <= box.nRight - overlap || WORD_Contain(rc, box, boxes[k]); };
  // The stroke that shows that those before it belong to the block, too.
  const auto find_later = [&](int k) {
    // When the stroke before lies wholly below this one, nothing later can hold them together. The
    // answer `strokes` means that none was found.
    if (boxes[k - 1].nTop >= boxes[k].nBottom) return strokes;
    const int end = std::min(start + kMaxBlockStrokes, strokes);
    for (int i = k + 1; i < end; ++i) {
      if (belongs(i)) return i;
    }
    return strokes;
  };
  for (int k = 1; k < strokes; ++k) {
    const int last = belongs(k) ? k : find_later(k);
    // Grown on a copy, so that `box` stays as it was if one of the strokes up to `last` makes it
    // too large.
    tagKAVRECT both = box;
    bool fits = last < strokes && last - start < kMaxBlockStrokes;
    for (int i = k; fits && i <= last; ++i) fits = WORD_MakeRect(both, boxes[i]);
    if (fits) {
      box = both;
      // The strokes between k and last are in the block now and aren't tested again.
      k = last;
    } else {
      begin_at(k);
    }
  }
  blocks.PushBack({start, strokes, box, WORD_DecideHV(box)});
  return true;
}

int WORD_MergeBasicBlock(const tagKAVRC& rc, const tagKAVRECT* boxes, tagBasicBlock* blocks, int count,
                         const LineMeasures& line) {
  if ((rc.nRecogOption & kEmoticonOptions) != 0 || (rc.nRecogMode & kJasoModes) != 0) return count;
  // Block i takes the next one in, if both together are no wider than a character.
  const auto merge = [&](int i) {
    if (!WORD_MakeRect(blocks[i].udRect, blocks[i + 1].udRect)) return false;
    blocks[i].nEndStroke = blocks[i + 1].nEndStroke;
    std::copy(blocks + i + 2, blocks + count, blocks + i + 1);
    --count;
    return true;
  };
  // After a merge i stays, so that the larger block is tried against the two that follow.
  for (int i = 0; i + 2 < count;) {
    if (!WORD_ThreeBlockCheck(boxes, blocks[i], blocks[i + 1], blocks[i + 2], line) || !merge(i)) ++i;
  }
  // `place` counts the pairs as they were before this loop, while i falls behind by one with each
  // merge. So the first and last pair keep their special test, and i + 1 stays below the shrinking
  // count.
  const int last = count - 2;
  for (int i = 0, place = 0; place <= last; ++place) {
    if (WORD_TwoBlockCheck(blocks[i].udRect, blocks[i + 1].udRect, place, last, line) && merge(i)) {
      blocks[i].nShape = kOrdinary;
    } else {
      ++i;
    }
  }
  return count;
}

}  // namespace umber
