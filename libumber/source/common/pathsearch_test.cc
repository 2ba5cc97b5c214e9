/*
 * Feeds the path search small hand-made matrices and compares the text that comes out. Each entry
 * of a segment gives its first and last block, a code and a distance. Whole lines go through
 * ReadLine, while the hard search and the scoring of lone Hangul letters are called directly.
 */
#include "common/pathsearch.h"

#include <gtest/gtest.h>

#include "common/testsegment.h"

namespace umber {
namespace {

// The arrays set the limits: at most four segments in a line, and max no larger than 20.
std::u16string ReadLine(std::initializer_list<TestSegment> line, int max = 20, uint32_t mode = kUnicodeOutput) {
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  tagMATRIXLST segments[4];
  int count = 0;
  for (const TestSegment& segment : line) segments[count++] = segment.matrix;
  tagKAVRESULT results[20];
  return FirstCodes(results, WORD_MATRIX2RCRESULT(rc, segments, count, results, max));
}

TEST(PathSearch, ChoosesTheSplit) {
  EXPECT_EQ(ReadLine({{2, {{0, 0, 'a', 100}, {1, 1, 'b', 100}, {0, 1, 'k', 300}}}}), u"ab");
  EXPECT_EQ(ReadLine({{2, {{0, 0, 'a', 100}, {1, 1, 'b', 100}, {0, 1, 'k', 60}}}}), u"k");
  // Nearly equal: fewer characters.
  EXPECT_EQ(ReadLine({{2, {{0, 0, 'a', 100}, {1, 1, 'b', 100}, {0, 1, 'k', 101}}}}), u"k");
  // Distances aren't simply added: a and b sum to 200, yet k loses at 102. It wins at 101, just
  // above their mean of 100.
  EXPECT_EQ(ReadLine({{2, {{0, 0, 'a', 100}, {1, 1, 'b', 100}, {0, 1, 'k', 102}}}}), u"ab");
  // No entry starts at block 1, so the excellent x leads nowhere and the poor pair is the only
  // whole path.
  EXPECT_EQ(ReadLine({{3, {{0, 1, 'a', 3000}, {2, 2, 'b', 4900}, {0, 0, 'x', 10}}}}), u"ab");
  // Without a dictionary nothing else confirms Bopomofo.
  EXPECT_EQ(ReadLine({{1, {{0, 0, u'ㄅ', 100}}}}, 20, kBopomofoMode), u"ㄅ");
}

TEST(PathSearch, LeavesOutWhatCantBeRead) {
  const TestSegment word = {2, {{0, 0, 'a', 100}, {1, 1, 'b', 100}}};
  const TestSegment scribble = {2, {{0, 1, 'x', kUnread}}};
  EXPECT_EQ(ReadLine({word, word, word}), u"ab ab ab");
  EXPECT_EQ(ReadLine({word, scribble, word}), u"ab ab");
  EXPECT_EQ(ReadLine({scribble, word, scribble}), u"ab");
  EXPECT_EQ(ReadLine({scribble}), u"");
  // Scribbles within a word; what stands behind them is read as if it stood alone.
  EXPECT_EQ(ReadLine({{5, {{0, 0, 'a', 50}, {2, 3, 'k', 50}, {2, 2, 'l', 400}, {3, 3, 'c', 400}}}}), u"ak");
  // Every block belongs to something, but the three don't fit together.
  EXPECT_EQ(ReadLine({{5, {{0, 1, 'a', 50}, {1, 2, 'b', 60}, {3, 4, 'k', 50}, {3, 3, 'l', 90}, {4, 4, 'c', 90}}}}),
            u"ak");
  // The space takes up a result too: a, b, space, a. With three it would come last, and is
  // dropped.
  EXPECT_EQ(ReadLine({word, word}, 4), u"ab a");
  EXPECT_EQ(ReadLine({word, word}, 3), u"ab");
}

// Beginnings look so much better than any whole path that the search never gets to one.
TEST(PathSearch, BadLastBlock) {
  TestSegment segment(30, {});
  for (int s = 0; s < 30; ++s) {
    for (int e = s; e < std::min(s + 6, 30); ++e) segment.Read(s, e, 'a', e == 29 ? 4900 : 10 * (29 - e));
  }
  tagPATHCANDIDATE paths[kMaxPaths];
  ASSERT_EQ(WORD_FindNthPath({}, segment.matrix, {0, 29}, paths), 1);
  // The characters must cover blocks 0 to 29 without gap or overlap, so each starts right behind
  // the one before.
  int next = 0;
  for (int i = 0; i < paths[0].nChar; ++i) {
    EXPECT_EQ(paths[0].udSeg[i].nStart, next);
    next = paths[0].udSeg[i].nEnd + 1;
  }
  EXPECT_EQ(next, 30);
}

TEST(PathSearch, LoneHangulLetters) {
  const struct {
    std::u16string_view codes;
    int32_t score;
  } cases[] = {
      {u"ㅡㅡ;", 1000}, {u"ㅋㅋ", 1000}, {u"가나", 1000},       {u"ㅋ가", 1395},
      {u"ㅜ.ㅜ", 1946}, {u"가ㅋ", 1395}, {u"가ㅋㅋ가가", 1020}, {u"가ㅏ", 1395},
  };
  for (const auto& c : cases) {
    // Set anew for each case, since a score left from an earlier one could turn a later answer
    // into kWorstScore.
    int32_t floor = kWorstScore;
    EXPECT_EQ(CalcJasoEmoPath(c.codes, 1000, &floor), c.score) << &c - cases;
  }
  // The same text scored 1395 above, which doesn't reach 1300.
  int32_t floor = 1300;
  EXPECT_EQ(CalcJasoEmoPath(u"ㅋ가", 1000, &floor), kWorstScore);
  EXPECT_EQ(CheckEmoticonSet(u"(^^)"), 1);
  EXPECT_EQ(CheckEmoticonSet(u"^^^"), -1);
}

}  // namespace
}  // namespace umber
