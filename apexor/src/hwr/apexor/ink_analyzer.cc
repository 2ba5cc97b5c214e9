/*
 * Measures ink: bounding boxes, point and dot counts, angles, extremes and turning points. Results
 * go out through pointers or as return values, and nothing is kept between calls. Boxes grow point
 * by point from an inverted empty box, and FindInteriorPoint builds on the extremes from
 * FindMinMaxXY. The searches for extremes compare strictly, so the first of equal points wins.
 */
#include "hwr/apexor/ink_analyzer.h"

#include <algorithm>
#include <cstdlib>

#include "hwr/apexor/template_set.h"
#include "porting/geometry.h"

namespace SCRB {

namespace geometry = kavrin::geometry;

namespace {

// Grows `box` to hold `point`. Starting from the empty box this gives the box of all points.
void Extend(tagRect* box, const tagPoint& point) {
  box->left = std::min(box->left, point.x);
  box->top = std::min(box->top, point.y);
  box->right = std::max(box->right, point.x);
  box->bottom = std::max(box->bottom, point.y);
}

void Extend(tagRect* box, const vector<tagPoint>& points) {
  for (const tagPoint& point : points) Extend(box, point);
}

// Inside out, so that the first point sets all four sides. With no points GetBound hands back this
// box, whose left is greater than its right.
constexpr tagRect kEmptyBox = {0xFFFF, 0xFFFF, 0, 0};

// Both ends may equal the count, because FindMinimum stops before `to`. A range with `from` above
// `to` passes as well and is simply empty.
bool IsRangeInside(const Ink::Stroke& stroke, int16_t from, int16_t to) {
  const int32_t count = std::ssize(stroke.m_points);
  return from >= 0 && to >= 0 && from <= count && to <= count;
}

ResultCode FindMinimum(const Ink::Stroke* stroke, uint16_t tagPoint::*axis, int16_t from, int16_t to, int16_t* index,
                       int16_t* min) {
  constexpr int16_t kStart = 360;
  if (stroke == nullptr || index == nullptr || min == nullptr) return kObjectMissing;
  if (!IsRangeInside(*stroke, from, to)) return kOutOfRange;
  *index = 0;
  *min = kStart;
  for (int16_t i = from; i < to; ++i) {
    const uint16_t value = stroke->m_points[i].*axis;
    // Whatever is below *min fits int16_t, so the narrowing loses nothing.
    if (value < *min) {
      *min = static_cast<int16_t>(value);
      *index = i;
    }
  }
  return kSuccess;
}

}  // namespace

// A polynomial in r, which runs from -1 to 1 over the quarter turn around the diagonal; `base` is the diagonal's angle.
int32_t MathHelper::Atan2(int32_t y, int32_t x) {
  // In 64 bits neither the absolute value of INT32_MIN nor the products with 10000 overflow.
  const int64_t ay = std::abs(int64_t{y});
  int64_t base;
  int64_t r;
  if (x < 0) {
    base = 23561;
    // x is negative, so the divisor is at least 1. For y = 0 this gives r = -10000 and an angle of
    // 31415, half a turn.
    r = (ay + x) * 10000 / (ay - x);
  } else {
    // Also covers the origin, where the division below would be 0 / 0. For x > 0 it gives an exact
    // 0 where the polynomial ends at -1.
    if (ay == 0) return 0;
    base = 7853;
    r = (x - ay) * 10000 / (ay + x);
  }
  const int64_t angle = base + (r * 1963 / 10000 * r / 10000 - 9817) * r / 10000;
  return static_cast<int32_t>(y < 0 ? -angle : angle);
}

ResultCode InkAnalyzer::GetPointSize(const vector<Ink::Stroke>* strokes, uint32_t* count) {
  *count = 0;
  for (const Ink::Stroke& stroke : *strokes) *count += stroke.m_points.size();
  return kSuccess;
}

ResultCode InkAnalyzer::GetPointSize(const Ink* ink, uint32_t* count) { return GetPointSize(&ink->m_strokes, count); }

ResultCode InkAnalyzer::GetDotSize(const Ink* ink, uint32_t* count) {
  *count = 0;
  for (const Shape& shape : ink->m_shapes) *count += shape.m_type == Shape::kDot;
  return kSuccess;
}

ResultCode InkAnalyzer::GetDotSize(const InkRO& ink, uint32_t* count) {
  *count = 0;
  // Adds each dot's size(), whereas the overload for Ink counts 1 per dot.
  for (const ShapeRO shape : ink.shapes()) *count += shape.type() == Shape::kDot ? shape.size() : 0;
  return kSuccess;
}

ResultCode InkAnalyzer::GetBound(const tagPoint* a, const tagPoint* b, tagRect* box) {
  *box = kEmptyBox;
  Extend(box, *a);
  Extend(box, *b);
  return kSuccess;
}

ResultCode InkAnalyzer::GetBound(const vector<tagPoint>* points, tagRect* box) {
  *box = kEmptyBox;
  Extend(box, *points);
  return kSuccess;
}

ResultCode InkAnalyzer::GetBound(const Ink::Stroke* stroke, tagRect* box) { return GetBound(&stroke->m_points, box); }

ResultCode InkAnalyzer::GetBound(const vector<Ink::Stroke>* strokes, tagRect* box, uint16_t skip) {
  *box = kEmptyBox;
  for (int32_t i = 0; i < std::ssize(*strokes); ++i) {
    // kSkipNone is tested first, so a stroke whose index happens to equal it is still included. An
    // index past the end skips nothing.
    if (skip == kSkipNone || i != skip) Extend(box, (*strokes)[i].m_points);
  }
  return kSuccess;
}

ResultCode InkAnalyzer::GetBound(const Ink* ink, tagRect* box, uint16_t skip, bool withShapes) {
  (void)GetBound(&ink->m_strokes, box, skip);
  // The shapes must come after the strokes, because GetBound resets the box. `skip` applies to
  // strokes only.
  if (withShapes) {
    for (const Shape& shape : ink->m_shapes) Extend(box, shape.m_points);
  }
  return kSuccess;
}

// All four edges belong to the box. The empty box contains no point.
ResultCode InkAnalyzer::IsPointInRect(const tagRect* box, const tagPoint* point, bool* inside) {
  *inside = box->left <= point->x && point->x <= box->right && box->top <= point->y && point->y <= box->bottom;
  return kSuccess;
}

uint16_t InkAnalyzer::GetTanAngle(uint32_t percent) {
  return static_cast<uint16_t>(geometry::SlopeAngle(ClampToInt32(percent)));
}

uint16_t InkAnalyzer::GetTwoPointAngle(const tagPoint* a, const tagPoint* b) {
  return static_cast<uint16_t>(geometry::Direction(*a, *b));
}

int16_t InkAnalyzer::GetThreePointAngle(const tagPoint* a, const tagPoint* b, const tagPoint* c) {
  return static_cast<int16_t>(geometry::Turn(*a, *b, *c));
}

ResultCode InkAnalyzer::GetMinAngle(const Ink::Stroke* stroke, int16_t from, int16_t to, int16_t* index,
                                    int16_t* angle) {
  if (stroke == nullptr) return kObjectMissing;
  if (!IsRangeInside(*stroke, from, to)) return kOutOfRange;
  const vector<tagPoint>& points = stroke->m_points;
  // Unlike in FindMinimum, `to` itself is included. Five points with the range 0 to 5 give the
  // corners 1 to 3; fewer than three points give none, and the answer stays at index 0 and 180
  // degrees.
  const int32_t last = std::min<int32_t>(to, std::ssize(points) - 2);  // a corner needs a point on both sides
  *index = 0;
  *angle = 180;
  for (int32_t k = from + 1; k <= last; ++k) {
    // The turn is 0 when the stroke goes straight on, so a straight stretch has 180 and a sharp
    // corner a small angle.
    const int interior = 180 - std::abs(GetThreePointAngle(&points[k - 1], &points[k], &points[k + 1]));
    if (interior < *angle) {
      *angle = static_cast<int16_t>(interior);
      *index = static_cast<int16_t>(k);
    }
  }
  return kSuccess;
}

uint8_t InkAnalyzer::QuantizedSlope(const tagPoint* a, const tagPoint* b) {
  // The sectors' lower ends, in radians x 10000: the odd multiples of pi / 8.
  static constexpr struct {
    int32_t from;
    uint8_t code;
  } kSectors[] = {{27489, 4}, {19635, 3}, {11781, 2}, {3927, 1}, {-3927, 0}, {-11781, 7}, {-19635, 6}, {-27489, 5}};
  // x is taken backwards, so a step to the left has code 0, down 2, right 4 and up 6. Two equal
  // points give angle 0 and code 0.
  const int32_t angle = MathHelper::Atan2(b->y - a->y, a->x - b->x);
  // The first match is the right one only because the lower ends are sorted from high to low.
  for (const auto& sector : kSectors) {
    if (angle >= sector.from) return sector.code;
  }
  // The sector to the right straddles the jump from 31415 to -31415. A step of 10 right and 1 up
  // has -30518, below the last entry, and belongs to code 4 too.
  return 4;
}

ResultCode InkAnalyzer::GetMinX(const Ink::Stroke* stroke, int16_t from, int16_t to, int16_t* index, int16_t* min) {
  return FindMinimum(stroke, &tagPoint::x, from, to, index, min);
}

ResultCode InkAnalyzer::GetMinY(const Ink::Stroke* stroke, int16_t from, int16_t to, int16_t* index, int16_t* min) {
  return FindMinimum(stroke, &tagPoint::y, from, to, index, min);
}

ResultCode InkAnalyzer::FindMinMaxXY(const vector<tagPoint>* points, bool useY, int16_t from, int16_t to,
                                     int16_t* minIndex, int16_t* maxIndex) {
  const auto axis = useY ? &tagPoint::y : &tagPoint::x;
  *minIndex = *maxIndex = -1;
  // An unusable range is no error: both indexes stay -1 and the caller has to test them.
  if (from < 0 || from >= to || to > std::ssize(*points)) return kSuccess;
  *minIndex = *maxIndex = from;
  for (int16_t i = from; i < to; ++i) {
    const uint16_t value = (*points)[i].*axis;
    if (value > (*points)[*maxIndex].*axis) *maxIndex = i;
    if (value < (*points)[*minIndex].*axis) *minIndex = i;
  }
  return kSuccess;
}

// Reports a turn once the value has moved back by more than `delta`, alternating between maxima
// and minima. For 10 40 15 45 and delta 10, the 15 confirms the maximum at index 1 and the 45 the
// minimum at index 2; the final 45 is never confirmed. Hits are appended, and a null list only
// drops its kind.
ResultCode InkAnalyzer::FindPeakPoint(const vector<tagPoint>* points, uint8_t mode, int32_t delta,
                                      vector<uint16_t>* maxima, vector<uint16_t>* minima) {
  if (mode > 2) return kDegenerate;
  bool rising = true;  // looking for a maximum
  int64_t max = 0;
  int64_t min = 0xFFFF;
  int32_t maxIndex = 0;
  int32_t minIndex = 0;
  for (int32_t i = 0; i < std::ssize(*points); ++i) {
    const tagPoint& point = (*points)[i];
    // The sum is cut to 16 bits, which keeps it within the start values of `max` and `min`.
    const int64_t value = mode == 0 ? point.x : mode == 1 ? point.y : static_cast<uint16_t>(point.x + point.y);
    if (value > max) {
      max = value;
      maxIndex = i;
    }
    if (value < min) {
      min = value;
      minIndex = i;
    }
    if (rising && value < max - delta) {
      // A stroke that starts at its highest value has no maximum there: point 0 is not reported.
      if (maxima != nullptr && maxIndex != 0) maxima->push_back(static_cast<uint16_t>(maxIndex));
      // The minimum so far may lie before the peak, so the search for the next one restarts here.
      min = value;
      minIndex = i;
      rising = false;
    } else if (!rising && value > min + delta) {
      if (minima != nullptr && minIndex != 0) minima->push_back(static_cast<uint16_t>(minIndex));
      max = value;
      maxIndex = i;
      rising = true;
    }
  }
  return kSuccess;
}

ResultCode InkAnalyzer::FindInteriorPoint(const vector<tagPoint>* points, bool useY, uint16_t ratio,
                                          vector<uint16_t>* out) {
  const auto axis = useY ? &tagPoint::y : &tagPoint::x;
  // The low byte weighs the smallest coordinate, the high byte the largest. Coordinates 10 30 50
  // with ratio 0x0103 give (50 * 1 + 10 * 3) / 4 = 20, and index 1 is the first above it.
  const uint32_t lowWeight = ratio & 0xFF;
  const uint32_t highWeight = ratio >> 8;
  uint16_t found = 0;
  int16_t low;
  int16_t high;
  (void)FindMinMaxXY(points, useY, 0, static_cast<int16_t>(std::min<int64_t>(std::ssize(*points), INT16_MAX)), &low,
                     &high);
  if (low >= 0) {
    const uint32_t sum = (*points)[high].*axis * highWeight + (*points)[low].*axis * lowWeight;
    // A ratio of 0 would divide by zero; with the 1 the threshold is 0.
    const uint32_t threshold = sum / std::max(lowWeight + highWeight, 1u);
    for (int32_t i = 0; i < std::ssize(*points); ++i) {
      if ((*points)[i].*axis > threshold) {
        found = static_cast<uint16_t>(i);
        break;
      }
    }
  }
  // Exactly one index is appended. It is 0 when no coordinate exceeds the threshold, for example
  // when all are equal, and also for an empty list, where no such point exists.
  out->push_back(found);
  return kSuccess;
}

}  // namespace SCRB
