#include "line_engine/line/read_run.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <span>
#include <string_view>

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

bool IsIn(uint16_t code, std::u16string_view codes) { return codes.find(static_cast<char16_t>(code)) != codes.npos; }

// Puts codes behind the others, as if they didn't fit at all.
template <typename Test>
void Reject(Cell* cell, const Test& is_rejected) {
  constexpr uint16_t kWorst = 10000;
  CellCandidate* const end = cell->candidates + cell->count;
  const auto is_kept = [&](const CellCandidate& c) { return !is_rejected(c.code); };
  for (CellCandidate* c = cell->candidates; c < end; c++) {
    if (!is_kept(*c)) c->distance = kWorst;
  }
  std::stable_partition(cell->candidates, end, is_kept);
}

// Whether a small stroke stands apart from the others: above them, below them, or low beside them.
enum class LooseDot { kNone, kAbove, kBelow, kBeside };

LooseDot FindLooseDot(const Blocks& blocks, int first, int last) {
  // Letters have four strokes at most.
  constexpr int kMostStrokes = 5;
  const std::span<const InkBox> strokes = blocks.StrokeBoxesOf(first, last);
  if (strokes.size() > kMostStrokes) return LooseDot::kNone;
  int size = 0, bottom = 0;
  for (const InkBox& box : strokes) {
    size = std::max({size, box.Width(), box.Height()});
    bottom = std::max<int>(bottom, box.bottom);
  }
  for (const InkBox& dot : strokes) {
    const int own = std::max(dot.Width(), dot.Height());
    if (10 * own >= 3 * size) continue;
    const auto all_others = [&](const auto& test) {
      return std::all_of(strokes.begin(), strokes.end(),
                         [&](const InkBox& other) { return &other == &dot || test(other); });
    };
    // The bar of a five is short, too.
    const bool is_above = 5 * own < size && all_others([&](const InkBox& other) { return dot.bottom < other.top; });
    if (is_above) return LooseDot::kAbove;
    if (all_others([&](const InkBox& other) { return dot.top > other.bottom; })) return LooseDot::kBelow;
    const int x = dot.left + dot.right, y = dot.top + dot.bottom;  // twice the middle
    const auto is_outside = [&](const InkBox& other) {
      return x < 2 * other.left || x > 2 * other.right || y > 2 * other.bottom;
    };
    if (5 * (bottom - dot.top) < 2 * size && all_others(is_outside)) return LooseDot::kBeside;
  }
  return LooseDot::kNone;
}

// Few letters, digits and signs have such a dot. Others have taken in a full stop or a comma.
void RejectUndotted(LooseDot dot, Cell* cell) {
  if (dot == LooseDot::kNone) return;
  const std::u16string_view dotted = dot == LooseDot::kAbove ? u"ｉｊ；" : dot == LooseDot::kBelow ? u"！？" : u"";
  Reject(cell, [&](uint16_t code) { return code >= u'！' && code <= u'～' && !IsIn(code, dotted); });
}

// A stem with a dot below is nothing but an exclamation mark, which may not even be among the candidates. A dot beside
// it is the full stop of "1.5".
void FindExclamationMark(std::span<const InkBox> strokes, LooseDot dot, Cell* cell) {
  constexpr uint16_t kFair = 1500;
  if (dot != LooseDot::kBelow || strokes.size() != 2) return;
  const bool is_first = strokes[0].Height() > strokes[1].Height();
  const InkBox &stem = strokes[is_first ? 0 : 1], &mark = strokes[is_first ? 1 : 0];
  if (stem.Height() < 3 * stem.Width() || 8 * (mark.left - stem.right) > stem.Height()) return;
  CellCandidate *const list = cell->candidates, *const last = list + cell->count - 1;
  CellCandidate* const found = std::find_if(list, last, [](const auto& c) { return c.code == u'！'; });
  const uint16_t distance = found->code == u'！' ? std::min(found->distance, kFair) : kFair;
  std::rotate(list, found, found + 1);
  *list = {u'！', distance};
  Reject(cell, [](uint16_t code) { return code != u'！'; });
}

