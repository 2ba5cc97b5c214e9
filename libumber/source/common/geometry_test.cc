/*
 * Checks the geometry functions against exact integer results, truncation included, so that a
 * changed rounding or table entry shows up. Directions, crossings and lines at an angle run
 * through tables of cases, while the other tests make single calls. Several expected values differ
 * from true geometry on purpose: the distance from (0, 0) to (3, 4) is 4.
 */
#include "common/geometry.h"

#include <gmock/gmock.h>

namespace umber {
namespace {

TEST(Geometry, Directions) {
  const struct {
    tagKAVPOINTB a, b;
    int coarse, precise;
  } kCases[] = {
      {{0, 0}, {10, 0}, 0, 0},      {{0, 10}, {0, 0}, 90, 90},    {{10, 0}, {0, 0}, 180, 180},
      {{0, 0}, {0, 10}, 270, 270},  {{5, 5}, {5, 5}, 0, 0},       {{0, 10}, {10, 0}, 45, 45},
      {{10, 10}, {0, 0}, 135, 135}, {{0, 0}, {10, 1}, 355, 354},  {{0, 0}, {1, 10}, 275, 276},
      {{0, 0}, {100, 1}, 360, 359}, {{0, 0}, {150, 1}, 360, 360},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(testing::Message() << int{c.a.x} << "," << int{c.a.y} << " to " << int{c.b.x} << "," << int{c.b.y});
    // Both functions get the same points. For (0, 0) to (10, 1) the slope is 10, which is 6
    // degrees in the fine table, so 354 against 355 in steps of 5.
    EXPECT_EQ(newGetTwoPtAngleB(c.a, c.b), c.coarse);
    EXPECT_EQ(GetTwoPtAnglePreciseB(c.a, c.b), c.precise);
  }
  // Steeper than a 16-bit slope can tell.
  EXPECT_EQ(newGetTwoPtAngle({0, 700}, {1, 0}), 90);
}

TEST(Geometry, Turns) {
  EXPECT_EQ(newGetThreePtAngleB({0, 10}, {10, 10}, {10, 0}), 90);
  EXPECT_EQ(newGetThreePtAngleB({0, 0}, {10, 0}, {10, 10}), 90);  // clockwise, and yet positive
  EXPECT_EQ(newGetThreePtAngleB({0, 20}, {0, 10}, {10, 10}), -90);
  EXPECT_EQ(newGetThreePtAngleB({0, 0}, {0, 0}, {10, 10}), 0);
  EXPECT_GT(kavRecClockwiseB({0, 0}, {10, 0}, {10, 10}), 0);
  // The product is about -2^30 and is cut to the 16-bit limit with its sign kept.
  EXPECT_EQ(kavRecClockwise({0, 0}, {32767, 0}, {0, -32768}), -32768);
}

TEST(Geometry, Distances) {
  EXPECT_EQ(newGetPointDistB({0, 0}, {3, 4}), 4);
  EXPECT_EQ(newGetPointDistB({0, 0}, {10, 10}), 14);
  EXPECT_EQ(newGetPointDistB({0, 0}, {30, 40}), 49);
  EXPECT_EQ(newGetPointDistB({0, 0}, {0, 7}), 7);
  // The longest diagonal there is: both sides are 65535, the angle is 45 and its cosine entry 70.
  EXPECT_EQ(newGetPointDist({-32768, -32768}, {32767, 32767}), 100 * 65535 / 70);
  for (uint32_t x : {0u, 1u, 15u, 16u, 65535u * 65535u - 1, 4294967295u}) {
    // 64 bits are needed, since for the largest x the square of root + 1 is 2^32. The value just
    // below 65535 squared would fail if the root were rounded up.
    const uint64_t root = kavSqrtl(x);
    EXPECT_TRUE(root * root <= x && x < (root + 1) * (root + 1)) << x;
  }
}

TEST(Geometry, Crossings) {
  const struct {
    const char* name;
    tagKAVPOINTB p1, p2, p3, p4;
    bool touches, crosses;
    tagKAVPOINTB at;
  } kCases[] = {
      {"a cross", {0, 0}, {100, 100}, {0, 100}, {100, 0}, true, true, {50, 50}},
      {"ends that meet", {0, 0}, {10, 0}, {10, 0}, {10, 10}, true, true, {10, 0}},
      {"one on the other", {0, 0}, {10, 0}, {5, 0}, {15, 0}, true, false, {}},
      {"parallel", {0, 0}, {10, 0}, {0, 5}, {10, 5}, false, false, {}},
      {"apart", {0, 0}, {10, 0}, {50, 1}, {50, 90}, false, false, {}},
  };
  for (const auto& c : kCases) {
    // Starts at zero, so the last check also shows that a refused crossing leaves the point alone.
    tagKAVPOINTB at{};
    EXPECT_EQ(kavIsCrossing(c.p1, c.p2, c.p3, c.p4), c.touches) << c.name;
    EXPECT_EQ(kavGetIntersectPt(c.p1, c.p2, c.p3, c.p4, at), c.crosses) << c.name;
    EXPECT_EQ(at, c.at) << c.name;
  }
}

TEST(Geometry, LinesAtAnAngle) {
  const struct {
    int angle;
    int32_t slope, distance;  // of the point 40 to the right and 30 up
  } kCases[] = {{0, 0, 30}, {30, -57, 6}, {60, -57, 18}, {90, 0, 40}, {120, 57, 49}, {150, 57, 44}};
  for (const auto& c : kCases) {
    int32_t slope;
    ASSERT_TRUE(GetAngleSlope(c.angle, &slope));
    EXPECT_EQ(slope, c.slope) << c.angle;
    // At 60 degrees the offset to the right is 100 * 40 - 57 * 30 = 2290, and 22 * 86 / 100 = 18.
    // At 30 degrees it is upwards, 100 * 30 - 57 * 40 = 720, and 7 * 86 / 100 = 6.
    EXPECT_EQ(GetPtLineDist(c.angle, {20, 60}, {60, 30}), c.distance) << c.angle;
  }
  int32_t slope;
  EXPECT_FALSE(GetAngleSlope(360, &slope));
  EXPECT_EQ(kavGetXDist(200, {0, 0}, {1, 1}), kNoOffset);
}

TEST(Geometry, DiagonalThroughBox) {
  tagKAVRECT other = {.nTop = 0, .nLeft = 0, .nRight = 100, .nBottom = 100};
  EXPECT_TRUE(kavRectInRect({40, 40, 60, 60}, other));
  EXPECT_EQ(other.nTop, 100);
  // Uses the box as the first call reordered it. The line starts at (0, 100) and is still at y 80
  // when x reaches 20, so it misses this corner.
  EXPECT_FALSE(kavRectInRect({0, 0, 20, 20}, other));
}

TEST(Geometry, SmoothedPoints) {
  const tagKAVPOINT points[] = {{49, 0}, {49, 0}, {49, 98}, {49, 0}, {49, 0}};
  tagKAVPOINT p;
  ASSERT_TRUE(kavGetFilteredPoint(points, 5, 2, p));
  // x is 48 * 49 / 49 = 48; in y the middle point alone counts, 18 * 98 / 49 = 36.
  EXPECT_EQ(p, (tagKAVPOINT{48, 36}));
  ASSERT_TRUE(kavGetFilteredPoint(points, 5, 3, p));
  // Point 3 of 5 has one neighbour after it, so it comes back as it was.
  EXPECT_EQ(p, points[3]);
  EXPECT_FALSE(kavGetFilteredPoint(points, 5, 5, p));
}

}  // namespace
}  // namespace umber
