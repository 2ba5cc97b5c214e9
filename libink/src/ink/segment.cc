/*
 * Divides ink into pieces at the marks that end or cut a stroke, and ties the pieces to characters
 * and text. Callers name a piece by its key, the index of its last point with marks not counted;
 * segments hold piece numbers. UpdateAttributeInfo comes first, since it numbers the pieces and
 * drops the old segments. Once the segments are filled in, UpdateSegmentInfo checks them and maps
 * the text to them, and the range methods go by these tables.
 */
#include "ink/segment.h"

#include <algorithm>

#include "ink/marks.h"

namespace kavrin::ink {

namespace {

using hwr::Trace;

// Keys in their order, in which -1 comes first.
int32_t Order(uint32_t key) { return static_cast<int32_t>(key); }

// Subtracts only after the comparison, so no sum can overflow.
bool Holds(const RangeType& range, uint32_t item) { return item >= range.start && item - range.start < range.length; }

// An empty range fits only before the end, and with no items nothing fits.
bool Fits(const RangeType& range, uint64_t items) {
  return range.start < items && uint64_t{range.start} + range.length <= items;
}

void Normalise(Ranges& ranges) {
  if (ranges.empty()) return;
  std::sort(ranges.begin(), ranges.end(), [](const RangeType& a, const RangeType& b) {
    // The shorter one comes first, so that an empty range joins the one at the same start: {5, 0}
    // and {5, 3} become {5, 3}.
    return a.start != b.start ? a.start < b.start : a.length < b.length;
  });
  RangeType* last = ranges.begin();
  for (const RangeType* next = last + 1; next != ranges.end(); ++next) {
    if (uint64_t{last->start} + last->length == next->start) {
      last->length += next->length;
    } else {
      *++last = *next;
    }
  }
  ranges.Erase(last + 1, ranges.end());
}

// Lists range(piece) for each piece of the segments.
template <typename F>
Result ListRanges(const SegmentArray& all, const RangeType& segments, Ranges* out, F range) {
  if (out == nullptr || !all.IsCorrectSegmentRange(segments)) return kFailed;
  out->Clear();
  for (uint32_t i = 0; i < segments.length; ++i) {
    for (const uint32_t piece : all[segments.start + i].pieces) out->PushBack(range(piece));
  }
  Normalise(*out);
  return kSuccess;
}

}  // namespace

// A mark with the stroke bit or kCut gives a piece, one with both gives two, and points after the
// last such mark belong to none. A point, a cut, a point and a stroke end give keys 0 and 1 and
// marks 1 and 3, both in stroke 0.
void SegmentInfo::Update(const Trace& trace) {
  Clear();
  uint32_t points = 0;
  uint32_t stroke = 0;
  bool complete = true;
  for (uint32_t i = 0; i < trace.size(); ++i) {
    if (!Trace::IsMark(trace[i])) {
      ++points;
      continue;
    }
    if ((trace[i].y & Trace::kEndStroke) != 0) {
      // Before the first point, points - 1 wraps to what Order reads as -1.
      complete = PushBack({SegmentInfoElement::kEndsStroke, stroke++, points - 1, i}) && complete;
    }
    if ((trace[i].y & kCut) != 0) complete = PushBack({0, stroke, points - 1, i}) && complete;
  }
  // Segments would mean other pieces, or none.
  if (!complete) Clear();
}

void SegmentInfo::DeleteAttrib(uint32_t mask) {
  for (SegmentInfoElement& piece : *this) piece.attrib &= ~mask;
}

// A piece without points shares the key of the piece before it, and the first of them is found.
// size() means that there is none.
uint32_t SegmentInfo::Find(uint32_t key) const {
  const auto* piece = std::lower_bound(begin(), end(), key, [](const SegmentInfoElement& piece, uint32_t key) {
    return Order(piece.point) < Order(key);
  });
  return piece != end() && piece->point == key ? static_cast<uint32_t>(piece - begin()) : size();
}

Result SegmentInfo::GetSegment(const IndexArray& keys, Segment* out) const {
  if (out == nullptr) return kFailed;
  out->attrib = 0;
  out->pieces.Clear();
  out->pieces.Reserve(keys.size());
  for (const uint32_t key : keys) {
    const uint32_t piece = Find(key);
    if (piece == size()) {
      out->pieces.Clear();
      return kFailed;
    }
    out->pieces.PushBack(piece);
  }
  // Sorted, because front() and back() are used as the first and last piece written.
  std::sort(out->pieces.begin(), out->pieces.end());
  return out->pieces.empty() ? kFailed : kSuccess;
}

// Relies on UpdateSegmentInfo having marked the pieces that characters hold.
Result SegmentInfo::GetLigatureIndex(IndexArray* out) const {
  if (out == nullptr) return kFailed;
  for (uint32_t i = 0; i < size(); ++i) {
    if (((*this)[i].attrib & SegmentInfoElement::kInCharacter) == 0) out->PushBack(i);
  }
  return kSuccess;
}

// Ends a line at the last piece of the keys, unless a mark from the first piece to that one
// already does.
Result SegmentInfo::MarkLineSegment(const IndexArray& keys, Trace* trace) const {
  if (trace == nullptr || keys.empty() || empty()) return kFailed;
  const auto [low, high] =
      std::minmax_element(keys.begin(), keys.end(), [](uint32_t a, uint32_t b) { return Order(a) < Order(b); });
  const uint32_t first = Find(*low);
  uint32_t last = Find(*high);
  // Marks ascend, so testing the last one against the trace covers the others.
  if (first == size() || last == size() || back().mark >= trace->size()) return kFailed;
  // A repeated key stands for the pieces without points that follow: with the highest key given
  // twice, `last` moves one further if the next piece has no points.
  for (auto more = std::count(keys.begin(), keys.end(), *high); more > 1; --more) {
    if (last + 1 < size() && !HasPoints(last + 1)) ++last;
  }

  const auto* begin = trace->begin() + (*this)[first].mark;
  auto* end = trace->begin() + (*this)[last].mark;
  const auto ends_line = [](const hwr::Point& p) { return Trace::IsMark(p) && (p.y & Trace::kEndLine) != 0; };
  if (std::any_of(begin, static_cast<const hwr::Point*>(end) + 1, ends_line)) return kFailed;
  end->y |= Trace::kEndLine;
  return kSuccess;
}

Result SegmentArray::UpdateAttributeInfo(const Trace& trace) {
  Clear();
  text_map.Clear();
  info.Update(trace);
  return kSuccess;
}

// Fails if a piece is out of range or held twice, and text_map then stays as it was.
Result SegmentArray::UpdateSegmentInfo(const WideString& text) {
  if (info.empty()) return kFailed;
  info.DeleteAttrib(SegmentInfoElement::kInCharacter);
  for (const Segment& segment : *this) {
    for (const uint32_t piece : segment.pieces) {
      if (piece >= info.size() || (info[piece].attrib & SegmentInfoElement::kInCharacter) != 0) return kFailed;
      info[piece].attrib |= SegmentInfoElement::kInCharacter;
    }
  }
  text_map.Clear();
  if (!text_map.Resize(text.size(), kNoSegment)) return kFailed;
  uint32_t characters = 0;
  for (uint32_t i = 0; i < text.size(); ++i) {
    // "ab\nc" maps to 0, 1, kNoSegment, 2.
    if (!IsBlank(text[i])) text_map[i] = characters++;
  }
  // Spare segments are allowed; too few fail, with the map already filled.
  return characters > size() ? kFailed : kSuccess;
}

bool SegmentArray::IsCorrectStrokeRange(const RangeType& strokes) const {
  if (empty() || info.empty() || text_map.empty()) return false;
  // A mark that ends a stroke and cuts as well opens a stroke that only a later piece makes real.
  const SegmentInfoElement& last = info.back();
  // One stroke closed by such a mark has pieces in strokes 0 and 1 at the same mark, so the count
  // is 1.
  const bool real = info.size() == 1 || last.mark != info[info.size() - 2].mark;
  return Fits(strokes, uint64_t{last.stroke} + (real ? 1 : 0));
}

bool SegmentArray::IsCorrectSegmentRange(const RangeType& segments) const {
  return !info.empty() && !text_map.empty() && Fits(segments, size());
}

bool SegmentArray::IsCorrectTextRange(const RangeType& text) const {
  return !empty() && !info.empty() && Fits(text, text_map.size());
}

// Blanks at both ends are dropped: in "ab\nc", the text range {1, 3} gives the segments {1, 2}. A
// range of blanks alone fails.
Result SegmentArray::ConvertTextRangeToSegmentRange(const RangeType& text, RangeType* segments) const {
  if (segments == nullptr || !Fits(text, text_map.size())) return kFailed;
  const uint32_t* begin = text_map.begin() + text.start;
  const uint32_t* end = begin + text.length;
  const auto has_segment = [](uint32_t segment) { return segment != kNoSegment; };
  begin = std::find_if(begin, end, has_segment);
  while (end != begin && !has_segment(end[-1])) --end;
  if (begin == end) return kFailed;
  *segments = {*begin, end[-1] - *begin + 1};
  return kSuccess;
}

// Gives one range from the first character that touches the strokes to the last, with those in
// between. For characters on strokes 0, 2 and 1, strokes 0 to 1 give all three.
Result SegmentArray::ConvertStrokeRangeToSegmentRange(const RangeType& strokes, RangeType* segments) const {
  if (segments == nullptr || info.empty()) return kFailed;
  uint32_t first = size();
  uint32_t last = 0;
  for (uint32_t i = 0; i < size(); ++i) {
    const IndexArray& pieces = (*this)[i].pieces;
    if (std::any_of(pieces.begin(), pieces.end(), [&](uint32_t piece) { return Holds(strokes, info[piece].stroke); })) {
      first = std::min(first, i);
      last = i;
    }
  }
  if (first == size()) return kFailed;
  *segments = {first, last - first + 1};
  return kSuccess;
}

Result SegmentArray::GetPointRange(const RangeType& segments, Ranges* out) const {
  return ListRanges(*this, segments, out, [&](uint32_t piece) {
    // Key -1 plus 1 wraps to 0, and a piece without points gets length 0.
    const uint32_t begin = piece == 0 ? 0 : info[piece - 1].point + 1;
    return RangeType{begin, info[piece].point + 1 - begin};
  });
}

// Counts places in the trace, marks included: in "10,1 | 20,1 |", piece 1 has the point range {1,
// 1} but the trace range {2, 2}.
Result SegmentArray::GetTraceRange(const RangeType& segments, Ranges* out) const {
  return ListRanges(*this, segments, out, [&](uint32_t piece) {
    const uint32_t begin = piece == 0 ? 0 : info[piece - 1].mark + 1;
    return RangeType{begin, info[piece].mark + 1 - begin};
  });
}

Result SegmentArray::GetStrokeRange(const RangeType& segments, Ranges* out) const {
  return ListRanges(*this, segments, out, [&](uint32_t piece) { return RangeType{info[piece].stroke, 1}; });
}

Result SegmentArray::GetStrokeRangeByText(const RangeType& text, Ranges* out) const {
  RangeType segments;
  if (out == nullptr || !IsCorrectTextRange(text) || ConvertTextRangeToSegmentRange(text, &segments) != kSuccess) {
    return kFailed;
  }
  return GetStrokeRange(segments, out);
}

}  // namespace kavrin::ink
