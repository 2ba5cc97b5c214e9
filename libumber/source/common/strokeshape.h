#pragma once

#include "common/records.h"

// What rules about shapes ask of strokes. See geometry.h for angles and sides. A feature has the points 0 to 11.
// Functions that answer bool leave their outputs alone when the answer is false.
namespace umber {

// --- Boxes, highest and lowest strokes --------------------------------------------------------------------------

// Fill the box and the top and bottom indexes of the features, or of one.
void GetMinMaxValue(tagENGFEATURE* fet, int strokes);
void GetMinMaxValue4OneStroke(tagENGFEATURE* fet, int stroke);
// Also the first leftmost, rightmost, highest and lowest point.
void GetMinMaxValue4OneStroke2(tagENGFEATURE* fet, int stroke, int* left, int* right, int* top, int* bottom);

// The stroke whose start, middle and end lie highest, or lowest. The first forms take the number of strokes from the
// engine's current character.
int GetTopStrokeIdx(const tagENGFEATURE* fet);
int GetBotStrokeIdx(const tagENGFEATURE* fet);
int GetTopStrokeIdx2(const tagENGFEATURE* fet, int strokes);
// The two strokes of the current character that reach highest, in writing order; twice the same one if there is no
// other. Refreshes the boxes.
bool GetTopTwoStrokeIdx(tagENGFEATURE* fet, int* first, int* second);

// --- Extremes among the points start to end - 1: the first such point and its value ------------------------------

void GetMinX4ManyPtsB(const tagKAVPOINTB* points, int start, int end, int* index, int* value);
void GetMinY4ManyPts(const tagKAVPOINTB* points, int start, int end, int* index, int* value);
void GetMaxX4ManyPts(const tagKAVPOINTB* points, int start, int end, int* index, int* value);
void GetMaxY4ManyPts(const tagKAVPOINTB* points, int start, int end, int* index, int* value);
// The sharpest angle between a point's neighbours; reads the points start - 1 to end.
bool GetMinAngle4ManyPtsB(const tagKAVPOINTB* points, int start, int end, int* index, int* value);

// --- Extremes in a direction ------------------------------------------------------------------------------------

// Of the points start to end, end included: the one farthest above a line at the angle through the reference point, or
// farthest right of a steep one; with largest false, farthest on the other side. Either output may be null.
bool GetMaxDistSlope(const tagKAVPOINTB* points, int start, int end, const tagKAVPOINTB& reference, int angle,
                     bool largest, int32_t* distance, int* index);
bool GetMaxDistSlope16(const tagKAVPOINT* points, int start, int end, const tagKAVPOINT& reference, int angle,
                       bool largest, int32_t* distance, int* index);
// The first point after which the stroke turns back. The last point, too, is end: 11 for a whole feature.
bool GetPeakIdxSlope(const tagKAVPOINTB* points, int start, int end, const tagKAVPOINTB& reference, int angle,
                     bool largest, int32_t* distance, int* index);

// Where x, y or their sum (axis 0, 1, 2) turns back by more than the tolerance, at its largest or smallest values. The
// answer is the number of peaks, at most 5; the first point is none. Nothing calls it yet.
int FindPeakPoint(const tagKAVPOINTB* points, int axis, int tolerance, bool largest, int* peaks);

// --- Bulges, hooks ----------------------------------------------------------------------------------------------

// The point farthest from the line start to end: on its left as one goes along when side isn't 0, else on its right.
bool kavGetMaxCurvePointB(const tagKAVPOINTB* points, int start, int end, int side, int* index, int32_t* height);
bool kavGetMaxCurvePoint(const tagKAVPOINT* points, int start, int end, int side, int* index, int32_t* height);
// The largest distance of the points start to end from the line through q1 and q2; without these, from that of the
// ends.
int32_t GetMaxChordDist(const tagKAVPOINT* points, int start, int end, const tagKAVPOINT* q1 = nullptr,
                        const tagKAVPOINT* q2 = nullptr);
bool kavIsStraightLine(const tagENGFEATURE& fet, int32_t limit);
// The first point from the start, or from the end, where the stroke turns by the angle or more. The search goes from
// the point beside that end to the one with the index limit, 1 to 10. The index of the end itself if there is none.
bool FindStartHookByAng(const tagENGFEATURE& fet, int limit, int* index, int angle);
bool FindEndHookByAng(const tagENGFEATURE& fet, int limit, int* index, int angle);

// --- Crossings, loops -------------------------------------------------------------------------------------------

// Whether two strokes of 12 points cross; unless mode is 1, not within 10 units of the second one's top.
bool kavIsCrossingStrokes(const tagKAVPOINTB* s1, const tagKAVPOINTB* s2, int mode);

struct tagSTROKEIND {
  const tagKAVPOINT* pudPoints;
  int32_t nPoints;
};
// The size of the loop where the part after the point split crosses the part before it; 0 if it doesn't.
int32_t GetRadiusOfSelfIntersect(const tagSTROKEIND& stroke, int split);

// Whether the points start to end go round. Mode 1: always the same way; 2: as most sharp turns do; others: either way.
// When the stroke passes fewer than three quadrants the answer is false and clockwise stays as it was.
bool IsCircularTrackB(const tagKAVPOINTB* points, int start, int end, bool* clockwise, int mode);

}  // namespace umber
