/*
 * Checks that blocks don't share a verification and that issues are found by the ids they begin
 * with.
 */
#include "ink/inkset.h"

#include <gtest/gtest.h>

namespace kavrin::ink {
namespace {

TEST(InkBlock, CopiesOwnTheirVerification) {
  InkBlock copy;
  {
    InkBlock block;
    block.text = u"a";
    block.segments.deleted.PushBack(3);
    block.verify = std::make_unique<Verify>(5);
    copy = block;
    block.Clear();
    EXPECT_EQ(block.verify, nullptr);
    EXPECT_EQ(block.segments.deleted.size(), 1u);
  }
  // Self-assignment must leave the verification and the text in place.
  copy = *&copy;
  ASSERT_NE(copy.verify, nullptr);
  EXPECT_EQ(copy.verify->GetNumber(), 5);
  EXPECT_EQ(copy.text, u"a");
}

TEST(Verify, FindsTheFirstIssueThatBeginsWithTheIds) {
  Verify verify(1);
  EXPECT_FALSE(verify.IsHaveIssue({}));
  verify.AddIssue({false, {3, 4}, u"tagged", u""});
  verify.AddIssue({true, {3, 4}, u"second", u""});
  // Empty ids match as soon as there is an issue; ids longer than the stored ones, as {3, 4, 5}
  // against {3, 4}, don't.
  const struct {
    Verify::Ids ids;
    bool found;
  } kCases[] = {{{}, true}, {{3}, true}, {{3, 4}, true}, {{4}, false}, {{3, 4, 5}, false}};
  for (const auto& c : kCases) EXPECT_EQ(verify.IsHaveIssue(c.ids), c.found) << c.ids.size();
  // Both issues begin with 3, and the first one, which isn't complete, answers.
  EXPECT_FALSE(verify.IsComplete({3}));
  EXPECT_EQ(verify.GetTaggerComment({3}), u"tagged");

  verify.SetComplete({7}, true);
  EXPECT_TRUE(verify.IsComplete({7}));
  verify.SetVerifierComment({7}, u"seen");
  EXPECT_EQ(verify.GetVerifierComment({7}), u"seen");
  // Two were added, and SetComplete made a third for the unknown id 7.
  EXPECT_EQ(verify.IssueEnd() - verify.IssueBegin(), 3);
}

}  // namespace
}  // namespace kavrin::ink
