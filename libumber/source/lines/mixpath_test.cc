/*
 * Checks the ranking of texts through MIXPATH_Matrix2Res and the box penalties through
 * MIXPATH_SearchPaths. Words are built from lists of first block, last block, code and distance,
 * so each expected order can be worked out by hand.
 */
#include "lines/mixpath.h"

#include <gtest/gtest.h>

#include "common/testsegment.h"

namespace umber {
namespace {

// All texts, "ab|ac".
std::u16string ReadLine(std::initializer_list<TestSegment> line, int max = 20, int candidates = 3) {
  tagKAVRC rc{};
  rc.nRecogMode = kUnicodeOutput;
  rc.nCandidate = candidates;
  // Room for four words; max must not exceed the 20 results below.
  tagMATRIXLST words[4];
  int count = 0;
  for (const TestSegment& word : line) words[count++] = word.matrix;
  tagKAVRESULT results[20];
  const int written = MIXPATH_Matrix2Res(rc, words, count, results, max);
  std::u16string text;
  for (int k = 0; written > 0 && k < results[0].nCand; ++k) {
    if (k > 0) text += u'|';
    for (int i = 0; i < written; ++i) {
      const char16_t code = results[i].udCandList[k].unCode;
      // Code 0 fills up texts that are shorter than the longest one.
      if (code != 0) text += code;
    }
  }
  return text;
}

TEST(MixPathTest, RanksTheTextsOfALine) {
  // The scores are 500 for "ab" and 530 for "k", in the other word 500 and 510. So "w" comes in
  // first with a loss of 10, then "k" with 30.
  const TestSegment ab(2, {{0, 0, 'a', 50}, {1, 1, 'b', 50}, {0, 1, 'k', 53}});
  const TestSegment xy(2, {{0, 0, 'x', 50}, {1, 1, 'y', 50}, {0, 1, 'w', 51}});
  const TestSegment scribble(1, {});
  EXPECT_EQ(ReadLine({ab}), u"ab|k");
  // Only the word changes that loses least by it.
  EXPECT_EQ(ReadLine({ab, xy}), u"ab xy|ab w|k w");
  EXPECT_EQ(ReadLine({ab, xy}, 20, 1), u"ab xy");
  // The space takes one of the four results, so the "y" is cut off.
  EXPECT_EQ(ReadLine({ab, xy}, 4, 1), u"ab x");
  EXPECT_EQ(ReadLine({scribble, ab, scribble}, 20, 1), u"ab");
  // Blocks 1 and 3 have no reading and divide the word, but its parts join without spaces.
  EXPECT_EQ(ReadLine({{5, {{0, 0, 'a', 50}, {2, 2, 'b', 50}, {4, 4, 'c', 50}}}}), u"abc");
  EXPECT_EQ(ReadLine({scribble}), u"");
}

TEST(MixPathTest, HangulInPieces) {
  const auto read = [](int32_t syllable) {
    return ReadLine({{2, {{0, 0, '1', 45}, {1, 1, 'H', 45}, {0, 1, u'개', syllable}}}}, 20, 1);
  };
  // The score of 600 is within the limit of 690 and drops to just below that of the pieces; 700 in
  // the next case is beyond it.
  EXPECT_EQ(read(60), u"개");
  EXPECT_EQ(read(70), u"1H");  // too bad to be promoted
}

TEST(MixPathTest, BoxesSayWhetherCharactersStandApart) {
  const struct {
    const char* name;
    tagKAVRECT before, box;  // top, left, right, bottom
    char16_t code_before, code;
    int32_t penalty;
  } cases[] = {
      {"side by side", {0, 0, 40, 50}, {0, 50, 90, 50}, 'a', 'b', 0},
      {"half over each other", {0, 0, 40, 50}, {0, 20, 60, 50}, 'a', 'b', 20},
      {"a small letter that is none by nature", {0, 0, 40, 50}, {30, 50, 60, 40}, 'a', 'B', 20},
      {"a comma", {0, 0, 40, 50}, {40, 50, 56, 55}, 'a', ',', 0},
      {"a stem close to a vowel", {0, 0, 40, 50}, {0, 42, 44, 50}, u'가', 'l', 15},
      {"farther", {0, 0, 40, 50}, {0, 46, 48, 50}, u'가', 'l', 7},
      {"an い in pieces", {0, 0, 30, 50}, {5, 45, 55, 35}, u'し', 'l', 30},
      {"a digit behind し", {0, 0, 30, 50}, {0, 45, 55, 50}, u'し', '1', 0},
      {"a syllable that is complete", {0, 0, 40, 50}, {0, 42, 44, 50}, u'각', 'l', 0},
  };
  for (const auto& c : cases) {
    TestSegment word(2, {{0, 0, c.code_before, 50}, {1, 1, c.code, 50}});
    // The boxes are set by hand before the search, which reads them from the best candidates.
    word.matrix.Result(0, 0)->udCandList[0].udRect = c.before;
    word.matrix.Result(1, 1)->udCandList[0].udRect = c.box;
    tagPATHCANDIDATE paths[kMaxMixedPaths];
    // No character covers both blocks, so there is just one path.
    ASSERT_EQ(MIXPATH_SearchPaths(word.matrix, {0, 1}, paths), 1);
    EXPECT_EQ(paths[0].nPenalty, c.penalty) << c.name;
  }
}

}  // namespace
}  // namespace umber
