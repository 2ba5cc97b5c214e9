/*
 * Collects the turning points that form the upper or lower border and turns them into a border
 * height for each point of the original trace. Extraction fills a Border from the list in specl,
 * and the interpolation then reads it and relies on ascending x, which sort_extr provides.
 * smooth_d_bord has to run before smooth_u_bord, because an upper border with fewer than two
 * points may be derived from the lower one. Both arrays are indexed like the original trace and
 * hold 0 at pen lifts. Typical heights are finally taken as medians over the width of the writing.
 */
#include <algorithm>
#include <numeric>

#include "lowlevel/border.h"
#include "lowlevel/geometry.h"

namespace lowlevel {
namespace {

EXTR MakePoint(const low_type* low, SPEC_TYPE* e, int susp, int shift) {
  return {static_cast<int16_t>(susp),
          static_cast<int16_t>(XOf(low, e)),
          static_cast<int16_t>(YOf(low, e)),
          static_cast<int16_t>(Original(low, e->point1)),
          shift,
          e};
}

// The border at x: a line from point to point, level before the first and behind the last.
int HeightAt(const Border& border, int x) {
  if (x <= border[0].x) return border[0].y;
  if (x >= border.last().x) return border.last().y;
  int i = 1;
  while (border[i].x < x) ++i;
  const EXTR &a = border[i - 1], &b = border[i];
  return a.y + (x - a.x) * (b.y - a.y) / std::max(b.x - a.x, 1);
}

}  // namespace

// Returns false and changes nothing when the fixed array is full. The caller chooses the place and
// so answers for the order by x.
bool Border::Insert(int at, const EXTR& e) {
  if (count == static_cast<int>(points.size())) return false;
  std::move_backward(points.begin() + at, points.begin() + count, points.begin() + count + 1);
  points[at] = e;
  ++count;
  return true;
}

// Keeps the order of the remaining points, so a sorted border stays sorted.
void Border::Erase(int code) {
  const auto end =
      std::remove_if(points.begin(), points.begin() + count, [&](const EXTR& e) { return e.susp == code; });
  count = static_cast<int>(end - points.begin());
}

void Border::Clear() {
  for (int i = 0; i < count; ++i) points[i].susp = 0;
}

bool Border::Has(int code) const {
  return std::any_of(points.begin(), points.begin() + count, [&](const EXTR& e) { return e.susp == code; });
}

// Returns 1 if the border is full. all also counts points that are then left out, such as rejected
// ones and those under a bar, so it can exceed border->count.
int extract_all_extr(low_type* low, int kind, Border* border, int* all) {
  border->count = *all = 0;
  int first = 0, shift = 0, stroke_start = 0, right = -1;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->mark == BEG) {
      first = e->first;
      stroke_start = border->count;
    } else if (e->mark == kind) {
      if (e->place == kPlain || e->place == kUnderBar || e->place == kUnderDot || e->place == kPunctuationStroke)
        ++*all;
      if (e->shape == kRejected) continue;
      // A point that sub_max_to_line has added is taken whatever its place, and it keeps its shape
      // below, so it survives a new extraction.
      if (e->place != kPlain && e->place != kUnderDot && e->shape != kAddedToLine) continue;
      if (!border->Insert(border->count, MakePoint(low, e, 0, 0))) return 1;
      if (e->shape != kAddedToLine) e->shape = kOnLine;
    } else if (e->mark == END && e->place != kPunctuationStroke) {
      _RECT box;
      GetTraceBox(FilteredX(low), FilteredY(low), first, e->last, &box);
      // Two thirds of the gap to the previous stroke are added up as blank: from 100 to 130 that
      // is 61 / 3 = 20. Overlapping strokes add nothing.
      if (right >= 0) shift += std::max(((box.left - right) * 2 + 1) / 3, 0);
      right = box.right;
      // Kept at the stroke's end for insert_line_extr, which may add points of this stroke later.
      e->blank = shift;
      // The shift is known only once the whole stroke has been measured, so its points are
      // corrected afterwards.
      for (int i = stroke_start; i < border->count; ++i) (*border)[i].x_shift = shift;
    }
  }
  return 0;
}

