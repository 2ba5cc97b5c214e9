/*
 * Checks where ReadingOrder puts dots, dashes and full stops among words whose ways up and down
 * are 100 high, so that strokes lower than 40 count as marks.
 */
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

TEST(ReadingOrderTest, PutsEarlyMarksBehindTheirWord) {
  const std::vector<StrokePoint> dot = {{110, 420}, {112, 424}}, word = Zigzag(0, 400), next = Zigzag(500, 900);
  std::vector<StrokePoint> below = Zigzag(0, 900);
  // The top is now at 650, only 50 below the full stop, which still stays with the first word, 10
  // to its left.
  for (StrokePoint& p : below) p.y += 150;
  // Without a word the height comes from the dots themselves: it is 4, and neither is low enough
  // for a mark.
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
