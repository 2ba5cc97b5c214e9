// Measuring on trajectories: parallel arrays x and y, or the caller's points. Indices are those of points; routines
// pass over pen lifts unless they say otherwise. Arithmetic is integer and its roundings are part of the results.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// --- Strokes

void SetXYToInitial(low_type* low);
int MaxPointsGrown(int n);
void trace_to_xy(int16_t* x, int16_t* y, int n, const PS_point_type* trace);
void ClearGroupsBorder(low_type* low);
// Finds the strokes anew after the working arrays changed. 1 when they don't begin and end with a pen lift, or have too
// many strokes.
int InitGroupsBorder(low_type* low, int with_box);
int GetGroupNumber(const low_type* low, int i);  // kNone on a pen lift
// 3, 4, 5 when point i is the first, the last or an inner point of an element of that mark, else kNone.
int IsPointCont(const low_type* low, int i, int mark);
int IsPointBelongsToXT_ST(int i, const SPEC_TYPE* e);

// --- Height zones, 1 (top) to 13

int HeightInLine(int y, const low_type* low);
int MidPointHeight(const SPEC_TYPE* e, const low_type* low);
int HeightMeasure(int a, int b, const low_type* low, int* top_zone, int* bottom_zone);  // 0 without a point

// --- Boxes. An empty one is kEmptyRect.

void GetTraceBox(const int16_t* x, const int16_t* y, int a, int b, _RECT* rect);
int GetBoxFromTrace(const PS_point_type* trace, int a, int b, _RECT* rect);
int xMinMax(int a, int b, const int16_t* x, const int16_t* y, int16_t* min, int16_t* max);
int yMinMax(int a, int b, const int16_t* y, int16_t* min, int16_t* max);
void GetLowDataRect(low_type* low);
// The box of points with a y from ylo to yhi and the points that give its sides; 0 without any.
int GetTraceBoxInsideYZone(const int16_t* x, const int16_t* y, int a, int b, int ylo, int yhi, _RECT* rect, int* i_xmax,
                           int* i_xmin, int* i_ymax, int* i_ymin);
int GetTraceBoxWithoutXT_ST(const low_type* low, int a, int b, _RECT* rect);

// --- Extrema. Each answers the middle of the run of equal values, and -1 without a point.

int iMidPointPlato(int i, int limit, const int16_t* v, const int16_t* y);
int ixMin(int a, int b, const int16_t* x, const int16_t* y);
int ixMax(int a, int b, const int16_t* x, const int16_t* y);
int iyMin(int a, int b, const int16_t* y);
int iyMax(int a, int b, const int16_t* y);
int iYup_range(const int16_t* y, int a, int b);  // as iyMin, iyMax, but 32767 without a point
int iYdown_range(const int16_t* y, int a, int b);
// From i along the stroke while x falls back from the best so far by at most eps.
int iXmax_right(const int16_t* x, const int16_t* y, int i, int eps);
int iXmin_right(const int16_t* x, const int16_t* y, int i, int eps);
int iXmax_left(const int16_t* x, const int16_t* y, int i, int eps);
int iXmin_left(const int16_t* x, const int16_t* y, int i, int eps);
int iXYweighted_max_right(const int16_t* x, const int16_t* y, int i, int eps, int wx, int wy);
int iMostFarFromChord(const int16_t* x, const int16_t* y, int a, int b);
int iClosestToXY(int a, int b, const int16_t* x, const int16_t* y, int px, int py);
int iClosestToY(const int16_t* y, int i1, int i2, int yv);
int iRefPoint(const SPEC_TYPE* e, const int16_t* y);
int MaxesCount(const int16_t* x, const low_type* low);
int brk_right(const int16_t* y, int i, int b);
int brk_left(const int16_t* y, int i, int a);
int nobrk_right(const int16_t* y, int i, int b);
int nobrk_left(const int16_t* y, int i, int a);

