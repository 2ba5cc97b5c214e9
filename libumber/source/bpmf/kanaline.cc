// Lines of kana. Kana have up to six strokes that needn't touch, so the line is cut into small blocks first, and every
// few blocks in a row are tried as a character.

#include "bpmf/kanacells.h"
#include "common/blockmeasures.h"
#include "common/bounds.h"
#include "common/calls.h"
#include "common/candidates.h"
#include "common/resample.h"
#include "common/state.h"

namespace umber {
namespace {

int WidthOf(const tagKAVRECT& box) { return box.nRight - box.nLeft; }
int HeightOf(const tagKAVRECT& box) { return box.nBottom - box.nTop; }

// Which strokes belong to the same block.
class BlockCutter {
 public:
  BlockCutter(const tagKAVRECT* boxes, int strokes, const tagKAVRECT& line, int gap)
      : boxes_(boxes), strokes_(strokes), third_(HeightOf(line) / 3), middle_((line.nTop + line.nBottom) / 2), gap_(gap) {}

  // Null when memory is exhausted.
  bool Cut(BlockList& blocks) const {
    tagBasicBlock block = {0, 1, boxes_[0], 0};
    for (int s = 1; s < strokes_; ++s) {
      if (Joins(blocks, block, s)) {
        block.nEndStroke = s + 1;
        continue;
      }
      if (!blocks.PushBack(block)) return false;
      block = {s, s + 1, boxes_[s], 0};
    }
    return blocks.PushBack(block);
  }

 private:
  // Marks and dots lie in the upper half and are small.
  bool IsHighAndSmall(const tagKAVRECT& box) const { return HeightOf(box) < third_ && box.nBottom < middle_; }
  bool IsMark(const tagKAVRECT& box) const { return IsHighAndSmall(box) && 2 * HeightOf(box) > WidthOf(box); }

  bool Joins(const BlockList& blocks, tagBasicBlock& block, int s) const {
    const tagKAVRECT& box = boxes_[s];
    if (box.nTop <= block.udRect.nBottom + gap_ && OverlapsInX(block.udRect, box, gap_)) {
      const bool after_mark = !blocks.empty() && blocks.back().nFirstStroke == s - 2 &&
                              blocks.back().nEndStroke == s - 1 && IsHighAndSmall(blocks.back().udRect);
      return !(after_mark && IsMark(block.udRect)) && WORD_MakeRect(block.udRect, box);
    }
    // Apart, only the two strokes of a sound mark belong together.
    if (!IsMark(block.udRect) || !IsMark(box) || block.udRect.nRight + gap_ <= box.nLeft) return false;
    if (IsHighAndSmall(boxes_[std::max(s - 2, 0)])) return false;
    if (s + 1 < strokes_ && StandsOver(box, boxes_[s + 1])) return false;
    WORD_MakeRect(block.udRect, box);
    return true;
  }

  // Whether the next stroke is a part of the same kana, not far below.
  bool StandsOver(const tagKAVRECT& box, const tagKAVRECT& next) const {
    const int width = std::max(1, std::min(WidthOf(box), WidthOf(next)));
    const bool over = next.nLeft < box.nRight || 10 * (box.nRight - next.nLeft) > 7 * width;
    return over && std::abs(next.nTop - box.nBottom) <= third_;
  }

  const tagKAVRECT* boxes_;
  int strokes_, third_, middle_, gap_;
};

// A single stroke is easily read as one of these.
bool KANA_IsSimpleStrokeCode(char16_t code) {
  return std::u16string_view(u"しいくノヽ").find(code) != std::u16string_view::npos;
}

}  // namespace

int kavRecognizeSentenceKana(const tagKAVRC& request, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  constexpr int32_t kLeastSimple = 150;
  const LineMeasures measures(ink);
  tagKAVRECT line;
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, line);
  BlockList blocks;
  LineCells cells;
  if (!blocks.Reserve(ink.nStrokes) ||
      !BlockCutter(measures.boxes, ink.nStrokes, line, (measures.largest + 2) / 4).Cut(blocks) || !cells.Start(blocks)) {
    return 0;
  }
  const int size = measures.GetCharSize(blocks);
  for (int s = 0; s < cells.blocks(); ++s) {
    for (int e = s; e <= cells.LastEnd(s); ++e) {
      tagKAVRESULT& result = *cells.Result(s, e);
      tagKAVINKC& character = engine._udInkC;
      if (!Ink2InkC2(ink, cells.form().Boundary(s), cells.form().Boundary(e + 1), character) ||
          !kavRecognizeKana(request, character, result, engine._cvtData)) {
        ClearCandidates(result);
        continue;
      }
      KANA_DistRegulation(cells, character, size, s, e, result);
      const tagCANDINFO& top = result.udCandList[0];
      if (character.nStrokes == 1 && KANA_IsSimpleStrokeCode(top.unCode) && top.nDist < kLeastSimple) {
        kavAddResScore(result, kLeastSimple - top.nDist);
      }
    }
  }
  KANA_RegByBlockLocation(cells, size);
  KANA_RegByCompositionRule(cells);
  const int count = cells.Read(request, results, max);
  if (count == 1) kavInsertSmallKanaBySize(results[0], line, GetSettingArea(), GetSizeRate());
  return count;
}

}  // namespace umber
