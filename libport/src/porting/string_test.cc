/*
 * Checks strings of char and WideChar: the closing zero, short text kept without the heap,
 * joining, cutting, formatting and splitting. FailingAllocator shows what remains when memory runs
 * out; a string must still be whole and end in a zero then.
 */
#include "porting/string.h"

#include <gmock/gmock.h>

#include <string>

#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin {
namespace {

TEST(StringTest, HoldsTextWithAZeroBehind) {
  String text("abc");
  EXPECT_EQ(text.size(), 3u);
  // 23 characters and 32 spare ones.
  EXPECT_EQ(String("a longer text than that").capacity(), 23u + 32u);

  // The zero stands after every change, at each capacity.
  WideString wide;
  EXPECT_EQ(wide.CStr()[0], u'\0');
  for (uint32_t n = 1; n < 200; ++n) {
    wide.PushBack(u'x');
    ASSERT_EQ(Memory::StrLen(wide.CStr()), n);
  }
  wide.Resize(34, u'y');
  EXPECT_EQ(Memory::StrLen(wide.CStr()), 34u);
  wide.Erase(wide.begin());
  EXPECT_EQ(Memory::StrLen(wide.CStr()), 33u);

  text = nullptr;
  EXPECT_TRUE(text.empty());
  EXPECT_TRUE(String(nullptr).empty());
}

// Lengths on both sides of the longest text that needs no heap.
TEST(StringTest, CopiesAndMovesAreIndependent) {
  const std::string letters = "abcdefghijklmnopqrst";
  for (size_t m = 0; m < letters.size(); ++m) {
    for (size_t n = 0; n < letters.size(); ++n) {
      const String::View a = String::View(letters).substr(0, m);
      const String::View b = String::View(letters).substr(letters.size() - n);
      // one ends up as b, copy as a and two as b again, independent of each other. moved gave its
      // text away but can still be added to, so it holds just y.
      String one(a), two(b);
      one.Swap(two);
      String copy(one);
      String moved(std::move(one));
      one = copy;
      copy = two;
      two = std::move(moved);
      one += 'x';
      moved += 'y';
      EXPECT_EQ(std::string(one.CStr()) + '|' + copy.CStr() + '|' + two.CStr() + '|' + moved.CStr(),
                std::string(b) + "x|" + std::string(a) + '|' + std::string(b) + "|y");
    }
  }
}

TEST(StringTest, ShortTextNeedsNoHeap) {
  support::FailingAllocator exhausted(1, true);
  // Seven units fit without the heap; eight don't, and the failed allocation leaves an empty
  // string.
  EXPECT_EQ(WideString(u"letters") + u"", u"letters");
  EXPECT_EQ(WideString(u"eight..."), u"");
}

TEST(StringTest, JoinsAndCuts) {
  const String text = String("ab") + "cd";
  EXPECT_EQ(text, "abcd");
  // A length past the end is cut to what is there; a start at or past the end, 4 or 5, gives an
  // empty piece.
  const struct {
    size_t pos, length;
    const char* piece;
  } kCases[] = {{2, 100, "cd"}, {1, 2, "bc"}, {4, 1, ""}, {5, 1, ""}, {0, 0, ""}};
  for (const auto& c : kCases) EXPECT_EQ(text.SubStr(c.pos, c.length), c.piece) << c.pos << ' ' << c.length;
}

TEST(StringTest, Formats) {
  String text("old");
  EXPECT_EQ(text.Format("%s=%d", "a", 5), "a=5");
  // The text is cut to 999 characters, however wide the field.
  EXPECT_EQ(text.Format("%1500d", 1).size(), 999u);
  const char* const no_format = nullptr;
  EXPECT_EQ(text.Format(no_format), "");
}

TEST(StringTest, SplitsAtADelimiter) {
  // Empty pieces are dropped, so ",a,,b," gives two tokens. The array is used again for each case,
  // so Tokenize must clear it.
  const struct {
    const char* text;
    const char* tokens;
  } kCases[] = {{",a,,b,", "a|b|"}, {"", ""}, {",,", ""}, {"whole", "whole|"}, {"a,bc", "a|bc|"}};
  MutableArray<String> tokens;
  for (const auto& c : kCases) {
    Tokenize(String(c.text), ',', &tokens);
    String joined;
    for (const String& token : tokens) joined += token + "|";
    EXPECT_EQ(joined, c.tokens) << c.text;
  }
}

TEST(StringTest, StaysWholeWithoutMemory) {
  const std::string long_text(100, 'x');
  const int failures = support::ForEachFailedAllocation([&](int n) {
    support::LogRecorder log;
    String text("abc");
    const bool appended = text.Append(long_text);
    // Append adds the whole text or nothing.
    EXPECT_EQ(text.size(), 3 + (appended ? 100 : 0)) << n;
    EXPECT_EQ(Memory::StrLen(text.CStr()), text.size());
    const String sum = text + "d";
    EXPECT_TRUE(sum.empty() || sum.size() >= text.size());
    EXPECT_EQ(Memory::StrLen(sum.CStr()), sum.size());
    text = long_text.c_str();
    EXPECT_EQ(Memory::StrLen(text.CStr()), text.size());
  });
  EXPECT_GE(failures, 2);
}

}  // namespace
}  // namespace kavrin
