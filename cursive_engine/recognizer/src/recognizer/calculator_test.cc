/*
 * Checks that a written sum gets its value and that other texts stay as they are. The arithmetic
 * goes through AppendValue, which works in place and reports nothing, so a refusal shows as an
 * unchanged text. Further tests build a locale with a decimal comma, send strokes through the
 * whole recognizer, and call CorvistaCalc with separators that AppendValue doesn't use.
 */
#include "recognizer/calculator.h"

#include <gtest/gtest.h>
#include <scrb/hwr.h>
#include <unistd.h>

#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <vector>

namespace {

// The value equals the count of numbers. Parse takes 32 at most, so Sum(32) is worked out and
// Sum(33) refused.
std::string Sum(int numbers) {
  std::string text = "1";
  while (--numbers > 0) text += "+1";
  return text + "=";
}

TEST(Calculator, PutsTheValueBehindTheText) {
  // An empty value means that the text must stay. Literals with a hexadecimal escape are split, or
  // the escape would swallow the digit behind it. In "1-2*3+4=" the product leaves 0 and 6, the
  // minus holds for both, and 1 - 0 - 6 + 4 gives -1.
  const struct {
    std::string text, value;
  } cases[] = {
      {"12*3=", "36"},
      {"2+3*4=", "14"},
      {"10-4/2=", "8"},
      {"8/4/2=", "1"},
      {"1-2*3+4=", "-1"},
      {"2x3=", "6"},
      {"2\xD7"
       "3=",
       "6"},
      {"6:3=", "2"},
      {"6\xF7"
       "4=",
       "1.5"},
      {"-5+2=", "-3"},
      {"5--3=", "8"},
      {"0*-3=", "0"},
      {"1,000+1'000=", "2000"},
      {"1.5+1.5=", "3"},
      {"5.+1=", "6"},
      {"1/3=", "0.333333"},
      {"99999999999999999999*9=", "900000000000000000000"},
      {Sum(32), "32"},
      // No sums.
      {"-+5=", ""},
      {"5+--3=", ""},
      {"1007=", ""},
      {"===", ""},
      {"1/0=", ""},
      {"2=3=", ""},
      {"2+a=", ""},
      {"2+33", ""},
      {"2+3=4=", ""},
      {Sum(33), ""},
      {std::string(200, '1') + "+1=", ""},
  };
  for (const auto& c : cases) {
    std::string text = c.text;
    recognizer::AppendValue(text);
    EXPECT_EQ(text, c.text + c.value);
  }
  // The blank behind the equals sign makes room for the value, those within the text stay.
  std::string text = "12 * 3 = ";
  recognizer::AppendValue(text);
  EXPECT_EQ(text, "12 * 3 =36");
}

TEST(Calculator, CountsAlikeWhereDecimalsHaveAComma) {
  const std::string folder = testing::TempDir() + "calculator_test." + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  // The stream closes at the end of this statement, so localedef finds the file complete.
  std::ofstream(folder + "/source") << "LC_NUMERIC\ncopy \"de_DE\"\nEND LC_NUMERIC\n";
  // It complains about all that a whole locale has.
  (void)!std::system(("cd " + folder + " && localedef -c -i source ./comma >log 2>&1").c_str());
  setenv("LOCPATH", folder.c_str(), 1);
  // Whether the locale loads decides if the test can run, not the exit status of localedef.
  const bool found = std::setlocale(LC_NUMERIC, "comma") != nullptr;
  std::filesystem::remove_all(folder);
  if (!found) GTEST_SKIP() << "needs the package locales";
  // strtod stops at the point, which proves that the comma is in force; without that the next
  // check would show nothing.
  EXPECT_EQ(std::strtod("1.5", nullptr), 1);
  std::string text = "1.5+2=";
  recognizer::AppendValue(text);
  EXPECT_EQ(text, "1.5+2=3.5");
  // The locale holds for the whole process, so later tests would inherit the comma.
  std::setlocale(LC_NUMERIC, "C");
}

TEST(Calculator, WorksOutWhatWasWritten) {
  const std::vector<CGPoint> strokes[] = {
      {{0, 55}, {40, 0}, {40, 200}},
      {{5, 199}, {75, 199}},
      {{100, 45}, {115, 10}, {145, 0}, {175, 15}, {180, 50}, {165, 90}, {100, 200}, {190, 200}},
      {{245, 15}, {245, 90}},
      {{210, 25}, {280, 75}},
      {{280, 25}, {210, 75}},
      {{300, 20}, {340, 0}, {375, 20}, {370, 70}, {330, 90}, {375, 110}, {385, 160}, {350, 195}, {300, 180}},
      {{410, 100}, {460, 100}},
      {{410, 125}, {460, 125}},
  };
  HWRRecognizer hwr = HWR_InitRecognizer(nullptr, nullptr, nullptr, nullptr, HWR_ENGLISH, nullptr);
  HWR_SetRecognitionMode(hwr, HWR_CUSTOM);
  // The 6 of the expected result is not among these characters: it is the computed value, not
  // something read from the strokes.
  HWR_SetCustomCharset(hwr, "123", "*=");
  for (const std::vector<CGPoint>& corners : strokes) {
    std::vector<CGPoint> points = {corners[0]};
    for (size_t i = 1; i < corners.size(); ++i) {
      const CGPoint a = corners[i - 1], b = corners[i];
      // Starting at 1 keeps a shared corner from coming twice: the 3 corners of the first stroke
      // make 17 points.
      for (int k = 1; k <= 8; ++k) points.push_back({a.x + (b.x - a.x) * k / 8, a.y + (b.y - a.y) * k / 8});
    }
    HWR_RecognizerAddStroke(hwr, points.data(), static_cast<int32_t>(points.size()));
  }
  HWR_Recognize(hwr);
  EXPECT_STREQ(HWR_GetResult(hwr), "12*3=36");
  HWR_FreeRecognizer(hwr, nullptr, nullptr, nullptr);
}

TEST(Calculator, TakesOtherSeparators) {
  double value = 0;
  // The decimal sign comes first, then the one for groups, so "1.000,5" is read as 1000.5.
  EXPECT_EQ(CorvistaCalc("1.000,5+1=", ",.", &value), 1);
  EXPECT_EQ(value, 1001.5);
}

}  // namespace
