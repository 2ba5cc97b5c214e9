// While the pen goes up or down without turning, it covers one span of pixels in each row: a pass. The counts are those
// of the united spans. Numbers have 16 bits and eight rows are handled at once.

#include "hwr/common/inkrows.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <span>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {
namespace {

// A scribble of more is drawn.
constexpr uint32_t kMaxPasses = 512;

constexpr int32_t kLanes = 8;
typedef int16_t Lanes __attribute__((vector_size(2 * kLanes)));
// The same lanes two by two, the first of them in the lower half.
typedef uint32_t LanePairs __attribute__((vector_size(2 * kLanes)));

Lanes Repeat(int32_t value) { return reinterpret_cast<Lanes>(LanePairs{} + static_cast<uint16_t>(value) * 0x10001u); }
Lanes Load(const int16_t* p) {
  Lanes lanes;
  std::memcpy(&lanes, p, sizeof(lanes));
  return lanes;
}
void Store(Lanes lanes, void* p) { std::memcpy(p, &lanes, sizeof(lanes)); }
Lanes Min(Lanes a, Lanes b) { return a < b ? a : b; }
Lanes Max(Lanes a, Lanes b) { return a > b ? a : b; }

bool IsZero(Lanes lanes) {
  typedef uint64_t Halves __attribute__((vector_size(2 * kLanes)));
  const Halves halves = reinterpret_cast<Halves>(lanes);
  return (halves[0] | halves[1]) == 0;
}

// A span in each of eight rows, from the first pixel to before the last one; from == to for none.
struct Spans {
  Lanes from;
  Lanes to;
};

// Sorts the beginnings in each row's n spans, and the ends as well, by inserting one more.
void Insert(Spans spans, Spans* sorted, uint32_t n) {
  for (; n > 0; --n) {
    const Spans before = sorted[n - 1];
    sorted[n] = {Max(before.from, spans.from), Max(before.to, spans.to)};
    spans = {Min(before.from, spans.from), Min(before.to, spans.to)};
    // Writing goes to the right, so that most spans stay near the end. To see this costs as much as a few steps.
    if (n % 8 == 0 && IsZero((spans.from ^ before.from) | (spans.to ^ before.to))) return;
  }
  sorted[0] = spans;
}

class InkRows {
 public:
  InkRows(int32_t columns, int32_t rows, int32_t pen_width);

  bool Draw(const Trace& trace);
  bool Count(MutableArray<int32_t>& counts) const;

 private:
  // Covers blocks of eight rows.
  struct Pass {
    uint32_t block;  // the first one
    uint32_t size;
    uint32_t at;  // in spans_
  };

  const Point* DrawPass(const Point* first, const Point* end);
  void DrawRows(const Point& from, const Point& to);
  bool EndPass(int32_t top_row, int32_t bottom_row);

  int32_t columns_;
  int32_t rows_;
  int32_t half_;  // of the pen, to each side of its middle

  // The first and the last pixel of each row in the pass that is being drawn, as the pen's middle goes.
  int16_t* first_ = nullptr;
  int16_t* last_ = nullptr;
  MutableArray<int16_t> room_;  // for both

