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

TEST(CutLinesTest, CutsBetweenWordsThatTouchOrSlope) {
  const auto word = [](int left, int y) {
    std::vector<StrokePoint> stroke = Zigzag(left, left + 400);
    for (StrokePoint& p : stroke) p.y += y;
    return stroke;
  };
  std::vector<StrokePoint> tail = word(0, 0);
  tail.push_back({400, 800});
  const std::vector<StrokePoint> dot = {{310, 690}, {312, 692}};
  const struct {
    Strokes strokes;
    std::vector<std::vector<int>> lines;
  } cases[] = {
      {{{}}, {}},
      {{word(0, 0), {}, word(500, 0)}, {{0, 2}}},
      {{word(0, 0), {{0, 750}, {50, 850}}}, {{0}, {1}}},
      // "no?"
      {{{{0, 300}, {0, 400}, {0, 500}, {5, 400}, {9, 300}, {90, 320}, {95, 410}, {100, 500}},
        {{200, 300}, {130, 400}, {200, 500}, {250, 400}, {200, 300}},
        {{300, 180}, {330, 110}, {380, 100}, {440, 150}, {420, 170}, {400, 260}, {370, 390}},
        {{370, 495}, {372, 500}}},
       {{0, 1, 2, 3}}},
      {{tail, word(0, 250), dot}, {{0}, {1, 2}}},
      {{word(0, 0), word(500, 60), word(1000, 120), word(0, 250), word(500, 310), word(1000, 370)},
       {{0, 1, 2}, {3, 4, 5}}},
      {{{{0, INT32_MIN}, {9, INT32_MIN}}, {{0, INT32_MAX}, {9, INT32_MAX}}}, {{0}, {1}}},
  };
  for (const auto& c : cases) EXPECT_EQ(CutLines(c.strokes), c.lines) << c.strokes.size();
}

TEST(ReadingOrderTest, PutsEarlyMarksBehindTheirWord) {
  const std::vector<StrokePoint> dot = {{110, 420}, {112, 424}}, word = Zigzag(0, 400), next = Zigzag(500, 900);
  std::vector<StrokePoint> below = Zigzag(0, 900);
  for (StrokePoint& p : below) p.y += 150;
  const std::vector<StrokePoint> stop = {{410, 598}, {412, 600}}, dash = {{430, 550}, {470, 552}};
  const struct {
    const char* what;
    Strokes strokes;
    std::vector<int> order;
  } cases[] = {
      {"a dot first", {dot, word, next}, {1, 0, 2}},
      {"a dot last", {word, dot, next}, {0, 1, 2}},
      {"a full stop above the next line", {word, stop, {}, below}, {0, 1, 3}},
      {"a dash between words", {word, dash, next}, {0, 1, 2}},
      {"a dot above the next line", {word, dot, below}, {0, 1, 2}},
      {"dots alone", {dot, stop}, {0, 1}},
  };
  for (const auto& c : cases) EXPECT_EQ(ReadingOrder(c.strokes), c.order) << c.what;
}

}  // namespace
}  // namespace recognizer
