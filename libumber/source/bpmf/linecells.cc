/*
 * Reads a line of kana or Bopomofo by finding the division into characters with the least mean
 * distance. LineInk enlarges small ink, LineBlocks joins strokes into blocks, and LineCells keeps
 * a result for each span of blocks. Start must lay out the cells before ReadSpans fills them, and
 * Read then picks the path and copies its results out. ScaleBack undoes the enlargement in the
 * candidates' boxes.
 */
#include "bpmf/linecells.h"

#include <span>

#include "bpmf/kanatext.h"
#include "bpmf/smallkana.h"
#include "common/blockmeasures.h"
#include "common/bounds.h"
#include "common/calls.h"
#include "common/charclass.h"

namespace umber {

bool LineCells::Start(const BlockList& blocks) {
  form_ = {blocks.data(), static_cast<int32_t>(blocks.size())};
  starts_[0] = 0;
  // The spans of all blocks share one array, and starts_ holds running totals. Blocks of 2, 3 and
  // 2 strokes with a limit of 6 have 2, 2 and 1 spans, so starts_ is 0, 2, 4, 5 and span 1 to 2 is
  // at 2 + 2 - 1 = 3. A block above the limit gets no cell.
  for (int s = 0; s < form_.nBlock; ++s) {
    int e = s;
    while (e < form_.nBlock && Strokes(s, e) <= kMaxCharacterStrokes) ++e;
    starts_[s + 1] = starts_[s] + e - s;
  }
  tagKAVRESULT empty;
  empty.Clear();
  results_.Clear();
  return results_.Reserve(starts_[form_.nBlock]) && results_.Resize(starts_[form_.nBlock], empty);
}

// That with the least mean distance of a character. To ask whether a mean below some value is possible is to ask
// whether the distances less that value can add up to less than 0; the path that does so best gives the next value to
// ask for.
int64_t LineCells::FindBestPath(int first, int last, int* ends) const {
  struct Best {  // of the blocks from one to the last
    int left_out;
    int64_t sum;  // in hundredths, less the mean
    int32_t distance, characters;
  };
  Best best[kMaxStrokes + 1];
  best[last + 1] = {};
  for (int64_t mean = 100 * int64_t{kNoMatch};;) {
    // Runs backwards, since a span ending at e needs best[e + 1] finished.
    for (int s = last; s >= first; --s) {
      best[s] = best[s + 1];
      ++best[s].left_out;
      ends[s] = kSkipped;
      for (int e = s; e <= std::min(LastEnd(s), last); ++e) {
        const int32_t distance = Distance(s, e);
        if (distance >= kUnread) continue;
        const Best& rest = best[e + 1];
        const int64_t sum = rest.sum + 100 * int64_t{distance} - mean;
        // Leaving out fewer blocks comes before any distance. On a tie the path found earlier
        // stays.
        if (std::pair(rest.left_out, sum) >= std::pair(best[s].left_out, best[s].sum)) continue;
        best[s] = {rest.left_out, sum, rest.distance + distance, rest.characters + 1};
        ends[s] = e;
      }
    }
    // Distances 300 and 500 give 40000. The divisor is kept at 1 or more for a path without
    // characters.
    const int64_t next = 100 * int64_t{best[first].distance} / std::max(best[first].characters, 1);
    if (next >= mean) return next;
    mean = next;
  }
}

int LineCells::Read(const tagKAVRC& rc, tagKAVRESULT* results, int max) {
  int written = 0;
  int reach = -1;  // the last block that a readable span covers, of those that began so far
  int ends[kMaxStrokes];
  // Goes one step past the last block, so that the final part is read too. If spans 0 to 1 and 3
  // to 3 are readable but block 2 is in none, the parts are 0 to 1 and 3 to 3.
  for (int first = 0, s = 0; s <= blocks(); ++s) {
    for (int e = s; s < blocks() && e <= LastEnd(s); ++e) {
      if (Distance(s, e) < kUnread) reach = std::max(reach, e);
    }
    if (s < blocks() && s <= reach) continue;
    // No span covers this block. What comes before it is read on its own.
    if (first < s) {
      const auto mean = static_cast<int32_t>(FindBestPath(first, s - 1, ends) / 100);
      const bool is_text = (rc.nRecogMode & kKanaModes) != 0 && FindKanaText(*this, first, s - 1, mean, ends);
      written += ReadPart(rc, first, s - 1, ends, !is_text, results + written, max - written);
    }
    first = s + 1;
  }
  return written;
}

int LineCells::ReadPart(const tagKAVRC& rc, int first, int last, const int* ends, bool revise, tagKAVRESULT* results,
                        int max) {
  tagKAVRESULT* line[kMaxStrokes];
  tagPATHCANDIDATE path{};
  int count = 0;
  for (int s = first; s <= last && count < max; ++s) {
    if (ends[s] == kSkipped) continue;
    // Points into the cells themselves, so the revisions below change the stored results, which
    // are copied out only at the end.
    line[count] = Result(s, ends[s]);
    if (count < kMaxSegmentBlocks) path.udSeg[count] = {s, ends[s], 0, line[count]};
    ++count;
    s = ends[s];
  }
  if (revise && (rc.nRecogMode & kKanaModes) != 0) ConvertSmallKana({line, static_cast<size_t>(count)});
  // A path holds at most kMaxSegmentBlocks characters; longer parts go without word revision.
  if (revise && count > 0 && count <= kMaxSegmentBlocks) {
    path.nChar = count;
    for (int i = 0; i < count; ++i) path.nScore += 10 * line[i]->udCandList[0].nDist;
    path.nScore /= count;
    WORD_CheckWordRevision(rc, &path, 1);
  }
  for (int i = 0; i < count; ++i) results[i] = *line[i];
  return count;
}

LineInk::LineInk(const tagKAVINK& written) : ink_(written) {
  constexpr int kEnoughHeight = 100;
  constexpr int kMostWidth = 16000;  // sums of two coordinates fit into 16 bits
  tagKAVRECT box;
  PREP_GetBoundingRectangle(ink_.udPoints, 0, ink_.nPoints, box);
  const int most = std::max(1, kMostWidth / std::max({1, int{box.nRight}, int{box.nBottom}}));
  // A height of 30 asks for a scale of 3, but a right edge at 8000 allows only 2. The scale is at
  // least 1, so ink is never shrunk and ScaleBack can divide by it.
  scale_ = std::clamp(kEnoughHeight / std::max(1, box.Height()), 1, most);
  for (tagKAVPOINT& p : std::span(ink_.udPoints, ink_.nPoints)) {
    p = {static_cast<int16_t>(scale_ * p.x), static_cast<int16_t>(scale_ * p.y)};
  }
}

void LineInk::ScaleBack(tagKAVRESULT* results, int count) const {
  for (tagKAVRESULT& result : std::span(results, count)) {
    for (tagCANDINFO& candidate : std::span(result.udCandList, result.nCand)) {
      for (auto* side :
           {&candidate.udRect.nTop, &candidate.udRect.nLeft, &candidate.udRect.nRight, &candidate.udRect.nBottom}) {
        *side = static_cast<int16_t>(*side / scale_);
      }
    }
  }
}

LineBlocks::LineBlocks(const tagKAVINK& ink) : strokes_(ink.nStrokes) {
  WORD_CharSizeEstimation(ink, boxes_, &width_, &height_);
}

bool LineBlocks::Cut(int part, bool apart) {
  // A larger part means less overlap is required. With a largest size of 40 and part 6 the gap is
  // 7.
  const int gap = (std::max(width_, height_) + 2) / part;
  if (!blocks.Reserve(strokes_)) return false;
  for (int s = 0; s < strokes_; ++s) {
    const tagKAVRECT& box = boxes_[s];
    if (s > 0) {
      tagBasicBlock& block = blocks.back();
      const int overlap = block.udRect.nRight - box.nLeft;
      const int width = std::min(block.udRect.Width(), box.Width());
      // A narrow stroke can't reach the gap, so covering over 70 percent of the narrower width is
      // enough: 4 of 5 joins. Only the latest block is compared, so blocks are runs of consecutive
      // strokes.
      const bool near = (overlap >= gap || 10 * overlap > 7 * std::max(width, 1)) &&
                        (!apart || box.nTop <= block.udRect.nBottom + gap);
      if (near && WORD_MakeRect(block.udRect, box)) {
        block.nEndStroke = s + 1;
        continue;
      }
    }
    blocks.PushBack({s, s + 1, box, 0});
  }
  return true;
}

int LineBlocks::GetCharSize() const {
  const int height = WORD_AverageHeight(blocks, height_);
  const int width = WORD_AverageWidth(blocks, width_);
  // Weighs the larger side double: 30 and 24 give 28.
  return (2 * std::max(height, width) + std::min(height, width)) / 3;
}

}  // namespace umber
