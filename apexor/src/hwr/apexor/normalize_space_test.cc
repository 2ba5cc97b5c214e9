/*
 * Checks the two steps that bring an ink to a standard form: stretching it to the context's size
 * and resampling its strokes to a set number of points. Inks are written as text with bars between
 * the strokes, changed in place by Run and compared as text again. The last test resamples random
 * strokes and holds the points against Walk, which finds the expected places on its own.
 */
#include "hwr/apexor/normalize_space.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

// In the first case x spans 10 to 30 and y 10 to 50 over both strokes, so 20,20 lies 10/20 and
// 10/40 of the way along and becomes 50,25.
TEST(NormallizeSpace, StretchesToTheContextsSize) {
  const struct {
    const char* ink;
    const char* result;
  } cases[] = {
      {"10,10 30,50|20,20", "0,0 100,100|50,25"},
      {"0,50 400,52", "0,0 100,2"},     // flat: keeps its height
      {"0,0 400,2000", "0,0 400,100"},  // thin: keeps its width
      {"7,7|7,7", "0,0|0,0"},
      {"", ""},
  };
  Context context(2, 1);
  for (const auto& c : cases) {
    Ink ink = ReadInk(c.ink);
    EXPECT_EQ(NormallizeSpace(&context).Run(&ink), kSuccess);
    EXPECT_EQ(Write(ink), c.result) << c.ink;
  }
}

// The strokes alone set the scale: the dot's x would come to (350 - 100) * 100 / 200 = 125 and is
// held at 100. The box is in per cent of the bound, so x = 300 of 1000 gives 30.
TEST(NormallizeSpace, KeepsShapesInsideAndNotesThePlaceInTheArea) {
  Context context(2, 1);
  context.SetBound(0, 0, 1000, 500);
  Ink ink = ReadInk("100,100 300,200");
  ink.m_box = {kUnset, kUnset, kUnset, kUnset};
  ink.m_shapes.push_back({Shape::kDot, ReadPoints("350,150")});
  // The second run finds m_box already set and must keep it; measured again on the stretched ink
  // it would be 0, 0, 10, 20.
  for (int run = 0; run < 2; ++run) {
    EXPECT_EQ(NormallizeSpace(&context).Run(&ink), kSuccess);
    EXPECT_EQ(Write(ink), "0,0 100,100 dot:100,50");
    EXPECT_EQ(ink.m_box, (tagRect{10, 20, 30, 40}));
  }
}

std::string Resample(const std::string& text, int pointCount) {
  Context context(2, 1);
  context.m_value.point_count = pointCount;
  Ink ink = ReadInk(text);
  EXPECT_EQ(NormallizeTimeSpace(&context).Run(&ink), kSuccess);
  return Write(ink);
}

// Shares follow the city-block length: strokes of 32 and 8 are due 6.4 and 1.6 of 8 points and get
// 6 and 2. A stroke gets at least two points, so three strokes can yield six where five were asked
// for.
TEST(NormallizeTimeSpace, SharesThePointsAmongTheStrokes) {
  const struct {
    const char* ink;
    int pointCount;
    const char* result;
  } cases[] = {
      {"0,0 100,0", 5, "0,0 25,0 50,0 75,0 100,0"},
      {"0,0 8,0 8,32", 5, "0,0 8,2 8,12 8,22 8,32"},
      {"0,0 32,0|0,0 8,0", 8, "0,0 6,0 12,0 19,0 25,0 32,0|0,0 8,0"},
      {"0,0 90,0|5,5|7,7 7,7", 5, "0,0 90,0|5,5 5,5|7,7 7,7"},
      {"5,5 5,5 5,5|9,9", 30, "5,5 5,5|9,9 9,9"},  // no length at all
      // A stroke without length that gets a third point.
      {"0,0 8,0|0,0 8,0|0,0 8,0|0,0 8,0|0,0 8,0|0,0 8,0|0,0 8,0|7,7 7,7", 24,
       "0,0 4,0 8,0|0,0 4,0 8,0|0,0 4,0 8,0|0,0 4,0 8,0|0,0 4,0 8,0|0,0 4,0 8,0|0,0 4,0 8,0|7,7 7,7 7,7"},
      {"", 30, ""},
  };
  for (const auto& c : cases) EXPECT_EQ(Resample(c.ink, c.pointCount), c.result) << c.ink;
}

// Rounding both halves up would give 23 and 8, one more than the 30 wanted, so the longer stroke
// gives one up.
TEST(NormallizeTimeSpace, CorrectsTheLargestShare) {
  Context context(2, 1);
  Ink ink = ReadInk("0,0 30,0|0,0 10,0");  // 22.5 and 7.5 points
  EXPECT_EQ(NormallizeTimeSpace(&context).Run(&ink), kSuccess);
  EXPECT_EQ(ink.m_strokes[0].m_points.size(), 22u);
  EXPECT_EQ(ink.m_strokes[1].m_points.size(), 8u);
}

// Where the pen is after the given way along the stroke.
std::pair<double, double> Walk(const vector<tagPoint>& points, double way) {
  for (uint32_t i = 1; i < points.size(); ++i) {
    const double dx = points[i].x - points[i - 1].x;
    const double dy = points[i].y - points[i - 1].y;
    const double step = std::abs(dx) + std::abs(dy);
    // A repeated point makes a step of length zero, which must not be divided by.
    if (way <= step && step > 0) return {points[i - 1].x + dx * way / step, points[i - 1].y + dy * way / step};
    way -= step;
  }
  // Reached when rounding leaves a tiny rest of the way after the last step, or when the stroke
  // has no length.
  return {points.back().x, points.back().y};
}

TEST(NormallizeTimeSpace, SpacesThePointsEvenly) {
  std::mt19937 random(7);
  Context context(2, 1);
  NormallizeTimeSpace resampler(&context);
  for (int round = 0; round < 300; ++round) {
    const uint32_t range = round % 2 == 0 ? 100 : 65536;  // a thin ink keeps one axis in raw units
    Ink ink;
    ink.m_strokes.Resize(1);
    // The limit is drawn anew on each pass; it is at least 2, so the stroke gets two points or
    // more.
    for (uint32_t i = 0; i < 2 + random() % 60; ++i) {
      ink.m_strokes[0].m_points.push_back(
          {static_cast<uint16_t>(random() % range), static_cast<uint16_t>(random() % 101)});
    }
    // A copy, because Run replaces the points in place.
    const vector<tagPoint> written = ink.m_strokes[0].m_points;
    double length = 0;
    for (uint32_t i = 1; i < written.size(); ++i) {
      length += std::abs(written[i].x - written[i - 1].x) + std::abs(written[i].y - written[i - 1].y);
    }
    EXPECT_EQ(resampler.Run(&ink), kSuccess);
    const vector<tagPoint>& points = ink.m_strokes[0].m_points;
    ASSERT_EQ(points.size(), 30u);
    for (uint32_t k = 0; k < points.size(); ++k) {
      // 30 points leave 29 equal gaps, with the first and last point on the stroke's ends.
      const auto [x, y] = Walk(written, length * k / 29);
      const double tolerance = 1.1 + range / 4096.0;  // the fraction has 12 bits
      ASSERT_NEAR(points[k].x, x, tolerance) << Write(written) << " point " << k;
      ASSERT_NEAR(points[k].y, y, tolerance) << Write(written) << " point " << k;
    }
  }
}

}  // namespace
}  // namespace SCRB
