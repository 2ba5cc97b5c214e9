/*
 * Checks LineCells against an exhaustive search and against short lines written out by hand. Each
 * case starts the cells with its blocks, fills some of them through Set and then calls Read, which
 * has only those distances to work from. The random test compares mean distances, as its cells all
 * hold the same code; the table test compares the codes themselves.
 */
#include "bpmf/linecells.h"

#include <gtest/gtest.h>

#include <random>

namespace umber {
namespace {

// The least mean distance of all ways to read the blocks from s on, each of which is read; kUnread without one.
int32_t FindLeastMean(const LineCells& cells, int s, int32_t sum, int count) {
  if (s == cells.blocks()) return 100 * sum / count;
  // Stays this high when no way leads to the end from here. Cells that are read have less than
  // kUnread each, so any complete reading has a lower mean.
  int32_t least = kUnread * 100;
  for (int e = s; e <= cells.LastEnd(s); ++e) {
    if (cells.Distance(s, e) >= kUnread) continue;
    // Sum and count travel down together because the mean is known only at the end: cells of 300
    // and 100 give 20000 and beat one cell of 250 over the same blocks, though their sum is
    // larger.
    least = std::min(least, FindLeastMean(cells, e + 1, sum + cells.Distance(s, e), count + 1));
  }
  return least;
}

void Set(LineCells& cells, int s, int e, char16_t code, int32_t distance) {
  cells.Result(s, e)->udCandList[0] = {code, 0, distance, {0, 0, 100, 100}};
  cells.Result(s, e)->nCand = 1;
}

BlockList MakeBlocks(int n) {
  BlockList blocks;
  for (int i = 0; i < n; ++i) blocks.PushBack({i, i + 1, {0, 0, 100, 100}, 0});
  return blocks;
}

TEST(LineCells, ReadsTheLeastMeanDistance) {
  std::mt19937 random(1);
  for (int n = 1; n <= 9; ++n) {
    const BlockList blocks = MakeBlocks(n);
    for (int turn = 0; turn < 50; ++turn) {
      LineCells cells;
      ASSERT_TRUE(cells.Start(blocks));
      for (int s = 0; s < n; ++s) {
        for (int e = s; e <= cells.LastEnd(s); ++e) {
          // A single block is filled without exception, so at least one complete reading exists
          // for every n; about a third of the longer cells stay unread.
          if (e == s || random() % 3 != 0) Set(cells, s, e, u'か', static_cast<int32_t>(random() % 1000));
        }
      }
      const int32_t least = FindLeastMean(cells, 0, 0, 0);
      tagKAVRESULT results[9];
      const int count = cells.Read({}, results, 9);
      int32_t sum = 0;
      for (int i = 0; i < count; ++i) sum += results[i].udCandList[0].nDist;
      ASSERT_GT(count, 0);
      // Multiplied and divided in the same order as in FindLeastMean, so both sides lose the same
      // fraction.
      EXPECT_EQ(100 * sum / count, least);
    }
  }
}

TEST(LineCells, LeavesOutWhatIsUnreadable) {
  // Characters a to h of a block each; a capital is one that two blocks make together.
  const struct {
    std::u16string_view readings;  // by block: '-' for none
    std::u16string_view expected;
    int max;
  } kCases[] = {
      {u"abc", u"abc", 9},  {u"a-c", u"ac", 9}, {u"-b-", u"b", 9},   {u"---", u"", 9},
      {u"aB-d", u"aBd", 9}, {u"-B-", u"B", 9},  {u"abcd", u"ab", 2}, {u"a-cd", u"ac", 2},
  };
  for (const auto& c : kCases) {
    const BlockList blocks = MakeBlocks(static_cast<int>(c.readings.size()));
    LineCells cells;
    ASSERT_TRUE(cells.Start(blocks));
    for (int i = 0; i < cells.blocks(); ++i) {
      const char16_t code = c.readings[i];
      // The B of "aB-d" fills the cell of blocks 1 and 2; the '-' after it only says that no cell
      // begins at block 2.
      if (code != u'-') Set(cells, i, code < u'a' ? i + 1 : i, code, 100);
    }
    tagKAVRESULT results[9];
    // With a max of 2, "a-cd" still gives "ac": the block left out takes no place among the
    // results.
    const int count = cells.Read({}, results, c.max);
    std::u16string text;
    for (int i = 0; i < count; ++i) text += results[i].udCandList[0].unCode;
    EXPECT_EQ(text, c.expected);
  }
}

}  // namespace
}  // namespace umber
