/*
 * Checks that the built-in prototypes cover the alphabets of the languages, and that printing and
 * parsing undo each other.
 */
#include "recognizer/prototypes.h"

#include <gtest/gtest.h>

#include "lowlevel/base.h"
#include "recognizer/search.h"

namespace recognizer {
namespace {

// The table is empty when it was made for another version of the analysis: scripts/letter-prototypes makes it anew.
TEST(PrototypesTest, HaveAllLettersOfThisAnalysis) {
  for (const int language : {lowlevel::kEnglish, lowlevel::kFrench, lowlevel::kGerman, lowlevel::kSpanish,
                             lowlevel::kItalian, lowlevel::kSwedish, lowlevel::kNorwegian, lowlevel::kDutch,
                             lowlevel::kDanish, lowlevel::kPortuguese, lowlevel::kFinnish}) {
    for (const char c : SearchSettings::ForLanguage(language).alphabet) {
      // Alphabets are tried in both cases, as the search may write a letter either way.
      for (const int cased : {lowlevel::ToLower(c), lowlevel::ToUpper(c)}) {
        EXPECT_NE(Prototypes::BuiltIn().Find(lowlevel::OSToRec(cased, language)), nullptr)
            << language << " " << (cased & 0xFF);
      }
    }
  }
}

TEST(PrototypesTest, ArePrintedAndParsed) {
  const std::string text = Prototypes::BuiltIn().Print();
  Prototypes parsed;
  ASSERT_TRUE(parsed.Parse(text));
  EXPECT_EQ(parsed.Print(), text);
  // In turn: no version, a wrong one, a letter before the version, a line cut short, a code out of
  // range, and an element with a wrong length and digit.
  const std::string damaged[] = {"", "v00\n", "c6100\n" + text, text + "s", text + "c0000\n", text + " 0g\n"};
  for (const std::string& d : damaged) EXPECT_FALSE(parsed.Parse(d)) << d.substr(0, 20);
  // The set that was parsed first must have come through all the refused texts unchanged.
  EXPECT_EQ(parsed.Print(), text);
}

}  // namespace
}  // namespace recognizer
