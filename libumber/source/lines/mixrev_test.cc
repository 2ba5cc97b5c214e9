/*
 * Checks which texts come out of the choice among near candidates, with their scores, and what the
 * set of words finds. Compose gives each character a block of its own, joins them to one path and
 * prints the returned paths as text and score. It subtracts 500, ten times the common distance of
 * 50, so that only the differences show.
 */
#include "lines/mixrev.h"

#include <gtest/gtest.h>

#include "common/testsegment.h"
#include "lines/searchtree.h"
#include "lines/testdict.h"

namespace umber {
namespace {

// Characters side by side, each with its best code and perhaps another one that is this much worse.
struct Word {
  std::u16string_view codes, others;
  int32_t difference;
};

// The best texts with their scores, less the mean distance.
std::u16string Compose(const Word& word, int count) {
  constexpr int32_t kDistance = 50;
  const int n = static_cast<int>(word.codes.size());
  TestSegment segment(n, {});
  tagPATHCANDIDATE paths[kMaxMixedPaths];
  paths[0].nChar = n;
  paths[0].nPenalty = 0;
  for (int i = 0; i < n; ++i) {
    segment.Read(i, i, word.codes[i], kDistance);
    if (!word.others.empty() && word.others[i] != ' ') {
      segment.Read(i, i, word.others[i], kDistance + word.difference);
    }
  }
  for (int i = 0; i < n; ++i) paths[0].udSeg[i] = {i, i, 0, segment.matrix.Result(i, i)};
  count = std::min(MIXREV_PostWordComposition({}, paths, 1), count);
  std::u16string text;
  for (int p = 0; p < count; ++p) {
    for (int i = 0; i < n; ++i) {
      const tagBSEGMENT& character = paths[p].udSeg[i];
      text += character.pudResult->udCandList[character.nCandIdx].unCode;
    }
    for (const char c : ":" + std::to_string(paths[p].nScore - 10 * kDistance) + " ") text += static_cast<char16_t>(c);
  }
  return text;
}

TEST(MixRevTest, ChangesOfScriptCost) {
  EXPECT_EQ(Compose({u"abc", u"", 0}, 9), u"abc:0 ");
  EXPECT_EQ(Compose({u"1a1", u"", 0}, 9), u"1a1:40 ");
  EXPECT_EQ(Compose({u"1x1", u"", 0}, 9), u"1x1:0 ");
  EXPECT_EQ(Compose({u"(a)", u"", 0}, 9), u"(a):16 ");
  EXPECT_EQ(Compose({u"(a]", u"", 0}, 9), u"(a]:32 ");
  // Near alternatives compete; the mean distance is counted in tenths.
  EXPECT_EQ(Compose({u"b0b", u" o ", 6}, 2), u"bob:20 b0b:40 ");
  // Being 14 worse in one of three characters makes 140 / 3 = 46 tenths, more than the 40 for two
  // changes of script, so the order turns.
  EXPECT_EQ(Compose({u"b0b", u" o ", 14}, 2), u"b0b:40 bob:46 ");
  EXPECT_EQ(Compose({u"b0b", u" o ", 15}, 1), u"b0b:40 ");
}

TEST(MixRevTest, KnownWordsAreCheaper) {
  const TestDictionary words({u"cab"});
  // The worse letter adds 50 / 3 = 16 and the known word takes off 60, which leaves -44.
  EXPECT_EQ(Compose({u"cob", u" a ", 5}, 2), u"cab:-44 cob:0 ");
}

TEST(SearchTreeTest, RemembersWordsWhileThereIsRoom) {
  tagKTSTREE<9> tree;
  EXPECT_FALSE(tree.Search(u"a"));
  // "abc" takes four nodes with its end, "ab" one more, "abd" and "b" two each: all nine. The
  // second "b" is found and needs none; "xyz" would need four.
  for (const char16_t* word : {u"abc", u"ab", u"abd", u"b", u"b"}) tree.Insert(word);
  tree.Insert(u"xyz");
  for (const char16_t* word : {u"abc", u"ab", u"abd", u"b"}) EXPECT_TRUE(tree.Search(word));
  for (const char16_t* word : {u"", u"a", u"abcd", u"xyz"}) EXPECT_FALSE(tree.Search(word));
}

}  // namespace
}  // namespace umber
