#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "common/records.h"

namespace umber {

struct TestPoint {
  double x, y;
};
using TestStroke = std::vector<TestPoint>;  // its corners

// Ink for tests, with points on the way from corner to corner. Coordinates move by 100, so that strokes may begin
// somewhat left of 0.
inline tagKAVINK DrawTestInk(const std::vector<TestStroke>& strokes) {
  tagKAVINK ink{};
  const auto add = [&ink](double x, double y) {
    ink.udPoints[ink.nPoints++] = {static_cast<int16_t>(std::lround(100 + x)),
                                   static_cast<int16_t>(std::lround(100 + y))};
  };
  for (const TestStroke& stroke : strokes) {
    add(stroke[0].x, stroke[0].y);
    for (size_t i = 1; i < stroke.size(); ++i) {
      const auto [x, y] = stroke[i - 1];
      const double dx = stroke[i].x - x;
      const double dy = stroke[i].y - y;
      const int steps = std::max(1, static_cast<int>(std::hypot(dx, dy) / 10));
      for (int k = 1; k <= steps; ++k) add(x + dx * k / steps, y + dy * k / steps);
    }
    ink.unStrokeEnd[++ink.nStrokes] = static_cast<uint16_t>(ink.nPoints);
  }
  return ink;
}

}  // namespace umber
