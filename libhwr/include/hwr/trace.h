#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

#include "porting/array.h"
#include "porting/math.h"

namespace kavrin::hwr {

// An ink point, y growing downward. z is 0 for writing and the erase thickness in erase strokes.
struct Point {
  int32_t x;
  int32_t y;
  int32_t z;
  friend bool operator==(const Point&, const Point&) = default;
};

// Bounds are inclusive: the smallest and largest coordinates of what they hold.
struct Rect {
  int32_t left;
  int32_t top;
  int32_t right;
  int32_t bottom;

  Point GetCenter() const {
    return {static_cast<int32_t>((int64_t{left} + right) / 2), static_cast<int32_t>((int64_t{top} + bottom) / 2), 0};
  }
  int64_t Width() const { return int64_t{right} - left; }
  int64_t Height() const { return int64_t{bottom} - top; }
  // The smallest rectangle around both.
  Rect Union(const Rect& other) const {
    return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
            std::max(bottom, other.bottom)};
  }
  friend bool operator==(const Rect&, const Rect&) = default;
};

// An ink: the points of all strokes in one array, each stroke closed by a pen-up mark. A mark is a point whose x is
// kAttribMark and whose y holds attribute bits. Marks are elements like others and count in every index.
template <typename P>
class TraceBase : public MutableArray<P> {
 public:
  static constexpr int32_t kAttribMark = 0x7fffffff;

  // Attribute bits of a mark. One with none of them closes nothing.
  static constexpr int32_t kEndStroke = 1;
  static constexpr int32_t kEndErase = 8;
  static constexpr int32_t kEndLine = 16;

  // Masks to cut a trace with: every mark, the ends of writing strokes, lines.
  static constexpr int32_t kAnyMark = -1;

  // A view of consecutive elements. A stroke's range leaves out the mark that closes it, which stands at `end`.
  template <typename Pointer>
  struct RangeBase {
    Pointer begin_;
    Pointer end_;

    Pointer begin() const { return begin_; }
    Pointer end() const { return end_; }
    uint32_t size() const { return static_cast<uint32_t>(end_ - begin_); }
    bool empty() const { return begin_ == end_; }
  };

  static bool IsMark(const P& p) { return p.x == kAttribMark; }
  static P Mark(int32_t attribute) { return {kAttribMark, attribute, 0}; }
  static bool EndsWriting(const P& p) { return IsMark(p) && (p.y & kEndStroke) != 0; }
  // A computed x as a point's. The largest 32-bit value would make it a mark.
  static int32_t ClampX(int64_t x) { return std::min(ClampToInt32(x), kAttribMark - 1); }

  // The box of the range's points. (0,0,0,0) for an empty range; the whole 32-bit plane for one of marks only.
  template <typename Pointer>
  static bool GetBound(const RangeBase<Pointer>& range, Rect& box) {
    if (range.empty()) {
      box = {0, 0, 0, 0};
      return true;
    }
    constexpr int32_t kMin = std::numeric_limits<int32_t>::min();
    constexpr int32_t kMax = std::numeric_limits<int32_t>::max();
    Rect b{kMax, kMax, kMin, kMin};
    bool found = false;
    for (const P& p : range) {
      if (IsMark(p)) continue;
      found = true;
      b = {std::min(b.left, p.x), std::min(b.top, p.y), std::max(b.right, p.x), std::max(b.bottom, p.y)};
    }
    box = found ? b : Rect{kMin, kMin, kMax, kMax};
    return true;
  }

  template <typename Pointer>
  static bool HasPoints(const RangeBase<Pointer>& range) {
    return !std::all_of(range.begin(), range.end(), IsMark);
  }
  // As GetBound, but (0,0,0,0) for marks only too.
  template <typename Pointer>
  static Rect GetPointBound(const RangeBase<Pointer>& range) {
    Rect box{0, 0, 0, 0};
    if (HasPoints(range)) GetBound(range, box);
    return box;
  }

  // The writing strokes.
  int32_t CountStrokes() const { return static_cast<int32_t>(std::count_if(this->begin(), this->end(), EndsWriting)); }

  RangeBase<P*> All() { return {this->begin(), this->end()}; }
  RangeBase<const P*> All() const { return {this->begin(), this->end()}; }

  // Moves all points so that their box begins at origin; answers what was subtracted from each. A trace of marks only
  // isn't moved.
  P Move(P origin) {
    Rect box;
    GetBound(All(), box);
    if (!this->empty() && !HasPoints(All())) return {0, 0, 0};
    const int64_t dx = int64_t{box.left} - origin.x;
    const int64_t dy = int64_t{box.top} - origin.y;
    for (P& p : *this) {
      if (IsMark(p)) continue;
      p.x = ClampX(p.x - dx);
      p.y = ClampToInt32(p.y - dy);
    }
    return {ClampToInt32(dx), ClampToInt32(dy), 0};
  }
};

// The strokes of a trace: ranges in trace order, cut at the marks whose attribute shares a bit with `mask`. They stay
// valid while the trace keeps its storage.
//
// Three things to know: the first point never cuts, so a leading mark stays inside the first range; two cutting marks
// in a row give an empty range; the last point of a trace that no mark closes belongs to no range.
template <typename Trace, typename Range>
class SegmentBase : public MutableArray<Range> {
 public:
  SegmentBase(Trace& trace, int32_t mask) : mask_(mask) {
    if (trace.size() < 2) return;
    auto* start = trace.begin();
    auto* const last = trace.end() - 1;
    for (auto* p = start + 1; p <= last; ++p) {
      const bool cuts = Trace::IsMark(*p) && (p->y & mask) != 0;
      if (!cuts && p != last) continue;
      if (!this->PushBack(Range{start, p})) {
        complete_ = false;
        return;
      }
      start = p + 1;
    }
  }

  int32_t mask() const { return mask_; }
  // False when strokes are missing at the end for want of memory.
  bool complete() const { return complete_; }

 private:
  int32_t mask_;
  bool complete_ = true;
};

using Trace = TraceBase<Point>;
using Range = Trace::RangeBase<Point*>;
using ConstRange = Trace::RangeBase<const Point*>;
using Segment = SegmentBase<Trace, Range>;
using ConstSegment = SegmentBase<const Trace, ConstRange>;

}  // namespace kavrin::hwr
