#pragma once

#include "line_engine/character_model.h"

namespace line_engine {

// What the search for a line's texts knows: views of a pack, a section of the dictionary that somebody else keeps. They
// are checked once, when the pack is opened. docs/formats/line-model.md has the layout.

// Costs of characters and of pairs, from 0 (likely) on. Codes are full-width.
struct PairModel {
  [[nodiscard]] static bool Open(const uint8_t* data, size_t size, PairModel* model);

  int CostOf(uint16_t code) const;
  // `is_known` tells whether the pair itself is listed.
  int CostOf(uint16_t first, uint16_t second, bool* is_known = nullptr) const;

  int backoff, bias;
  bool disabled;
  int classes;
  Column<uint8_t> class_costs, pair_costs, backoffs, single_costs;
  Column<uint16_t> successors, starts;
  Column<uint32_t> thresholds;

 private:
  int StartOf(int word) const;
};

// Small classifiers of box features, each kClassifierSize bytes: up to 20 stumps that vote.
struct GeometryModel {
  static constexpr int kClassifierSize = 84;
  static constexpr int kMaxStumps = 20;
  static constexpr int kRunFeatures = 8;
  static constexpr int kPairFeatures = 6;

  [[nodiscard]] static bool Open(const uint8_t* data, size_t size, GeometryModel* model);

  const uint8_t* RunClassifier(int i) const { return run_classifiers + kClassifierSize * i; }
  int ClassOf(uint16_t code) const;

  int run_classifier_count;
  int classes;
  int histogram_weight;  // 0: there are none
  int pair_weight;
  const uint8_t *run_classifiers, *mark_classifier, *generic_classifier, *pair_classifiers;
  const uint8_t* class_table;
  int class_count;
  Column<uint8_t> groups;
  Column<int16_t> histograms;
};

// Of a text's costs in its total, and of dictionary words.
struct PathWeights {
  int32_t language, recognition, segmentation, geometry;
  int32_t word_offset, word_divisor, pair_limit, pair_discount, pair_minimum, latin_bonus;
};

struct LineModel {
  // False for a pack with any fault; the model is then left as it was. Word lists aren't checked, as no search reads
  // them.
  [[nodiscard]] static bool Open(const uint8_t* data, size_t size, LineModel* model);

  explicit operator bool() const { return data != nullptr; }

  const uint8_t* data = nullptr;
  uint32_t language;
  PairModel pairs;
  GeometryModel geometry;
  PathWeights weights;
};

}  // namespace line_engine
