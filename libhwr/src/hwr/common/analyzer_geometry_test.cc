/*
 * Checks Analyzer's geometry: overlap and sides, crossings and angles of segments, areas,
 * distances and the fitted line. Tables of small inputs pin down the borders, such as touching
 * boxes, points level with the middle, and parallel segments. Coordinates near the 32-bit limits
 * show that intermediate values don't wrap and that results are clamped. The distance is also
 * compared with a separately derived formula over a grid of small vectors.
 */
#include <gmock/gmock.h>

#include "hwr/common/analyzer.h"
#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

using Values = Analyzer::Values;
// Two of these with opposite signs are 4000000000 apart, more than 32 bits hold, though each fits
// by itself.
constexpr int32_t kFar = 2000000000;

TEST(AnalyzerGeometryTest, BoxesOverlapWhenTheyTouch) {
  struct Case {
    Rect a, b;
    int32_t answer;
  };
  // Edges belong to the box: sharing x 10 is an overlap, while 10 beside 11 is not. The order of
  // the two boxes must not matter.
  for (const auto& [a, b, answer] : {
           Case{{0, 0, 10, 10}, {10, 0, 20, 10}, 3},
           Case{{0, 0, 10, 10}, {11, 0, 20, 10}, 4},
           Case{{0, 0, 10, 10}, {0, 11, 10, 20}, 4},
           Case{{0, 0, 10, 10}, {2, 2, 3, 3}, 3},
           Case{{5, 5, 5, 5}, {5, 5, 5, 5}, 3},
       }) {
    EXPECT_EQ(Analyzer::IsOverLap(a, b), answer) << b.left << "," << b.top;
    EXPECT_EQ(Analyzer::IsOverLap(b, a), answer) << b.left << "," << b.top;
  }
}

TEST(AnalyzerGeometryTest, SideOfAPoint) {
  struct Case {
    Point p;
    int32_t axis;
    int32_t side;
  };
  // The middle is 5, and 5 itself counts to side 2. The border at 10 is still within the extent,
  // 11 is not. Distance along the axis is no limit, so x -90 still has a side, and an axis other
  // than 0 or 1 gives 0.
  for (const auto& [p, axis, side] : {
           Case{{5, 5, 0}, 0, 2},
           Case{{6, 5, 0}, 0, 1},
           Case{{5, 11, 0}, 0, 0},
           Case{{5, -1, 0}, 0, 0},
           Case{{-90, 10, 0}, 0, 2},
           Case{{5, 5, 0}, 1, 2},
           Case{{5, 6, 0}, 1, 1},
           Case{{11, 5, 0}, 1, 0},
           Case{{6, 6, 0}, 2, 0},
       }) {
    EXPECT_EQ(Analyzer::IsOverLap(p, {0, 0, 0}, {10, 10, 0}, axis), side) << p.x << "," << p.y << " axis " << axis;
    // Swapped ends and the box with the same diagonal must give the same side.
    EXPECT_EQ(Analyzer::IsOverLap(p, {10, 10, 0}, {0, 0, 0}, axis), side) << p.x << "," << p.y << " axis " << axis;
    EXPECT_EQ(Analyzer::IsOverLap(p, Rect{0, 0, 10, 10}, axis), side) << p.x << "," << p.y << " axis " << axis;
  }
}

TEST(AnalyzerGeometryTest, EntirelyWrapped) {
  const Trace line = Ink("0,0 10,0 20,10");
  struct Case {
    const char* points;
    int32_t mode;
    bool wrapped;
  };
  // The line has a level segment at y 0 and a slanted one whose middle is 15,5. Under mode 0, 2,1
  // is past the first and 15,6 past the second, so both points pass; 15,5 is not past the middle.
  // Mode 4 is none of the four and accepts 0,50 because it is beyond a segment's extent in y.
  for (const auto& [points, mode, wrapped] : {
           Case{"2,1 15,6", 0, true},   // below
           Case{"2,1 15,5", 0, false},  // the second is level with its segment's middle
           Case{"2,1 25,9", 0, false},  // the second is beside all of them
           Case{"2,0 15,5", 1, true},
           Case{"16,5", 2, true},
           Case{"15,5", 2, false},
           Case{"15,5", 3, true},
           Case{"0,50", 4, true},
           Case{"", 0, true},
       }) {
    EXPECT_EQ(Analyzer::IsEntreWrapped(Ink(points), line, mode), wrapped) << points << " mode " << mode;
  }
  // A single point makes no segment, so nothing can be wrapped by it.
  EXPECT_FALSE(Analyzer::IsEntreWrapped(Ink("1,1"), Ink("0,0"), 0));
}

