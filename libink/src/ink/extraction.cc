// Cuts ink and text of some characters or strokes out of a sample.
#include <algorithm>

#include "ink/marks.h"
#include "ink/segment.h"

namespace kavrin::ink {

namespace {

using hwr::Point;
using hwr::Trace;

// Where the ink of a piece begins. Behind a cut, that is the point before it: the halves stay joined. Fails for a cut
// that has nothing before it and for pieces that aren't of this trace.
bool GetBegin(const SegmentInfo& info, const Trace& trace, uint32_t piece, uint32_t* begin) {
  if (piece >= info.size() || info[piece].mark >= trace.size()) return false;
  *begin = 0;
  if (piece == 0) return true;
  const SegmentInfoElement& before = info[piece - 1];
  *begin = before.mark + 1;
  if ((before.attrib & SegmentInfoElement::kEndsStroke) != 0) return true;
  if (before.mark == 0) return false;
  if (!Trace::IsMark(trace[before.mark - 1])) *begin = before.mark - 1;
  return true;
}

void Copy(const Trace& trace, uint32_t begin, uint32_t end, Trace* out) {
  for (uint32_t i = begin; i < end; ++i) out->PushBack({trace[i].x, trace[i].y, 0});
}

}  // namespace

Result SegmentArray::GetTrace(const Trace& trace, const RangeType& segments, Trace* out) const {
  if (out == nullptr || !IsCorrectSegmentRange(segments)) return kFailed;
  // First and last pieces of the strokes to make.
  MutableArray<std::pair<uint32_t, uint32_t>> runs;
  for (uint32_t i = 0; i < segments.length; ++i) {
    for (const uint32_t piece : (*this)[segments.start + i].pieces) runs.PushBack({piece, piece});
  }
  if (segments.length > 1) {
    // Pieces that follow one another, or have only joining ones between them, are one stretch of ink.
    std::sort(runs.begin(), runs.end());
    auto* last = runs.begin();
    for (const auto& next : runs) {
      const auto joins = [](const SegmentInfoElement& e) { return (e.attrib & SegmentInfoElement::kInCharacter) == 0; };
      if (next.first >= info.size()) return kFailed;
      if (next.first <= last->second) continue;
      if (std::all_of(info.begin() + last->second + 1, info.begin() + next.first, joins)) {
        last->second = next.second;
      } else {
        *++last = next;
      }
    }
    if (!runs.empty()) runs.Erase(last + 1, runs.end());
  }

  Trace cut;
  for (const auto& [first, last] : runs) {
    uint32_t begin;
    if (!GetBegin(info, trace, first, &begin) || last >= info.size() || info[last].mark >= trace.size()) return kFailed;
    Copy(trace, begin, info[last].mark + 1, &cut);
    MarkEnd(cut, Trace::kEndStroke);
  }
  RemoveMarks(cut, kCut);
  *out = std::move(cut);
  return kSuccess;
}

Result SegmentArray::GetTraceByText(const Trace& trace, const RangeType& text, Trace* out) const {
  RangeType segments;
  if (out == nullptr || !IsCorrectTextRange(text) || ConvertTextRangeToSegmentRange(text, &segments) != kSuccess) {
    return kFailed;
  }
  return GetTrace(trace, segments, out);
}

Result SegmentArray::GetTraceByStroke(const Trace& trace, const RangeType& strokes, Trace* out) const {
  if (out == nullptr || !IsCorrectStrokeRange(strokes)) return kFailed;
  // The position behind n strokes, or the size when the last one isn't closed.
  const auto behind = [&](uint32_t from, uint32_t n) {
    while (n > 0 && from < trace.size()) n -= Trace::EndsWriting(trace[from++]) ? 1 : 0;
    return from;
  };
  const uint32_t begin = behind(0, strokes.start);
  if (begin == trace.size()) return kFailed;
  Trace cut;
  Copy(trace, begin, behind(begin, strokes.length), &cut);
  RemoveMarks(cut, kCut);
  *out = std::move(cut);
  return kSuccess;
}

Result SegmentArray::GetText(const WideString& text, const RangeType& segments, WideString* out) const {
  if (out == nullptr || segments.length == 0 || !IsCorrectSegmentRange(segments)) return kFailed;
  const auto* first = std::find(text_map.begin(), text_map.end(), segments.start);
  const auto* last = std::find(first, text_map.end(), segments.start + segments.length - 1);
  if (last == text_map.end()) return kFailed;
  *out = text.SubStr(first - text_map.begin(), last - first + 1);
  return kSuccess;
}

Result SegmentArray::GetTextByStroke(const WideString& text, const RangeType& strokes, WideString* out) const {
  RangeType segments;
  if (out == nullptr || !IsCorrectStrokeRange(strokes) ||
      ConvertStrokeRangeToSegmentRange(strokes, &segments) != kSuccess) {
    return kFailed;
  }
  return GetText(text, segments, out);
}

}  // namespace kavrin::ink
