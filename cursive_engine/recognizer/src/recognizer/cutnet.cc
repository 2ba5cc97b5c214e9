// One layer of cells between inputs and outputs. Most inputs are 0, and of each element's 64 rows only one counts.
#include "recognizer/cutnet.h"

#include <algorithm>

namespace recognizer {

namespace {

constexpr int8_t kTrained[] = {
#include "recognizer/cutnet.inc"
};

// The letters below the accents of characters 0xC0 to 0xFF.
constexpr char kBare[] = "AAAAAA CEEEEIIII NOOOOO OUUUUY  aaaaaa ceeeeiiii nooooo ouuuuy y";

}  // namespace

int CutNet::OutputOf(uint8_t character) {
  constexpr int kFirst = '!', kSharpS = '~' - kFirst + 1, kJoinedAe = kSharpS + 1;
  if (character == 0xDF) return kSharpS;
  if (character == 0xC6 || character == 0xE6) return kJoinedAe;
  if (character >= 0xC0) character = static_cast<uint8_t>(kBare[character - 0xC0]);
  return character >= kFirst && character <= '~' ? character - kFirst : -1;
}

CutNet::CutNet(std::span<const int8_t, kWeights> weights) : weights_(weights.begin(), weights.end()) {
  const auto outputs = weights_.begin() + long{kRows} * kCells;
  for (auto w = weights_.begin(); w != weights_.end(); ++w) *w *= w < outputs ? kCellUnit : kOutputUnit;
}

const CutNet& CutNet::BuiltIn() {
  static const CutNet kNet(kTrained);
  return kNet;
}

void CutNet::Rate(const LetterView& view, float ratings[kOutputs]) const {
  float cells[kCells] = {};
  const float* weights = weights_.data();
  for (const int8_t input : view.inputs) {
    if (input != 0) {
      const float signal = static_cast<float>(input) / 64;
      for (int i = 0; i < kCells; ++i) cells[i] += signal * weights[i];
    }
    weights += kCells;
  }
  for (const uint8_t element : view.elements) {
    const float* row = weights + element * kCells;
    for (int i = 0; i < kCells; ++i) cells[i] += row[i];
    weights += 64 * kCells;
  }
  std::fill(ratings, ratings + kOutputs, kRare);
  for (const float cell : cells) {
    if (cell > 0) {
      for (int i = 0; i < kOutputs; ++i) ratings[i] += cell * weights[i];
    }
    weights += kOutputs;
  }
}

}  // namespace recognizer
