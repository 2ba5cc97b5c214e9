/*
 * Checks that TidyInk gives nearly the same points for one line however densely, large or shakily
 * it was written, and that strokes keep their number, order and ends. The waves have a known
 * height, from which the scale follows.
 */
#include "recognizer/tidyink.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace recognizer {
namespace {

// Waves as high as they are told, of so many points, and by how much the pen trembles.
std::vector<StrokePoint> Waves(double height, int points, double tremble = 0) {
  std::vector<StrokePoint> stroke;
  for (int i = 0; i <= points; ++i) {
    // Four waves, whatever the number of points. Neighbouring points are pushed opposite ways, so
    // the tremble is as quick as the points allow.
    const double t = 4.0 * i / points, off = i % 2 == 0 ? tremble : -tremble;
    stroke.push_back({static_cast<int32_t>(std::lround(500 + t * height + off)),
                      static_cast<int32_t>(std::lround(900 + height / 2 * std::sin(2 * std::numbers::pi * t) - off))});
  }
  return stroke;
}

// The same line comes out whatever the pen, and however large it was.
TEST(TidyInkTest, PensWriteTheSameLine) {
  const std::vector<StrokePoint> model = TidyInk({Waves(1000, 400)}).strokes[0];
  const struct {
    const char* name;
    std::vector<StrokePoint> stroke;
  } kCases[] = {
      {"few points", Waves(1000, 64)}, {"many points", Waves(1000, 5000)}, {"large", Waves(100000, 400)},
      {"small", Waves(60, 200)},       {"trembling", Waves(1000, 400, 8)},
  };
  for (const auto& [name, stroke] : kCases) {
    const std::vector<StrokePoint> tidy = TidyInk({stroke}).strokes[0];
    ASSERT_NEAR(static_cast<double>(tidy.size()), static_cast<double>(model.size()), 5) << name;
    for (const auto& [x, y] : tidy) {
      double nearest = 1e9;
      for (const StrokePoint& m : model) nearest = std::min(nearest, std::hypot(m.x - x, m.y - y));
      // The limit is one distance between tidy points. Only this direction is measured, so the
      // count above has to catch a line that stops early.
      EXPECT_LT(nearest, 0.12 * kTidyHeight) << name << " " << x << "," << y;
    }
  }
}

TEST(TidyInkTest, KeepsStrokesAndTheirEnds) {
  // The first stroke with points sets the origin, (500, 900), and waves 120 high make the scale
  // about 1: 480 becomes -20. Repeated points have no length and shrink to one.
  const TidyInk tidy(
      {{}, {{500, 900}}, {{500, 900}, {500, 900}}, Waves(120, 100), {{480, 900}, {500, 900}, {600, 900}}});
  ASSERT_EQ(tidy.strokes.size(), 5U);
  EXPECT_TRUE(tidy.strokes[0].empty());
  EXPECT_EQ(tidy.strokes[1].size(), 1U);
  EXPECT_EQ(tidy.strokes[2].size(), 1U);
  EXPECT_NEAR(tidy.strokes[4].front().x, -20, 1);
  EXPECT_NEAR(tidy.strokes[4].back().x, 100, 3);
  EXPECT_NEAR(tidy.Y(900 + 120), 120, 3);
}

TEST(TidyInkTest, AHugeStrokeBesideTinyLettersStaysSmall) {
  Strokes ink(40, Waves(3, 20));
  // The small waves' ways add up to far less than half this width, so the width itself is taken
  // for the height, and the stroke gets about nine points.
  ink.push_back({{-2'000'000'000, 900}, {2'000'000'000, 901}});
  const TidyInk tidy(ink);
  EXPECT_LT(tidy.strokes.back().size(), 3000U);
  EXPECT_LT(tidy.strokes.back().front().x, tidy.strokes.back().back().x);
}

}  // namespace
}  // namespace recognizer
