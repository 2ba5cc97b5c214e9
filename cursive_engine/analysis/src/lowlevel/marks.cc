/*
 * Weighs strokes low in the line as cedillas and rewrites the element list for the one that wins.
 * Sketch scores the candidates by size into the array in uml_data, UmPostcrossModify lowers the
 * scores by place and crossings, and UmResultMark turns the first clear winner into a DOT element;
 * they need that order, between CreateUmlData and DestroyUmlData. The elements are an array and a
 * linked list at once, and removal here closes the array, relinks it and shifts cross_start and
 * angle_start. The rest are lookups and shape tests.
 */
#include "lowlevel/marks.h"

#include <algorithm>

#include "lowlevel/base.h"
#include "lowlevel/placement.h"
#include "lowlevel/shapes.h"
#include "lowlevel/steps.h"

namespace lowlevel {
namespace {

constexpr int kFull = 10;  // evidence that changes nothing

// How much a stroke's size speaks for a cedilla, against anything else, a dot and a stroke. Rows are its height,
// columns its width, in steps of 5 units; the last ones stand for all beyond.
constexpr uint8_t kAgainstElse[15][18] = {
    {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1, 0, 0}, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 2, 3, 3, 3, 3, 2, 1},
    {1, 1, 0, 0, 0, 0, 0, 0, 0, 1, 3, 4, 4, 4, 4, 4, 3, 2}, {3, 3, 2, 2, 2, 2, 2, 2, 2, 3, 3, 3, 5, 6, 6, 6, 5, 4},
    {4, 4, 4, 3, 3, 3, 3, 3, 3, 5, 5, 6, 7, 7, 7, 6, 5, 5}, {5, 5, 5, 5, 5, 5, 5, 5, 5, 6, 7, 7, 7, 7, 7, 6, 5, 5},
    {5, 5, 5, 5, 5, 5, 5, 5, 5, 6, 7, 7, 7, 7, 7, 6, 5, 5}, {5, 5, 5, 5, 5, 5, 5, 5, 5, 6, 7, 7, 7, 7, 7, 6, 5, 5},
    {5, 5, 5, 5, 5, 5, 5, 5, 5, 6, 7, 7, 7, 7, 7, 6, 5, 5}, {5, 5, 5, 5, 5, 5, 5, 5, 5, 6, 7, 7, 7, 7, 7, 6, 5, 5},
    {4, 4, 4, 5, 5, 5, 5, 5, 5, 6, 7, 7, 7, 7, 7, 6, 5, 5}, {3, 3, 3, 4, 5, 5, 5, 5, 5, 6, 7, 7, 7, 7, 7, 6, 5, 5},
    {1, 2, 2, 3, 3, 4, 5, 5, 5, 6, 7, 7, 7, 7, 7, 6, 5, 5}, {0, 1, 1, 2, 3, 4, 4, 5, 5, 6, 7, 7, 7, 7, 7, 6, 5, 5},
    {0, 0, 0, 1, 2, 2, 3, 4, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5},
};
constexpr uint8_t kAgainstDot[11][15] = {
    {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1},
    {0, 0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 2, 2, 2, 3},
    {2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 3, 3, 4, 5},
    {3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 4, 5, 6, 7},
    {4, 5, 6, 4, 4, 4, 4, 4, 4, 4, 4, 5, 7, 8, 9},
    {5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 7, 9, 10, 10},
    {6, 5, 5, 6, 6, 6, 6, 6, 6, 6, 6, 7, 9, 10, 10},
    {8, 7, 7, 7, 7, 7, 7, 7, 6, 6, 6, 7, 9, 10, 10},
    {10, 8, 8, 9, 9, 9, 9, 8, 7, 7, 7, 7, 9, 10, 10},
    {9, 10, 10, 10, 10, 10, 10, 9, 9, 8, 8, 9, 10, 10, 10},
    {8, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10},
};
constexpr uint8_t kAgainstStroke[12][23] = {
    {2, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {4, 3, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {6, 5, 3, 2, 1, 1, 2, 2, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {8, 6, 5, 3, 3, 3, 3, 3, 3, 3, 3, 2, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0},
    {9, 7, 6, 5, 5, 5, 5, 4, 4, 4, 5, 3, 3, 3, 3, 2, 1, 0, 0, 0, 0, 0, 0},
    {9, 8, 8, 7, 7, 7, 6, 5, 5, 6, 7, 5, 5, 4, 5, 4, 2, 0, 0, 0, 0, 0, 0},
    {9, 10, 9, 8, 8, 9, 8, 7, 7, 8, 8, 7, 6, 5, 5, 4, 2, 2, 2, 2, 2, 2, 2},
    {10, 10, 10, 10, 10, 10, 10, 9, 9, 10, 10, 9, 8, 7, 6, 5, 3, 4, 3, 3, 2, 2, 2},
    {10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 9, 8, 6, 6, 5, 5, 4, 3, 3, 3, 2},
    {10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 9, 8, 6, 5, 5, 5, 4, 3, 3, 3},
    {10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 9, 8, 7, 6, 5, 4, 4, 3, 3},
    {10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 9, 8, 7, 6, 5, 5, 4, 3},
};

// By where the stroke stands: last in the word and at its right end, last by time, or in between.
constexpr uint8_t kForCedilla[] = {4, 10, 10}, kForElse[] = {10, 4, 10}, kForDot[] = {10, 4, 4};
// By whether it crosses another stroke.
constexpr uint8_t kDotCrossing[] = {10, 7}, kCommaCrossing[] = {10, 6};

// Height 23 and width 52 read row 4, column 10. Height 90 would be row 18 and is clamped to the
// last row, so no size reads outside the table.
template <size_t Rows, size_t Columns>
uint8_t SizeMark(const uint8_t (&table)[Rows][Columns], int width, int height) {
  const auto at = [](int v, size_t n) { return std::clamp(v / 5, 0, static_cast<int>(n) - 1); };
  return table[at(height, Rows)][at(width, Columns)];
}

// Adds up what each score lacks to 10, down to 0: 7 and 4 lack 3 and 6, which leaves 1. A 10
// leaves the other score as it is.
uint8_t Both(int a, int b) { return static_cast<uint8_t>(std::max(a + b - kFull, 0)); }

// Refuses a mark when the array is full or was not allocated. Capacity then becomes kNone, so
// later marks are refused as well.
int Write(_UM_MARKS_CONTROL* ctl, const _UM_MARKS& mark) {
  if (ctl->count < 0 || ctl->count >= ctl->capacity) {
    ctl->capacity = kNone;
    return 1;
  }
  ctl->marks[ctl->count++] = mark;
  return 0;
}

// Calls f for both elements of each crossing that joins a stroke to another one.
template <class F>
bool ForCrossingsWithOthers(const low_type* low, int group, F f) {
  bool any = false;
  for (int i = low->uml_data->cross_start; i + 1 < low->specl_len; i += 2) {
    SPEC_TYPE* pair = low->specl + i;
    const int a = GetGroupNumber(low, pair[0].first), b = GetGroupNumber(low, pair[1].first);
    if (a == b || (a != group && b != group)) continue;
    any = true;
    f(pair);
  }
  return any;
}

// Whether only marks follow a stroke.
bool IsLastLetter(const low_type* low, int group) {
  for (int g = group; g < low->group_count && group != low->group_count - 1; ++g) {
    const SPEC_TYPE* e = low->specl->next;
    while (e && !((e->mark == HATCH || e->mark == DOT) && e->first == low->groups[g].first)) {
      if (e->mark == MIN || e->mark == MAX) return false;
      e = e->next;
    }
  }
  return true;
}

int Position(const low_type* low, int group) {
  // Ten units of slack: a stroke that ends at 300 still ends a word that reaches 310.
  const int right = low->groups[group].box.right + 10;
  const bool ends_word = low->box.right <= right;
  const bool last = IsLastLetter(low, group);
  if (ends_word) return 0;
  if (last) return 1;
  int before = 0;
  for (int g = 0; g < group; ++g) before = std::max<int>(before, low->groups[g].box.right);
  // From the third stroke on, one that ends well left of earlier ink counts as last by time too:
  // 150 + 10 is less than 200.
  return group >= 2 && right < before ? 1 : 2;
}

// Takes elements out of the array and links it in its order, which it still has at this time.
void DestroySpeclElements(low_type* low, int from, int to) {
  const int removed = to - from + 1;
  SPEC_TYPE* specl = low->specl;
  std::copy(specl + to + 1, specl + low->specl_len, specl + from);
  low->specl_len = static_cast<int16_t>(low->specl_len - removed);
  low->specl_last = static_cast<int16_t>(low->specl_len - 1);
  // Removing 5 to 7 moves a start at 10 to 7, and a start at 6 to 5.
  for (int16_t* start : {&low->uml_data->cross_start, &low->uml_data->angle_start}) {
    if (*start > to) {
      *start = static_cast<int16_t>(*start - removed);
    } else if (*start >= from) {
      *start = static_cast<int16_t>(from);
    }
  }
  for (int i = from; i < low->specl_len; ++i) Attach2ndTo1st(specl + i - 1, specl + i);
  specl[low->specl_last].next = nullptr;
}

// Removes a stroke's angles and crossings.
void DestroyAppended(low_type* low, int group) {
  const auto own = [&](int i) { return GetGroupNumber(low, low->specl[i].first) == group; };
  // Angles are single elements and crossings are pairs. After a removal the next element already
  // stands at i, so i stays.
  for (int i = low->uml_data->angle_start; i < low->specl_len;) {
    const bool angle = low->specl[i].mark == ANGLE;
    const int last = angle ? i : std::min(i + 1, low->specl_len - 1);
    // One end in the stroke is enough to remove the pair, since half a crossing would put the
    // steps of 2 in ForCrossingsWithOthers out of line.
    if (own(i) || own(last)) {
      DestroySpeclElements(low, i, last);
    } else {
      i = last + 1;
    }
  }
}

// Makes a stroke a cedilla. i is its BEG.
void MakeCedilla(low_type* low, int i, const _UM_MARKS& mark) {
  const POINTS_GROUP group = low->groups[mark.group];
  SPEC_TYPE* d = low->specl + i + 1;
  // A HATCH or DOT needs just the new labels. A stroke read as a letter must also lose its inner
  // elements, angles and crossings.
  const bool was_mark = d->mark == HATCH || d->mark == DOT;
  d->mark = DOT;
  d->extra = kCedilla;
  d->point1 = d->point2 = kNone;
  if (!was_mark) {
    // The crossing has to be read before DestroyAppended takes it away.
    if (const SPEC_TYPE* c = find_CROSS(low, group.first, group.last)) d->point1 = static_cast<int16_t>(Middle(c + 1));
    int end = i + 1;
    while (end < low->specl_len && low->specl[end].mark != END) ++end;
    if (end == low->specl_len) return;
    d->last = low->specl[end].last;
    if (end > i + 2) DestroySpeclElements(low, i + 2, end - 1);
    DestroyAppended(low, mark.group);
  }
  if (mark.position == 1) d->extra = kCedillaAtPoint;
}

}  // namespace

int CreateUmlData(_UM_MARKS_CONTROL* ctl, int16_t capacity) {
  const uint32_t size = static_cast<uint32_t>(capacity) * sizeof(_UM_MARKS);
  ctl->marks = static_cast<_UM_MARKS*>(HWRMemoryAlloc(size));
  ctl->capacity = ctl->marks ? capacity : int16_t{kNone};
  ctl->count = ctl->marks ? 0 : int16_t{kNone};
  if (!ctl->marks) return 1;
  std::fill_n(ctl->marks, capacity, _UM_MARKS{});
  return 0;
}

// Can be repeated, and called after a failed CreateUmlData, since marks is null then.
void DestroyUmlData(_UM_MARKS_CONTROL* ctl) {
  if (ctl->marks) HWRMemoryFree(ctl->marks);
  ctl->marks = nullptr;
  ctl->capacity = 0;
  ctl->count = kNone;
}

int Sketch(low_type* low) {
  for (int g = 1; g < low->group_count; ++g) {
    const _RECT& box = low->groups[g].box;
    _UM_MARKS mark = {};
    mark.top_zone = static_cast<uint8_t>(HeightInLine(box.top, low));
    mark.bottom_zone = static_cast<uint8_t>(HeightInLine(box.bottom, low));
    // Zones grow downwards; a top above zone 7 lies too high for a cedilla.
    if (mark.top_zone < 7) continue;
    const int width = box.right - box.left, height = box.bottom - box.top;
    mark.cd_els = SizeMark(kAgainstElse, width, height);
    mark.cd_dot = SizeMark(kAgainstDot, width, height);
    mark.cd_str = SizeMark(kAgainstStroke, width, height);
    // Each pair starts out adding up to 10. UmPostcrossModify lowers the sides separately, so the
    // sum does not hold later.
    mark.els_cd = static_cast<uint8_t>(kFull - mark.cd_els);
    mark.dot_cd = static_cast<uint8_t>(kFull - mark.cd_dot);
    mark.str_cd = static_cast<uint8_t>(kFull - mark.cd_str);
    mark.um_com = mark.com_um = kFull;
    mark.group = static_cast<int16_t>(g);
    mark.crosses_other = kNone;
    const SPEC_TYPE& last = low->specl[low->specl_len - 1];
    if (g < low->bad_group && last.mark == BEG && last.first == low->groups[g].first) return 1;
    Write(low->uml_data, mark);
  }
  return 0;
}

void UmPostcrossModify(low_type* low) {
  for (int i = 0; i < low->uml_data->count; ++i) {
    _UM_MARKS& m = low->uml_data->marks[i];
    if (m.group >= low->group_count) continue;
    const int crosses = ForCrossingsWithOthers(low, m.group, [](SPEC_TYPE*) {});
    const int p = Position(low, m.group);
    m.crosses_other = static_cast<int8_t>(crosses);
    m.position = static_cast<uint8_t>(p);
    // Size alone settles the case below 3 and above 7. In between, cd_dot 6 at position 2 with a
    // crossing stays 6 + 10 - 10 = 6, then becomes 6 + 7 - 10 = 3, while dot_cd falls from 4 to 0.
    if (m.cd_dot >= 3 && m.cd_dot <= 7) {
      m.cd_dot = Both(Both(m.cd_dot, kForCedilla[p]), kDotCrossing[crosses]);
      m.dot_cd = Both(m.dot_cd, kForDot[p]);
    }
    m.cd_str = Both(m.cd_str, kForCedilla[p]);
    m.str_cd = Both(m.str_cd, kForElse[p]);
    m.cd_els = Both(m.cd_els, kForCedilla[p]);
    m.els_cd = Both(m.els_cd, kForElse[p]);
    m.com_um = Both(Both(m.com_um, kForDot[p]), kCommaCrossing[crosses]);
    m.um_com = Both(m.um_com, kForCedilla[p]);
  }
}

void UmResultMark(low_type* low) {
  const _UM_MARKS_CONTROL* ctl = low->uml_data;
  const _UM_MARKS* m = ctl->marks;
  const _UM_MARKS* end = m + std::max<int>(ctl->count, 0);
  // A cedilla must win all three comparisons, and a tie loses. With cd_els and els_cd both 5,
  // position 1 cuts els_cd to 0 and the cedilla wins this one; position 2 leaves the tie.
  m = std::find_if(
      m, end, [](const _UM_MARKS& k) { return k.els_cd < k.cd_els && k.dot_cd < k.cd_dot && k.cd_str > k.str_cd; });
  if (m == end || m->group >= low->group_count) return;
  const int first = low->groups[m->group].first;
  for (int i = 1; i + 1 < low->specl_len && i < ctl->angle_start; ++i) {
    const SPEC_TYPE& e = low->specl[i];
    if (e.mark == STROKE && GetGroupNumber(low, e.first) == m->group) {
      DestroySpeclElements(low, i, i);
      --i;
    } else if (e.mark == BEG && e.first == first) {
      MakeCedilla(low, i, *m);
      return;
    }
  }
}

void DotPostcrossModify(low_type* low) {
  for (int i = 1; i < low->uml_data->angle_start; ++i) {
    SPEC_TYPE& e = low->specl[i];
    if (e.mark != DOT || e.extra != 0) continue;
    const int g = GetGroupNumber(low, e.first);
    if (g == kNone) continue;
    const _RECT& box = low->groups[g].box;
    const int w = box.right - box.left, h = box.bottom - box.top;
    const bool flat = HeightInLine(box.bottom, low) < 8 && w > 17 && (h == 0 || w * 100 / h >= 9);
    // For a flat stroke the call both asks for crossings and relabels them, so flat has to be
    // tested first.
    if (flat && ForCrossingsWithOthers(low, g, [](SPEC_TYPE* pair) { pair[0].mark = pair[1].mark = HATCH_CROSS; })) {
      e.mark = HATCH;
      e.extra = kCedilla;
    } else {
      // Takes out elements from angle_start on, behind i, so e and the walk stay valid.
      DestroyAppended(low, g);
    }
  }
}

// Gives the last class whose start is not above value: for a scale of 0, 10, 20, value 10 gives 1
// and 25 gives 2. The scale must ascend; a value below it gives 0.
int FetchTableNumber(int value, const uint8_t* scale, int n) {
  return std::max(static_cast<int>(std::upper_bound(scale, scale + n, value) - scale) - 1, 0);
}

// Rows lie one after another: row class 2 and column class 3 of 6 columns read entry 15. With row
// kNone the first row is used.
int GetMarks(const BIT_MARK_TABLE_CONTROL* control, int row, int column) {
  int at = FetchTableNumber(column, control->column_scale, control->column_count);
  if (row != kNone && control->row_scale) {
    at += FetchTableNumber(row, control->row_scale, control->row_count) * control->column_count;
  }
  return static_cast<int>(control->table[at] & 0x0F);
}

int MarkPCounter(const low_type* low, const SPEC_TYPE* e, int mark) {
  int count = 0;
  for (; e && e->mark != END; e = e->next) {
    if (e->mark != mark) continue;
    const SPEC_TYPE *b = e->prev, *a = b ? b->prev : nullptr;
    // A MIN goes through ShapeFilter when a MAX and another MIN stand directly before it; without
    // them it counts untested.
    const bool zigzag = mark == MIN && IsMark(b, MAX) && IsMark(a, MIN);
    count += !zigzag || ShapeFilter(low, a->point1, b->point1, e->point1);
  }
  return count;
}

bool ShapeFilter(const low_type* low, int i, int j, int k) {
  const int16_t *x = low->x, *y = low->y;
  const int64_t ax = x[i] - x[j], ay = y[i] - y[j], bx = x[k] - x[j], by = y[k] - y[j];
  const int64_t a = ax * ax + ay * ay, b = bx * bx + by * by, dot = ax * bx + ay * by;
  // Compares the squared cosine at j, in percent, with 90, so angles under about 18 degrees are
  // spikes. From (0,0) over (10,80) to (20,0) it is 93 and closed; from (0,0) over (20,80) to
  // (40,0) it is 77 and open. Points that coincide count as open and are sorted out before the
  // divisions.
  return a == 0 || b == 0 || dot <= 0 || dot * 100 / std::min(a, b) * dot / std::max(a, b) < 90;
}

}  // namespace lowlevel
