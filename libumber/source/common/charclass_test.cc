/*
 * Checks how single letters change case and which codes a request lets through. Admitted builds an
 * otherwise zeroed request from a mode, a language and an option, and returns the codes that pass
 * both filters in their input order, so that each case compares whole strings. The user set is
 * global state that outlives a test, so the last test empties it again before it ends.
 */
#include "common/charclass.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

TEST(CharClass, CasesOfLetters) {
  for (const std::u16string_view pair : {u"aA", u"zZ", u"éÉ", u"ÿŸ", u"ăĂ", u"ķĶ", u"ňŇ", u"żŻ", u"ơƠ", u"ưƯ", u"ỹỸ"}) {
    EXPECT_EQ(ToUpper(pair[0]), pair[1]) << std::hex << +pair[0];
    EXPECT_EQ(ToLower(pair[1]), pair[0]) << std::hex << +pair[1];
    EXPECT_TRUE(IsLowerMode(pair[0]) && !IsUpperMode(pair[0])) << std::hex << +pair[0];
    EXPECT_TRUE(IsUpperMode(pair[1]) && !IsLowerMode(pair[1])) << std::hex << +pair[1];
  }
  for (const char16_t code : std::u16string_view(u"1@×÷ßж")) {
    EXPECT_EQ(ToUpper(code), code);
    EXPECT_EQ(ToLower(code), code);
  }
}

// What a request with this mode and these words admits of the codes.
std::u16string Admitted(uint32_t mode, std::u16string_view codes, uint32_t lang1 = 0, uint32_t option = 0) {
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  rc.nRecogOption = option;
  rc.nEuroLang1 = lang1;
  std::u16string admitted;
  for (const char16_t code : codes) {
    // MatchingEuroLang passes whatever isn't a European letter, such as 1, so it is the mode in
    // IsSameMode that has to refuse the digit in the cases for small letters.
    if (IsSameMode(rc, code) && MatchingEuroLang(rc, code)) admitted += code;
  }
  return admitted;
}

TEST(CharClass, WhatARequestAdmits) {
  constexpr uint32_t kFrench = 0x400;
  const struct {
    uint32_t mode, lang1;
    std::u16string_view codes, admitted;
  } cases[] = {
      {kLowerMode, 0, u"eEéă1", u"e"},
      {kLowerMode, kFrench, u"eEéă1", u"eé"},
      {kUpperMode | kDigitMode, kFrench, u"eEÉ1", u"EÉ1"},
      {kLowerMode, kVietnamese, u"eăé\u0301", u"eă\u0301"},
      {kArabicMode, 0, u"\u0628\u0643\u0663", u"\u0628\u0643"},
      {kArabicMode | kDigitMode, 0, u"\u0628\u0663\u06f3", u"\u0663"},
      {kPersianMode | kDigitMode, 0, u"\u0663\u0664\u06f4", u"\u0663\u06f4"},
      {kPersianMode, 0, u"\u0624\u067e", u"\u067e"},
      // Urdu has another letter for this sound.
      {kArabicMode | kUrduMode, 0, u"\u0628\u0643", u"\u0628"},
      {kBopomofoMode, 0, u"\u3105a", u"\u3105"},
      {kHiraganaMode, 0, u"あア", u"あ"},
      {kGestureMode, 0, u"\x08\x0d a", u"\x08\x0d "},
      {kSymbolMode, 0, u"#a1\u0080×", u"#\u0080×"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Admitted(c.mode, c.codes, c.lang1), c.admitted) << std::hex << c.mode << " " << c.lang1;
  }
}

TEST(CharClass, UserSetRestrictsItsOwnClasses) {
  constexpr uint32_t kMode = kLowerMode | kUpperMode | kDigitMode;
  // The set holds small letters alone, so d is refused, while capitals and digits stay
  // unrestricted.
  SetUserCharSet(u"abc");
  EXPECT_EQ(Admitted(kMode, u"adAD14"), u"aAD14");
  SetUserCharSet(u"1#€");
  EXPECT_EQ(Admitted(kMode, u"adAD14"), u"adAD1");
  // The euro sign is the first of the narrow templates' own codes.
  EXPECT_EQ(Admitted(kSymbolMode, u"#$\u0080\u0081"), u"#\u0080");
  EXPECT_EQ(Admitted(kSymbolMode, u"#$\u0080", 0, kMixedSymbols), u"#");
  // The set is in Unicode, but the two signs are asked for by their narrow template codes, 0x0A
  // and 0x1A.
  SetUserCharSet(u"₩√");
  EXPECT_EQ(Admitted(kSymbolMode, u"#\x0a\x1a"), u"\x0a\x1a");
  // One more than kMaxUserCharSet, so the set is ignored and d passes although the set lacks it.
  SetUserCharSet(std::u16string(51, u'a'));
  EXPECT_EQ(Admitted(kMode, u"adAD14"), u"adAD14");
  SetUserCharSet({});
  EXPECT_EQ(Admitted(kMode, u"adAD14"), u"adAD14");
  EXPECT_EQ(Admitted(kSymbolMode, u"#$\u0080", 0, kMixedSymbols), u"#$");
}

}  // namespace
}  // namespace umber
