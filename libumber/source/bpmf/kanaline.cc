// Lines of kana. Kana have up to six strokes that needn't touch, so the line is cut into small blocks first, and every
// few blocks in a row are tried as a character. What lies apart is never one block, not even the two strokes of a sound
// mark: the mark may be one stroke, and the next one the first of a ツ.

#include "bpmf/kanacells.h"
#include "common/bounds.h"
#include "common/calls.h"

namespace umber {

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
  const int count = cells.Read(rc, results, max);
  if (count == 1) {
    tagKAVRECT box;
    PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, box);
    kavInsertSmallKanaBySize(results[0], box, GetSettingArea(), GetSizeRate());
  }
  return count;
}

}  // namespace umber