  Pass passes_[kMaxPasses];
  uint32_t pass_count_ = 0;
  MutableArray<Spans> spans_;
};

InkRows::InkRows(int32_t columns, int32_t rows, int32_t pen_width)
    : columns_(columns), rows_(rows), half_((pen_width - 1) / 2) {
  // A line that touches the image may begin or end above, and whole blocks are written.
  constexpr size_t kMargin = Analyzer::kMaxDraws + 4 * kLanes;
  const size_t size = rows + 2 * kMargin;
  // Only the room is used: nothing of it is read before it's written.
  if (!room_.Reserve(2 * size)) return;
  first_ = room_.begin() + kMargin;
  last_ = first_ + size;
}

bool InkRows::Draw(const Trace& trace) {
  if (first_ == nullptr) return false;
  // A last point that no mark closes belongs to no stroke.
  const Point* const end = trace.empty() ? trace.end() : trace.end() - 1;
  for (const Point* p = trace.begin(); p < end; ++p) {
    if (Trace::IsMark(*p)) continue;
    p = DrawPass(p, end);
    if (p == nullptr) return false;
    // Where the pen turned, the next pass begins.
    if (p + 1 != end && !Trace::IsMark(p[1])) --p;
  }
  return true;
}

// Answers the last point of the pass that begins at `first`; null when it can't be drawn.
const Point* InkRows::DrawPass(const Point* first, const Point* end) {
  constexpr int64_t kLongest = Analyzer::kMaxDraws - 2;
  const auto is_outside = [this](int32_t a, int32_t b) { return (a & b) < 0 && std::max(a, b) < -half_; };
  int32_t direction = 0;
  const Point* from = first;
  // A stroke of one point is a line to itself.
  const Point* to = first + 1 == end || Trace::IsMark(first[1]) ? first : first + 1;
  for (; to != end && !Trace::IsMark(*to); from = to++) {
    const int64_t dx = int64_t{to->x} - from->x;
    const int64_t dy = int64_t{to->y} - from->y;
    if (std::abs(dx) > kLongest || std::abs(dy) > kLongest) return nullptr;
    if (is_outside(from->x, to->x) || is_outside(from->y, to->y)) {
      // Nothing is drawn, and the pass is over or hasn't begun.
      if (from == first) return to;
      break;
    }
    if (from == first) first_[from->y] = last_[from->y] = static_cast<int16_t>(from->x);
    if (dy == 0) {
      first_[to->y] = std::min(first_[to->y], static_cast<int16_t>(to->x));
      last_[to->y] = std::max(last_[to->y], static_cast<int16_t>(to->x));
      continue;
    }
    const int32_t turn = dy > 0 ? 1 : -1;
    if (turn + direction == 0) break;
    direction = turn;
    DrawRows(*from, *to);
  }
  return EndPass(std::min(first->y, from->y), std::max(first->y, from->y)) ? from : nullptr;
}

// Bresenham's steps in closed form. In the i-th row after the first a line begins at the whole part of
//   i * dx / dy + 1 / 2                       where it's steep, and has one pixel,
//   (i - 1 / 2) * dx / dy + 1 - a little bit  where it's flat, and ends in front of the next row's beginning.
// Lines are so short that 21 bits of fraction give this exactly, if the slope's own rounding is made good.
void InkRows::DrawRows(const Point& from, const Point& to) {
  constexpr uint32_t kFraction = 21;
  const uint32_t dx = std::abs(to.x - from.x);
  const uint32_t dy = std::abs(to.y - from.y);
  const bool is_flat = dx > dy;
  const bool is_down = to.y > from.y;
  const Lanes x = Repeat(from.x);
  // What goes beyond the line's last row is written again by the next line or by EndPass.
  int32_t row = is_down ? from.y + 1 : from.y - kLanes;
  const int32_t next_row = is_down ? kLanes : -kLanes;
  if (dx == 0) {
    for (uint32_t i = 0; i < dy; i += kLanes, row += next_row) {
      Store(x, first_ + row);
      Store(x, last_ + row);
    }
    return;
  }

  const uint32_t slope = (dx << kFraction) / dy;
  const uint32_t start = is_flat ? (1u << kFraction) - slope / 2 - 1 : (1u << (kFraction - 1)) + dy;

  const int32_t step = to.x < from.x ? -1 : 1;
  const Lanes steps = Repeat(step);
  const Lanes gap = Repeat(is_flat ? step : 0);
  int16_t* const begin = step > 0 ? first_ : last_;
  int16_t* const end = step > 0 ? last_ : first_;
  const int16_t end_before = end[from.y];
  // From the upper row of a block to the lower one.
  const uint32_t down = is_down ? slope : -slope;
  LanePairs even = start + (is_down ? slope : kLanes * slope) + down * LanePairs{0, 2, 4, 6};
  const int32_t row_before = is_flat ? (is_down ? -1 : 1) : 0;
  for (uint32_t i = 0; i < dy; i += kLanes) {
    const LanePairs odd = even + down;
    const Lanes distance = reinterpret_cast<Lanes>((even >> kFraction) | (odd >> kFraction << 16));
    const Lanes at = x + distance * steps;
    Store(at, begin + row);
    Store(at - gap, end + row + row_before);
    even += kLanes * slope;
    row += next_row;
  }
  end[from.y] = step > 0 ? std::max(end[from.y], end_before) : std::min(end[from.y], end_before);
  end[to.y] = static_cast<int16_t>(to.x);
}

bool InkRows::EndPass(int32_t top_row, int32_t bottom_row) {
  const int32_t top = std::max(top_row - half_, 0) / kLanes;
  const int32_t end = (std::min(bottom_row + half_ + 1, rows_) + kLanes - 1) / kLanes;
  if (top >= end) return true;
  const uint32_t size = end - top;
  const uint32_t at = spans_.size();
  if (pass_count_ == kMaxPasses) return false;
  // Few letters need more room than at first.
  if (at + size > spans_.capacity() && !spans_.Reserve(2 * at + rows_ / 2 + size)) return false;
  spans_.Resize(at + size);
  passes_[pass_count_++] = {static_cast<uint32_t>(top), size, at};

  // The rest of the outermost blocks, and a row more for the pen, is empty.
  constexpr int16_t kFar = 0x7000;
  constexpr int32_t kAround = 2 * kLanes;
  for (const int32_t row : {top_row - kAround, bottom_row + 1}) {
    std::fill_n(first_ + row, kAround, kFar);
    std::fill_n(last_ + row, kAround, int16_t{-kFar});
  }
  const Lanes columns = Repeat(columns_);
  const Lanes half = Repeat(half_);
  for (uint32_t i = 0; i < size; ++i) {
    const int16_t* const first = first_ + (top + i) * kLanes;
    const int16_t* const last = last_ + (top + i) * kLanes;
    const Lanes from = Min(Min(Load(first - half_), Load(first)), Load(first + half_)) - half;
    const Lanes to = Max(Max(Load(last - half_), Load(last)), Load(last + half_)) + half + 1;
    Spans& spans = spans_[at + i];
    spans.from = Min(Max(from, Lanes{}), columns);
    spans.to = Max(Min(to, columns), spans.from);
  }
  return true;
}

// Sorted by themselves, beginnings and ends still tell where ink is: there's none between an end and the next
// beginning.
bool InkRows::Count(MutableArray<int32_t>& counts) const {
  const uint32_t blocks = (rows_ + kLanes - 1) / kLanes;
  if (!counts.Reserve(blocks * kLanes)) return false;
  counts.Clear();
  counts.Resize(blocks * kLanes);
  Spans sorted[kMaxPasses];
  for (uint32_t block = 0; block < blocks; ++block) {
    uint32_t n = 0;
    for (const Pass& pass : std::span(passes_, pass_count_)) {
      const uint32_t i = block - pass.block;
      if (i < pass.size) Insert(spans_[pass.at + i], sorted, n++);
    }
    Lanes count{};
    Lanes end{};
    for (uint32_t i = 0; i < n; ++i) {
      count += sorted[i].to - Max(sorted[i].from, end);
      end = sorted[i].to;
    }
    // Zeros between them make 32 bits of 16.
    int32_t* const out = counts.begin() + block * kLanes;
    Store(__builtin_shufflevector(count, Lanes{}, 0, 8, 1, 9, 2, 10, 3, 11), out);
    Store(__builtin_shufflevector(count, Lanes{}, 4, 12, 5, 13, 6, 14, 7, 15), out + kLanes / 2);
  }
  counts.Resize(rows_);
  return true;
}

}  // namespace

bool CountInkRows(const Trace& trace, int32_t columns, int32_t rows, int32_t pen_width, MutableArray<int32_t>& counts) {
  if (columns > kMaxInkColumns || pen_width < 1 || pen_width > kMaxInkPen) return false;
  InkRows ink(columns, rows, pen_width);
  return ink.Draw(trace) && ink.Count(counts);
}

}  // namespace kavrin::hwr
