/*
 * Cuts strokes at their sharp angles and measures the pieces between the cuts. CreateSDS makes the
 * table in low->sds; StrElements then appends a run of records for a stroke, with RareAngle
 * finding the cuts and iMostFarDoubleSide measuring what lies between them. BildHigh and RelHigh
 * turn y values into height codes. Records hold point numbers of the working trajectory until
 * Recount or RecountBegEndInSDS replaces them, so whatever reads low->x and low->y through them
 * has to run before that. DestroySDS gives the memory back.
 */
#include "lowlevel/segments.h"

#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"
#include "lowlevel/filter.h"
#include "lowlevel/geometry.h"

namespace lowlevel {
namespace {

constexpr int kLocalList = 80;

int Root(int64_t square) { return HWRMathILSqrt(square); }

// Whether the pen turns sharply at j, seen over one and over two points. 100 x squared cosine of a right angle is 0,
// and grows as the turn gets flatter.
bool IsSharp(const int16_t* x, const int16_t* y, int first, int last, int j, int limit) {
  for (int d = 1; d <= 2; ++d) {
    const int back = std::max(j - d, first), ahead = std::min(j + d, last);
    const int64_t bx = x[back] - x[j], by = y[back] - y[j], fx = x[ahead] - x[j], fy = y[ahead] - y[j];
    const int64_t b = bx * bx + by * by, f = fx * fx + fy * fy, dot = bx * fx + by * fy;
    // A neighbour on the same spot, or one cut off by the stroke's end, has no direction, so this
    // distance says nothing.
    if (b == 0 || f == 0) continue;
    // Dividing between the multiplications keeps the product within 64 bits. Arms (-10, 0) and (3,
    // 10) give dot -30 and 900 / 109 = 8, which is sharp; with (5, 10) the result is 20, which
    // isn't, even under the looser limit.
    if (dot >= 0 || dot * 100 / std::min(b, f) * dot / std::max(b, f) < limit) return true;
  }
  return false;
}

// Where a segment begins or ends at an angle: in its middle, unless it spans only two points.
int16_t Joint(const SPEC_TYPE& e, int16_t edge) { return e.first + 1 < e.last ? e.point1 : edge; }

}  // namespace

// n has to fit in 16 bits. The records are left unset, and count alone tells how many are valid.
bool CreateSDS(low_type* low, int n) {
  _SDS_CONTROL_TYPE* ctl = low->sds;
  ctl->records = static_cast<_SDS_TYPE*>(HWRMemoryAlloc(static_cast<uint32_t>(n) * sizeof(_SDS_TYPE)));
  if (!ctl->records) return false;
  ctl->capacity = static_cast<int16_t>(n);
  ctl->count = 0;
  return true;
}

void DestroySDS(low_type* low) {
  // Clearing the pointer below makes a second call harmless and lets Recount see that there is no
  // table.
  if (!low->sds || !low->sds->records) return;
  HWRMemoryFree(low->sds->records);
  low->sds->records = nullptr;
}

bool NoteSDS(_SDS_CONTROL_TYPE* ctl, const _SDS_TYPE* rec) {
  // The last place stays free: a table made for 100 records takes 99.
  if (ctl->count >= ctl->capacity - 1) return false;
  ctl->records[ctl->count++] = *rec;
  return true;
}

int InitElementSDS(_SDS_TYPE* rec) {
  *rec = _SDS_TYPE{};
  return 0;
}

bool Init_SDS_Element(_SDS_TYPE* rec) {
  if (!rec) return false;
  InitElementSDS(rec);
  rec->first = rec->last = kNone;
  return true;
}

int InitSDS(_SDS_TYPE* records, int16_t* count, int n) {
  std::fill_n(records, n, _SDS_TYPE{});
  *count = 0;
  return 0;
}

int RareAngle(low_type* low, const SPEC_TYPE* stroke, SPEC_TYPE* list, int16_t* count) {
  int start = -1;
  // The loop runs on to the stroke's last point, which doesn't count as sharp, so that an angle
  // reaching up to it is still closed.
  for (int j = stroke->first + 1; j <= stroke->last; ++j) {
    // An angle begins under limit 16 but goes on under 20, so that one slightly flatter point
    // doesn't split it in two.
    const bool sharp = j < stroke->last && IsSharp(low->x, low->y, stroke->first, stroke->last, j, start < 0 ? 16 : 20);
    if (sharp && start < 0) start = j;
    if (sharp || start < 0) continue;
    // Stops early while there is still room for the END element that StrElements adds. The angles
    // found so far stay.
    if (*count > kLocalList - 4) return 0;
    SPEC_TYPE angle;
    InitSpeclElement(&angle);
    angle.mark = ANGLE;
    angle.first = static_cast<int16_t>(start);
    angle.last = static_cast<int16_t>(j - 1);
    angle.point1 = static_cast<int16_t>((start + j - 1) / 2);
    NoteSpecl(low, &angle, list, count, kLocalList);
    start = -1;
  }
  return 1;
}

// Returns 1 when a list or the table is full; records already written then stay in the table
// without an end record.
int StrElements(low_type* low, SPEC_TYPE* stroke) {
  _SDS_CONTROL_TYPE* ctl = low->sds;
  ctl->stroke_first = ctl->count;
  stroke->point2 = ctl->count;
  SPEC_TYPE list[kLocalList] = {};
  int16_t count = 0;
  SPEC_TYPE edge = {};
  edge.mark = BEG;
  edge.first = edge.last = edge.point1 = stroke->first;
  NoteSpecl(low, &edge, list, &count, kLocalList);
  RareAngle(low, stroke, list, &count);
  edge.mark = END;
  edge.first = edge.last = edge.point1 = stroke->last;
  if (!NoteSpecl(low, &edge, list, &count, kLocalList)) return 1;

  _SDS_TYPE begin = {};
  begin.mark = kStrokeBegin;
  begin.first = stroke->first;
  begin.last = stroke->last;
  xMinMax(begin.first, begin.last, low->x, low->y, &begin.xmin, &begin.xmax);
  yMinMax(begin.first, begin.last, low->y, &begin.ymin, &begin.ymax);
  // The begin record's fields hold other things than a segment's; segments.h lists them.
  begin.slope = ctl->count;
  begin.far_ratio = 1;
  begin.len_ratio = stroke->shape;
  begin.share = stroke->place;
  const int16_t index = ctl->count;
  if (!NoteSDS(ctl, &begin)) return 1;

  int longest = -1;
  int64_t total = 0;
  // Neighbours in the list bound one segment, so a stroke with two angles gives four entries and
  // three segments.
  for (int k = 0; k + 1 < count; ++k) {
    _SDS_TYPE segment = {};
    segment.first = Joint(list[k], list[k].last);
    segment.last = Joint(list[k + 1], list[k + 1].first);
    int foot_x, foot_y;
    iMostFarDoubleSide(low->x, low->y, &segment, &foot_x, &foot_y, true);
    if (!NoteSDS(ctl, &segment)) return 1;
    total += segment.length;
    // The chord decides which segment is longest, not the path along the curve. Among equals the
    // first one stays, and starting from -1 lets even a closed segment with chord 0 count.
    if (segment.chord > longest) {
      longest = segment.chord;
      ctl->records[index].far_ratio = static_cast<int16_t>(k + 1);
    }
  }
  ctl->records[index].length = static_cast<int32_t>(total);
  // Shares are percentages of the summed path, 30 of 120 giving 25, and have to wait for the
  // total. The begin record is left out because its share holds a height code.
  for (int i = index + 1; i < ctl->count; ++i) {
    ctl->records[i].share = static_cast<int16_t>(total ? ctl->records[i].length * int64_t{100} / total : 100);
  }
  _SDS_TYPE end = {};
  end.mark = kStrokeEnd;
  end.first = end.last = stroke->last;
  return NoteSDS(ctl, &end) ? 0 : 1;
}

int iMostFarDoubleSide(const int16_t* x, const int16_t* y, _SDS_TYPE* rec, int* foot_x, int* foot_y, bool with_length) {
  const int first = rec->first, last = rec->last;
  const int x0 = x[first], y0 = y[first];
  const int64_t dx = x[last] - x0, dy = y[last] - y0;
  rec->mark = kPlainChord;
  rec->idx_neg = rec->idx_pos = rec->idx_far = rec->first;
  *foot_x = x0;
  *foot_y = y0;
  // Ends on the same spot give no direction. Box, length and len_ratio are not written here, so
  // the caller must pass a cleared record, as StrElements does.
  if (dx == 0 && dy == 0) {
    rec->slope = rec->dist_far = rec->far_ratio = kNone;
    rec->chord = rec->dist_neg = rec->dist_pos = 0;
    return 0;
  }
  xMinMax(first, last, x, y, &rec->xmin, &rec->xmax);
  yMinMax(first, last, y, &rec->ymin, &rec->ymax);
  rec->slope = static_cast<int16_t>(ChordSlope(static_cast<int>(dx), static_cast<int>(dy)));
  int64_t least = 0, most = 0;
  for (int i = first; i <= last; ++i) {
    if (y[i] == kPenLift) continue;
    const int64_t cross = dx * (y[i] - y0) - dy * (x[i] - x0);
    const bool both = dy != 0, below = y[i] >= y0;
    if ((both || below) && cross > most) {
      most = cross;
      rec->idx_pos = static_cast<int16_t>(i);
    }
    if ((both || !below) && cross < least) {
      least = cross;
      rec->idx_neg = static_cast<int16_t>(i);
    }
  }
  const auto distance = [&](int i) {
    return static_cast<int16_t>(Root(QDistFromChord(x0, y0, x[last], y[last], x[i], y[i])));
  };
  rec->dist_neg = least < 0 ? distance(rec->idx_neg) : int16_t{0};
  rec->dist_pos = most > 0 ? distance(rec->idx_pos) : int16_t{0};
  // At least 1, because the ratios and the foot below divide by it.
  rec->chord = static_cast<int16_t>(std::max(Root(dx * dx + dy * dy), 1));
  const bool negative = rec->dist_pos < rec->dist_neg;
  rec->dist_far = negative ? rec->dist_neg : rec->dist_pos;
  rec->idx_far = negative ? rec->idx_neg : rec->idx_pos;
  // In percent of the chord: 30 away from a chord of 120 gives 25.
  rec->far_ratio = static_cast<int16_t>(std::min(rec->dist_far * 100 / rec->chord, INT16_MAX));
  // Projects the farthest point on the chord. From (0, 0) to (100, 0) with the point (40, 30), t
  // is 4000, and dividing by 100 twice puts the foot at (40, 0).
  const int64_t t = (x[rec->idx_far] - x0) * dx + (y[rec->idx_far] - y0) * dy;
  *foot_x = static_cast<int>(x0 + dx * t / rec->chord / rec->chord);
  *foot_y = static_cast<int>(y0 + dy * t / rec->chord / rec->chord);
  // A curve that stays on one side can't cross its chord, so the search is spared.
  if (rec->dist_neg && rec->dist_pos && HordIntersectDetect(rec, x, y)) rec->mark = kCrossedChord;
  if (with_length) {
    int64_t length = 0;
    for (int i = first; i < last; ++i) {
      // Steps to or from a pen lift carry no ink and add no length.
      if (y[i] != kPenLift && y[i + 1] != kPenLift) length += Root(DistanceSquare(i, i + 1, x, y));
    }
    rec->length = static_cast<int32_t>(std::min<int64_t>(length, INT32_MAX));
    // A straight segment gives about 100, and a larger value means a longer way round.
    rec->len_ratio = static_cast<int16_t>(std::min<int64_t>(length * 100 / rec->chord, INT16_MAX));
  }
  return 0;
}

bool HordIntersectDetect(const _SDS_TYPE* rec, const int16_t* x, const int16_t* y) {
  const int a = rec->first, b = rec->last;
  // Pieces near the chord's ends are left out, since the curve meets the chord there anyway. With
  // points 0 to 5, the piece from 2 to 3 is the only one tested.
  for (int j = a + 2; j <= b - 3; ++j) {
    if (is_cross(x[a], y[a], x[b], y[b], x[j], y[j], x[j + 1], y[j + 1])) return true;
  }
  return false;
}

// RelHigh searches these from the top down, so they have to ascend. The outer two reach at least
// kLineUnits beyond the lines and move further out with the ink.
void BildHigh(int top, int bottom, int32_t* h) {
  h[0] = std::min(top, kUpperLine - kLineUnits);
  h[10] = std::max(bottom, kBaseLine + kLineUnits);
  h[1] = (h[0] + kUpperLine) / 2;
  h[2] = h[0] / 5 + 8107;
  h[3] = kUpperLine;
  h[4] = 10153;
  h[5] = 10174;
  h[6] = 10193;
  h[7] = kBaseLine;
  h[8] = h[10] / 5 + 8171;
  h[9] = (h[10] + kBaseLine) / 2;
}

bool RelHigh(const int16_t* y, int a, int b, const int32_t* bounds, uint8_t* bottom_code, uint8_t* top_code) {
  int16_t top, bottom;
  yMinMax(std::min(a, b), std::max(a, b), y, &top, &bottom);
  // A value on a bound belongs to the zone above it. Up to bounds[1] the code is 9, between
  // bounds[3] and bounds[4] it is 6, and past bounds[9] it is 0.
  const auto code = [&](int v) {
    int k = 1;
    while (k <= 9 && v > bounds[k]) ++k;
    return static_cast<uint8_t>(10 - k);
  };
  *top_code = code(top);
  *bottom_code = code(bottom);
  // False tells that the ink leaves the outer bounds; both codes are set all the same.
  return top >= bounds[0] && bottom <= bounds[10];
}

// To be run once per table: a second pass would look up numbers that are already translated.
int Recount(low_type* low) {
  _SDS_CONTROL_TYPE* ctl = low->sds;
  if (!ctl || !ctl->records) return 1;
  const int16_t* map = low->buffers[2].ptr;
  int meeting = kNone;
  for (int i = 0; i < ctl->count; ++i) {
    _SDS_TYPE& rec = ctl->records[i];
    if (rec.mark == kStrokeBegin || rec.mark == kStrokeEnd) {
      meeting = kNone;
    } else {
      if (meeting != kNone) rec.first = static_cast<int16_t>(meeting);
      meeting = kNone;
      // Neighbours two or more points apart are made to meet halfway, 20 and 24 both becoming 22.
      // This happens in working numbers, so meeting is carried to the next record and translated
      // there.
      if (i + 1 < ctl->count && ctl->records[i + 1].first - rec.last >= 2) {
        meeting = (rec.last + ctl->records[i + 1].first) / 2;
        rec.last = static_cast<int16_t>(meeting);
      }
      rec.idx_neg = map[rec.idx_neg];
      rec.idx_pos = map[rec.idx_pos];
      rec.idx_far = map[rec.idx_far];
    }
    rec.first = map[rec.first];
    rec.last = map[rec.last];
  }
  return 0;
}

// Translates the ends alone; idx_neg, idx_pos and idx_far keep their working numbers.
int RecountBegEndInSDS(low_type* low) {
  const int16_t* map = low->buffers[2].ptr;
  for (int i = 0; i < low->sds->count; ++i) {
    _SDS_TYPE& rec = low->sds->records[i];
    rec.first = static_cast<int16_t>(NewIndex(map, low->y, rec.first, low->n_points, 0));
    rec.last = static_cast<int16_t>(NewIndex(map, low->y, rec.last, low->n_points, 2));
  }
  return 0;
}

int RecountSlantInSDS(int slope, int slant) {
  if (slant == 0) return slope;
  if (slope == INT16_MAX) return 10000 / slant;
  const int shift = SlopeShiftDx(-slope, slant);
  // A shift of 20 turns slope 50 into 5000 / 80 = 62. At 100 the divisor would be 0, and INT16_MAX
  // stands for that slope, as it does on the way in.
  return shift == 100 ? INT16_MAX : slope * 100 / (100 - shift);
}

}  // namespace lowlevel
