#include "hwr/preprocessor/slantcorrection.h"

#include <algorithm>
#include <limits>

#include "hwr/common/normalizespace.h"
#include "hwr/preprocessor/bottompoints.h"
#include "porting/math.h"

namespace kavrin::hwr {

void AbstractSlantCorrection::ShearTransform(Trace& trace, int32_t degrees) {
  const Float tangent = Math::Tan(degrees);
  for (Point& p : trace) {
    if (!Trace::IsMark(p))
      p.x = Trace::ClampX((int64_t{p.x} * tangent.scale + int64_t{tangent.value} * p.y) / tangent.scale);
  }
}

namespace english {
namespace {

// The ink is drawn at most this high, with room on all sides for the pen and, left and right, for the shear.
constexpr int32_t kImageHeight = 50;
constexpr int32_t kMarginX = 56;
constexpr int32_t kMarginY = 6;
constexpr int64_t kMaxPixels = 1000000;
// Beyond it the scale, in whole thousandths, would be 0 and the image a dot.
constexpr int64_t kMaxScalable = kImageHeight * 1000;

bool IsShortWriting(const Trace& trace) {
  Trace bottoms;
  return !GetBottomPoints(trace, bottoms) || bottoms.size() < 3;
}

// Draws the steps that go down. False for ink too large.
bool GetMarginedTraceImage(const Trace& trace, Analyzer::Image& image) {
  constexpr int32_t kPenWidth = 5;
  Trace copy;
  if (!copy.Assign(trace)) return false;
  Rect box;
  Trace::GetBound(copy.All(), box);
  const int64_t ink_height = box.Height();
  if (ink_height > kMaxScalable) return false;
  if (ink_height > kImageHeight) {
    NormalizeSpace normalize;
    normalize.mode = NormalizeSpace::kFitHeight;
    normalize.target = {0, 0, kImageHeight, kImageHeight};
    if (normalize.Run(copy) != kSuccess) return false;
    Trace::GetBound(copy.All(), box);
  }
  const int64_t width = box.Width() + 1 + 2 * kMarginX;
  const int64_t height = box.Height() + 1 + 2 * kMarginY;
  if (width * height > kMaxPixels || !image.Resize(static_cast<int32_t>(width), static_cast<int32_t>(height))) {
    return false;
  }
  copy.Move({kMarginX, kMarginY, 0});
  return Analyzer::DrawTraceToImage(copy, Segment(copy, Trace::kAnyMark), image, Analyzer::kIgnoreNotDown, kPenWidth) ==
         kSuccess;
}

// Sums the squares of half the ink in each column that leans by the angle and has all its ink in one piece. `columns`
// is working memory, one entry per column.
int64_t GetShearScore(const Analyzer::Image& image, int32_t degrees, MutableArray<uint32_t>& columns) {
  // Set in a column's count when a gap follows its ink. A column with ink behind a gap is left with this bit alone.
  constexpr uint32_t kGap = uint32_t{1} << 31;
  std::fill(columns.begin(), columns.end(), 0);
  const Float tangent = Math::Tan(degrees);
  for (int32_t row = 0; row < image.height; ++row) {
    const int64_t shift =
        (tangent.value >= 0 ? int64_t{row} * tangent.value : (int64_t{row} - image.height) * tangent.value) /
        tangent.scale;
    if (shift >= image.width) continue;
    uint32_t* column = columns.begin();
    const uint8_t* const end = &image.At(0, row) + image.width;
    for (const uint8_t* pixel = end - image.width + shift; pixel != end; ++pixel, ++column) {
      if (*pixel == 0) {
        if (*column != 0) *column |= kGap;
      } else {
        *column = (*column & kGap) != 0 ? kGap : *column + 1;
      }
    }
  }
  int64_t score = 0;
  for (const uint32_t column : columns) {
    const int64_t half = (column & ~kGap) / 2;
    score += half * half;
  }
  return score;
}

}  // namespace

Result SlantCorrection::Run(Trace& trace) {
  constexpr int32_t kMaxAngle = 35;
  constexpr int32_t kSteps = 16;
  Analyzer::Image image;
  if (IsShortWriting(trace) || !GetMarginedTraceImage(trace, image)) return kSuccess;
  const int32_t angle = FindBestShearAngle(image, {-kMaxAngle, kMaxAngle}, kSteps);
  if (angle == 0) return kSuccess;
  ShearTransform(trace, angle);
  trace.Move({0, 0, 0});
  return kSuccess;
}

int32_t SlantCorrection::FindBestShearAngle(const Analyzer::Image& image, const Pair<int32_t, int32_t>& range,
                                            int32_t steps) {
  MutableArray<uint32_t> columns;
  if (steps <= 0 || !columns.Reserve(image.width) || !columns.Resize(image.width)) return 0;
  int64_t best_score = 0;
  int32_t best = 0;
  for (int64_t i = 0; i <= steps; ++i) {
    const int64_t sum = int64_t{range.first} * steps + i * (int64_t{range.second} - range.first);
    const auto degrees = static_cast<int32_t>(sum / steps);
    const int64_t score = GetShearScore(image, degrees, columns);
    if (score <= best_score) continue;
    best_score = score;
    best = degrees;
  }
  return -best;
}

}  // namespace english
}  // namespace kavrin::hwr
