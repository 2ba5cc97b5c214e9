/*
 * Turns the ink of a line into a ranked list of texts. Recognize cuts the ink into blocks, reads
 * runs of them into the lattice, searches it once for each distinct model and merges the lists.
 * Between calls covered_, read_, the blocks and the lattice stay, so that only what follows the
 * first changed block is read anew. The calls that look up, reread, join or mark characters work
 * on the texts and blocks of the last recognition, so they need the same ink.
 */
#include "line_engine/line/line.h"

#include <algorithm>
#include <string_view>

#include "line_engine/line/spacing.h"
#include "line_engine/line/traditional.h"

namespace line_engine {

namespace {

bool IsIdeograph(uint16_t code) {
  static constexpr uint16_t kRanges[][2] = {
      {0x4E00, 0x9FBB}, {0x3400, 0x4DB5}, {0xF900, 0xFA2D}, {0xFA30, 0xFA6A}, {0xFA70, 0xFAD9}};
  return std::any_of(std::begin(kRanges), std::end(kRanges),
                     [&](const uint16_t(&range)[2]) { return code >= range[0] && code <= range[1]; });
}

// Puts a text second, unless the list has it. The list doesn't grow.
void InsertSecond(const LineText& text, const LineTexts& others, LineTexts* list) {
  // The second place isn't compared: it is about to be overwritten, at worst with the same text.
  for (int i = 0; i < list->count; i++) {
    if (i != 1 && list->texts[i].HasSameCodes(text)) return;
  }
  // From the third place on, the list becomes the others from their second text on. A simplified
  // winner is thus followed by the best traditional text and then by the rest of the traditional
  // list.
  for (int i = 2; i < list->count && i - 1 < others.count; i++) list->texts[i] = others.texts[i - 1];
  if (list->count > 1) list->texts[1] = text;
}

}  // namespace

bool Cell::IsSeparator() const {
  static constexpr std::u16string_view kMarks = u":/1\\,、：／１＼，";
  return std::count_if(candidates, candidates + count, [](const CellCandidate& c) {
           return kMarks.find(static_cast<char16_t>(c.code)) != kMarks.npos;
         }) >= 2;
}

// Spaces have no entry in `ends`, so a place must be turned into a character number first. In a
// text of letter, space, letter, place 2 is character 1. The length as the place gives the number
// of characters.
int LineText::CharacterAt(int place) const {
  return static_cast<int>(std::count_if(codes, codes + place, [](uint16_t code) { return code != kTextSpace; }));
}

bool LineText::HasSameCodes(const LineText& other) const {
  return length == other.length && std::equal(codes, codes + length, other.codes);
}

int CountStrokes(const InkPoint* ink, int count, bool* finished) {
  int strokes = 0;
  *finished = false;
  for (int i = 0; i < count && !*finished; i++) {
    // A stroke counts at the mark behind its last point. A second mark in a row adds nothing, and
    // points without a mark behind them aren't a stroke yet.
    strokes += i > 0 && ink[i].IsMark() && !ink[i - 1].IsMark();
    *finished = ink[i].IsInkEnd();
  }
  return strokes;
}

void LineRecognizer::Reset() {
  busy_ = 0;
  finished_ = false;
  // With read_ at 0 no cell of the lattice counts as read, so the lattice itself needs no
  // clearing.
  covered_ = read_ = 0;
  blocks_.Clear();
  search_.Reset();
  texts_.count = simplified_.count = traditional_.count = 0;
}

bool LineRecognizer::ReadGesture(const InkPoint* ink, const LineRequest& original) {
  CharacterRequest request = original.characters;
  request.work = memory_;
  const int gesture = FindGesture(ink, request);
  // Other results leave the texts as they were.
  if (gesture < 8 || gesture > 32) return false;
  texts_.count = 1;
  texts_.texts[0] = {0, 1, {static_cast<uint16_t>(gesture)}, {}};
  return true;
}

Result LineRecognizer::Recognize(const InkPoint* ink, int count, const LineRequest& request) {
  // A nested call returns before it touches anything, as the outer one is still using the lattice
  // and the memory.
  if (IsBusy()) return kNothing;
  busy_ = BusyMark();
  const Result result = RecognizeBlocks(ink, std::min(count, 0xFFFF), request);
  busy_ = 0;
  return result;
}

Result LineRecognizer::RecognizeBlocks(const InkPoint* ink, int count, const LineRequest& original) {
  // This looks at the previous call's ink, so it must come before CountStrokes sets finished_ for
  // the new one.
  if (finished_) {
    // A new line.
    covered_ = 0;
    blocks_.Clear();
  }
  const int strokes = CountStrokes(ink, count, &finished_);
  const int same = blocks_.Segment(ink, strokes), size = blocks_.size();
  if (!size) return kNoResult;
  // Not even the first block is the same, so nothing that the search remembers applies.
  if (!same) {
    covered_ = 0;
    search_.Reset();
  }
  if (search_.stopped()) return kSuccess;

  // The last block may still grow.
  const int covered = finished_ ? size : size - 1;
  int start = std::min(same, covered_);
  // Nothing that may be read has changed. With 4 blocks covered, a fifth still growing and the
  // first 4 the same, start and covered are both 4 and the old texts stand. A lone first block
  // ends here too, with kNoResult if there are no texts yet.
  if (!finished_ && start >= covered && size <= covered_ + 1 && size != covered_) {
    return texts_.count ? kSuccess : kNoResult;
  }
  // Short ink is read from its first block once it is finished, including runs that were read
  // before the end was known.
  if (finished_ && strokes <= 4) start = 0;
  covered_ = covered;

  LineRequest request = original;
  request.characters.work = memory_;
  constexpr uint32_t kOneStrokeOnly = 0x8000;
  // This part of the range is left only to finished ink of a single stroke.
  if (strokes != 1 || !finished_) request.characters.range &= ~kOneStrokeOnly;
  // A run is filed under its last block, so those that end before the first changed block stay
  // valid. This must happen before a search, which fills the lattice from read_ on.
  read_ = std::min(read_, start);

  const bool simplified = Search(request.simplified, ink, request, &simplified_);
  bool traditional = simplified;
  // The same data would give the same texts, so a copy saves the second search.
  if (request.simplified && request.traditional && request.simplified->data == request.traditional->data) {
    traditional_ = simplified_;
  } else {
    // Both searches share the lattice. What the first one read isn't read again.
    traditional = Search(request.traditional, ink, request, &traditional_);
  }
  if (!simplified && !traditional) return kNoResult;
  if (simplified && traditional) {
    MergeTexts();
  } else {
    texts_ = simplified ? simplified_ : traditional_;
  }
  return kSuccess;
}

void LineRecognizer::ReadRuns(const InkPoint* ink, int end, const LineRequest& request) {
  for (; read_ < end; read_++) {
    // All runs that end at this block, up to kMaxRun blocks long. read_ moves on with each
    // finished block, so a later call resumes there.
    for (int first = std::max(read_ - kMaxRun + 1, 0); first <= read_; first++) {
      ReadRun(blocks_, first, read_, ink, request.characters, &lattice_.At(first, read_));
    }
  }
}

bool LineRecognizer::Search(const LineModel* model, const InkPoint* ink, const LineRequest& request, LineTexts* texts) {
  if (!model || !*model) return false;
  // Reading takes far longer than searching, and letters fill a text long before the last block.
  bool found;
  int end = std::min(covered_, kMaxLineText + kMaxRun);
  // Two rounds at most. The second takes in all covered blocks, and is needed only if the first
  // ended before them and the search hasn't stopped.
  for (;; end = covered_) {
    ReadRuns(ink, end, request);
    found = search_.Run(*model, blocks_, lattice_, end, finished_, 0, texts);
    if (end == covered_ || search_.stopped()) break;
  }
  if (!found) return false;
  // A single letter is read better when nothing can be taken apart.
  if (!finished_ || texts->texts[0].length != 1) return true;
  // An ideograph made of several blocks is kept as it is.
  if (IsIdeograph(texts->texts[0].codes[0]) && covered_ != 1) return true;
  CharacterRequest whole = request.characters;
  whole.language = model->language;
  Cell cell;
  // All blocks are read as one character, with the model's language. The result goes to a cell of
  // its own, so the lattice keeps what the searches rely on.
  ReadRun(blocks_, 0, covered_ - 1, ink, whole, &cell);
  if (!cell.count) return true;
  texts->count = std::min(texts->count, cell.count);
  for (int i = 0; i < texts->count; i++) {
    LineText& text = texts->texts[i];
    // Each place in the list takes the candidate of the same rank but keeps its old cost, so the
    // costs stay in order.
    text = {text.cost, 1, {cell.candidates[i].code}, {static_cast<uint8_t>(covered_ - 1)}};
  }
  return true;
}

// The traditional list wins when its best text has two characters that only traditional texts have, or one that fits
// the ink about as well as the simplified one at its place.
void LineRecognizer::MergeTexts() {
  const LineText &traditional = traditional_.texts[0], &simplified = simplified_.texts[0];
  const auto find_distance = [&](uint16_t code, int first, int last) {
    const Cell& cell = lattice_.At(first, last);
    const CellCandidate* const end = cell.candidates + cell.count;
    const CellCandidate* const found =
        std::find_if(cell.candidates, end, [&](const CellCandidate& c) { return c.code == code; });
    // -1 says that the run was not read as this code; distances are never negative.
    return found == end ? -1 : found->distance;
  };
  int count = 0, distance = 0, first = 0, last = 0;
  for (int i = 0; i < traditional.length; i++) {
    if (!IsTraditional(traditional.codes[i])) continue;
    const int character = traditional.CharacterAt(i);
    first = traditional.FirstBlockOf(character);
    last = traditional.ends[character];
    const int found = find_distance(traditional.codes[i], first, last);
    if (found < 0) continue;
    count++;
    distance += found;
  }
  // No such character: the simplified list wins. Two or more: the traditional one does. Only a
  // single one needs the comparison below.
  bool is_simplified = !count;
  if (count == 1) {
    for (int i = 0; i < simplified.length; i++) {
      if (simplified.codes[i] == kTextSpace) continue;
      const int character = simplified.CharacterAt(i);
      // Only a character made of exactly the same blocks can be compared. If there is none, the
      // traditional list wins.
      if (simplified.FirstBlockOf(character) != first || simplified.ends[character] != last) continue;
      const int found = find_distance(simplified.codes[i], first, last);
      // The traditional character may be up to a fifth worse. Against a simplified distance of
      // 1,000, 1,200 still wins for traditional, while 1,201 gives 5 * 201 > 1,000 and loses.
      is_simplified = found >= 0 && 5 * (distance - found) > found;
    }
  }
  texts_ = is_simplified ? simplified_ : traditional_;
  if (count == 1) InsertSecond(is_simplified ? traditional : simplified, traditional_, &texts_);
}

InkRange LineRecognizer::InkOf(int index, int place) const {
  if (index < 0 || index >= texts_.count || place < 0) return {};
  const LineText& text = texts_.texts[index];
  // A space has no blocks, so it has no ink.
  if (place >= text.length || text.codes[place] == kTextSpace || !blocks_.size()) return {};
  const int character = text.CharacterAt(place);
  const StrokeSpan points = blocks_.PointsOf(text.FirstBlockOf(character), text.ends[character]);
  return {points.first, points.end};
}

void LineRecognizer::ReadBlocks(const InkPoint* ink, int first, int last, const LineRequest& original, Cell* cell) {
  CharacterRequest request = original.characters;
  request.work = memory_;
  ReadRun(blocks_, first, last, ink, request, cell);
}

void LineRecognizer::ReadCharacter(const InkPoint* ink, int index, int place, const LineRequest& request, Cell* cell) {
  cell->count = 0;
  // InkOf checks the index and the place, and an end of 0 stands for all that has no ink.
  if (!InkOf(index, place).end) return;
  const LineText& text = texts_.texts[index];
  const int character = text.CharacterAt(place);
  ReadBlocks(ink, text.FirstBlockOf(character), text.ends[character], request, cell);
}

bool LineRecognizer::JoinCharacters(const InkPoint* ink, int index, int first, int last, const LineRequest& request) {
  if (index < 0 || index >= texts_.count || first < 0 || first >= last) return false;
  LineText& text = texts_.texts[index];
  if (last >= text.length) return false;
  while (first < last && text.codes[first] == kTextSpace) first++;
  while (last > first && text.codes[last] == kTextSpace) last--;
  // Taken before the codes move, because the numbers are counted from them.
  const int a = text.CharacterAt(first), b = text.CharacterAt(last), count = text.CharacterAt(text.length);
  Cell cell;
  ReadBlocks(ink, text.FirstBlockOf(a), text.ends[b], request, &cell);
  // Up to here the text is unchanged, so a failure leaves it whole.
  if (!cell.count) return false;
  text.codes[first] = cell.candidates[0].code;
  // One more than the length, to bring the closing 0 along. Spaces between the joined characters
  // go too.
  std::copy(text.codes + last + 1, text.codes + text.length + 1, text.codes + first + 1);
  // The joined character ends where its last part did. With ends 1, 3, 4, 6, joining characters 1
  // and 2 leaves 1, 4, 6.
  std::copy(text.ends + b, text.ends + count, text.ends + a);
  text.length -= last - first;
  return true;
}

void LineRecognizer::MarkCharacterEnds(int index, InkPoint* ink) const {
  // Plain ends come first for all blocks, which wipes the marks of a text shown before. An index
  // out of range stops after this.
  for (int i = 0; i < blocks_.size(); i++) ink[blocks_.PointsOf(i, i).end] = kStrokeEnd;
  if (index < 0 || index >= texts_.count) return;
  const LineText& text = texts_.texts[index];
  for (int i = 0; i < text.CharacterAt(text.length); i++) {
    ink[blocks_.PointsOf(text.ends[i], text.ends[i]).end] = kCharacterEnd;
  }
}

}  // namespace line_engine
