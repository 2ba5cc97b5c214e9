// Ink in the form that reading is made for, whatever pen wrote it: pens that report often, or tremble, and units of any
// size give the same lines. Small letters are kTidyHeight high, and points stand at even distances.
//
//   const TidyInk tidy(strokes);
//   ... tidy.strokes, tidy.Y(baseline)
#pragma once

#include <cstdint>

#include "recognizer/strokes.h"

namespace recognizer {

inline constexpr double kTidyHeight = 120;

class TidyInk {
 public:
  explicit TidyInk(const Strokes& ink);

  double Y(double y) const { return (y - origin_.y) * scale_; }
  // What a unit of the ink became.
  double scale() const { return scale_; }

  Strokes strokes;  // a stroke for each of the ink's

 private:
  // The first point, so that ink which grows keeps its place.
  StrokePoint origin_ = {0, 0};
  double scale_ = 1;
};

}  // namespace recognizer
