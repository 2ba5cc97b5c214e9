/*
 * Runs words through the syntax parser and checks the doubt that EstimatorManager gives them, once
 * as complete and once as growing words. The word sets come from KoreanModels and are loaded
 * through KoreanDictManager, so the tests also depend on which resource fills which set. A small
 * analyser that finds the leading number takes the place of a real one; the second test does
 * without it and leaves just the measures in place.
 */
#include "hwr/optimalpath/koreanestimators.h"

#include <gtest/gtest.h>

#include "hwr/optimalpath/testkorean.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

using lm::Resource;

// Takes the digits at the start as a noun.
class FakeAnalyzer : public ma::MorphologyAnalyzer {
 public:
  FakeAnalyzer* Clone() const override { return new FakeAnalyzer(*this); }
  // For 3개 this gives 3 as a noun, followed by a second morpheme that must not be taken for it. A
  // text of digits alone is taken whole, as npos reaches to its end.
  Result Analysis(const WideString& text, WideString* result) override {
    (void)result->Assign(text.view().substr(0, text.view().find_first_not_of(u"0123456789,.%")));
    result->Append(u"/N\t!/q");
    return kSuccess;
  }
  Result AdjustAutoSpacing(const WideString&, WideString*) override { return kFailed; }
};

class KoreanEstimators : public testing::Test {
 protected:
  // As the path search asks: the parser's answer goes to the estimators.
  double Estimate(const EstimatorManager& estimators, std::u16string_view word, bool complete) {
    WideString pattern;
    WideString key;
    bool valid = false;
    int32_t type = 0;
    EXPECT_EQ(parser_.Parse(WideString(word), &pattern, &key, &valid, &type), kSuccess);
    EXPECT_TRUE(valid);
    // The estimators get views into pattern and key, so both strings have to live until the call
    // returns.
    return estimators.ComputeEstimatedScore({type, complete, word, pattern, key});
  }

  FakeAnalyzer analyzer_;
  lm::KoreanSyntaxParser parser_{lm::LanguageRange::kKorean, false, &analyzer_};
  KoreanModels models_;
};

TEST_F(KoreanEstimators, KnowWordsByTheirKind) {
  // Some words need several entries. 3kg is found as the generalised 2kg among the measures, and
  // its key must also be known as written, as the window 3kg. The name 1004 is there so that 100위
  // passes while it grows.
  models_
      .AddHash(Resource::kRecognitionVocab,
               {u"학교", u"학교에", u"교에서", u"A개", u"C원", u"A", u"N위", u"M로", u"N용"})
      .AddHash(Resource::kRecognitionSubVocab4, {u"3", u"1,2", u",23", u"234", u"2cm", u"3kg"})
      .AddTree(Resource::kRecognitionSubVocab1, {u"3d", u"12", u"1004"})
      .AddTree(Resource::kRecognitionSubVocab2, {u"2cm", u"2kg"})
      .AddTree(Resource::kRecognitionSubVocab3, {u"2cm로"});
  KoreanDictManager sets;
  ASSERT_TRUE(sets.Load(models_.Request({})));
  const EstimatorManager estimators(&sets, &analyzer_);
  // For 1,235원 the ending C원 is known, which is enough for 0.1 while it grows. When it is
  // complete, the missing window 235 adds 0.4.
  const struct {
    const char16_t* word;
    double complete;
    double growing;
  } cases[] = {
      {u"학교", 0.0, 0.0},
      {u"학고", 0.4, 0.4},
      {u"대학교에서", 0.0, 0.0},  // its last three syllables count
      // Numbers.
      {u"1234", 0.0, 0.1},
      {u"12345", 0.4, 0.5},
      {u"01", 0.4, 0.1},  // 이
      {u"99%", 0.0, 0.1},
      {u"100%", 0.0, 0.1},
      {u"101%", 0.4, 0.5},
      {u"12,345", 0.0, 0.1},
      {u"1,234,567", 0.4, 0.5},
      {u"3.14159", 0.0, 0.1},
      {u"12,3456", 0.0, 0.0},
      // Numbers with Hangul.
      {u"3개", 0.0, 0.0},
      {u"3개!", 0.0, 0.0},
      {u"4개", 0.4, 0.4},  // "4" is in no set
      {u"3게", 0.4, 0.4},
      {u"1,234원", 0.1, 0.1},
      {u"1,235원", 0.5, 0.1},
      {u"12위", 0.0, 0.0},   // a name and what follows names
      {u"100위", 0.4, 0.0},  // the beginning of one
      {u"1,23개", 0.0, 0.0},
      {u"1,29개", 0.4, 0.0},
      // Measures.
      {u"3D", 0.1, 0.1},
      {u"3D용", 0.1, 0.1},
      {u"2cm", 0.1, 0.1},
      {u"2c", 0.5, 0.5},
      {u"3kg", 0.1, 0.1},
      {u"02cm", 0.5, 0.5},
      {u"2cm로", 0.1, 0.1},
      {u"2cm에", 0.5, 0.5},
      // Latin words. How those begin that stand beside Korean, nothing tells.
      {u"room", 0.4, 0.0},
      {u"is", 0.4, 0.1},
      {u"o,", 0.4, 0.4},  // 이
      // Others aren't judged.
      {u"don't", 0.0, 0.0},
  };
  for (const auto& c : cases) {
    // Sums such as 0.4 + 0.1 are compared with a tolerance of a few units in the last place.
    EXPECT_DOUBLE_EQ(Estimate(estimators, c.word, true), c.complete) << testing::PrintToString(c.word);
    EXPECT_DOUBLE_EQ(Estimate(estimators, c.word, false), c.growing) << testing::PrintToString(c.word);
  }
}

TEST_F(KoreanEstimators, DoWithoutWordSetsAndAnalyzer) {
  models_.AddTree(Resource::kRecognitionSubVocab2, {u"2cm"});
  support::LogRecorder log;
  KoreanDictManager sets;
  ASSERT_TRUE(sets.Load(models_.Request({})));
  EXPECT_EQ(sets.measures.Find(u"2cm"), lm::BasicVocabTst::kWord);
  for (const char* line : {"Vocabulary Data load error.", "Vocabulary NumKor Data load error.",
                           "Proper Noun Data load error.", "Measure_Ko Vocabulary Data load error."}) {
    EXPECT_TRUE(log.Has(line)) << line;
  }
  EXPECT_FALSE(log.Has("Measure Vocabulary Data load error."));
  const EstimatorManager estimators(&sets, nullptr);
  EXPECT_EQ(Estimate(estimators, u"학교", true), 0.4);
  // Without an analyser the noun is empty, and the pattern's ending isn't known either, as the
  // vocabulary is absent.
  EXPECT_EQ(Estimate(estimators, u"3개", false), 0.4);
  // Passes without any vocabulary, because a growing number with misplaced separators is accepted
  // before its ending is looked up.
  EXPECT_EQ(Estimate(estimators, u"1,23개", false), 0.0);
}

}  // namespace
}  // namespace kavrin::hwr
