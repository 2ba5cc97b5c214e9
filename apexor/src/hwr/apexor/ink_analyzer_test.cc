/*
 * Checks the geometry operations against small hand-made curves whose results can be worked out on
 * paper. Most tests walk through a table of cases: the text of a case becomes points through
 * ReadPoints or ReadInk, the operation runs on them, and the outputs are compared with the row,
 * whose text is printed on a mismatch. The expected numbers include the effects of whole-number
 * division, so a change of rounding or of the order of operations shows up here. Coordinates grow
 * downward, which decides what counts as clockwise in the tables.
 */
#include "hwr/apexor/ink_analyzer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <tuple>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

// The grid covers all four quadrants, the axes and the null vector, for which both functions give
// 0. The allowed error of 110 is 0.011 radians, about 0.6 degrees. The exact values after the loop
// pin the truncation: a quarter of pi is 7853.98 in these units and must come out as 7853.
TEST(InkAnalyzer, ArcTangentIsNearTheTrueOne) {
  for (int y = -40; y <= 40; ++y) {
    for (int x = -40; x <= 40; ++x) {
      EXPECT_NEAR(MathHelper::Atan2(y, x), 10000 * std::atan2(y, x), 110) << x << "," << y;
    }
  }
  EXPECT_EQ(MathHelper::Atan2(0, -5), 31415);
  EXPECT_EQ(MathHelper::Atan2(5, 5), 7853);
  EXPECT_EQ(MathHelper::Atan2(-5, 5), -7853);
}

TEST(InkAnalyzer, Directions) {
  // A smaller y is further up, so (10,10) to (20,0) is 45 degrees. The step 30 right and 1 down is
  // nearly level and gives 360, while 10 right and 1 down already gives 355. The step 1 right and
  // 656 up has a tangent of 65600 percent, more than 16 bits hold.
  const struct {
    tagPoint from, to;
    int angle, code;
  } cases[] = {
      {{10, 10}, {20, 10}, 0, 0},   {{10, 10}, {40, 11}, 360, 0}, {{10, 10}, {20, 11}, 355, 0},
      {{10, 10}, {20, 0}, 45, 1},   {{10, 10}, {10, 5}, 90, 2},   {{10, 10}, {0, 0}, 135, 3},
      {{10, 10}, {0, 10}, 180, 4},  {{10, 10}, {0, 20}, 225, 5},  {{10, 10}, {10, 20}, 270, 6},
      {{10, 10}, {20, 20}, 315, 7}, {{10, 10}, {10, 10}, 0, 0},   {{1000, 656}, {1001, 0}, 90, 2},
      {{0, 0}, {60000, 1}, 360, 0},
  };
  for (const auto& c : cases) {
    const std::string name = Write(c.to);
    EXPECT_EQ(InkAnalyzer::GetTwoPointAngle(&c.from, &c.to), c.angle) << name;
    // The points are swapped against the call above, because QuantizedSlope takes the later point
    // first.
    EXPECT_EQ(InkAnalyzer::QuantizedSlope(&c.to, &c.from), c.code) << name;
  }
}

// The sign of the turn doesn't tell the side: going right and then up or down gives 90 both times,
// and only PointOrientation separates them with 1 and 2. Going straight back is a turn of 180 but
// still lies on the line, and a repeated point counts as no turn.
TEST(InkAnalyzer, Turns) {
  const struct {
    const char* points;
    int turn, side;
  } cases[] = {
      {"0,10 10,10 20,10", 0, 3},  {"0,10 10,10 10,0", 90, 1},    {"0,10 10,10 10,20", 90, 2},
      {"0,10 10,10 0,10", 180, 3}, {"10,20 10,10 20,10", -90, 2}, {"5,5 5,5 9,9", 0, 3},
  };
  for (const auto& c : cases) {
    const vector<tagPoint> p = ReadPoints(c.points);
    int16_t side;
    EXPECT_EQ(InkAnalyzer::PointOrientation(p[0], p[1], p[2], &side), kSuccess);
    EXPECT_EQ(InkAnalyzer::GetThreePointAngle(&p[0], &p[1], &p[2]), c.turn) << c.points;
    EXPECT_EQ(side, c.side) << c.points;
  }

  // Point 3 sees its neighbours straight above and diagonally up to the left, hence 45 degrees;
  // the corner at point 2 has 90. The last point examined needs a successor, and 7 lies beyond the
  // six points.
  const Ink ink = ReadInk("0,0 10,0 20,0 20,10 12,2 0,0");
  int16_t index, angle;
  EXPECT_EQ(InkAnalyzer::GetMinAngle(&ink.m_strokes[0], 0, 4, &index, &angle), kSuccess);
  EXPECT_EQ(std::tuple(index, angle), std::tuple(3, 45));
  EXPECT_EQ(InkAnalyzer::GetMinAngle(&ink.m_strokes[0], 0, 7, &index, &angle), kOutOfRange);
}