// Takes at most one point per stroke, the turn that touches the top or bottom of the stroke's box.
// A joined stroke counts for the upper border only. Returns 1 if the border is full.
int extract_num_extr(low_type* low, int kind, Border* border) {
  border->count = 0;
  int first = 0;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->mark == BEG) first = e->first;
    if (e->mark != END || !(e->place == kPlain || e->place == kUpright || (e->place == kJoined && kind == MIN)))
      continue;
    _RECT box;
    GetTraceBox(FilteredX(low), FilteredY(low), first, e->last, &box);
    SPEC_TYPE* turn = e->prev;
    // Walks back from the stroke's end, so the last of several equally extreme turns is taken.
    // Reaching BEG means that no turn lies on the box's edge, and the stroke gives no point.
    while (turn->mark != BEG && !(turn->mark == kind && YOf(low, turn) == (kind == MIN ? box.top : box.bottom))) {
      turn = turn->prev;
    }
    if (turn->mark == BEG) continue;
    turn->place = e->place;
    turn->shape = kOnLine;
    if (!border->Insert(border->count, MakePoint(low, turn, 0, 0))) return 1;
  }
  return 0;
}

void sort_extr(Border* border) {
  // As a selection sort does it: points of the same x may change their order.
  for (int i = 0; i < border->count; ++i) {
    int least = i;
    for (int j = i + 1; j < border->count; ++j) {
      if ((*border)[j].x < (*border)[least].x) least = j;
    }
    std::swap((*border)[i], (*border)[least]);
  }
}

// Each top gives up to two heights, one for each neighbouring bottom. Returns 1 when there are
// more than 200; the first 200 are kept and valid.
int extract_ampl(const low_type* low, int16_t (&values)[200], int* count) {
  *count = 0;
  for (const SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->mark != MIN || (e->place != kPlain && e->place != kUnderDot && e->place != kUpright)) continue;
    for (const SPEC_TYPE* max : {e->prev, e->next}) {
      if (!IsMax(max)) continue;
      if (*count == 200) return 1;
      values[(*count)++] = static_cast<int16_t>(YOf(low, max) - YOf(low, e));
    }
  }
  return 0;
}

int calc_average(const int16_t* values, int count) {
  // An empty list gives 1 and not 0, so the result can still serve as a divisor.
  return count < 1 ? 1 : static_cast<int>(std::accumulate(values, values + count, int64_t{0}) / count);
}

// Returns the mean if as many values lie below it as above, otherwise the median. Takes at most
// 200 values, the size of its buffer.
int calc_mediana(const int16_t* values, int count) {
  if (count < 1) return 1;
  const int mean = calc_average(values, count);
  const auto below = std::count_if(values, values + count, [&](int v) { return v < mean; });
  const auto above = std::count_if(values, values + count, [&](int v) { return v > mean; });
  if (below == above) return mean;
  std::array<int16_t, 200> sorted;
  std::copy_n(values, count, sorted.begin());
  std::sort(sorted.begin(), sorted.begin() + count);
  const int high = sorted[count / 2];
  if (count % 2) return high;
  const int sum = sorted[count / 2 - 1] + high;
  // Rounds halves up: 1, 2, 3 and 10 have the middle values 2 and 3, which give 3.
  return sum > 0 ? (sum + 1) / 2 : sum / 2;
}

// Mean height of the border in a window around point i, computed as the area under the line
// divided by its width. Needs a border that isn't empty.
int point_of_smooth_bord(int i, const Border& border, const low_type* low, int half_width) {
  struct Node {
    int x;
    int y;
  };
  const int n = border.count, from = low->x[i] - half_width, to = low->x[i] + half_width;
  int next = 0;
  while (next < n && border[next].x <= from) ++next;
  std::array<Node, 10> nodes;
  int count = 0;
  nodes[count++] = {std::max<int>(from, low->box.left), HeightAt(border, from)};
  // Leaves room for the node at the window's end, so at most eight border points count.
  for (; next < n && border[next].x < to && count < 9; ++next) nodes[count++] = {border[next].x, border[next].y};
  nodes[count++] = {std::min<int>(to, low->box.right), HeightAt(border, to)};
  // Points of the same x get their common mean, so a vertical jump doesn't depend on their order.
  // Only the first and last of them need it, as the strips between have no width.
  for (int k = 0; k < count;) {
    int end = k, sum = 0;
    for (; end < count && nodes[end].x == nodes[k].x; ++end) sum += nodes[end].y;
    nodes[k].y = nodes[end - 1].y = sum / (end - k);
    k = end;
  }
  if (nodes[count - 1].x == nodes[0].x) return nodes[0].y;
  int64_t area = 0;
  // Twice the area of each trapezoid, halved at the end. Heights of 100, 100 and 110 at 0, 10 and
  // 20 give 4100, then 2050 / 20 = 102.
  for (int k = 1; k < count; ++k) area += int64_t{nodes[k].x - nodes[k - 1].x} * (nodes[k - 1].y + nodes[k].y);
  return static_cast<int>((area >> 1) / std::max(nodes[count - 1].x - nodes[0].x, 1));
}

