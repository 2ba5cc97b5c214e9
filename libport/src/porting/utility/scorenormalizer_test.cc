/*
 * Checks a linear conversion of scores against a table, through the abstract type. The results fit
 * (score - second) * first / 5000 + fourth argument, between the second and third arguments;
 * beyond the second one the fifth is the answer, beyond the third one the sixth. The last argument
 * is true where the range rises.
 */
#include "porting/utility/scorenormalizer.h"

#include <gtest/gtest.h>

namespace kavrin {
namespace {

TEST(ScoreNormalizerTest, Converts) {
  const LinearScoreNormalizer<int> kSimilarity(-5000, 5000, 0, 0, 0x7fffffff, 5000, false);
  // Integers are cut, not rounded: 60 gives -60 * -208333 / 5000 = 2499.996, so 2499.
  const LinearScoreNormalizer<int> kPercent(-208333, 120, 0, 0, 0x7fffffff, 5000, false);
  const LinearScoreNormalizer<int> kWord(-381, 65535, 0, 0, 0x7fffffff, 5000, false);
  const LinearScoreNormalizer<int> kRising(5000, 10, 20, 100, -1, -2, true);
  const LinearScoreNormalizer<int> kFalling(-1, 0, 100000, 0, -1, -2, true);
  // The product for 5000 exceeds 32 bits before it is divided, though the result fits.
  const LinearScoreNormalizer<int> kSteep(0x7fffffff, 0, 5000, 0, -1, -2, true);
  const struct {
    const LinearScoreNormalizer<int>& normalizer;
    int score, result;
  } kCases[] = {
      {kSimilarity, 0, 5000},     {kSimilarity, 5000, 0}, {kSimilarity, 1234, 3766}, {kSimilarity, 5001, 0x7fffffff},
      {kSimilarity, -1, 5000},    {kPercent, 60, 2499},   {kPercent, 0, 4999},       {kPercent, 121, 0x7fffffff},
      {kWord, 65534, 0},          {kWord, 0, 4993},       {kRising, 10, 100},        {kRising, 20, 110},
      {kRising, 9, -1},           {kRising, 21, -2},      {kFalling, 4999, 0},       {kFalling, 5000, -1},
      {kSteep, 5000, 0x7fffffff},
  };
  for (const auto& c : kCases) {
    const AbstractScoreNormalizer<int>& normalizer = c.normalizer;
    EXPECT_EQ(normalizer.Convert(c.score), c.result) << c.score;
  }
  EXPECT_DOUBLE_EQ(LinearScoreNormalizer<double>(2500, 0, 1, 1, -1, -2, true).Convert(0.5), 1.25);
}

}  // namespace
}  // namespace kavrin
