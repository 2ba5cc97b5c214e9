#pragma once

#include <span>

#include "hwr/common/tracemapper.h"
#include "hwr/preprocessor/preprocessor.h"

namespace kavrin::hwr {

// Scales and shifts a trace so that it fits a box, and removes the points that become equal to the one before them. The
// scale is whole thousandths.
//
//   NormalizeSpace normalize;
//   normalize.mode = NormalizeSpace::kFitWidth;
//   normalize.target = {0, 0, 250, 250};
//   normalize.Run(trace);
class NormalizeSpace : public Preprocessor {
 public:
  // Bits of `mode`. With one of the first two the scale is the same on both axes, and the centre of the other axis goes
  // to the target's right or bottom edge; with both the ink fills the target. Later scale bits take precedence.
  enum Mode : int32_t {
    kFitWidth = 0x1,
    kFitHeight = 0x2,
    // Scale by target height / reference height. The ink's centre goes to the target's right edge and the reference's
    // bottom to the target's bottom, or the ink's centre to the target's centre. The first wins over the second.
    kFitReferenceRight = 0x4,
    kFitReferenceCentre = 0x8,
    // The core of the ink (without ascenders and descenders) gets the target's height.
    kFitCore = 0x10,
    // kFitWidth and kFitHeight don't scale a straight line.
    kKeepLineSize = 0x20,
    // Then bring the height, and after that the bottom, to the nearest allowed one.
    kHeightBins = 0x10000,
    kBottomBins = 0x20000,
  };

  NormalizeSpace* Clone() const override { return new NormalizeSpace(*this); }

  // 1, with the ink unchanged, without a mode, without the reference height that the mode needs, or when the core can't
  // be measured.
  Result Run(Trace& trace) override;

  int32_t mode = 0;
  Rect target = {200, 200, 300, 300};
  Rect reference = {0, 0, 0, 0};
  // Not owned.
  std::span<const int32_t> bottom_bins;
  std::span<const int32_t> height_bins;
  // From the points before the last Run to those after it.
  TraceMapper mapper;

 private:
  void NormalizeHeightBins(Trace& trace) const;
  void NormalizeBottomBins(Trace& trace) const;
};

}  // namespace kavrin::hwr
