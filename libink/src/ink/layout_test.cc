/*
 * Checks how blocks are divided into words and lines and how lines are put together. Ink is
 * written as text: numbers joined by commas are a point, a bare bar closes a stroke, and a bar
 * with a number is a mark with those bits, so 17 ends both stroke and line. Results are compared
 * in the same notation.
 */
#include "ink/testsample.h"

namespace kavrin::ink {
namespace {

TEST(InkBlock, PartsWordsAtBlanksAndLineFeeds) {
  InkBlock block = Sample(u"to  b\na", "1,1 | 2,2 | 3,3 | 4,4 | 5,5 |", {{0}, {2, 1}, {3}, {4}});
  block.MakeWord();
  std::string words;
  for (const auto& word : block.words) {
    for (const int32_t key : word) words += std::to_string(key) + " ";
    words += "/ ";
  }
  // The second character has pieces 2 and 1, and the lower one gives its key.
  EXPECT_EQ(words, "0 1 / 3 / 4 / ");
  // The words have 2, 1 and 1 characters; numbers before or beyond the text give 0 and 3.
  const std::pair<int32_t, int32_t> kWords[] = {{-1, 0}, {0, 0}, {1, 0}, {2, 1}, {3, 2}, {4, 3}, {99, 3}};
  for (const auto& [character, word] : kWords) EXPECT_EQ(block.GetWordIndex(character), word) << character;
  EXPECT_EQ(InkBlock().GetWordIndex(3), 0);

  EXPECT_TRUE(block.IsCorrectSegment());
  block.attrib = 2;
  EXPECT_FALSE(block.IsCorrectSegment());
  block.attrib = 0;
  // Five units now face four segments.
  block.text += u'x';
  EXPECT_FALSE(block.IsCorrectSegment());
}

TEST(InkBlock, EndsLinesWhereWritingStartsAgainAtTheLeft) {
  const struct {
    const char16_t* text;
    const char* ink;
    std::initializer_list<std::initializer_list<uint32_t>> characters;
    const char* marked;
  } kCases[] = {
      {u"ab\nc", "10,1 | 20,1 | 5,9 |", {{0}, {1}, {2}}, "10,1 | 20,1 |17 5,9 |17"},
      // The dot of the first character is written last.
      {u"ib\nc", "10,5 | 20,1 | 10,1 | 5,9 |", {{0, 2}, {1}, {3}}, "10,5 | 20,1 | 10,1 |17 5,9 |17"},
      // A character without points is nowhere.
      {u"abc", "10,1 || 20,1 |", {{0}, {1}}, "10,1 | | 20,1 |17"},
      {u"a", "10,1 | 5,1", {{0}}, "10,1 | 5,1 |16"},
  };
  for (const auto& c : kCases) {
    InkBlock block;
    block.text = c.text;
    block.trace = Ink(c.ink);
    (void)block.segments.UpdateAttributeInfo(block.trace);
    // The pieces must be known by now, as the keys are looked up among them.
    for (const auto& keys : c.characters) {
      Segment segment;
      (void)block.segments.info.GetSegment(Keys(keys), &segment);
      block.segments.PushBack(segment);
    }
    (void)block.segments.UpdateSegmentInfo(block.text);
    // One character alone fails, though its trace is still marked at the end.
    EXPECT_EQ(block.LineSegmentationByCharacterSegment(), c.characters.size() > 1 ? kSuccess : kFailed);
    EXPECT_EQ(Text(block.trace), c.marked);
  }
}

// A single line isn't even moved to 1,1, and lines without points take no room.
TEST(InkBlock, PutsLinesSideBySide) {
  const struct {
    const char *ink, *joined;
  } kCases[] = {
      {"5,5 9,9 |", "5,5 9,9 |"},
      {"5,5,3 9,9 |17 100,100,3 | 102,104 |17", "1,1,3 5,5 |17 55,1 | 57,5 |17"},
      {"5,5 9,15 |17 7,40 |17 7,80 |17", "1,1 5,11 |17 55,6 |17 105,6 |17"},
      {"|17 5,5 |17", "|17 1,1 |17"},
      {"|16 |16", "|16 |16"},
  };
  for (const auto& c : kCases) {
    InkBlock block;
    block.trace = Ink(c.ink);
    EXPECT_EQ(block.MakeOneLine(), 1);
    EXPECT_EQ(Text(block.trace), c.joined);
  }
}

TEST(InkBlock, TakesFurtherLines) {
  const InkBlock first = Sample(u"ab", "5,5 | 9,9 |", {{0}, {1}});
  const InkBlock second = Sample(u"c", "50,50,3 |4 60,60 |", {{0, 1}});
  InkBlock page;
  EXPECT_EQ(page.AddLine(first), 1);
  EXPECT_EQ(Text(page.trace), "1,1 | 5,5 |");
  page.AddLine(second);
  // The page reaches down to y 5, so the new line starts 20 below, at 25.
  EXPECT_EQ(Text(page.trace), "1,1 | 5,5 |17 1,25 |4 11,35 |17");
  EXPECT_TRUE(page.text == u"ab\nc");
  EXPECT_TRUE(page.IsCorrectSegment());
  page.AddLine(page);
  EXPECT_TRUE(page.IsCorrectSegment());
  hwr::Trace ink;
  EXPECT_EQ(page.GetTrace({5, 1}, &ink), kSuccess);
  // The copied page starts at 35 + 20 = 55, which is 54 lower than before, so 25 becomes 79.
  EXPECT_EQ(Text(ink), "1,79 | 1,79 11,89 |17");

  // Without pieces, closed strokes or points.
  InkBlock bare;
  bare.text = u"x";
  bare.trace = Ink("5,5 | 6,6");
  bare.AddLine(second);
  EXPECT_EQ(Text(bare.trace), "5,5 | 6,6 |17 1,26 |4 11,36 |17");
  EXPECT_EQ(bare.segments.info.size(), 4u);
  // The open stroke at 6,6 becomes a piece when it is closed, so the new pieces start at 2.
  EXPECT_EQ(bare.segments[0].pieces, Keys({2, 3}));
  bare.trace = Ink("|");
  bare.AddLine(second);
  // Without points there is no bottom to go below, so the line keeps its coordinates.
  EXPECT_EQ(Text(bare.trace), "|17 50,50 |4 60,60 |17");
}

}  // namespace
}  // namespace kavrin::ink
