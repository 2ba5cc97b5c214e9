// The letter net: tells by the ink of a stretch of a word's string how likely it is each character. The search adds
// this to what the prototypes say.
//
//   float ratings[LetterNet::kOutputs];
//   LetterNet::BuiltIn().Rate(LetterView(ink.string(), ink.rc(), first, count), ratings);
//   ... ratings[LetterNet::OutputOf('a')]
//
// Ratings are logarithms, such that those of a word's letters together tell how likely the word is against all other
// texts and cuts; one well written has a sum near 0.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "recognizer/letterview.h"

namespace recognizer {

class LetterNet {
 public:
  static constexpr int kCells = 160;
  static constexpr int kRows = LetterView::kInputs + 64 * LetterView::kElements;  // a row of weights for each cell
  static constexpr int kOutputs = 96;
  static constexpr int kWeights = (kRows + kOutputs) * kCells;
  static constexpr float kCellUnit = 1.0F / 100, kOutputUnit = 1.0F / 64;  // of their weights
  static constexpr float kRare = -5;  // the rating that a net without weights gives

  // The output for a Latin-1 character; -1 for one that the net doesn't know. Accented letters have that of the bare
  // one.
  static int OutputOf(uint8_t character);

  // From the weights of all cells for each input and each element, then, for each cell, those of all outputs.
  explicit LetterNet(std::span<const int8_t, kWeights> weights);
  // The one compiled in.
  static const LetterNet& BuiltIn();

  void Rate(const LetterView& view, float ratings[kOutputs]) const;

 private:
  std::vector<float> weights_;
};

}  // namespace recognizer
