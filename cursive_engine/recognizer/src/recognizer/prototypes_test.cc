#include "recognizer/prototypes.h"

#include <gtest/gtest.h>

namespace recognizer {
namespace {

// The table is empty when it was made for another version of the analysis: scripts/letter-prototypes makes it anew.
TEST(PrototypesTest, HaveAllLettersOfThisAnalysis) {
  for (char c = 'a'; c <= 'z'; ++c) EXPECT_NE(Prototypes::BuiltIn().Find(c), nullptr) << c;
}

TEST(PrototypesTest, ArePrintedAndParsed) {
  const std::string text = Prototypes::BuiltIn().Print();
  Prototypes parsed;
  ASSERT_TRUE(parsed.Parse(text));
  EXPECT_EQ(parsed.Print(), text);
  const std::string damaged[] = {"", "v00\n", "c6100\n" + text, text + "s", text + "c0000\n", text + " 0g\n"};
  for (const std::string& d : damaged) EXPECT_FALSE(parsed.Parse(d)) << d.substr(0, 20);
  EXPECT_EQ(parsed.Print(), text);
}

}  // namespace
}  // namespace recognizer
