#pragma once

#include "hwr/feature/featurerecord.h"

namespace kavrin::hwr {

// Classifies each stroke: a main stroke is the body of a letter and stands in the core zone, a sub stroke is a dot, an
// accent, a cross-bar. Further bits tell where it lies and how it looks. Reads SegmentBound, BaseLine, BaseApartLength,
// LocalMinMaxima, OverLap and ClosedShape.
class MainSub : public Feature {
 public:
  static constexpr int kId = 2011;

  // Each stroke has exactly one of kMain and kSub, and any of the others.
  enum Class : int32_t {
    kMain = 0x1,
    kSub = 0x2,
    // A main stroke that lies wholly below the core zone; a sub stroke with another stroke below one of its points.
    kBelow = 0x100,
    // The same above.
    kAbove = 0x200,

    // The way from the first to the last point, unless the turns say more.
    kFalling = 0x1000,  // like a backslash, either way
    kRising = 0x2000,   // like a slash
    kHorizontal = 0x20000,

    // Where the pen turns vertically.
    kOneTop = 0x4000,                 // an arch
    kTopAndBottom = 0x8000,           // a wave
    kOneBottom = 0x40000 | 0x100000,  // a bowl; readers test either bit
    kClosed = 0x10000,                // none of these, and a closed shape that overlaps itself

    kDot = 0x80000,      // a single point
    kScythe = 0x200000,  // to the right, then bending down and staying so
    kStraight = 0x400000,
  };
  using DataType = FeatureArray<kId, int32_t>;

  // Strokes with fewer points have no shape to speak of.
  static constexpr uint32_t kLimitPointSize = 3;

  MainSub* Clone() const override { return new MainSub(*this); }
  Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) override;

  // Whether a stroke whose steps have these directions goes to the right, bends down and stays so.
  static bool IsScythe(const MutableArray<int32_t>& slopes);
};

}  // namespace kavrin::hwr
