/*
 * Checks MendNumbers on texts that should change and on lookalikes that should not, such as words,
 * names and ideographs.
 */
#include "hwr/recognizer/number_text.h"

#include <gtest/gtest.h>

#include <string>

namespace kavrin::hwr {
namespace {

TEST(MendNumbers, OnlyWhereDigitsAre) {
  const struct {
    std::u16string read, meant;
    bool with_signs = true;
  } cases[] = {
      {u"l2", u"12"},         {u"I2月l日", u"12月l日"},  {u"i,200", u"1,200"}, {u"l0:3丨", u"10:31"},
      {u"A4l", u"A4l"},       {u"Ill", u"Ill"},          {u"hi,20", u"hi,20"}, {u"a十b二7", u"a+b=7"},
      {u"二十一", u"二十一"}, {u"7十8", u"7十8", false}, {u"", u""},
  };
  for (const auto& c : cases) {
    std::u16string text = c.read;
    MendNumbers(text, c.with_signs);
    EXPECT_EQ(text, c.meant) << testing::PrintToString(c.read);
  }
}

}  // namespace
}  // namespace kavrin::hwr
