/*
 * Rates how well boxes fit together as characters. Sizes, gaps and offsets are scaled into
 * features from 0 to 255, and BoostedScore turns such features into a score in the same range.
 * ScoreRun rates one run of blocks in two stages, its votes being features again for the last
 * classifier. Pair rates two neighbouring runs: its constructor measures the boxes once, and
 * CostOf then only adds what depends on the two codes.
 */
#include "line_engine/line/geometry.h"

#include <algorithm>
#include <cstdlib>

namespace line_engine {

namespace {

constexpr int kNeutral = 127;

// A gap in a byte: 32 for none, less where boxes overlap.
int SpanOf(int gap, int size) {
  if (gap >= 0) return std::clamp(gap * 446 / (3 * size) + 32, 32, 255);
  const int half = std::max(size / 2, 1);
  return std::clamp(32 * (size / 2 + gap) / half, 0, 32);
}

bool HasStumps(const uint8_t* classifier) { return kavrin::LoadLittleEndian<uint32_t>(classifier) != 0; }

void MeasureRun(const Blocks& blocks, int first, int last, int* features) {
  const InkBox box = blocks.UnionBox(first, last);
  const int w = box.Width(), h = box.Height(), size = std::max(blocks.typical_size(), 1);
  const int left = blocks.LeftOf(first, last).gap, right = blocks.RightOf(first, last).gap;
  int widest = -255, inner = 0;
  for (int i = first + 1; i <= last; i++) {
    const int neighbour = blocks.LeftOf(i, i).block;
    // The nearest block may lie before the run, or be missing as -1; then the preceding block is
    // taken.
    const int gap = blocks[i].box.left - blocks[neighbour >= first ? neighbour : i - 1].box.right;
    widest = std::max(widest, gap);
    inner += std::max(gap, 0);
  }
  const bool single = first == last;

  // A single block has no inner gap, so this feature and two others take fixed values.
  features[0] = !single ? SpanOf(widest, size) : 8 * w < h + h / 4 ? 170 : 150;
  features[1] = single ? 116 : std::clamp(inner * 256 / size, 0, 255);
  int ratio = std::min(w, h) * 256 / std::max(w, h);
  if (w > 2 * size && !single) ratio -= ratio / 4;
  if (h > 6 * size / 5) ratio += ratio / 4;
  if (std::max(w, h) < size / 2) ratio -= ratio / 4;
  features[2] = std::clamp(ratio, 0, 255);
  features[3] = SpanOf(left, size);
  features[4] = SpanOf(right, size);
  const int outer = std::min(left, right);
  if (single) {
    features[5] = 98;
  } else if (outer >= 0) {
    // Compares the widest inner gap with the outer one: 20 inside and 40 outside give 143, equal
    // ones 255.
    features[5] = widest > 0 ? std::clamp(223 * widest / std::max(outer, 1) + 32, 32, 255) : 32;
  } else {
    features[5] = widest >= 0 ? 255 : -widest < -outer ? 32 : 0;
  }
  features[6] = std::clamp(w * 128 / size, 0, 255);
  const int from = std::max(first - 5, 0), to = std::min(last + 5, blocks.size() - 1);
  int top = 0;
  for (int i = from; i <= to; i++) top += blocks[i].box.top;
  top /= to - from + 1;
  features[7] = std::clamp(((box.top + box.bottom) / 2 - top) * 256 / size, 0, 255);
}

}  // namespace

int BoostedScore(const int* features, const uint8_t* classifier) {
  const auto stumps = static_cast<int>(kavrin::LoadLittleEndian<uint32_t>(classifier));
  const uint8_t *const indexes = classifier + 4, *const thresholds = indexes + GeometryModel::kMaxStumps;
  const Column<int16_t> weights{thresholds + GeometryModel::kMaxStumps};
  int sum = 0;
  for (int i = 0; i < stumps; i++) {
    const int distance = features[indexes[i]] - thresholds[i];
    // A stump adds its weight times the distance's share of the way to the range's end: threshold
    // 100 and feature 178 give half the weight. Skipping 0 also keeps a threshold of 0 from being
    // a divisor.
    if (distance) sum += distance * weights[i] / (distance > 0 ? 256 - thresholds[i] : thresholds[i]);
  }
  return std::clamp(sum / 128 + kNeutral, 0, 255);
}

GeometryScores::RunScore GeometryScores::ScoreRun(int first, int last) const {
  int features[GeometryModel::kRunFeatures], votes[GeometryModel::kRunFeatures] = {};
  MeasureRun(blocks_, first, last, features);
  // All but four classifiers vote, then one for the run's length; the first one judges the votes.
  const int general = model_.run_classifier_count - 4;
  for (int i = 0; i < general; i++) votes[i] = BoostedScore(features, model_.RunClassifier(i + 1));
  // Three classifiers stand at the end, for one block, two, and three or more; the first of them
  // tells whether they are used. If not, that vote stays 0.
  if (HasStumps(model_.RunClassifier(general + 1))) {
    votes[general] = BoostedScore(features, model_.RunClassifier(general + 1 + std::min(last - first, 2)));
  }
  const int usual = BoostedScore(votes, model_.RunClassifier(0));
  return {usual, HasStumps(model_.mark_classifier) ? BoostedScore(features, model_.mark_classifier) : usual};
}

GeometryScores::Pair::Pair(const GeometryScores& scores, int first, int middle, int last)
    : model_(scores.model_),
      left_(scores.blocks_.UnionBox(first, middle - 1)),
      right_(scores.blocks_.UnionBox(middle, last)) {
  const int w1 = left_.Width(), w2 = right_.Width(), h1 = left_.Height(), h2 = right_.Height();
  const int w = std::max(w1, w2), h = std::max(h1, h2);
  features_[0] = std::min(w1, w2) * 256 / w;
  features_[1] = std::min(h1, h2) * 256 / h;
  features_[2] = std::abs(right_.top - left_.top) * 256 / h;
  features_[3] = std::abs(right_.bottom - left_.bottom) * 256 / h;
  features_[4] = std::max(right_.left + right_.right - left_.left - left_.right, 0) * 32 / w;
  features_[5] = std::abs(right_.top + right_.bottom - left_.top - left_.bottom) * 128 / h;
  for (int& feature : features_) feature = std::min(feature, 255);
  if (model_.pair_weight > 0) {
    const int64_t weight = model_.pair_weight;
    generic_ = static_cast<int>(
        std::min<int64_t>(BoostedScore(features_, model_.generic_classifier) * weight / 128, INT16_MAX));
  }
}

GeometryScores::Pair::Cost GeometryScores::Pair::CostOf(uint16_t left, uint16_t right, int distance) const {
  // The classifiers lie in a table with a row for each left class and a column for each right
  // class.
  const int kind = model_.ClassOf(left) * model_.classes + model_.ClassOf(right);
  Cost cost{generic_ + BoostedScore(features_, model_.pair_classifiers + GeometryModel::kClassifierSize * kind),
            distance};
  if (model_.histogram_weight > 0) {
    int offsets = ScoreOffsets(left, right);
    // A mark that stands low, as it should, can't be read that badly.
    if ((right == 0xFF0E || right == 0xFF0C || right == 0x3002) && offsets <= 64) {
      // Draws the distance towards 1,800, which stays as it is: 5,000 becomes 3,150 and 1,000
      // becomes 1,462.
      cost.distance = (distance * 54 + 133200) >> 7;
      offsets = 128;
    }
    // Offsets up to 128 cost the plain weight, and 192 costs one and a half times as much.
    cost.geometry += model_.histogram_weight * std::max(offsets, 128) / 128;
  }
  return cost;
}

// How often characters of these classes stand that much higher or lower than each other.
int GeometryScores::Pair::ScoreOffsets(uint16_t left, uint16_t right) const {
  const int a = model_.ClassOf(left), b = model_.ClassOf(right);
  const uint8_t *const groups = model_.groups.data, *const end = groups + model_.groups.size;
  const auto group = std::find(groups, end, static_cast<uint8_t>(a << 4 | (b & 15))) - groups;
  // Without a group for this pair the answer is 127, under the 128 that CostOf counts from, so it
  // costs the plain weight.
  if (group == model_.groups.size) return kNeutral;
  int size = std::max({left_.Width(), left_.Height(), right_.Width(), right_.Height()});
  // Where a class is 0, only the height of that side gives the scale.
  if (!a || !b) size = std::max(a ? 0 : left_.Height(), b ? 0 : right_.Height());
  const auto score = [&](int histogram, int offset) {
    // No offset falls on 128; a full size up or down reaches the ends.
    const int bin = std::clamp(offset * 128 / size + 128, 0, 255);
    return int{model_.histograms[static_cast<int>(group * model_.histogram_weight + histogram) * 256 + bin]};
  };
  const int top = score(0, right_.top - left_.top);
  if (right == 0xFF0E || right == 0x3001 || right == 0x3002 || right == 0xFF0C) return std::min(top, 255);
  const int center = (right_.top + right_.bottom + 1) / 2 - (left_.top + left_.bottom + 1) / 2;
  return std::min((top + score(1, right_.bottom - left_.bottom) + score(2, center)) / 3, 255);
}

}  // namespace line_engine
