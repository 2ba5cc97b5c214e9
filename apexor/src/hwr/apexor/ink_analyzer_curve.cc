// The operations of InkAnalyzer that look at a curve as a whole: line fits, areas, crossings, roundness, transforms.
#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <limits>

#include "hwr/apexor/ink_analyzer.h"
#include "porting/geometry.h"

namespace SCRB {

namespace geometry = kavrin::geometry;

namespace {

// Sums over long raw strokes pass 64 bits.
using Wide = __int128;

// Differences of 16-bit coordinates reach 65535 either way, so a single product in Cross can pass
// 32 bits; 64-bit members keep it exact.
struct Vector {
  int64_t x;
  int64_t y;
};

Vector operator-(const tagPoint& a, const tagPoint& b) { return {a.x - b.x, a.y - b.y}; }

// Positive when v turns clockwise from u, as the user sees it.
int64_t Cross(Vector u, Vector v) { return u.x * v.y - u.y * v.x; }

int Sign(int64_t value) { return (value > 0) - (value < 0); }

// Counts the reversals of one coordinate along the curve.
class ReversalCounter {
 public:
  explicit ReversalCounter(int tolerance) : tolerance_(tolerance) {}
  // The first step that isn't zero fixes the direction, whatever its size. After that each step is
  // judged alone: with a tolerance of 2, the steps 10, -2, -2, -3 give one reversal, at the -3,
  // because small steps back are not added up.
  void Add(int step) {
    if (direction_ == 0) {
      direction_ = Sign(step);
    } else if (Sign(step) == -direction_ && std::abs(step) > tolerance_) {
      direction_ = -direction_;
      ++reversals_;
    }
  }
  int reversals() const { return reversals_; }

