#include "hwr/segmentation/makematrix.h"

#include <algorithm>
#include <span>

#include "hwr/segmentation/sortpart.h"

namespace kavrin::hwr {
namespace {

using Parts = std::span<const Segmentation::Part>;

Rect Union(const Rect& a, const Rect& b) {
  return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

bool IsTooWide(const Rect& r) { return 2 * (int64_t{r.bottom} - r.top) < int64_t{r.right} - r.left; }

// The largest overlap of a part's stroke with a stroke outside the cell.
int32_t MergePenalty(Parts cell, const OverLapValue::DataType& overlaps) {
  const auto is_inside = [&](int32_t stroke) {
    return std::any_of(cell.begin(), cell.end(), [=](const auto& part) { return part.index == stroke; });
  };
  int32_t penalty = 0;
  for (const auto& part : cell) {
    for (const OverLapValue::Data& overlap : overlaps[part.index]) {
      if (overlap.value > penalty && !is_inside(overlap.index)) penalty = overlap.value;
    }
  }
  return penalty;
}

bool MergeParts(Parts parts, Segmentation::Cell& cell) {
  if (!cell.ranges.Reserve(parts.size()) || !cell.strokes.Reserve(parts.size()) || !cell.orders.Reserve(parts.size())) {
    return false;
  }
  for (const auto& part : parts) {
    cell.ranges.PushBack(part.range);
    cell.strokes.PushBack(part.index);
    cell.orders.PushBack(part.order);
  }
  return true;
}

}  // namespace

Result MakeMatrix::Run(Context* context, Trace&, FeatureMap& map, MutableArray<CellMatrix>& matrices) {
  const auto* groups = map.Find<SortPart>();
  if (groups == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  uint64_t cells = 0;
  int32_t last_stroke = -1;
  for (const auto& group : *groups) {
    cells += uint64_t{group.size()} * (group.size() + uint64_t{1}) / 2;
    for (const Part& part : group) last_stroke = std::max(last_stroke, part.index);
  }
  const bool single_character = context->languages.single_character;
  // A single character has all strokes, so that nothing else overlaps it.
  const auto* bounds = FindArray<SegmentBound>(map, last_stroke + 1);
  const auto* overlaps = single_character ? nullptr : FindArray<OverLapValue>(map, last_stroke + 1);
  if (bounds == nullptr || (!single_character && overlaps == nullptr)) return KAVRIN_FAIL(kInvalidArgument);
  if (cells > kMaxCells) return KAVRIN_FAIL(kOutOfMemory);

  matrices.Clear();
  if (!matrices.Reserve(groups->size()) || !matrices.Resize(groups->size())) return kOutOfMemory;
  for (uint32_t i = 0; i < groups->size(); ++i) {
    const Result result = FillMatrix((*groups)[i], {*bounds, overlaps}, single_character, matrices[i]);
    if (result != kSuccess) return result;
  }
  return kSuccess;
}

Result MakeMatrix::FillMatrix(const MutableArray<Part>& parts, const Strokes& strokes, bool single_character,
                              CellMatrix& matrix) const {
  const uint32_t count = parts.size();
  if (!matrix.Resize(count)) return kOutOfMemory;
  for (uint32_t i = 0; i < count; ++i) {
    Rect bound = strokes.bounds[parts[i].index];
    for (uint32_t j = i; j < count && j - i < max_parts_; ++j) {
      bound = Union(bound, strokes.bounds[parts[j].index]);
      if (single_character && (i > 0 || j + 1 < count)) continue;
      // Longer cells of the row would hardly be higher.
      if (!single_character && j - i >= 2 && IsTooWide(bound)) break;

      const Parts span(parts.begin() + i, parts.begin() + j + 1);
      const int32_t penalty = strokes.overlaps == nullptr ? 0 : MergePenalty(span, *strokes.overlaps);
      if (penalty > max_penalty_) continue;
      Cell& cell = matrix.At(i, j);
      if (!MergeParts(span, cell)) return kOutOfMemory;
      cell.bound = bound;
      cell.penalty = penalty;
    }
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
