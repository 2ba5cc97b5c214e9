#pragma once

#include <algorithm>
#include <span>

#include "hwr/trace.h"

namespace kavrin::hwr {

// The points of a trace without its marks. Stroke ranges may hold marks that cut nothing, and may be empty; whoever
// counts or numbers points goes through this class, so that all per-point results agree.
//
//   const WritingPoints points(trace, strokes);
//   if (!points.complete()) ...  // no memory
//   for (uint32_t i = 0; i < points.strokes(); ++i) Measure(points[i]);
//
// Numbers run from 0 over the whole trace: stroke i has first(i) to first(i + 1) - 1. A last point that belongs to no
// stroke has a number too.
class WritingPoints {
 public:
  template <typename Strokes>
  WritingPoints(const Trace& trace, const Strokes& strokes) {
    if (!points_.Reserve(trace.size()) || !first_.Reserve(strokes.size() + size_t{1})) return;
    const Point* rest = trace.begin();
    for (const auto& stroke : strokes) {
      first_.PushBack(points_.size());
      Add(stroke.begin(), stroke.end());
      rest = stroke.end();
    }
    first_.PushBack(points_.size());
    Add(rest, trace.end());
  }

  // False without memory; there are no strokes and points then.
  bool complete() const { return !first_.empty(); }
  uint32_t strokes() const { return first_.empty() ? 0 : first_.size() - 1; }
  // Of all strokes, and of the trace's unclosed rest.
  uint32_t size() const { return points_.size(); }
  uint32_t first(uint32_t stroke) const { return first_[stroke]; }

  std::span<const Point> all() const { return {points_.begin(), points_.end()}; }
  std::span<const Point> operator[](uint32_t stroke) const {
    return {points_.begin() + first_[stroke], points_.begin() + first_[stroke + 1]};
  }

 private:
  // There is room.
  void Add(const Point* begin, const Point* end) {
    while (begin != end) {
      const Point* const mark = std::find_if(begin, end, Trace::IsMark);
      points_.Append(begin, mark);
      begin = mark == end ? end : mark + 1;
    }
  }

  MutableArray<Point> points_;
  MutableArray<uint32_t> first_;
};

}  // namespace kavrin::hwr
