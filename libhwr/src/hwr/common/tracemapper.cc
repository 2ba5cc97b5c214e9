/*
 * Keeps two maps of point ordinals in step while a trace is edited, one from input to edited
 * points and one back. Each edit updates both, and steps that can fail for lack of memory come
 * before the first change. Ranges are looked up in either map by the same function.
 */
#include "hwr/common/tracemapper.h"

#include <algorithm>
#include <functional>
#include <numeric>

namespace kavrin::hwr {
namespace {

bool GetRange(const MutableArray<uint32_t>& map, const TraceMapper::Ordinals& range, TraceMapper::Ordinals& mapped) {
  constexpr uint32_t kNoMap = TraceMapper::kNoMap;
  mapped = {kNoMap, kNoMap};
  // An empty range within the map passes and stays (kNoMap, kNoMap).
  if (range.first > range.second || range.second > map.size()) return false;
  // Edits keep the order of points, so the outermost counterparts bound all others.
  const auto is_mapped = [](uint32_t ordinal) { return ordinal != kNoMap; };
  const uint32_t* const end = map.begin() + range.second;
  const uint32_t* const first = std::find_if(map.begin() + range.first, end, is_mapped);
  if (first == end) return true;
  // Needs no check for the beginning, since it stops at `first` at the latest. With the map 0,
  // kNoMap, 1 the range (0, 3) gives (0, 2).
  const uint32_t* last = end - 1;
  while (!is_mapped(*last)) --last;
  mapped = {*first, *last + 1};
  return true;
}

}  // namespace

void TraceMapper::Clear() {
  forward_.Clear();
  inverse_.Clear();
}

void TraceMapper::MakeIdentical(const Trace* trace) {
  Clear();
  const auto count = static_cast<size_t>(std::count_if(trace->begin(), trace->end(), std::not_fn(Trace::IsMark)));
  // Both get their room before either is filled, so that they are never of different use.
  if (!forward_.Reserve(count) || !inverse_.Reserve(count)) return;
  for (MutableArray<uint32_t>* map : {&forward_, &inverse_}) {
    map->Resize(count);
    std::iota(map->begin(), map->end(), 0u);
  }
}

bool TraceMapper::ErasePoints(uint32_t first, uint32_t last) {
  if (first >= last || last > inverse_.size()) return false;
  // The ordinals are those before the deletion, so the range needs no adjusting as points go.
  ErasePointsIf([=](uint32_t ordinal) { return first <= ordinal && ordinal < last; });
  return true;
}

bool TraceMapper::InsertPoints(uint32_t first, uint32_t last) {
  // `first` may equal the size, which appends.
  if (first >= last || first > inverse_.size()) return false;
  const uint32_t count = last - first;
  const uint32_t old_size = inverse_.size();
  if (!inverse_.Resize(size_t{old_size} + count, kNoMap)) return false;
  // Brings the new entries from the end to their place: after InsertPoints(1, 3), 0 1 2 becomes 0
  // - - 1 2, and the forward map 0 3 4.
  std::rotate(inverse_.begin() + first, inverse_.begin() + old_size, inverse_.end());
  for (uint32_t& ordinal : forward_) {
    if (ordinal != kNoMap && ordinal >= first) ordinal += count;
  }
  return true;
}

bool TraceMapper::GetMappedRange(const Ordinals& range, Ordinals& mapped) const {
  return GetRange(forward_, range, mapped);
}

bool TraceMapper::GetInverseRange(const Ordinals& range, Ordinals& mapped) const {
  return GetRange(inverse_, range, mapped);
}

bool TraceMapper::DeduceMapping(const TraceMapper& next) {
  if (inverse_.size() != next.forward_.size()) return false;
  MutableArray<uint32_t> inverse;
  // Works on a copy, as inverse_ is still read below and has to survive a failure.
  if (!inverse.Assign(next.inverse_)) return false;
  for (uint32_t& ordinal : inverse) {
    if (ordinal != kNoMap) ordinal = inverse_[ordinal];
  }
  inverse_.Swap(inverse);
  for (uint32_t& ordinal : forward_) {
    // Equal counts keep this index in range. A point that `next` erased becomes kNoMap here.
    if (ordinal != kNoMap) ordinal = next.forward_[ordinal];
  }
  return true;
}

}  // namespace kavrin::hwr
