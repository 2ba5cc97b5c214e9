/*
 * Compares the boxes of all pairs of strokes and keeps, per stroke, a list of those that share
 * some width with it. SegmentBound has to run before, as Run fails without its boxes. If memory
 * for the lists runs out, Run still answers kSuccess but stores nothing, so readers must expect
 * the result to be absent.
 */
#include "hwr/feature/overlapvalue.h"

#include <algorithm>

#include "hwr/feature/segmentbound.h"

namespace kavrin::hwr {

Result OverLapValue::Run(const Trace&, const Segment& strokes, FeatureMap& map) {
  const auto* boxes = FindArray<SegmentBound>(map, strokes.size());
  if (boxes == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  const uint32_t size = strokes.size();
  auto lists = MakeArray<OverLapValue>(size);
  MutableArray<Data> list;
  // One list is reused for all strokes; with this room PushBack below can't run out.
  if (lists == nullptr || !list.Reserve(size)) return kSuccess;
  uint32_t entries = 0;
  for (uint32_t i = 0; i < size; ++i) {
    list.Clear();
    for (uint32_t k = 0; k < size; ++k) {
      const int32_t value = k == i ? 0 : GetOverLapValue((*boxes)[i], (*boxes)[k]);
      if (value != 0) list.PushBack({static_cast<int32_t>(k), value});
    }
    entries += list.size();
    if (entries > kMaxEntries) return KAVRIN_FAIL(kOutOfMemory);
    if (!(*lists)[i].Assign(list)) return kSuccess;
  }
  (void)map.Store(lists.release());
  return kSuccess;
}

int32_t OverLapValue::GetOverLapValue(const Rect& a, const Rect& b) {
  if (a.left >= b.right || b.left >= a.right) return 0;
  const int64_t width = std::min(a.Width(), b.Width());
  // Past the check above, a box without width lies strictly inside the other. This also keeps the
  // division below from dividing by zero.
  if (width == 0) return 100;
  // For 0 to 10 and 5 to 30, 5 of 10 units are shared: 50. Less than one percent is cut to 0, and
  // Run then lists no overlap.
  return static_cast<int32_t>((int64_t{std::min(a.right, b.right)} - std::max(a.left, b.left)) * 100 / width);
}

}  // namespace kavrin::hwr
