#include "line/character_model.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "common/parallel.h"
#include "line/bend.h"
#include "line_engine/features.h"

namespace models {

namespace {

using EnginePoint = line_engine::InkPoint;

// A class deviates by so many units in each dimension. A byte then holds what tells classes apart.
constexpr double kDeviation = 6;

// Of each sample, one for each way of HasteOf.
constexpr int kLeastCopies = 3;

// Some people lift the pen for every stroke, others hardly ever. Orders and directions differ more than one would
// think: these shares read real writers best.
Haste HasteOf(int copy) { return {.joined = copy % 3 / 4.0, .swapped = 0.2, .reversed = 0.15}; }

std::vector<EnginePoint> EngineInk(const std::vector<InkStroke>& strokes) {
  std::vector<EnginePoint> ink;
  for (const InkStroke& stroke : strokes) {
    for (const auto& [x, y] : stroke) ink.push_back({static_cast<uint16_t>(x), static_cast<uint16_t>(y)});
    ink.push_back(line_engine::kStrokeEnd);
  }
  ink.push_back(line_engine::kInkEnd);
  return ink;
}

int Distance(const uint8_t* a, const uint8_t* b, int dimensions) {
  int sum = 0;
  for (int i = 0; i < dimensions; ++i) sum += (a[i] - b[i]) * (a[i] - b[i]);
  return std::min(sum, 0xFFFF);
}

int Quantile(std::vector<int> values, double share) {
  const auto at = values.begin() + static_cast<ptrdiff_t>(share * static_cast<double>(values.size() - 1));
  std::nth_element(values.begin(), at, values.end());
  return *at;
}

}  // namespace

std::u16string CharacterModel::Characters() const {
  std::u16string all;
  for (const CharacterKind& kind : kinds) all += kind.characters;
  return all;
}

std::vector<uint8_t> Projection::Apply(const uint8_t* features, size_t count) const {
  std::vector<int> sums(dimensions);
  for (size_t i = 0; i < count; ++i) {
    if (features[i] == 0) continue;
    const int8_t* row = &weights[i * dimensions];
    for (int k = 0; k < dimensions; ++k) sums[k] += features[i] * row[k];
  }
  std::vector<uint8_t> result(dimensions);
  for (int k = 0; k < dimensions; ++k) {
    result[k] = static_cast<uint8_t>(std::clamp((sums[k] * multiplier >> shift) + 128, 0, 255));
  }
  return result;
}

FeatureTable MeasureBent(const line_engine::Script& script, const std::vector<InkSample>& samples,
                         const std::u16string& characters, int copies, uint32_t seed) {
  std::map<std::u16string, int> classes;
  for (char16_t c : characters) classes.emplace(std::u16string(1, c), static_cast<int>(classes.size()));
  std::vector<int> sample_counts(characters.size());
  for (const InkSample& sample : samples) {
    const auto found = classes.find(sample.text);
    if (found != classes.end()) ++sample_counts[found->second];
  }
  struct Copy {
    const InkSample* sample;
    int number;
    uint32_t seed;
  };
  std::vector<Copy> written;
  // A character is written the same whatever others there are.
  std::vector<uint32_t> seeds;
  for (char16_t c : characters) seeds.push_back(seed + (uint32_t{c} << 10));
  FeatureTable all;
  all.width = line_engine::FeatureSize(kFeatureType);
  for (const InkSample& sample : samples) {
    const auto found = classes.find(sample.text);
    if (found == classes.end()) continue;
    const int count = sample_counts[found->second];
    for (int i = 0; i < std::max(kLeastCopies, (copies + count - 1) / count); ++i) {
      written.push_back({&sample, i, seeds[found->second]++});
      all.classes.push_back(found->second);
    }
  }

  const size_t width = all.width;
  all.cells.resize(written.size() * width);
  Parallel(written.size(), [&](size_t i) {
    Bender hand(written[i].seed);
    const auto ink = EngineInk(hand.Write(written[i].sample->strokes, HasteOf(written[i].number)));
    if (line_engine::MeasureFeatures(script, kFeatureType, ink.data(), &all.cells[i * width]) == 0) all.classes[i] = -1;
  });
  // A dot has no features.
  size_t kept = 0;
  for (size_t row = 0; row < all.classes.size(); ++row) {
    if (all.classes[row] < 0) continue;
    std::copy_n(&all.cells[row * width], width, &all.cells[kept * width]);
    all.classes[kept++] = all.classes[row];
  }
  all.cells.resize(kept * width);
  all.classes.resize(kept);
  return all;
}

Projection MakeProjection(const FeatureTable& features, int class_count, int dimensions) {
  const std::vector<float> rows = LinearDiscriminant(features, class_count, dimensions);
  const double largest =
      std::abs(*std::max_element(rows.begin(), rows.end(), [](float a, float b) { return std::abs(a) < std::abs(b); }));
  Projection projection;
  projection.dimensions = dimensions;
  // The largest weight gets the largest byte; multiplier / 2^shift undoes it.
  const double unit = largest * kDeviation / 127;
  while (projection.shift < 20 && unit * (2 << projection.shift) < 128) ++projection.shift;
  projection.multiplier = std::max(1, static_cast<int>(std::lround(unit * (1 << projection.shift))));
  projection.weights.resize(rows.size());
  for (size_t i = 0; i < features.width; ++i) {
    for (int k = 0; k < dimensions; ++k) {
      projection.weights[i * dimensions + k] =
          static_cast<int8_t>(std::lround(rows[k * features.width + i] * kDeviation / unit));
    }
  }
  return projection;
}

void MakeTemplates(const FeatureTable& features, CharacterModel* model) {
  const int dimensions = model->projection.dimensions;
  const size_t class_count = model->Characters().size();

  std::vector<uint8_t> projected(features.size() * dimensions);
  Parallel(features.size(), [&](size_t i) {
    const std::vector<uint8_t> values = model->projection.Apply(features[i], features.width);
    std::copy(values.begin(), values.end(), &projected[i * dimensions]);
  });
  std::vector<int> sums(class_count * dimensions);
  std::vector<int> counts(class_count);
  for (size_t i = 0; i < features.size(); ++i) {
    const int c = features.classes[i];
    ++counts[c];
    for (int k = 0; k < dimensions; ++k) sums[c * dimensions + k] += projected[i * dimensions + k];
  }
  model->templates.resize(sums.size());
  for (size_t i = 0; i < sums.size(); ++i) {
    const int count = std::max(1, counts[i / dimensions]);
    model->templates[i] = static_cast<uint8_t>((sums[i] + count / 2) / count);
  }

  // A thousand samples tell how near right answers are, and how near the tenth.
  constexpr size_t kTried = 1000;
  constexpr size_t kAnswers = 10;
  const size_t tried = std::min(kTried, features.size());
  std::vector<int> right(tried);
  std::vector<int> tenth(tried);
  Parallel(tried, [&](size_t n) {
    const size_t i = n * features.size() / tried;
    std::vector<int> distances(class_count);
    for (size_t c = 0; c < class_count; ++c) {
      distances[c] = Distance(&projected[i * dimensions], &model->templates[c * dimensions], dimensions);
    }
    right[n] = distances[features.classes[i]];
    const size_t last = std::min(kAnswers, class_count) - 1;
    std::nth_element(distances.begin(), distances.begin() + last, distances.end());
    tenth[n] = distances[last];
  });
  model->good = Quantile(right, 0.1);
  model->bad = std::max(model->good + 10, Quantile(tenth, 0.5));
}

}  // namespace models
