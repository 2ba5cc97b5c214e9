#pragma once

#include <array>
#include <cstdint>

#include "apexor/ink.h"
#include "hwr/apexor/match_table.h"
#include "hwr/apexor/shape_inputs.h"

namespace SCRB {

// Small nets that have learnt from many people's characters to tell them by their looks: one those of ASCII, one those
// of Hebrew. They compute with whole numbers, so that they answer the same on every machine.
//
//   ShapeNet::Rank(ShapeNet::kAscii, 100, &ink);   // after matching
class ShapeNet {
 public:
  static constexpr uint32_t kOutputs = u'~' - u'!' + 1;  // at most

  // The characters of a net, one after the other.
  struct Letters {
    WideChar first;
    uint32_t count;

    constexpr bool Has(WideChar c) const { return c >= first && c < first + count; }
  };
  static constexpr Letters kAscii = {u'!', kOutputs};
  static constexpr Letters kHebrew = {u'א', u'ת' - u'א' + 1};

  // How its numbers stand for fractions: so many bits behind the point. Between the layers it's ShapeInputs::kBits.
  static constexpr int kWeightBits = 10;
  static constexpr int kOutputBits = 8;

  // So that no sum overflows.
  static constexpr int kMost = 1023;  // between the layers
  static constexpr int kMostWeight = 3000;

  template <uint32_t kFrom, uint32_t kTo>
  struct Layer {
    static constexpr uint32_t kInputs = kFrom;
    static constexpr uint32_t kCells = kTo;

    int32_t bias[kTo];
    int16_t weights[kTo][kFrom];
  };

  // The first two layers go along the way of the pen: they look at four places, then at the four two places on. What
  // they find, together with the lines of the whole character, goes to the hidden cells.
  static constexpr uint32_t kWindow = 4;
  static constexpr uint32_t kStride = 2;
  static constexpr uint32_t kNearCells = 32;
  static constexpr uint32_t kNearPlaces = ShapeInputs::kPlaces / kStride;
  static constexpr uint32_t kFarCells = 48;
  static constexpr uint32_t kFarPlaces = kNearPlaces / kStride;
  static constexpr uint32_t kSeen = kFarPlaces * kFarCells + ShapeInputs::kWhole;

  template <uint32_t kHidden, uint32_t kLetters>
  struct Weights {
    Layer<kWindow * ShapeInputs::kMeasures, kNearCells> near;
    Layer<kWindow * kNearCells, kFarCells> far;
    Layer<kSeen, kHidden> hidden;
    Layer<kHidden, kLetters> output;
  };
  using AsciiWeights = Weights<160, kAscii.count>;
  using HebrewWeights = Weights<64, kHebrew.count>;

  // How likely each character is: logarithms, of which only the differences count.
  using Outputs = std::array<int32_t, kOutputs>;
  static void Judge(const AsciiWeights& weights, const ShapeInputs& inputs, Outputs* outputs);
  static void Judge(const HebrewWeights& weights, const ShapeInputs& inputs, Outputs* outputs);

  // Moves those candidates of an ink further away that look less likely than others, and puts them in order. Those that
  // the net doesn't know keep their distance. `trust` is what its opinion counts, in percent.
  // Characters of ASCII among `allowed` that look likely become candidates even if they resemble no template.
  static void Rank(const Letters& letters, uint32_t trust, const MatchTable::Characters& allowed, Ink* ink);
};

}  // namespace SCRB
