#include "lowlevel/geometry.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace lowlevel {
namespace {

TEST(GeometryTest, Slant) {
  EXPECT_EQ(SlopeShiftDx(10, 25), 3);
  EXPECT_EQ(SlopeShiftDx(-10, 25), -3);
}

// Points of a long straight stroke lie on its chord.
TEST(GeometryTest, DistanceFromChord) {
  for (int size : {80, 800, 30000}) {
    for (int i = 0; i <= 10; ++i) {
      EXPECT_LE(std::abs(QDistFromChord(0, 0, size, size / 2, size * i / 10, size / 2 * i / 10)), 1)
          << size << " " << i;
    }
  }
  EXPECT_EQ(QDistFromChord(-32768, 0, 32767, 0, 0, 100), 10000);
}

TEST(GeometryTest, Crossings) {
  const struct {
    int p[8];
    bool met;
    int x, y;
  } kCases[] = {{{0, 0, 10, 10, 0, 10, 10, 0}, true, 5, 5},
                {{0, 0, 10, 0, 10, 0, 10, 10}, true, 10, 0},  // a common end
                {{0, 0, 4, 4, 0, 10, 10, 0}, false, 5, 5},
                {{0, 0, 10, 0, 5, 0, 15, 0}, false, 32767, 32767},
                {{0, 0, 30000, 30000, 0, 30000, 30000, 0}, true, 15000, 15000}};
  for (const auto& [p, met, x, y] : kCases) {
    int px, py;
    EXPECT_EQ(FindCrossPoint(p[0], p[1], p[2], p[3], p[4], p[5], p[6], p[7], &px, &py), met);
    EXPECT_NEAR(px, x, 1);
    EXPECT_NEAR(py, y, 1);
  }
}

TEST(GeometryTest, PointInArea) {
  // An arrow that points up, with a notch at the bottom.
  const int16_t x[] = {10, 20, 30, 20}, y[] = {30, 10, 30, 20};
  const struct {
    int x, y, where;
  } kCases[] = {{20, 15, 1}, {20, 25, 2}, {5, 10, 2}, {20, 10, 0}, {25, 22, 1}, {40, 20, 2}, {5, 20, 2}};
  for (const auto& [px, py, expected] : kCases) {
    int where = -1;
    EXPECT_EQ(IsPointInsideArea(x, y, 4, px, py, &where), 0);
    EXPECT_EQ(where, expected) << px << "," << py;
  }
}

// The bulge is negative to the right as the pen goes; the gulf of a 3 opens to the left of its strokes.
TEST(GeometryTest, Sides) {
  const int16_t x[] = {0, 5, 20, 25, 20, 8, 20, 25, 20, 5, 0}, y[] = {-1, 10, 10, 18, 25, 30, 35, 42, 50, 50, -1};
  EXPECT_GT(CurvMeasure(x, y, 1, 5, -1), 0);
  int gulf;
  EXPECT_TRUE(IsRightGulfLikeIn3(x, y, 1, 9, &gulf));
  EXPECT_EQ(gulf, 5);
  int err;
  EXPECT_GT(ClosedSquare(x, y, 1, 5, &err), 0);
  EXPECT_GT(TriangleSquare(x, y, 1, 3, 5), 0);
}

}  // namespace
}  // namespace lowlevel
