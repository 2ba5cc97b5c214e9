/*
 * Tests two steps on handwriting: how WORD_Preprocessing reduces strokes to their corners, and how
 * WORD_BlockSegment and WORD_MergeBasicBlock gather the boxes of strokes into blocks. Both tests
 * run through tables of cases, and the comparisons name the case that fails.
 */
#include <gtest/gtest.h>

#include "common/blockmeasures.h"
#include "hangul/blocks.h"
#include "hangul/testletters.h"
#include "hangul/testsyllables.h"
#include "hangul/testtext.h"

namespace umber {
namespace {

// Writes a block as its first stroke and the stroke after its last one, so "0-2" holds strokes 0
// and 1.
std::string Show(const BlockList& blocks) {
  std::string text;
  for (const tagBasicBlock& block : blocks) {
    text += (text.empty() ? "" : " ") + std::to_string(block.nFirstStroke) + "-" + std::to_string(block.nEndStroke);
  }
  return text;
}

TEST(HangulLines, SimplifyStrokes) {
  const struct {
    const char* what;
    TestStroke stroke;
    int points;
  } cases[] = {
      {"one point", {{0, 0}}, 1},
      {"a line", {{0, 0}, {200, 100}}, 2},
      {"corners", {{0, 0}, {200, 0}, {200, 200}, {0, 200}}, 4},
      {"a wiggle", {{0, 0}, {50, 4}, {100, 0}, {150, 4}, {200, 0}}, 2},
      {"a bend without a turn", {{0, 0}, {100, 20}, {120, 200}}, 3},
  };
  for (const auto& c : cases) {
    tagKAVINK out;
    // The second stroke has two points, so the end of the first is also checked with another
    // stroke behind it: the corners have to give an end of 4 and 6 points in all.
    WORD_Preprocessing(DrawTestInk({c.stroke, {{0, 0}, {0, 90}}}), out);
    EXPECT_EQ(out.unStrokeEnd[1], c.points) << c.what;
    EXPECT_EQ(out.nPoints, c.points + 2) << c.what;
  }
}

TEST(HangulLines, GroupStrokes) {
  const struct {
    const char* what;
    std::vector<tagKAVRECT> boxes;  // top, left, right, bottom
    const char* blocks;
    int merged;
  } cases[] = {
      {"one stroke", {{0, 0, 100, 100}}, "0-1", 1},
      {"가 나",
       {{20, 0, 60, 90},
        {0, 80, 80, 120},
        {60, 80, 110, 60},
        {20, 200, 260, 90},
        {0, 280, 280, 120},
        {60, 280, 310, 60}},
       "0-1 1-2 2-3 3-4 4-5 5-6",
       4},
      {"under one another", {{0, 0, 100, 40}, {60, 10, 90, 100}}, "0-2", 1},
      {"joined by a later stroke", {{0, 0, 40, 40}, {0, 70, 100, 50}, {60, 0, 100, 100}}, "0-3", 1},
      {"a dot at the edge", {{0, 0, 100, 100}, {0, 130, 230, 100}, {90, 260, 265, 95}}, "0-1 1-2 2-3", 2},
  };
  tagKAVRC rc{};
  rc.nRecogMode = kHangulMode;
  for (const auto& c : cases) {
    BlockList blocks;
    const int strokes = static_cast<int>(c.boxes.size());
    ASSERT_TRUE(WORD_BlockSegment(rc, c.boxes.data(), strokes, 25, blocks));
    // The merge gets the array of blocks itself, so they are shown before it runs. In the second
    // case the gaps from left to right are 20, 0, 90, 20 and 0, and six blocks become four.
    EXPECT_EQ(Show(blocks), c.blocks) << c.what;
    const int count = static_cast<int>(blocks.size());
    EXPECT_EQ(WORD_MergeBasicBlock(rc, c.boxes.data(), blocks.data(), count, {100, 100, 100}), c.merged) << c.what;
  }
}

}  // namespace
}  // namespace umber
