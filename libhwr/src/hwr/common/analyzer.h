#pragma once

#include <span>

#include "hwr/common/tracemapper.h"
#include "hwr/trace.h"

namespace kavrin::hwr {

// The toolkit over ink that preprocessors, features, layout tools and recognizers share: statistics, profiles,
// geometry, measures along a stroke, drawing into images, and edits of whole traces. All functions are static and keep
// no state.
//
// Everything is integer. Coordinates and results have 32 bits; what would be larger is cut to the nearest 32-bit value.
// Divisions truncate toward zero. Angles are whole degrees. Output arrays are replaced, not appended to, unless said.
// A function that answers a Result gives kOutOfMemory, and an output of no use, when the heap is exhausted.
class Analyzer {
 public:
  // Consecutive points. A Range, a ConstRange and a whole Trace convert to it.
  using Points = std::span<const Point>;
  using Values = MutableArray<int32_t>;

  // The scale of slopes and deviations that need a fraction.
  static constexpr int32_t kDivideErrorCorrectValue = 100;

  enum Axis : int32_t { kAxisX = 0, kAxisY = 1 };

  // --- Statistics (analyzer_statistics.cc) ---

  // 0 when no value counts.
  static int32_t Mean(const Values& values, bool skip_zero);
  // Where the mean has as many values below it as above, the mean; else the median by counts.
  static int32_t Median(const Values& values);
  // Weighted mean of each value with its two neighbours on both sides, in place.
  static Result SmoothValues(Values& values);
  // Otsu's threshold, which splits the values into a low class (<= threshold) and a high one. Equal values have none:
  // `threshold` then stays what it was, so give it a value first. False without memory.
  static bool GetThreshold(const Values& values, int32_t& threshold);
  // The positions of the local minima and maxima in order; a plateau counts once, at its middle.
  static Result GetLocalMinMaxIndex(const Values& values, Values& indices);
  // The same over the y of a trace's points, as indices into the trace. Strokes aren't kept apart.
  static Result GetLocalMinMaxY(const Trace& trace, Values& indices, bool smooth);
  // A character size from the heights between the extrema of y, which it hands back.
  static Result EstimateCharSizeByMedian(const Trace& trace, int32_t& size, Values& extrema);

  // --- Profiles (analyzer_profile.cc) ---
  // One entry per column (kAxisX) or row (kAxisY) from coordinate 0 to the ink's largest. Ink at negative coordinates
  // is left out. kFailed, and the histogram as it was, for a profile of more than kMaxProfile entries.
  static constexpr int64_t kMaxProfile = 1 << 24;

  // Ink pixels, drawn with a pen of `width`. `strokes` isn't looked at: all marks end a stroke. Ink of more than a
  // million pixels is counted at a smaller scale. kFailed when it can't be drawn (see DrawTraceToImage).
  static Result Histogram(const Trace& trace, const Segment& strokes, Axis axis, Values& histogram, bool skip_rightward,
                          int32_t width);
  // How many strokes' boxes cover the coordinate. An empty stroke covers 0.
  static Result HistogramByStroke(const Trace& trace, const Segment& strokes, Axis axis, Values& histogram);
  // Repeats each entry `ratio` times.
  static Result ConvertHistogramByRatio(int32_t ratio, Values& histogram);
  // The height of the ink's core: the rows between the first and the last that hold at least half the mean ink. 1
  // without ink.
  static Result GetNormalizeRate(const Trace& trace, const Segment& strokes, int32_t& rate);

  // --- Geometry (analyzer_geometry.cc). Engines round differently: porting/geometry.h. ---

