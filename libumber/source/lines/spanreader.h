#pragma once

#include "common/records.h"

// Reads characters out of a line: any strokes that were written one after the other.
//
//   SpanReader reader(ink);
//   if (reader.Read(rc, a, b, result)) ...  // the strokes a to b - 1 as one character
namespace umber {

class SpanReader {
 public:
  // The ink must outlive the reader.
  explicit SpanReader(const tagKAVINK& ink);

  const tagKAVINK& ink() const { return ink_; }
  const tagKAVRECT& Box(int stroke) const { return boxes_[stroke]; }
  tagKAVRECT Box(int first, int end) const;  // of the strokes first to end - 1
  int width() const { return width_; }       // of the widest stroke
  int height() const { return height_; }     // of the tallest one

  // Reads Latin letters, digits and signs as kavRecognizeAlnum does, with the same results, but each stroke is
  // resampled only once. What differs between the modes of rc costs little more, too, if one follows the other for the
  // same span. Two stems side by side are never one letter or digit here.
  //
  // False when there is no candidate. Otherwise the engine state has the span's ink, strokes and features, for rules
  // that look at them.
  bool Read(const tagKAVRC& rc, int first, int end, tagKAVRESULT& result);

 private:
  struct Stroke {
    bool is_resampled;
    bool is_dot;
    tagKAVPOINT points[kFeaturePoints];  // relative to its box
    tagKAVPOINT sources[kFeaturePoints / 2];
  };

  // False when the span isn't a character of the request by its number of strokes or its shape.
  bool MakeFeatures(const tagKAVRC& rc, int first, int end);
  void Resample(int stroke);
  bool AreTwoStems(int first, int end) const;

  const tagKAVINK& ink_;
  int width_, height_;
  tagKAVRECT boxes_[kMaxStrokes];
  Stroke strokes_[kMaxStrokes];
  // The span read last, and its features.
  int first_ = 0, end_ = 0;
  tagENGFEATURE fet_[kMaxCharacterStrokes] = {};
};

}  // namespace umber
