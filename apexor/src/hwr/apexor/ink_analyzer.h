// Integer geometry over the engine's inks: bounds, angles, extremes, straight-line fits, areas and crossings. The
// preprocessors, the feature points, the static matcher and the character features are built from these operations.
//
// All operations are static, keep no state and answer a result code unless they name a value. Lists and outputs are
// never null unless an operation says so. y grows downward. Units: angles in whole degrees (Atan2: radians x 10000),
// slopes and scale factors in ten-thousandths. Nothing overflows for any 16-bit coordinates: a thin ink keeps its raw
// width, so points far outside the normalised box of 100 x 100 are ordinary.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "apexor/ink.h"
#include "porting/math.h"

namespace SCRB {

class InkRO;

namespace MathHelper {
// The angle of the vector (x, y) in radians x 10000, -31415 to 31415, with the sign of y; 0 for the null vector.
int32_t Atan2(int32_t y, int32_t x);
}  // namespace MathHelper

inline int32_t CityBlock(tagPoint a, tagPoint b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); }

// Values are 32 bits wide; areas in raw ink units can be wider.
using kavrin::ClampToInt32;

class InkAnalyzer {
 public:
  struct Result {
    uint16_t index;  // of the point
    uint16_t kind;   // 1 = the curve turns counter-clockwise from here as the user sees it, 2 = clockwise
  };

  // For GetBound: leave no stroke out.
  static constexpr uint16_t kSkipNone = 0xFFFF;

  // ---- Counts and boxes. The box of no points is (0xFFFF, 0xFFFF, 0, 0).
  static ResultCode GetPointSize(const vector<Ink::Stroke>* strokes, uint32_t* count);
  static ResultCode GetPointSize(const Ink* ink, uint32_t* count);
  static ResultCode GetDotSize(const Ink* ink, uint32_t* count);
  static ResultCode GetDotSize(const InkRO& ink, uint32_t* count);
  static ResultCode GetBound(const tagPoint* a, const tagPoint* b, tagRect* box);
  static ResultCode GetBound(const vector<tagPoint>* points, tagRect* box);
  static ResultCode GetBound(const Ink::Stroke* stroke, tagRect* box);
  static ResultCode GetBound(const vector<Ink::Stroke>* strokes, tagRect* box, uint16_t skip);
  static ResultCode GetBound(const Ink* ink, tagRect* box, uint16_t skip, bool withShapes);
  static ResultCode IsPointInRect(const tagRect* box, const tagPoint* point, bool* inside);

  // ---- Angles and directions.
  // The angle, in steps of 5 from 0 to 90, whose tangent is `percent` / 100.
  static uint16_t GetTanAngle(uint32_t percent);
  // Direction from a to b, counter-clockwise as the user sees it, 0 to 360: slightly below "right" is 360, not 0.
  static uint16_t GetTwoPointAngle(const tagPoint* a, const tagPoint* b);
  // The turn at b on the way a, b, c; 0 is straight on.
  static int16_t GetThreePointAngle(const tagPoint* a, const tagPoint* b, const tagPoint* c);
  // The sharpest interior angle at the points from + 1 to `to`; index 0 and 180 degrees when none is below 180.
  static ResultCode GetMinAngle(const Ink::Stroke* stroke, int16_t from, int16_t to, int16_t* index, int16_t* angle);
  // Direction code of the step from b to a (the later point comes first): 0 = right, then counter-clockwise in eighths
  // of a turn as the user sees it, 2 = up. Equal points give 0.
  static uint8_t QuantizedSlope(const tagPoint* a, const tagPoint* b);
  // The side of the line a to b on which c lies: 2 = clockwise as the user sees it, 1 = the other, 3 = on the line.
  static ResultCode PointOrientation(tagPoint a, tagPoint b, tagPoint c, int16_t* side);

