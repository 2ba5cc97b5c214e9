/*
 * Checks the joining of strokes to blocks and the judgement of their heights first on the static
 * methods, then through Run with hand-made stroke classes. The direct calls get blocks that
 * weren't cut at the base line, so tails are only tested through Run.
 */
#include "hwr/feature/corpusline.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/feature/testchain.h"

namespace kavrin::hwr {
namespace {

// The blocks hold copies of the coordinates and no ranges, so they may outlive the trace that is
// made here.
MutableArray<CorpusLine::Block> GetBlocks(const char* ink) {
  Trace trace = Ink(ink);
  MutableArray<CorpusLine::Block> blocks;
  EXPECT_TRUE(CorpusLine::BlockConstruct(Segment(trace, Trace::kAnyMark), blocks));
  return blocks;
}

TEST(CorpusLine, JoinsStrokesToBlocks) {
  const struct {
    const char* ink;
    const char* expected;  // left-right of each block
  } cases[] = {
      // Only a block that begins left of the stroke's centre takes it.
      {"50,0 60,9 | 0,0 100,20 |", "50-60 0-100 "},
      {"0,0 100,20 | 50,0 60,9 |", "0-100 "},
      {"0,0 20,9 | 20,0 40,9 |", "0-20 20-40 "},
      // A dot written before the letter was finished.
      {"0,0 20,50 | 40,5 | 5,20 30,20 | 50,0 60,9 |", "0-40 50-60 "},
      // The second stroke overlaps after the third, the fourth after the second.
      {"0,0 20,9 | 25,0 100,9 | 10,0 40,9 | 90,0 95,9 |", "0-100 "},
  };
  // In the last ink the first pass takes only the third stroke, which widens the block to 0-40.
  // The second pass then takes the second stroke and, with the block now at 0-100, the fourth.
  for (const auto& c : cases) {
    std::string text;
    for (const auto& block : GetBlocks(c.ink)) {
      text += std::to_string(block.rect.left) + '-' + std::to_string(block.rect.right) + ' ';
    }
    EXPECT_EQ(text, c.expected) << c.ink;
  }
}

// On the base line 50.
TEST(CorpusLine, TrustsOnlyMixedHeights) {
  const struct {
    const char* ink;
    int64_t char_size;
    bool trust;
    bool has_small = false;
  } cases[] = {
      {"0,0 5,50 | 10,0 15,50 | 20,0 25,50 |", 50, false},
      {"0,0 5,50 | 10,0 15,50 | 20,0 25,50 | 30,0 35,50 | 40,22 45,50 |", 50, false, true},
      {"0,0 5,50 | 10,0 15,50 | 20,0 25,50 | 30,0 35,50 | 40,0 45,28 |", 50, false},  // above the line
      {"0,0 5,50 | 10,20 15,50 | 20,20 25,50 | 30,20 35,50 |", 40, true},
      {"0,10 5,50 |", 40, false},
      // A stroke without points has no height.
      {"0,10 5,50 | |", 40, false},
      {"0,10 | 5,10 |", 0, false},
      {"", 0, false},
  };
  // With four tall letters and a small one, 200 of 228 units are tall, or 87 percent, which is
  // over the limit of 80. With one tall letter and three of height 30 the share is 50 of 140, or
  // 35 percent, and the heights are trusted.
  for (const auto& c : cases) {
    const auto blocks = GetBlocks(c.ink);
    EXPECT_EQ(CorpusLine::EstimateCharSize(blocks), c.char_size) << c.ink;
    EXPECT_EQ(CorpusLine::IsTrust(blocks, 50), c.trust) << c.ink;
    EXPECT_EQ(CorpusLine::HasSmall(blocks, 50), c.has_small) << c.ink;
  }
}

TEST(CorpusLine, SmallLettersStaySmallWithAccentsAndTails) {
  Trace trace = Ink("0,20 5,50 | 10,20 15,50 | 12,0 14,8 | 20,20 25,50 | 30,20 35,90 |");
  FeatureMap map;
  // One class for each stroke, in writing order; the third is the accent.
  auto* classes = new MainSub::DataType;
  for (const int32_t word : {MainSub::kMain, MainSub::kMain, MainSub::kSub, MainSub::kMain, MainSub::kMain}) {
    classes->PushBack(word);
  }
  EXPECT_EQ(map.Store(classes), kSuccess);
  EXPECT_EQ(map.Store(new BaseLine::DataType({20, 50})), kSuccess);
  EXPECT_EQ((RunFeatures<SegmentBound, CorpusLine>(trace, map)), kSuccess);
  // All four letters count as 30 high, so all are tall and there is no trust. With the accent the
  // size would be 40 and the tall share 35 percent; with the tail the size would be 50 and no
  // block tall. Either would give trust.
  EXPECT_FALSE(map.Find<CorpusLine>()->trust);
}

TEST(CorpusLine, LeavesSubStrokesOut) {
  Trace trace = Ink("0,10 0,50 | 20,20 20,50 | 40,5 |");
  const struct {
    std::initializer_list<int32_t> classes;
    int32_t top;
  } cases[] = {{{MainSub::kMain, MainSub::kMain, MainSub::kSub}, 10},
               {{MainSub::kSub, MainSub::kMain, MainSub::kSub}, 20},
               {{MainSub::kSub, MainSub::kSub, MainSub::kSub}, 0x7fffffff}};
  for (const auto& c : cases) {
    FeatureMap map;
    auto* classes = new MainSub::DataType;
    classes->Append(Array(c.classes));
    EXPECT_EQ(map.Store(classes), kSuccess);
    EXPECT_EQ((RunFeatures<SegmentBound, BaseLine, CorpusLine>(trace, map)), kSuccess);
    EXPECT_EQ(map.Find<CorpusLine>()->top, c.top);
    // The same for all classes, because char_size is estimated from the whole trace, sub strokes
    // included.
    EXPECT_EQ(map.Find<CorpusLine>()->char_size, 35);
  }
}

}  // namespace
}  // namespace kavrin::hwr
