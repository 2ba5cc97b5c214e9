#pragma once

#include "hwr/feature/writingpoints.h"

namespace kavrin::hwr {

// Finds steps, the lines from a stroke's point to its next one, by their place. Step k begins at point number k. Boxes
// around stretches of 8, 64, 512 ... steps let a search pass over all that lies elsewhere.
class StepTree {
 public:
  // Strokes with fewer points are left out.
  StepTree(const WritingPoints& points, uint32_t min_points) {
    // Around nothing: no box touches it, and it adds nothing to a box around it.
    constexpr Rect kNothing = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    size_t size = points.size();
    for (size_t n = size; n > 1; n = Parents(n)) size += Parents(n);
    if (!boxes_.Reserve(size) || !boxes_.Resize(size, kNothing)) return;

    const std::span<const Point> all = points.all();
    for (uint32_t i = 0; i < points.strokes(); ++i) {
      if (points[i].size() < min_points) continue;
      for (uint32_t k = points.first(i); k + 1 < points.first(i + 1); ++k) {
        boxes_[k] = {std::min(all[k].x, all[k + 1].x), std::min(all[k].y, all[k + 1].y),
                     std::max(all[k].x, all[k + 1].x), std::max(all[k].y, all[k + 1].y)};
      }
    }
    uint32_t level = 0;
    levels_[0] = 0;
    for (size_t n = points.size(); n > 1; n = Parents(n)) {
      levels_[level + 1] = levels_[level] + static_cast<uint32_t>(n);
      for (size_t k = 0; k < n; ++k) {
        const Rect& box = boxes_[levels_[level] + k];
        Rect& around = boxes_[levels_[level + 1] + (k >> kBits)];
        around = around.Union(box);
      }
      ++level;
    }
    top_ = level;
    complete_ = true;
  }

  bool complete() const { return complete_; }

  // The first step from `first` up to, not including, `last` that test(step) accepts; `last` without any. Only steps
  // whose own box and all boxes around it pass may_hold(box) are tested.
  template <typename MayHold, typename Test>
  uint32_t Find(uint32_t first, uint32_t last, MayHold may_hold, Test test) const {
    uint32_t level = top_;
    for (uint32_t k = first; k < last;) {
      const uint32_t box = k >> (kBits * level);
      if (may_hold(boxes_[levels_[level] + box])) {
        if (level > 0) {
          --level;
          continue;
        }
        if (test(k)) return k;
      }
      k = (box + 1) << (kBits * level);
      // As far up as a box begins here.
      while (level < top_ && (k & ((1u << (kBits * (level + 1))) - 1)) == 0) ++level;
    }
    return last;
  }

 private:
  static constexpr uint32_t kBits = 3;
  static constexpr uint32_t kMaxLevels = 32 / kBits + 2;

  static size_t Parents(size_t n) { return (n + (1 << kBits) - 1) >> kBits; }

  // Level by level: the steps' boxes, then those around 8 of the level before.
  MutableArray<Rect> boxes_;
  uint32_t levels_[kMaxLevels] = {};
  uint32_t top_ = 0;
  bool complete_ = false;
};

}  // namespace kavrin::hwr
