/*
 * Checks the scores of a three-word model against probabilities worked out by hand. The blocks are
 * built once and shared, and each test sets up its own model on them. Besides the plain scores,
 * the tests cover cloning, blocks that are missing or cut short, and a subclass that steps in
 * through Scoring.
 */
#include "lm/ngrammodel.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>

#include "lm/testngrammodel.h"

namespace kavrin::lm {
namespace {

using Words = std::vector<std::u16string_view>;

// a, b and c are words 1 to 3; 16 words counted in all.
const TestNgramModel& Blocks() {
  // Static, because the models work on these blocks and need them to stay in memory.
  static const TestNgramModel blocks({u"a", u"b", u"c"}, {{{0}, 1},
                                                          {{1}, 8},
                                                          {{2}, 4, 0.25},
                                                          {{3}, 3},
                                                          {{1, 2}, 3, 0.6},
                                                          {{2, 3}, 1},
                                                          {{1, 2, 3}, 0.4},
                                                          {{2, 3, 1}, 0.2}});
  return blocks;
}

double Score(const LanguageModel& model, const Words& words) {
  // The 7 is a mark: it comes back when Lookup doesn't set the score, as for an empty sequence.
  double score = 7;
  EXPECT_EQ(model.Lookup(words, score), kSuccess);
  return score;
}

TEST(MSNgramModel, MeanLogarithmOfTheWords) {
  MSNgramModel model;
  model.SetData(Blocks().vocabulary(), Blocks().tables());
  ASSERT_EQ(model.Initialize(), kSuccess);
  const double a = 8 / 16.0;
  // The pair "a b" was counted 3 times and a 8 times; with 0.5 taken off the pair's count this
  // gives 2.5 / 8 = 0.3125.
  const double b_after_a = (3 - 0.5) / 8;
  // In the last row the factors are 0.5, 0.3125, 0.4 and 0.2, with the product 0.0125 and the mean
  // logarithm -1.0955. The final a is judged after b and c alone, as the first a has left the
  // window.
  const struct {
    Words words;
    double score;
  } cases[] = {
      {{}, 7},
      {{u"a"}, std::log(a)},
      {{u"x"}, std::log(1e-5 / 16)},
      {{u"a", u"b", u"c", u"a"}, std::log(a * b_after_a * 0.4 * 0.2) / 4},
  };
  for (const auto& c : cases) EXPECT_NEAR(Score(model, c.words), c.score, 0.005) << c.words.size();
  EXPECT_EQ(model.Find(u"c"), 3u);
  EXPECT_EQ(model.Find(u"x"), NgramModel::kUnknownWord);

  const std::unique_ptr<MSNgramModel> clone(model.Clone());
  // A clone has no tables before its own Initialize, hence 0.
  EXPECT_EQ(Score(*clone, {u"a"}), 0);
  EXPECT_EQ(clone->Initialize(), kSuccess);
  EXPECT_EQ(Score(*clone, {u"a"}), Score(model, {u"a"}));
}

TEST(MSNgramModel, MissingAndDamagedBlocks) {
  const Resource::DataType none;
  // The descriptor is a copy, so shortening it doesn't affect the shared blocks.
  Resource::DataType cut_tables = Blocks().tables();
  --cut_tables.size;
  Resource::DataType cut_vocabulary = Blocks().vocabulary();
  --cut_vocabulary.size;
  MSNgramModel model;
  // The steps build on each other, as one model keeps its blocks from step to step. The third
  // fails on its vocabulary, with the tables of the second still set; their order must not change.
  const struct {
    const Resource::DataType& vocabulary;
    const Resource::DataType& tables;
    Result result;
  } steps[] = {
      {none, none, kOutOfMemory},      {none, Blocks().tables(), kOutOfMemory},
      {cut_vocabulary, none, kFailed}, {Blocks().vocabulary(), none, kSuccess},  // the tables from before
      {none, cut_tables, kFailed},
  };
  for (const auto& step : steps) {
    model.SetData(step.vocabulary, step.tables);
    EXPECT_EQ(model.Initialize(), step.result) << &step - steps;
  }
  // The failed last step has also taken away the tables that worked in the step before.
  EXPECT_EQ(Score(model, {u"a"}), 0);
}

TEST(MSNgramModel, SubclassesChangeProbabilities) {
  class Squares : public MSNgramModel {
    Result Scoring(std::span<const uint32_t> ids, std::u16string_view word, double& prob) const override {
      // Squaring the probability doubles its logarithm, which the last check relies on.
      prob *= prob;
      return word == u"x" && ids.back() == 0 ? kNotSupported : kSuccess;
    }
  };
  Squares model;
  model.SetData(Blocks().vocabulary(), Blocks().tables());
  ASSERT_EQ(model.Initialize(), kSuccess);
  double score = 7;
  EXPECT_EQ(model.Lookup(Words{u"a", u"x"}, score), kNotSupported);
  // The a before the failing word was already added up, yet nothing of it reaches the caller.
  EXPECT_EQ(score, 7);
  EXPECT_NEAR(Score(model, {u"a"}), 2 * std::log(0.5), 0.005);
}

}  // namespace
}  // namespace kavrin::lm
