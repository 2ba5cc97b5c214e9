/*
 * Feeds lists written as text to Combine and compares the result as text. One test covers adding,
 * halving, order and length; the other covers input that is refused.
 */
#include "hwr/multi_recognizer/combiner.h"

#include <gtest/gtest.h>

#include "hwr/multi_recognizer/testblocks.h"

namespace kavrin::hwr {
namespace {

BlockAligner::Piece ToPiece(std::initializer_list<std::string_view> lists) {
  BlockAligner::Piece piece;
  for (const std::string_view list : lists) piece.PushBack(ToCandidates(list));
  return piece;
}

TEST(Combiner, RanksWhatMoreRecognizersPropose) {
  std::string forty, thirty;
  // Forty texts score 10 to 400. Halved and cut to the best thirty, they run from t40:200 down to
  // t11:55.
  for (int i = 1; i <= 40; ++i) forty += 't' + std::to_string(i) + ':' + std::to_string(i * 10) + ", ";
  for (int i = 40; i > 10; --i) thirty += 't' + std::to_string(i) + ':' + std::to_string(i * 5) + ", ";
  // Drops the last comma and space, which the joined result doesn't have.
  thirty.resize(thirty.size() - 2);

  const struct {
    std::initializer_list<std::string_view> lists;
    std::string_view fused;
  } cases[] = {
      {{"x:4000, y:3000", "y:2000, z:1000"}, "y:2500, x:2000, z:500"},
      {{"a:2500, b:1000", "a:1", "b:1000, a:0"}, "a:1250, b:1000"},
      {{"a:1"}, "a:0"},
      {{"a:1, b:1", "a:1"}, "a:1, b:0"},  // what merged takes nobody's place
      {{"a:0, b:-5", ""}, ""},
      {{"a:5000", "b:2147483647"}, "b:1073741823, a:2500"},
      {{"a:2147483647", "a:2147483647"}, "a:1073741823"},
      {{forty}, thirty},
  };
  for (const auto& c : cases) {
    MutableArray<BlockAligner::Piece> aligned;
    aligned.PushBack(ToPiece(c.lists));
    MutableArray<Recognizer::Candidates> fused;
    // Three lists from before, which Combine has to replace by one.
    fused.Resize(3);
    EXPECT_EQ(Combiner().Combine(aligned, fused), kSuccess);
    EXPECT_EQ(Join(fused, " | "), c.fused);
  }
}

TEST(Combiner, RefusesUnequalPieces) {
  // No pieces, a piece without lists, and pieces of two and three lists.
  const std::initializer_list<std::initializer_list<std::initializer_list<std::string_view>>> cases = {
      {}, {{}}, {{"a:1", "b:1"}, {"a:1", "b:1", "c:1"}}};
  for (const auto& pieces : cases) {
    MutableArray<BlockAligner::Piece> aligned;
    for (const auto& lists : pieces) aligned.PushBack(ToPiece(lists));
    MutableArray<Recognizer::Candidates> fused;
    // Must still be there after the refusal.
    fused.PushBack(ToCandidates("old:7"));
    EXPECT_EQ(Combiner().Combine(aligned, fused), kFailed);
    EXPECT_EQ(Join(fused, " | "), "old:7");
  }
}

}  // namespace
}  // namespace kavrin::hwr
