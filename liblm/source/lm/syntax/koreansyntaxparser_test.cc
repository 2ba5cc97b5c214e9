/*
 * Checks both Parse methods of KoreanSyntaxParser with tables of words. The first test passes a
 * FakeAnalyzer, so that the cuts between key and pattern don't depend on a real dictionary, and
 * compares type, pattern and key. The second uses a bare parser and compares the dictionary form
 * and its flags. Refused words are marked with -1 and checked no further.
 */
#include "lm/syntax/koreansyntaxparser.h"

#include <gtest/gtest.h>

#include <string>

namespace kavrin::lm {
namespace {

// Finds the noun in front of each "|"; the words that it gets have none.
class FakeAnalyzer : public ma::MorphologyAnalyzer {
 public:
  FakeAnalyzer* Clone() const override { return new FakeAnalyzer(*this); }
  Result Analysis(const WideString& text, WideString* result) override {
    // The first noun that fits wins, so "PC방" must stand before "PC"; otherwise "PC방을" would give
    // the key "PC".
    for (const std::u16string_view noun : {u"PC방", u"MP3", u"사과", u"비타민C", u"PC"}) {
      if (!text.view().starts_with(noun)) continue;
      (void)result->Assign(noun);
      result->Append(u"/N");
      // Something follows the noun only if the word goes on, once behind a tab and otherwise
      // behind a space, so both must end the first morpheme.
      if (text.size() > noun.size()) result->Append(noun == u"사과" ? u"\t3/N" : u" 을/j");
      return kSuccess;
    }
    // "한글12자" comes here and shows what the parser does without an analysis.
    return kFailed;
  }
  Result AdjustAutoSpacing(const WideString&, WideString*) override { return kFailed; }
};

TEST(KoreanSyntaxParser, TellsWhatWordsAreMadeOf) {
  const struct {
    std::u16string word;
    int32_t type;  // -1: not accepted
    // Pattern and key are left out where they must come back empty, as for "ㅋㅋㅋ".
    std::u16string pattern = u"";
    std::u16string key = u"";
  } cases[] = {
      {u"", 0},
      {u"!", kTrailingMark},
      {u"123", kPlainNumber, u"A", u"123"},
      {u"1/2", kFraction, u"F", u"1/2"},
      {u"50%", kPercentage, u"P", u"50%"},
      {u"1,23", kOddNumber, u"A", u"1,23"},
      {u"1,2345", kOddNumber, u"A", u"1,2345"},
      {u"1,234", kGroupedNumber, u"C", u"1,234"},
      {u"3.5", kDecimal, u"D", u"3.5"},
      {u"12:30", kOddNumber, u"A", u"12:30"},
      {u"12:345", -1},
      {u"010-1234-5678", kOddNumber, u"A", u"010-1234-5678"},
      {u"010-", -1},
      {u"010-12345", -1},
      {u"1234,567", -1},
      {u"1,234,56", -1},
      {u"1,", -1},
      {u"1,234,", -1},
      {u"1,234.", kGroupedNumber | kTrailingMark, u"C", u"1,234"},
      {u"123!", 16, u"A", u"123"},
      {u"123.", -1},
      // Numbers in a row.
      {u"12%3", kPlainNumber, u"A", u"P3"},
      {u"1,234,5678", kPlainNumber, u"A", u"C8"},
      {u"12%3개", -1},
      // With Hangul and letters.
      {u"3개", 16, u"A개", u"3"},
      {u"3개!", 16, u"A개", u"3"},
      {u"3개5개", 16, u"A개", u"A개5"},
      {u"3개5", -1},
      {u"1/2은", 17, u"F은", u"1/2"},
      {u"1,234원", 20, u"C원", u"1,234"},
      {u"3.5배", 21, u"D배", u"3.5"},
      {u"3D", kMeasure, u"M", u"3D"},
      {u"3D프린터", kMeasureHangul, u"M프린터", u"3D"},
      {u"3Dd", -1},
      // Words that the analyser cuts.
      {u"PC", kLatin, u"N", u"PC"},
      {u"PC방", kLatinHangul, u"N", u"PC방"},
      {u"PC방을", kLatinHangul, u"N을", u"PC방"},
      {u"MP3를", kLatinNumberHangul, u"N를", u"MP3"},
      {u"MP3!", 0x17, u"N", u"MP3"},
      {u"비타민C", kHangulLatin, u"N", u"비타민C"},
      {u"비타민CdE를", kHangulLatinHangul, u"NdE를", u"비타민C"},
      {u"비타민CdE", -1},
      {u"사과3", kHangulNumber, u"N3", u"사과"},
      {u"한글12자", kHangulNumberHangul, u"N한글12자"},  // no analysis
      {u"pC", -1},
      {u"사과", kHangul, u"사과"},
      {u"사과를,", 0x16, u"사과를"},
      {u"don't", kContraction, u"don"},
      {u"Isn'", kContraction, u"Isn"},
      {u"You're", kContraction, u"You"},
      {u"you're", -1},
      {u"don't!", -1},
      // Single letters.
      {u"ㅋㅋㅋ", kJamo},
      {u"ㅋㅋㅋ.", kJamo | kTrailingMark},
      {u"ㅋ.", -1},
      {u"ㅊㅋㅊㅋ", kJamo},
      {u"ㅊㅋㅊ", -1},
      {u"ㅇㅅㅇㅇㅅㅇ", kJamo},
      {u"ㅠ,.ㅠ", kJamo},
      {u"@.@", kJamo},
      {u"@ㅋ", kJamo},
      {u"@", -1},
      {u"사과 ", -1},
      {std::u16string(u"사\0과", 3), -1},
  };
  // Stands before the parser, which keeps a pointer to it, and so is destroyed after it. With it
  // the parser needs no Initialize.
  FakeAnalyzer analyzer;
  KoreanSyntaxParser parser(LanguageRange::kKorean, false, &analyzer);
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.word));
    // Old text shows whether Parse clears both, also for words that set neither.
    WideString pattern(u"old");
    WideString key(u"old");
    bool valid = false;
    // Parse only adds bits for marks and single letters, so the type has to start from 0.
    int32_t type = 0;
    EXPECT_EQ(parser.Parse(WideString(c.word), &pattern, &key, &valid, &type), kSuccess);
    ASSERT_EQ(valid, c.type >= 0);
    // A refused word may leave something behind: "3개5" ends with the pattern "A개" and the key
    // "A개5".
    if (!valid) continue;
    EXPECT_EQ(type, c.type);
    EXPECT_EQ(pattern.view(), c.pattern);
    EXPECT_EQ(key.view(), c.key);
  }
}

