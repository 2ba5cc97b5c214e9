// Draws strokes with curves for tests. Angles are in degrees, clockwise from the right.
#pragma once

#include <cmath>
#include <vector>

#include "lowlevel/types.h"

namespace lowlevel {

class Pen {
 public:
  Pen(double x, double y) { To(x, y); }
  Pen& To(double x, double y) {
    corners_.push_back({static_cast<int16_t>(std::lround(x)), static_cast<int16_t>(std::lround(y))});
    return *this;
  }
  // Along an ellipse around (x, y).
  Pen& Arc(double x, double y, double rx, double ry, double from, double to) {
    constexpr int kSteps = 24;
    for (int i = 0; i <= kSteps; ++i) {
      const double angle = (from + (to - from) * i / kSteps) * M_PI / 180;
      To(x + rx * std::cos(angle), y + ry * std::sin(angle));
    }
    return *this;
  }
  operator const std::vector<PS_point_type>&() const { return corners_; }

 private:
  std::vector<PS_point_type> corners_;
};

}  // namespace lowlevel
