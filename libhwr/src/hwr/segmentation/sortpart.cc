/*
 * Copies the groups that MakePart stored into a record of its own and can then move marks beside
 * their letters. Run keeps the order of writing; SortPartArray reorders the record it is given in
 * place, through InsertPart, using the classes that MainSub left in the map.
 */
#include "hwr/segmentation/sortpart.h"

#include <algorithm>
#include <memory>

#include "hwr/feature/mainsub.h"

namespace kavrin::hwr {

Result SortPart::Run(Context*, Trace&, FeatureMap& map, MutableArray<CellMatrix>&) {
  const auto* parts = map.Find<MakePart>();
  if (parts == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  auto record = std::make_unique<DataType>();
  if (record == nullptr || !record->Reserve(parts->size()) || !record->Resize(parts->size())) {
    return KAVRIN_FAIL(kOutOfMemory);
  }
  for (uint32_t i = 0; i < parts->size(); ++i) {
    if (!(*record)[i].Assign((*parts)[i])) return kOutOfMemory;
  }
  return map.Store(record.release());
}

void SortPart::SortPartArray(DataType& record, const FeatureMap& map) {
  int32_t last_stroke = -1;
  for (const auto& group : record) {
    for (const Part& part : group) last_stroke = std::max(last_stroke, part.index);
  }
  // Stroke indices are used directly as positions in the classes, so the highest one decides how
  // many are needed.
  const auto* classes = FindArray<MainSub>(map, last_stroke + 1);
  if (classes == nullptr) return;

  for (auto& group : record) {
    for (uint32_t i = 0; i < group.size(); ++i) {
      const int32_t stroke = group[i].index;
      if ((*classes)[stroke] & MainSub::kSub) continue;
      const Rect box = Trace::GetPointBound(group[i].range);
      for (uint32_t j = i + 1; j < group.size(); ++j) {
        // Only a class of exactly kMain is passed over; a main stroke with a further bit can still
        // move.
        if (group[j].index == stroke || (*classes)[group[j].index] == MainSub::kMain) continue;
        const Rect other = Trace::GetPointBound(group[j].range);
        if (other.left >= box.left && other.right >= box.right) continue;
        InsertPart(group, other.left < box.left ? i : i + 1, j);
        ++i;  // both have their places now
        break;
      }
    }
  }
}

void SortPart::InsertPart(MutableArray<Part>& group, uint32_t to, uint32_t from) {
  if (to > from || from >= group.size()) return;
  // The parts between shift up by one and keep their order: 0 1 2 3 with `to` 1 and `from` 3
  // becomes 0 3 1 2.
  std::rotate(group.begin() + to, group.begin() + from, group.begin() + from + 1);
}

}  // namespace kavrin::hwr
