/*
 * Checks GestureCheck against strokes made up on the spot. Draw turns a short list of corners into
 * evenly spaced points, and Check passes them on with a default unit of 0 and a least length of
 * 50. The tests go from the shapes themselves to the limits of size, and then to points that end a
 * stroke or spoil it.
 */
#include <gtest/gtest.h>
#include <scrb/hwr.h>

#include <cmath>
#include <limits>
#include <vector>

namespace {

using Points = std::vector<CGPoint>;

// Ten steps along each line between the corners.
Points Draw(const Points& corners) {
  Points points = {corners[0]};
  for (size_t i = 1; i < corners.size(); ++i) {
    const CGPoint a = corners[i - 1], b = corners[i];
    // Counting from 1 to 10 adds the corner `b` but not `a`, which is there already, so no corner
    // comes twice. Three corners give 1 + 2 * 10 = 21 points.
    for (int k = 1; k <= 10; ++k) points.push_back({a.x + (b.x - a.x) * k / 10, a.y + (b.y - a.y) * k / 10});
  }
  return points;
}

uint32_t Check(uint32_t mask, const Points& points, int unit = 0, int min_length = 50) {
  return GestureCheck(mask, points.data(), static_cast<int32_t>(points.size()), unit, min_length);
}

TEST(Gesture, TellsEachShape) {
  Points circle;
  // The last angle is 40 * 0.157 = 6.28, a hair short of a full turn, so the stroke ends almost
  // where it began.
  for (int k = 0; k <= 40; ++k) {
    circle.push_back({200 + 100 * std::cos(k * 0.157f), 200 + 100 * std::sin(k * 0.157f)});
  }
  const struct {
    uint32_t gesture;
    Points points;
  } cases[] = {
      {HWR_GESTURE_UP, Draw({{100, 300}, {100, 100}})},
      {HWR_GESTURE_DOWN, Draw({{100, 100}, {100, 300}})},
      {HWR_GESTURE_UP_AND_DOWN, Draw({{100, 300}, {110, 100}, {120, 300}})},
      {HWR_GESTURE_DOWN_AND_UP, Draw({{100, 100}, {110, 300}, {120, 100}})},
      {HWR_GESTURE_DOWN_RIGHT, Draw({{100, 100}, {100, 200}, {300, 200}})},
      {HWR_GESTURE_DOWN_LEFT, Draw({{300, 100}, {300, 200}, {100, 200}})},
      {HWR_GESTURE_UP_RIGHT, Draw({{100, 200}, {100, 100}, {300, 100}})},
      {HWR_GESTURE_UP_LEFT, Draw({{300, 200}, {300, 100}, {100, 100}})},
      {HWR_GESTURE_RIGHT, Draw({{100, 100}, {300, 100}})},
      {HWR_GESTURE_LEFT, Draw({{140, 100}, {100, 100}})},
      {HWR_GESTURE_DIAGONAL_AND_BACK, Draw({{100, 300}, {300, 100}, {110, 290}})},
      {HWR_GESTURE_CHECK_MARK, Draw({{100, 200}, {140, 300}, {240, 100}})},
      {HWR_GESTURE_RIGHT_AND_BACK, Draw({{100, 100}, {300, 110}, {100, 120}})},
      {HWR_GESTURE_LEFT_AND_BACK, Draw({{300, 100}, {100, 110}, {300, 120}})},
      {HWR_GESTURE_CARET, Draw({{100, 300}, {200, 100}, {300, 300}})},
      {HWR_GESTURE_LOOP, circle},
      {HWR_GESTURE_ARC_BELOW, Draw({{100, 100}, {150, 180}, {250, 180}, {300, 100}})},
      {HWR_GESTURE_ARC_ABOVE, Draw({{100, 170}, {160, 100}, {290, 100}, {300, 170}})},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Check(c.gesture, c.points), c.gesture) << std::hex << c.gesture;
    // With all bits set the shape has to win against every other gesture, not just be found when
    // asked for.
    EXPECT_EQ(Check(~0u, c.points), c.gesture) << std::hex << c.gesture;
    EXPECT_EQ(Check(0, c.points), 0u);
  }
}

TEST(Gesture, MeasuresItsSize) {
  EXPECT_EQ(Check(~0u, Draw({{100, 100}, {130, 130}}), 4), HWR_GESTURE_MARK);
  EXPECT_EQ(Check(~0u, Draw({{100, 100}, {139, 100}}), 4, 10), 0u);
  const Points left = Draw({{300, 100}, {100, 100}}), up = Draw({{100, 300}, {100, 100}});
  // The stroke is 200 long. Only a length above the limit makes it a long one, and the answer is
  // then a gesture the mask didn't name.
  EXPECT_EQ(Check(HWR_GESTURE_LEFT, left, 0, 199), HWR_GESTURE_LONG_LEFT);
  EXPECT_EQ(Check(HWR_GESTURE_LEFT, left, 0, 200), HWR_GESTURE_LEFT);
  EXPECT_EQ(Check(~0u, up, 0, 250), 0u);
}

TEST(Gesture, LooksAtOneStrokeOfSoundPoints) {
  Points points = Draw({{100, 100}, {300, 100}});
  points.insert(points.begin(), {-1, -1});
  points.push_back({-1, -1});
  points.push_back({100, 900});
  EXPECT_EQ(Check(~0u, points), HWR_GESTURE_RIGHT);
  // Six entries are the leading mark and five points, from x = 100 to 180: too little for a
  // gesture.
  EXPECT_EQ(Check(~0u, Points(points.begin(), points.begin() + 6)), 0u);
  for (const float wild : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), 2e7f}) {
    // Entry 5 lies inside the stroke, and each round overwrites the value of the one before. The
    // last value is finite but still too large.
    points[5].y = wild;
    EXPECT_EQ(Check(~0u, points), 0u);
  }
  // Products of large coordinates.
  EXPECT_EQ(Check(~0u, Draw({{0, 0}, {0, 8e6}, {1.6e7, 8e6}})), HWR_GESTURE_DOWN_RIGHT);
}

}  // namespace