  // 4 when the boxes are apart, 3 when they overlap or touch.
  static int32_t IsOverLap(const Rect& a, const Rect& b);
  // The side of p against the middle of segment s-e, or of a box, along the axis: 0 when p lies beyond it on the other
  // axis, 1 when its coordinate is greater than the middle, 2 when not.
  static int32_t IsOverLap(const Point& p, const Point& s, const Point& e, int32_t axis);
  static int32_t IsOverLap(const Point& p, const Rect& r, int32_t axis);
  // Whether each point of a lies beside some segment of b: below it (mode 0), above (1), right (2), left (3).
  static bool IsEntreWrapped(Points a, Points b, int32_t mode);
  // Twice the area of a triangle, positive when a, b, c turn from x toward y.
  static Result GetSignedArea(const Point& a, const Point& b, const Point& c, int32_t& area);
  // Where two segments cross, to about 1/128 of their extent; `cross.z` isn't written. kFailed when they don't or are
  // parallel.
  static Result GetIntersectPoint(Point a1, Point a2, Point b1, Point b2, Point& cross);
  // Whether two segments meet, exactly. Parallel ones never do.
  static bool CheckCrossPointOfTwoLine(Point a1, Point a2, Point b1, Point b2);
  // Squared distance, rounded up, of p from the line through s and e; from s when they are one point.
  static int32_t GetDistanceFromPointToLine(Point s, Point e, Point p);
  // 100 times the cosine of the angle between a1-a2 and b1-b2; 0 when one has no length.
  static int32_t GetCosineValueForAngleOfTwoLine(Point a1, Point a2, Point b1, Point b2);

  // Least squares y = slope * x / 100 + intercept over a trace without marks. `line` gets the fitted line's two ends,
  // `deviations` each point's distance from it in hundredths; the largest and smallest signed deviation, in whole units
  // and at least or at most 0, are optional. False with fewer than three points or when no such line exists.
  static bool LinearCurveFitting(const Trace& trace, Trace& line, int32_t& slope, int32_t& intercept,
                                 Values& deviations, int32_t* max_deviation, int32_t* min_deviation);
  // Whether all points lie within 9 units of one line. True where none can be fitted.
  static bool IsStraightLine(const Trace& trace);

  // --- Measures along a stroke (analyzer_measures.cc) ---
  // Directions are 0 to 359: 0 up (smaller y), 90 right, 180 down, 270 left; a step of no length has 90. Marks in the
  // points are passed over, so k points that aren't marks give k - 1 steps.

  static int32_t GetSlope(int32_t dy, int32_t dx);
  static int32_t GetSlope(const Point& from, const Point& to);
  // The direction of each step in `bins` classes, 1 to 36000 (360 gives degrees); nothing for another number.
  static Result GetSlope(Points points, Values& out, int32_t bins);
  // The length of each step.
  static Result GetDistance(Points points, Values& out);
  // The turn at each element, -179 to 180, positive clockwise on the page; 0 at both ends and at marks.
  static Result GetSlopeDiff(Points points, Values& out);
  // At each element the turning of the whole bend around it: its turn and up to two on either side that fall away from
  // it; 0 for turns of up to 9 degrees. Never fewer than two entries.
  static Result EsimateCurvature(Points points, Values& out);

  // --- Drawing (analyzer_drawing.cc) ---

  // Pixel (x, y) stands at y * width + x, in trace coordinates. What is drawn outside is left out.
  template <typename Pixel>
  struct ImageBase {
    int32_t width = 0;
    int32_t height = 0;
    MutableArray<Pixel> pixels;

    // Makes an empty image of this size; false, and no image, for a negative size or without memory.
    bool Resize(int32_t w, int32_t h) {
      width = height = 0;
      pixels.Clear();
      const int64_t size = int64_t{w} * h;
      if (w < 0 || h < 0 || !pixels.Reserve(size) || !pixels.Resize(size)) return false;
      width = w;
      height = h;
      return true;
    }
    Pixel& At(int32_t x, int32_t y) { return pixels[static_cast<size_t>(y) * width + x]; }
    const Pixel& At(int32_t x, int32_t y) const { return pixels[static_cast<size_t>(y) * width + x]; }
  };

  // 1 for ink, 0 for background.
  using Image = ImageBase<uint8_t>;
  // The number of the stroke drawn last, counted from 1; 0 for background.
  using IntImage = ImageBase<int32_t>;
  // The numbers of the writing strokes drawn over the pixel, counted from 0, or null. The image owns the lists.
  struct PointerImage : ImageBase<Values*> {
    PointerImage() = default;
    PointerImage(const PointerImage&) = delete;
    PointerImage& operator=(const PointerImage&) = delete;
    ~PointerImage() { DeleteLists(); }

