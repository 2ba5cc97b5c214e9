#pragma once

#include "hwr/recognizer/tulvane/engine_ink.h"

namespace kavrin::hwr {

// A line of ink, as large as the engine likes it whatever its unit, in pieces that the engine has room for.
//
//   LineInk line(trace);
//   while (!line.IsAtEnd()) {
//     line.Next(&ink);        // whole strokes
//     line.GoBackTo(ink, 7);  // the next piece begins with the stroke of point 7
//   }
class LineInk {
 public:
  explicit LineInk(const Trace& trace);

  bool IsAtEnd() const { return next_ == end_; }
  void Next(EngineInk* ink);
  void GoBackTo(const EngineInk& ink, int32_t point) { next_ = StrokeOf(ink, point); }
  // Where the stroke of a point of the last piece begins in the trace.
  const Point* StrokeOf(const EngineInk& ink, int32_t point) const;

 private:
  uint16_t Scale(int64_t distance) const { return static_cast<uint16_t>(distance * size_ / extent_); }

  const Point* piece_;  // where the last piece began
  const Point* next_;
  const Point* end_;
  int64_t left_;
  int64_t top_;
  int64_t size_ = 1;
  int64_t extent_ = 1;
};

}  // namespace kavrin::hwr