void smooth_d_bord(const Border& border, const low_type* low, int half_width, int32_t* lower) {
  // Level used without border points: the expected baseline if its confidence is at least 50,
  // otherwise the bottom of the box.
  const int flat = low->rc->exp_base_conf >= 50 ? low->rc->exp_baseline : low->box.bottom;
  for (int i = 0; i < low->n_points; ++i) {
    lower[i] = low->y[i] == kPenLift ? 0 : border.count ? point_of_smooth_bord(i, border, low, half_width) : flat;
  }
}

void smooth_u_bord(const Border& border, const low_type* low, int half_width, int32_t* upper, const int32_t* lower) {
  const rc_type* rc = low->rc;
  int flat = low->box.top;
  if (border.count == 0 && rc->line_mode == kTextMode) {
    if (rc->exp_upper_conf >= 50 && rc->exp_base_conf >= 50) {
      flat = rc->exp_baseline - rc->exp_line_height;
    } else {
      int least = INT16_MAX;
      for (int i = 0; i < low->n_points; ++i) {
        if (low->y[i] != kPenLift) least = std::min(least, lower[i]);
      }
      // A third of the way from the top of the box to the highest point of the lower border: 100
      // and 160 give 67 + 53 = 120.
      flat = (2 * low->box.top + 1) / 3 + (least + 1) / 3;
    }
  }
  for (int i = 0; i < low->n_points; ++i) {
    if (low->y[i] == kPenLift) {
      upper[i] = 0;
    } else if (border.count > 1) {
      upper[i] = point_of_smooth_bord(i, border, low, half_width);
    } else {
      // A single point gives a border parallel to the lower one that passes through this point.
      upper[i] = border.count ? border[0].y + lower[i] - lower[border[0].orig] : flat;
    }
  }
}

bool sub_max_to_line(low_type* low, Border* border, const int32_t* lower, int depth) {
  bool added = false;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->mark != MAX || e->shape != kBelowLine) continue;
    // Only points that hang less than 35 per cent of depth below the border come back: with a
    // depth of 40, less than 14. If the border is full the shape stays kBelowLine.
    if ((YOf(low, e) - lower[Original(low, e->point1)]) * 100 >= 35 * depth || !insert_line_extr(low, e, border))
      continue;
    e->shape = kAddedToLine;
    added = true;
  }
  return added;
}

// The shift comes from the blank at the stroke's end, so extract_all_extr must have run before.
// The border must be sorted; a point of equal x ends up behind the new one.
bool insert_line_extr(const low_type* low, SPEC_TYPE* e, Border* border) {
  const SPEC_TYPE* end = e;
  while (end && end->mark != END) end = end->next;
  const EXTR point = MakePoint(low, e, kAdded, end ? end->blank : 0);
  int at = 0;
  while (at < border->count && (*border)[at].x < point.x) ++at;
  return border->Insert(at, point);
}

