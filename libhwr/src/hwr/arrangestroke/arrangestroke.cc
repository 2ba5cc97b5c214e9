#include "hwr/arrangestroke/arrangestroke.h"

#include <algorithm>

#include "hwr/arrangestroke/linesegmentation.h"
#include "porting/library/debug.h"

namespace kavrin::hwr {

namespace {

constexpr int kMinStrokes = 6;

struct Stroke {
  Rect rect;
  int32_t number;
};

// Moves strokes into the block, from the begin-th on: those for which joins(stroke, place) holds when their turn comes,
// with the block grown by the ones before. `place` counts the strokes that stay. Answers whether there were any.
template <typename Joins>
bool Take(MutableArray<Stroke>& strokes, uint32_t begin, ArrangeStroke::Bounds& block, Joins joins) {
  uint32_t kept = begin;
  for (uint32_t i = begin; i < strokes.size(); ++i) {
    const Stroke stroke = strokes[i];
    if (joins(stroke, kept - begin) && block.strokes.PushBack(stroke.number)) {
      block.rect = block.rect.Union(stroke.rect);
    } else {
      strokes[kept++] = stroke;
    }
  }
  const bool any = kept != strokes.size();
  strokes.Resize(kept, Stroke());
  return any;
}

// The mean x of a block; unchanged when it has no points.
void MeanX(const ConstSegment& strokes, const MutableArray<int32_t>& block, int64_t& mean) {
  int64_t sum = 0;
  int64_t count = 0;
  for (const int32_t k : block) {
    for (const Point& p : strokes[k]) {
      if (Trace::IsMark(p)) continue;
      sum += p.x;
      ++count;
    }
  }
  if (count != 0) mean = sum / count;
}

}  // namespace

bool ArrangeStroke::IsBlockOverlapped(const Rect& a, const Rect& b) {
  return a.left < b.right && b.left < a.right && a.left < b.GetCenter().x;
}

bool ArrangeStroke::IsBlockClose(int32_t char_size, const Rect& a, const Rect& b) {
  return a.right < b.left && (int64_t{b.left} - a.right) * 100 < int64_t{char_size} * 40;
}

bool ArrangeStroke::IsBlockCloseLeft(int32_t char_size, const Rect& a, const Rect& b) {
  return b.right < a.left && (int64_t{a.left} - b.right) * 100 < int64_t{char_size} * 20;
}

bool ArrangeStroke::BlockConstruct(const Trace& trace, MutableArray<Bounds>& blocks) {
  const ConstSegment strokes(trace, Trace::kAnyMark);
  const int32_t char_size = LineSegmentation::EstimateCharSize(trace);
  // From `next` on: the strokes that are in no block yet, in order.
  MutableArray<Stroke> rest;
  blocks.Clear();
  if (!strokes.complete() || !rest.Reserve(strokes.size())) return false;
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    rest.PushBack({Trace::GetPointBound(strokes[i]), static_cast<int32_t>(i)});
  }

  for (uint32_t next = 0; next < rest.size();) {
    Bounds block;
    block.rect = rest[next].rect;
    if (!block.strokes.PushBack(rest[next].number)) return false;
    ++next;
    while (Take(rest, next, block, [&](const Stroke& s, uint32_t place) {
      return IsBlockOverlapped(block.rect, s.rect) || (place == 0 && IsBlockClose(char_size, block.rect, s.rect));
    })) {
    }
    // What was written before the block was finished belongs to it, wherever it lies; so does a stroke that follows
    // right after it, when it lies close to its left or reaches into it: the bars of an I, the bowl of a d.
    const int32_t first = block.strokes[0];
    int32_t last = *std::max_element(block.strokes.begin(), block.strokes.end());
    Take(rest, next, block, [&](const Stroke& s, uint32_t) {
      if (first < s.number && s.number < last) return true;
      const bool touches = block.rect.left <= s.rect.right && s.rect.left <= block.rect.right;
      if (s.number != last + 1 || !(touches || IsBlockCloseLeft(char_size, block.rect, s.rect))) return false;
      last = s.number;
      return true;
    });
    std::sort(block.strokes.begin(), block.strokes.end());
    if (!blocks.PushBack(std::move(block))) return false;
  }
  return true;
}

int32_t ArrangeStroke::Run(Trace& trace) {
  if (trace.CountStrokes() < kMinStrokes) return 1;

  const ConstSegment strokes(trace, Trace::kAnyMark);
  MutableArray<Bounds> blocks;
  // The mean x of each block, and its place among the blocks, which decides between equal ones.
  MutableArray<std::pair<int64_t, uint32_t>> order;
  Trace arranged;
  if (!strokes.complete() || !BlockConstruct(trace, blocks) || !order.Reserve(blocks.size()) ||
      !arranged.Reserve(trace.size())) {
    return 1;
  }
  // A block without points stays behind the block before it.
  int64_t mean = std::numeric_limits<int64_t>::min();
  for (uint32_t i = 0; i < blocks.size(); ++i) {
    MeanX(strokes, blocks[i].strokes, mean);
    order.PushBack({mean, i});
  }
  std::sort(order.begin(), order.end());

  for (const auto& [x, block] : order) {
    for (const int32_t k : blocks[block].strokes) {
      // With the mark that ends the stroke.
      for (const Point* p = strokes[k].begin(); p <= strokes[k].end(); ++p) arranged.PushBack({p->x, p->y, 0});
    }
  }
  const auto same_place = [](const Point& a, const Point& b) { return a.x == b.x && a.y == b.y; };
  if (!std::equal(trace.begin(), trace.end(), arranged.begin(), same_place)) KAVRIN_LOG(kInfo, "Stroke Arranged");
  trace.Swap(arranged);
  return 0;
}

}  // namespace kavrin::hwr
