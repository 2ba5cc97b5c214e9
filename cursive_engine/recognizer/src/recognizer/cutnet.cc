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

// What is compiled once for each width of vectors has to be inlined.
__attribute__((always_inline)) inline void RateWith(const float* weights, const LetterView& view, float* ratings) {
  float cells[CutNet::kCells] = {};
  for (const int8_t input : view.inputs) {
    if (input != 0) {
      const float signal = static_cast<float>(input) / 64;
      for (int i = 0; i < CutNet::kCells; ++i) cells[i] += signal * weights[i];
    }
    weights += CutNet::kCells;
  }
  for (const uint8_t element : view.elements) {
    const float* row = weights + element * CutNet::kCells;
    for (int i = 0; i < CutNet::kCells; ++i) cells[i] += row[i];
    weights += 64 * CutNet::kCells;
  }
  std::fill(ratings, ratings + CutNet::kOutputs, CutNet::kRare);
  for (const float cell : cells) {
    if (cell > 0) {
      for (int i = 0; i < CutNet::kOutputs; ++i) ratings[i] += cell * weights[i];
    }
    weights += CutNet::kOutputs;
  }
}

#ifdef __x86_64__
// With the wider vectors of newer processors. The answers are the same.
__attribute__((target("avx2"))) void RateWide(const float* weights, const LetterView& view, float* ratings) {
  RateWith(weights, view, ratings);
}
#endif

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
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx2")) return RateWide(weights_.data(), view, ratings);
#endif
  RateWith(weights_.data(), view, ratings);
}

}  // namespace recognizer
