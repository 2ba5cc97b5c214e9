/*
 * Runs words through the syntax parsers of many languages and compares verdict, dictionary form
 * and flags with a table. ParserOf picks the parser class that goes with a language. Parse returns
 * a status and reports acceptance apart from it, in a bool, while form, verdict and flags are out
 * parameters; the tests fill them beforehand so that a value the parser wrote can be told from one
 * it left alone. Two shorter tests cover the number tag and parsers built for a language they have
 * no word rules for.
 */
#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "lm/syntax/cyrillicsyntaxparser.h"
#include "lm/syntax/greeksyntaxparser.h"
#include "lm/syntax/hebrewsyntaxparser.h"
#include "lm/syntax/latinsyntaxparser.h"

namespace kavrin::lm {
namespace {

using namespace std::literals;

// Languages without a case go to the Latin parser, so one in another script needs a case of its
// own here. Except for Hebrew, the parser is a temporary, and the unique_ptr takes ownership of
// what Clone returns. The Hebrew parser isn't given number_tag.
std::unique_ptr<SyntaxParser> ParserOf(LanguageRange::Language language, bool number_tag = false) {
  switch (language) {
    case LanguageRange::kGreek:
      return std::unique_ptr<SyntaxParser>(GreekSyntaxParser(language, number_tag).Clone());
    case LanguageRange::kHebrew:
      return std::make_unique<HebrewSyntaxParser>();
    case LanguageRange::kBelarusian:
    case LanguageRange::kBulgarian:
    case LanguageRange::kKazakh:
    case LanguageRange::kRussian:
    case LanguageRange::kUkrainian:
      return std::unique_ptr<SyntaxParser>(CyrillicSyntaxParser(language, number_tag).Clone());
    default:
      return std::unique_ptr<SyntaxParser>(LatinSyntaxParser(language, number_tag).Clone());
  }
}

// The same word under two languages shows where the grammars part: "10%" becomes "0" in English
// and is refused in German, and "x&y" passes in German but not in Turkish. Other rows go in pairs
// within one language: "Hello!!" is a word while "!!" alone is refused, and a quote on one side
// gives 0x18 where quotes on both sides give 0x10.
TEST(WordForm, DictionaryFormsAndFlagsByLanguage) {
  const struct {
    LanguageRange::Language language;
    // A view carries its own length, so the rows written with sv keep their zero unit: "a\0" is
    // two units long and tests a zero inside the word.
    std::u16string_view word;
    std::u16string form;  // "-": not accepted
    // Rows that leave this out expect accepted words to come back with no flag set.
    int32_t flags = 0;
  } cases[] = {
      {LanguageRange::kEnglish, u"Hello,", u"Hello", 0x10},
      {LanguageRange::kSwedish, u"idé", u"idé"},
      {LanguageRange::kPortuguese, u"Müller", u"Müller"},
      {LanguageRange::kDutch, u"scène", u"scène"},
      {LanguageRange::kGerman, u"Café", u"Café"},
      {LanguageRange::kEnglish, u"don't", u"don t", 0x10},
      {LanguageRange::kEnglish, u"e-mail", u"e mail", 0x10},
      {LanguageRange::kEnglish, u"U.S.", u"U S", 0x10},
      {LanguageRange::kEnglish, u"x&y", u"x y", 0x10},
      {LanguageRange::kEnglish, u"\"Hi", u"Hi", 0x18},
      {LanguageRange::kEnglish, u"\"Hi\"", u"Hi", 0x10},
      {LanguageRange::kEnglish, u"Hi\"", u"Hi", 0x18},
      {LanguageRange::kEnglish, u"(", u"", 0x800},
      {LanguageRange::kEnglish, u"?", u"", 0x800},
      {LanguageRange::kEnglish, u"!!", u"-"},
      {LanguageRange::kEnglish, u"Hello!!", u"Hello", 0x10},
      {LanguageRange::kEnglish, u"Hello?!", u"-"},
      {LanguageRange::kEnglish, u"Hello-", u"-"},
      {LanguageRange::kEnglish, u"", u"-"},
      {LanguageRange::kEnglish, u" ", u"-"},
      {LanguageRange::kEnglish, u"a\0"sv, u"-"},
      {LanguageRange::kEnglish, u"\0"sv, u"-"},
      // Capitals.
      {LanguageRange::kEnglish, u"CDs", u"CD"},
      {LanguageRange::kEnglish, u"CDss", u"-"},
      {LanguageRange::kEnglish, u"ABc", u"-"},
      {LanguageRange::kEnglish, u"aB", u"-"},
      // Numbers.
      {LanguageRange::kEnglish, u"1,000", u"0", 0x100},
      {LanguageRange::kEnglish, u"12:30", u"0", 0x100},
      {LanguageRange::kEnglish, u"$5", u"0", 0x100},
      {LanguageRange::kEnglish, u"3rd", u"0rd", 0x1},
      {LanguageRange::kEnglish, u"abc12%", u"abc0", 0x1},
      {LanguageRange::kEnglish, u"he11o", u"-"},
      {LanguageRange::kEnglish, u"10%", u"0", 0x100},
      {LanguageRange::kGerman, u"10%", u"-"},
      {LanguageRange::kGerman, u"abc12%", u"-"},
      // Joints.
      {LanguageRange::kGerman, u"x&y", u"x y", 0x10},
      {LanguageRange::kTurkish, u"x&y", u"-"},
      {LanguageRange::kTurkish, u"U.S.", u"-"},
      {LanguageRange::kTurkish, u"o'na", u"o na", 0x10},
      {LanguageRange::kIndonesian, u"don't", u"-"},
      {LanguageRange::kIndonesian, u"it'", u"it", 0x18},
      // Letters.
      {LanguageRange::kGerman, u"Größe", u"Größe"},
      {LanguageRange::kEnglish, u"Größe", u"-"},
      {LanguageRange::kTurkish, u"Işık", u"Işık"},
      {LanguageRange::kIrish, u"Éire", u"Éire"},
      {LanguageRange::kTahitian, u"Tah,t,", u"-"},
      {LanguageRange::kVietnamese, u"tiếng", u"tiếng"},
      {LanguageRange::kVietnamese, u"ĐẤT", u"ĐẤT"},
      {LanguageRange::kVietnamese, u"đẤt", u"-"},
      {LanguageRange::kVietnamese, u"tiếńg", u"-"},
      {LanguageRange::kVietnamese, u"tiếngế", u"-"},
      {LanguageRange::kVietnamese, u"tiếng-Ế", u"tiếng Ế", 0x10},
      {LanguageRange::kVietnamese, u"CDs", u"-"},
      {LanguageRange::kRussian, u"МГУ", u"МГУ"},
      {LanguageRange::kRussian, u"Ёлка.", u"Ёлка", 0x10},
      {LanguageRange::kRussian, u"№", u"", 0x800},
      {LanguageRange::kRussian, u"«", u"", 0x800},
      {LanguageRange::kRussian, u"CDs", u"-"},
      {LanguageRange::kRussian, u"їжак", u"-"},
      {LanguageRange::kUkrainian, u"їжак", u"їжак"},
      {LanguageRange::kBulgarian, u"мы", u"-"},
      {LanguageRange::kBelarusian, u"ўсё", u"ўсё"},
      {LanguageRange::kKazakh, u"Қазақ", u"Қазақ"},
      {LanguageRange::kGreek, u"Αθήνας", u"Αθήνας"},
      {LanguageRange::kGreek, u"it's", u"-"},
      {LanguageRange::kGreek, u"α'", u"α", 0x18},
      {LanguageRange::kGreek, u"α'α", u"-"},
      {LanguageRange::kHebrew, u"שלום!", u"שלום", 0x10},
      {LanguageRange::kHebrew, u"שםלו", u"-"},  // a final form
      {LanguageRange::kHebrew, u"צה\"ל", u"צה ל", 0x10},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.word) + " in language " + std::to_string(c.language));
    const auto parser = ParserOf(c.language);
    // The old text must be gone after an accepted word; a parser that appended to the form or left
    // it unwritten would fail the comparison.
    WideString form(u"old");
    bool valid = false;
    int32_t flags = 0;
    const WideString word(c.word);
    // A refused word is no error: the call still succeeds, and only valid tells the two apart.
    EXPECT_EQ(parser->Parse(word, &form, &valid, &flags), kSuccess);
    // A wrong verdict ends the whole test here, so the rows after it aren't tried.
    ASSERT_EQ(valid, c.form != u"-");
    // For refused words neither form nor flags are compared, as nothing is expected of them.
    if (valid) {
      EXPECT_EQ(form.view(), c.form);
      EXPECT_EQ(flags, c.flags);
    }
    // Starts as the opposite of the right answer, so the second call passes only if it writes the
    // verdict itself. That call also shows that flags may be null without a change in the verdict.
    bool same = !valid;
    EXPECT_EQ(parser->Parse(word, &form, &same, nullptr), kSuccess);
    EXPECT_EQ(same, valid);
  }
}

