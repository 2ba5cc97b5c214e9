#pragma once

#include "hwr/segmentation/makepart.h"

namespace kavrin::hwr {

// Parts of Thai writing, where vowels and tone marks are strokes like others. A group ends before a stroke that lies
// more than the space width away from it when the next stroke does so on the same side or there is none. One or two
// strokes are always one group. Reads SegmentBound and SpaceWidthThreadhold.
class ThaiMakePart : public MakePart {
 public:
  ThaiMakePart* Clone() const override { return new ThaiMakePart(*this); }

 protected:
  Result FindGroupEnd(const FeatureMap& map, uint32_t count, uint32_t first, uint32_t& end) const override;
};

}  // namespace kavrin::hwr
