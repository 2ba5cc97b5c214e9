#include "libhwr/blocksegmentation.h"

#include <limits>

// Every stroke begins as a group of its own. Neighbours in writing order are merged, the nearest first, while they are
// near for the size of a character and the result isn't too large for one. That size grows with the groups.
namespace kavrin::hwr::korean {
namespace {

constexpr int64_t kMaxDistance = 28;  // percent of a character
constexpr int kMaxUnits = 16;         // strokes of a syllable

class BlockSegmentation {
 public:
  explicit BlockSegmentation(int size) : size_(size) {}

  bool Run(const Trace& trace, MutableArray<umber::tagBasicBlock>& blocks) {
    blocks.Resize(0);
    if (!MakeUnitBlock(trace) || !blocks.Reserve(groups_.size())) return false;
    if (size_ == 0) UpdateCharSize();
    if (size_ != 0) GroupBlocks();
    for (const BlockGroup& group : groups_) {
      const auto clamp = [](int32_t v) { return static_cast<int16_t>(std::clamp(v, -32768, 32767)); };
      const Rect& box = group.box;
      blocks.PushBack(
          {group.first, group.end, {clamp(box.top), clamp(box.left), clamp(box.right), clamp(box.bottom)}, 0});
    }
    return true;
  }

 private:
  struct UnitBlock {  // a stroke
    int64_t x, y;     // mean of its points
  };
  struct BlockGroup {
    Rect box;
    int first, end;  // units
    bool mergeable;  // with the group behind it
  };

  // Strokes without points don't count.
  bool MakeUnitBlock(const Trace& trace) {
    const auto strokes = static_cast<size_t>(std::count_if(trace.begin(), trace.end(), Trace::IsMark)) + 1;
    if (!units_.Reserve(strokes) || !groups_.Reserve(strokes) || !sizes_.Reserve(strokes)) return false;
    const Point* const end = trace.end();
    for (const Point* p = trace.begin(); p != end; ++p) {
      const Point* const first = p;
      int64_t x = 0;
      int64_t y = 0;
      for (; p != end && !Trace::IsMark(*p); ++p) {
        x += p->x;
        y += p->y;
      }
      if (p != first) {
        const int unit = static_cast<int>(units_.size());
        units_.PushBack({x / (p - first), y / (p - first)});
        groups_.PushBack({Trace::GetPointBound(ConstRange{first, p}), unit, unit + 1, true});
      }
      if (p == end) break;
    }
    return true;
  }

  void GroupBlocks() {
    for (;;) {
      int64_t least = kMaxDistance + 1;
      uint32_t nearest = 0;
      for (uint32_t i = 0; i + 1 < groups_.size(); ++i) {
        if (!groups_[i].mergeable) continue;
        const int64_t distance = GetGroupDistance(groups_[i], groups_[i + 1]);
        if (distance >= least) continue;
        least = distance;
        nearest = i;
      }
      if (least > kMaxDistance) return;
      if (!MergeGroup(groups_[nearest], groups_[nearest + 1])) {
        groups_[nearest].mergeable = false;
        continue;
      }
      UpdateCharSize();
      std::move(groups_.begin() + nearest + 2, groups_.end(), groups_.begin() + nearest + 1);
      groups_.Resize(groups_.size() - 1);
    }
  }

  // The size of the larger groups, when it is more than was thought.
  void UpdateCharSize() {
    sizes_.Resize(0);
    for (const BlockGroup& group : groups_) {
      const int64_t w = group.box.Width();
      const int64_t h = group.box.Height();
      sizes_.PushBack((2 * std::max(w, h) + std::min(w, h)) / 3);
    }
    if (sizes_.empty()) return;
    std::sort(sizes_.begin(), sizes_.end());
    const uint32_t from = 2 * sizes_.size() / 3;
    int64_t sum = 0;
    for (uint32_t i = from; i < sizes_.size(); ++i) sum += sizes_[i];
    const int64_t mean = sum / (sizes_.size() - from);
    if (mean > size_) size_ = (5 * mean + size_) / 6;
  }

  // In percent of a character. A stroke farther right may begin the next one, and nobody goes back up for the next.
  int64_t GetGroupDistance(const BlockGroup& a, const BlockGroup& b) const {
    int64_t least = std::numeric_limits<int32_t>::max();
    for (int i = a.first; i < a.end; ++i) {
      for (int k = b.first; k < b.end; ++k) {
        const int64_t dx = units_[i].x - units_[k].x;
        const int64_t dy = units_[i].y - units_[k].y;
        const int64_t vertical = dy >= 1 ? 3 * dy : -dy / 4 / (dx >= 1 ? 2 : 1);
        const int64_t horizontal = dx >= 0 ? dx / 3 : -9 * dx / 2;
        least = std::min(least, vertical + horizontal);
      }
    }
    const int64_t side = std::max({a.box.Width(), a.box.Height(), b.box.Width(), b.box.Height(), int64_t{1}});
    const int64_t weight = std::clamp<int64_t>(100 * side / size_, 50, 200);
    const int64_t taller = std::max<int64_t>(a.box.Union(b.box).Height() - side, 0);
    const int64_t overlap = int64_t{std::min(a.box.right, b.box.right)} - std::max(a.box.left, b.box.left);
    return weight * (least * 100 / size_) / 100 - overlap * 100 / size_ * 8 / 5 - taller * 100 / size_ / 5;
  }

  bool MergeGroup(BlockGroup& a, const BlockGroup& b) const {
    const Rect box = a.box.Union(b.box);
    const int64_t w = box.Width();
    const int64_t h = box.Height();
    if (h > 3 * size_ || w > 3 * size_) return false;
    // Two large groups side by side are two characters, unless they overlap.
    if (2 * std::max(w, h) > size_ && size_ > 10 * (int64_t{a.box.right} - b.box.left) && w > 2 * h) return false;
    if (b.end - a.first > kMaxUnits) return false;
    a.box = box;
    a.end = b.end;
    return true;
  }

  int64_t size_;
  MutableArray<UnitBlock> units_;
  MutableArray<BlockGroup> groups_;
  MutableArray<int64_t> sizes_;
};

}  // namespace
}  // namespace kavrin::hwr::korean

namespace umber {

bool Korean_BlockSegmentation(const kavrin::hwr::Trace& trace, int size, BlockList& blocks) {
  return kavrin::hwr::korean::BlockSegmentation(size).Run(trace, blocks);
}

}  // namespace umber
