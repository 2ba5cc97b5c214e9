/*
 * Checks the zero-terminated conversions with a few texts written out in four forms, each
 * converted along the listed routes, copying and, where the table names such a function, in place.
 * Further tests cover native 16-bit units, text cut inside a character and the functions for a
 * single code. As the conversions are told no sizes, the blocks they work on are cut to the room
 * they may use.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>

#include "cconv/korean.h"

namespace kavrin::utility::korean {
namespace {

using namespace std::literals;

// A heap block of exactly `room` bytes, so that the sanitizer sees every byte too many.
struct Buffer {
  // Copies `text` without a check, so it must not be longer than `room`.
  explicit Buffer(size_t room, std::string_view text = "") : size(room), bytes(std::make_unique<char[]>(room)) {
    std::ranges::copy(text, bytes.get());
  }
  std::string_view first(size_t n) const { return {bytes.get(), n}; }

  size_t size;
  std::unique_ptr<char[]> bytes;
};

// One text in each form; the terminators are a zero byte and a zero unit.
struct Forms {
  std::string_view ksc;
  std::string_view kssm;
  std::string_view uni;
  std::string_view utf;
};
// The sv literals count their zero bytes, so the comparisons cover the terminators too.
const Forms kForms[] = {
    {"\0"sv, "\0"sv, "\0\0"sv, "\0"sv},
    {"Ink\0"sv, "Ink\0"sv, "\0I\0n\0k\0\0"sv, "Ink\0"sv},
    // A syllable of KS C 5601, one of the extension, a jamo, an ASCII letter.
    {"\xB0\xA1\x81\x41\xA4\xA1z\0"sv, "\x88\x61\x88\x63\x88\x41z\0"sv, "\xAC\x00\xAC\x02\x31\x31\x00z\0\0"sv,
     "\xEA\xB0\x80\xEA\xB0\x82\xE3\x84\xB1z\0"sv},
    {"abcdef\xB0\xA1\0"sv, "abcdef\x88\x61\0"sv, "\0a\0b\0c\0d\0e\0f\xAC\x00\0\0"sv, "abcdef\xEA\xB0\x80\0"sv},
};

using Into = void (*)(const char*, char*);
using InPlace = void (*)(char*);

TEST(KoreanStreams, ConvertBetweenAllForms) {
  const struct {
    const char* name;
    std::string_view Forms::*from;
    std::string_view Forms::*to;
    Into into;
    InPlace in_place;
  } conversions[] = {
      {"KSC to KSSM", &Forms::ksc, &Forms::kssm, KSC2KSSM, KSCtoKSSM},
      {"KSC to UNI", &Forms::ksc, &Forms::uni, KSC2UNI, KSCtoUNI},
      {"KSC to UTF", &Forms::ksc, &Forms::utf, KSC2UTF, KSCtoUTF},
      {"KSSM to KSC", &Forms::kssm, &Forms::ksc, KSSM2KSC, KSSMtoKSC},
      {"KSSM to UNI", &Forms::kssm, &Forms::uni, KSSM2UNI, KSSMtoUNI},
      {"KSSM to UTF", &Forms::kssm, &Forms::utf, KSSM2UTF, KSSMtoUTF},
      {"UNI to KSC", &Forms::uni, &Forms::ksc, UNI2KSC, UNItoKSC},
      {"UNI to KSSM", &Forms::uni, &Forms::kssm, UNI2KSSM, UNItoKSSM},
      {"UNI to UTF", &Forms::uni, &Forms::utf, UNI2UTF, UNItoUTF},
      {"UTF to KSC", &Forms::utf, &Forms::ksc, UTF2KSC, nullptr},
      {"UTF to KSSM", &Forms::utf, &Forms::kssm, UTF2KSSM, nullptr},
      {"UTF to UNI", &Forms::utf, &Forms::uni, UTF2UNI, nullptr},
  };
  for (const auto& c : conversions) {
    for (const Forms& text : kForms) {
      // UTF-8 leads through the wide form on its way to the others, and grows from it in place.
      const bool through_uni = c.from == &Forms::utf;
      // For "Ink" from UTF-8 to KS C 5601 this is 8 bytes, the size of the units, not the 4 of the
      // result.
      const size_t room = through_uni ? std::max((text.*c.to).size(), text.uni.size()) : (text.*c.to).size();
      const Buffer from((text.*c.from).size(), text.*c.from);
      const Buffer to(room);
      c.into(from.bytes.get(), to.bytes.get());
      EXPECT_EQ(to.first((text.*c.to).size()), text.*c.to) << c.name;
      if (c.in_place == nullptr) continue;
      // In the mixed text three characters of three bytes each stand before the z, so the result
      // runs up to 3 bytes ahead of the units. The moved text then ends at 10 + 3 bytes, beyond
      // the 11 of the result.
      const size_t growth = c.in_place == UNItoUTF ? 3 : 0;
      const Buffer both(std::max(room, from.size + growth), text.*c.from);
      c.in_place(both.bytes.get());
      EXPECT_EQ(both.first((text.*c.to).size()), text.*c.to) << c.name << " in place";
    }
  }
}

TEST(KoreanStreams, ConvertNativeUnits) {
  // The nines show that both closing zeros are really written: four units and a terminator make
  // the answer 5, and the sixth unit is zero as well.
  WideChar wide[6] = {9, 9, 9, 9, 9, 9};
  char narrow[] = "a\xB0\xA1\xCA\xA1";
  EXPECT_EQ(KSC2UNI_2(narrow, wide), 5u);
  EXPECT_EQ(std::u16string_view(wide, 6), u"a\uAC00??\0\0"sv);
  char back[8];
  UNI2KSC_2(u"a\uAC00\u00E9", back);
  EXPECT_EQ(back, "a\xB0\xA1??"sv);
}

// Each form treats a cut character in its own way: KS C 5601 gives two question marks, Johab drops
// the lead byte, and UTF-8 drops a single byte but takes two as one unit, here 0xEAB0.
TEST(KoreanStreams, EndAtTheTerminatorOfCutText) {
  const struct {
    const char* name;
    Into convert;
    std::string_view from;
    std::string_view to;
  } cases[] = {
      {"KSC2KSSM", KSC2KSSM, "a\xB0\0"sv, "a??\0"sv},
      {"KSC2UNI", KSC2UNI, "a\xB0\0"sv, "\0a\0?\0?\0\0"sv},
      {"KSSM2KSC", KSSM2KSC, "a\x88\0"sv, "a\0"sv},
      {"KSSM2UNI", KSSM2UNI, "a\x88\0"sv, "\0a\0\0"sv},
      {"UTF2UNI after one byte", UTF2UNI, "a\xEA\0"sv, "\0a\0\0"sv},
      {"UTF2UNI after two bytes", UTF2UNI, "a\xEA\xB0\0"sv, "\0a\xEA\xB0\0\0"sv},
      {"KSSM2KSC of the filler", KSSM2KSC, "\x84\x41\0"sv, "\xA4\xD4\0"sv},
      {"UNI2KSC of Latin letters", UNI2KSC, "\0\xE9\0a\0\0"sv, "??a\0"sv},
  };
  for (const auto& c : cases) {
    const Buffer from(c.from.size(), c.from);
    const Buffer to(c.to.size());
    c.convert(from.bytes.get(), to.bytes.get());
    EXPECT_EQ(to.first(c.to.size()), c.to) << c.name;
  }
  // In place no terminator is written, so the lone lead byte stays.
  const Buffer left(3, "a\x88\0"sv);
  KSSMtoKSC(left.bytes.get());
  EXPECT_EQ(left.first(3), "a\x88\0"sv);
}

// Zero stands for a code that the function does not cover. 0x8863 is syllable 2 with two table
// syllables in front, so its place in the extension is 0 and its code 0x8141. For 0xDEF1 the
// column is 0xF1 - 0x91 + 78 = 174, which makes row 5 * 2 + 1 = 11 and column 80 in it, hence
// 0xACF1.
TEST(KoreanStreams, SingleCodes) {
  const struct {
    const char* name;
    int code;
    int expected;
  } cases[] = {
      {"syllable", KSSMcode(0xB0, 0xA1), 0x8861},
      {"no syllable row", KSSMcode(0xC9, 0xA1), 0},
      {"symbol", KSSMsymbol(0xA2, 0xE2), 'T' << 8 | 'M'},
      {"no symbol row", KSSMsymbol(0xAD, 0xA1), 0},
      {"extension", KSC_code_ALL(0x8863), 0x8141},
      {"extension is not KS C", KSC_code(0x8863), 0},
      {"KS C", KSC_code(0x8861), 0xB0A1},
      {"below the syllables", KSC_code_ALL(0x8860), 0},
      {"Johab symbol", KSCsymbol(0xDEF1), 0xACF1},
      {"beyond the symbols", KSCsymbol(0xDEF2), 0},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.code, c.expected) << c.name;
  }
}

}  // namespace
}  // namespace kavrin::utility::korean
