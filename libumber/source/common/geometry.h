#pragma once

#include <algorithm>

#include "common/records.h"

// Plane geometry in whole numbers, as all rules about shapes use it. Angles are degrees counter-clockwise as seen on
// the screen, from rightward: 90 is up, towards smaller y. Slopes and offsets from lines are in hundredths. The exact
// roundings matter: templates and the limits of rules were made with them.
//
// Most functions have a form for ink and one for the byte points of features.
namespace umber {

constexpr tagKAVPOINT Widen(const tagKAVPOINTB& p) { return {p.x, p.y}; }

// The angle of a slope of ratio / 100, in steps of 5: 0 to 90.
int newGetTanAng(int32_t ratio);

// The direction from a to b in steps of 5. Just below rightward is 360; 0 for equal points.
int newGetTwoPtAngle(const tagKAVPOINT& a, const tagKAVPOINT& b);
inline int newGetTwoPtAngleB(const tagKAVPOINTB& a, const tagKAVPOINTB& b) {
  return newGetTwoPtAngle(Widen(a), Widen(b));
}
// The same in steps of 1.
int GetTwoPtAnglePreciseB(const tagKAVPOINTB& a, const tagKAVPOINTB& b);

// How far the path from a to c turns at b, -180 to 180. Only the size is reliable: see porting/geometry.h.
int newGetThreePtAngle(const tagKAVPOINT& a, const tagKAVPOINT& b, const tagKAVPOINT& c);
inline int newGetThreePtAngleB(const tagKAVPOINTB& a, const tagKAVPOINTB& b, const tagKAVPOINTB& c) {
  return newGetThreePtAngle(Widen(a), Widen(b), Widen(c));
}

int GetQuadrantInfo(int angle);  // 1 to 4

// The distance within 2 percent.
int32_t newGetPointDist(const tagKAVPOINT& a, const tagKAVPOINT& b);
inline int32_t newGetPointDistB(const tagKAVPOINTB& a, const tagKAVPOINTB& b) {
  return newGetPointDist(Widen(a), Widen(b));
}

int32_t kavSqrtl(uint32_t x);  // rounded down

// Positive when p0, p1 and p2 turn clockwise on the screen, 0 on one line; kept within 16 bits.
int32_t kavRecClockwise(const tagKAVPOINT& p0, const tagKAVPOINT& p1, const tagKAVPOINT& p2);
inline int32_t kavRecClockwiseB(const tagKAVPOINTB& p0, const tagKAVPOINTB& p1, const tagKAVPOINTB& p2) {
  return kavRecClockwise(Widen(p0), Widen(p1), Widen(p2));
}

// Whether p lies in the box with the corners a and b, its border included.
bool kavIsInSection(const tagKAVPOINTB& a, const tagKAVPOINTB& b, const tagKAVPOINTB& p);

// Whether the lines p1 to p2 and p3 to p4 cross or touch.
bool kavIsCrossing(const tagKAVPOINTB& p1, const tagKAVPOINTB& p2, const tagKAVPOINTB& p3, const tagKAVPOINTB& p4);

// Where they cross. Parallel lines never do.
bool kavGetIntersectPt16(const tagKAVPOINT& p1, const tagKAVPOINT& p2, const tagKAVPOINT& p3, const tagKAVPOINT& p4,
                         tagKAVPOINT& out);
bool kavGetIntersectPt(const tagKAVPOINTB& p1, const tagKAVPOINTB& p2, const tagKAVPOINTB& p3, const tagKAVPOINTB& p4,
                       tagKAVPOINTB& out);

// How far p2 lies right of a line through p1, or above it, in hundredths, kept within 16 bits. The line moves slope /
// 100 in x for each step down, or in y for each step to the right. kNoOffset when the slope is beyond 199.
inline constexpr int32_t kNoOffset = 32767;
int32_t kavGetXDist16(int32_t slope, const tagKAVPOINT& p1, const tagKAVPOINT& p2);
int32_t kavGetYDist16(int32_t slope, const tagKAVPOINT& p1, const tagKAVPOINT& p2);
inline int32_t kavGetXDist(int32_t slope, const tagKAVPOINTB& p1, const tagKAVPOINTB& p2) {
  return kavGetXDist16(slope, Widen(p1), Widen(p2));
}
inline int32_t kavGetYDist(int32_t slope, const tagKAVPOINTB& p1, const tagKAVPOINTB& p2) {
  return kavGetYDist16(slope, Widen(p1), Widen(p2));
}

// The slopes that these take, 0 where there is none.
int32_t kavGetXDistSlope(const tagKAVPOINT& p1, const tagKAVPOINT& p2);
int32_t kavGetYDistSlope(const tagKAVPOINT& p1, const tagKAVPOINT& p2);

// Lines at an angle of 0 to 359; other angles are refused. IsFlat: within 45 degrees of level. Their slope is one for
// kavGetYDist, that of the others one for kavGetXDist.
bool IsFlat(int angle);
bool GetAngleSlope(int angle, int32_t* slope);
// An offset from such a line as a distance at right angles to it, in whole units.
int32_t GetLineDist(int angle, int32_t offset);
// How far p2 lies above a flat line through p1, or right of another one; 0 when the angle is refused.
int32_t GetPtLineDist(int angle, const tagKAVPOINTB& p1, const tagKAVPOINTB& p2);

// The point at a distance from p1 on the way to p0.
tagKAVPOINT newFindInnerPoint(const tagKAVPOINT& p0, const tagKAVPOINT& p1, int32_t distance);

void kavInitRect(tagKAVRECT& rect);                              // an empty box, to be extended
bool kavPtInRect(const tagKAVRECT& rect, const tagKAVPOINT& p);  // the border doesn't count
// Whether the line from the lower left to the upper right corner of other passes through rect. Reorders the sides of
// other: its top becomes the larger y.
bool kavRectInRect(const tagKAVRECT& rect, tagKAVRECT& other);

// Point i of n, smoothed by two neighbours on each side. Smoothed points lie 2 percent nearer to the origin: compare
// them with each other only.
bool kavGetFilteredPoint(const tagKAVPOINT* points, int n, int i, tagKAVPOINT& out);

// How the points scatter about the line from start to end, and which is the farthest. At least one point lies between.
int32_t kavGetVariance(const tagKAVPOINT* points, int start, int end, int* index);

// Columns between two boxes, negative where they overlap.
inline int GetColumnsBetween(const tagKAVRECT& a, const tagKAVRECT& b) {
  return std::max(a.nLeft, b.nLeft) - 1 - std::min(a.nRight, b.nRight);
}

}  // namespace umber
