#pragma once

#include <array>
#include <cstdint>
#include <iterator>
#include <string_view>

#include "apexor/ink.h"
#include "hwr/apexor/match_table.h"

namespace SCRB {

// What a character looks like as a whole: how much line of which direction lies where, the way of the pen in a few
// points, the sharpest corner, and what bringing it to one size has lost. Templates compare strokes point by point and
// miss some of that.
struct ShapeInputs {
  static constexpr uint32_t kGrid = 5;     // places a side
  static constexpr uint32_t kPoints = 10;  // from the first one of the ink to the last
  static constexpr uint32_t kOthers = 13;
  static constexpr uint32_t kCount = kGrid * kGrid * 4 + 2 * kPoints + kOthers;

  // Takes ink that the preprocessors have been through.
  explicit ShapeInputs(const Ink& ink);

  std::array<int16_t, kCount> values = {};  // from 0 to 255
};

// Small nets that have learnt from many people's characters to tell them by their looks: one those of ASCII, one those
// of Hebrew. They compute with whole numbers, so that they answer the same on every machine.
//
//   ShapeNet::Rank(ShapeNet::kAscii, 100, &ink);   // after matching
class ShapeNet {
 public:
  static constexpr uint32_t kHidden = 96;
  static constexpr uint32_t kOutputs = u'~' - u'!' + 1;  // at most

  // The characters of a net, one after the other.
  struct Letters {
    WideChar first;
    uint32_t count;

    constexpr bool Has(WideChar c) const { return c >= first && c < first + count; }
  };
  static constexpr Letters kAscii = {u'!', kOutputs};
  static constexpr Letters kHebrew = {u'א', u'ת' - u'א' + 1};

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

  // How likely each character is: logarithms, of which only the differences count.
  using Outputs = std::array<int32_t, kOutputs>;
  static void Judge(const Weights& weights, const ShapeInputs& inputs, Outputs* outputs);

  // Moves those candidates of an ink further away that look less likely than others, and puts them in order. Those that
  // the net doesn't know keep their distance. `trust` is what its opinion counts, in percent.
  // Characters of ASCII among `allowed` that look likely become candidates even if they resemble no template.
  static void Rank(const Letters& letters, uint32_t trust, const MatchTable::Characters& allowed, Ink* ink);
};

}  // namespace SCRB