  // ---- Extremes. Ranges are [from, to).
  // The first smallest coordinate below 360; index 0 and 360 when there is none.
  static ResultCode GetMinX(const Ink::Stroke* stroke, int16_t from, int16_t to, int16_t* index, int16_t* min);
  static ResultCode GetMinY(const Ink::Stroke* stroke, int16_t from, int16_t to, int16_t* index, int16_t* min);
  // The first smallest and the first largest coordinate; both indices are -1 when the range is empty.
  static ResultCode FindMinMaxXY(const vector<tagPoint>* points, bool useY, int16_t from, int16_t to, int16_t* minIndex,
                                 int16_t* maxIndex);
  // Appends the alternating maxima and minima that stand out by more than `delta`. mode: 0 = x, 1 = y, 2 = x + y.
  // Either list may be null. Point 0 is never a peak.
  static ResultCode FindPeakPoint(const vector<tagPoint>* points, uint8_t mode, int32_t delta, vector<uint16_t>* maxima,
                                  vector<uint16_t>* minima);
  // Appends the first point beyond the weighted mean of the smallest and largest coordinate, or 0. `ratio` holds the
  // weight of the smallest in its low byte and that of the largest in its high byte.
  static ResultCode FindInteriorPoint(const vector<tagPoint>* points, bool useY, uint16_t ratio, vector<uint16_t>* out);

  // ---- Lines, curves and polygons.
  // Chord from the first to the last point (there must be one): its slope, its city-block length and the largest
  // deviation of a point from it. A vertical chord gives 0x7FFFFFFF, 0 and 0xFFFF.
  static ResultCode FitLine(const vector<tagPoint>* points, int32_t* slope, uint32_t* length, uint32_t* deviation);
  // Least-squares line y = slope * x + intercept. `line` receives its two ends; maxAbs, max and min tell how far the
  // points lie off it, in ten-thousandths. Any output may be null.
  static ResultCode LinearCurveFitting(const vector<tagPoint>* points, vector<tagPoint>* line, int32_t* slope,
                                       int32_t* intercept, int32_t* maxAbs, int32_t* max, int32_t* min);
  static ResultCode FindCorrelationCoefficient(const vector<tagPoint>* points, int32_t* r);
  // Straight: at most one of the axes sees a reversal of more than `tolerance`.
  static ResultCode IsStraightLine(const vector<tagPoint>* points, uint16_t tolerance, bool* straight);
  // Whether the first half of the stroke stays on one side of the line a to b. side: 0 = no, 2 = on the
  // counter-clockwise side as the user sees it, 1 = on the other side or on the line.
  static bool IsConvexLine(const Ink::Stroke* stroke, tagPoint a, tagPoint b, int32_t* side);
  // Doubled areas of the triangles between the first point and each later step but the last. mode: 0 = absolute sum,
  // 1 = signed sum, 2 = positive ones only, 3 = negative ones only.
  static ResultCode GetPolygonAreaSize(const vector<tagPoint>* points, uint8_t mode, int32_t* area);
  // Replaces `out` by the points from..to, both included.
  static ResultCode SubPolyline(const vector<tagPoint>* points, uint16_t from, uint16_t to, vector<tagPoint>* out);
  // Replaces `out` by the points where the curve changes its turning sense; turns below `threshold` don't count.
  static ResultCode FindConvexConcavePoint(const vector<tagPoint>* points, int32_t threshold, vector<Result>* out);

  // ---- Crossings and roundness.
  // Where the segments a-b and c-d cross; `out` stays unchanged when they don't.
  static ResultCode FindIntersectPoint(tagPoint a, tagPoint b, tagPoint c, tagPoint d, tagPoint* out);
  static ResultCode IsHaveIntersectPoint(tagPoint a, tagPoint b, tagPoint c, tagPoint d, bool* cross);
  // Replaces `out` by four point indices for each self-crossing: both ends of the one segment, then of the other.
  static ResultCode FindIntersectPoint(const vector<tagPoint>* polyline, vector<uint16_t>* out);
  // How round the stroke runs from `from` on: 0 = not in the sense of `mode` (1 or 2). `force` counts the sense as
  // given even when no direction code after `from` shows it.
  static ResultCode GetCircleTrackSimilarity(const Ink::Stroke* stroke, uint16_t from, uint16_t to, uint8_t mode,
                                             int32_t* score, bool force);

  // ---- Transforms.
  static ResultCode Resize(vector<tagPoint>* points, int32_t scale);
  // Moves the points so that the top-left corner of their box lands on `origin`.
  static ResultCode MoveTo(vector<tagPoint>* points, tagPoint origin);
};

}  // namespace SCRB