 private:
  int tolerance_;
  int direction_ = 0;
  int reversals_ = 0;
};

// The longest run of steps from the stroke's start that turn the same way.
struct TurningRun {
  int32_t length = 0;
  int16_t side = 0;
};

// Each inner point is tested against the chord between its neighbours, so side 1 means that the
// curve turns clockwise there as the user sees it: for 0,0 10,0 10,10 the cross product is 10 * 0
// - 10 * 10 = -100.
TurningRun FindLongestRun(const vector<tagPoint>& points, int32_t triples) {
  TurningRun best;
  TurningRun run;
  for (int32_t k = 1; k <= triples && k + 1 < std::ssize(points); ++k) {
    int16_t side;
    (void)InkAnalyzer::PointOrientation(points[k - 1], points[k + 1], points[k], &side);
    // A straight triple has side 3 and breaks a run just as a change of sense does.
    if (side != run.side) run = {0, side};
    ++run.length;
    if (run.length > best.length) best = run;
  }
  return best;
}

}  // namespace

ResultCode InkAnalyzer::PointOrientation(tagPoint a, tagPoint b, tagPoint c, int16_t* side) {
  const int64_t turn = Cross(b - a, c - a);
  *side = turn > 0 ? 2 : turn < 0 ? 1 : 3;
  return kSuccess;
}

// The cross product with the chord is twice a triangle's area. Halved and divided by the
// city-block length, it stays below the true distance: 0,0 50,10 100,0 gives 100 * 10 / 2 / 100 =
// 5, though the middle point lies 10 off.
ResultCode InkAnalyzer::FitLine(const vector<tagPoint>* points, int32_t* slope, uint32_t* length, uint32_t* deviation) {
  const tagPoint first = points->front();
  const Vector chord = points->back() - first;
  // Also catches a single point and a curve that ends where it began; the divisions below need a
  // chord with some width.
  if (chord.x == 0) {
    *slope = 0x7FFFFFFF;
    *length = 0;
    *deviation = 0xFFFF;
    return kSuccess;
  }
  int64_t largest = 0;
  for (const tagPoint& point : *points) largest = std::max(largest, std::abs(Cross(chord, point - first)));
  *slope = static_cast<int32_t>(chord.y * 10000 / chord.x);
  *length = static_cast<uint32_t>(std::abs(chord.x) + std::abs(chord.y));
  *deviation = static_cast<uint32_t>(largest / 2 / *length);
  return kSuccess;
}

// The two ends are appended to `line`, which isn't cleared. Both kDegenerate returns come before
// any output is written.
ResultCode InkAnalyzer::LinearCurveFitting(const vector<tagPoint>* points, vector<tagPoint>* line, int32_t* slope,
                                           int32_t* intercept, int32_t* maxAbs, int32_t* max, int32_t* min) {
  const int32_t count = std::ssize(*points);
  if (count < 2) return kDegenerate;
  Wide sumX = 0, sumY = 0, sumXX = 0, sumXY = 0;
  int64_t left = 0xFFFF;
  int64_t right = 0;
  for (const tagPoint& point : *points) {
    sumX += point.x;
    sumY += point.y;
    sumXX += int64_t{point.x} * point.x;
    sumXY += int64_t{point.x} * point.y;
    left = std::min<int64_t>(left, point.x);
    right = std::max<int64_t>(right, point.x);
  }
  // Zero just when all x are equal. Past this check `right` is greater than `left`, so the length
  // further down can't be zero.
  const Wide divisor = count * sumXX - sumX * sumX;
  if (divisor == 0) return kDegenerate;  // all on one vertical line
  // Scaling before the division keeps four decimals. For 0,10 50,35 100,60 this is (3 * 7750 - 105
  // * 150) * 10000 / (3 * 12500 - 150 * 150) = 5000, and the intercept is (105 - 75) / 3 = 10.
  const int64_t a = static_cast<int64_t>((count * sumXY - sumY * sumX) * 10000 / divisor);
  const int64_t b = static_cast<int64_t>((sumY - sumX * a / 10000) / count);

  // The ends stay signed here: a line along the top edge often begins a little above it.
  const int64_t leftY = a * left / 10000 + b;
  const int64_t rightY = a * right / 10000 + b;
  if (line != nullptr) {
    line->push_back({static_cast<uint16_t>(left), static_cast<uint16_t>(leftY)});
    line->push_back({static_cast<uint16_t>(right), static_cast<uint16_t>(rightY)});
  }
  if (slope != nullptr) *slope = ClampToInt32(a);
  if (intercept != nullptr) *intercept = ClampToInt32(b);
  if (maxAbs == nullptr && max == nullptr && min == nullptr) return kSuccess;

  // Errors are taken from the line between the rounded ends and divided by its city-block length.
  // With the ends (0, -2) and (100, 6), the point (100, 10) gives (100 * 12 - 8 * 100) * 10000 /
  // 108 = 37037. Points below the line on the screen count as positive.
  const Vector fitted = {right - left, rightY - leftY};
  const int64_t length = std::abs(fitted.x) + std::abs(fitted.y);
  int64_t largest = 0;
  int64_t smallest = 0;
  for (const tagPoint& point : *points) {
    const Wide cross = Cross(fitted, {point.x - left, point.y - leftY});
    const int64_t error = static_cast<int64_t>(cross * 10000 / length);
    largest = std::max(largest, error);
    smallest = std::min(smallest, error);
  }
  if (maxAbs != nullptr) *maxAbs = ClampToInt32(std::max(largest, -smallest));
  if (max != nullptr) *max = ClampToInt32(largest);
  if (min != nullptr) *min = ClampToInt32(smallest);
  return kSuccess;
}

ResultCode InkAnalyzer::FindCorrelationCoefficient(const vector<tagPoint>* points, int32_t* r) {
  const int64_t count = std::ssize(*points);
  if (count < 2) return kDegenerate;
  int64_t meanX = 0, meanY = 0;
  for (const tagPoint& point : *points) {
    meanX += point.x;
    meanY += point.y;
  }
  meanX /= count;
  meanY /= count;
  Wide varianceX = 0, varianceY = 0, covariance = 0;
  for (const tagPoint& point : *points) {
    const Vector v = {point.x - meanX, point.y - meanY};
    varianceX += 10000 * v.x * v.x;
    varianceY += 10000 * v.y * v.y;
    covariance += 10000 * v.x * v.y;
  }
  varianceX /= count - 1;
  varianceY /= count - 1;
  const Wide divisor = varianceX * count / 10000 * varianceY / 10000;
  // Zero when one coordinate is constant, or when so little variation is left that the
  // whole-number divisions drop it.
  if (divisor == 0) return kDegenerate;
  *r = ClampToInt32(static_cast<int64_t>(covariance / divisor));
  return kSuccess;
}

ResultCode InkAnalyzer::IsStraightLine(const vector<tagPoint>* points, uint16_t tolerance, bool* straight) {
  ReversalCounter x(tolerance);
  ReversalCounter y(tolerance);
  const int32_t start = std::ssize(*points) > 3 ? 1 : 0;  // the pen often slips as it lands
  for (int32_t i = start + 1; i < std::ssize(*points); ++i) {
    const Vector step = (*points)[i] - (*points)[i - 1];
    x.Add(static_cast<int>(step.x));
    y.Add(static_cast<int>(step.y));
  }
  *straight = x.reversals() == 0 || y.reversals() == 0;
  return kSuccess;
}

bool InkAnalyzer::IsConvexLine(const Ink::Stroke* stroke, tagPoint a, tagPoint b, int32_t* side) {
  bool positive = false;
  bool negative = false;
  // The middle point of an odd count is left out. With fewer than two points nothing is tested,
  // and the answer is side 1 and true.
  for (int32_t i = 0; i < std::ssize(stroke->m_points) / 2; ++i) {
    const int64_t turn = Cross(b - a, stroke->m_points[i] - a);
    positive |= turn > 0;
    negative |= turn < 0;
  }
  *side = !negative ? 1 : positive ? 0 : 2;
  return *side != 0;
}

ResultCode InkAnalyzer::GetPolygonAreaSize(const vector<tagPoint>* points, uint8_t mode, int32_t* area) {
  int64_t sum = 0;
  for (int32_t k = 2; k + 1 < std::ssize(*points); ++k) {
    // Read inside the loop, which runs only for four points or more, so that an empty list never
    // reaches front().
    const tagPoint first = points->front();
    const int64_t term = Cross((*points)[k - 1] - first, (*points)[k] - first);
    if (mode == 0) sum += std::abs(term);
    if (mode == 1 || (mode == 2 && term > 0) || (mode == 3 && term < 0)) sum += term;
  }
  *area = ClampToInt32(sum);
  return kSuccess;
}

ResultCode InkAnalyzer::SubPolyline(const vector<tagPoint>* points, uint16_t from, uint16_t to, vector<tagPoint>* out) {
  // Checked before the list is cleared, so a bad range leaves `out` as it was. `out` must not be
  // `points` itself, which would be emptied before the copy.
  if (from >= std::ssize(*points) || to >= std::ssize(*points) || to < from) return kDegenerate;
  out->Clear();
  if (!out->reserve(to - from + 1)) return kObjectMissing;
  for (int32_t i = from; i <= to; ++i) out->push_back((*points)[i]);
  return kSuccess;
}

ResultCode InkAnalyzer::FindConvexConcavePoint(const vector<tagPoint>* points, int32_t threshold, vector<Result>* out) {
  out->Clear();
  uint16_t state = 0;
  for (int32_t i = 2; i < std::ssize(*points); ++i) {
    const tagPoint origin = (*points)[i - 2];
    const int64_t turn = Cross((*points)[i - 1] - origin, (*points)[i] - origin);
    // The threshold is compared with a doubled triangle area, so short steps can fall below it
    // even at a sharp corner. Skipped triples leave the state alone. With a threshold of 0, a
    // straight start passes and counts as kind 2.
    if (std::abs(turn) < threshold || (turn == 0 && state != 0)) continue;
    const uint16_t kind = turn < 0 ? 1 : 2;
    if (state != 0 && kind != state) out->push_back({static_cast<uint16_t>(i), kind});
    state = kind;
  }
  return kSuccess;
}

// The result is kSuccess with or without a crossing; IsHaveIntersectPoint tells the two apart.
ResultCode InkAnalyzer::FindIntersectPoint(tagPoint a, tagPoint b, tagPoint c, tagPoint d, tagPoint* out) {
  (void)geometry::Intersect(a, b, c, d, out);
  return kSuccess;
}

ResultCode InkAnalyzer::IsHaveIntersectPoint(tagPoint a, tagPoint b, tagPoint c, tagPoint d, bool* cross) {
  *cross = geometry::Meet(a, b, c, d);
  return kSuccess;
}

ResultCode InkAnalyzer::FindIntersectPoint(const vector<tagPoint>* polyline, vector<uint16_t>* out) {
  out->Clear();
  const vector<tagPoint>& p = *polyline;
  for (int32_t i = 1; i < std::ssize(p); ++i) {
    for (int32_t j = i + 3; j < std::ssize(p); ++j) {  // neighbours touch without crossing
      bool cross;
      (void)IsHaveIntersectPoint(p[i - 1], p[i], p[j - 1], p[j], &cross);
      if (!cross) continue;
      for (int32_t index : {i - 1, i, j - 1, j}) out->push_back(static_cast<uint16_t>(index));
    }
  }
  return kSuccess;
}

ResultCode InkAnalyzer::GetCircleTrackSimilarity(const Ink::Stroke* stroke, uint16_t from, uint16_t to, uint8_t mode,
                                                 int32_t* score, bool force) {
  static constexpr uint8_t kCodes[2][3] = {{3, 4, 5}, {0, 1, 7}};
  constexpr int32_t kCodeSteps = 4;
  if (mode != 1 && mode != 2) return kDegenerate;
  const int32_t count = std::ssize(stroke->m_points);
  const int32_t first = std::min<int32_t>(from, std::max(count - 1, 0));
  const int32_t end = std::min<int32_t>(to, count);
  // The run is counted from the stroke's start, not from `first`; the range only decides how many
  // triples are looked at. An empty or reversed range gives length 0 and side 0, hence a score of
  // 0.
  const TurningRun run = FindLongestRun(stroke->m_points, end - first);

  const vector<uint8_t>& slopes = stroke->m_slopes;
  const auto& codes = kCodes[mode - 1];
  int32_t matches = 0;
  // None to four matches turn into the factors 1, 2, 2, 3, 3 below. A stroke without direction
  // codes has no match and scores only with `force`.
  for (int32_t j = first + 1; j <= first + kCodeSteps && j < std::ssize(slopes); ++j) {
    matches += std::find(std::begin(codes), std::end(codes), slopes[j]) != std::end(codes);
  }
  const bool seen = force || matches > 0;
  *score = run.side == mode && seen ? ((1 + matches) / 2 + 1) * run.length : 0;
  return kSuccess;
}

ResultCode InkAnalyzer::Resize(vector<tagPoint>* points, int32_t scale) {
  if (scale < 0) return kDegenerate;
  for (tagPoint& point : *points) {
    point.x = static_cast<uint16_t>(int64_t{point.x} * scale / 10000);
    point.y = static_cast<uint16_t>(int64_t{point.y} * scale / 10000);
  }
  return kSuccess;
}

ResultCode InkAnalyzer::MoveTo(vector<tagPoint>* points, tagPoint origin) {
  // The box is taken before any point moves, since the same shift must apply to all of them. For
  // no points the loop has nothing to do.
  tagRect box;
  (void)GetBound(points, &box);
  for (tagPoint& point : *points) {
    point.x = static_cast<uint16_t>(point.x + origin.x - box.left);
    point.y = static_cast<uint16_t>(point.y + origin.y - box.top);
  }
  return kSuccess;
}

}  // namespace SCRB
