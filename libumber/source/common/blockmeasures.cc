/*
 * Measures strokes and blocks of handwriting and uses such measures to decide which blocks belong
 * together. Typical sizes come from averages that leave out small pieces, and the gap between
 * words from sorting the gaps into two groups. WORD_GetNextBlockSegment then cuts a line wherever
 * a gap is larger than the limit it is given. The functions share no state, so callers pass sizes
 * and gaps on from one to the next.
 */
#include "common/blockmeasures.h"

#include <cstdlib>

#include "common/bounds.h"
#include "common/candidates.h"
#include "common/segmentation.h"

namespace umber {
namespace {}  // namespace

// Width and height are the largest of any stroke, and may come from two different ones. Both are 0
// without strokes, and only the first nStrokes boxes are filled.
void WORD_CharSizeEstimation(const tagKAVINK& ink, tagKAVRECT boxes[kMaxStrokes], int* width, int* height) {
  *width = *height = 0;
  for (int i = 0; i < ink.nStrokes; ++i) {
    PREP_GetBoundingRectangle(ink.udPoints, ink.unStrokeEnd[i], ink.unStrokeEnd[i + 1], boxes[i]);
    *width = std::max(*width, boxes[i].Width());
    *height = std::max(*height, boxes[i].Height());
  }
}

// Narrow blocks would pull the mean down: widths of 4, 20 and 30 with a min_width of 10 give 25.
// When all are too narrow the answer is min_width itself.
int WORD_AverageWidth(const BlockList& blocks, int min_width) {
  if (blocks.empty()) return 0;
  int32_t sum = 0;
  int count = 0;
  for (const tagBasicBlock& block : blocks) {
    if (block.udRect.Width() < min_width) continue;
    sum += block.udRect.Width();
    ++count;
  }
  return count == 0 ? min_width : sum / count;
}

// Lies halfway between the mean and the tallest, where the hint counts as a height too. With a
// hint of 40, heights of 10, 30 and 50 give a mean of 40 without the 10, and (40 + 50) / 2 = 45.
int WORD_AverageHeight(const BlockList& blocks, int hint) {
  int32_t tallest = hint;
  int32_t sum = 0;
  int count = 0;
  for (const tagBasicBlock& block : blocks) {
    const int32_t height = block.udRect.Height();
    tallest = std::max(tallest, height);
    if (2 * height <= hint) continue;
    sum += height;
    ++count;
  }
  return count == 0 ? 2 * hint / 3 : (sum / count + tallest) / 2;
}

// For a size of 30, gaps of 4, 6, 25 and 90 become 1, 4, 6, 25, 30. The centres settle at 3 and
// 27, 25 is the first gap nearer to 27, and the answer is 24.
int WORD_AverageHorizontalGap(const BlockList& blocks, int size) {
  // Letters that touch count as one gap of 1.
  int32_t gaps[kMaxStrokes + 1] = {1};
  int n = 1;
  for (uint32_t i = 1; i < blocks.size() && n <= kMaxStrokes; ++i) {
    const int32_t gap = blocks[i].udRect.nLeft - blocks[i - 1].udRect.nRight;
    if (gap > 0) gaps[n++] = gap;
  }
  std::sort(gaps, gaps + n);
  if (n < 2 || gaps[n - 1] < size / 3) return kNoGap;
  // One huge gap would otherwise draw the upper centre away from the ordinary gaps between words.
  for (int i = n - 1; i > 0 && gaps[i] > size; --i) gaps[i] = size;

  // Those between letters and those between words.
  int32_t centres[2] = {gaps[0], gaps[n - 1]};
  WORD_K_Means(centres, gaps, n);
  const int32_t* widest = std::find_if(
      gaps, gaps + n, [&](int32_t gap) { return std::abs(gap - centres[1]) < std::abs(gap - centres[0]); });
  // The gaps are sorted, so the one found is the narrowest between words. None is found when both
  // centres are equal.
  const int32_t between_words = widest == gaps + n ? centres[1] : *widest;
  // One less, so that this narrowest gap still counts as larger than the limit in
  // WORD_GetNextBlockSegment.
  return std::max(2 * size / 3, between_words - 1);
}

// The caller sets the starting centres. A value equally far from both goes to the second, and a
// centre that gets no values stays where it is, which also avoids a division by 0. Ends when
// neither centre moves.
void WORD_K_Means(int32_t centres[2], const int32_t* values, int n) {
  for (bool changed = true; changed;) {
    int32_t sums[2] = {};
    int counts[2] = {};
    for (int i = 0; i < n; ++i) {
      const int nearest = std::abs(centres[0] - values[i]) >= std::abs(centres[1] - values[i]);
      sums[nearest] += values[i];
      ++counts[nearest];
    }
    changed = false;
    for (int k = 0; k < 2; ++k) {
      const int32_t centre = counts[k] == 0 ? centres[k] : sums[k] / counts[k];
      changed |= centre != centres[k];
      centres[k] = centre;
    }
  }
}

tagCFORM WORD_GetNextBlockSegment(const tagKAVRC& rc, const BlockList& blocks, int first, int gap) {
  const bool right_to_left = (rc.nRecogOption & kRightToLeftOption) != 0;
  const int size = static_cast<int>(blocks.size());
  int n = 1;
  for (; first + n < size && n < kMaxSegmentBlocks; ++n) {
    // The next character begins with the nearer of its first two blocks: a d may have its stem before its bow.
    const tagKAVRECT& last = blocks[first + n - 1].udRect;
    const tagKAVRECT& next = blocks[first + n].udRect;
    // At the end of the line this is next itself. With a gap of 10, a last block ending at 40 and
    // the next two beginning at 60 and 45, the distance is 5 and the segment goes on.
    const tagKAVRECT& second = blocks[std::min(first + n + 1, size - 1)].udRect;
    if ((right_to_left ? last.nLeft - std::max(next.nRight, second.nRight)
                       : std::min(next.nLeft, second.nLeft) - last.nRight) > gap) {
      break;
    }
  }
  // Points into blocks, which must outlive the form and stay unchanged while it is used.
  return {&blocks[first], n};
}

// Takes box into block unless the result is too wide; a refusal leaves block untouched. The second
// test looks at how far back box begins: with a block of 20 by 20 ending at 100, a box from 30 on
// is refused, as 70 is more than 60.
bool WORD_MakeRect(tagKAVRECT& block, const tagKAVRECT& box) {
  const tagKAVRECT both = block.Union(box);
  if (both.Width() > 3 * both.Height()) return false;
  if (block.nRight - box.nLeft > 3 * std::max(block.Width(), block.Height())) return false;
  block = both;
  return true;
}

bool WORD_IsConnectedBlk(const tagCFORM& form, int first, int last, int gap, tagGAPDIR sides, int strokes) {
  const auto count_strokes = [&form](int i) { return form.Boundary(i + 1) - form.Boundary(i); };
  const int span = form.Boundary(last) - form.Boundary(first) + 1;
  // Each side is extended on its own, starting from span again. With a span of 4, a limit of 10
  // and neighbours of 3 strokes each, two blocks are taken on either side.
  int from = first;
  for (int n = span; from > 0 && n + count_strokes(from - 1) <= strokes;) n += count_strokes(--from);
  int to = last;
  for (int n = span; to < form.nBlock - 1 && n + count_strokes(to + 1) <= strokes;) n += count_strokes(++to);

  const tagKAVRECT rect = GetBoundRect(form, first, last);
  for (int i = from; i <= to; ++i) {
    if (i >= first && i <= last) continue;
    const tagKAVRECT& box = form.pudBlock[i].udRect;
    if (sides == kNotLeft && box.nLeft < rect.nLeft && box.nRight < rect.nRight) continue;
    if (sides == kNotRight && box.nRight > rect.nRight && box.nLeft > rect.nLeft) continue;
    const int distance = std::max(rect.nLeft, box.nLeft) - std::min(rect.nRight, box.nRight) - 1;
    // The distance is negative where the boxes overlap. A negative gap thus asks for a minimum
    // overlap, which a narrow box may be unable to reach; it is connected all the same when its
    // full width lies within the other's.
    if (distance <= gap || (distance < 0 && -distance == std::min(box.Width(), rect.Width()) + 1)) return true;
  }
  return false;
}

// The change is worked out from the first candidate alone: 90 with a k of 3 gives -60. There must
// be a first candidate, and k must not be 0.
void WORD_DivideDistance(tagKAVRESULT& result, int k) {
  const int32_t distance = result.udCandList[0].nDist;
  kavAddResScore(result, distance / k - distance);
}

}  // namespace umber
