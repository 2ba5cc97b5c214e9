#pragma once

#include "hwr/trace.h"

namespace kavrin::hwr {

// Gives nearly straight strokes one writing direction, between up right and down left: those drawn leftward or upward
// are reversed in place. Curved strokes and those that run to and fro stay as they are.
//
//   RedirectionStroke redirection;
//   if (redirection.Run(trace)) ... redirection.GetReverseStrokeAngle()
class RedirectionStroke {
 public:
  // Whether a stroke was reversed. Only x and y change places; a point's z stays at its index.
  bool Run(Trace& trace);

  // The stroke reversed last in any run, counted from 0 over the writing strokes of three or more points; -1 before.
  int32_t GetReverseStrokeIndex() const { return reverse_stroke_index_; }
  // The direction in which it was written: -180 to 180 degrees, 0 right, 90 down.
  double GetReverseStrokeAngle() const { return reverse_stroke_angle_; }

 private:
  int32_t reverse_stroke_index_ = -1;
  double reverse_stroke_angle_ = 0;
};

}  // namespace kavrin::hwr
