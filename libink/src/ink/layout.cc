// Lines and words of a sample.
#include <algorithm>

#include "ink/inkset.h"
#include "ink/marks.h"

namespace kavrin::ink {

namespace {

using hwr::Point;
using hwr::Rect;
using hwr::Trace;

constexpr WideString::View kBlanks = u" \n";

// Distances between lines that are put together, in units of the ink.
constexpr int32_t kGapBeside = 50;
constexpr int32_t kGapBelow = 20;
constexpr Point kOrigin = {1, 1, 0};

// Marks stay as they are, since their y holds attribute bits. The sums are taken in 64 bits and
// clamped afterwards.
void Shift(const hwr::Range& points, int64_t dx, int64_t dy) {
  for (Point& p : points) {
    if (!Trace::IsMark(p)) p = {Trace::ClampX(p.x + dx), ClampToInt32(p.y + dy), p.z};
  }
}

}  // namespace

// Runs of delimiters count as one, so no token is empty. The tokens are views into the text, which
// must outlive them.
MutableArray<WideString::View> Tokenise(WideString::View text, WideString::View delimiters) {
  MutableArray<WideString::View> tokens;
  for (size_t begin = 0; (begin = text.find_first_not_of(delimiters, begin)) != text.npos;) {
    const size_t end = std::min(text.find_first_of(delimiters, begin), text.size());
    tokens.PushBack(text.substr(begin, end - begin));
    begin = end;
  }
  return tokens;
}

Result InkBlock::GetText(const RangeType& range, WideString* out) const { return segments.GetText(text, range, out); }

Result InkBlock::GetTrace(const RangeType& range, Trace* out) const { return segments.GetTrace(trace, range, out); }

// Ends a line where a character lies wholly to the left of the one before it. With fewer than two
// characters only the end of the trace is marked, and the result is kFailed.
Result InkBlock::LineSegmentationByCharacterSegment() {
  if (segments.size() < 2) {
    MarkEnd(trace, Trace::kEndLine);
    return kFailed;
  }
  IndexArray ends;  // the closing mark of each stroke
  for (uint32_t i = 0; i < trace.size(); ++i) {
    if (Trace::EndsWriting(trace[i])) ends.PushBack(i);
  }
  uint32_t last_stroke = 0;
  int32_t left = std::numeric_limits<int32_t>::min();
  for (uint32_t i = 0; i < segments.size(); ++i) {
    Trace character;
    // One without points is nowhere, and ends no line.
    if (GetTrace({i, 1}, &character) != kSuccess || !Trace::HasPoints(character.All())) continue;
    const Rect box = Trace::GetPointBound(character.All());
    if (left > box.right && last_stroke < ends.size()) trace[ends[last_stroke]].y |= Trace::kEndLine;
    // The highest stroke so far counts, so a dot written late still belongs to its line: after
    // characters on strokes {0, 2} and {1}, the line ends at stroke 2.
    last_stroke = std::max(last_stroke, segments.info[segments[i].pieces.back()].stroke);
    left = box.left;
  }
  MarkEnd(trace, Trace::kEndLine);
  return kSuccess;
}

// Puts the lines side by side, each centred on the height of those before it. Points and marks
// keep their places in the trace, so piece numbers still fit.
int32_t InkBlock::MakeOneLine() {
  MutableArray<hwr::Range> lines;
  for (Point *begin = trace.begin(), *p = begin; p != trace.end(); ++p) {
    const bool ends = Trace::IsMark(*p) && (p->y & Trace::kEndLine) != 0;
    if (!ends && p + 1 != trace.end()) continue;
    lines.PushBack({begin, p + 1});
    begin = p + 1;
  }
  if (lines.size() < 2) return 1;
  Rect all{};
  bool found = false;
  for (const hwr::Range& line : lines) {
    if (!Trace::HasPoints(line)) continue;
    Rect box = Trace::GetPointBound(line);
    // With ink from 1,1 to 5,11 in place, a point at 7,40 moves by 5 + 50 - 7 = 48 and 6 - 40 =
    // -34, to 55,6.
    const int64_t dx = found ? int64_t{all.right} + kGapBeside - box.left : int64_t{kOrigin.x} - box.left;
    const int64_t dy =
        found ? (int64_t{all.top} + all.bottom) / 2 - (box.top + box.Height() / 2) : int64_t{kOrigin.y} - box.top;
    Shift(line, dx, dy);
    for (Point& p : line) p.z = found ? 0 : p.z;
    box = Trace::GetPointBound(line);
    all = !found ? box : all.Union(box);
    found = true;
  }
  // A line taller than those before it reaches above the origin when centred, so the whole is
  // moved once more.
  trace.Move(kOrigin);
  return 1;
}

int32_t InkBlock::AddLine(const InkBlock& line) {
  // A copy, because it is changed below and because a block may be added to itself.
  InkBlock added = line;
  if (trace.empty()) {
    *this = std::move(added);
    trace.Move(kOrigin);
    return 1;
  }
  text += u'\n';
  text += added.text;
  if (segments.info.empty()) (void)segments.UpdateAttributeInfo(trace);
  if (added.segments.info.empty()) (void)added.segments.UpdateAttributeInfo(added.trace);

  if (Trace::HasPoints(trace.All())) {
    const int32_t bottom = Trace::GetPointBound(trace.All()).bottom;
    added.trace.Move({kOrigin.x, ClampToInt32(int64_t{bottom} + kGapBelow), 0});
  }
  // The new line begins a stroke, so the last one must be closed, also where only a line ended.
  if (!Trace::IsMark(trace.back()) || (trace.back().y & (Trace::kEndStroke | kCut)) == 0) {
    MarkEnd(trace, Trace::kEndStroke);
  }
  MarkEnd(trace, Trace::kEndLine);
  // Closing the last stroke may have made a piece, so they are counted after it.
  segments.info.Update(trace);
  const uint32_t pieces = segments.info.size();
  trace.Reserve(size_t{trace.size()} + added.trace.size() + 1);
  for (const Point& p : added.trace) trace.PushBack({p.x, p.y, 0});
  MarkEnd(trace, Trace::kEndLine);
  // Earlier pieces keep their numbers and the new ones follow: with 2 pieces before, {0, 1}
  // becomes {2, 3} below.
  segments.info.Update(trace);
  for (Segment& segment : added.segments) {
    for (uint32_t& piece : segment.pieces) piece += pieces;
    segments.PushBack(std::move(segment));
  }
  (void)segments.UpdateSegmentInfo(text);
  return 1;
}

// Takes one segment for each unit of a token, in order, and lists the key of its first piece. A
// segment without a usable piece is used up but not listed, and tokens past the last segment give
// empty words.
void InkBlock::MakeWord() {
  uint32_t segment = 0;
  for (const auto& token : Tokenise(text, kBlanks)) {
    MutableArray<int32_t> word;
    word.Reserve(std::min<size_t>(token.size(), segments.size() - segment));
    for (size_t i = 0; i < token.size() && segment < segments.size(); ++i) {
      const IndexArray& pieces = segments[segment++].pieces;
      if (pieces.empty() || pieces.front() >= segments.info.size()) continue;
      word.PushBack(static_cast<int32_t>(segments.info[pieces.front()].point));
    }
    words.PushBack(std::move(word));
  }
}

// Blanks aren't counted. With words of 2, 1 and 1 characters, character 3 leaves 1, 0, then -1,
// which gives word 2. One past the text gives the number of words, a negative one gives 0.
int32_t InkBlock::GetWordIndex(int32_t character) const {
  int64_t left = character;
  int32_t index = 0;
  for (const auto& word : Tokenise(text, kBlanks)) {
    left -= static_cast<int64_t>(word.size());
    if (left < 0) break;
    ++index;
  }
  return index;
}

bool InkBlock::IsCorrectSegment() const {
  if (segments.empty() || segments.info.empty() || segments.text_map.empty() || trace.empty() || attrib != 0) {
    return false;
  }
  // Needs exactly one segment for each unit that isn't blank.
  return std::count_if(text.begin(), text.end(), [](WideChar unit) { return !SegmentArray::IsBlank(unit); }) ==
         segments.size();
}

}  // namespace kavrin::ink
