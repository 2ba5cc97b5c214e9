/*
 * Checks the memory and text functions mostly by tables of cases, with narrow and wide versions
 * side by side for comparing. FailingAllocator makes allocations fail and LogRecorder catches what
 * is logged about it.
 */
#include "porting/memory.h"

#include <gmock/gmock.h>

#include <cstdint>
#include <string>

#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin {
namespace {

TEST(MemoryTest, LogsAndAnswersNullForWhatItCannotGive) {
  const struct {
    void* (*allocate)();
    const char* code;
  } kCases[] = {
      {[] { return Memory::Allocate(0); }, "Error Code:0x00000002\n"},
      {[] { return Memory::Allocate(8); }, "Error Code:0x00000005\n"},
      {[] { return Memory::AllocateArray(SIZE_MAX / 2, 4); }, "Error Code:0x00000005\n"},
  };
  for (const auto& c : kCases) {
    support::FailingAllocator exhausted(1, true);
    support::LogRecorder log;
    EXPECT_EQ(c.allocate(), nullptr);
    EXPECT_EQ(log.Count(c.code), 1) << c.code;
    // One line for each failure: an overflow in AllocateArray mustn't go on to log again in
    // Allocate.
    EXPECT_EQ(log.lines().size(), 1u);
  }
  Memory::Deallocate(nullptr);
}

TEST(MemoryTest, NewOfAFrameworkClassAnswersNull) {
  struct Object : BuiltinBase {
    int value = 7;
  };
  support::FailingAllocator exhausted(1);
  // Since the new of BuiltinBase answers null instead of throwing, the constructor is skipped and
  // value isn't written through a null pointer.
  EXPECT_EQ(new Object, nullptr);
  Object* object = new Object;
  ASSERT_NE(object, nullptr);
  delete object;
}

int Sign(int x) { return (x > 0) - (x < 0); }

TEST(MemoryTest, Compares) {
  const struct {
    std::string a, b;
    size_t n;
    int narrow, wide;  // signs
  } kCases[] = {
      {"abc", "abd", 2, 0, 0},
      {"abd", "abc", 3, 1, 1},
      {"", "x", 0, 0, 0},
      {"\x80", "A", 1, -1, 1},  // bytes are signed, 16-bit units aren't
      {std::string("a\0b", 3), std::string("a\0c", 3), 3, -1, -1},
  };
  for (const auto& c : kCases) {
    std::u16string a, b;
    // Through unsigned char, so that 0x80 becomes 0x0080 and not 0xFF80 where char is signed.
    for (unsigned char x : c.a) a += x;
    for (unsigned char x : c.b) b += x;
    EXPECT_EQ(Sign(Memory::StrNCmp(c.a.c_str(), c.b.c_str(), c.n)), c.narrow) << c.a;
    EXPECT_EQ(Sign(Memory::StrNCmp(a.c_str(), b.c_str(), c.n)), c.wide) << c.a;
  }
  EXPECT_EQ(Memory::StrCmp("abc", "abcd"), 0);
  EXPECT_EQ(Memory::StrCmp("", "x"), 0);
  EXPECT_EQ(Memory::StrCmp("abd", "abc"), 1);
  EXPECT_EQ(Memory::StrCmp(u"abc", u"abcd"), 0);
  // The whole difference, 43935, comes back; 16 signed bits couldn't hold it.
  EXPECT_EQ(Memory::StrCmp(u"\uAC00", u"a"), 0xAC00 - 'a');
}

TEST(MemoryTest, ChangesCaseOfAsciiUpToTheCountOrTheZero) {
  const struct {
    std::u16string text;
    size_t n;
    std::u16string upper;
  } kCases[] = {
      {u"abc\uAC00", 2, u"ABc\uAC00"},
      {u"abc\uAC00", 10, u"ABC\uAC00"},
      {u"z\u00E9[`{", 10, u"Z\u00E9[`{"},
      {std::u16string(u"a\0b", 3), 3, std::u16string(u"A\0b", 3)},
  };
  for (const auto& c : kCases) {
    std::u16string text = c.text;
    Memory::StrUpr(text.data(), c.n);
    EXPECT_EQ(text, c.upper);
    // Brings the text back, as the cases have no capitals to begin with.
    Memory::StrLwr(text.data(), c.n);
    EXPECT_EQ(text, c.text);
  }
  char bytes[] = "aZ\xC1";
  Memory::StrUpr(bytes, 3);
  EXPECT_STREQ(bytes, "AZ\xC1");
}

TEST(MemoryTest, FormatsWideText) {
  // The argument of %s is narrow text although the format is wide. Size counts the closing zero:
  // with 5, four letters of eight remain.
  const struct {
    const WideChar* format;
    const char* argument;
    size_t size;
    std::u16string text;
  } kCases[] = {
      {u"<%s>", "abc", 32, u"<abc>"},
      {u"%s", "abcdefgh", 5, u"abcd"},
      {u"\uAC00 %s", "\xB0\xA1\xB0\xA2", 32, u"\uAC00 \uAC00\uAC01"},
      {u"%s", "a\xB0\xA1", 3, u"a?"},  // the cut splits a character
      {u"%s", "abc", 1, u""},
  };
  for (const auto& c : kCases) {
    std::u16string buffer(c.size, u'x');
    EXPECT_EQ(Memory::SNPrintF(buffer.data(), c.size, c.format, c.argument), 0);
    ASSERT_NE(buffer.find(u'\0'), buffer.npos);
    EXPECT_EQ(buffer.c_str(), c.text);
  }
  WideChar untouched = u'x';
  EXPECT_EQ(Memory::SNPrintF(&untouched, 0, u"abc"), 0);
  EXPECT_EQ(untouched, u'x');

  support::FailingAllocator exhausted(1, true);
  EXPECT_EQ(Memory::SNPrintF(&untouched, 1, u"abc"), 0);
  // Even without memory the buffer ends up as an empty text.
  EXPECT_EQ(untouched, u'\0');
}

}  // namespace
}  // namespace kavrin
