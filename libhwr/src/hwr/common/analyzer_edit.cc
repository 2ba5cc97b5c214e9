#include <algorithm>
#include <cstdlib>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {
namespace {

// Products of two coordinate differences take 66 bits.
__extension__ using Int128 = __int128;

bool IsSamePlace(const Point& a, const Point& b) { return a.x == b.x && a.y == b.y; }

// Whether an element repeats the point before it. The last element never does: it is the closing mark or belongs to no
// stroke.
bool IsRepeated(const Trace& trace, const Point* p) {
  return p != trace.begin() && p != trace.end() - 1 && !Trace::IsMark(*p) && IsSamePlace(p[0], p[-1]);
}

bool IsInside(const Rect& box, const Point& p) {
  return box.left <= p.x && p.x <= box.right && box.top <= p.y && p.y <= box.bottom;
}

bool AppendNew(Trace& out, const Point& p) { return (!out.empty() && IsSamePlace(out.back(), p)) || out.PushBack(p); }

// Whether a stroke turns most sharply at point i: a peak of the curvature, counted at the first of equal values.
bool IsCorner(const Analyzer::Values& curvature, uint32_t i) {
  constexpr int32_t kCornerDegrees = 65;
  const int32_t turn = curvature[i];
  if (std::abs(turn) <= kCornerDegrees) return false;
  const int32_t before = curvature[i - 1];
  if (turn > 0 ? before >= turn : before <= turn) return false;
  const int32_t* const next =
      std::find_if(curvature.begin() + i, curvature.end(), [=](int32_t value) { return value != turn; });
  return next != curvature.end() && (turn > 0 ? *next < turn : *next > turn);
}

// Crosses a segment with one line parallel to an axis. `u` is the coordinate that is constant on the line, `v` the
// other one; the line counts from `low` to `high`. Calls append(v).
struct Uv {
  int32_t u;
  int32_t v;
};
template <typename Append>
bool CrossLine(const Uv& a, const Uv& b, int32_t line, int32_t low, int32_t high, Append append) {
  if (line < std::min(a.u, b.u) || line > std::max(a.u, b.u)) return true;
  if (a.u == b.u) {
    for (const int32_t end : {low, high}) {
      if (std::min(a.v, b.v) <= end && end <= std::max(a.v, b.v)) append(end);
    }
    return true;
  }
  const auto v = static_cast<int32_t>(Int128{int64_t{line} - a.u} * (int64_t{a.v} - b.v) / (int64_t{a.u} - b.u) + a.v);
  if (low <= v && v <= high) append(v);
  return true;
}

// Appends the crossings of a-b with the box's edges, nearest to a first.
bool AppendCrossings(const Rect& box, const Point& a, const Point& b, Trace& crossings) {
  crossings.Clear();
  Analyzer::GetCrossWithVerical(box, a, b, box.left, crossings);
  Analyzer::GetCrossWithHorizontal(box, a, b, box.top, crossings);
  Analyzer::GetCrossWithVerical(box, a, b, box.right, crossings);
  Analyzer::GetCrossWithHorizontal(box, a, b, box.bottom, crossings);
  const auto distance = [&](const Point& p) {
    const double dx = static_cast<double>(p.x) - a.x;
    const double dy = static_cast<double>(p.y) - a.y;
    return dx * dx + dy * dy;
  };
  std::sort(crossings.begin(), crossings.end(),
            [&](const Point& p, const Point& q) { return distance(p) < distance(q); });
  return !crossings.empty();
}

}  // namespace

bool Analyzer::CloseStroke(Trace& trace) {
  if (trace.empty()) return true;
  if (!Trace::IsMark(trace.back())) return trace.PushBack(Trace::Mark(Trace::kEndStroke));
  trace.back().y |= Trace::kEndStroke;
  return true;
}

Result Analyzer::RemoveDuplicatedPoint(Trace* trace) {
  // The element before p is still in its place when p is looked at.
  Point* kept = trace->begin();
  for (const Point* p = trace->begin(); p != trace->end(); ++p) {
    if (!IsRepeated(*trace, p)) *kept++ = *p;
  }
  trace->Erase(kept, trace->end());
  return kSuccess;
}

Result Analyzer::RemoveDuplicatedPoint(Trace* trace, TraceMapper& mapper) {
  // Resampled ink rarely has any.
  const Point* p = trace->begin();
  while (p != trace->end() && !IsRepeated(*trace, p)) ++p;
  if (p == trace->end()) return kSuccess;
  const Point* next = trace->begin();
  mapper.ErasePointsIf([&](uint32_t) {
    while (next != trace->end() && Trace::IsMark(*next)) ++next;
    return next != trace->end() && IsRepeated(*trace, next++);
  });
  return RemoveDuplicatedPoint(trace);
}

Result Analyzer::FindCorner(const Trace& in, Trace& out, bool join_strokes) {
  if (!out.Assign(in)) return kOutOfMemory;
  if (join_strokes) {
    out.Erase(std::remove_if(out.begin(), out.end(), Trace::EndsWriting), out.end());
    if (!CloseStroke(out)) return kOutOfMemory;
  }

  Trace corners;
  Values curvature;
  if (!corners.Reserve(out.size() + size_t{1})) return kOutOfMemory;
  for (const Range& stroke : Segment(out, Trace::kAnyMark)) {
    const uint32_t size = stroke.size();
    if (size > 0) corners.PushBack(*stroke.begin());
    if (size > 2) {
      const Result result = EsimateCurvature(stroke, curvature);
      if (result != kSuccess) return result;
      for (uint32_t i = 1; i + 1 < size; ++i) {
        if (IsCorner(curvature, i)) corners.PushBack(stroke.begin()[i]);
      }
      AppendNew(corners, stroke.end()[-1]);
    } else if (size == 2) {
      corners.PushBack(stroke.begin()[1]);
    }
    CloseStroke(corners);
  }
  out.Swap(corners);
  return kSuccess;
}

Result Analyzer::CutTrace(const Segment& strokes, const Rect& box, Trace& out) {
  out.Clear();
  Trace crossings;
  bool complete = true;
  for (const Range& stroke : strokes) {
    const Point* from = nullptr;
    for (const Point& to : stroke) {
      if (Trace::IsMark(to)) {
        complete &= CloseStroke(out);
        from = nullptr;
        continue;
      }
      const bool crosses = from != nullptr && AppendCrossings(box, *from, to, crossings);
      if (crosses) {
        for (const Point& p : crossings) complete &= AppendNew(out, p);
      }
      if (IsInside(box, to)) {
        complete &= AppendNew(out, to);
      } else if (crosses) {
        complete &= CloseStroke(out);
      }
      from = &to;
    }
    complete &= CloseStroke(out);
  }
  return complete ? kSuccess : kOutOfMemory;
}

bool Analyzer::GetCrossWithHorizontal(const Rect& box, const Point& a, const Point& b, int32_t y, Trace& out) {
  return CrossLine({a.y, a.x}, {b.y, b.x}, y, box.left, box.right, [&](int32_t x) { out.PushBack({x, y, 0}); });
}

bool Analyzer::GetCrossWithVerical(const Rect& box, const Point& a, const Point& b, int32_t x, Trace& out) {
  return CrossLine({a.x, a.y}, {b.x, b.y}, x, box.top, box.bottom, [&](int32_t y) { out.PushBack({x, y, 0}); });
}

}  // namespace kavrin::hwr
