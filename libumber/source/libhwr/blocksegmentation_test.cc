#include "libhwr/blocksegmentation.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

using kavrin::hwr::Trace;

// Each stroke: the points of a line or a path. Answers the strokes of each block, as "0-2 3-3".
std::string Segment(std::initializer_list<std::initializer_list<std::pair<int, int>>> strokes, int size) {
  Trace trace;
  for (const auto& stroke : strokes) {
    for (const auto& [x, y] : stroke) trace.PushBack({x, y, 0});
    trace.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  BlockList blocks;
  EXPECT_TRUE(Korean_BlockSegmentation(trace, size, blocks));
  std::string text;
  for (const tagBasicBlock& block : blocks) {
    text += (text.empty() ? "" : " ") + std::to_string(block.nFirstStroke) + "-" + std::to_string(block.nEndStroke - 1);
  }
  return text;
}

TEST(KoreanBlocks, StrokesOfASyllable) {
  EXPECT_EQ(Segment({}, 50), "");
  EXPECT_EQ(Segment({{{0, 0}, {50, 50}}}, 50), "0-0");
  // 그그: each an angle over a long stroke.
  EXPECT_EQ(
      Segment(
          {{{0, 0}, {60, 0}, {60, 30}}, {{0, 50}, {60, 50}}, {{100, 0}, {160, 0}, {160, 30}}, {{100, 50}, {160, 50}}},
          60),
      "0-1 2-3");
  // 가: the vowel stands beside the consonant.
  EXPECT_EQ(Segment({{{0, 10}, {40, 10}, {30, 60}}, {{60, 0}, {60, 90}}, {{60, 40}, {80, 40}}}, 90), "0-0 1-1 2-2");
  // Strokes without points aren't counted.
  EXPECT_EQ(Segment({{{0, 0}, {60, 0}, {60, 30}}, {}, {{0, 50}, {60, 50}}}, 60), "0-1");
  // Dots give no size; each stays alone.
  EXPECT_EQ(Segment({{{0, 0}}, {{1, 0}}}, 0), "0-0 1-1");
}

}  // namespace
}  // namespace umber