TEST(AnalyzerGeometryTest, Segments) {
  struct Case {
    const char* points;  // a1 a2 b1 b2
    bool meet;
    const char* cross;
    int32_t cosine;
  };
  // The second row is too wide for the exact frame of GetIntersectPoint and takes its scaled path.
  // Collinear segments don't meet even where they overlap, and the cosine's sign follows the
  // direction in which the points are given.
  for (const auto& [points, meet, cross, cosine] : {
           Case{"0,0 10,10 0,10 10,0", true, "5,5", 0},
           Case{"0,0 1000,1000 0,1000 1000,0", true, "500,500", 0},
           Case{"0,0 10,0 10,0 10,10", true, "10,0", 0},  // at an end
           Case{"0,0 10,0 5,1 5,9", false, "", 0},
           Case{"0,0 10,0 0,5 20,5", false, "", 100},    // parallel
           Case{"0,0 10,0 5,0 -20,0", false, "", -100},  // collinear
           Case{"0,0 0,0 0,0 5,5", false, "", 0},
           Case{"0,0 2,0 0,0 1,1", true, "0,0", 100},  // 200 / the whole part of sqrt(8)
           Case{"-2000000000,-2000000000 2000000000,2000000000 -2000000000,2000000000 2000000000,-2000000000", true,
                "0,0", 0},
       }) {
    const Trace p = Ink(points);
    EXPECT_EQ(Analyzer::CheckCrossPointOfTwoLine(p[0], p[1], p[2], p[3]), meet) << points;
    // One element to receive the crossing; it is compared only on success, so a failed call must
    // match the empty text.
    Trace found = Ink("0,0");
    const Result result = Analyzer::GetIntersectPoint(p[0], p[1], p[2], p[3], found[0]);
    EXPECT_EQ(result == kSuccess ? Text(found) : "", cross) << points;
    EXPECT_EQ(Analyzer::GetCosineValueForAngleOfTwoLine(p[0], p[1], p[2], p[3]), cosine) << points;
  }
}

