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

// Whether all parts are dots, as those of ":", which lean as the writing does.
bool AreDots(Parts cell, const SegmentBound::DataType& bounds) {
  constexpr int32_t kDot = StandardInk::kCharSize / 6;
  return std::all_of(cell.begin(), cell.end(), [&](const auto& part) {
    return std::max(bounds[part.index].Width(), bounds[part.index].Height()) < kDot;
  });
}

// `before` counts the group's parts in earlier matrices.
bool MergeParts(Parts parts, uint32_t before, Segmentation::Cell& cell) {
  if (!cell.ranges.Reserve(parts.size()) || !cell.strokes.Reserve(parts.size()) || !cell.orders.Reserve(parts.size())) {
    return false;
  }
  for (const auto& part : parts) {
    cell.ranges.PushBack(part.range);
    cell.strokes.PushBack(part.index);
    cell.orders.PushBack(static_cast<uint32_t>(part.order) - before);
  }
  return true;
}

// How far apart two parts lie, whichever is on the left; below 0 where one is above the other.
int64_t Gap(const Segmentation::Part& before, const Segmentation::Part& next, const SegmentBound::DataType& bounds) {
  const Rect& a = bounds[before.index];
  const Rect& b = bounds[next.index];
  return std::max(int64_t{b.left} - a.right, int64_t{a.left} - b.right);
}

// How many parts go into one matrix. The second half of those that fit has the widest gap.
uint32_t FindCut(Parts parts, const SegmentBound::DataType& bounds) {
  constexpr uint32_t kMaxParts = MakeMatrix::kMaxParts;
  if (parts.size() <= kMaxParts) return static_cast<uint32_t>(parts.size());
  uint32_t cut = kMaxParts;
  for (uint32_t i = kMaxParts / 2; i < kMaxParts; ++i) {
    if (Gap(parts[i - 1], parts[i], bounds) > Gap(parts[cut - 1], parts[cut], bounds)) cut = i;
  }
  return cut;
}

}  // namespace

Result MakeMatrix::Run(Context* context, Trace&, FeatureMap& map, MutableArray<CellMatrix>& matrices) {
  const auto* groups = map.Find<SortPart>();
  if (groups == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  int32_t last_stroke = -1;
  for (const auto& group : *groups) {
    for (const Part& part : group) last_stroke = std::max(last_stroke, part.index);
  }
  const bool single_character = context->languages.single_character;
  // A single character has all strokes, so that nothing else overlaps it.
  const auto* bounds = FindArray<SegmentBound>(map, last_stroke + 1);
  const auto* overlaps = single_character ? nullptr : FindArray<OverLapValue>(map, last_stroke + 1);
  if (bounds == nullptr || (!single_character && overlaps == nullptr)) return KAVRIN_FAIL(kInvalidArgument);

  matrices.Clear();
  if (!matrices.Reserve(groups->size())) return kOutOfMemory;
  for (const auto& group : *groups) {
    Parts rest(group.begin(), group.size());
    uint32_t before = 0;
    bool continues_word = false;
    do {
      const auto count = single_character ? static_cast<uint32_t>(rest.size()) : FindCut(rest, *bounds);
      if (!matrices.Resize(matrices.size() + 1)) return kOutOfMemory;
      CellMatrix& matrix = matrices.back();
      matrix.continues_word = continues_word;
      const bool filled = single_character ? FillCell(rest, *bounds, matrix)
                                           : FillMatrix(rest.first(count), before, {*bounds, *overlaps}, matrix);
      if (!filled) return kOutOfMemory;
      // A group may hold the words of a line.
      continues_word = count < rest.size() &&
                       (context->space_width <= 0 || Gap(rest[count - 1], rest[count], *bounds) < context->space_width);
      rest = rest.subspan(count);
      before += count;
    } while (!rest.empty());
  }
  return kSuccess;
}

bool MakeMatrix::FillCell(Parts parts, const SegmentBound::DataType& bounds, CellMatrix& matrix) {
  if (parts.empty()) return true;
  if (!matrix.Resize(1)) return false;
  Cell& cell = matrix.At(0, 0);
  cell.bound = bounds[parts[0].index];
  for (const Part& part : parts) cell.bound = cell.bound.Union(bounds[part.index]);
  return MergeParts(parts, 0, cell);
}

bool MakeMatrix::FillMatrix(Parts parts, uint32_t before, const Strokes& strokes, CellMatrix& matrix) const {
  const auto& [bounds, overlaps] = strokes;
  const auto count = static_cast<uint32_t>(parts.size());
  MutableArray<bool> joined;
  if (!matrix.Resize(count) || !FindJoints(parts, bounds, joined)) return false;
  for (uint32_t i = 0; i < count; ++i) {
    Rect bound = bounds[parts[i].index];
    for (uint32_t j = i; j < count && j - i < max_parts_; ++j) {
      bound = bound.Union(bounds[parts[j].index]);
      // Longer cells of the row would hardly be higher.
      if (j - i >= 2 && IsTooWide(bound)) break;

      const Parts span = parts.subspan(i, j - i + 1);
      const int32_t penalty = MergePenalty(span, overlaps);
      if (penalty > max_penalty_) continue;
      if (i < j && bound.Height() >= kTall && HasGap(span, bounds, bound, max_gap_) && !AreDots(span, bounds)) continue;
      Cell& cell = matrix.At(i, j);
      if (!MergeParts(span, before, cell)) return false;
      cell.bound = bound;
      const int32_t parted = kParted * (joined[i] + joined[j + 1]);
      cell.penalty =
          std::max({penalty * overlap_percent_ / 100, parted, HasGap(span, bounds, bound, kClearGap) ? kApart : 0});
    }
  }
  return true;
}

}  // namespace kavrin::hwr