// But for its size and place, a comma looks like a one, an apostrophe or a part of many characters. A dot is smaller.
void KeepLowMarks(bool reads_signs, bool is_dot, Cell* cell) {
  constexpr uint16_t kFair = 1500;
  constexpr std::u16string_view kMarks = u"，、。．＿－一";
  Reject(cell, [&](uint16_t code) { return !IsIn(code, kMarks); });
  CellCandidate *const list = cell->candidates, *const end = list + cell->count;
  const bool is_mark = IsIn(list->code, kMarks);
  if (!reads_signs || cell->count < 2 || (!is_dot && is_mark && list->code != u'．')) return;

  // In front, and no worse than what it was taken for.
  const uint16_t code = is_dot ? u'．' : u'，', distance = is_mark ? std::min(list->distance, kFair) : kFair;
  CellCandidate* const found = std::find_if(list, end - 1, [&](const auto& c) { return c.code == code; });
  std::rotate(list, found, found + 1);
  *list = {code, distance};
  if (!is_dot && is_mark) list[1].distance = distance + kFair;
}

// A small mark low on the right of the others, and apart from them, is more likely a comma behind a character.
void WeighComma(const Blocks& blocks, int first, int last, Cell* cell) {
  constexpr uint16_t kCost = 1500;
  if (first == last) return;
  const InkBox others = blocks.UnionBox(first, last - 1), &mark = blocks[last].box;
  const bool is_small = 10 * std::max(mark.Width(), mark.Height()) < 3 * others.Height();
  if (!is_small || mark.left <= others.right || 5 * (mark.top - others.top) < 3 * others.Height()) return;
  for (int i = 0; i < cell->count; i++) {
    CellCandidate& candidate = cell->candidates[i];
    if (!IsIn(candidate.code, u"！？")) candidate.distance = std::min<uint16_t>(candidate.distance + kCost, 10000);
  }
}

// A stroke that is high enough for a letter is no comma, and signs of two parts are more than a stroke.
void RejectSigns(const Blocks& blocks, int first, int last, Cell* cell) {
  if (blocks.StrokeBoxesOf(first, last).size() != 1) return;
  const int neighbour = first > 0 ? first - 1 : std::min(1, blocks.size() - 1);
  const InkBox &own = blocks[first].box, &other = blocks[neighbour].box;
  const bool is_high =
      neighbour != first && 2 * own.Height() > other.Height() && 3 * (own.top - other.top) < other.Height();
  Reject(cell, [&](uint16_t code) { return IsIn(code, u"！？：；＂＝") || (is_high && IsIn(code, u"，、。．＇｀")); });
}

// A slash looks like a one as well, but it leans, and is longer than the digits beside it are high. People do either a
// little with the other one, too: what stands between costs both alike, and the text decides.
void WeighSlash(const Blocks& blocks, int first, int last, const InkPoint* ink, Cell* cell) {
  if (blocks.StrokeBoxesOf(first, last).size() != 1) return;
  CellCandidate* const end = cell->candidates + cell->count;
  CellCandidate* const one = std::find_if(cell->candidates, end, [](const auto& c) { return c.code == u'１'; });
  CellCandidate* const slash = std::find_if(cell->candidates, end, [](const auto& c) { return c.code == u'／'; });
  int tallest = 0;
  for (const int neighbour : {first - 1, first + 1}) {
    if (neighbour < 0 || neighbour >= blocks.size()) continue;
    tallest = std::max(tallest, blocks[neighbour].box.Height());
  }
  if (one == end || slash == end || tallest == 0) return;

  const StrokeSpan stroke = blocks.PointsOf(first, first);
  const auto [top, bottom] = std::minmax_element(ink + stroke.first, ink + stroke.end,
                                                 [](const auto& a, const auto& b) { return a.Y() < b.Y(); });
  const int height = std::max(bottom->Y() - top->Y(), 1);
  constexpr int kBetween = 130, kCost = 100;  // in percent of the heights, and for each of them
  const int likeness = 100 * (top->X() - bottom->X()) / height + 100 * height / tallest - kBetween;
  const int best = std::min(one->distance, slash->distance);
  one->distance = static_cast<uint16_t>(std::min(best + kCost * std::max(likeness, 0), 10000));
  slash->distance = static_cast<uint16_t>(std::min(best + kCost * std::max(-likeness, 0), 10000));
  std::stable_sort(cell->candidates, end, [](const auto& a, const auto& b) { return a.distance < b.distance; });
}