TEST(InkAnalyzer, Boxes) {
  Ink ink = ReadInk("5,9 20,3|7,40");
  // The dot lies right of and above both strokes, so it widens the box whenever shapes are
  // counted.
  ink.m_shapes.push_back({Shape::kDot, ReadPoints("90,1")});
  tagRect box;
  EXPECT_EQ(InkAnalyzer::GetBound(&ink, &box, InkAnalyzer::kSkipNone, false), kSuccess);
  EXPECT_EQ(box, (tagRect{5, 3, 20, 40}));
  EXPECT_EQ(InkAnalyzer::GetBound(&ink, &box, 0, false), kSuccess);
  EXPECT_EQ(box, (tagRect{7, 40, 7, 40}));
  // Leaves out the stroke 7,40 but keeps the dot: the skipped index refers to strokes only.
  EXPECT_EQ(InkAnalyzer::GetBound(&ink, &box, 1, true), kSuccess);
  EXPECT_EQ(box, (tagRect{5, 1, 90, 9}));
  const vector<tagPoint> none;
  EXPECT_EQ(InkAnalyzer::GetBound(&none, &box), kSuccess);
  EXPECT_EQ(box, (tagRect{0xFFFF, 0xFFFF, 0, 0}));
}

TEST(InkAnalyzer, Extremes) {
  const struct {
    const char* points;
    int min, max;
    const char *maxima, *minima;
    // In the first row the middle of 0 and 40 is 20, and point 1 with 30 is the first beyond it.
    // Equal heights at points 3 and 4 give the earlier one. In the second row the dip from 30 to
    // 25 is too small for a peak, and the largest value sits at point 0, which is never listed.
    int interior;
  } cases[] = {
      // of y; peaks stand out by more than 10; interior: the first point beyond the middle
      {"0,0 1,30 2,5 3,40 4,40 5,20", 0, 3, "1 3", "2", 1},
      {"0,50 1,10 2,30 3,25 4,31", 1, 0, "", "1", 0},
      {"0,0 50,0 100,0", 0, 0, "", "", 0},  // a bar on the top edge
      {"0,7 50,7 100,9", 0, 2, "", "", 2},
  };
  for (const auto& c : cases) {
    const vector<tagPoint> points = ReadPoints(c.points);
    int16_t min, max;
    vector<uint16_t> maxima, minima, interior;
    EXPECT_EQ(InkAnalyzer::FindMinMaxXY(&points, true, 0, static_cast<int16_t>(points.size()), &min, &max), kSuccess);
    EXPECT_EQ(std::tuple(min, max), std::tuple(c.min, c.max)) << c.points;
    EXPECT_EQ(InkAnalyzer::FindPeakPoint(&points, 1, 10, &maxima, &minima), kSuccess);
    EXPECT_EQ(Write(maxima), c.maxima) << c.points;
    EXPECT_EQ(Write(minima), c.minima) << c.points;
    // Both weights are 1, which makes the mean the plain middle between the extremes.
    EXPECT_EQ(InkAnalyzer::FindInteriorPoint(&points, true, 0x0101, &interior), kSuccess);
    EXPECT_EQ(Write(interior), std::to_string(c.interior)) << c.points;
  }
  // The 400s lie above the limit of 360: GetMinX passes over the first point, and a range holding
  // only that point gives the default answer.
  const Ink ink = ReadInk("400,400 30,9 20,9 20,50");
  int16_t index, min;
  EXPECT_EQ(InkAnalyzer::GetMinX(&ink.m_strokes[0], 0, 4, &index, &min), kSuccess);
  EXPECT_EQ(std::tuple(index, min), std::tuple(2, 20));
  EXPECT_EQ(InkAnalyzer::GetMinY(&ink.m_strokes[0], 0, 1, &index, &min), kSuccess);
  EXPECT_EQ(std::tuple(index, min), std::tuple(0, 360));
  EXPECT_EQ(InkAnalyzer::GetMinY(&ink.m_strokes[0], 0, 5, &index, &min), kOutOfRange);
}

