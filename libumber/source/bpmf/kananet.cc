/*
 * Turns the strokes of a character into a coarse picture of line directions, runs it through a
 * small net of one hidden layer and uses the answer to reorder the template candidates. Rank
 * drives the rest: Look makes the inputs, Judge the scores, and the scores lengthen distances or
 * add kana that the templates missed. The arithmetic is in fixed point, so the scales of inputs,
 * weights and outputs have to agree with the shifts in Judge.
 */
#include "bpmf/kananet.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "common/candidates.h"
#include "common/charclass.h"

namespace umber {
namespace {

// Filled in the order of the members of Weights: hidden biases, hidden weights, output biases,
// output weights.
constexpr KanaNet::Weights kWeights = {
#include "bpmf/kana_net.inc"
};

constexpr int kOne = 64;  // the distance of two places of the grid
constexpr int kSide = 100;

}  // namespace

KanaNet::Inputs KanaNet::Look(const tagENGFEATURE* fet, int strokes) {
  constexpr int kLast = kGrid - 1;
  // Each half of a step counts for the four nearest places, and for the two directions that it lies between.
  std::array<uint32_t, kGrid* kGrid* 4> lines = {};
  for (int s = 0; s < strokes; ++s) {
    for (int i = 1; i < kFeaturePoints; ++i) {
      const tagKAVPOINTB& a = fet[s].ucPoints[i - 1];
      const tagKAVPOINTB& b = fet[s].ucPoints[i];
      const int width = std::abs(b.x - a.x);
      const int height = std::abs(b.y - a.y);
      // Splits the step into a diagonal part and a straight rest: 30 across and 10 down is 10
      // slanted and 20 horizontal. With equal sides the rest is 0, so it doesn't matter which
      // direction first names then.
      const int slanted = std::min(width, height);
      const int straight = std::max(width, height) - slanted;
      const int first = width > height ? 0 : 2;
      const int second = (b.x > a.x) == (b.y > a.y) ? 1 : 3;
      for (const int quarter : {1, 3}) {
        const auto find = [quarter](int from, int to) {
          // The middle of a half step in 64ths of a grid place: from 20 to 60 the first quarter is
          // 30, which gives 96, half way between places 1 and 2. The upper limit of 319 keeps the
          // place at 4 or less, so that its neighbour is still on the grid.
          return std::clamp((4 * from + quarter * (to - from)) * kOne / 4 * kLast / kSide, 0, kLast * kOne - 1);
        };
        const int x = find(a.x, b.x);
        const int y = find(a.y, b.y);
        const int column = x / kOne;
        const int row = y / kOne;
        for (int corner = 0; corner < 4; ++corner) {
          const int right = corner & 1;
          const int below = corner >> 1;
          // The four shares add up to 64 * 64, wherever the point lies between the places.
          const int share = (right != 0 ? x % kOne : kOne - x % kOne) * (below != 0 ? y % kOne : kOne - y % kOne);
          uint32_t* const line = &lines[((row + below) * kGrid + column + right) * 4];
          line[first] += share * straight;
          // A diagonal step is about 1.41 times as long as it is wide, which 3 / 2 comes near.
          line[second] += share * slanted * 3 / 2;
        }
      }
    }
  }
  Inputs inputs{};
  for (size_t i = 0; i < lines.size(); ++i) {
    // The root keeps long lines from drowning short ones: a total of 245760 gives 495 / 6 = 82, or
    // 1.28 with six bits behind the point.
    inputs[i] = static_cast<int16_t>(std::min(static_cast<int>(std::sqrt(static_cast<double>(lines[i]))) / 6, 255));
  }
  // Behind the 144 line inputs, one is set to 1 for the number of strokes: input 146 for three.
  // The clamp keeps odd counts within the array.
  inputs[lines.size() + std::clamp(strokes, 1, kMaxCharacterStrokes) - 1] = 1 << kInputBits;
  return inputs;
}

KanaNet::Outputs KanaNet::Judge(const Weights& weights, const Inputs& inputs) {
  std::array<int16_t, kHidden> hidden;
  for (int i = 0; i < kHidden; ++i) {
    int32_t sum = weights.hidden_bias[i];
    for (int k = 0; k < kInputs; ++k) sum += weights.hidden[i][k] * inputs[k];
    // Products have 15 bits behind the point, and the shift leaves 6, as in the inputs. Negative
    // sums become 0, which makes the layer more than a linear one.
    hidden[i] = static_cast<int16_t>(std::clamp(sum >> kWeightBits, 0, INT16_MAX));
  }
  Outputs outputs;
  for (int i = 0; i < kOutputs; ++i) {
    int32_t sum = weights.output_bias[i];
    for (int k = 0; k < kHidden; ++k) sum += weights.output[i][k] * hidden[k];
    outputs[i] = sum >> (kInputBits + kWeightBits - kOutputBits);
  }
  return outputs;
}

void KanaNet::Rank(const tagKAVRC& rc, const tagENGFEATURE* fet, int strokes, tagKAVRESULT& result) {
  // Logarithms, as the net has them.
  constexpr int32_t kDoubled = 4 << kOutputBits;  // how much less likely a kana is that counts as twice as far
  constexpr int32_t kLeastLikely = 8 << kOutputBits;
  constexpr int32_t kOffered = 1 << kOutputBits;
  constexpr int32_t kNear = 100;   // what is nearer than this counts as that near
  constexpr int32_t kOffer = 700;  // the distance of an offered kana, for each stroke
  constexpr int kMostOffers = 2;
  Outputs outputs = Judge(kWeights, Look(fet, strokes));
  // Half of the minimum, so that best - kOut still fits 32 bits.
  constexpr int32_t kOut = INT32_MIN / 2;
  for (int i = 0; i < kOutputs; ++i) {
    if (!IsSameMode(rc, kCodes[i])) outputs[i] = kOut;
  }
  const int32_t best = *std::max_element(outputs.begin(), outputs.end());
  if (best == kOut) return;
  for (int k = 0; k < result.nCand; ++k) {
    tagCANDINFO& candidate = result.udCandList[k];
    // Codes that the net doesn't know, such as voiced kana, keep their distance.
    const size_t i = kCodes.find(candidate.unCode);
    if (i == kCodes.npos) continue;
    // A kana at 500 that is 512 less likely gets 600 * 512 / 1024 = 300 more. The cap on the
    // difference limits the addition to twice the distance plus kNear.
    candidate.nDist += (candidate.nDist + kNear) * std::min(best - outputs[i], kLeastLikely) / kDoubled;
    candidate.nDist = std::min(candidate.nDist, kNoMatch - 1);
    // Struck out, so that the loop below offers only kana that aren't candidates yet.
    outputs[i] = kOut;
  }
  for (int n = 0; n < kMostOffers; ++n) {
    const auto offer = std::max_element(outputs.begin(), outputs.end());
    if (best - *offer > kOffered) break;
    const int32_t less = best - *offer;
    *offer = kOut;
    // In a full list the offer replaces the last entry.
    const int at = std::min(result.nCand, kMaxCandidates - 1);
    result.nCand = at + 1;
    // Two strokes make 1400, and a kana that is 256 less likely than the best comes to 1750.
    const int32_t distance = kOffer * strokes;
    result.udCandList[at] = {
        kCodes[offer - outputs.begin()], 0, std::min(distance + distance * less / kDoubled, kNoMatch - 1), {}};
  }
  kavSortCandidate(result.udCandList, result.nCand);
}

}  // namespace umber
