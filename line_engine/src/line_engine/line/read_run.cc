#include "line_engine/line/read_run.h"

#include <algorithm>
#include <iterator>

namespace line_engine {

namespace {

// A small mark low and to the right of what stands before it is read in their frame.
bool FindFrame(const Blocks& blocks, int first, int last, WritingBox* frame) {
  if (!first) return false;
  const InkBox mark = blocks.UnionBox(first, last), before = blocks.UnionBox(std::max(first - 3, 0), first - 1);
  const int quarter = (before.right + 3 - before.left) / 4, height = before.Height();
  if (height >= 2 * (mark.top - before.top) || mark.right <= before.right - quarter ||
      mark.left <= before.left + quarter || height <= mark.bottom - mark.top || height <= mark.right - mark.left) {
    return false;
  }
  const int right = std::max(before.right, mark.right), bottom = std::max(before.bottom, mark.bottom);
  const int top = std::min(before.top, mark.top), left = std::min(before.left, mark.left);
  *frame = {before.left, before.top, static_cast<int16_t>(right + 1 - left), static_cast<int16_t>(bottom + 1 - top)};
  return true;
}

// What only the text around can decide gets the same distance.
void LevelLookAlikes(Cell* cell) {
  CellCandidate* const list = cell->candidates;
  CellCandidate& best = list[0];
  const auto find = [&](uint16_t code) {
    return std::any_of(list + 1, list + cell->count, [&](const CellCandidate& c) { return c.code == code; });
  };
  if (cell->count > 1) {
    if (best.distance == list[1].distance && best.distance) best.distance--;
    const auto is_three = [](uint16_t code) { return code == u'３' || code == u'了'; };
    if (best.code == u'一' && !find(u'－')) {
      list[1] = {u'－', best.distance};
    } else if (is_three(best.code) && is_three(list[1].code)) {
      list[1].distance = best.distance;
    }
  }
  static constexpr std::u16string_view kGroups[] = {u"０Ｏｏ", u"１ｌ", u"９ｇ"};
  for (const std::u16string_view group : kGroups) {
    const auto has = [&](uint16_t code) { return group.find(static_cast<char16_t>(code)) != group.npos; };
    if (!has(best.code)) continue;
    for (int i = 1; i < cell->count; i++) {
      if (has(list[i].code)) list[i].distance = best.distance;
    }
  }
}

// The round zero, when it's a small mark, is a full stop.
void FindFullStop(Cell* cell) {
  const auto is_circle = [](const CellCandidate& c) { return c.code == u'〇' || c.code == u'。'; };
  CellCandidate* end = cell->candidates + cell->count;
  CellCandidate* const best = std::find_if(cell->candidates, end, is_circle);
  if (best == end) return;
  best->code = u'。';
  end = std::remove_if(best + 1, end, is_circle);
  cell->count = static_cast<int>(end - cell->candidates);
}

}  // namespace

void ReadRun(const Blocks& blocks, int first, int last, const InkPoint* ink, const CharacterRequest& original,
             Cell* cell) {
  cell->count = 0;
  if (first != last && blocks.IsSplit(first, last)) return;

  InkPoint points[kMaxCharacterPoints];
  const StrokeSpan span = blocks.PointsOf(first, last);
  const int count = std::min(span.end - span.first, kMaxCharacterPoints - 2);
  InkPoint* end = std::copy_n(ink + span.first, count, points);
  *end++ = kStrokeEnd;
  *end = kInkEnd;

  CharacterRequest request = original;
  WritingBox frame;
  request.box = FindFrame(blocks, first, last, &frame) ? &frame : nullptr;
  CharacterResult result;
  if (RecognizeCharacter(points, request, &result) != kSuccess) return;
  cell->count = std::min<int>(result.count, std::size(cell->candidates));
  for (int i = 0; i < cell->count; i++) {
    const auto& [code, distance] = result.candidates[i];
    // What the recogniser calls good and bad, from 0 to 10,000.
    constexpr uint32_t kGood = 22800, kBad = 62800;
    cell->candidates[i] = {static_cast<uint16_t>(code > 32 && code < 127 ? code + 0xFEE0 : code),
                           static_cast<uint16_t>((std::clamp(distance, kGood, kBad) - kGood) / 4)};
  }
  if (request.box) FindFullStop(cell);
  LevelLookAlikes(cell);
}

}  // namespace line_engine
