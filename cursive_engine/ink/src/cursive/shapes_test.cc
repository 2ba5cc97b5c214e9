/*
 * Holds RecognizeShape to two things: wobbly drawings must give the expected shape, and arbitrary
 * points must merely be survived. Draw turns the corners of a Drawing into a dense trail of
 * points, against which the first test checks the clean shape. Both tests seed their generator
 * with a constant, so a failure comes back on the next run.
 */
#include "cursive/shapes.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <random>

namespace cursive {
namespace {

struct Drawing {
  const char* name;
  // A single entry means a circle, of which only x is used, as the part of a full turn: 0.75 stops
  // at 270 degrees.
  std::vector<POINTS> corners;  // a circle's are its centre, its radius and how much of it is drawn
  int shape;
  // 0 leaves the number of clean points unchecked.
  size_t points;
};

std::vector<POINT> Draw(const Drawing& drawing, float size, std::mt19937* random) {
  std::vector<POINT> points;
  const auto add = [&](double x, double y) {
    // At most 1 either way at size 50, and 2 from size 100 on.
    const auto wobble = [&] { return (static_cast<double>((*random)() % 5) - 2) * std::min(size / 100, 1.0f); };
    points.push_back({static_cast<int>(500 + size * x + wobble()), static_cast<int>(500 + size * y + wobble())});
  };
  const auto& c = drawing.corners;
  if (c.size() == 1) {
    for (int i = 0; i <= 80; ++i) {
      const double angle = 2 * std::numbers::pi * c[0].x * i / 80;
      add(std::cos(angle), std::sin(angle));
    }
    return points;
  }
  // Each edge leaves out its end, with which the next one begins, so four corners make 3 * 20 + 1
  // = 61 points.
  for (size_t i = 1; i < c.size(); ++i) {
    for (int k = 0; k < 20; ++k)
      add(c[i - 1].x + (c[i].x - c[i - 1].x) * k / 20, c[i - 1].y + (c[i].y - c[i - 1].y) * k / 20);
  }
  add(c.back().x, c.back().y);
  return points;
}

TEST(ShapesTest, AreFoundInWobblyDrawings) {
  static const Drawing kDrawings[] = {
      {"line", {{-1, 0.3f}, {1, -0.4f}}, kLine, 2},
      {"level line", {{-1, 0}, {1, 0}}, kLine, 2},
      {"upright line", {{0, 1}, {0, -1}}, kLine, 2},
      {"arrow", {{-1, 0.4f}, {1, -0.4f}, {0.55f, -0.45f}}, kArrow, 5},
      {"triangle", {{0, -1}, {1, 0.8f}, {-1, 0.8f}, {0, -1}}, kTriangle, 4},
      {"square", {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}}, kQuadrilateral, 5},
      {"diamond", {{0, -1}, {1, 0}, {0, 1}, {-1, 0}, {0, -1}}, kQuadrilateral, 5},
      {"triangle, not quite closed", {{0, -1}, {1, 0.8f}, {-1, 0.8f}, {-0.1f, -0.9f}}, kTriangle, 4},
      {"tilted square", {{-0.4f, -1}, {1, -0.4f}, {0.4f, 1}, {-1, 0.4f}, {-0.4f, -1}}, 0, 0},
      {"circle", {{1, 0}}, kCircle, 0},
      {"circle, not quite closed", {{0.99f, 0}}, kCircle, 0},
      {"arc", {{0.75f, 0}}, 0, 0},
      {"hook", {{-1, -1}, {-1, 1}, {1, 1}}, 0, 0},
  };
  std::mt19937 random(1);
  for (const Drawing& drawing : kDrawings) {
    for (float size : {50.0f, 100.0f, 250.0f}) {
      SCOPED_TRACE(drawing.name);
      const std::vector<POINT> points = Draw(drawing, size, &random);
      std::vector<POINTS> clean;
      EXPECT_EQ(RecognizeShape(points.data(), static_cast<int>(points.size()), kDrawableShapes, &clean), drawing.shape);
      if (drawing.shape == 0) continue;
      if (drawing.points != 0) {
        EXPECT_EQ(clean.size(), drawing.points);
      }
      for (const POINTS& p : clean) {
        // A clean point needn't be a drawn one, but some drawn point must be nearer than a fifth
        // of the size, 10 at size 50.
        double nearest = 1e9;
        for (const POINT& q : points) nearest = std::min<double>(nearest, std::hypot(p.x - q.x, p.y - q.y));
        EXPECT_LT(nearest, 0.2 * size) << p.x << "," << p.y;
      }
    }
  }
}

TEST(ShapesTest, TakeAnyPoints) {
  std::mt19937 random(1);
  for (int i = 0; i < 3000; ++i) {
    // From 0 to 59 points, so the empty drawing is tried too.
    std::vector<POINT> points(random() % 60);
    const int shift = random() % 32;
    // Shift 0 spans the whole range of int32_t, while 31 leaves only 0 and -1 and so many equal
    // points.
    for (POINT& p : points) p = {static_cast<int32_t>(random()) >> shift, static_cast<int32_t>(random()) >> shift};
    std::vector<POINTS> clean;
    RecognizeShape(points.data(), static_cast<int>(points.size()), 0xFF, &clean);
  }
}

}  // namespace
}  // namespace cursive
