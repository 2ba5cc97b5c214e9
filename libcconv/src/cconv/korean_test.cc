/*
 * Compares the string conversions with the C library's iconv, one 16-bit unit or two-byte code at
 * a time over the whole range, and does the same for Johab to KS C 5601. Cases written by hand
 * then pin down what iconv cannot tell: the ASCII likenesses of symbols, cut text, too little room
 * and failed allocations.
 */
#include "cconv/korean.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include <iterator>
#include <string>
#include <string_view>

#include "support/failing_allocator.h"

namespace kavrin::utility::korean {
namespace {

using namespace std::literals;

std::u16string Widen(std::string_view narrow) {
  BasicString<WideChar> wide(u"earlier");
  ConvertKcs5601ToUnicode()(BasicString<char>(narrow), &wide);
  return std::u16string(wide.view());
}

std::string Narrow(std::u16string_view wide) {
  BasicString<char> narrow("earlier");
  ConvertUnicodeToKcs5601()(BasicString<WideChar>(wide), &narrow);
  return std::string(narrow.view());
}

// High byte first, as UTF-16BE wants it. The braces keep the zero byte that an ASCII unit starts
// with.
std::string Pair(int code) { return {static_cast<char>(code >> 8), static_cast<char>(code)}; }

// The C library's converter, with its tables of the published character sets.
class Published {
 public:
  Published(const char* to, const char* from) : converter_(iconv_open(to, from)) {}
  ~Published() { iconv_close(converter_); }

  // Empty when the text has no counterpart.
  std::string operator()(std::string text) {
    char out[16];
    char* in = text.data();
    char* end = out;
    size_t in_left = text.size();
    size_t out_left = sizeof(out);
    // Returns the converter to its initial state, so that a text that failed does not affect the
    // next.
    iconv(converter_, nullptr, nullptr, nullptr, nullptr);
    // Anything but 0 is an error or a count of inexact conversions, and neither makes a
    // counterpart.
    if (iconv(converter_, &in, &in_left, &end, &out_left) != 0) return "";
    return std::string(out, end);
  }

