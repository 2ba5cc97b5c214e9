/*
 * Runs whole words through the analyzer and compares the best reading, written out morpheme by
 * morpheme with its tags. A record filled by hand then shows that ScoreWord keeps the ranking
 * within its bounds.
 */
#include "wesra/scoring.h"

#include <gtest/gtest.h>

#include "wesra/koreanmorphologyanalyzer.h"

namespace kavrin::wesra {
namespace {

TEST(Scoring, ChoosesTheLikeliestReading) {
  const struct {
    const char16_t* word;
    std::u16string_view best;
  } cases[] = {
      {u"사과다", u"사과/N 이/c 다/e"},
      {u"학교에서는", u"학교/N 에서는/j"},
      {u"중이란", u"중/N 이/c 으란/e"},
      {u"호랑이란", u"호랑이/N 이/c 란/e"},
      // Repaired: compounds, nouns with 하, names.
      {u"대학생활이", u"대학생활/N 이/j"},
      {u"발전위원회", u"발전위원회/N"},
      {u"생각치", u"생각/N 하/t 지/e"},
      {u"김은아", u"김은아/N"},
      // Unknown ones.
      {u"블라블라를", u"블라블라/N 을/j"},
      {u"블라블라했습니다", u"블라블라/N 하/t 었/f 습니다/e"},
      {u"한라고등학교에서", u"한라고등학교/N 에서/j"},
      {u"PC방에서", u"PC방/N 에서/j"},
  };
  ma::KoreanMorphologyAnalyzer analyzer;
  ASSERT_EQ(analyzer.Initialize(), kSuccess);
  // One analyzer serves all the words, so Initialize is needed only once.
  for (const auto& c : cases) {
    WideString result;
    EXPECT_EQ(analyzer.Analysis(c.word, &result), kSuccess);
    EXPECT_EQ(result.view(), c.best);
  }
}

// An analysis may stand twice, so that ten need more than ten places.
TEST(Scoring, RefusesWhatTheRankingCannotHold) {
  Work work;
  ZelmWord word;
  word.status = kGuessed;
  // Add answers null when the record is full, which ends the loop. By then the analyses are all
  // alike, so nothing but their number can limit the ranking.
  while (KWord* a = word.Add()) {
    a->tag = 'N';
    a->pattern = kNoun;
    a->dicinfo = kKnownWithoutCode;
    a->nsfx = 27;  // 및
  }
  ScoreWord(&word, &work);
  EXPECT_LE(word.rankcount, 11);
}

}  // namespace
}  // namespace kavrin::wesra