// --- Distances, areas, bends

int64_t DistanceSquare(int i, int j, const int16_t* x, const int16_t* y);
int64_t SquareDistance(int x1, int y1, int x2, int y2);
int Distance8(int x1, int y1, int x2, int y2);
int SlopeShiftDx(int h, int slope);  // x shift of a height
int64_t ClosedSquare(const int16_t* x, const int16_t* y, int a, int b, int* err);
int64_t TriangleSquare(const int16_t* x, const int16_t* y, int a, int b, int c);
int CurvFromSquare(const int16_t* x, const int16_t* y, int a, int b);
int CalcDistBetwXr(const int16_t* x, const int16_t* y, int a1, int b1, int a2, int b2, int* err);
bool IsRightGulfLikeIn3(const int16_t* x, const int16_t* y, int a, int b, int* out);
// Squared distance of a point from the line through two others, in whole units.
int64_t QDistFromChord(int x1, int y1, int x2, int y2, int x, int y);
int R_ClosestToLine(const int16_t* x, const int16_t* y, const PS_point_type* p, const POINTS_GROUP* range, int* idx);
int64_t LengthOfTraj(const int16_t* x, const int16_t* y, int i1, int i2, int* chord, int* err);
// dy x 100 / dx; 32767 for steep chords, 0 for level ones.
int HordIncl(const int16_t* x, const int16_t* y, int i1, int i2);
int ChordSlope(int dx, int dy);
int StrLine(const int16_t* x, const int16_t* y, int i1, int i2, int* far, int* dist, int* foot_x, int* foot_y,
            int* slope);
// Signed bulge: 100 x (height / chord)^2, negative to the right of the chord as the pen goes. A far point below 1 is
// found.
int CurvMeasure(const int16_t* x, const int16_t* y, int i1, int i2, int far);
int iMostCurvedPoint(const int16_t* x, const int16_t* y, int i1, int i2, int dir);

// --- Angles: 100 x cosine

int cos_pointvect(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4);
int cos_vect(int i1, int i2, int i3, int i4, const int16_t* x, const int16_t* y);
int cos_horizline(int i1, int i2, const int16_t* x, const int16_t* y);
int cos_normalslope(int i1, int i2, int slope, const int16_t* x, const int16_t* y);

// --- Crossings

bool FindCrossPoint(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4, int* px, int* py);
bool is_cross(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4);
bool CurveHasSelfCrossing(const int16_t* x, const int16_t* y, int i1, int i2, int* a, int* b, int min_area);
bool IsPointOnBorder(const int16_t* xs, const int16_t* ys, int i, int j, int px, int py, bool* crossed);
int IsPointInsideArea(const int16_t* xs, const int16_t* ys, int n, int px, int py, int* where);

// --- Rectangles

bool xHardOverlapRect(const _RECT* r1, const _RECT* r2, bool strict);
bool yHardOverlapRect(const _RECT* r1, const _RECT* r2, bool strict);
bool HardOverlapRect(const _RECT* r1, const _RECT* r2, bool strict);
bool SoftInRect(const _RECT* r1, const _RECT* r2, bool strict);

// --- The writing as a whole

bool delta_interval(const int16_t* x, const int16_t* y, int a, int b, int ratio, int slope, int64_t* sum_dx,
                    int64_t* sum_dy, int* count, bool trim);
// The mean step between letters: 0 measured, 1 the default, 2 measured from few strokes.
int DefineWritingStep(const low_type* low, int16_t* step, bool use_default);

// --- Memory

bool AllocSpecl(SPEC_TYPE** specl, int n);
void DeallocSpecl(SPEC_TYPE** specl);
int LowAlloc(int16_t** block, int count, int size, low_type* low);
int low_dealloc(int16_t** block);
int alloc_rastr(int32_t** p, int a, int b);
int dealloc_rastr(int32_t** p);

}  // namespace lowlevel
