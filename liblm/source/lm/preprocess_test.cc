/*
 * Runs PreProcess on small lattices and compares scores, words and the order of the candidates.
 * The first test looks at the scores alone, the second at the cutting and joining of texts.
 */
#include "lm/preprocess.h"

#include <gtest/gtest.h>

#include <cmath>

#include "lm/testlattice.h"

namespace kavrin::lm {
namespace {

TEST(PreProcess, ScoresRelativeToTheFirstCandidate) {
  // The logarithm of a relative value of 0.
  const double none = -std::numeric_limits<double>::infinity();
  // In the first row 1500 is half of 3000, 4000 is capped at 1 and -10 has the other sign. In the
  // second, -4 is better than -2 and is capped, while 0 ends up at minus infinity like 3.
  const struct {
    std::vector<double> recognition;
    std::vector<double> language;
  } cases[] = {
      {{3000, 1500, 4000, -10}, {0, std::log(0.5), 0, none}},
      {{-2, -1, -4, 3, 0}, {0, std::log(0.5), 0, none, none}},
      {{0, 0, -1, 1}, {0, 0, 0, none}},
      {{}, {}},
  };
  for (const auto& c : cases) {
    std::vector<TestCandidate> position;
    for (const double score : c.recognition) position.push_back({u"a", score});
    Context context;
    FillLattice(&context, {position}, kRecognitionScore);
    EXPECT_EQ(PreProcess().Run(context), kSuccess);
    std::vector<double> language;
    for (Node& node : context.GetNodeData()[0]) language.push_back(node.score[kLanguageScore]);
    EXPECT_EQ(language, c.language) << "after " << c.recognition.size() << " scores";
  }
}

TEST(PreProcess, CutsWordsAndJoinsTheFirstTwo) {
  const struct {
    std::u16string_view text;
    std::string_view candidates;  // "text=word,word;" each
  } cases[] = {
      {u"ab", "ab=ab;"},       {u"ab cd ef", "ab cd ef=ab,cd,ef;abcd ef=abcd ef;"},
      {u" a", " a=a;a=a;"},    {u"a  b", "a  b=a,b;a b=a b;"},
      {u"a\tb", "a\tb=a\tb;"}, {u"", "=;"},
  };
  // Its address marks the candidate under test. The joined copy carries the same pointer, which
  // tells both from the "z" behind them.
  const int data = 0;
  for (const auto& c : cases) {
    Context context;
    FillLattice(&context, {{{c.text, 8}, {u"z", 4}}}, kRecognitionScore);
    context.GetNodeData()[0].front().data = &data;
    EXPECT_EQ(PreProcess().Run(context), kSuccess);
    std::string candidates;
    for (Node& node : context.GetNodeData()[0]) {
      if (node.data != &data) break;
      candidates += Narrow(node.text) + '=' + WordsOf(node) + ';';
      EXPECT_EQ(node.score[kRecognitionScore], 8);
      EXPECT_EQ(node.score[kLanguageScore], 0);
    }
    EXPECT_EQ(candidates, c.candidates);
    // Still the last one, so the copy was inserted before it.
    EXPECT_EQ(WordsOf(context.GetNodeData()[0].back()), "z");
  }
}

}  // namespace
}  // namespace kavrin::lm
