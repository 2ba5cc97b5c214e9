/*
 * Cuts a line's ink into blocks, neighbouring strokes that are likely parts of one character.
 * Segment reads the strokes, pulls in their boxes, and joins neighbours in rounds until the number
 * of blocks stands still; then it cuts trailing commas and full stops off again. The joining tests
 * go through Merge, which compacts blocks_ in place and compares only neighbours in writing order.
 * Limits are relative: near_size gives the scale around a block and typical_size_ that of the
 * line, so they have to follow when boxes change. The queries at the end measure gaps and judge
 * runs from these results.
 */
#include "line_engine/line/blocks.h"

#include <algorithm>
#include <cstdlib>

#include "line_engine/base.h"
#include "line_engine/line/trim_box.h"

namespace line_engine {

namespace {

constexpr int kNear = 5;  // blocks on each side
constexpr int kNoGap = 255;

InkBox BoxOf(const InkPoint& p) {
  const auto x = static_cast<int16_t>(p.X()), y = static_cast<int16_t>(p.Y());
  return {x, y, x, y};
}

void Grow(InkBox* box, const InkBox& other) {
  box->left = std::min(box->left, other.left);
  box->top = std::min(box->top, other.top);
  box->right = std::max(box->right, other.right);
  box->bottom = std::max(box->bottom, other.bottom);
}

void Append(Block* block, const Block& next) {
  Grow(&block->box, next.box);
  block->last_stroke = next.last_stroke;
  block->size = std::max(block->box.Width(), block->box.Height());
  block->near_size = std::max({block->near_size, next.near_size, block->size});
}

// near_size falls back to the block's own size here, so RaiseNearSizes has to run once all boxes
// are set.
void SetBox(Block* block, const InkBox& box) {
  block->box = box;
  block->size = block->near_size = std::max(box.Width(), box.Height());
}

// Strokes written back to the left, or above and below what is there.
bool IsWrittenBack(int* size, const Block& a, const Block& b) {
  const int dx = b.box.left + b.box.right - a.box.left - a.box.right;
  const int dy = b.box.top + b.box.bottom - a.box.top - a.box.bottom;
  const int direction = Direction(dx, dy, 32), distance = (std::abs(dx) + std::abs(dy)) / 2;
  *size = std::max({*size, a.size, b.size});
  // `size` belongs to the caller and keeps the largest block met in any comparison, so this limit
  // can widen as Merge moves along the line. The directions below are held to the smaller of the
  // two blocks instead.
  if (direction >= 9 && direction <= 24) return distance < 2 * *size;
  return ((direction >= 5 && direction <= 8) || direction == 25) && distance < 2 * std::min(a.size, b.size);
}

// Above, or below and to the left.
bool IsStackedOn(const InkBox& a, const InkBox& b) {
  const int margin_x = 2 * std::min(a.Width(), b.Width()), margin_y = 2 * std::min(a.Height(), b.Height());
  if (a.right >= b.left && a.left <= b.right) {
    // The margin is two fifths of the narrower width. A second block above the first may reach
    // less than that past the first one's left edge; one beneath must share at least that much
    // with it, so 40 when both are 100 wide.
    if (a.top > b.bottom) return 5 * b.right < 5 * a.left + margin_x;
    return a.bottom < b.top && 5 * b.right >= 5 * a.left + margin_x && 5 * a.right >= 5 * b.left + margin_x;
  }
  return a.left > b.right && (5 * b.bottom < 5 * a.top + margin_y || 5 * a.bottom >= 5 * b.top + margin_y);
}

// Parts of one character that overlap, or stand above each other with little between them.
bool OverlapClosely(const Block& first, const Block& second) {
  const InkBox &a = first.box, &b = second.box;
  const int64_t wa = a.Width(), ha = a.Height(), wb = b.Width(), hb = b.Height();
  const int64_t w = std::min(wa, wb), h = std::min(ha, hb);
  InkBox both = a;
  Grow(&both, b);
  const int64_t over_x = wa + wb - both.Width(), over_y = ha + hb - both.Height();  // below 0 it is a gap
  const int64_t large = std::max(both.Width(), both.Height()), near = std::max(first.near_size, second.near_size);
  // The joined box may be a third larger than anything near: 120 where near is 90.
  const bool small = 3 * large <= 4 * near;
  const int center_a = a.left + a.right, center_b = b.left + b.right;

  if (over_x >= 0 && over_y >= 0) {
    const bool crosses = (a.left <= b.left && a.right >= b.right && a.top >= b.top && a.bottom <= b.bottom) ||
                         (a.left >= b.left && a.right <= b.right && a.top <= b.top && a.bottom >= b.bottom);
    const bool contains = a.left == b.left || (a.left > b.left ? a.right <= b.right : a.right >= b.right);
    if (crosses || contains) return true;
    const int middle_a = a.top + a.bottom, middle_b = b.top + b.bottom;
    // Centres are sums of two edges, so they are compared with doubled edges. This is a smaller
    // part in the other's upper left corner, at most three quarters as high and two thirds as
    // wide.
    const bool corner_a = center_b >= 2 * a.right && middle_b >= 2 * a.bottom && 4 * ha <= 3 * hb && 3 * wa <= 2 * wb;
    const bool corner_b = center_a >= 2 * b.right && middle_a >= 2 * b.bottom && 4 * hb <= 3 * ha && 3 * wb <= 2 * wa;
    if (small && (std::min(wb * hb, wa * ha) <= 4 * over_x * over_y || corner_a || corner_b ||
                  (middle_a <= 2 * b.top && a.left < b.left && h < 3 * over_y && w < 3 * over_x) ||
                  (5 * over_y >= 4 * h && w < 5 * over_x) || (5 * over_x >= 4 * w && h < 5 * over_y))) {
      return true;
    }
  }
  // An overlap in height passes as well, being 0 or more; a gap may take up to a quarter of the
  // near size.
  if (near >= -4 * over_y) {
    if (center_a >= center_b && small) return true;
    if (both.Height() <= 2 * near && 3 * over_x >= 2 * w) return true;
  } else if (near >= -2 * over_y && large <= 2 * near) {
    // With a gap of up to half the near size, one part must be small, at most half of it both
    // ways. A small first part needs a third of the narrower width in common, a small second part
    // three quarters.
    if (near >= 2 * wa && near >= 2 * ha && w <= 3 * over_x) return true;
    if (near >= 2 * wb && near >= 2 * hb && 4 * over_x >= 3 * w) return true;
  }
  return false;
}

// Whether two neighbouring blocks are parts of one character beyond doubt.
bool BelongTogether(const Block& first, const Block& second) {
  if (OverlapClosely(first, second)) return true;
  const InkBox &a = first.box, &b = second.box;
  const int gap = std::max(a.top, b.top) - std::min(a.bottom, b.bottom) - 1;
  // Boxes that touch or overlap both ways were already refused by OverlapClosely, and that stands.
  if (gap < 1 && std::max(a.left, b.left) - std::min(a.right, b.right) <= 1) return false;
  const int near = std::max(first.near_size, second.near_size);
  return IsStackedOn(a, b) && 3 * gap <= 2 * near && a.left - b.right <= near;
}

// A comma or full stop behind a character: a short last stroke, low and to the right of all others.
bool IsTrailingMark(const InkPoint* ink, const StrokeSpan& earlier, const StrokeSpan& span, const Block& mark,
                    const Block& rest, int size) {
  const InkPoint &start = ink[span.first], &end = ink[span.end - 1];
  const InkBox &m = mark.box, &r = rest.box;
  const int w = m.right - m.left, h = m.bottom - m.top;
  const bool falls_left = end.Y() > start.Y() && end.X() < start.X();
  const int shortest = (std::min(w, h) + 2) / 2;
  // A full stop closes on itself, so its start and end must lie within about half the shorter side
  // of each other. Only a stroke that ends below and to the left of its start, like a comma, is
  // spared this.
  if (!falls_left && (std::abs(end.X() - start.X()) >= shortest || std::abs(end.Y() - start.Y()) >= shortest)) {
    return false;
  }
  const int height = r.Height();
  // The mark begins below the middle of the rest, but less than a full height under it, and its
  // bottom may end up to about a quarter of the height above the rest's.
  const bool is_low = rest.size > mark.size && 3 * height > 4 * h + 4 && w + 1 < rest.size &&
                      m.top < height + r.bottom && m.top > height / 2 + r.top && r.bottom < height / 4 + m.bottom &&
                      r.right < std::max(r.Width() / 4, (w + 1) / 2) + m.right && m.left > r.left;
  const bool is_far = 3 * rest.size < size && size > 3 * mark.size && size < 2 * (m.top - r.bottom);
  if (!is_low && !is_far) return false;
  return std::none_of(ink + earlier.first, ink + span.first, [&](const InkPoint& p) {
    return !p.IsMark() && 2 * p.X() > m.left + m.right && 2 * p.Y() > m.top + m.bottom;
  });
}

}  // namespace

int Blocks::SegmentLines(InkPoint* ink, int strokes) {
  // Without strokes it must stop here, since MeasureTypicalSize divides by the number of blocks.
  if (!FindStrokes(ink, strokes)) return 0;
  TrimByGravity(ink);
  (void)Merge(OverlapClosely);
  TrimByGravity(ink);
  MeasureTypicalSize();
  JoinLines(ink);
  return Segment(ink, strokes, true);
}

int Blocks::Segment(const InkPoint* ink, int strokes, bool only_overlapping) {
  const int old_count = strokes == 1 ? 0 : count_;
  // The ink is taken to have only grown since the last call: if the last block already ends in the
  // last stroke asked for, nothing is read again and all blocks count as unchanged. Clear drops
  // the old blocks.
  if (old_count && blocks_[old_count - 1].last_stroke == strokes - 1) return old_count;
  Block old[kMaxStrokes];
  std::copy(blocks_, blocks_ + old_count, old);

  count_ = FindStrokes(ink, strokes);
  if (!count_) return 0;
  // CutTrailingMarks rebuilds blocks from their strokes, so it needs them as they were before
  // trimming and joining.
  Block single[kMaxStrokes];
  std::copy(blocks_, blocks_ + count_, single);
  // Looks for edges in a block's first stroke only, so it has to run before the first Merge.
  TrimByEdges(ink);
  int size = blocks_[0].size;
  while (Merge([&](const Block& a, const Block& b) { return IsWrittenBack(&size, a, b); })) {
  }
  // Each round trims again, which moves the edges, so a pair refused before may join now. It ends
  // when a round leaves the count as it was.
  for (int before = -1; before != count_;) {
    before = count_;
    TrimByGravity(ink);
    if (only_overlapping) {
      (void)Merge(OverlapClosely);
      continue;
    }
    while (Merge(BelongTogether)) {
    }
  }
  // The blocks it puts in have untrimmed boxes, hence one more trim before the sizes are measured.
  CutTrailingMarks(ink, single);
  TrimByGravity(ink);
  MeasureTypicalSize();

  const int same = static_cast<int>(std::mismatch(blocks_, blocks_ + std::min(count_, old_count), old).first - blocks_);
  return same < count_ - kMaxRun ? 0 : same;
}

int Blocks::FindStrokes(const InkPoint* ink, int strokes) {
  int count = 0;
  for (int i = 0; count < std::min(strokes, kMaxStrokes) && !ink[i].IsInkEnd(); i++) {
    if (ink[i].IsMark()) continue;
    const int first = i;
    InkBox box = BoxOf(ink[i]);
    for (; !ink[i].IsMark(); i++) Grow(&box, BoxOf(ink[i]));
    strokes_[count] = {static_cast<uint16_t>(first), static_cast<uint16_t>(i)};
    stroke_boxes_[count] = box;
    const int size = std::max(box.Width(), box.Height());
    blocks_[count] = {box, count, count, size, size};
    count++;
    // The ink's end also closes a stroke. The loop's own step would pass it and read on behind the
    // ink.
    if (ink[i].IsInkEnd()) break;
  }
  count_ = count;
  RaiseNearSizes();
  return count;
}

void Blocks::TrimByEdges(const InkPoint* ink) {
  for (Block& block : all()) {
    const StrokeSpan& stroke = strokes_[block.first_stroke];
    const InkBox edges = FindBodyEdges(ink, stroke, block), even = Centered(ink, block);
    const auto mean = [](int a, int b) { return static_cast<int16_t>((a + b) >> 1); };
    SetBox(&block, {mean(edges.left, even.left), mean(edges.top, even.top), mean(edges.right, even.right),
                    mean(edges.bottom, even.bottom)});
  }
  RaiseNearSizes();
}

void Blocks::TrimByGravity(const InkPoint* ink) {
  for (Block& block : all()) {
    const InkBox &box = block.box, even = Centered(ink, block);
    // A third of the way to the centred box: an edge at 0 goes to 10 when the centred one is at
    // 30. Repeated calls pull it in further.
    const auto mean = [](int a, int b) { return static_cast<int16_t>((2 * a + b) / 3); };
    SetBox(&block, {mean(box.left, even.left), mean(box.top, even.top), mean(box.right, even.right),
                    mean(box.bottom, even.bottom)});
  }
  RaiseNearSizes();
}

InkBox Blocks::Centered(const InkPoint* ink, const Block& block) const {
  int64_t x = 0, y = 0, points = 0;
  for (int stroke = block.first_stroke; stroke <= block.last_stroke; stroke++) {
    for (int i = strokes_[stroke].first; i < strokes_[stroke].end; i++, points++) {
      x += ink[i].X();
      y += ink[i].Y();
    }
  }
  return CenterBox(block.box, static_cast<int>(x / points), static_cast<int>(y / points));
}

void Blocks::RaiseNearSizes() {
  for (int i = 0; i < count_; i++) {
    for (int j = std::max(i - kNear, 0); j <= std::min(i + kNear, count_ - 1); j++) {
      blocks_[i].near_size = std::max(blocks_[i].near_size, blocks_[j].size);
    }
  }
}

// Appends each block to the one before it where they belong together. Answers whether another round may find more.
template <typename Test>
bool Blocks::Merge(const Test& belongs) {
  if (count_ < 2) return false;
  int last = 0;
  for (int i = 1; i < count_; i++) {
    Block& block = blocks_[last];
    if (!belongs(block, blocks_[i])) {
      // `last` stays behind `i`, so moving blocks down overwrites none that is still to be
      // compared.
      blocks_[++last] = blocks_[i];
      continue;
    }
    Append(&block, blocks_[i]);
    for (int j = std::max(last - 2 * kNear, 0); j <= std::min(i + kNear, count_ - 1); j++) {
      block.near_size = std::max(block.near_size, blocks_[j].size);
    }
  }
  const bool merged = last + 1 < count_;
  count_ = last + 1;
  return merged;
}

void Blocks::CutTrailingMarks(const InkPoint* ink, const Block* strokes) {
  for (int i = 0; i < count_; i++) {
    const int first = blocks_[i].first_stroke, last = blocks_[i].last_stroke;
    if (first == last) continue;
    Block rest = strokes[first];
    for (int s = first + 1; s < last; s++) Append(&rest, strokes[s]);
    const StrokeSpan earlier{strokes_[first].first, strokes_[last - 1].end};
    if (!IsTrailingMark(ink, earlier, strokes_[last], strokes[last], rest, blocks_[i].size)) continue;
    // There is room: a block of two or more strokes becomes two, so blocks never outnumber
    // strokes.
    std::copy_backward(blocks_ + i + 1, blocks_ + count_, blocks_ + count_ + 1);
    count_++;
    blocks_[i] = rest;
    blocks_[++i] = strokes[last];
  }
}

void Blocks::MeasureTypicalSize() {
  int sum = 0;
  for (const Block& block : all()) sum += block.size;
  const int mean = sum / count_;
  int usual = 0;
  sum = 0;
  for (const Block& block : all()) {
    // Leaves out specks and giants: sizes 100, 110, 90 and 10 have a mean of 77, so the 10 goes
    // and the result is 100.
    if (block.size < mean / 2 || block.size > 2 * mean) continue;
    sum += block.size;
    usual++;
  }
  typical_size_ = usual > 1 ? sum / usual : mean;
}

InkBox Blocks::UnionBox(int first, int last) const {
  InkBox box = blocks_[first].box;
  for (int i = first + 1; i <= last; i++) Grow(&box, blocks_[i].box);
  return box;
}

int Blocks::Gap(int a, int b) const {
  const InkBox &one = blocks_[a].box, &other = blocks_[b].box;
  return std::max({other.left - one.right, one.left - other.right, 0});
}

int Blocks::RelativeGap(int a, int b) const {
  return std::min((Gap(a, b) * 256 + typical_size_ / 2) / typical_size_, 1024);
}

int Blocks::InkGapAfter(int block) const {
  // There has to be a block behind this one. Trimmed boxes could make the gap too wide, so the
  // strokes' full boxes are used.
  const Block &a = blocks_[block], &b = blocks_[block + 1];
  int right = INT16_MIN, left = INT16_MAX;
  for (int s = a.first_stroke; s <= a.last_stroke; s++) right = std::max<int>(right, stroke_boxes_[s].right);
  for (int s = b.first_stroke; s <= b.last_stroke; s++) left = std::min<int>(left, stroke_boxes_[s].left);
  return std::max(left - right, 0) * 256 / std::max(typical_size_, 1);
}

Blocks::Neighbour Blocks::LeftOf(int first, int last) const {
  const int left = UnionBox(first, last).left;
  Neighbour nearest{-1, kNoGap};
  for (int i = std::max(first - kNear, 0); i < first; i++) {
    // Overlap gives a gap below 0, which wins over any distance; of equal gaps the earlier block
    // stays.
    if (left - blocks_[i].box.right < nearest.gap) nearest = {i, left - blocks_[i].box.right};
  }
  return nearest;
}

Blocks::Neighbour Blocks::RightOf(int first, int last) const {
  const int right = UnionBox(first, last).right;
  Neighbour nearest{-1, kNoGap};
  for (int i = last + 1; i < std::min(last + kNear, count_); i++) {
    if (blocks_[i].box.left - right < nearest.gap) nearest = {i, blocks_[i].box.left - right};
  }
  return nearest;
}

bool Blocks::IsSplit(int first, int last) const {
  const InkBox all = UnionBox(first, last);
  int near = typical_size_;
  for (int i = first; i <= last; i++) near = std::max(near, blocks_[i].near_size);
  // Short strokes all over the place. Only a colon by itself is as high beside its parts.
  constexpr int kHighest = 4;
  if (count_ > kMaxRun && all.Height() > kHighest * near) return true;
  const int size = std::max(all.Height(), near);
  // In 32nds of that size.
  const auto relative = [&](int value) { return std::clamp(value * 32 / size, 0, 255); };

  // Without tall neighbours the run's own size stands in for the outer gap, which makes `around`
  // 32.
  int outer = size;
  const auto is_tall = [&](int i) { return 3 * blocks_[i].box.Height() > size; };
  const auto gap_before = [&](int i) { return std::max(blocks_[i].box.left - blocks_[i - 1].box.right, 0); };
  if (first > 0 && is_tall(first - 1)) outer = std::min(outer, gap_before(first));
  if (last + 1 < count_ && is_tall(last + 1)) outer = std::min(outer, gap_before(last + 1));
  const int around = relative(outer), width = relative(all.Width());

  bool split = false;
  int inner = 0, widest = 0;
  for (int i = first + 1; i <= last; i++) {
    const int gap = gap_before(i), left = UnionBox(first, i - 1).Width(), right = UnionBox(i, last).Width();
    inner += gap;
    if (10 * left > size && 10 * right > size) widest = std::max(widest, gap);
    // Only a gap over three eighths of the size, with more than a third of the size on either
    // side, can split the run.
    if (3 * left <= size || 3 * right <= size || 32 * gap <= 12 * size) continue;
    const auto has_strokes = [&](int k) { return blocks_[k].first_stroke < blocks_[k].last_stroke; };
    const bool large_left = 2 * left >= size, large_right = 2 * right >= size;
    // Between blocks of several strokes, one large part and a gap wider than the outer one are
    // enough, or two large parts. Otherwise the gap must be over 3.2 times the outer one.
    split = split ||
            (has_strokes(i - 1) && has_strokes(i) && (large_left || large_right) &&
             (32 * gap > around * size || (large_left && large_right))) ||
            (10 * gap > around * size && size < left + right);
  }
  const int inked = relative(all.Width() - 2 - inner);
  if (inked > 32 && 2 * width > 3 * inked) return true;
  if (split && width > 32) return true;
  if (inked > 16) {
    const int most = relative(widest);
    // With no tall neighbour `around` is 32, so a gap of 500 at size 200, which gives 80, splits
    // the run.
    if (most > 12 && (2 * around < most || (inked > 32 && 5 * most >= 4 * around))) return true;
  }
  // Lets two blocks go a little beyond the limit of twice the size, from 65 up to 69.
  if (width < 70 && last - first == 1 && inked < 60) return false;
  return width > 64;
}

}  // namespace line_engine
