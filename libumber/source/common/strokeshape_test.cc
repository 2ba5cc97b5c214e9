/*
 * Checks the stroke geometry helpers against small tracks whose answers can be worked out by hand.
 * Features come from MakeLine or from point tables written out in the tests. Coordinates grow to
 * the right and downwards, so the highest point has the smallest y. The helpers that rank strokes
 * take the number of strokes from the shared engine state, which must be set before they are
 * called; the others work on their arguments.
 */
#include "common/strokeshape.h"

#include <gmock/gmock.h>

#include "common/state.h"

namespace umber {
namespace {

using Points = tagKAVPOINTB[kFeaturePoints];

// Points evenly spaced between two.
tagENGFEATURE MakeLine(tagKAVPOINTB from, tagKAVPOINTB to) {
  tagENGFEATURE fet{};
  for (int i = 0; i < kFeaturePoints; ++i) {
    // Dividing by 11, the last index, puts the first and last points exactly on `from` and `to`.
    // Division truncates, but a span of 99 gives whole steps of 9: 0, 9, 18 up to 99.
    fet.ucPoints[i] = {static_cast<uint8_t>(from.x + (to.x - from.x) * i / 11),
                       static_cast<uint8_t>(from.y + (to.y - from.y) * i / 11)};
  }
  return fet;
}

// Starts at the top and runs to the left, so point 3 is the leftmost, 6 the lowest and 9 the
// rightmost.
constexpr Points kCircle = {{50, 0},  {25, 7},  {7, 25},  {0, 50},  {7, 75},  {25, 93},
                            {50, 99}, {75, 93}, {93, 75}, {99, 50}, {93, 25}, {75, 7}};

TEST(StrokeShape, HighestStrokes) {
  tagENGFEATURE fet[3] = {MakeLine({0, 90}, {99, 90}), MakeLine({0, 30}, {99, 30}), MakeLine({0, 30}, {99, 30})};
  int first, second;
  // The feature array carries no length; this count tells the helpers how many of its strokes to
  // look at.
  engine._cvtData.ucStrokes = 3;
  EXPECT_EQ(GetTopStrokeIdx(fet), 2);  // the later one of equals
  EXPECT_EQ(GetBotStrokeIdx(fet), 0);
  ASSERT_TRUE(GetTopTwoStrokeIdx(fet, &first, &second));
  EXPECT_THAT((std::pair{first, second}), testing::Pair(1, 2));
  // With a single stroke the call still succeeds and names stroke 0 twice.
  engine._cvtData.ucStrokes = 1;
  ASSERT_TRUE(GetTopTwoStrokeIdx(fet, &first, &second));
  EXPECT_THAT((std::pair{first, second}), testing::Pair(0, 0));
  engine._cvtData.ucStrokes = 0;
  EXPECT_FALSE(GetTopTwoStrokeIdx(fet, &first, &second));
}

TEST(StrokeShape, ExtremesInADirection) {
  int index;
  int32_t distance;
  // Direction 0 points up and 90 to the right. The distance is signed and measured from the given
  // centre: point 9 at x 99 is 49 from 50, and point 3 at x 0 is -50 when the smallest is asked
  // for.
  ASSERT_TRUE(GetMaxDistSlope(kCircle, 0, 11, {50, 50}, 0, true, &distance, &index));
  EXPECT_THAT((std::pair{index, distance}), testing::Pair(0, 50));
  ASSERT_TRUE(GetMaxDistSlope(kCircle, 0, 11, {50, 50}, 90, true, &distance, &index));
  EXPECT_THAT((std::pair{index, distance}), testing::Pair(9, 49));
  ASSERT_TRUE(GetMaxDistSlope(kCircle, 0, 11, {50, 50}, 90, false, &distance, &index));
  EXPECT_THAT((std::pair{index, distance}), testing::Pair(3, -50));
}

// A peak must be followed by a point that lies lower. In the second case points 2 to 4 share y 20
// and point 5 falls to 50, so the last level point, 4, is the peak although the track later climbs
// higher. Without such a fall there is none.
TEST(StrokeShape, Peaks) {
  const struct {
    const char* name;
    Points points;
    int index;  // 0 for none
  } kCases[] = {
      {"rises all the way",
       {{0, 99}, {1, 90}, {2, 80}, {3, 70}, {4, 60}, {5, 50}, {6, 40}, {7, 30}, {8, 20}, {9, 10}, {9, 5}, {9, 0}},
       0},
      {"level top",
       {{0, 99}, {1, 90}, {2, 20}, {3, 20}, {4, 20}, {5, 50}, {6, 40}, {7, 30}, {8, 20}, {9, 10}, {9, 5}, {9, 0}},
       4},
      {"level to the end",
       {{0, 99}, {1, 90}, {2, 20}, {3, 20}, {4, 20}, {5, 20}, {6, 20}, {7, 20}, {8, 20}, {9, 20}, {9, 20}, {9, 20}},
       0},
  };
  for (const auto& c : kCases) {
    // Starts at 0 so that the check of the index also holds where the call finds nothing.
    int index = 0;
    int32_t distance;
    EXPECT_EQ(GetPeakIdxSlope(c.points, 0, 11, c.points[0], 0, true, &distance, &index), c.index != 0) << c.name;
    EXPECT_EQ(index, c.index) << c.name;
  }
}

TEST(StrokeShape, PeaksOfACoordinate) {
  // With tolerance 3 the rise from 40 to 44 at point 10 counts as a peak of y, with 5 it doesn't.
  // The x coordinate only grows and has none. The peaks expected for axis 2 fit x + y, which is 84
  // at point 3 and 152 at point 8.
  constexpr Points kWave = {{0, 0},   {9, 30},  {18, 60}, {27, 57}, {36, 20}, {45, 10},
                            {54, 14}, {63, 50}, {72, 80}, {81, 40}, {90, 44}, {99, 30}};
  const struct {
    int axis, tolerance;
    bool largest;
    std::vector<int> peaks;
  } kCases[] = {
      {0, 0, true, {}},     {1, 3, true, {2, 8, 10}}, {1, 3, false, {5, 9}},
      {1, 5, true, {2, 8}}, {1, 5, false, {5}},       {2, 5, true, {3, 8}},
  };
  for (const auto& c : kCases) {
    int peaks[5];
    const int count = FindPeakPoint(kWave, c.axis, c.tolerance, c.largest, peaks);
    EXPECT_EQ(std::vector(peaks, peaks + count), c.peaks) << c.axis << " " << c.tolerance;
  }
}

TEST(StrokeShape, Bulges) {
  // The chord from first to last is level at y 50, and point 2 at y 80 lies farthest from it, by
  // 30. The fourth argument chooses the side of the chord, and nothing lies on the other one.
  const tagKAVPOINTB right[] = {{0, 50}, {30, 70}, {60, 80}, {99, 50}};
  int index;
  int32_t height;
  EXPECT_FALSE(kavGetMaxCurvePointB(right, 0, 3, 1, &index, &height));
  ASSERT_TRUE(kavGetMaxCurvePointB(right, 0, 3, 0, &index, &height));
  EXPECT_THAT((std::pair{index, height}), testing::Pair(2, 30));
  EXPECT_TRUE(kavIsStraightLine(MakeLine({0, 0}, {99, 99}), 1));
  EXPECT_FALSE(kavIsStraightLine(MakeLine({0, 0}, {99, 99}), 0));
}

TEST(StrokeShape, Hooks) {
  tagENGFEATURE fet = MakeLine({0, 50}, {99, 50});
  int index;
  ASSERT_TRUE(FindStartHookByAng(fet, 3, &index, 60));
  EXPECT_EQ(index, 0);
  ASSERT_TRUE(FindEndHookByAng(fet, 8, &index, 60));
  EXPECT_EQ(index, 11);
  // Point 0 now stands straight below point 1 at x 9, and point 11 below point 10 at x 90. Each
  // end turns by 90 degrees, more than the 60 asked for, so the stroke proper begins at 1 and ends
  // at 10. Without hooks the calls succeeded too, with the very ends.
  fet.ucPoints[0] = {9, 80};
  fet.ucPoints[11] = {90, 80};
  ASSERT_TRUE(FindStartHookByAng(fet, 3, &index, 60));
  EXPECT_EQ(index, 1);
  ASSERT_TRUE(FindEndHookByAng(fet, 8, &index, 60));
  EXPECT_EQ(index, 10);
  EXPECT_FALSE(FindStartHookByAng(fet, 11, &index, 60));
}

TEST(StrokeShape, CrossingStrokes) {
  const tagENGFEATURE level = MakeLine({0, 8}, {99, 8});
  const tagENGFEATURE upright = MakeLine({50, 0}, {50, 99});
  // The strokes meet at (50, 8), just 8 units from the upright one's start. Only the last argument
  // decides whether that counts.
  EXPECT_TRUE(kavIsCrossingStrokes(level.ucPoints, upright.ucPoints, 1));
  EXPECT_FALSE(kavIsCrossingStrokes(level.ucPoints, upright.ucPoints, 0));  // near the second one's top
}

TEST(StrokeShape, Loops) {
  // Down to the right, a loop, and back across.
  const tagKAVPOINT loop[] = {{0, 0}, {300, 300}, {400, 200}, {300, 100}, {0, 400}};
  // The first and last lines cross at (200, 200). With the three corners between, that makes a
  // square around (300, 200) whose corners are 100 from the centre.
  EXPECT_GT(GetRadiusOfSelfIntersect({loop, 5}, 2), 80);
  EXPECT_EQ(GetRadiusOfSelfIntersect({loop, 4}, 2), 0);  // not closed yet
  EXPECT_EQ(GetRadiusOfSelfIntersect({loop, 5}, 4), 0);
}

TEST(StrokeShape, Circles) {
  constexpr tagKAVPOINTB kLeftwards[] = {{50, 0},  {15, 15}, {0, 50},  {15, 85}, {50, 99},
                                         {85, 85}, {99, 50}, {85, 15}, {50, 0}};
  tagKAVPOINTB rightwards[9];
  std::reverse_copy(std::begin(kLeftwards), std::end(kLeftwards), rightwards);
  for (int mode : {1, 2}) {
    // Starts with the wrong answer, so the check below shows that the call wrote it. The second
    // call in turn finds false left by the first.
    bool clockwise = true;
    EXPECT_TRUE(IsCircularTrackB(kLeftwards, 0, 8, &clockwise, mode)) << mode;
    EXPECT_FALSE(clockwise) << mode;
    EXPECT_TRUE(IsCircularTrackB(rightwards, 0, 8, &clockwise, mode)) << mode;
    EXPECT_TRUE(clockwise) << mode;
    EXPECT_FALSE(IsCircularTrackB(kLeftwards, 0, 4, &clockwise, mode)) << mode;  // half of it
  }
}

}  // namespace
}  // namespace umber
