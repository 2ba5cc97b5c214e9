/*
 * Sends keys to Hangul and the result back to keys, and expects the return values of the two
 * directions to be opposite.
 */
#include "wesra/keyboard.h"

#include <gtest/gtest.h>

#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

TEST(Keyboard, GivesHangulForKeysAndBack) {
  const struct {
    const char* keys;
    std::u16string text;
    bool common;
  } cases[] = {
      {"gksrmf", u"한글", true}, {"rkqtk", u"갑사", true}, {"djqtdmsrhk", u"없은과", true},
      {"dhkTek", u"왔다", true}, {"cmrm", u"츠그", true},  {"hello 1", u"ㅗ디ㅣㅐ 1", false},
      {"", u"", true},
  };
  for (const auto& c : cases) {
    TypedText text;
    EXPECT_EQ(KeysToHangul(c.keys, &text), c.common) << c.keys;
    EXPECT_EQ(text.view(), Ksc(c.text)) << c.keys;
    // Some content beforehand shows that a text of common syllables leaves the output untouched.
    TypedText keys("old");
    EXPECT_EQ(HangulToKeys(text, &keys), !c.common) << c.keys;
    EXPECT_EQ(keys.view(), c.common ? "old" : c.keys);
  }
}

}  // namespace
}  // namespace kavrin::wesra
