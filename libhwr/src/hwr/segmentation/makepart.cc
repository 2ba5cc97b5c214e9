#include "hwr/segmentation/makepart.h"

#include <algorithm>
#include <memory>

#include "hwr/feature/mainsub.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/feature/spacewidththreadhold.h"

namespace kavrin::hwr {

Result MakePart::Run(Context* context, Trace& trace, FeatureMap& map, MutableArray<CellMatrix>&) {
  const Segment strokes(trace, Trace::kAnyMark);
  // A single character has no spaces, and their width takes long to find.
  const auto* space = context->languages.single_character ? nullptr : map.Find<SpaceWidthThreadhold>();
  context->space_width = space == nullptr ? 0 : space->even;
  auto record = std::make_unique<DataType>();
  if (!strokes.complete() || record == nullptr) return KAVRIN_FAIL(kOutOfMemory);

  const auto add_group = [&](uint32_t first, uint32_t end, int32_t order) {
    MutableArray<Part> group;
    if (!group.Reserve(end - first)) return false;
    for (uint32_t i = first; i < end; ++i) group.PushBack({strokes[i], static_cast<int32_t>(i), order++});
    return record->PushBack(std::move(group));
  };

  if (context->languages.single_character) {
    if (!add_group(0, strokes.size(), 0)) return kOutOfMemory;
    return map.Store(record.release());
  }
  for (uint32_t first = 0, end = 0; first < strokes.size(); first = end) {
    const Result result = FindGroupEnd(map, strokes.size(), first, end);
    if (result != kSuccess) return result;
    if (!add_group(first, end, 1)) return kOutOfMemory;
  }
  return map.Store(record.release());
}

Result MakePart::FindGroupEnd(const FeatureMap& map, uint32_t count, uint32_t first, uint32_t& end) const {
  const auto* bounds = FindArray<SegmentBound>(map, count);
  const auto* classes = FindArray<MainSub>(map, count);
  const auto* space = map.Find<SpaceWidthThreadhold>();
  if (bounds == nullptr || classes == nullptr || space == nullptr) return KAVRIN_FAIL(kInvalidArgument);

  int32_t left = (*bounds)[first].left;
  int32_t right = (*bounds)[first].right;
  const auto is_near = [&](const Rect& r) {
    const int64_t overlap = int64_t{std::min(right, r.right)} - std::max(left, r.left);
    return overlap > 0 || -overlap < space->threshold;
  };
  // The stroke with those after it that cross it or lie close to its near side: a letter may begin at its far side, as
  // d with its stem, or t whose bar follows. Writing that goes to the left has its near side on the right.
  const auto letter = [&](uint32_t stroke) {
    Rect r = (*bounds)[stroke];
    const bool leftward = r.right < left;
    while (++stroke < count) {
      const Rect& next = (*bounds)[stroke];
      const int64_t to_left = int64_t{r.left} - next.right;
      const int64_t to_right = int64_t{next.left} - r.right;
      // Hebrew letters have stems at both sides, the left one often first.
      if (leftward ? to_left > 0 || to_right > space->threshold : to_right > 0 || to_left > space->threshold / 2) break;
      r.left = std::min(r.left, next.left);
      r.right = std::max(r.right, next.right);
    }
    return r;
  };

  end = first + 1;
  while (end < count) {
    // Past the distant sub strokes. They belong to the group unless a distant main stroke follows them.
    uint32_t next = end;
    while (next < count && !is_near((*bounds)[next]) && ((*classes)[next] & MainSub::kMain) == 0) ++next;
    if (next < count && !is_near(letter(next))) break;
    for (next = std::min(next + 1, count); end < next; ++end) {
      left = std::min(left, (*bounds)[end].left);
      right = std::max(right, (*bounds)[end].right);
    }
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
