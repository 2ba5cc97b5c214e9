/*
 * Finds where a group of Thai strokes ends: its horizontal extent grows stroke by stroke until one
 * lies too far off and its successor doesn't lead back.
 */
#include "hwr/segmentation/thaimakepart.h"

#include <algorithm>

#include "hwr/feature/segmentbound.h"
#include "hwr/feature/spacewidththreadhold.h"

namespace kavrin::hwr {

Result ThaiMakePart::FindGroupEnd(const FeatureMap& map, uint32_t count, uint32_t first, uint32_t& end) const {
  const auto* bounds = FindArray<SegmentBound>(map, count);
  const auto* space = map.Find<SpaceWidthThreadhold>();
  if (bounds == nullptr || space == nullptr) return KAVRIN_FAIL(kInvalidArgument);

  int64_t left = (*bounds)[first].left;
  int64_t right = (*bounds)[first].right;
  for (end = first + 1; end < count; ++end) {
    const Rect& r = (*bounds)[end];
    const bool is_right = (right + left) / 2 < (int64_t{r.left} + r.right) / 2;
    const auto is_distant = [&](const Rect& other) {
      return (is_right ? other.left - right : left - other.right) > space->threshold;
    };
    // With a group from 0 to 100 and a threshold of 20, a stroke from 130 to 150 is distant, but a
    // next one from 90 to 110 keeps it in the group.
    if (count > 2 && is_distant(r) && (end + 1 == count || is_distant((*bounds)[end + 1]))) break;
    left = std::min<int64_t>(left, r.left);
    right = std::max<int64_t>(right, r.right);
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
