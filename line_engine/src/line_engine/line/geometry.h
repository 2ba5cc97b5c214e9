#pragma once

#include "line_engine/line/blocks.h"
#include "line_engine/line_model.h"

namespace line_engine {

// How plausible it is that runs of blocks are characters, by their boxes alone. 127 says nothing either way; the lower,
// the more plausible.
class GeometryScores {
 public:
  GeometryScores(const GeometryModel& model, const Blocks& blocks) : model_(model), blocks_(blocks) {}

  // A run as one character. Commas and full stops have their own measure.
  struct RunScore {
    int usual;
    int mark;
    int Of(uint16_t code) const { return code == 0xFF0C || code == 0x3001 || code == 0x3002 ? mark : usual; }
  };
  RunScore ScoreRun(int first, int last) const;

  // Two characters side by side: `first` to `middle` - 1, and `middle` to `last`.
  class Pair {
   public:
    Pair(const GeometryScores& scores, int first, int middle, int last);

    struct Cost {
      int geometry;
      int distance;  // of the second character, maybe mended
    };
    Cost CostOf(uint16_t left, uint16_t right, int distance) const;

   private:
    int ScoreOffsets(uint16_t left, uint16_t right) const;

    const GeometryModel& model_;
    InkBox left_, right_;
    int features_[6];
    int generic_ = 0;
  };

 private:
  const GeometryModel& model_;
  const Blocks& blocks_;
};

// What the stumps make of the features: 0 to 255.
int BoostedScore(const int* features, const uint8_t* classifier);

}  // namespace line_engine
