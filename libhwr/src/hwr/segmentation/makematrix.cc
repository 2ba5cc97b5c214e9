#include "hwr/segmentation/makematrix.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "hwr/preprocessor/standardink.h"
#include "hwr/segmentation/sortpart.h"

namespace kavrin::hwr {
namespace {

using Parts = std::span<const Segmentation::Part>;

// The penalty of a cell for each end where it parts strokes that look like one letter. It's low, for strokes of two
// letters may touch too.
constexpr int32_t kParted = 10;
// That of a cell that falls apart. Few letters do, as ы.
constexpr int32_t kApart = 3;
constexpr int32_t kClearGap = 10;  // percent of its height
// Signs are lower than half a character, and may have wide gaps.
constexpr int32_t kTall = StandardInk::kCharSize / 2;

bool IsTooWide(const Rect& r) { return 2 * r.Height() < r.Width(); }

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

// Whether a part is the bar of an H between the two beside it: flat, in their middle, close to both and crossing
// neither. A bar that misses them is a hyphen by itself, and no overlap tells that the three belong together.
bool IsCrossBar(Parts parts, uint32_t part, const SegmentBound::DataType& bounds) {
  if (part == 0 || part + 1 >= parts.size()) return false;
  const Rect& left = bounds[parts[part - 1].index];
  const Rect& bar = bounds[parts[part].index];
  const Rect& right = bounds[parts[part + 1].index];
  const auto height = [](const Rect& r) { return r.Height(); };
  const int64_t low = std::min(height(left), height(right));
  const auto is_beside = [&](const Rect& side, int64_t gap) {
    return int64_t{bar.top} - side.top > low / 5 && int64_t{side.bottom} - bar.bottom > low / 5 && gap * 8 < low;
  };
  return bar.Width() > 3 * height(bar) && 3 * low > 2 * std::max(height(left), height(right)) &&
         left.GetCenter().x <= bar.left && bar.right <= right.GetCenter().x &&
         is_beside(left, int64_t{bar.left} - left.right) && is_beside(right, int64_t{right.left} - bar.right);
}

// Whether a stroke passes the point within the distance.
bool IsAt(const Point& p, const Range& stroke, double distance) {
  const Point* a = stroke.begin();
  for (const Point& b : stroke) {
    const double dx = double(b.x) - a->x;
    const double dy = double(b.y) - a->y;
    const double x = double(p.x) - a->x;
    const double y = double(p.y) - a->y;
    const double square = dx * dx + dy * dy;
    const double along = square == 0 ? 0 : std::clamp((x * dx + y * dy) / square, 0.0, 1.0);
    if (std::hypot(x - along * dx, y - along * dy) < distance) return true;
    a = &b;
  }
  return false;
}

// Whether two strokes look like one letter: the second begins at the first, as the bow of a b does, or the first one
// begins and ends at the second, as that of a d.
bool AreJoined(const Segmentation::Part& first, const Segmentation::Part& second,
               const SegmentBound::DataType& bounds) {
  if (first.range.empty() || second.range.empty()) return false;
  const auto height = [&](const auto& part) { return double(bounds[part.index].bottom) - bounds[part.index].top; };
  const double near = std::max(height(first), height(second)) / 16;
  return IsAt(*second.range.begin(), first.range, near) ||
         (IsAt(*first.range.begin(), second.range, near) && IsAt(first.range.end()[-1], second.range, near));
}

// Whether each part looks like one letter with the part before it. There is an entry more, for the end.
bool FindJoints(Parts parts, const SegmentBound::DataType& bounds, MutableArray<bool>& joined) {
  if (!joined.Resize(parts.size() + 1)) return false;
  for (uint32_t k = 1; k < parts.size(); ++k) {
    if (AreJoined(parts[k - 1], parts[k], bounds)) joined[k] = true;
    if (IsCrossBar(parts, k, bounds)) joined[k] = joined[k + 1] = true;
  }
  return true;
}

// Whether there is a gap between the strokes of a cell, wider than that share of its height.
bool HasGap(Parts cell, const SegmentBound::DataType& bounds, const Rect& bound, int32_t percent) {
  const int64_t gap = bound.Height() * percent / 100;
  return std::any_of(cell.begin(), cell.end(), [&](const auto& part) {
    const int64_t x = bounds[part.index].right;
    return x < bound.right && std::none_of(cell.begin(), cell.end(), [&](const auto& other) {
             return bounds[other.index].right > x && bounds[other.index].left <= x + gap;
           });
  });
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
  // A single character has the whole group, however many parts that is.
  const uint32_t rows = single_character ? std::min(count, 1u) : count;
  const uint32_t max_parts = single_character ? count : max_parts_;
  MutableArray<bool> joined;
  if (!FindJoints({parts.begin(), single_character ? 0 : count}, strokes.bounds, joined)) return kOutOfMemory;
  for (uint32_t i = 0; i < rows; ++i) {
    Rect bound = strokes.bounds[parts[i].index];
    for (uint32_t j = i; j < count && j - i < max_parts; ++j) {
      bound = bound.Union(strokes.bounds[parts[j].index]);
      if (single_character && j + 1 < count) continue;
      // Longer cells of the row would hardly be higher.
      if (!single_character && j - i >= 2 && IsTooWide(bound)) break;

      const Parts span(parts.begin() + i, parts.begin() + j + 1);
      const int32_t penalty = strokes.overlaps == nullptr ? 0 : MergePenalty(span, *strokes.overlaps);
      if (penalty > max_penalty_) continue;
      if (!single_character && i < j && bound.Height() >= kTall && HasGap(span, strokes.bounds, bound, max_gap_))
        continue;
      Cell& cell = matrix.At(i, j);
      if (!MergeParts(span, cell)) return kOutOfMemory;
      cell.bound = bound;
      cell.penalty = penalty;
      if (single_character) continue;
      const int32_t parted = kParted * (joined[i] + joined[j + 1]);
      cell.penalty = std::max(
          {penalty * overlap_percent_ / 100, parted, HasGap(span, strokes.bounds, bound, kClearGap) ? kApart : 0});
    }
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
