// Lines of kana. Kana have up to six strokes that needn't touch, so the line is cut into small blocks first, and every
// few blocks in a row are tried as a character. What lies apart is never one block, not even the two strokes of a sound
// mark: the mark may be one stroke, and the next one the first of a ツ.

#include <algorithm>
#include <cstdlib>
#include <span>

#include "bpmf/kanacells.h"
#include "bpmf/kanacodes.h"
#include "common/bounds.h"
#include "common/calls.h"
#include "common/charclass.h"

namespace umber {

namespace {

using Shape = std::span<const tagKAVPOINT>;

// The full stop or comma that a stroke is, by its size and place in the line; 0 for others. Some kana have such
// strokes, too, but those stand higher or below another stroke. `side` is the longer one of its box.
char16_t GetStop(const tagKAVRECT& line, const tagKAVRECT& box, int side, int size, const Shape& stroke) {
  const int height = line.Height();
  const bool is_low = 5 * (box.nTop - line.nTop) >= 3 * height && 10 * (box.nBottom - line.nTop) >= 9 * height;
  if (5 * side > 2 * size || !is_low) return 0;
  const int dx = stroke.back().x - stroke.front().x;
  const int dy = stroke.back().y - stroke.front().y;
  if (stroke.size() > 3 && 2 * std::max(std::abs(dx), std::abs(dy)) < side) return u'。';
  return 3 * dx > side && 3 * dy > side ? u'、' : 0;
}

// The bracket that a stroke is: two straight arms, along the top and the left side of its box or along the other two.
char16_t GetBracket(const tagKAVRECT& line, const tagKAVRECT& box, int side, const Shape& stroke) {
  const int width = box.Width();
  const int height = box.Height();
  const int third = line.Height() / 3;
  const bool joins_corners = 4 * std::abs(stroke.back().x - stroke.front().x) >= 3 * width &&
                             4 * std::abs(stroke.back().y - stroke.front().y) >= 3 * height;
  if (3 * std::min(width, height) < side || height < third || !joins_corners) return 0;
  const auto follows = [&](auto distance) {
    return std::all_of(stroke.begin(), stroke.end(), [&](const tagKAVPOINT& p) { return 8 * distance(p) <= side; });
  };
  if (box.nTop - line.nTop <= third &&
      follows([&box](const tagKAVPOINT& p) { return std::min(p.x - box.nLeft, p.y - box.nTop); })) {
    return u'「';
  }
  // A リ ends in such an arm, too, but begins at the top.
  if (line.nBottom - box.nBottom <= third && 2 * (box.nTop - line.nTop) >= third &&
      follows([&box](const tagKAVPOINT& p) { return std::min(box.nRight - p.x, box.nBottom - p.y); })) {
    return u'」';
  }
  return 0;
}

// Of a block that is one stroke with nothing above or below it.
char16_t GetSign(const tagKAVINK& ink, const tagKAVRECT& line, const LineCells& cells, int block, int size) {
  if (cells.Strokes(block, block) != 1) return 0;
  const auto& blocks = cells.form().pudBlock;
  const tagKAVRECT& box = blocks[block].udRect;
  for (const int other : {block - 1, block + 1}) {
    if (other < 0 || other >= cells.blocks()) continue;
    const tagKAVRECT& r = blocks[other].udRect;
    if (r.nLeft <= box.nRight && box.nLeft <= r.nRight) return 0;
  }
  const int number = cells.form().Boundary(block);
  const Shape stroke(ink.udPoints + ink.unStrokeEnd[number], ink.udPoints + ink.unStrokeEnd[number + 1]);
  if (stroke.size() < 2) return 0;
  const int side = std::max(box.Width(), box.Height());
  const char16_t stop = block == 0 ? u'\0' : GetStop(line, box, side, size, stroke);
  return stop != 0 ? stop : GetBracket(line, box, side, stroke);
}

// Kana that have a sign for a stroke are none.
void TakeSigns(const tagKAVINK& ink, LineCells& cells, int size) {
  tagKAVRECT line;
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, line);
  for (int block = 0; block < cells.blocks(); ++block) {
    const char16_t sign = GetSign(ink, line, cells, block, size);
    if (sign == 0) continue;
    for (int s = 0; s <= block; ++s) {
      for (int e = block; e <= cells.LastEnd(s); ++e) ClearCandidates(*cells.Result(s, e));
    }
    tagKAVRESULT& result = *cells.Result(block, block);
    result.nCand = 1;
    tagKAVRECT box = cells.form().pudBlock[block].udRect;
    // A bracket fills the line, or its neighbours would seem to be small kana.
    if (sign == u'「' || sign == u'」') box = {line.nTop, box.nLeft, box.nRight, line.nBottom};
    result.udCandList[0] = {sign, 0, 0, box};
  }
}

}  // namespace

void KANA_ReadSigns(const tagKAVINK& ink, tagKAVRESULT* results, int count) {
  const std::span line(results, count);
  const auto is_kana = [&](int i) {
    if (i < 0 || i >= count || line[i].nCand == 0) return false;
    const char16_t code = line[i].udCandList[0].unCode;
    return GetKanaType(code) != KanaType::kNone || IsAmong(u"ー。」", code);
  };
  tagKAVRECT all;
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, all);
  for (int s = 0; s < ink.nStrokes; ++s) {
    const Shape stroke(ink.udPoints + ink.unStrokeEnd[s], ink.udPoints + ink.unStrokeEnd[s + 1]);
    if (stroke.size() < 2) continue;
    tagKAVRECT box;
    PREP_GetBoundingRectangle(ink.udPoints, ink.unStrokeEnd[s], ink.unStrokeEnd[s + 1], box);
    const int side = std::max(box.Width(), box.Height());
    char16_t sign = GetStop(all, box, side, all.Height(), stroke);
    if (sign == 0) sign = GetBracket(all, box, side, stroke);
    if (sign == 0) continue;
    const auto is_it = [&](const tagCANDINFO& candidate) { return candidate.udRect == box; };
    const auto found = std::find_if(line.begin(), line.end(), [&](const tagKAVRESULT& result) {
      return result.nCand > 0 && is_it(result.udCandList[0]);
    });
    const int place = static_cast<int>(found - line.begin());
    if (found == line.end() || is_kana(place) || !is_kana(sign == u'「' ? place + 1 : place - 1)) continue;
    for (tagKAVRESULT& result : line) {
      for (tagCANDINFO& candidate : std::span(result.udCandList, result.nCand)) {
        if (is_it(candidate)) candidate.unCode = sign;
      }
    }
  }
}

int kavRecognizeSentenceKana(const tagKAVRC& rc, const tagKAVINK& written, tagKAVRESULT* results, int max) {
  const LineInk enlarged(written);
  const tagKAVINK& ink = enlarged.ink();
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
  TakeSigns(ink, cells, size);
  const int count = cells.Read(rc, results, max);
  enlarged.ScaleBack(results, count);
  if (count == 1) {
    tagKAVRECT box;
    PREP_GetBoundingRectangle(written.udPoints, 0, written.nPoints, box);
    kavInsertSmallKanaBySize(results[0], box, GetSettingArea(), GetSizeRate());
  }
  return count;
}

}  // namespace umber
