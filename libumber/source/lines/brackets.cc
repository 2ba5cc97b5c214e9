#include "lines/brackets.h"

#include <algorithm>
#include <cstdlib>
#include <span>

namespace umber {
namespace {

// How far a stroke bends to the right of the line between its ends, in percent of that line's length; below 0 to the
// left, and 0 when it does neither, or has its bend near an end like a 7.
int GetBow(std::span<const tagKAVPOINT> stroke) {
  constexpr int kLeast = 6;
  constexpr int kMostOther = 5;
  constexpr int kNearEnd = 15;
  tagKAVPOINT top = stroke.front();
  tagKAVPOINT bottom = stroke.back();
  if (top.y > bottom.y) std::swap(top, bottom);
  const int64_t dx = bottom.x - top.x;
  const int64_t dy = bottom.y - top.y;
  if (dy == 0) return 0;
  int64_t right = 0, left = 0;
  int right_place = 0, left_place = 0;
  for (const tagKAVPOINT& p : stroke) {
    const int64_t bow = 100 * ((p.x - top.x) * dy - (p.y - top.y) * dx) / (dx * dx + dy * dy);
    const int place = static_cast<int>(100 * (p.y - top.y) / dy);
    if (bow > right) {
      right = bow;
      right_place = place;
    }
    if (-bow > left) {
      left = -bow;
      left_place = place;
    }
  }
  const auto is_in_middle = [](int place) { return place >= kNearEnd && place <= 100 - kNearEnd; };
  if (right >= kLeast && left < kMostOther && is_in_middle(right_place)) return static_cast<int>(right);
  if (left >= kLeast && right < kMostOther && is_in_middle(left_place)) return -static_cast<int>(left);
  return 0;
}

}  // namespace

bool AreRoundBrackets(const SpanReader& reader, int first, int last) {
  if (last - first < 2) return false;
  for (const int stroke : {first, last}) {
    const tagKAVRECT& box = reader.Box(stroke);
    if (4 * box.Width() > 3 * box.Height() || 5 * box.Height() < 3 * reader.height()) return false;
  }
  const tagKAVINK& ink = reader.ink();
  const auto points = [&ink](int stroke) {
    return std::span(ink.udPoints + ink.unStrokeEnd[stroke], ink.udPoints + ink.unStrokeEnd[stroke + 1]);
  };
  return GetBow(points(first)) < 0 && GetBow(points(last)) > 0;
}

}  // namespace umber
