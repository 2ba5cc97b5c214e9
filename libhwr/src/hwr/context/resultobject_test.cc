/*
 * Builds blocks from lists of texts, pushes them into a result and compares the shape of its lines
 * as a short string. One test walks through the order in which lines and blocks are refused,
 * opened and cleared. The other repeats a single push under failing allocations and expects the
 * block to be stored with its text or not at all.
 */
#include "hwr/context/resultobject.h"

#include <gtest/gtest.h>

#include <string>

#include "support/failing_allocator.h"

namespace kavrin::hwr {
namespace {

ResultObject::Block MakeBlock(std::initializer_list<const WideChar*> texts) {
  ResultObject::Block block;
  for (const WideChar* text : texts) block.candidates.PushBack(text);
  return block;
}

// "2 0 1": the number of blocks in each line.
std::string Lines(const ResultObject& result) {
  std::string text;
  for (const auto& line : result.lines()) text.append(text.empty() ? "" : " ").append(std::to_string(line.size()));
  return text;
}

TEST(ResultObject, BlocksOpenTheFirstLineAndPushLineTheOthers) {
  ResultObject result;
  EXPECT_EQ(result.PushLine(), kFailed);
  EXPECT_EQ(result.PushBlock(MakeBlock({})), kInvalidArgument);
  // The first text decides: an empty one makes the block count as one without text, although "a"
  // follows.
  EXPECT_EQ(result.PushBlock(MakeBlock({u"", u"a"})), kInvalidArgument);
  EXPECT_EQ(Lines(result), "");
  EXPECT_EQ(result.PushBlock(MakeBlock({u"a", u"b"})), kSuccess);
  EXPECT_EQ(result.PushBlock(MakeBlock({u"c"})), kSuccess);
  EXPECT_EQ(result.PushLine(), kSuccess);
  EXPECT_EQ(result.PushLine(), kSuccess);
  EXPECT_EQ(result.PushBlock(MakeBlock({u"d"})), kSuccess);
  EXPECT_EQ(Lines(result), "2 0 1");
  EXPECT_EQ(result.lines()[0][0].candidates[1], u"b");
  result.Clear();
  EXPECT_EQ(Lines(result), "");
  result.max_candidates = 2;
  // Three texts against a limit of 2: "c" is dropped and the push still succeeds.
  EXPECT_EQ(result.PushBlock(MakeBlock({u"a", u"b", u"c"})), kSuccess);
  EXPECT_EQ(result.lines()[0][0].candidates.size(), 2u);
}

TEST(ResultObject, WithoutMemoryABlockIsWholeOrMissing) {
  const int failures = support::ForEachFailedAllocation([&](int n) {
    ResultObject::Block block = MakeBlock({u"text"});
    // The failing allocation may already have hit MakeBlock, which leaves no text to push.
    if (block.candidates.empty()) return;
    ResultObject result;
    const Result code = result.PushBlock(std::move(block));
    EXPECT_EQ(Lines(result), code == kSuccess ? "1" : "") << n;
    EXPECT_TRUE(code == kSuccess || code == kOutOfMemory) << n;
    if (code != kSuccess) return;
    EXPECT_EQ(result.lines()[0][0].candidates[0], u"text") << n;
  });
  // Keeps the test from passing when hardly an allocation was made to fail.
  EXPECT_GT(failures, 2);
}

}  // namespace
}  // namespace kavrin::hwr
