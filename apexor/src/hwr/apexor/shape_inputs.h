#pragma once

#include <cstdint>

#include "apexor/ink.h"

namespace SCRB {

// What a net sees of a character: the way of the pen, and how much line of which direction lies where. The longer side
// of the ink is brought to one length, and the other one to the mean of both, so that thin characters stay thinner.
struct ShapeInputs {
  static constexpr uint32_t kPlaces = 32;   // along the way
  static constexpr uint32_t kMeasures = 8;  // at each place
  static constexpr uint32_t kEdge = 1;      // empty places before the first and behind the last one
  static constexpr uint32_t kGrid = 6;      // fields a side
  static constexpr uint32_t kDirections = 8;
  static constexpr uint32_t kOthers = 8;
  static constexpr uint32_t kFields = kGrid * kGrid * kDirections;
  static constexpr uint32_t kWhole = kFields + kOthers;

  // What stands for 1.
  static constexpr int kBits = 6;

  // Takes strokes as they were written. All is 0 without a point.
  explicit ShapeInputs(const vector<Ink::Stroke>& strokes);

  // Place, direction, turn, length of the step, and whether the pen comes down.
  int16_t way[kPlaces + 2 * kEdge][kMeasures] = {};
  int16_t whole[kWhole] = {};
};

}  // namespace SCRB
