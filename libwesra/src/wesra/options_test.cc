/*
 * Checks that SetOption stores values under known names and rejects an unknown one, and that both
 * letter readers apply the same flags.
 */
#include "wesra/options.h"

#include <gtest/gtest.h>

namespace kavrin::wesra {
namespace {

TEST(Options, AreSetByName) {
  Options options;
  EXPECT_TRUE(SetOption("OutputLevel", "3", &options));
  EXPECT_TRUE(SetOption("CnounDelimiter", "+", &options));
  EXPECT_TRUE(SetOption("DicDirPath", "/words", &options));
  EXPECT_FALSE(SetOption("NoSuchOption", "1", &options));
  EXPECT_EQ(options.output_level, 3);
  EXPECT_EQ(options.compound_delimiter, '+');
  EXPECT_EQ(options.directory.view(), "/words/");
  EXPECT_TRUE(SetOption("DicDirPath", std::string(600, 'a'), &options));
  // 600 letters are cut to 510, so that the closing slash still fits.
  EXPECT_EQ(options.directory.view(), std::string(510, 'a') + "/");
}

TEST(Options, AreSetByLetters) {
  for (const auto read : {ReadAnalysisFlags, ReadKeywordFlags}) {
    Options options;
    // Starts at 1, so that the 0 expected below must come from the letters.
    options.resolve_ambiguity = 1;
    read("m?F", &options);
    EXPECT_EQ(options.resolve_ambiguity, 0);
    EXPECT_EQ(options.use_frequent_words, 1);
  }
}

}  // namespace
}  // namespace kavrin::wesra
