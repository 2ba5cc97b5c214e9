// Lines of kana. Kana have up to six strokes that needn't touch, so the line is cut into small blocks first, and every
// few blocks in a row are tried as a character. What lies apart is never one block, not even the two strokes of a sound
// mark: the mark may be one stroke, and the next one the first of a ツ.

#include <algorithm>
#include <cstdlib>

#include "bpmf/kanacells.h"
#include "common/bounds.h"
#include "common/calls.h"

namespace umber {

namespace {

// The full stop or comma that a block is, by its size and place in the line; 0 for others. Both are single strokes that
// some kana have too, but those stand higher or below another stroke.
char16_t GetStop(const tagKAVINK& ink, const tagKAVRECT& line, const LineCells& cells, int block, int size) {
  const auto& blocks = cells.form().pudBlock;
  const tagKAVRECT& box = blocks[block].udRect;
  const int side = std::max(box.nRight - box.nLeft, box.nBottom - box.nTop);
  const int height = line.nBottom - line.nTop;
  const bool is_low = 5 * (box.nTop - line.nTop) >= 3 * height && 10 * (box.nBottom - line.nTop) >= 9 * height;
  if (cells.Strokes(block, block) != 1 || 5 * side > 2 * size || !is_low) return 0;
  for (const int other : {block - 1, block + 1}) {
    if (other < 0 || other >= cells.blocks()) continue;
    const tagKAVRECT& r = blocks[other].udRect;
    if (r.nLeft <= box.nRight && box.nLeft <= r.nRight) return 0;
  }
  const int stroke = cells.form().Boundary(block);
  const int points = ink.unStrokeEnd[stroke + 1] - ink.unStrokeEnd[stroke];
  if (points < 2) return 0;
  const tagKAVPOINT& first = ink.udPoints[ink.unStrokeEnd[stroke]];
  const tagKAVPOINT& last = ink.udPoints[ink.unStrokeEnd[stroke + 1] - 1];
  const int dx = last.x - first.x;
  const int dy = last.y - first.y;
  if (points > 3 && 2 * std::max(std::abs(dx), std::abs(dy)) < side) return u'。';
  return 3 * dx > side && 3 * dy > side ? u'、' : 0;
}

// Kana that have a stop for a stroke are none.
void TakeStops(const tagKAVINK& ink, LineCells& cells, int size) {
  tagKAVRECT line;
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, line);
  for (int block = 1; block < cells.blocks(); ++block) {
    const char16_t stop = GetStop(ink, line, cells, block, size);
    if (stop == 0) continue;
    for (int s = 0; s <= block; ++s) {
      for (int e = block; e <= cells.LastEnd(s); ++e) ClearCandidates(*cells.Result(s, e));
    }
    tagKAVRESULT& result = *cells.Result(block, block);
    result.nCand = 1;
    result.udCandList[0] = {stop, 0, 0, cells.form().pudBlock[block].udRect};
  }
}

}  // namespace

int kavRecognizeSentenceKana(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  LineBlocks line(ink);
  LineCells cells;
  if (!line.Cut(4, true) || !cells.Start(line.blocks)) return 0;
  const int size = line.GetCharSize();
  cells.ReadSpans(ink, {u"しいくノヽ", 150}, [&](const tagKAVINKC& character, int s, int e, tagKAVRESULT& result) {
    if (!kavRecognizeKana(rc, character, result, engine._cvtData)) return false;
    KANA_DistRegulation(cells, character, size, s, e, result);
    return true;
  });
  KANA_RegByBlockLocation(cells, size);
  KANA_RegByCompositionRule(cells);
  TakeStops(ink, cells, size);
  const int count = cells.Read(rc, results, max);
  if (count == 1) {
    tagKAVRECT box;
    PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, box);
    kavInsertSmallKanaBySize(results[0], box, GetSettingArea(), GetSizeRate());
  }
  return count;
}

}  // namespace umber
