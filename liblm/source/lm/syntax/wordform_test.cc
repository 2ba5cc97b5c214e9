#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "lm/syntax/cyrillicsyntaxparser.h"
#include "lm/syntax/greeksyntaxparser.h"
#include "lm/syntax/latinsyntaxparser.h"

namespace kavrin::lm {
namespace {

using namespace std::literals;
using L = LanguageRange;

std::unique_ptr<SyntaxParser> ParserOf(L::Language language, bool number_tag = false) {
  switch (language) {
    case L::kGreek:
      return std::unique_ptr<SyntaxParser>(GreekSyntaxParser(language, number_tag).Clone());
    case L::kBulgarian:
    case L::kKazakh:
    case L::kRussian:
    case L::kUkrainian:
      return std::unique_ptr<SyntaxParser>(CyrillicSyntaxParser(language, number_tag).Clone());
    default:
      return std::unique_ptr<SyntaxParser>(LatinSyntaxParser(language, number_tag).Clone());
  }
}

TEST(WordForm, DictionaryFormsAndFlagsByLanguage) {
  const struct {
    L::Language language;
    std::u16string_view word;
    std::u16string form;  // "-": not accepted
    int32_t flags = 0;
  } cases[] = {
      {L::kEnglish, u"Hello,", u"Hello", 0x10},
      {L::kEnglish, u"don't", u"don t", 0x10},
      {L::kEnglish, u"e-mail", u"e mail", 0x10},
      {L::kEnglish, u"U.S.", u"U S", 0x10},
      {L::kEnglish, u"x&y", u"x y", 0x10},
      {L::kEnglish, u"\"Hi", u"Hi", 0x18},
      {L::kEnglish, u"\"Hi\"", u"Hi", 0x10},
      {L::kEnglish, u"Hi\"", u"Hi", 0x18},
      {L::kEnglish, u"(", u"", 0x800},
      {L::kEnglish, u"?", u"", 0x800},
      {L::kEnglish, u"!!", u"-"},
      {L::kEnglish, u"Hello!!", u"Hello", 0x10},
      {L::kEnglish, u"Hello?!", u"-"},
      {L::kEnglish, u"Hello-", u"-"},
      {L::kEnglish, u"", u"-"},
      {L::kEnglish, u" ", u"-"},
      {L::kEnglish, u"a\0"sv, u"-"},
      {L::kEnglish, u"\0"sv, u"-"},
      // Capitals.
      {L::kEnglish, u"CDs", u"CD"},
      {L::kEnglish, u"CDss", u"-"},
      {L::kEnglish, u"ABc", u"-"},
      {L::kEnglish, u"aB", u"-"},
      // Numbers.
      {L::kEnglish, u"1,000", u"0", 0x100},
      {L::kEnglish, u"$5", u"0", 0x100},
      {L::kEnglish, u"3rd", u"0rd", 0x1},
      {L::kEnglish, u"abc12%", u"abc0", 0x1},
      {L::kEnglish, u"he11o", u"-"},
      {L::kEnglish, u"10%", u"0", 0x100},
      {L::kGerman, u"10%", u"-"},
      {L::kGerman, u"abc12%", u"-"},
      // Joints.
      {L::kGerman, u"x&y", u"x y", 0x10},
      {L::kTurkish, u"x&y", u"-"},
      {L::kTurkish, u"U.S.", u"-"},
      {L::kTurkish, u"o'na", u"o na", 0x10},
      {L::kIndonesian, u"don't", u"-"},
      {L::kIndonesian, u"it'", u"it", 0x18},
      // Letters.
      {L::kGerman, u"Größe", u"Größe"},
      {L::kEnglish, u"Größe", u"-"},
      {L::kTurkish, u"Işık", u"Işık"},
      {L::kVietnamese, u"tiếng", u"tiếng"},
      {L::kVietnamese, u"ĐẤT", u"ĐẤT"},
      {L::kVietnamese, u"đẤt", u"-"},
      {L::kVietnamese, u"tiếńg", u"-"},
      {L::kVietnamese, u"tiếngế", u"-"},
      {L::kVietnamese, u"tiếng-Ế", u"tiếng Ế", 0x10},
      {L::kVietnamese, u"CDs", u"-"},
      {L::kRussian, u"МГУ", u"МГУ"},
      {L::kRussian, u"Ёлка.", u"Ёлка", 0x10},
      {L::kRussian, u"№", u"", 0x800},
      {L::kRussian, u"«", u"", 0x800},
      {L::kRussian, u"CDs", u"-"},
      {L::kRussian, u"їжак", u"-"},
      {L::kUkrainian, u"їжак", u"їжак"},
      {L::kBulgarian, u"мы", u"-"},
      {L::kKazakh, u"Қазақ", u"Қазақ"},
      {L::kGreek, u"Αθήνας", u"Αθήνας"},
      {L::kGreek, u"it's", u"-"},
      {L::kGreek, u"α'", u"α", 0x18},
      {L::kGreek, u"α'α", u"-"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.word) + " in language " + std::to_string(c.language));
    const auto parser = ParserOf(c.language);
    WideString form(u"old");
    bool valid = false;
    int32_t flags = 0;
    const WideString word(c.word);
    EXPECT_EQ(parser->Parse(word, &form, &valid, &flags), kSuccess);
    ASSERT_EQ(valid, c.form != u"-");
    if (valid) {
      EXPECT_EQ(form.view(), c.form);
      EXPECT_EQ(flags, c.flags);
    }
    bool same = !valid;
    parser->Parse(word, &form, &same, nullptr);
    EXPECT_EQ(same, valid);
  }
}

TEST(WordForm, NumberTag) {
  WideString form;
  bool valid = false;
  ParserOf(L::kEnglish, true)->Parse(u"3rd", &form, &valid, nullptr);
  EXPECT_EQ(form.view(), u"<num>rd");
}

TEST(WordForm, LanguagesWithoutOneLeaveTheOutputAlone) {
  WideString form(u"old");
  int32_t flags = 5;
  bool valid = false;
  EXPECT_EQ(LatinSyntaxParser(L::kLatin).Parse(u"a b", &form, &valid, &flags), kSuccess);
  EXPECT_TRUE(valid);
  for (const bool before : {false, true}) {
    valid = before;
    EXPECT_EQ(CyrillicSyntaxParser(L::kEnglish).Parse(u"a b", &form, &valid, &flags), kSuccess);
    EXPECT_EQ(valid, before);
  }
  EXPECT_EQ(form.view(), u"old");
  EXPECT_EQ(flags, 5);
}

}  // namespace
}  // namespace kavrin::lm