    bool Resize(int32_t w, int32_t h) {
      DeleteLists();
      return ImageBase::Resize(w, h);
    }

   private:
    void DeleteLists();
  };

  // Steps that aren't drawn: those to the right (61 to 119 degrees), or those that don't go down.
  enum Ignore : int32_t { kIgnoreRightward = 0, kIgnoreNotDown = 1, kIgnoreNothing = 2 };
  static bool IsSkipped(const Point& from, const Point& to, Ignore ignore);

  // Size of the buffers for one line. The longest line has one point less.
  static constexpr int32_t kMaxDraws = 1024;

  // The pixels of a line, its ends included. `length` is their number; false, and nothing in xs and ys, when it is
  // kMaxDraws or more.
  static bool Bresenham(int32_t x0, int32_t y0, int32_t x1, int32_t y1, int32_t* xs, int32_t* ys, int32_t& length);
  static int32_t BresenhamLen(int32_t x0, int32_t y0, int32_t x1, int32_t y1);

  // A square of pixels around (x, y), (width - 1) / 2 to each side. The pointer form adds `stroke` to the pixels' lists
  // and the number of pixels to counts[stroke].
  static void DrawPen(Image* image, int32_t x, int32_t y, int32_t width);
  static void DrawPen(IntImage* image, int32_t x, int32_t y, int32_t width, int32_t value);
  static Result DrawPen(PointerImage* image, int32_t x, int32_t y, int32_t width, int32_t stroke, Values& counts);
  // Empties the lists in a square, `half` to each side, and adds 1 to erased[s] for each entry s in them.
  static Result ErasePen(PointerImage* image, int32_t x, int32_t y, int32_t half, Values& erased);

  // Draws strokes, cut from `trace` at every mark, as lines from point to point; a mark inside a stroke lifts the pen.
  // kFailed at the first step that Bresenham refuses: the image then holds what came before it.
  //
  // The pointer form draws writing strokes one pixel wide and lets erase strokes wipe squares of half-size z, in trace
  // order. `counts` and `erased` need an entry per writing stroke; numbers without one aren't counted.
  static Result DrawTraceToImage(const Trace& trace, const Segment& strokes, Image& image, Ignore ignore,
                                 int32_t width);
  static Result DrawTraceToImage(const Trace& trace, const Segment& strokes, Image& image, bool skip_rightward,
                                 int32_t width);
  static Result DrawTraceToImage(const Trace& trace, const Segment& strokes, IntImage& image, bool skip_rightward,
                                 int32_t width);
  static Result DrawTraceToImage(const Trace& trace, const Segment& strokes, PointerImage& image, bool skip_rightward,
                                 Values& counts, Values& erased);

  // --- Edits (analyzer_edit.cc) ---

  // Ends a trace's last stroke as a writing stroke: sets the bit in its closing mark or appends one. An empty trace
  // stays empty. False without memory.
  static bool CloseStroke(Trace& trace);

  // Removes each point with the x and y of the point before it in its stroke; z isn't compared. The mapper, which must
  // know the trace as it is, learns of the deletions.
  static Result RemoveDuplicatedPoint(Trace* trace);
  static Result RemoveDuplicatedPoint(Trace* trace, TraceMapper& mapper);

  // Reduces each stroke to its ends and corners. join_strokes makes one stroke of all writing strokes first. `in` and
  // `out` may be one trace.
  static Result FindCorner(const Trace& in, Trace& out, bool join_strokes);

  // The parts of the strokes inside the box, a stroke each.
  static Result CutTrace(const Segment& strokes, const Rect& box, Trace& out);
  // Append where segment a-b crosses the part of a horizontal or vertical line that bounds the box; always true. A
  // segment on the line gives the box's corners that it covers.
  static bool GetCrossWithHorizontal(const Rect& box, const Point& a, const Point& b, int32_t y, Trace& out);
  static bool GetCrossWithVerical(const Rect& box, const Point& a, const Point& b, int32_t x, Trace& out);
};

}  // namespace kavrin::hwr
