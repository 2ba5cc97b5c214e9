// The cut net: tells by the ink of a stretch of a word's string how likely it is each character. The letter net looks
// at one letter's ink and is asked first, about capitals, digits and signs; this one has learnt which cuts and texts of
// whole words are right. It costs more time, and decides.
//
//   float ratings[CutNet::kOutputs];
//   CutNet::BuiltIn().Rate(LetterView(ink.string(), ink.rc(), first, count), ratings);
//   ... ratings[CutNet::OutputOf('a')]
//
// Ratings are logarithms, such that those of a word's letters together tell how likely the word is against all other
// texts and cuts; one well written has a sum near 0.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "recognizer/letterview.h"

namespace recognizer {

class CutNet {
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
  explicit CutNet(std::span<const int8_t, kWeights> weights);
  // The one compiled in.
  static const CutNet& BuiltIn();

  void Rate(const LetterView& view, float ratings[kOutputs]) const;

 private:
  std::vector<float> weights_;
};

}  // namespace recognizer
