// Blocks in writing order are groups, each a piece of a line: where the pen jumps, the next one begins. A group that
// doesn't go on to the right of what stands before it is moved there.

#include <algorithm>
#include <cstdlib>

#include "line_engine/line/blocks.h"

namespace line_engine {

namespace {

// Starts inside out, so that the first point sets all four sides. Without points it stays that
// way.
struct Bounds {
  int left = 1 << 16, top = 1 << 16, right = -1, bottom = -1;
};

Bounds BoundsOf(const InkPoint* first, const InkPoint* end) {
  Bounds b;
  for (const InkPoint* p = first; p < end; p++) {
    if (p->IsMark()) continue;
    b = {std::min(b.left, p->X()), std::min(b.top, p->Y()), std::max(b.right, p->X()), std::max(b.bottom, p->Y())};
  }
  return b;
}

// Far to the left, or far above.
bool IsJump(const InkBox& before, const InkBox& next, const InkBox& group, int size, bool last) {
  // Y grows downwards. At a size of 30, the next top must be 20 or more above the bottom of the
  // block before, the next bottom more than 20 above its top, and the centers of group and block
  // at least 15 apart. For the last block its bottom is measured from the bottom before, which
  // makes a jump likelier.
  const int up = next.top - before.bottom, whole_up = next.bottom - (last ? before.bottom : before.top);
  const int off = std::abs(group.top + group.bottom - next.top - next.bottom);
  if (up < 0 && -3 * up >= 2 * size && -3 * whole_up > 2 * size && off >= size) return true;
  const int left = next.left - before.right, whole_left = next.right - before.left;
  return -left > 2 * size && -3 * whole_left > 2 * size;
}

void MoveBehind(const Bounds& before, InkPoint* first, InkPoint* end, int size) {
  const Bounds group = BoundsOf(first, end);
  const int x = (group.left + group.right) / 2, y = (group.top + group.bottom) / 2;
  // Leaves a gap of about half a size and levels the centers. With 100 as the right edge before, a
  // group from 10 to 50 and a size of 20, dx is 100 - 30 + 30 = 100, and the group starts at 110.
  const int dx = before.right - x + (group.right + size + 1 - group.left) / 2,
            dy = (before.top + before.bottom) / 2 - y;
  constexpr int kLargest = 32766;
  // A group moves as a whole or not at all, since a clipped coordinate would bend its strokes.
  if (group.left + dx < 0 || group.top + dy < 0 || group.right + dx > kLargest || group.bottom + dy > kLargest) return;
  // These are sums of two edges, so distances between centers count twice. The group stays if its
  // center lies to the right at less than 30 degrees from level and less than 3/4 of a size away.
  const int64_t right = group.left + group.right - before.left - before.right;
  const int64_t down = group.top + group.bottom - before.top - before.bottom;
  const bool goes_on =
      right >= 1 && right * right > 3 * down * down && 2 * right < 3 * size && 2 * std::abs(down) < 3 * size;
  if (goes_on) return;
  for (InkPoint* p = first; p < end; p++) {
    if (!p->IsMark()) *p = {static_cast<uint16_t>(p->X() + dx), static_cast<uint16_t>(p->Y() + dy)};
  }
}

}  // namespace

void Blocks::JoinLines(InkPoint* ink) const {
  int start = 0;
  // The round at count_ has no block of its own; it closes the last group.
  for (int i = 1; i <= count_; i++) {
    if (i < count_) {
      const InkBox &before = blocks_[i - 1].box, &next = blocks_[i].box;
      const bool goes_on = next.left - before.right < typical_size_ && next.top - before.bottom < typical_size_ &&
                           !IsJump(before, next, UnionBox(start, i - 1), typical_size_, i + 1 == count_);
      if (goes_on) continue;
    }
    if (start) {
      const StrokeSpan group = PointsOf(start, i - 1);
      // The bounds are taken from the ink, so they include groups that were already moved. Jumps
      // are judged by the blocks' boxes, which stay as they were.
      MoveBehind(BoundsOf(ink, ink + group.first), ink + group.first, ink + group.end, typical_size_);
    }
    start = i;
  }
}

}  // namespace line_engine
