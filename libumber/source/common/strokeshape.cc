/*
 * Answers questions about the boxes, extremes, bulges, hooks, crossings and loops of strokes.
 * Templates and small classes in the unnamed namespace do the shared work, partly for both the
 * byte points of features and the 16-bit points of ink; the public functions choose the type, the
 * direction and the start values. y grows downwards, so the top has the smallest y. Features are
 * only read, except where GetMinMaxValue and its variants store the boxes. GetTopStrokeIdx,
 * GetBotStrokeIdx and GetTopTwoStrokeIdx take the number of strokes from engine, so the features
 * passed to them must be those of its current character.
 */
#include "common/strokeshape.h"

#include <cstdlib>
#include <functional>

#include "common/geometry.h"
#include "common/state.h"

namespace umber {
namespace {

constexpr int kLastPoint = kFeaturePoints - 1;

int GetLevel(const tagENGFEATURE& fet) {
  return (fet.ucPoints[0].y + fet.ucPoints[6].y + fet.ucPoints[kLastPoint].y) / 3;
}

// The last of the best strokes.
template <typename Better>
int FindStrokeByLevel(const tagENGFEATURE* fet, int strokes, Better better) {
  int found = 0;
  for (int i = 1; i < strokes; ++i) {
    // A tie moves on to the later stroke, which needs a strict comparison: with std::less, the
    // levels 40, 20, 20 give stroke 2. Without strokes the answer is 0.
    if (!better(GetLevel(fet[found]), GetLevel(fet[i]))) found = i;
  }
  return found;
}

// Replaces index and value by those of the first point with a better coordinate.
template <typename Better>
void FindExtreme(const tagKAVPOINTB* points, int start, int end, uint8_t tagKAVPOINTB::*coordinate, Better better,
                 int* index, int* value) {
  for (int i = start; i < end; ++i) {
    // With a strict comparison the first of equal points stays. An empty range leaves the caller's
    // start values as they are.
    if (!better(points[i].*coordinate, *value)) continue;
    *index = i;
    *value = points[i].*coordinate;
  }
}

// How far points lie above a line through the reference or right of it.
class Offset {
 public:
  Offset(int angle, const tagKAVPOINTB& reference) : Offset(angle, Widen(reference)) {}
  // Fetches the slope once for all points. When GetAngleSlope fails, the offsets mean nothing, so
  // callers check valid() before they use one.
  Offset(int angle, const tagKAVPOINT& reference) : reference_(reference), flat_(IsFlat(angle)) {
    valid_ = GetAngleSlope(angle, &slope_);
  }

  bool valid() const { return valid_; }
  int32_t operator()(const tagKAVPOINTB& p) const { return (*this)(Widen(p)); }
  int32_t operator()(const tagKAVPOINT& p) const {
    return flat_ ? kavGetYDist16(slope_, reference_, p) : kavGetXDist16(slope_, reference_, p);
  }

