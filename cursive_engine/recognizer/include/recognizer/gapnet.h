// Tells gaps between words from those within them.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace recognizer {

// What is known of a gap: the line's seven features, the gap's number in the line, and its effective, empty and whole
// width in percent of the distance between letters.
inline constexpr int kGapFeatures = 11;
inline constexpr int kMeanWideGap = 2, kEffectiveWidth = 8, kEmptyWidth = 9;
using GapFeatures = std::array<int32_t, kGapFeatures>;

// For each of two classes, gaps within words and gaps between them, the features are multiplied by a matrix, and cells
// tell how near the product is to known gaps of that class.
struct GapNet {
  struct Cell {
    int32_t radius;
    GapFeatures centre;
  };
  struct Class {
    std::array<GapFeatures, kGapFeatures> matrix;  // with 8 binary places
    std::vector<Cell> cells;
  };
  Class classes[2];

  static const GapNet& BuiltIn();
  // -100 to 100; the higher, the surer it is that a word ends there.
  int Rate(const GapFeatures& gap) const;
};

}  // namespace recognizer
