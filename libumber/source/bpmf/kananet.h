#pragma once

#include <array>
#include <string_view>

#include "common/records.h"

namespace umber {

// A small net that tells plain kana by what they look like as a whole: how much line of which direction lies where.
// Templates compare strokes one by one, and miss a letter whose writer lifted the pen elsewhere. It computes with whole
// numbers, so that it answers the same on every machine.
class KanaNet {
 public:
  static constexpr std::u16string_view kCodes =
      u"あいうえおかきくけこさしすせそたちつてとなにぬねのはひふへほまみむめもやゆよらりるれろわをん"
      u"アイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワヲンー";
  static constexpr int kOutputs = static_cast<int>(kCodes.size());
  static constexpr int kGrid = 6;  // places a side
  static constexpr int kInputs = kGrid * kGrid * 4 + kMaxCharacterStrokes;
  static constexpr int kHidden = 96;

  // How its numbers stand for fractions: so many bits behind the point.
  static constexpr int kInputBits = 6;
  static constexpr int kWeightBits = 9;
  static constexpr int kOutputBits = 8;

  struct Weights {
    int32_t hidden_bias[kHidden];
    int16_t hidden[kHidden][kInputs];
    int32_t output_bias[kOutputs];
    int16_t output[kOutputs][kHidden];
  };

  using Inputs = std::array<int16_t, kInputs>;
  static Inputs Look(const tagENGFEATURE* fet, int strokes);

  // How likely each of kCodes is: logarithms, of which only the differences count.
  using Outputs = std::array<int32_t, kOutputs>;
  static Outputs Judge(const Weights& weights, const Inputs& inputs);

  // Moves the candidates of a character further away that look less likely than others, and adds likely ones that no
  // template resembles.
  static void Rank(const tagKAVRC& rc, const tagENGFEATURE* fet, int strokes, tagKAVRESULT& result);
};

}  // namespace umber
