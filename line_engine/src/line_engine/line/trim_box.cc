/*
 * Shrinks the box of a stroke to where most of its ink is, in two independent ways. FindBodyEdges
 * cuts fixed shares off a stroke with few turns, going by the shape of its box; for others it
 * moves a line inward from each side until the line meets enough ink. CenterBox needs no ink, only
 * the mean of the points, and pulls in the edge that is too far from it.
 */
#include "line_engine/line/trim_box.h"

#include <algorithm>
#include <cstdlib>

#include "line_engine/base.h"

namespace line_engine {

namespace {

constexpr int kStep = 24;  // squared, between the points that tell directions

int SquaredDistance(const InkPoint& a, const InkPoint& b) {
  // Wide numbers keep the squares from overflowing. The cap is one above kStep, so comparing with
  // kStep still comes out right, but the result is no real distance beyond that.
  const int64_t dx = b.X() - a.X(), dy = b.Y() - a.Y();
  return static_cast<int>(std::min<int64_t>(dx * dx + dy * dy, kStep + 1));
}

// At most three turns.
bool IsSimple(const InkPoint* first, const InkPoint* end) {
  const InkPoint* anchor = first;
  // A stroke that never gets away from its first point has no direction to start from, and counts
  // as simple.
  const InkPoint* p = std::find_if(first, end, [&](const InkPoint& q) { return SquaredDistance(*first, q) > kStep; });
  if (p == end) return true;
  int direction = Direction(p->X() - first->X(), p->Y() - first->Y(), 32);
  int turn = 0, turns = 0;
  for (anchor = p++; p < end; p++) {
    // Points too near to the anchor are passed over, as their direction would be mostly jitter.
    // The last one is measured however near it is, so that the end of the stroke counts.
    if (SquaredDistance(*anchor, *p) <= kStep && p + 1 != end) continue;
    const int next = Direction(p->X() - anchor->X(), p->Y() - anchor->Y(), 32);
    // Small changes add up over several steps, so a wide curve makes turns as well as a sharp
    // corner does.
    turn += Angle(direction, next, 32);
    anchor = p;
    direction = next;
    if (turn > 5) {
      turns++;
      turn = 0;
    }
  }
  return turns <= 3;
}

InkBox TrimSimple(const Block& block) {
  InkBox box = block.box;
  const int w = box.Width(), h = box.Height(), near = block.near_size;
  const auto raise = [](int16_t& edge, int by, int limit) { edge = static_cast<int16_t>(std::min(edge + by, limit)); };
  const auto lower = [](int16_t& edge, int by, int limit) { edge = static_cast<int16_t>(std::max(edge - by, limit)); };
  // A box 20 wide and 100 high loses 20 at the bottom and nothing at the sides. A square one, or
  // one whose longer side is under half of near_size, stays as it is unless it is this narrow or
  // flat.
  if (h >= 3 * w) {
    lower(box.bottom, h / 5, box.top);
  } else if (3 * h <= w) {
    raise(box.left, w / 5, box.right);
    lower(box.right, w / 5, box.left);
  } else if (h > w && 2 * h >= near) {
    raise(box.left, w / 4, box.right);
    lower(box.bottom, h / 4, box.top);
  } else if (h < w && 2 * w >= near) {
    lower(box.right, w / 4, box.left);
    lower(box.bottom, h / 4, box.top);
  }
  return box;
}

enum Side { kLeft, kRight, kTop, kBottom };

// Moves a line from one side of the box into it. A stroke looks the same to the line between the places of two points,
// so only those are visited.
class EdgeSearch {
 public:
  // Multiplied by step_, a difference is positive towards the inside of the box for all four
  // sides, so the search needs no cases. It relies on the order of Side: left and right come
  // before kTop.
  EdgeSearch(const InkPoint* first, const InkPoint* end, Side side)
      : first_(first), end_(end), vertical_(side <= kTop - 1), step_(side == kLeft || side == kTop ? 1 : -1) {}

