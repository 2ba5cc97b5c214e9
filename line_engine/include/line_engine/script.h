#pragma once

#include <cstdint>

namespace line_engine {

// One recogniser of single characters serves Chinese and Thai. Their models were trained apart, on measures that differ
// a little. Here is all that differs; nothing else asks for the script.
struct Script {
  // The model image.
  uint8_t version_text_size;   // bytes of each of the three texts that open the header
  uint8_t cluster_start_size;  // bytes of the number of a cluster's first class

  // Preparation: whether the point between two segments counts for one of them only; the constants of feature type 5.
  bool segments_share_ends;
  int spread_factor;
  int spread_scale;

  // Features: whether the right side's counters stand before those of the top, and whether the scans of the middle
  // start at all four sides of the central square, or left and on top on the whole height and width.
  bool right_before_top;
  bool central_square;

  // Whether a dense projection reads its first results in the place of the features that they replace. Such models were
  // trained that way.
  bool projects_in_place;
  // Whether look-alikes are levelled, and distances turned into scores that compare between groups of characters.
  bool levels_scores;

  // Gestures.
  bool return_ends_left;  // otherwise the new line's stroke has to begin left of its corner
  uint8_t bracket_slack;  // the ink may pass the brackets by their distance through this; 0: not at all
  struct Bracket {
    uint16_t max_distance;
    uint8_t min_strokes;
    uint8_t max_strokes;
  } brackets[4];
};

extern const Script kChinese;
extern const Script kThai;

}  // namespace line_engine
