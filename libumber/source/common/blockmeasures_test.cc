/*
 * Checks the measures of a line's writing on small hand-made blocks and strokes, so that each
 * expected size, word gap and neighbour can be worked out from the coordinates in the test itself.
 */
#include "common/blockmeasures.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

// Blocks side by side, of one stroke each, from their lefts and rights.
BlockList Blocks(std::initializer_list<std::pair<int16_t, int16_t>> sides, int16_t height = 20) {
  BlockList blocks;
  for (const auto& [left, right] : sides) {
    const auto i = static_cast<int32_t>(blocks.size());
    blocks.PushBack({i, i + 1, {0, left, right, height}, 0});
  }
  return blocks;
}

TEST(BlockMeasures, Sizes) {
  BlockList blocks = Blocks({{0, 10}, {20, 40}, {50, 80}});
  EXPECT_EQ(WORD_AverageWidth(blocks, 15), 25);
  // No block is 50 wide, so min_width itself comes back; the line before averages 20 and 30 only.
  EXPECT_EQ(WORD_AverageWidth(blocks, 50), 50);
  blocks = Blocks({{0, 10}, {20, 30}}, 10);
  blocks[1].udRect.nBottom = 40;
  EXPECT_EQ(WORD_AverageHeight(blocks, 30), 40);
  EXPECT_EQ(WORD_AverageHeight(blocks, 90), 60);

  static tagKAVINK ink{2, 3, {0, 2, 3}, {{10, 20}, {40, 25}, {7, 9}}};
  tagKAVRECT boxes[kMaxStrokes];
  int width, height;
  WORD_CharSizeEstimation(ink, boxes, &width, &height);
  EXPECT_EQ(std::pair(width, height), std::pair(30, 5));
  EXPECT_EQ(boxes[1], (tagKAVRECT{9, 7, 7, 9}));
}

TEST(BlockMeasures, WordsEndAtWideGaps) {
  const BlockList line = Blocks({{0, 20}, {23, 43}, {46, 66}, {96, 116}, {119, 139}});
  const int gap = WORD_AverageHorizontalGap(line, 20);
  EXPECT_EQ(gap, 19);  // gaps beyond a character's size count as that size
  EXPECT_EQ(WORD_GetNextBlockSegment({}, line, 0, gap).nBlock, 3);
  EXPECT_EQ(WORD_GetNextBlockSegment({}, line, 3, gap).nBlock, 2);
  EXPECT_EQ(WORD_AverageHorizontalGap(Blocks({{0, 20}, {23, 43}}), 20), kNoGap);
  EXPECT_EQ(WORD_AverageHorizontalGap(Blocks({{0, 20}}), 20), kNoGap);
  EXPECT_EQ(WORD_AverageHorizontalGap(Blocks({{0, 20}, {10, 30}}), 0), kNoGap);

  tagKAVRC rc{};
  rc.nRecogOption = kRightToLeftOption;
  // From right to left the gaps are 60 - 57 = 3 and 37 - 17 = 20, and only the second exceeds 10.
  EXPECT_EQ(WORD_GetNextBlockSegment(rc, Blocks({{60, 80}, {37, 57}, {0, 17}}), 0, 10).nBlock, 2);

  BlockList row;
  for (int16_t i = 0; i < 60; ++i) row.PushBack({i, i + 1, {0, i, i, 10}, 0});
  // Gaps of 1 never end the word here, so this pins the limit of 50 blocks in a segment.
  EXPECT_EQ(WORD_GetNextBlockSegment({}, row, 0, 10).nBlock, 50);
}

TEST(BlockMeasures, Neighbours) {
  tagKAVRECT block = {0, 0, 20, 20};
  EXPECT_FALSE(WORD_MakeRect(block, {0, 50, 70, 20}));
  EXPECT_TRUE(WORD_MakeRect(block, {10, 15, 40, 30}));
  // Also shows that the refused box left no trace, or the right side would be 70.
  EXPECT_EQ(block, (tagKAVRECT{0, 0, 40, 30}));

  const BlockList line = Blocks({{0, 20}, {25, 45}, {60, 80}});
  const tagCFORM form = {line.data(), 3};
  EXPECT_FALSE(WORD_IsConnectedBlk(form, 0, 2, 100, kBothSides, 6));
  // Between 20 and 25 lie 4 free columns, so a gap of 4 connects and 3 doesn't.
  EXPECT_TRUE(WORD_IsConnectedBlk(form, 1, 1, 4, kBothSides, 6));
  EXPECT_FALSE(WORD_IsConnectedBlk(form, 1, 1, 3, kBothSides, 6));
  EXPECT_FALSE(WORD_IsConnectedBlk(form, 1, 1, 4, kNotLeft, 6));
  EXPECT_TRUE(WORD_IsConnectedBlk(form, 1, 1, 4, kNotRight, 6));
  EXPECT_FALSE(WORD_IsConnectedBlk(form, 1, 1, 4, kBothSides, 1));  // a neighbour would be one stroke too many
  const BlockList accent = Blocks({{0, 20}, {5, 15}});
  // The second block lies within the sides of the first, which connects them even at a negative
  // gap.
  EXPECT_TRUE(WORD_IsConnectedBlk({accent.data(), 2}, 0, 0, -50, kBothSides, 6));
}

}  // namespace
}  // namespace umber
