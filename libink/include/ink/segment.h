#pragma once

#include "hwr/trace.h"
#include "porting/array.h"
#include "porting/string.h"

// A sample is counted in four ways: units of its text, segments (characters), strokes, and points. The classes here tie
// them together and cut out what belongs to a run of characters.
//
//   segments.UpdateAttributeInfo(trace);         // the pieces, from the marks of the trace
//   Segment a;
//   segments.info.GetSegment(keys, &a);          // a character, named by its pieces
//   segments.PushBack(a);                        // ... for each character
//   segments.UpdateSegmentInfo(text);            // only now the questions below have answers
//   segments.GetTrace(trace, {0, 2}, &out);
//
// Results are kSuccess or kFailed. An operation that fails because of its arguments leaves *out alone.
namespace kavrin::ink {

// The attribute bit of a mark that parts two characters inside a stroke. The pen isn't lifted there.
inline constexpr int32_t kCut = 4;

using IndexArray = MutableArray<uint32_t>;

// Consecutive items, counted from 0.
struct RangeType {
  uint32_t start = 0;
  uint32_t length = 0;
  friend bool operator==(const RangeType&, const RangeType&) = default;
};

using Ranges = MutableArray<RangeType>;

// A pen stroke, or what lies between two cuts of one.
struct SegmentInfoElement {
  static constexpr uint32_t kEndsStroke = 0x1;   // else a cut ends it
  static constexpr uint32_t kInCharacter = 0x2;  // else it joins two characters

  uint32_t attrib = 0;
  uint32_t stroke = 0;  // in writing order, from 0
  uint32_t point = 0;   // its last point, not counting marks; files and callers name the piece by this, its key
  uint32_t mark = 0;    // the mark behind it, as an index into the trace
  friend bool operator==(const SegmentInfoElement&, const SegmentInfoElement&) = default;
};

// The pieces of one character, as ascending indexes into SegmentInfo.
struct Segment {
  int32_t attrib = 0;  // carried along for files
  IndexArray pieces;
  friend bool operator==(const Segment&, const Segment&) = default;
};

// The pieces of a trace in its order, so that their keys never descend. A piece without points has the key of the one
// before it, or -1.
class SegmentInfo : public MutableArray<SegmentInfoElement> {
 public:
  // Replaces the pieces by those of the trace.
  void Update(const hwr::Trace& trace);
  void DeleteAttrib(uint32_t mask);
  // The character made of the pieces with these keys. Fails without keys and for one that no piece has.
  Result GetSegment(const IndexArray& keys, Segment* out) const;
  // Appends the pieces that belong to no character.
  Result GetLigatureIndex(IndexArray* out) const;
  // Marks the end of the line that reaches from the smallest to the largest key. Fails when a line ends inside already.
  // A largest key that is given twice means the second piece that has it.
  Result MarkLineSegment(const IndexArray& keys, hwr::Trace* trace) const;
  // Whether the piece has points of its own, and with them a key of its own.
  bool HasPoints(uint32_t piece) const {
    return (*this)[piece].point != (piece == 0 ? UINT32_MAX : (*this)[piece - 1].point);
  }

 private:
  // The first piece with this key, or size().
  uint32_t Find(uint32_t key) const;
};

// The segments of a sample's text, one for each character but blanks and line feeds.
class SegmentArray : public MutableArray<Segment> {
 public:
  static constexpr uint32_t kNoSegment = 0xFFFFFFFF;

  // Whether a unit of text has no segment.
  static bool IsBlank(WideChar unit) { return unit == u' ' || unit == u'\n'; }

  // Makes the pieces from the marks of the trace and drops all segments.
  Result UpdateAttributeInfo(const hwr::Trace& trace);
  // Ties segments to pieces and text. Fails without pieces, for a piece in two segments and for missing segments.
  Result UpdateSegmentInfo(const WideString& text);

  // All false for a sample without segments.
  bool IsCorrectStrokeRange(const RangeType& strokes) const;
  bool IsCorrectSegmentRange(const RangeType& segments) const;
  bool IsCorrectTextRange(const RangeType& text) const;

  // The segments from the first to the last that the range touches. Fail when there are none.
  Result ConvertTextRangeToSegmentRange(const RangeType& text, RangeType* segments) const;
  Result ConvertStrokeRangeToSegmentRange(const RangeType& strokes, RangeType* segments) const;

  // Where the ink of some segments is: points not counting marks, elements of the trace, strokes. Sorted; ranges that
  // touch are joined, ranges that overlap are not.
  Result GetPointRange(const RangeType& segments, Ranges* out) const;
  Result GetTraceRange(const RangeType& segments, Ranges* out) const;
  Result GetStrokeRange(const RangeType& segments, Ranges* out) const;
  Result GetStrokeRangeByText(const RangeType& text, Ranges* out) const;

  // Cut out ink, without cuts and z. Characters come with what joins them; where a cut begins one, so does the point
  // before the cut. `trace` and `text` are the sample's own.
  Result GetTrace(const hwr::Trace& trace, const RangeType& segments, hwr::Trace* out) const;
  Result GetTraceByText(const hwr::Trace& trace, const RangeType& text, hwr::Trace* out) const;
  Result GetTraceByStroke(const hwr::Trace& trace, const RangeType& strokes, hwr::Trace* out) const;
  // The text from the first to the last of these characters.
  Result GetText(const WideString& text, const RangeType& segments, WideString* out) const;
  Result GetTextByStroke(const WideString& text, const RangeType& strokes, WideString* out) const;

  SegmentInfo info;
  IndexArray deleted;   // strokes that are marked as deleted; they stay in the trace
  IndexArray text_map;  // the segment of each unit of the text; kNoSegment for blanks and line feeds
};

}  // namespace kavrin::ink
