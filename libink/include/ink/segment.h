#pragma once

#include "porting/array.h"

namespace kavrin::ink {

using IndexArray = MutableArray<uint32_t>;

// A pen stroke, or what lies between two cuts of one.
struct SegmentInfoElement {
  static constexpr uint32_t kEndsStroke = 0x1;   // else a cut ends it
  static constexpr uint32_t kInCharacter = 0x2;  // else it joins two characters

  uint32_t attrib = 0;
  uint32_t stroke = 0;  // in writing order, from 0
  uint32_t point = 0;   // its last point, not counting marks; files and callers name the piece by this
  uint32_t mark = 0;    // the mark behind it, as an index into the trace
};

using SegmentInfo = MutableArray<SegmentInfoElement>;

// The pieces of one character, as ascending indexes into SegmentInfo.
struct Segment {
  int32_t attrib = 0;  // carried along for files
  IndexArray pieces;
};

// The segments of a sample's text, one for each character but blanks and line feeds.
class SegmentArray : public MutableArray<Segment> {
 public:
  static constexpr uint32_t kNoSegment = 0xFFFFFFFF;

  SegmentInfo info;
  IndexArray deleted;   // strokes that are marked as deleted; they stay in the trace
  IndexArray text_map;  // the segment of each unit of the text; kNoSegment for blanks and line feeds
};

}  // namespace kavrin::ink