// In the second row the cross product is -100 * 90 + 100 * 50 = -4000, and 4000 / 2 / 200 = 10. In
// the last it is 60000 * 60000, beyond 32 bits.
TEST(InkAnalyzer, ChordFit) {
  const struct {
    const char* points;
    int32_t slope;
    uint32_t length, deviation;
  } cases[] = {
      {"0,0 50,10 100,0", 0, 100, 5},
      {"100,0 50,90 0,100", -10000, 200, 10},
      {"5,0 9,3 5,50", 0x7FFFFFFF, 0, 0xFFFF},
      {"0,0 30000,60000 60000,0", 0, 60000, 30000},
  };
  for (const auto& c : cases) {
    const vector<tagPoint> points = ReadPoints(c.points);
    int32_t slope;
    uint32_t length, deviation;
    EXPECT_EQ(InkAnalyzer::FitLine(&points, &slope, &length, &deviation), kSuccess);
    EXPECT_EQ(std::tuple(slope, length, deviation), std::tuple(c.slope, c.length, c.deviation)) << c.points;
  }
}

TEST(InkAnalyzer, LeastSquaresFit) {
  // Each height is held for five points, so the fit isn't exact. The line ends at 9 after
  // truncation while the last point is at 10: (100 * 10 - 9 * 100) * 10000 / 109 = 9174.
  std::string rising;  // 10 in 100 over 51 points
  for (int i = 0; i <= 50; ++i) rising += std::to_string(2 * i) + "," + std::to_string(i / 5) + " ";
  const struct {
    std::string points;
    int32_t slope, intercept, maxAbs;
  } cases[] = {
      {"0,10 50,35 100,60", 5000, 10, 0},
      {rising, 995, 0, 9174},
      // The fitted line starts above the top edge.
      {"0,0 10,0 20,0 30,0 40,0 50,0 60,0 70,0 80,5 90,8 100,10", 881, -2, 37037},
  };
  for (const auto& c : cases) {
    const vector<tagPoint> points = ReadPoints(c.points);
    int32_t slope, intercept, maxAbs;
    EXPECT_EQ(InkAnalyzer::LinearCurveFitting(&points, nullptr, &slope, &intercept, &maxAbs, nullptr, nullptr), 0u);
    EXPECT_EQ(std::tuple(slope, intercept, maxAbs), std::tuple(c.slope, c.intercept, c.maxAbs)) << c.points;
  }
  const vector<tagPoint> upright = ReadPoints("5,0 5,9");
  EXPECT_EQ(InkAnalyzer::LinearCurveFitting(&upright, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr),
            kDegenerate);
}

TEST(InkAnalyzer, CurveShapes) {
  const vector<tagPoint> square = ReadPoints("0,0 10,0 10,10 0,10 0,0");
  const vector<tagPoint> eight = ReadPoints("0,0 10,0 10,10 20,10 20,0");
  // For the second curve the two triangles count 100 and -100: they add up in mode 0 and cancel in
  // mode 1. The last step is left out.
  const struct {
    const vector<tagPoint>& points;
    int32_t areas[4];  // by mode
  } cases[] = {{square, {200, 200, 200, 0}}, {eight, {200, 0, 100, -100}}};
  for (const auto& c : cases) {
    for (uint8_t mode = 0; mode < 4; ++mode) {
      int32_t area;
      EXPECT_EQ(InkAnalyzer::GetPolygonAreaSize(&c.points, mode, &area), kSuccess);
      EXPECT_EQ(area, c.areas[mode]) << Write(c.points) << " mode " << int{mode};
    }
  }

  vector<InkAnalyzer::Result> changes;
  // The triple ending at point 2 turns clockwise and the one ending at point 3 the other way. The
  // next keeps that sense, so there is one change.
  EXPECT_EQ(InkAnalyzer::FindConvexConcavePoint(&eight, 1, &changes), kSuccess);
  ASSERT_EQ(changes.size(), 1u);
  EXPECT_EQ(std::tuple(changes[0].index, changes[0].kind), std::tuple(3, 1));

  bool straight;
  EXPECT_EQ(InkAnalyzer::IsStraightLine(&square, 2, &straight), kSuccess);
  EXPECT_TRUE(straight);  // the first step doesn't count, so only x turns back
  const vector<tagPoint> zigzag = ReadPoints("0,0 10,10 0,0 10,10");
  EXPECT_EQ(InkAnalyzer::IsStraightLine(&zigzag, 2, &straight), kSuccess);
  EXPECT_FALSE(straight);

  // The repeated last point makes six, so the tested half is 0,0 10,0 10,10. The upright line
  // through x = 5 has points on both sides; the other two lines have them on one side or on the
  // line itself.
  const Ink ink = ReadInk("0,0 10,0 10,10 0,10 0,0 0,0");
  int32_t side;
  EXPECT_FALSE(InkAnalyzer::IsConvexLine(&ink.m_strokes[0], {5, 0}, {5, 10}, &side));
  EXPECT_TRUE(InkAnalyzer::IsConvexLine(&ink.m_strokes[0], {0, 10}, {10, 10}, &side));
  EXPECT_EQ(side, 2);
  EXPECT_TRUE(InkAnalyzer::IsConvexLine(&ink.m_strokes[0], {0, 0}, {10, 0}, &side));
  EXPECT_EQ(side, 1);
}

