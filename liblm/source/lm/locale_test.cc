/*
 * Compares Locale's character functions with expectations written out by hand. Tables of cases
 * cover the letters, case mappings and names of chosen languages, while sweeps over the 16-bit
 * units also catch characters that no table mentions. One test sets two functions against each
 * other: IsUpper has to agree with what StrLwr changes. The tests share no state and can run in
 * any order.
 */
#include "lm/locale.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

namespace kavrin::lm {
namespace {

using namespace std::literals;

// Goes through the units in ascending order, so capitals come out before small letters. Digits and
// punctuation are tried as well and would show up in the comparison.
std::u16string AsciiLetters(LanguageRange::Language language) {
  std::u16string letters;
  for (WideChar c = 0; c < 0x80; ++c) {
    if (Locale::IsAlpha(c, language)) letters += c;
  }
  return letters;
}

TEST(Locale, AsciiLettersOfALanguage) {
  // A row holds what IsAlpha accepts for the language, which can be less than A to Z: Gaelic has
  // 18 pairs, without J, K, Q and V to Z. An empty string means that no ASCII unit is a letter.
  const struct {
    LanguageRange::Language language;
    std::u16string_view letters;  // capitals, then small letters
  } cases[] = {
      {LanguageRange::kEnglish, u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"},
      {LanguageRange::kGerman, u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"},
      {LanguageRange::kGaelic, u"ABCDEFGHILMNOPRSTUabcdefghilmnoprstu"},
      {LanguageRange::kPolish, u"ABCDEFGHIJKLMNOPRSTUWYZabcdefghijklmnoprstuwyz"},
      {LanguageRange::kGalician, u"ABCDEFGHILMNOPQRSTUVXZabcdefghilmnopqrstuvxz"},
      {LanguageRange::kCroatian, u"ABCDEFGHIJKLMNOPRSTUVZabcdefghijklmnoprstuvz"},
      {LanguageRange::kLithuanian, u"ABCDEFGHIJKLMNOPRSTUVYZabcdefghijklmnoprstuvyz"},
      {LanguageRange::kIcelandic, u"ABDEFGHIJKLMNOPRSTUVabdefghijklmnoprstuv"},
      {LanguageRange::kRussian, u""},
      {LanguageRange::kGreek, u""},
      {LanguageRange::kKorean, u""},
      {LanguageRange::kAfrikaans, u""},
      {LanguageRange::kLatin, u""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(AsciiLetters(c.language), c.letters) << LanguageRange::kLanguageString[c.language];
  }
}

TEST(Locale, LettersBeyondAscii) {
  const struct {
    LanguageRange::Language language;
    WideChar c;
    bool letter;
  } cases[] = {
      {LanguageRange::kGerman, u'ß', true},   {LanguageRange::kGerman, u'ñ', false},
      {LanguageRange::kEnglish, u'é', false}, {LanguageRange::kRussian, u'ё', true},
      {LanguageRange::kRussian, u'ї', false}, {LanguageRange::kUkrainian, u'ї', true},
      {LanguageRange::kGreek, u'α', false},   {LanguageRange::kIcelandic, u'Þ', true},
      {LanguageRange::kTurkish, u'ı', true},  {LanguageRange::kSlovak, 0, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Locale::IsAlpha(c.c, c.language), c.letter)
        << LanguageRange::kLanguageString[c.language] << ' ' << int{c.c};
  }
}

TEST(Locale, CodeSets) {
  // The sv suffix makes this a comparison of the text; with a plain literal two pointers would be
  // compared.
  EXPECT_EQ(Locale::GetCodeSet(LanguageRange::kFinnish), u"ÄÅÖäåö"sv);
  int sets = 0;
  // The end is included, so kLanguageCount itself is asked for too.
  for (int language = 0; language <= LanguageRange::kLanguageCount; ++language) {
    sets += Locale::GetCodeSet(static_cast<LanguageRange::Language>(language)) != nullptr;
  }
  EXPECT_EQ(sets, 40);
  EXPECT_EQ(Locale::GetCodeSet(LanguageRange::kEnglish), nullptr);
}

TEST(Locale, Symbols) {
  std::u16string symbols;
  // The counter is an int because a 16-bit one would go from 0xFFFF back to 0 and the loop would
  // not end.
  for (int c = 0; c <= 0xFFFF; ++c) {
    if (Locale::IsSymbol(static_cast<WideChar>(c))) symbols += static_cast<WideChar>(c);
  }
  EXPECT_EQ(symbols, u"!\"#$%&'()*+,-./:;<=>?@[\\]^_`{|}~");
}

TEST(Locale, Case) {
  const struct {
    LanguageRange::Language language;
    const WideChar* text;
    const WideChar* lower;
    const WideChar* upper;
  } cases[] = {
      {LanguageRange::kEnglish, u"", u"", u""},
      {LanguageRange::kFrench, u"Àé×÷ß1", u"àé×÷ß1", u"ÀÉ×÷ß1"},
      {LanguageRange::kCzech, u"ŘřŇňŽžĎď", u"řřňňžžďď", u"ŘŘŇŇŽŽĎĎ"},
      {LanguageRange::kVietnamese, u"ẠạỸỹ", u"ạạỹỹ", u"ẠẠỸỸ"},
      {LanguageRange::kFrench, u"Ÿÿ", u"Ÿÿ", u"ŸŸ"},
      {LanguageRange::kTurkish, u"IıİiZ", u"ııiiz", u"IIİİZ"},
      {LanguageRange::kGerman, u"İı", u"ıı", u"İİ"},
      {LanguageRange::kRussian, u"ЁёЖжAa", u"ёёжжAa", u"ЁЁЖЖAa"},
      {LanguageRange::kKazakh, u"ӘәЯя", u"Әәяя", u"ӘәЯЯ"},
      {LanguageRange::kGreek, u"ΆάΈέΌόΎύΏώΑαΫϋAa", u"άάέέόόύύώώααϋϋAa", u"ΆΆΈΈΌΌΎΎΏΏΑΑΫΫAa"},
      {LanguageRange::kGreek, u"ς", u"ς", u"\u03A2"},
  };
  for (const auto& c : cases) {
    const WideString text(c.text);
    EXPECT_EQ(Locale::StrLwr(text, c.language), c.lower) << LanguageRange::kLanguageString[c.language];
    EXPECT_EQ(Locale::StrUpr(text, c.language), c.upper) << LanguageRange::kLanguageString[c.language];
    EXPECT_EQ(text, c.text);
  }
}

TEST(Locale, CapitalsAreWhatLowerCasingChanges) {
  for (const LanguageRange::Language language :
       {LanguageRange::kEnglish, LanguageRange::kTurkish, LanguageRange::kRussian, LanguageRange::kGreek}) {
    int capitals = 0;
    // Starts at 1, as a unit of 0 would make the text empty.
    for (int c = 1; c <= 0xFFFF; ++c) {
      const WideChar unit = static_cast<WideChar>(c);
      const WideChar text[] = {unit, 0};
      const bool upper = Locale::IsUpper(unit, language);
      capitals += upper;
      // ASSERT ends the test at the first disagreement instead of reporting up to 65535 of them
      // for a language.
      ASSERT_EQ(upper, Locale::StrLwr(text, language)[0] != unit)
          << LanguageRange::kLanguageString[language] << ' ' << c;
    }
    // Latin: 26 + 30 + 28 + 8 + 23 + 3 + 45. Cyrillic: 48 + 2. Greek: 25 + 9.
    EXPECT_EQ(capitals, language == LanguageRange::kRussian ? 50 : language == LanguageRange::kGreek ? 34 : 163);
  }
}

TEST(Locale, NamesOfOldCodes) {
  const struct {
    const WideChar* code;
    const WideChar* name;
  } cases[] = {{u"aa", u"Afar"}, {u"iw", u"Hebrew"}, {u"ko", u"Korean"}, {u"zu", u"Zulu"},
               {u"he", u""},     {u"EN", u""},       {u"e", u""},        {u"", u""}};
  for (const auto& c : cases) {
    // The earlier content shows that an unknown code empties the string. Codes match exactly, so
    // "EN" and "e" have no name.
    WideString name(u"earlier");
    Locale::ISOCodeToLanguage(c.code, name);
    EXPECT_EQ(name, c.name);
  }
}

}  // namespace
}  // namespace kavrin::lm
