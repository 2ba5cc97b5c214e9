#pragma once

#include "hwr/feature/featurerecord.h"
#include "hwr/segmentation/segmentation.h"

namespace kavrin::hwr {

// The first step: makes each stroke a part and cuts the parts into groups at the spaces of the writing. A group is a
// run of strokes in the order of writing. In single-character mode all strokes are one group.
//
// A group ends before a main stroke whose horizontal gap to it reaches the space width. A distant sub stroke, such as
// an accent set later, goes with what follows: it stays in the group when the pen came back to it before the next
// distant main stroke, or when none follows. Reads SegmentBound, MainSub and SpaceWidthThreadhold.
class MakePart : public Segmentation {
 public:
  static constexpr int kId = 4001;
  using DataType = FeatureArray<kId, MutableArray<Part>>;

  MakePart* Clone() const override { return new MakePart(*this); }
  // Leaves `matrices` alone. A failure stores nothing.
  Result Run(Context* context, Trace& trace, FeatureMap& map, MutableArray<CellMatrix>& matrices) override;

 protected:
  // Finds the end of the group that begins with stroke `first` of `count`: the first stroke that isn't in it.
  virtual Result FindGroupEnd(const FeatureMap& map, uint32_t count, uint32_t first, uint32_t& end) const;
};

}  // namespace kavrin::hwr
