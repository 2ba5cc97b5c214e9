#pragma once

#include <array>
#include <cstdint>
#include <iterator>
#include <string_view>

#include "apexor/ink.h"
#include "hwr/apexor/match_table.h"

namespace SCRB {

// What a character looks like as a whole: how much line of which direction lies where, the way of the pen in a few
// points, and what bringing it to one size has lost. Templates compare strokes point by point and miss some of that.
struct ShapeInputs {
  static constexpr uint32_t kGrid = 5;     // places a side
  static constexpr uint32_t kPoints = 10;  // from the first one of the ink to the last
  static constexpr uint32_t kOthers = 10;
  static constexpr uint32_t kCount = kGrid * kGrid * 4 + 2 * kPoints + kOthers;

  // Takes ink that the preprocessors have been through.
  explicit ShapeInputs(const Ink& ink);

  std::array<int16_t, kCount> values = {};  // from 0 to 255
};

// A small net that has learnt from many people's characters to tell those of ASCII by their looks. It computes with
// whole numbers, so that it answers the same on every machine.
//
//   ShapeNet::Rank(100, &ink);   // after matching
class ShapeNet {
 public:
  static constexpr uint32_t kHidden = 96;
  static constexpr WideChar kFirst = u'!';
  static constexpr uint32_t kOutputs = u'~' - kFirst + 1;

  // How its numbers stand for fractions: so many bits behind the point.
  static constexpr int kHiddenWeightBits = 18;
  static constexpr int kHiddenBits = 6;
  static constexpr int kOutputWeightBits = 9;
  static constexpr int kOutputBits = 8;

  // So that no sum of the outputs overflows.
  static constexpr int kMostHidden = 1023;

  struct Weights {
    int32_t hidden_bias[kHidden];
    int16_t hidden[kHidden][ShapeInputs::kCount];
    int32_t output_bias[kOutputs];
    int16_t output[kOutputs][kHidden];
  };

  static constexpr bool Knows(WideChar c) { return c >= kFirst && c < kFirst + kOutputs; }

  // How likely each character is: logarithms, of which only the differences count.
  using Outputs = std::array<int32_t, kOutputs>;
  static void Judge(const Weights& weights, const ShapeInputs& inputs, Outputs* outputs);

  // Moves those candidates of an ink further away that look less likely than others, and puts them in order. Those that
  // the net doesn't know keep their distance. `trust` is what its opinion counts, in percent.
  // Characters of `allowed` that look likely become candidates even if they resemble no template.
  static void Rank(uint32_t trust, const MatchTable::Characters& allowed, Ink* ink);
};

}  // namespace SCRB