// Drops tops that rise little above the bottoms on both sides; the start or end of a stroke counts
// as such a side. At a height of 50 above the lower border, little means less than 20, or less
// than 10 with second set.
void del_tail_min(const low_type* low, Border* border, const int32_t* lower, bool second) {
  const int ratio = second ? 10 : 5;
  for (int i = 0; i < border->count; ++i) {
    EXTR& e = (*border)[i];
    const int height = lower[e.orig] - e.y;
    const auto shallow = [&](const SPEC_TYPE* max) { return IsMax(max) && (YOf(low, max) - e.y) * ratio < 2 * height; };
    const SPEC_TYPE *before = e.spec->prev, *after = e.spec->next;
    if ((before->mark == BEG || shallow(before)) && after && (after->mark == END || shallow(after))) {
      e.susp = kTailMinimum;
      e.spec->shape = kTailMinimum;
    }
  }
  border->Erase(kTailMinimum);
}

// Lists the trace indexes by ascending x, one for each x, and returns their number. The list needs
// room for all n_points.
int fill_i_point(int16_t* list, const low_type* low) {
  int count = 0;
  for (int i = 0; i < low->n_points; ++i) {
    if (low->y[i] != kPenLift) list[count++] = static_cast<int16_t>(i);
  }
  const int16_t* x = low->x;
  // Equal x are ordered by index, so unique keeps the earliest point of each column.
  std::sort(list, list + count, [&](int a, int b) { return x[a] != x[b] ? x[a] < x[b] : a < b; });
  return static_cast<int>(std::unique(list, list + count, [&](int a, int b) { return x[a] == x[b]; }) - list);
}

void calc_med_heights(const low_type* low, const Border& upper_points, const Border& lower_points, const int32_t* upper,
                      const int32_t* lower, const int16_t* list, int list_count, int* height, int* upper_line,
                      int* base_line) {
  constexpr int kSamples = 50;
  const int16_t* x = low->x;
  int first = 0, last = list_count - 1;
  if (upper_points.count >= 2 && lower_points.count >= 2) {
    // The range spans both borders together, from the earliest first point to the latest last one.
    // Beyond it the heights would only be level extensions.
    const int from = std::min(upper_points[0].x, lower_points[0].x);
    const int to = std::max(upper_points.last().x, lower_points.last().x);
    while (first < last && x[list[first]] < from) ++first;
    int end = first;
    while (end < last && x[list[end]] < to) ++end;
    last = end;
  }
  int16_t heights[kSamples], uppers[kSamples], lowers[kSamples];
  int count = 0;
  const auto take = [&](int k) {
    const int i = list[k];
    heights[count] = static_cast<int16_t>(lower[i] - upper[i]);
    uppers[count] = static_cast<int16_t>(upper[i]);
    lowers[count++] = static_cast<int16_t>(lower[i]);
  };
  // With fewer than 50 columns each one is taken; otherwise 50 samples are spread evenly over x,
  // so that densely written parts don't weigh more. This also keeps the buffers from overflowing.
  if (last - first + 1 < kSamples) {
    for (int k = first; k <= last; ++k) take(k);
  } else {
    const int from = x[list[first]], width = x[list[last]] - from;
    for (int sample = 0, k = first; sample < kSamples; ++sample) {
      const int at = from + sample * width / kSamples;
      while (k < last && x[list[k]] < at) ++k;
      // Takes the column nearer to the wanted x. Since that x only grows, k never has to go back.
      const bool before = k > first && at - x[list[k - 1]] < x[list[k]] - at;
      take(before ? k - 1 : k);
    }
  }
  *height = calc_mediana(heights, count);
  *upper_line = calc_mediana(uppers, count);
  *base_line = calc_mediana(lowers, count);
}

// Extends a border that ends earlier than the other one by copying the other's points, moved by
// delta, at the left for side 16 and otherwise at the right. The border needs at least one point.
// The copies have no spec, so they mustn't reach functions that read it, such as calc_ampl.
void correct_narrow_ends(Border* border, const Border& other, int delta, int side) {
  const auto copy = [&](const EXTR& e, int at) {
    border->Insert(at, {kAdded, e.x, static_cast<int16_t>(e.y + delta), e.orig, e.x_shift, nullptr});
  };
  if (side == 16) {
    // Read before copying, because the first insertion already changes the leftmost point.
    const int first = (*border)[0].x;
    for (int i = 0; i < other.count && other[i].x < first; ++i) copy(other[i], i);
  } else {
    const int last = border->last().x;
    for (int i = 0; i < other.count; ++i) {
      if (other[i].x > last) copy(other[i], border->count);
    }
  }
}

}  // namespace lowlevel
