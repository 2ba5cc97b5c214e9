#include "recognizer/strokes.h"

#include <gtest/gtest.h>

namespace recognizer {
namespace {

// Zigzags 100 high, as wide as they are told.
std::vector<StrokePoint> Zigzag(int left, int right) {
  std::vector<StrokePoint> stroke;
  for (int x = left; x <= right; x += 25) stroke.push_back({x, 500 + x / 25 % 2 * 100});
  return stroke;
}

TEST(CutWordsTest, CutsAtGapsAndKeepsMarksWithTheirWords) {
  const std::vector<StrokePoint> dot = {{310, 440}, {312, 442}}, bar = {{560, 450}, {620, 450}};
  const struct {
    Strokes strokes;
    std::vector<std::vector<int>> words;
  } cases[] = {
      {{}, {}},
      {{{}}, {}},
      {{Zigzag(0, 400)}, {{0}}},
      {{Zigzag(0, 400), Zigzag(500, 900)}, {{0}, {1}}},
      {{Zigzag(0, 400), Zigzag(425, 900)}, {{0, 1}}},
      {{Zigzag(500, 900), Zigzag(0, 400)}, {{1}, {0}}},
      {{Zigzag(0, 400), Zigzag(500, 900), dot, bar}, {{0, 2}, {1, 3}}},
      {{dot}, {{0}}},
  };
  for (const auto& c : cases) EXPECT_EQ(CutWords(c.strokes), c.words) << c.strokes.size();
}

}  // namespace
}  // namespace recognizer
