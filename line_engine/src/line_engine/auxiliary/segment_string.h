#pragma once

#include "line_engine/character_model.h"
#include "line_engine/ink.h"

namespace line_engine {

// A character as a short string of straight segments between the corners of its strokes. The pen's way from stroke to
// stroke is a segment, too.

// How directions and lengths are coded, as it stands in the dictionaries.
struct SegmentScale {
  static constexpr int kSize = 196;
  explicit SegmentScale(const uint8_t* block)
      : angles(block), directions{block + 132, kBins}, lengths{block + 164, kBins} {}

  static constexpr int kBins = 16;
  const uint8_t* angles;  // the angle in degrees whose tangent is k / 128, for k from 0 to 128
  // The bins' centres, ascending.
  Column<uint16_t> directions;
  Column<uint16_t> lengths;
};

struct SegmentString {
  static constexpr int kMax = 63;
  int count = 0;
  uint8_t directions[kMax];
  uint8_t lengths[kMax];
};

// kBins codes the directions in 16 bins. kFine has 32 directions for strokes, and 32 to 39 for the ways between them.
enum class SegmentCoding { kBins, kFine };

// An empty string for ink whose strokes are but points.
SegmentString MakeSegmentString(const InkPoint* ink, const SegmentScale& scale, SegmentCoding coding);

// The direction of a vector in degrees from 0 to 359.
int DirectionInDegrees(int dx, int dy, const SegmentScale& scale);

}  // namespace line_engine
