#include "hangul/strokeorder.h"

#include <algorithm>

#include "common/bounds.h"
#include "common/geometry.h"

namespace umber {
namespace {

struct Line {
  int first, end;  // points
  tagKAVRECT box;
  bool is_straight;
  bool is_leg;  // hangs from the end of a level line, as in ㄱ

  int x() const { return (box.nLeft + box.nRight) / 2; }
  int y() const { return (box.nTop + box.nBottom) / 2; }
  bool IsLevel() const { return is_straight && box.Width() > 2 * box.Height(); }
  bool IsUpright() const { return is_straight && box.Height() > 2 * box.Width(); }
};

// Turns a level line rightward, an upright one downward.
Line TakeLine(tagKAVINKC& ink, int stroke) {
  constexpr int kStraight = 70;  // percent of the way that lead from the start to the end
  Line line{ink.unStrokeEnd[stroke], ink.unStrokeEnd[stroke + 1], {}, false, false};
  PREP_GetBoundingRectangle(ink.udPoints, line.first, line.end, line.box);
  tagKAVPOINT* const start = ink.udPoints + line.first;
  tagKAVPOINT* const end = ink.udPoints + line.end;
  int64_t way = 0;
  for (const tagKAVPOINT* p = start + 1; p < end; ++p) way += newGetPointDist(p[-1], *p);
  line.is_straight = int64_t{100} * newGetPointDist(*start, end[-1]) >= kStraight * way;
  if ((line.IsLevel() && start->x > end[-1].x) || (line.IsUpright() && start->y > end[-1].y)) std::reverse(start, end);
  return line;
}

class Syllable {
 public:
  explicit Syllable(const tagKAVINKC& ink) {
    PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, box_);
    width_ = box_.Width() + 1;
    height_ = box_.Height() + 1;
  }

  // Whether a line goes on from where an earlier one ends.
  bool Continues(const tagKAVINKC& ink, const Line& line, const Line& earlier) const {
    constexpr int kNear = 10;  // parts of the syllable
    const int gap = newGetPointDist(ink.udPoints[earlier.end - 1], ink.udPoints[line.first]);
    return earlier.IsLevel() && kNear * gap < std::max(width_, height_);
  }

  // Whether a line belongs before one that was written earlier.
  bool IsLate(const Line& line, const Line& earlier) const {
    if (IsStem(earlier)) return IsTickOfStem(line, earlier);
    return IsBar(earlier) && !IsStem(line) && IsTickOnBar(line, earlier);
  }

 private:
  bool IsStem(const Line& line) const {
    return line.IsUpright() && !line.is_leg && 100 * line.box.Height() > 45 * height_ &&
           2 * (line.x() - box_.nLeft) > width_;
  }
  bool IsBar(const Line& line) const { return line.IsLevel() && 2 * line.box.Width() > width_; }

  // Or another stem, or the bar of a composite vowel: what stands to the left, and not so low as a final consonant.
  bool IsTickOfStem(const Line& line, const Line& stem) const {
    const int gap = IsStem(line) ? width_ / 20 : 0;
    return line.x() + gap < stem.x() && line.y() > stem.box.nTop && line.y() < stem.box.nBottom - height_ / 20;
  }
  bool IsTickOnBar(const Line& line, const Line& bar) const {
    return line.is_straight && 2 * line.box.Width() <= bar.box.Width() && line.box.nLeft >= bar.box.nLeft &&
           line.box.nRight <= bar.box.nRight && line.y() < bar.y() && line.box.nBottom < bar.y() + height_ / 10;
  }

  tagKAVRECT box_;
  int width_, height_;
};

}  // namespace

void ORDER_SettleVowel(tagKAVINKC& ink) {
  const Syllable syllable(ink);
  Line lines[kMaxCompactStrokes];
  bool is_moved = false;
  for (int i = 0; i < ink.nStrokes; ++i) {
    lines[i] = TakeLine(ink, i);
    lines[i].is_leg =
        std::any_of(lines, lines + i, [&](const Line& earlier) { return syllable.Continues(ink, lines[i], earlier); });
    int place = 0;
    while (place < i && !syllable.IsLate(lines[i], lines[place])) ++place;
    is_moved |= place < i;
    std::rotate(lines + place, lines + i, lines + i + 1);
  }
  if (!is_moved) return;
  static tagKAVINKC written;
  written = ink;
  int points = 0;
  for (int i = 0; i < ink.nStrokes; ++i) {
    std::copy(written.udPoints + lines[i].first, written.udPoints + lines[i].end, ink.udPoints + points);
    points += lines[i].end - lines[i].first;
    ink.unStrokeEnd[i + 1] = static_cast<uint16_t>(points);
  }
}

}  // namespace umber