  int Find(int edge, int limit) const {
    Crossing last = Look(edge);
    if (last.times > 1 || (limit - edge) * step_ <= 1) return edge;
    for (int at = Next(edge); (limit - at) * step_ > 0; at = Next(at)) {
      const Crossing next = Look(at);
      // Stops just before the line that meets the ink twice, or that leaves over five more
      // segments outside than the line before it. Without either, the edge ends one short of the
      // limit.
      if (next.times > 1 || next.outside > last.outside + 5) return at - step_;
      last = next;
    }
    return limit - step_;
  }

 private:
  struct Crossing {
    int outside = 0;  // segments that begin or end on the line or outside of it
    int times = 0;
  };

  int Across(const InkPoint& p) const { return vertical_ ? p.X() : p.Y(); }
  int Along(const InkPoint& p) const { return vertical_ ? p.Y() : p.X(); }

  Crossing Look(int at) const {
    Crossing crossing;
    int place = 0;
    const InkPoint* counted = nullptr;
    for (const InkPoint* p = first_; p + 1 < end_; p++) {
      const int a = (Across(p[0]) - at) * step_, b = (Across(p[1]) - at) * step_;
      crossing.outside += a <= 0 || b <= 0;
      if ((a > 0) - (a < 0) == (b > 0) - (b < 0)) continue;
      const int middle = (Along(p[0]) + Along(p[1])) / 2;
      // Crossings close to each other are one, such as the two segments that meet in a point on
      // the line. With crossings at 100, 105 and 120 within a few segments, the second joins the
      // first, and the third counts because it is 15 from the second.
      if (!counted || std::abs(middle - place) > 8 || p - counted > 8) {
        crossing.times++;
        counted = p;
      }
      place = middle;
    }
    return crossing;
  }

  int Next(int at) const {
    int nearest = 1 << 16;
    for (const InkPoint* p = first_; p < end_; p++) {
      // At least 1, or a line on a point would stay there. With points at 10 and 17, a line at 10
      // goes on to 11, 17 and 18. When no point is left, the huge step ends the search.
      const int distance = (Across(*p) - at) * step_;
      if (distance >= 0) nearest = std::min(nearest, std::max(distance, 1));
    }
    return at + nearest * step_;
  }

  const InkPoint *first_, *end_;
  bool vertical_;
  int step_;
};

}  // namespace

InkBox FindBodyEdges(const InkPoint* ink, const StrokeSpan& stroke, const Block& block) {
  const InkPoint *const first = ink + stroke.first, *const end = ink + stroke.end;
  if (IsSimple(first, end)) return TrimSimple(block);
  const InkBox& box = block.box;
  const int w = box.Width(), h = box.Height();
  const auto find = [&](Side side, int edge, int limit) {
    return static_cast<int16_t>(EdgeSearch(first, end, side).Find(edge, limit));
  };
  // Each side is searched in the full box. A quarter from one side and a third from the other
  // leave the edges apart.
  return {find(kLeft, box.left, box.left + w / 4), find(kTop, box.top, box.top + h / 4),
          find(kRight, box.right, box.right - w / 3), find(kBottom, box.bottom, box.bottom - h / 3)};
}

InkBox CenterBox(const InkBox& box, int mean_x, int mean_y) {
  const auto center = [](int16_t& low, int16_t& high, int mean) {
    const int off = mean - ((low + high) >> 1);
    // An edge moves only when the mean is off the middle by more than an eighth of the extent.
    // From 0 to 100, a mean of 40 changes nothing, while 30 brings the upper edge down to 60. A
    // mean outside the box leaves no extent at all.
    if (high - low >= std::abs(8 * off)) return;
    if (off < 0) {
      high = static_cast<int16_t>(std::max<int>(2 * mean - low, low));
    } else {
      low = static_cast<int16_t>(std::min<int>(2 * mean - high, high));
    }
  };
  InkBox even = box;
  center(even.left, even.right, mean_x);
  center(even.top, even.bottom, mean_y);
  return even;
}

}  // namespace line_engine