TEST(InkAnalyzer, SegmentsCross) {
  const struct {
    const char* points;
    bool cross;
    const char* at;  // "7,7" = unchanged
  } cases[] = {
      {"10,10 0,0 0,10 10,0", true, "5,5"}, {"0,0 1000,1000 0,1000 1000,0", true, "500,500"},
      {"0,0 10,0 5,0 5,9", true, "5,0"},     // touch
      {"0,0 10,0 5,0 20,0", true, "7,7"},    // overlap
      {"0,0 10,0 11,0 20,0", false, "7,7"},  // one behind the other
      {"0,0 10,0 0,5 10,5", false, "7,7"},  {"0,0 10,0 12,9 12,1", false, "7,7"},
  };
  for (const auto& c : cases) {
    const vector<tagPoint> p = ReadPoints(c.points);
    bool cross;
    vector<tagPoint> at = ReadPoints("7,7");
    EXPECT_EQ(InkAnalyzer::IsHaveIntersectPoint(p[0], p[1], p[2], p[3], &cross), kSuccess);
    EXPECT_EQ(InkAnalyzer::FindIntersectPoint(p[0], p[1], p[2], p[3], &at[0]), kSuccess);
    EXPECT_EQ(cross, c.cross) << c.points;
    EXPECT_EQ(Write(at), c.at) << c.points;
  }
  // Five points are the fewest for which two segments are far enough apart to be compared: the
  // first and the last, which cross at 5,5.
  const vector<tagPoint> loop = ReadPoints("0,0 10,10 20,5 10,0 0,10");
  vector<uint16_t> crossings;
  EXPECT_EQ(InkAnalyzer::FindIntersectPoint(&loop, &crossings), kSuccess);
  EXPECT_EQ(Write(crossings), "0 1 3 4");
}

TEST(InkAnalyzer, Roundness) {
  Ink ink = ReadInk("0,0 10,0 10,10 0,10 0,0");
  Ink::Stroke& stroke = ink.m_strokes[0];
  // ReadInk fills in points only, so the codes are added by hand.
  for (uint8_t code : {0, 0, 6, 4, 2}) stroke.m_slopes.push_back(code);
  const struct {
    uint16_t from, to;
    uint8_t mode;
    bool force;
    int32_t score;
  } cases[] = {
      {0, 5, 1, false, 6},  // three turns; one code of the mode
      {0, 2, 1, false, 4},  // two turns
      {3, 5, 1, false, 0},  // no code of the mode behind point 3
      {3, 5, 1, true, 2},  {0, 5, 2, false, 0}, {9, 9, 1, true, 1}, {3, 3, 1, true, 0},
  };
  for (const auto& c : cases) {
    int32_t score;
    EXPECT_EQ(InkAnalyzer::GetCircleTrackSimilarity(&stroke, c.from, c.to, c.mode, &score, c.force), kSuccess);
    EXPECT_EQ(score, c.score) << c.from << " to " << c.to << " mode " << int{c.mode};
  }
}

TEST(InkAnalyzer, Transforms) {
  // The steps build on each other: the refused scale must leave the points unchanged, and halving
  // 31 truncates to 15.
  vector<tagPoint> points = ReadPoints("10,20 31,40");
  EXPECT_EQ(InkAnalyzer::Resize(&points, -1), kDegenerate);
  EXPECT_EQ(InkAnalyzer::Resize(&points, 5000), kSuccess);
  EXPECT_EQ(Write(points), "5,10 15,20");
  EXPECT_EQ(InkAnalyzer::MoveTo(&points, {0, 50}), kSuccess);
  EXPECT_EQ(Write(points), "0,50 10,60");
  vector<tagPoint> part;
  EXPECT_EQ(InkAnalyzer::SubPolyline(&points, 1, 2, &part), kDegenerate);
  EXPECT_EQ(InkAnalyzer::SubPolyline(&points, 1, 1, &part), kSuccess);
  EXPECT_EQ(Write(part), "10,60");
}

}  // namespace
}  // namespace SCRB
