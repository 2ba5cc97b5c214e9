/*
 * Turns the strokes of a character into the small whole numbers that a net reads. Two axes scale
 * the ink, a Way spreads 64 points over the scaled strokes, and those points are then described
 * twice: as the course of the pen, and as a grid of line directions. The constructor runs these
 * steps in that order and adds the stroke count and the proportions, which it takes from the
 * unscaled ink.
 */
#include "hwr/apexor/shape_inputs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {
namespace {

constexpr int kOne = 1 << ShapeInputs::kBits;
constexpr int kSide = 1 << 10;  // the longer one
constexpr uint32_t kSteps = 2;  // from one place to the next
constexpr uint32_t kPoints = kSteps * ShapeInputs::kPlaces;

// Of a whole number, so that it comes out the same on every machine.
int Root(int64_t square) { return static_cast<int>(std::sqrt(static_cast<double>(square))); }

struct Pen {
  int x = 0;
  int y = 0;
  bool comes_down = false;
};

int GetLength(int x, int y) { return Root(int64_t{x} * x + int64_t{y} * y); }

// Brings coordinates of one axis to the size that the net sees, with the middle of the ink in the middle.
class Axis {
 public:
  Axis(int from, int to, int other) : middle_(from + to) {
    const int size = std::max(to - from, 1), longer = std::max(size, other);
    // The scaled size is kSide * sqrt(size / longer): ink 100 wide and 400 high becomes about 512
    // by 1024, where one scale for both would give 256. As size is at least 1, a dot or a level
    // line doesn't divide by 0.
    scale_ = (int64_t{Root((int64_t{kSide} * kSide << kScaleBits) / longer * size)} << (kScaleBits / 2)) / size;
  }

  int operator()(int place) const {
    return kSide / 2 + static_cast<int>(((2 * place - middle_) * scale_) >> (kScaleBits + 1));
  }

 private:
  static constexpr int kScaleBits = 16;
  // Twice the middle, so that an odd sum loses no half. The call operator doubles the place to
  // match and shifts by one bit more.
  int middle_;
  int64_t scale_;  // the size that it gets for each unit of its own
};

// Points at equal distances on each stroke. Each stroke has its share of them by length, and at least two.
class Way {
 public:
  Way(const vector<Ink::Stroke>& strokes, const Axis& across, const Axis& down) {
    constexpr uint32_t kMost = kPoints / 4;  // strokes
    // Strokes after the sixteenth get no points, though the box behind the axes includes them.
    const uint32_t count = std::min(strokes.size(), kMost);
    std::array<int64_t, kMost> lengths = {};
    int64_t left = 0;
    for (uint32_t i = 0; i < count; ++i) {
      const vector<tagPoint>& points = strokes[i].m_points;
      for (uint32_t k = 1; k < points.size(); ++k) lengths[i] += Measure(points[k - 1], points[k], across, down);
      left += lengths[i];
    }
    uint32_t free = kPoints;
    Pen* out = points_.data();
    for (uint32_t i = 0; i < count; ++i) {
      const auto rest = static_cast<int64_t>(2 * (count - i - 1));
      // Shares what is still free by the length still left: lengths 300 and 100 get (64 * 300 +
      // 200) / 400 = 48 points, then the remaining 16. Dots have no length to divide by, so they
      // ask for 2.
      int64_t share = left == 0 ? 2 : (free * lengths[i] + left / 2) / left;
      // Holds back two points for each later stroke. The last one takes all that's free, so the
      // shares add up to kPoints.
      share = i + 1 == count ? free : std::clamp<int64_t>(share, 2, free - rest);
      Follow(strokes[i].m_points, lengths[i], static_cast<uint32_t>(share), across, down, out);
      // Has to come after Follow, which overwrites whole pens and so clears this mark.
      out->comes_down = true;
      out += share;
      free -= static_cast<uint32_t>(share);
      left -= lengths[i];
    }
  }

  const std::array<Pen, kPoints>& points() const { return points_; }

 private:
  // Must measure as Follow does, in scaled and rounded coordinates, or the walk there would miss
  // the stroke's last point.
  static int Measure(tagPoint a, tagPoint b, const Axis& across, const Axis& down) {
    return GetLength(across(b.x) - across(a.x), down(b.y) - down(a.y));
  }

  // Walks along the stroke once, as the distances asked for never shrink. Needs a count of at
  // least 2, since it divides by count - 1.
  static void Follow(const vector<tagPoint>& points, int64_t length, uint32_t count, const Axis& across,
                     const Axis& down, Pen* out) {
    if (points.empty()) return;
    Pen from = {across(points[0].x), down(points[0].y)}, to = from;
    int64_t before = 0, step = 0;  // the way up to `from`, and on to `to`
    uint32_t next = 1;
    for (uint32_t i = 0; i < count; ++i) {
      // From the first point to the last: a length of 200 and 5 points give 0, 50, 100, 150 and
      // 200.
      const int64_t at = length * i / (count - 1);
      while (before + step < at && next < points.size()) {
        before += step;
        from = to;
        to = {across(points[next].x), down(points[next].y)};
        step = GetLength(to.x - from.x, to.y - from.y);
        ++next;
      }
      const auto part = [&](int a, int b) {
        // Before the first step, and on a stroke that stays on one spot, `to` is already the
        // place.
        return step == 0 ? b : a + static_cast<int>((b - a) * (at - before) / step);
      };
      out[i] = {part(from.x, to.x), part(from.y, to.y)};
    }
  }

