/*
 * Checks the cuts and the joined texts on blocks written as strings: "0-10 a:5000" is a block from
 * 0 to 10 with the candidate a at 5000. Members turns such strings into input for Align, and Text
 * writes the pieces back in a form that can be compared. ConcatnateCandidate is also tested on its
 * own, with small lists and with more candidates than it keeps. The last test runs Align while
 * allocations fail.
 */
#include "hwr/multi_recognizer/block_aligner.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "hwr/multi_recognizer/testblocks.h"
#include "support/failing_allocator.h"

namespace kavrin::hwr {
namespace {

// "a:5000 / b:5000 | c:5000 / d:5000" for two pieces from two recognizers.
std::string Text(const MutableArray<BlockAligner::Piece>& aligned) {
  std::string text;
  for (const auto& piece : aligned) {
    // Told by address, so the separator stands between pieces and not before the first.
    if (&piece != aligned.begin()) text += " | ";
    text += Join(piece, " / ");
  }
  return text;
}

// One string for each recognizer; an empty one stands for a recognizer without blocks.
MutableArray<BlockAligner::Blocks> Members(std::initializer_list<const char*> texts) {
  MutableArray<BlockAligner::Blocks> members;
  for (const char* text : texts) members.PushBack(ToBlocks(text));
  return members;
}

TEST(BlockAligner, CutsWhereAllSeeASpace) {
  // In "two spaces meet one" the gap 10 to 50 meets both 12 to 20 and 30 to 40. The search runs
  // from the end and takes the latter, so c and d are joined. In "one space meets two" the gaps 10
  // to 12 and 14 to 20 both meet 3 to 40, which leaves the second recognizer nothing for the
  // middle piece.
  const struct {
    const char* what;
    std::initializer_list<const char*> members;
    const char* aligned;
  } cases[] = {
      {"the second space is shared",
       {"0-10 a:5000; 20-30 b:5000; 60-70 c:5000", "0-35 d:5000; 55-70 e:5000"},
       "a b:5000 / d:5000 | c:5000 / e:5000"},
      {"none is shared", {"0-10 a:5000; 20-30 b:5000", "0-21 c:5000; 25-30 d:5000"}, "a b:5000 / c d:5000"},
      {"spaces that touch",
       {"0-10 a:5000; 20-30 b:5000", "0-20 c:5000; 25-30 d:5000"},
       "a:5000 / c:5000 | b:5000 / d:5000"},
      {"one of three sees no space",
       {"0-9 a:5000; 20-30 b:5000", "0-30 c:5000", "0-9 d:5000; 20-30 e:5000"},
       "a b:5000 / c:5000 / d e:5000"},
      {"two spaces meet one: the last",
       {"0-10 a:5000; 50-60 b:5000", "0-12 c:5000; 20-30 d:5000; 40-60 e:5000"},
       "a:5000 / c d:5000 | b:5000 / e:5000"},
      {"one space meets two",
       {"0-10 a:5000; 12-14 b:5000; 20-30 c:5000", "0-1 d:5000; 2-3 e:5000; 40-50 f:5000"},
       "a:5000 / d e:5000 | b:5000 /  | c:5000 / f:5000"},
      {"blocks that overlap leave no space",
       {"0-20 a:5000; 10-30 b:5000", "0-14 c:5000; 16-30 d:5000"},
       "a b:5000 / c d:5000"},
      {"one without blocks", {"0-10 a:5000; 20-30 b:5000", ""}, "a b:5000 / "},
      {"a block without candidates", {"0-10 a:5000; 20-30; 40-50 c:5000", "0-50 d:5000"}, "c:5000 / d:5000"},
      {"nobody", {}, ""},
  };
  for (const auto& c : cases) {
    // New for each case, because Align appends.
    MutableArray<BlockAligner::Piece> aligned;
    EXPECT_EQ(BlockAligner().Align(Members(c.members), aligned), kSuccess);
    EXPECT_EQ(Text(aligned), c.aligned) << c.what;
  }
}

TEST(BlockAligner, JoinsTexts) {
  // In the fourth case b and c give 0.5 * 0.2 * 5000 = 500, and the four products come out sorted
  // although the pairs are formed in another order.
  const struct {
    const char* left;
    const char* right;
    const char* joined;
  } cases[] = {
      {"a:5000", "b:2500", "a b:2500"},
      {"a:100", "b:100", "a b:2"},
      {"a:50", "b:50, c:50", "a b:1"},  // 0 is better than nothing, once
      {"a:5000, b:2500", "c:1000, d:5000", "a d:5000, b d:2500, a c:1000, b c:500"},
      {"a:2147483647", "b:2147483647", "a b:2147483646"},  // still a score
      {"", "b:10, c:20", "b:10, c:20"},
      {"a:10", "", ""},
  };
  for (const auto& c : cases) {
    Recognizer::Candidates joined = ToCandidates(c.left);
    EXPECT_EQ(BlockAligner().ConcatnateCandidate(ToCandidates(c.right), joined), kSuccess);
    EXPECT_EQ(Text(joined), c.joined);
  }
}

TEST(BlockAligner, KeepsTheBestThirty) {
  Recognizer::Candidates block;
  // 37 and 40 have no common factor, so the 40 scores are all different, from 1000 to 4900, and
  // out of order: 1000, 4700, 4400. The last two numbers record the index, as it is and plus 100.
  for (int32_t i = 0; i < 40; ++i) block.PushBack({u"x", 1000 + i * 37 % 40 * 100, i, 100 + i});
  Recognizer::Candidates joined;
  ASSERT_EQ(BlockAligner().ConcatnateCandidate(block, joined), kSuccess);
  ASSERT_EQ(joined.size(), 30u);
  // The first thirty in their order, not the thirty with the highest scores.
  for (uint32_t i = 0; i < joined.size(); ++i) EXPECT_EQ(joined[i].score, block[i].score);

  std::vector<int32_t> scores;
  for (const auto& left : joined) {
    // All 1200 products, calculated in the same order of operations as in the aligner, so that
    // cutting to an integer gives equal numbers.
    for (const auto& right : block) scores.push_back(right.score / 5000.0 * (left.score / 5000.0) * 5000.0);
  }
  // Sorting through reverse iterators puts the highest first.
  std::sort(scores.rbegin(), scores.rend());
  ASSERT_EQ(BlockAligner().ConcatnateCandidate(block, joined), kSuccess);
  ASSERT_EQ(joined.size(), 30u);
  for (uint32_t i = 0; i < joined.size(); ++i) {
    const auto& candidate = joined[i];
    EXPECT_EQ(candidate.score, scores[i]);
    // The numbers tell which two were joined.
    const int32_t left = block[candidate.spare - 100].score;
    // The stroke count comes from the right candidate and is its index in the block; spare comes
    // from the left one.
    const int32_t right = block[candidate.stroke_count].score;
    EXPECT_EQ(candidate.score, static_cast<int32_t>(right / 5000.0 * (left / 5000.0) * 5000.0));
  }
}

TEST(BlockAligner, ReportsAFullHeap) {
  const auto members = Members({"0-10 a:5000; 20-30 b:5000; 60-70 c:5000", "0-35 d:5000; 55-70 e:5000"});
  MutableArray<BlockAligner::Piece> aligned;
  Result result = kOutOfMemory;
  EXPECT_GT(support::ForEachFailedAllocation([&](int) {
              // A run that failed may have left pieces behind, and Align would append to them.
              aligned.Clear();
              result = BlockAligner().Align(members, aligned);
            }),
            5);
  // Holds the outcome of the last run, which has to succeed.
  EXPECT_EQ(result, kSuccess);
  EXPECT_EQ(Text(aligned), "a b:5000 / d:5000 | c:5000 / e:5000");
}

}  // namespace
}  // namespace kavrin::hwr