 private:
  tagKAVPOINT reference_;
  int32_t slope_ = 0;
  bool flat_;
  bool valid_;
};

// All offsets belong to the same angle, so they are compared as they are, and GetLineDist is
// applied to the winner alone. The first of equal points wins.
template <typename Point>
bool FindFarthest(const Point* points, int start, int end, const Point& reference, int angle, bool largest,
                  int32_t* distance, int* index) {
  const Offset offset(angle, reference);
  if (end < start || !offset.valid()) return false;
  int found = start;
  int32_t best = offset(points[start]);
  for (int i = start + 1; i <= end; ++i) {
    const int32_t current = offset(points[i]);
    if (largest ? current > best : current < best) {
      best = current;
      found = i;
    }
  }
  if (distance != nullptr) *distance = GetLineDist(angle, best);
  if (index != nullptr) *index = found;
  return true;
}

// Twice the area of the triangle that p makes with the line from a to b, positive on the left as one goes along.
template <typename Point>
int64_t GetSide(const Point& a, const Point& b, const Point& p) {
  // With a = (0, 0), b = (10, 0) and p = (5, -3), which is above the line, this is 5 * 0 - 10 * -3
  // = 30; divided by the length 10 it gives the distance 3. The product of two differences of
  // 16-bit coordinates can exceed 32 bits, hence int64_t.
  return int64_t{p.x - a.x} * (b.y - a.y) - int64_t{b.x - a.x} * (p.y - a.y);
}

tagKAVPOINT ToInk(const tagKAVPOINT& p) { return p; }
tagKAVPOINT ToInk(const tagKAVPOINTB& p) { return Widen(p); }

// Finds the largest triangle on the chosen side and divides its doubled area by the length of the
// base, which gives the height. That takes at least one inner point, and ends that don't coincide,
// since the length is the divisor.
template <typename Point>
bool FindBulge(const Point* points, int start, int end, int side, int* index, int32_t* height) {
  if (start < 0 || end - start < 2) return false;
  const int32_t length = newGetPointDist(ToInk(points[start]), ToInk(points[end]));
  if (length == 0) return false;
  // Starting at -1 lets points on the line count: a straight stretch answers true with height 0,
  // while one whose inner points all lie on the other side answers false. As index is written only
  // for an area of 0 or more, it stays untouched in the false case.
  int64_t farthest = -1;
  for (int i = start + 1; i < end; ++i) {
    const int64_t left = GetSide(points[start], points[end], points[i]);
    const int64_t area = side != 0 ? left : -left;
    if (area > farthest) {
      farthest = area;
      *index = i;
    }
  }
  if (farthest < 0) return false;
  *height = static_cast<int32_t>(farthest / length);
  return true;
}

// Reads both neighbours, so i must be 1 to 10.
int GetTurn(const tagENGFEATURE& fet, int i) {
  return std::abs(newGetThreePtAngleB(fet.ucPoints[i - 1], fet.ucPoints[i], fet.ucPoints[i + 1]));
}

// A stretch of ink, scaled to 0 to 99 when it is larger.
class Frame {
 public:
  // Both border points count, hence + 1: x from 0 to 199 makes a width of 200, and 199 is reduced
  // to 199 * 100 / 200 = 99.
  explicit Frame(const tagKAVRECT& box)
      : box_(box), width_(box.nRight + 1 - box.nLeft), height_(box.nBottom + 1 - box.nTop) {}

  tagKAVPOINTB Reduce(const tagKAVPOINT& p) const {
    const int x = p.x - box_.nLeft;
    const int y = p.y - box_.nTop;
    if (Fits()) return {static_cast<uint8_t>(x), static_cast<uint8_t>(y)};
    // Each axis has its own scale, and when one side is over 100 the other is scaled too, even
    // upwards: with a height of 50, y = 49 becomes 98.
    return {static_cast<uint8_t>(x * 100 / width_), static_cast<uint8_t>(y * 100 / height_)};
  }
  // Undoes Reduce except for rounding: with a width of 200, 199 goes to 99 and comes back as 198.
  tagKAVPOINT Restore(const tagKAVPOINTB& p) const {
    const int x = Fits() ? p.x : p.x * width_ / 100;
    const int y = Fits() ? p.y : p.y * height_ / 100;
    return {static_cast<int16_t>(x + box_.nLeft), static_cast<int16_t>(y + box_.nTop)};
  }

 private:
  bool Fits() const { return width_ <= 100 && height_ <= 100; }

