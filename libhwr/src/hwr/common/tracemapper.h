#pragma once

#include "hwr/trace.h"
#include "porting/assocarray.h"

namespace kavrin::hwr {

// Which input point an edited trace's point came from, and where an input point went. Points are counted by ordinal:
// from 0, without the pen-up marks. Start with MakeIdentical, then report every edit:
//
//   mapper.MakeIdentical(&trace);
//   mapper.ErasePoints(3, 5);  // the edited trace lost its points 3 and 4
class TraceMapper : public BuiltinBase {
 public:
  using Ordinals = Pair<uint32_t, uint32_t>;  // the first, and one past the last

  // Stands for a point without a counterpart: an erased one, or an inserted one.
  static constexpr uint32_t kNoMap = 0x7fffffff;

  void Clear();
  // Without memory both maps are empty.
  void MakeIdentical(const Trace* trace);

  // Points first to last - 1 of the edited trace were deleted, or were inserted in front of its point `first`. False,
  // and nothing changes, for an empty range, one beyond the edited trace, or without memory.
  bool ErasePoints(uint32_t first, uint32_t last);
  bool InsertPoints(uint32_t first, uint32_t last);

  // Reports any number of deletions in one pass: is_erased(ordinal) is asked once for each edited point, in order.
  template <typename Predicate>
  void ErasePointsIf(Predicate is_erased) {
    uint32_t kept = 0;
    for (uint32_t i = 0; i < inverse_.size(); ++i) {
      const uint32_t input = inverse_[i];
      const bool erased = is_erased(i);
      if (input != kNoMap) forward_[input] = erased ? kNoMap : kept;
      if (!erased) inverse_[kept++] = input;
    }
    inverse_.Resize(kept);
  }

  // The smallest range of edited points that holds what input points `range` became, and the other way round. False
  // when the range isn't one of the trace's; (kNoMap, kNoMap) when none of its points has a counterpart.
  bool GetMappedRange(const Ordinals& range, Ordinals& mapped) const;
  bool GetInverseRange(const Ordinals& range, Ordinals& mapped) const;

  // Chains this mapper (input to intermediate) with `next` (intermediate to final). False, and nothing changes, when
  // their counts of intermediate points differ or without memory.
  bool DeduceMapping(const TraceMapper& next);

  // Edited ordinal by input ordinal, and input ordinal by edited ordinal.
  const MutableArray<uint32_t>& forward() const { return forward_; }
  const MutableArray<uint32_t>& inverse() const { return inverse_; }

 private:
  MutableArray<uint32_t> forward_;
  MutableArray<uint32_t> inverse_;
};

}  // namespace kavrin::hwr