// With the tag on, the digits of "3rd" turn into "<num>" instead of the "0" that the table above
// expects for the same word.
TEST(WordForm, NumberTag) {
  WideString form;
  bool valid = false;
  EXPECT_EQ(ParserOf(LanguageRange::kEnglish, true)->Parse(u"3rd", &form, &valid, nullptr), kSuccess);
  EXPECT_EQ(form.view(), u"<num>rd");
}

// Form and flags start with values that no parser would give for "a b", and the calls share them,
// so a write by one of them shows at the end.
TEST(WordForm, LanguagesWithoutOneLeaveTheOutputAlone) {
  WideString form(u"old");
  int32_t flags = 5;
  bool valid = false;
  // Here the Latin parser does set the verdict: it accepts "a b", space and all, and valid turns
  // from false to true.
  EXPECT_EQ(LatinSyntaxParser(LanguageRange::kLatin).Parse(u"a b", &form, &valid, &flags), kSuccess);
  EXPECT_TRUE(valid);
  // The Cyrillic parser leaves the verdict as it was for a language that isn't its own. Both
  // starting values are needed, since with one alone a parser that always wrote that value would
  // pass as well.
  for (const bool before : {false, true}) {
    valid = before;
    EXPECT_EQ(CyrillicSyntaxParser(LanguageRange::kEnglish).Parse(u"a b", &form, &valid, &flags), kSuccess);
    EXPECT_EQ(valid, before);
  }
  EXPECT_EQ(form.view(), u"old");
  EXPECT_EQ(flags, 5);
}

}  // namespace
}  // namespace kavrin::lm