  std::array<Pen, kPoints> points_;
};

void DescribeWay(const std::array<Pen, kPoints>& points, ShapeInputs* inputs) {
  int last_x = 0, last_y = 0;
  for (uint32_t i = 0; i < ShapeInputs::kPlaces; ++i) {
    const Pen& at = points[kSteps * i];
    // The last place has the way that led there.
    const bool is_last = i + 1 == ShapeInputs::kPlaces;
    const Pen& from = is_last ? points[kPoints - kSteps] : at;
    // The last place is point 62. There is no point 64 to look ahead to, so it measures to point
    // 63.
    const Pen& to = is_last ? points[kPoints - 1] : points[kSteps * (i + 1)];
    const int length = GetLength(to.x - from.x, to.y - from.y);
    // The 10 added to the length avoids dividing by 0 and weakens the direction of tiny steps: 30
    // to the right gives 30 * 64 / 40 = 48, but 300 gives 61.
    const int x = (to.x - from.x) * kOne / (length + kSide / 100), y = (to.y - from.y) * kOne / (length + kSide / 100);
    // The weights depend on this order. A stroke may begin on the odd point of a place, so both
    // are asked. The length reaches kOne at 128 units; the last two values are cosine and sine of
    // the turn.
    const int values[] = {(at.x - kSide / 2) * 2 * kOne / kSide,
                          (at.y - kSide / 2) * 2 * kOne / kSide,
                          x,
                          y,
                          at.comes_down || points[kSteps * i + 1].comes_down ? kOne : 0,
                          std::min(length * 8 * kOne / kSide, 4 * kOne),
                          i == 0 ? 0 : (x * last_x + y * last_y) / kOne,
                          i == 0 ? 0 : (last_x * y - last_y * x) / kOne};
    for (uint32_t k = 0; k < ShapeInputs::kMeasures; ++k) {
      // The rows at both ends stay 0, for the net's window to hang over.
      inputs->way[ShapeInputs::kEdge + i][k] = static_cast<int16_t>(values[k]);
    }
    last_x = x;
    last_y = y;
  }
}

// Each step counts for the four nearest fields, and for the two directions that it lies between.
void DescribeLines(const std::array<Pen, kPoints>& points, int16_t* fields) {
  constexpr int kLast = ShapeInputs::kGrid - 1;
  constexpr int kShares = 64;  // of a step
  std::array<uint32_t, ShapeInputs::kFields> lines = {};
  for (uint32_t i = 1; i < kPoints; ++i) {
    const Pen& from = points[i - 1];
    const Pen& to = points[i];
    // This step goes through the air from the stroke before.
    if (to.comes_down) continue;
    const int width = std::abs(to.x - from.x), height = std::abs(to.y - from.y);
    // Splits a step into a diagonal and a straight part, with 3 / 2 for the root of 2: 30 right
    // and 10 down count 15 for direction 1 and 20 for direction 0.
    const uint32_t slanted = std::min(width, height) * 3 / 2,
                   straight = std::max(width, height) - std::min(width, height);
    // Directions go round from right over down.
    const int quarter = to.x >= from.x ? (to.y >= from.y ? 1 : 7) : (to.y >= from.y ? 3 : 5);
    const int axis = width > height ? (to.x >= from.x ? 0 : 4) : (to.y >= from.y ? 2 : 6);
    const auto place = [](int a, int b) {
      return std::clamp((a + b) * kLast * kShares / (2 * kSide), 0, kLast * kShares);
    };
    const int x = place(from.x, to.x), y = place(from.y, to.y);
    // Stops before the last field so that a neighbour exists: x = 320 gives column 4, and column 5
    // gets the full 64.
    const int column = std::min(x / kShares, kLast - 1), row = std::min(y / kShares, kLast - 1);
    for (int corner = 0; corner < 4; ++corner) {
      const int right = corner & 1, below = corner >> 1;
      const int near_x = right != 0 ? x - column * kShares : (column + 1) * kShares - x;
      const int near_y = below != 0 ? y - row * kShares : (row + 1) * kShares - y;
      // The four shares add up to 64 * 64 wherever the step lies.
      const uint32_t share = near_x * near_y;
      uint32_t* const field = &lines[((row + below) * ShapeInputs::kGrid + column + right) * ShapeInputs::kDirections];
      field[axis] += share * straight;
      field[quarter] += share * slanted;
    }
  }
  // A line through a whole field counts as 1.
  constexpr float kField = static_cast<float>(kShares * kShares) * kSide / ShapeInputs::kGrid;
  for (size_t i = 0; i < lines.size(); ++i) {
    // The root dampens crowded fields: four times the line gives 128, not 256.
    fields[i] = static_cast<int16_t>(std::min(std::sqrt(static_cast<float>(lines[i]) * (kOne * kOne / kField)), 255.F));
  }
}

}  // namespace

ShapeInputs::ShapeInputs(const vector<Ink::Stroke>& strokes) {
  tagRect box;
  (void)InkAnalyzer::GetBound(&strokes, &box, InkAnalyzer::kSkipNone);
  if (box.left > box.right) return;
  const int width = box.right - box.left, height = box.bottom - box.top;
  const Way line(strokes, Axis(box.left, box.right, height), Axis(box.top, box.bottom, width));
  DescribeWay(line.points(), this);
  DescribeLines(line.points(), whole);

  int16_t* const others = whole + kFields;
  // Switches on one of four inputs: 1, 2, 3, or more strokes.
  others[std::clamp<uint32_t>(strokes.size(), 1, 4) - 1] = kOne;
  // A square gives kOne; width 299 and height 99 give 128 * 300 / 400 = 96, and -32 for the next
  // input.
  others[4] = static_cast<int16_t>(2 * kOne * (width + 1) / (width + height + 2));
  others[5] = kOne - others[4];
}

}  // namespace SCRB