TEST(KoreanSyntaxParser, GivesTheDictionaryForm) {
  // "can't" gives one 4 for the letters and one for the negation; "R&D" gets a space at the mark
  // between its two runs.
  const struct {
    std::u16string_view word;
    std::u16string_view out;
    int32_t flags;  // -1: not accepted
  } cases[] = {
      {u"사과", u"사과", 0}, {u"PC방", u"4방", 0x2},     {u"PC", u"4", 0x200},      {u"3개", u"2개", 0x1},
      {u"123", u"2", 0x100}, {u"ㅋㅋㅋ", u"3", 0x400},   {u"can't", u"44", 0x1200}, {u"사과!", u"사과", 0x10},
      {u"!", u"", 0x800},    {u"\"사과", u"사과", 0x18}, {u"R&D", u"4 4", 0x210},   {u"약-3.5", u"약2", 0x1},
      {u"", u"", -1},        {u"사과PC를", u"", -1},     {u"PC방PC", u"", -1},      {u"!3", u"", -1},
      {u"pC", u"", -1},      {u"사 과", u"", -1},
  };
  // No Initialize here: this Parse doesn't touch the analyser.
  KoreanSyntaxParser parser;
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.word));
    WideString out;
    bool valid = false;
    int32_t flags = 0;
    EXPECT_EQ(parser.Parse(WideString(c.word), &out, &valid, &flags), kSuccess);
    ASSERT_EQ(valid, c.flags >= 0);
    if (!valid) continue;
    EXPECT_EQ(out.view(), c.out);
    EXPECT_EQ(flags, c.flags);
  }
}

}  // namespace
}  // namespace kavrin::lm
