#include "recognizer/gapnet.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace recognizer {

namespace {

constexpr int kOne = 256;
constexpr int kWidest = 249;  // what is wider needs no net
constexpr int kReach = 5;     // squared distances beyond so many radii count for nothing

// What parts letters from words, as counted over composed lines of ten writers: white counts for more than thin ink
// does, and in lines with wide gaps it has to be more.
constexpr int kWidth = 64, kWhite = 192, kLinesGap = -26;

// The sums that are usual within words and between them. Between these nothing is sure, and the word list decides.
constexpr int kStep = 10, kRadius = 300, kWithin = 36, kBetween = 106;

GapNet MakeNet() {
  GapNet net = {};
  for (GapNet::Class& c : net.classes) {
    c.matrix[0][kEffectiveWidth] = kWidth;
    c.matrix[0][kEmptyWidth] = kWhite;
    c.matrix[0][kMeanWideGap] = kLinesGap;
  }
  for (int sum = kWithin; sum > -kWidest; sum -= kStep) net.classes[0].cells.push_back({kRadius, {sum}});
  for (int sum = kBetween; sum < kWidest + kStep; sum += kStep) net.classes[1].cells.push_back({kRadius, {sum}});
  return net;
}

// In percent, how likely the gap belongs to the class.
int Score(const GapNet::Class& c, const GapFeatures& gap) {
  std::array<int64_t, kGapFeatures> place = {};
  for (int i = 0; i < kGapFeatures; ++i) {
    for (int k = 0; k < kGapFeatures; ++k) place[i] += int64_t{c.matrix[i][k]} * gap[k];
  }
  int64_t none = kOne;
  for (const GapNet::Cell& cell : c.cells) {
    const int64_t limit = int64_t{kReach} * kOne * cell.radius;
    int64_t distance = 0;
    for (int i = 0; i < kGapFeatures && distance <= limit; ++i) {
      const int64_t d = place[i] - int64_t{kOne} * cell.centre[i];
      distance += d * d / kOne;
    }
    if (distance > limit) continue;
    const double near = std::exp(-static_cast<double>(distance) / (static_cast<double>(kOne) * cell.radius));
    none = none * (kOne - static_cast<int64_t>(kOne * near)) / kOne;
  }
  return static_cast<int>((kOne - none) * 100 / kOne);
}

}  // namespace

const GapNet& GapNet::BuiltIn() {
  static const GapNet kNet = MakeNet();
  return kNet;
}

int GapNet::Rate(const GapFeatures& gap) const {
  if (gap[kEffectiveWidth] > kWidest) return 100;
  if (gap[kEffectiveWidth] < 0) return -100;
  const int within = Score(classes[0], gap), between = Score(classes[1], gap);
  const int sure = std::min(5 * std::abs(within - between), 100);
  return between >= within ? sure * between / 100 : -sure * within / 100;
}

}  // namespace recognizer
