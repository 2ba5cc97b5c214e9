#pragma once

#include "common/segments.h"

// Letters and syllables in one line: which of the two a span of blocks is.
namespace umber {

// What the rules see of a span. It refers to all that it's made from.
class Span {
 public:
  // The blocks first to last of a word whose matrix is filled up to here. `compact` has their strokes as the syllable
  // recogniser leaves them: stretched to its frame. size is that of the line's characters.
  Span(const tagKAVINK& ink, const tagKAVINKC& compact, const tagMATRIXLST& word, int first, int last, int size);

  const tagKAVRECT& box() const { return box_; }
  int width() const { return box_.Width(); }
  int height() const { return box_.Height(); }
  int size() const { return size_; }
  int first() const { return first_; }
  int last() const { return last_; }
  int blocks() const { return last_ - first_ + 1; }
  int word_blocks() const { return word_.udForm.nBlock; }
  int strokes() const { return strokes_; }

  // As it was written.
  const tagKAVPOINT& Start(int stroke) const { return ink_.udPoints[ink_.unStrokeEnd[start_ + stroke]]; }
  const tagKAVPOINT& End(int stroke) const { return ink_.udPoints[ink_.unStrokeEnd[start_ + stroke + 1] - 1]; }
  tagKAVRECT StrokeBox(int stroke) const { return PartBox(stroke, 0, 1, 1); }
  // The part of the stroke's points from from / parts to to / parts.
  tagKAVRECT PartBox(int stroke, int from, int to, int parts) const;

  // In the frame.
  const tagKAVINKC& frame() const { return compact_; }
  const tagKAVPOINT& FrameStart(int stroke) const { return compact_.udPoints[compact_.unStrokeEnd[stroke]]; }
  const tagKAVPOINT& FrameEnd(int stroke) const { return compact_.udPoints[compact_.unStrokeEnd[stroke + 1] - 1]; }
  tagKAVRECT FrameBox(int stroke) const;
  int Drop(int stroke) const { return FrameEnd(stroke).y - FrameStart(stroke).y; }  // how far it leads down

  // The first candidate of a single block of the word; null without one.
  const tagCANDINFO* BlockReading(int block) const;

  // Whether the only stroke stays long in the left half and gets far down there.
  bool StartsDownOnTheLeft() const;
  // Whether a consonant can have this shape; second is the code that comes after it, 0 without one.
  bool HasConsonantShape(char16_t code, char16_t second) const;
  // A ㄹ is rare as a letter of its own: its distance grows, unless there is another one as wide before it.
  int GetRiulDistance(int distance) const;

 private:
  const tagKAVINK& ink_;
  const tagKAVINKC& compact_;
  const tagMATRIXLST& word_;
  int first_, last_, size_, start_, strokes_;
  tagKAVRECT box_;
};

// The list that fits better, maybe in another order, with a distance that says how well; no candidates when neither
// does. Codes are Unicode.
tagKAVRESULT FindBestCand(const Span& span, const tagKAVRESULT& syllable, const tagKAVRESULT& letter);

}  // namespace umber