TEST(AnalyzerGeometryTest, SignedArea) {
  int32_t area = 0;
  EXPECT_EQ(Analyzer::GetSignedArea({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, area), kSuccess);
  // Twice the triangle's area of one half.
  EXPECT_EQ(area, 1);
  EXPECT_EQ(Analyzer::GetSignedArea({-kFar, -kFar, 0}, {-kFar, kFar, 0}, {kFar, -kFar, 0}, area), kSuccess);
  // The product is -16000000000000000000, which is clamped to the lowest value.
  EXPECT_EQ(area, std::numeric_limits<int32_t>::min());
}

TEST(AnalyzerGeometryTest, DistanceFromALine) {
  EXPECT_EQ(Analyzer::GetDistanceFromPointToLine({0, 0, 0}, {10, 0, 0}, {3, 4, 0}), 16);
  // A line without length leaves the distance to its point: 9 + 16 = 25.
  EXPECT_EQ(Analyzer::GetDistanceFromPointToLine({1, 1, 0}, {1, 1, 0}, {4, 5, 0}), 25);
  EXPECT_EQ(Analyzer::GetDistanceFromPointToLine({-kFar, -kFar, 0}, {kFar, kFar, 0}, {kFar, -kFar, 0}),
            std::numeric_limits<int32_t>::max());
  // The square of the distance to p less that along the line, whose division is cut at each step.
  for (int32_t ux = -4; ux <= 4; ++ux) {
    // Starting at 1 keeps the line's length from being 0, which would divide by zero below.
    for (int32_t uy = 1; uy <= 4; ++uy) {
      for (int32_t wx = -5; wx <= 5; ++wx) {
        for (int32_t wy = -5; wy <= 5; ++wy) {
          const int32_t length = ux * ux + uy * uy;
          const int32_t dot = ux * wx + uy * wy;
          // Splitting dot into quotient * length + rest turns dot * dot / length into quotient *
          // dot + quotient * rest + rest * rest / length. Only the last term is cut, and
          // subtracting it rounds the distance up: for u 1,1 and w 1,0 that is 1 - 1 / 2 = 1.
          const int32_t quotient = dot / length;
          const int32_t rest = dot - quotient * length;
          // The offset of 7 shows that the result depends on differences, not on the place.
          EXPECT_EQ(Analyzer::GetDistanceFromPointToLine({7, 7, 0}, {7 + ux, 7 + uy, 0}, {7 + wx, 7 + wy, 0}),
                    wx * wx + wy * wy - quotient * dot - quotient * rest - rest * rest / length)
              << ux << "," << uy << " " << wx << "," << wy;
        }
      }
    }
  }
}

TEST(AnalyzerGeometryTest, FitsALine) {
  struct Case {
    const char* ink;
    const char* line;  // with slope and intercept
    const char* deviations;
    int32_t max, min;
    bool straight;
  };
  // First row: the sums of x, y, xx and xy are 3, 9, 5 and 13, so the slope is (39 - 27) * 100 /
  // (15 - 9) = 200 and the intercept (9 - 6) / 3 = 1. The second and third rows lie on either side
  // of the tolerance of 9. In the last row the slope 56.25 is cut to 56, which gives 56 * 30 / 100
  // + 16 = 32 at the right end.
  for (const auto& [ink, line, deviations, max, min, straight] : {
           Case{"0,1 1,3 2,5", "0,1 2,5 slope 200 from 1", "0 0 0", 0, 0, true},
           // Means 15 and 10; n * Sxx - Sx^2 = 2000, n * Sxy - Sx * Sy = 0.
           Case{"0,0 10,20 20,20 30,0", "0,10 30,10 slope 0 from 10", "1000 1000 1000 1000", 10, -10, false},
           Case{"0,0 10,18 20,18 30,0", "0,9 30,9 slope 0 from 9", "900 900 900 900", 9, -9, true},
           // Wider than 32-bit sums allow.
           Case{"0,0 100000,100000 200000,200000", "0,0 200000,200000 slope 100 from 0", "0 0 0", 0, 0, true},
           Case{"5,0 5,10 5,90", "", "", 0, 0, true},
           Case{"5,0 9,10", "", "", 0, 0, true},
           Case{"0,0 0,15 0,30 15,30 30,30", "0,16 30,32 slope 56 from 16", "", 0, 0, false},
       }) {
    Trace fitted;
    Values found;
    int32_t slope = 0;
    int32_t intercept = 0;
    int32_t largest = 0;
    int32_t smallest = 0;
    // Stays empty when no line can be fitted, which is what the rows with an empty line expect.
    std::string text;
    if (Analyzer::LinearCurveFitting(Ink(ink), fitted, slope, intercept, found, &largest, &smallest)) {
      text = Text(fitted) + " slope " + std::to_string(slope) + " from " + std::to_string(intercept);
    }
    EXPECT_EQ(text, line) << ink;
    // Looks at the first character: rows without deviations skip this comparison.
    if (*deviations != 0) {
      EXPECT_EQ(Text(found), deviations) << ink;
      EXPECT_EQ(std::pair(largest, smallest), std::pair(max, min)) << ink;
    }
    // The added marks must be left out of the fit. Rows that can't be fitted count as straight.
    EXPECT_EQ(Analyzer::IsStraightLine(Ink(std::string("| ") + ink + " |")), straight) << ink;
  }
}

}  // namespace
}  // namespace kavrin::hwr
