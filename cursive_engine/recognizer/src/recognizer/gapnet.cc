#include "recognizer/gapnet.h"

#include <algorithm>
#include <cmath>

namespace recognizer {

namespace {

// For each cell what the features count, and its bias; the last row joins the cells, of which there are no more than
// features.
constexpr float kWeights[][kGapFeatures + 1] = {
#include "recognizer/gapnet.inc"
};
constexpr int kCells = static_cast<int>(std::size(kWeights)) - 1;

// Its doubts are dear: the search has to try both. So it is made surer than it learnt to be.
constexpr float kSurer = 2;

// Whatever its line is like, a gap parts words when it is so many letters wide, or so many small letters' heights.
constexpr float kWidest = 2.5f, kFarApart = 3;

}  // namespace

int RateGap(const GapFeatures& gap) {
  if (gap[kGapWidth] >= kWidest || gap[kWhiteToHeight] >= kFarApart) return 100;
  const float* join = kWeights[kCells];
  float sum = join[kGapFeatures];
  for (int i = 0; i < kCells; ++i) {
    const float* weights = kWeights[i];
    float own = weights[kGapFeatures];
    for (int k = 0; k < kGapFeatures; ++k) own += weights[k] * gap[k];
    sum += join[i] * std::tanh(own);
  }
  // The share of such gaps that end a word is 1 / (1 + exp(-sum)).
  return static_cast<int>(std::lround(100 * std::tanh(kSurer * sum / 2)));
}

}  // namespace recognizer
