/*
 * Checks the analyzer from outside: the form of its output, its error codes, the Work that clones
 * share, and that random text survives spacing and analysis. An analyzer has to be initialised
 * before it is of use, so the tests begin with that, except where the refusal itself is checked.
 */
#include "wesra/koreanmorphologyanalyzer.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>

#include "cconv/korean.h"

namespace kavrin::ma {
namespace {

// EXPECT is used since ASSERT can't stand in a function that returns a value.
std::u16string Analyse(KoreanMorphologyAnalyzer& analyzer, std::u16string_view text) {
  WideString result;
  EXPECT_EQ(analyzer.Analysis(WideString(text), &result), kSuccess);
  return std::u16string(result.view());
}

// Morphemes come in a basic form, not always as written: 한테 becomes 에게, and 내가 becomes 나 and 이.
// Blanks alone succeed with an empty result, while a text without characters is refused.
TEST(KoreanMorphologyAnalyzer, Analysis) {
  KoreanMorphologyAnalyzer analyzer;
  ASSERT_EQ(analyzer.Initialize(), kSuccess);
  struct {
    std::u16string_view text;
    std::u16string_view morphemes;
  } const kCases[] = {
      {u"사과를 먹었다", u"사과/N 을/j\t먹/V 었/f 다/e"},
      {u"친구한테", u"친구/N 에게/j"},
      {u"갑니다", u"가/V 습니다/e"},
      {u"내가", u"나/N 이/j"},
      {u" \t ", u""},
  };
  for (const auto& c : kCases) EXPECT_EQ(Analyse(analyzer, c.text), c.morphemes);
}

TEST(KoreanMorphologyAnalyzer, RefusesEmptyAndEndlessTexts) {
  KoreanMorphologyAnalyzer analyzer;
  // The old content shows that a call that fails leaves the result alone.
  WideString result(u"before");
  EXPECT_EQ(analyzer.Analysis(WideString(u"가"), &result), kInvalidArgument);  // not initialised
  ASSERT_EQ(analyzer.Initialize(), kSuccess);
  EXPECT_EQ(analyzer.Analysis(WideString(), &result), kInvalidArgument);
  std::u16string words;
  for (int i = 0; i < 100; ++i) words += u"a ";
  EXPECT_EQ(analyzer.Analysis(WideString(words), &result), kOutOfRange);
  EXPECT_EQ(result.view(), u"before");
  EXPECT_EQ(analyzer.AdjustAutoSpacing(WideString(), &result), kSuccess);
  EXPECT_EQ(result.view(), u"");
}

// Whoever is destroyed first, the others go on.
TEST(KoreanMorphologyAnalyzer, ClonesShareTheirMemory) {
  KoreanMorphologyAnalyzer other;
  ASSERT_EQ(other.Initialize(), kSuccess);
  std::unique_ptr<KoreanMorphologyAnalyzer> clone;
  {
    KoreanMorphologyAnalyzer prototype;
    ASSERT_EQ(prototype.Initialize(), kSuccess);
    clone.reset(prototype.Clone());
    // This must not replace the shared Work, nor may the end of `prototype` delete it.
    ASSERT_EQ(clone->Initialize(), kSuccess);
  }
  EXPECT_EQ(Analyse(*clone, u"갑니다"), u"가/V 습니다/e");
  clone.reset();
  EXPECT_EQ(Analyse(other, u"갑니다"), u"가/V 습니다/e");
}

TEST(KoreanMorphologyAnalyzer, LosesNoText) {
  // 힣 and 뷁 are not among the syllables of KS C 5601 and have to come back all the same.
  constexpr std::u16string_view kCharacters =
      u"가나다라는은이하고했습니서에요게을를학교힣뷁ㄱㅏ와및ab1230.,-!?\"'()$@ ";
  KoreanMorphologyAnalyzer analyzer;
  ASSERT_EQ(analyzer.Initialize(), kSuccess);
  // The fixed seed gives the same texts in every run.
  std::mt19937 random(19);
  const auto without_blanks = [](std::u16string text) {
    std::erase(text, u' ');
    return text;
  };
  for (int i = 0; i < 1000; ++i) {
    // Every tenth text may have up to 1050 characters, the others up to 60.
    std::u16string text(1 + random() % (i % 10 == 0 ? 1050 : 60), u' ');
    // Some texts have few marks, so that long words come up too.
    const size_t kinds = random() % 2 == 0 ? 30 : kCharacters.size();
    // The first 30 characters end with the digit 2, so such a text has neither marks nor blanks
    // and is one long run.
    for (char16_t& unit : text) unit = kCharacters[random() % kinds];
    WideString result;
    ASSERT_EQ(analyzer.AdjustAutoSpacing(WideString(text), &result), kSuccess);
    EXPECT_EQ(without_blanks(std::u16string(result.view())), without_blanks(text));
    const Result analysed = analyzer.Analysis(WideString(text), &result);
    EXPECT_TRUE(analysed == kSuccess || analysed == kOutOfRange);
    EXPECT_EQ(result.view().find(u"\t/"), std::u16string_view::npos) << "a word without text";
  }
}

}  // namespace
}  // namespace kavrin::ma
