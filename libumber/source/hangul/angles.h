#pragma once

#include "common/geometry.h"

// Directions and turns of Hangul strokes, in steps of 5 degrees: 0 is rightward, 90 up. They differ from geometry.h in
// small things that the limits of the rules are made for.
namespace umber {

int PAIR_TwoPtAngle(const tagKAVPOINT& a, const tagKAVPOINT& b);  // 270 for equal points
inline int PAIR_TwoPtAngle(const tagKAVPOINTB& a, const tagKAVPOINTB& b) { return PAIR_TwoPtAngle(Widen(a), Widen(b)); }

// How far the path from a to c turns at b.
int PAIR_ThreePtAngle(const tagKAVPOINT& a, const tagKAVPOINT& b, const tagKAVPOINT& c);
inline int PAIR_ThreePtAngleB(const tagKAVPOINTB& a, const tagKAVPOINTB& b, const tagKAVPOINTB& c) {
  return PAIR_ThreePtAngle(Widen(a), Widen(b), Widen(c));
}

// From the arm b-a counter-clockwise to the arm b-c: 0 to 359.
int PAIR_DirectionAngle(const tagKAVPOINTB& a, const tagKAVPOINTB& b, const tagKAVPOINTB& c);

// Give points that were stretched to a square the proportions of the box that they were written in.
void RestoreOrgXYScaleB(tagKAVPOINTB* points, int count, const tagKAVRECT& box);
void RestoreOrgXYScale(tagKAVPOINT* points, int count, const tagKAVRECT& box);

}  // namespace umber
