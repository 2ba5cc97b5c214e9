#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

#include "hwr/apexor/shape_net.h"

namespace models {

// A layer of the net that tells characters by their looks, while it learns. Also what is to be changed about one.
template <typename Finished>
struct LearntLayer {
  static constexpr uint32_t kInputs = Finished::kInputs;
  static constexpr uint32_t kCells = Finished::kCells;
  static constexpr size_t kCount = size_t{kInputs + 1} * kCells;

  // Rows are in the order that makes loops over them fast.
  std::array<std::array<float, kCells>, kInputs> weights = {};
  std::array<float, kCells> bias = {};

  void Run(const float* inputs, float* sums) const {
    std::copy(bias.begin(), bias.end(), sums);
    for (uint32_t i = 0; i < kInputs; ++i) {
      const float value = inputs[i];
      if (value == 0) continue;
      for (uint32_t k = 0; k < kCells; ++k) sums[k] += value * weights[i][k];
    }
  }

  // `wrong` is by how much each sum is too high. Adds to `steps` what follows for the numbers of the layer, and to
  // `inputs_wrong` what follows for the first `count` inputs. Those that are 0 have learnt enough.
  void Learn(const float* inputs, const float* wrong, uint32_t count, float* inputs_wrong, LearntLayer* steps) const {
    for (uint32_t k = 0; k < kCells; ++k) steps->bias[k] += wrong[k];
    for (uint32_t i = 0; i < kInputs; ++i) {
      const float value = inputs[i];
      if (value == 0) continue;
      for (uint32_t k = 0; k < kCells; ++k) steps->weights[i][k] += value * wrong[k];
      if (i >= count) continue;
      constexpr uint32_t kLanes = 16;  // sums that wait for none of the others
      static_assert(kCells >= kLanes);
      std::array<float, kLanes> sums = {};
      uint32_t k = 0;
      for (; k + kLanes <= kCells; k += kLanes) {
        for (uint32_t lane = 0; lane < kLanes; ++lane) sums[lane] += wrong[k + lane] * weights[i][k + lane];
      }
      for (; k < kCells; ++k) sums[0] += wrong[k] * weights[i][k];
      for (const float sum : sums) inputs_wrong[i] += sum;
    }
  }
};

// All layers.
struct LearntNet {
  using Finished = SCRB::ShapeNet::AsciiWeights;

  LearntLayer<decltype(Finished::near)> near;
  LearntLayer<decltype(Finished::far)> far;
  LearntLayer<decltype(Finished::hidden)> hidden;
  LearntLayer<decltype(Finished::output)> output;

  static constexpr size_t kCount =
      decltype(near)::kCount + decltype(far)::kCount + decltype(hidden)::kCount + decltype(output)::kCount;
  float* begin() { return near.weights[0].data(); }
};
static_assert(sizeof(LearntNet) == LearntNet::kCount * sizeof(float));

}  // namespace models