 private:
  iconv_t converter_;
};

// U+3164, the filler, is left out: it narrows to question marks, and its KS C 5601 code widens to
// two spaces.
bool IsHangul(WideChar unit) { return (unit >= 0x3131 && unit <= 0x3163) || (unit >= 0xAC00 && unit <= 0xD7A3); }

TEST(Korean, EveryUnitNarrowsAsPublishedAndComesBack) {
  Published published("CP949", "UTF-16BE");
  // Starts at 1 because a zero unit ends the text.
  for (int unit = 1; unit <= 0xFFFF; ++unit) {
    const std::u16string wide(1, static_cast<WideChar>(unit));
    const bool kept = unit < 0x80 || IsHangul(unit);
    ASSERT_EQ(Narrow(wide), kept ? published(Pair(unit)) : "??") << std::hex << unit;
    if (kept) {
      ASSERT_EQ(Widen(Narrow(wide)), wide) << std::hex << unit;
    }
  }
}

TEST(Korean, EveryPairOfBytesWidensToHangulAsciiOrQuestionMarks) {
  Published published("UTF-16BE", "CP949");
  for (int code = 0x8001; code <= 0xFFFF; ++code) {
    const int trail = code & 0xFF;
    // A zero trail byte would end the text and leave one question mark instead of two.
    if (trail == 0) continue;
    const std::string known = published(Pair(code));
    // The masks undo the sign extension of char. A pair without a counterpart gives 0, which is
    // not Hangul.
    const WideChar unit = known.size() == 2 ? (known[0] & 0xFF) << 8 | (known[1] & 0xFF) : 0;
    const std::u16string wide = Widen(Pair(code));
    if (IsHangul(unit)) {
      ASSERT_EQ(wide, std::u16string(1, unit)) << std::hex << code;
    } else if (code >= 0xA1A1 && code < 0xAD00 && trail >= 0xA1 && trail <= 0xFE) {
      ASSERT_EQ(wide.size(), 2) << std::hex << code;
      ASSERT_TRUE(wide[0] >= ' ' && wide[0] < 127 && wide[1] >= ' ' && wide[1] < 127) << std::hex << code;
    } else {
      ASSERT_EQ(wide, u"??") << std::hex << code;
    }
  }
}

TEST(Korean, EveryJohabCodeConvertsAsPublished) {
  Published unicode("UTF-16BE", "JOHAB");
  Published ksc("CP949", "UTF-16BE");
  constexpr int kFiller = 0x8441;
  for (int code = 0x8400; code <= 0xDEF1; ++code) {
    if ((code & 0xFF) == 0 || code == kFiller) continue;
    std::string text = Pair(code);
    KSSMtoKSC(text.data());
    // A final consonant by itself is the letter too, which the published table knows as an initial only.
    const bool final_only = code >= 0x8441 && code < 0x8460;
    // An empty answer of the first converter passes through the second as empty, so a code unknown
    // to either one expects question marks.
    const std::string expected = final_only ? Narrow(std::u16string(1, kssm2uni(code))) : ksc(unicode(Pair(code)));
    ASSERT_EQ(text, expected.empty() ? "??" : expected) << std::hex << code;
  }
}

// A lead byte takes any nonzero byte behind it, even a space; before a zero or the end it gives
// just one question mark. The full-width comma and full stop have their space behind them, other
// full-width characters in front.
TEST(Korean, Widens) {
  const struct {
    std::string_view narrow;
    std::u16string_view wide;
  } cases[] = {
      {"", u""},
      {"Ink 12~\x7F", u"Ink 12~\x7F"},
      {"a\xB0\xA1z", u"a\uAC00z"},
      {"\x81\x41", u"\uAC02"},
      {"\xA4\xA1", u"\u3131"},
      {"\xA3\xC1\xA3\xDC", u" A \\"},
      {"\xA3\xAC\xA3\xAE\xA3\xA3\xA3\xFE", u", .     "},
      {"\xA1\xA9\xA1\xB0\xA1\xED", u" - \">>"},
      {"\xA2\xE2\xA2\xA1", u"TM  "},
      {"\xA5\xA1\xA5\xB9\xA5\xA3", u" i X  "},
      {"\xA7\xA1\xA7\xEE\xA7\xEF", u"ulSv  "},
      {"\xA4\xD4", u"  "},
      {"\xCA\xA1", u"??"},
      {"\xB0 a", u"??a"},
      {"ab\xB0", u"ab?"},
      {"\xB0", u"?"},
      {"a\0b"sv, u"a"},
      {"\xB0\0b"sv, u"?"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Widen(c.narrow), c.wide) << c.narrow;
  }
}

TEST(Korean, WithoutRoomOnlyWholeCharactersComeOut) {
  const auto narrow = [](std::u16string_view text, size_t room) {
    std::string out(room, '#');
    out.resize(NarrowUnits(text.data(), text.size(), out.data(), room));
    return out;
  };
  const auto widen = [](std::string_view text, size_t room) {
    std::u16string out(room, u'#');
    out.resize(WidenBytes(text.data(), text.size(), out.data(), room));
    return out;
  };
  // The index is the room. At 2 the two bytes of the syllable do not fit behind the a. Widened,
  // the full-width A takes two units and first shows at 4, while the lone lead byte at the end
  // needs only one.
  const std::string narrow_cuts[] = {"", "a", "a", "a\xB0\xA1", "a\xB0\xA1", "a\xB0\xA1??", "a\xB0\xA1??"};
  const std::u16string wide_cuts[] = {u"", u"a", u"a\uAC00", u"a\uAC00", u"a\uAC00 A", u"a\uAC00 A?", u"a\uAC00 A?"};
  for (size_t room = 0; room < std::size(narrow_cuts); ++room) {
    EXPECT_EQ(narrow(u"a\uAC00\u4E00", room), narrow_cuts[room]) << room;
    EXPECT_EQ(widen("a\xB0\xA1\xA3\xC1\xB0", room), wide_cuts[room]) << room;
  }
}

TEST(Korean, WithoutMemoryTheTargetIsEmpty) {
  // Too long to fit without memory.
  const BasicString<char> narrow("\xB0\xA1 and some more");
  const BasicString<WideChar> wide(u"\uAC00 and some more");
  // Each conversion must give its whole result or nothing. The sources are built before, so their
  // allocations are not among those that fail; two failures are expected for the two targets.
  const int failures = support::ForEachFailedAllocation([&](int) {
    BasicString<WideChar> to_wide;
    BasicString<char> to_narrow;
    ConvertKcs5601ToUnicode()(narrow, &to_wide);
    ConvertUnicodeToKcs5601()(wide, &to_narrow);
    EXPECT_TRUE(to_wide.empty() || to_wide == wide);
    EXPECT_TRUE(to_narrow.empty() || to_narrow == narrow);
  });
  EXPECT_EQ(failures, 2);
}

}  // namespace
}  // namespace kavrin::utility::korean
