#include "hwr/segmentation/sortpart.h"

#include <algorithm>
#include <memory>

#include "hwr/feature/mainsub.h"

namespace kavrin::hwr {
namespace {

struct Span {
  int32_t left;
  int32_t right;
};

// From the smallest to the largest x; (0, 0) without points.
Span GetSpan(const Range& range) {
  Span span{0, 0};
  bool found = false;
  for (const Point& p : range) {
    if (Trace::IsMark(p)) continue;
    span = found ? Span{std::min(span.left, p.x), std::max(span.right, p.x)} : Span{p.x, p.x};
    found = true;
  }
  return span;
}

}  // namespace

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
  const auto* classes = FindArray<MainSub>(map, last_stroke + 1);
  if (classes == nullptr) return;

  for (auto& group : record) {
    for (uint32_t i = 0; i < group.size(); ++i) {
      const int32_t stroke = group[i].index;
      if ((*classes)[stroke] & MainSub::kSub) continue;
      const Span span = GetSpan(group[i].range);
      for (uint32_t j = i + 1; j < group.size(); ++j) {
        if (group[j].index == stroke || (*classes)[group[j].index] == MainSub::kMain) continue;
        const Span other = GetSpan(group[j].range);
        if (other.left >= span.left && other.right >= span.right) continue;
        InsertPart(group, other.left < span.left ? i : i + 1, j);
        ++i;  // both have their places now
        break;
      }
    }
  }
}

void SortPart::InsertPart(MutableArray<Part>& group, uint32_t to, uint32_t from) {
  if (to > from || from >= group.size()) return;
  std::rotate(group.begin() + to, group.begin() + from, group.begin() + from + 1);
}

}  // namespace kavrin::hwr