  tagKAVRECT box_;
  int width_, height_;
};

tagKAVRECT GetBox(const tagKAVPOINT* points, int from, int to) {
  tagKAVRECT box;
  kavInitRect(box);
  for (int i = from; i < to; ++i) {
    box.nTop = std::min(box.nTop, points[i].y);
    box.nLeft = std::min(box.nLeft, points[i].x);
    box.nRight = std::max(box.nRight, points[i].x);
    box.nBottom = std::max(box.nBottom, points[i].y);
  }
  return box;
}

}  // namespace

void GetMinMaxValue(tagENGFEATURE* fet, int strokes) {
  for (int i = 0; i < strokes; ++i) GetMinMaxValue4OneStroke(fet, i);
}

void GetMinMaxValue4OneStroke(tagENGFEATURE* fet, int stroke) {
  int left, right, top, bottom;
  GetMinMaxValue4OneStroke2(fet, stroke, &left, &right, &top, &bottom);
}

void GetMinMaxValue4OneStroke2(tagENGFEATURE* fet, int stroke, int* left, int* right, int* top, int* bottom) {
  tagENGFEATURE& f = fet[stroke];
  *left = *right = *top = *bottom = 0;
  const tagKAVPOINTB* p = f.ucPoints;
  for (int i = 1; i < kFeaturePoints; ++i) {
    // Strict comparisons keep the first of equal points. Of the four indexes only top and bottom
    // are stored in the feature; left and right reach the caller through the outputs alone.
    if (p[i].x < p[*left].x) *left = i;
    if (p[i].x > p[*right].x) *right = i;
    if (p[i].y < p[*top].y) *top = i;
    if (p[i].y > p[*bottom].y) *bottom = i;
  }
  f.ucMinX = p[*left].x;
  f.ucMaxX = p[*right].x;
  f.ucMinY = p[*top].y;
  f.ucMaxY = p[*bottom].y;
  f.ucTopIdx = static_cast<uint8_t>(*top);
  f.ucBottomIdx = static_cast<uint8_t>(*bottom);
}

int GetTopStrokeIdx(const tagENGFEATURE* fet) { return GetTopStrokeIdx2(fet, engine._cvtData.ucStrokes); }

int GetTopStrokeIdx2(const tagENGFEATURE* fet, int strokes) {
  return FindStrokeByLevel(fet, strokes, std::less<int>());
}

int GetBotStrokeIdx(const tagENGFEATURE* fet) {
  return FindStrokeByLevel(fet, engine._cvtData.ucStrokes, std::greater<int>());
}

bool GetTopTwoStrokeIdx(tagENGFEATURE* fet, int* first, int* second) {
  const int strokes = engine._cvtData.ucStrokes;
  if (strokes == 0) return false;
  // The search below reads ucMinY, so the boxes must be fresh.
  GetMinMaxValue(fet, strokes);
  int top = 0;
  for (int i = 1; i < strokes; ++i) {
    if (fet[i].ucMinY < fet[top].ucMinY) top = i;
  }
  int next = top;
  for (int i = 0; i < strokes; ++i) {
    // While next equals top, no second stroke has been found, and the first other one is taken
    // whatever its height. With tops at 30, 10, 20, top is 1, next goes from 0 to 2, and the
    // answer is 1 and 2.
    if (i != top && (next == top || fet[i].ucMinY < fet[next].ucMinY)) next = i;
  }
  *first = std::min(top, next);
  *second = std::max(top, next);
  return true;
}

// The start value 360 is above every byte, so the first point replaces it. An empty range answers
// index 11 and 360.
void GetMinX4ManyPtsB(const tagKAVPOINTB* points, int start, int end, int* index, int* value) {
  *index = kLastPoint;
  *value = 360;
  FindExtreme(points, start, end, &tagKAVPOINTB::x, std::less<int>(), index, value);
}

void GetMinY4ManyPts(const tagKAVPOINTB* points, int start, int end, int* index, int* value) {
  *index = kLastPoint;
  *value = 32767;
  FindExtreme(points, start, end, &tagKAVPOINTB::y, std::less<int>(), index, value);
}

// If every x is 0, no point beats the start value, and start with 0 is still the right answer. An
// empty range answers the same.
void GetMaxX4ManyPts(const tagKAVPOINTB* points, int start, int end, int* index, int* value) {
  *index = start;
  *value = 0;
  FindExtreme(points, start, end, &tagKAVPOINTB::x, std::greater<int>(), index, value);
}

void GetMaxY4ManyPts(const tagKAVPOINTB* points, int start, int end, int* index, int* value) {
  *index = start;
  *value = 0;
  FindExtreme(points, start, end, &tagKAVPOINTB::y, std::greater<int>(), index, value);
}

bool GetMinAngle4ManyPtsB(const tagKAVPOINTB* points, int start, int end, int* index, int* value) {
  if (start < 1) return false;
  *index = kLastPoint;
  *value = 360;
  for (int i = start; i < end; ++i) {
    // A turn of 120 leaves an angle of 60, and going straight on leaves 180, so the smallest value
    // is the sharpest corner.
    const int angle = 180 - std::abs(newGetThreePtAngleB(points[i - 1], points[i], points[i + 1]));
    if (angle >= *value) continue;
    *index = i;
    *value = angle;
  }
  return true;
}

bool GetMaxDistSlope(const tagKAVPOINTB* points, int start, int end, const tagKAVPOINTB& reference, int angle,
                     bool largest, int32_t* distance, int* index) {
  return FindFarthest(points, start, end, reference, angle, largest, distance, index);
}

bool GetMaxDistSlope16(const tagKAVPOINT* points, int start, int end, const tagKAVPOINT& reference, int angle,
                       bool largest, int32_t* distance, int* index) {
  return FindFarthest(points, start, end, reference, angle, largest, distance, index);
}

bool GetPeakIdxSlope(const tagKAVPOINTB* points, int start, int end, const tagKAVPOINTB& reference, int angle,
                     bool largest, int32_t* distance, int* index) {
  const Offset offset(angle, reference);
  if (end - start < 2 || !offset.valid()) return false;
  const auto is_beyond = [largest](int32_t a, int32_t b) { return largest ? a > b : a < b; };
  int32_t previous = offset(points[start]);
  for (int i = start + 1; i < end;) {
    const int32_t current = offset(points[i]);
    int next = i + 1;
    // A peak must first rise above the point before it, so a stroke that only falls from its start
    // has none. With largest set and the offsets 0, 4, 7, 7, 3, the level top is skipped to its
    // end, 7 is beyond 3, and the answer is index 3.
    if (is_beyond(current, previous)) {
      while (next < end && offset(points[next]) == current) ++next;  // a level top
      // next can be end here, so points[end] must exist; it is compared but can't be the peak
      // itself.
      if (is_beyond(current, offset(points[next]))) {
        if (distance != nullptr) *distance = GetLineDist(angle, current);
        if (index != nullptr) *index = next - 1;
        return true;
      }
    }
    previous = current;
    i = next;
  }
  return false;
}

int FindPeakPoint(const tagKAVPOINTB* points, int axis, int tolerance, bool largest, int* peaks) {
  const auto get = [=](int i) { return (axis == 1 ? 0 : points[i].x) + (axis == 0 ? 0 : points[i].y); };
  int count = 0;
  int peak = 0;
  bool rising = true;
  for (int i = 1; i < kFeaturePoints; ++i) {
    const int step = rising ? get(i) - get(peak) : get(peak) - get(i);
    // peak is the farthest point reached in the present direction; steps back within the tolerance
    // don't move it. With largest set, a tolerance of 3 and the values 0, 5, 9, 8, 2, the 8 is
    // ignored, and the 2 reports index 2 and reverses the direction.
    if (step <= 0 && -step <= tolerance) continue;
    if (step < 0) {
      // Only turns of the wanted kind are recorded, but the direction flips at each. The caller's
      // array needs room for 5.
      if (peak > 0 && rising == largest) peaks[count++] = peak;
      rising = !rising;
    }
    peak = i;
  }
  return count;
}

bool kavGetMaxCurvePointB(const tagKAVPOINTB* points, int start, int end, int side, int* index, int32_t* height) {
  return FindBulge(points, start, end, side, index, height);
}

bool kavGetMaxCurvePoint(const tagKAVPOINT* points, int start, int end, int side, int* index, int32_t* height) {
  return FindBulge(points, start, end, side, index, height);
}

int32_t GetMaxChordDist(const tagKAVPOINT* points, int start, int end, const tagKAVPOINT* q1, const tagKAVPOINT* q2) {
  if (start < 0 || start > end) return 0;
  if (q1 == nullptr || q2 == nullptr) {
    if (end - start < 2) return 0;
    q1 = &points[start];
    q2 = &points[end];
  }
  const int32_t length = newGetPointDist(*q1, *q2);
  // Two equal points define no line, and dividing by the length would fail, so the distance to the
  // last point stands in.
  if (length == 0) return newGetPointDist(*q1, points[end]);
  int64_t farthest = 0;
  // Both sides of the line count alike. The ends are included because they can lie off a line
  // given by q1 and q2.
  for (int i = start; i <= end; ++i) farthest = std::max(farthest, std::abs(GetSide(*q1, *q2, points[i])));
  return static_cast<int32_t>(farthest / length);
}

bool kavIsStraightLine(const tagENGFEATURE& fet, int32_t limit) {
  int32_t sum = 0;
  // Bulges on both sides add up, so an S with heights 4 and 5 counts as 9 and is straight only for
  // a limit above 9.
  for (int side : {0, 1}) {
    int index;
    int32_t height;
    if (kavGetMaxCurvePointB(fet.ucPoints, 0, kLastPoint, side, &index, &height)) sum += height;
  }
  return sum < limit;
}

bool FindStartHookByAng(const tagENGFEATURE& fet, int limit, int* index, int angle) {
  // The turn at point 10 already reads point 11, the last one. Index 0 means that no hook was
  // found yet, which also keeps the loop going.
  if (limit > 10) return false;
  *index = 0;
  for (int i = 1; i <= limit && *index == 0; ++i) {
    if (GetTurn(fet, i) >= angle) *index = i;
  }
  return true;
}

bool FindEndHookByAng(const tagENGFEATURE& fet, int limit, int* index, int angle) {
  if (limit > 10) return false;
  *index = kLastPoint;
  // Runs backwards, so the hook nearest the end wins; max keeps GetTurn from reading before point
  // 0.
  for (int i = 10; i >= std::max(limit, 1) && *index == kLastPoint; --i) {
    if (GetTurn(fet, i) >= angle) *index = i;
  }
  return true;
}

bool kavIsCrossingStrokes(const tagKAVPOINTB* s1, const tagKAVPOINTB* s2, int mode) {
  for (int i = 0; i < kLastPoint; ++i) {
    for (int j = 0; j < kLastPoint; ++j) {
      tagKAVPOINTB crossing;
      if (!kavGetIntersectPt(s1[i], s1[i + 1], s2[j], s2[j + 1], crossing)) continue;
      if (mode == 1) return true;
      int index, top;
      GetMinY4ManyPts(s2, 0, kLastPoint, &index, &top);
      // The first crossing found decides, and later ones aren't looked at. With the top at 25, a
      // crossing at y = 35 is still too near, and one at 36 counts.
      return std::abs(crossing.y - top) > 10;
    }
  }
  return false;
}

int32_t GetRadiusOfSelfIntersect(const tagSTROKEIND& stroke, int split) {
  const tagKAVPOINT* p = stroke.pudPoints;
  const int n = stroke.nPoints;
  if (split < 1 || n < 4 || split >= n - 1) return 0;
  // The first part needs two points to have a segment, even when split is 1. The segment from
  // middle - 1 to middle belongs to neither part, so the parts share no point that would pass for
  // a crossing.
  const int middle = std::max(split, 2);  // the first point of the second part
  if (n - middle < 2) return 0;
  const tagKAVRECT a = GetBox(p, 0, middle);
  const tagKAVRECT b = GetBox(p, middle, n);
  if (a.nLeft > b.nRight || b.nLeft > a.nRight || a.nTop > b.nBottom || b.nTop > a.nBottom) return 0;

  // The crossing test works on byte points, so the whole stroke is reduced in one frame, which
  // keeps both parts comparable.
  const Frame frame(GetBox(p, 0, n));
  for (int i = 0; i + 1 < middle; ++i) {
    const tagKAVPOINTB a1 = frame.Reduce(p[i]);
    const tagKAVPOINTB a2 = frame.Reduce(p[i + 1]);
    for (int j = middle; j + 1 < n; ++j) {
      const tagKAVPOINTB b1 = frame.Reduce(p[j]);
      const tagKAVPOINTB b2 = frame.Reduce(p[j + 1]);
      tagKAVPOINTB crossing;
      if (std::max(a1.x, a2.x) < std::min(b1.x, b2.x) || std::max(a1.y, a2.y) < std::min(b1.y, b2.y) ||
          !kavGetIntersectPt(a1, a2, b1, b2, crossing)) {
        continue;
      }
      // How far the stroke swings out on its way into the loop and out of it.
      const tagKAVPOINT end = frame.Restore(crossing);
      // Adds the largest distances of both branches from the line between the split point and the
      // crossing, which is about the loop's width. With the split at (50, 0), the crossing at (50,
      // 100) and branches reaching x = 20 and x = 75, that is 30 + 25 = 55. The distances are
      // measured on the original points, hence Restore.
      return GetMaxChordDist(p, i, split, &p[split], &end) + GetMaxChordDist(p, split, j, &p[split], &end);
    }
  }
  return 0;
}

bool IsCircularTrackB(const tagKAVPOINTB* points, int start, int end, bool* clockwise, int mode) {
  if (start + 1 >= end) return false;
  const auto quadrant = [points](int i) { return GetQuadrantInfo(newGetTwoPtAngleB(points[i], points[i + 1])); };
  // Holds the quadrants in the order in which the segments enter them. One that is entered again
  // is recorded again, so 1, 2, 1 counts as three.
  int passed[4] = {quadrant(start)};
  int count = 1;
  int right_turns = 0;
  int left_turns = 0;
  for (int i = start + 1; i < end; ++i) {
    const int q = quadrant(i);
    if (q != passed[count - 1]) {
      // A fifth entry ends the walk, and with it the counting of turns.
      if (count == 4) break;
      passed[count++] = q;
    }
    // Turns of 30 degrees or less are taken as unsteady writing and don't count for either side.
    if (180 - std::abs(newGetThreePtAngleB(points[i - 1], points[i], points[i + 1])) >= 150) continue;
    const int32_t turn = kavRecClockwiseB(points[i - 1], points[i], points[i + 1]);
    right_turns += turn > 0;
    left_turns += turn < 0;
  }
  // So far clockwise is untouched; below it is written even when the answer turns out false.
  if (count < 3) return false;

  // Modes other than 1 and 2 leave both true, so passing three quadrants is enough, and clockwise
  // becomes true.
  bool to_right = true;
  bool to_left = true;
  if (mode == 1) {
    for (int k = 1; k < count; ++k) {
      const int step = passed[k] - passed[k - 1];
      // The second half handles the wrap from 4 to 1. For 3, 4, 1, 2 the steps are 1, -3, 1: all
      // fit to_left, and the first already rules out to_right, so the answer is true and clockwise
      // false.
      to_left = to_left && (step == 1 || step == 2 || (passed[k] == 1 && passed[k - 1] >= 3));
      to_right = to_right && (step == -1 || step == -2 || (passed[k] == 4 && passed[k - 1] <= 2));
    }
  } else if (mode == 2) {
    to_left = to_right = false;
    for (int k = 1; k < count; ++k) {
      const int step = passed[k] - passed[k - 1];
      // One step to a neighbouring quadrant is enough here; the sharp turns then decide, and as
      // many to the left as to the right give false.
      to_left = to_left || step == 1 || step == -3;
      to_right = to_right || step == -1 || step == 3;
    }
    to_left = to_left && left_turns > right_turns;
    to_right = to_right && right_turns > left_turns;
  }
  *clockwise = to_right;
  return to_left || to_right;
}

}  // namespace umber