// Brackets are bent. A straight stroke is rather a one, if there can be one, than a bar.
void RejectStraightBrackets(const Blocks& blocks, int first, int last, const InkPoint* ink, Cell* cell) {
  if (blocks.StrokeBoxesOf(first, last).size() != 1) return;
  constexpr int kLeastBend = 8;  // in percent of the length
  const StrokeSpan stroke = blocks.PointsOf(first, first);
  const InkPoint &start = ink[stroke.first], &end = ink[stroke.end - 1];
  const int dx = end.X() - start.X(), dy = end.Y() - start.Y();
  int bend = 0;  // times the length
  for (int i = stroke.first; i < stroke.end; i++) {
    bend = std::max(bend, std::abs((ink[i].X() - start.X()) * dy - (ink[i].Y() - start.Y()) * dx));
  }
  if (100 * int64_t{bend} >= kLeastBend * (int64_t{dx} * dx + int64_t{dy} * dy)) return;
  const bool has_one =
      std::any_of(cell->candidates, cell->candidates + cell->count, [](const auto& c) { return c.code == u'１'; });
  Reject(cell, [&](uint16_t code) { return IsIn(code, u"（）｛｝") || (has_one && code == u'｜'); });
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

// Nothing is written as so many stems side by side, but they are soon drawn: as tallies, or to shade something.
bool IsFence(const Blocks& blocks, int first, int last) {
  constexpr int kMostStems = 3;  // as 川 has
  constexpr int kLongRow = 12;   // where not even so many belong together
  const auto is_stem = [&](int i) { return blocks[i].box.Height() > 4 * blocks[i].box.Width(); };
  for (int i = first; i <= last; i++) {
    if (!is_stem(i)) return false;
  }
  if (last - first >= kMostStems) return true;
  int begin = first, end = last + 1;
  while (begin > 0 && end - begin < kLongRow && is_stem(begin - 1)) begin--;
  while (end < blocks.size() && end - begin < kLongRow && is_stem(end)) end++;
  return end - begin >= kLongRow;
}

}  // namespace

void ReadRun(const Blocks& blocks, int first, int last, const InkPoint* ink, const CharacterRequest& original,
             Cell* cell) {
  cell->count = 0;
  if (first != last && (blocks.IsSplit(first, last) || IsFence(blocks, first, last))) return;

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
  if (!cell->count) return;
  // Full stops are read with the other signs.
  const bool reads_signs = request.model->Admits('.', request.range, request.language);
  if (request.box) {
    FindFullStop(cell);
    const InkBox mark = blocks.UnionBox(first, last);
    const int size = std::max(mark.Width(), mark.Height());
    const std::span<const InkBox> strokes = blocks.StrokeBoxesOf(first, last);
    const bool is_dot = strokes.size() == 1 && 7 * std::max(strokes[0].Width(), strokes[0].Height()) < frame.height;
    if (10 * size < 3 * frame.height) KeepLowMarks(reads_signs, is_dot, cell);
  }
  const LooseDot dot = FindLooseDot(blocks, first, last);
  RejectUndotted(dot, cell);
  if (reads_signs) FindExclamationMark(blocks.StrokeBoxesOf(first, last), dot, cell);
  RejectSigns(blocks, first, last, cell);
  RejectStraightBrackets(blocks, first, last, ink, cell);
  WeighComma(blocks, first, last, cell);
  WeighSlash(blocks, first, last, ink, cell);
  LevelLookAlikes(cell);
}

}  // namespace line_engine
