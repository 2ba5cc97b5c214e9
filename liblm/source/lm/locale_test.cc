#include "lm/locale.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

namespace kavrin::lm {
namespace {

using namespace std::literals;
using L = LanguageRange;

std::u16string AsciiLetters(L::Language language) {
  std::u16string letters;
  for (WideChar c = 0; c < 0x80; ++c) {
    if (Locale::IsAlpha(c, language)) letters += c;
  }
  return letters;
}

TEST(Locale, AsciiLettersOfALanguage) {
  const struct {
    L::Language language;
    std::u16string_view letters;  // capitals, then small letters
  } cases[] = {
      {L::kEnglish, u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"},
      {L::kGerman, u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"},
      {L::kGaelic, u"ABCDEFGHILMNOPRSTUabcdefghilmnoprstu"},
      {L::kPolish, u"ABCDEFGHIJKLMNOPRSTUWYZabcdefghijklmnoprstuwyz"},
      {L::kGalician, u"ABCDEFGHILMNOPQRSTUVXZabcdefghilmnopqrstuvxz"},
      {L::kCroatian, u"ABCDEFGHIJKLMNOPRSTUVZabcdefghijklmnoprstuvz"},
      {L::kLithuanian, u"ABCDEFGHIJKLMNOPRSTUVYZabcdefghijklmnoprstuvyz"},
      {L::kIcelandic, u"ABDEFGHIJKLMNOPRSTUVabdefghijklmnoprstuv"},
      {L::kRussian, u""},
      {L::kGreek, u""},
      {L::kKorean, u""},
      {L::kAfrikaans, u""},
      {L::kLatin, u""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(AsciiLetters(c.language), c.letters) << L::kLanguageString[c.language];
  }
}

TEST(Locale, LettersBeyondAscii) {
  const struct {
    L::Language language;
    WideChar c;
    bool letter;
  } cases[] = {
      {L::kGerman, u'ß', true},   {L::kGerman, u'é', false},   {L::kEnglish, u'é', false}, {L::kRussian, u'ё', true},
      {L::kRussian, u'ї', false}, {L::kUkrainian, u'ї', true}, {L::kGreek, u'α', false},   {L::kIcelandic, u'Þ', true},
      {L::kTurkish, u'ı', true},  {L::kSlovak, 0, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Locale::IsAlpha(c.c, c.language), c.letter) << L::kLanguageString[c.language] << ' ' << int{c.c};
  }
}

TEST(Locale, CodeSets) {
  EXPECT_EQ(Locale::GetCodeSet(L::kFinnish), u"ÄÅÖäåö"sv);
  int sets = 0;
  for (int language = 0; language <= L::kLanguageCount; ++language) {
    sets += Locale::GetCodeSet(static_cast<L::Language>(language)) != nullptr;
  }
  EXPECT_EQ(sets, 33);
  EXPECT_EQ(Locale::GetCodeSet(L::kEnglish), nullptr);
}

TEST(Locale, Symbols) {
  std::u16string symbols;
  for (int c = 0; c <= 0xFFFF; ++c) {
    if (Locale::IsSymbol(static_cast<WideChar>(c))) symbols += static_cast<WideChar>(c);
  }
  EXPECT_EQ(symbols, u"!\"#$%&'()*+,-./:;<=>?@[\\]^_`{|}~");
}

TEST(Locale, Case) {
  const struct {
    L::Language language;
    const WideChar* text;
    const WideChar* lower;
    const WideChar* upper;
  } cases[] = {
      {L::kEnglish, u"", u"", u""},
      {L::kFrench, u"Àé×÷ß1", u"àé×÷ß1", u"ÀÉ×÷ß1"},
      {L::kCzech, u"ŘřŇňŽžĎď", u"řřňňžžďď", u"ŘŘŇŇŽŽĎĎ"},
      {L::kVietnamese, u"ẠạỸỹ", u"ạạỹỹ", u"ẠẠỸỸ"},
      {L::kFrench, u"Ÿÿ", u"Ÿÿ", u"ŸŸ"},
      {L::kTurkish, u"IıİiZ", u"ııiiz", u"IIİİZ"},
      {L::kGerman, u"İı", u"ıı", u"İİ"},
      {L::kRussian, u"ЁёЖжAa", u"ёёжжAa", u"ЁЁЖЖAa"},
      {L::kKazakh, u"ӘәЯя", u"Әәяя", u"ӘәЯЯ"},
      {L::kGreek, u"ΆάΈέΌόΎύΏώΑαΫϋAa", u"άάέέόόύύώώααϋϋAa", u"ΆΆΈΈΌΌΎΎΏΏΑΑΫΫAa"},
      {L::kGreek, u"ς", u"ς", u"\u03A2"},
  };
  for (const auto& c : cases) {
    const WideString text(c.text);
    EXPECT_EQ(Locale::StrLwr(text, c.language), c.lower) << L::kLanguageString[c.language];
    EXPECT_EQ(Locale::StrUpr(text, c.language), c.upper) << L::kLanguageString[c.language];
    EXPECT_EQ(text, c.text);
  }
}

TEST(Locale, CapitalsAreWhatLowerCasingChanges) {
  for (const L::Language language : {L::kEnglish, L::kTurkish, L::kRussian, L::kGreek}) {
    int capitals = 0;
    for (int c = 1; c <= 0xFFFF; ++c) {
      const WideChar unit = static_cast<WideChar>(c);
      const WideChar text[] = {unit, 0};
      const bool upper = Locale::IsUpper(unit, language);
      capitals += upper;
      ASSERT_EQ(upper, Locale::StrLwr(text, language)[0] != unit) << L::kLanguageString[language] << ' ' << c;
    }
    // Latin: 26 + 30 + 28 + 8 + 23 + 3 + 45. Cyrillic: 48 + 2. Greek: 25 + 9.
    EXPECT_EQ(capitals, language == L::kRussian ? 50 : language == L::kGreek ? 34 : 163);
  }
}

TEST(Locale, NamesOfOldCodes) {
  const struct {
    const WideChar* code;
    const WideChar* name;
  } cases[] = {{u"aa", u"Afar"}, {u"iw", u"Hebrew"}, {u"ko", u"Korean"}, {u"zu", u"Zulu"},
               {u"he", u""},     {u"EN", u""},       {u"e", u""},        {u"", u""}};
  for (const auto& c : cases) {
    WideString name(u"earlier");
    Locale::ISOCodeToLanguage(c.code, name);
    EXPECT_EQ(name, c.name);
  }
}

}  // namespace
}  // namespace kavrin::lm
