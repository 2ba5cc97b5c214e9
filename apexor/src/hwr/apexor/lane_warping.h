#pragma once

#include "hwr/apexor/match_table.h"

// Aligns a stroke of the ink with many strokes of templates. A group of them is aligned together, each in a lane of the
// processor's vector registers: the wider these are, the larger the group.
namespace SCRB {

// Sums are signed, have 16 bits and stop growing near this value; from here on one only means "far".
inline constexpr int16_t kFarStroke = 0x7FFF - 4 * 2 * kMaxPackedCoordinate * 5;

// A stroke of the ink, ready to be compared with a group.
struct InkColumns {
  InkColumns(const PackedInk& ink, uint32_t stroke);

  uint32_t count = 0;
  struct Column {
    int16_t place;  // x, and y in the upper byte
    uint16_t slope;
  } columns[kMaxPackedPoints];
};

// The largest group.
inline constexpr uint32_t kMaxLanes = 32;

struct StrokeGroup {
  // Reading on behind a stroke, up to kMaxPackedPoints, must be harmless.
  const PackedPoint* points[kMaxLanes];
  int16_t sizes[kMaxLanes];
  int16_t limit = kFarStroke;    // beyond it, distances may be any values beyond
  int16_t distances[kMaxLanes];  // the answers
};

// A way to match on some processors.
struct LaneKernel {
  const char* name;
  // The sums of the differences between one outline and each of the others.
  void (*compare)(const Outline& ink, const Outline* others, uint32_t count, uint32_t* distances);
  uint32_t lanes;
  // `rows` is the size of the longest stroke.
  void (*align)(const InkColumns& ink, uint32_t rows, StrokeGroup* group);
};

// Those that this processor can run, the fastest first.
std::span<const LaneKernel> GetLaneKernels();

class LaneWarping {
 public:
  explicit LaneWarping(const LaneKernel& kernel = GetLaneKernels()[0]) : m_kernel(kernel) {}

  // Puts the distance of each stroke of the table that's listed into `distances`, by its id. Strokes that lie far from
  // the ink get kFarStroke or more. The ink fits the packed form. It goes fastest where strokes of the same size stand
  // together in the list: the longest one of a group decides how long that takes.
  void Run(const MatchTable& table, const PackedInk& ink, uint32_t stroke, std::span<const uint32_t> ids,
           uint32_t* distances, uint32_t limit = kFarStroke) const;

 private:
  const LaneKernel& m_kernel;
};

}  // namespace SCRB
