/*
 * Multiplies a feature vector by the model's weights and brings each sum to a byte of the query.
 * The layout and width of the weights choose the loop: dense models go dimension by dimension, the
 * others feature by feature, skipping zeros. For models of nibble templates the values are then
 * also packed in pairs.
 */
#include "line_engine/character/projection.h"

#include <algorithm>

namespace line_engine {

namespace {

// Multiplier and shift form a fixed-point factor, and 128 puts a sum of 0 in the middle of the
// byte. With multiplier 3 and shift 2, a sum of 100 gives 75 + 128 = 203, and one of 200 is cut to
// 255.
uint8_t Scale(const CharacterModel& model, int64_t sum) {
  return static_cast<uint8_t>(std::clamp<int64_t>((sum * model.multiplier >> model.shift) + 128, 0, 255));
}

// A row of weights for each dimension.
template <typename Weight>
void ProjectDense(const CharacterModel& model, uint8_t* features, Query* query) {
  const int size = model.feature_count;
  for (int j = 0; j < model.dimensions; j++) {
    const Column<Weight> row{model.weights + sizeof(Weight) * j * size};
    int64_t sum = 0;
    for (int i = 0; i < size; i++) sum += static_cast<int8_t>(features[i]) * row[i];
    query->values[j] = Scale(model, sum);
    // Later rows read this result in place of feature j, so the order of the rows matters.
    if (model.script->projects_in_place && j < size) features[j] = query->values[j];
  }
}

// A row of weights for each feature. Most features are 0.
template <typename Add>
void ProjectSparse(const CharacterModel& model, const uint8_t* features, Query* query, const Add& add) {
  std::array<int32_t, kMaxDimensions> sums;
  std::fill_n(sums.begin(), model.dimensions, 0);
  for (int i = 0; i < model.feature_count; i++) {
    if (features[i]) add(features[i], i * model.dimensions, sums.data());
  }
  for (int j = 0; j < model.dimensions; j++) query->values[j] = Scale(model, sums[j]);
}

}  // namespace

void Project(const CharacterModel& model, uint8_t* features, Query* query) {
  const int dimensions = model.dimensions;
  if (model.dense_weights) {
    model.wide_weights ? ProjectDense<int16_t>(model, features, query) : ProjectDense<int8_t>(model, features, query);
  } else if (model.wide_weights) {
    ProjectSparse(model, features, query, [&](uint8_t feature, int row, int32_t* sums) {
      const Column<int16_t> weights{model.weights + size_t{2} * row};
      for (int j = 0; j < dimensions; j++) sums[j] += static_cast<int8_t>(feature) * weights[j];
    });
  } else if (model.indexed_weights) {
    ProjectSparse(model, features, query, [&](uint8_t feature, int row, int32_t* sums) {
      // One table holds 256 products of two bytes for a feature value. Zeros are skipped before,
      // so the tables begin with 1: that of 3 starts at byte 1024.
      const Column<int16_t> products{model.products + (feature - 1) * 512};
      for (int j = 0; j < dimensions; j++) sums[j] += products[model.weights[row + j]];
    });
  } else {
    ProjectSparse(model, features, query, [&](uint8_t feature, int row, int32_t* sums) {
      const auto* weights = reinterpret_cast<const int8_t*>(model.weights + row);
      for (int j = 0; j < dimensions; j++) sums[j] += feature * weights[j];
    });
  }

  if (model.encoding != CharacterModel::kNibbles) return;
  for (int k = 0; k < model.rows; k++) {
    // One table serves both dimensions of a pair: 0x5A for the first and 0xC3 for the second make
    // 0x53.
    const uint8_t* codes = model.quantizers + 256 * k;
    query->nibbles[k] =
        static_cast<uint8_t>((codes[query->values[2 * k]] & 0xF0) | (codes[query->values[2 * k + 1]] & 0x0F));
  }
}

}  // namespace line_engine
