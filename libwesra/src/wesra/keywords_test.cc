#include "wesra/keywords.h"

#include <gtest/gtest.h>

#include <memory>

#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

std::string Keywords(std::string_view text, Work* work, bool utf8) {
  Keyword keywords[kMaxKeywords];
  std::string result;
  for (size_t count = FindKeywords(text, keywords, work), i = 0; i < count; ++i) {
    std::string word(keywords[i].text.view());
    if (!utf8) {
      KscToJohab(word.data(), word.size());
      word = Readable(word);
    }
    result += keywords[i].type + word + " ";
  }
  return result;
}

TEST(Keywords, AreStemsAndPartsOfCompounds) {
  const struct {
    std::u16string_view text;
    const char* keywords;
  } cases[] = {
      {u"학교에서 사과를 먹었다.", "N학교 N사과 V먹다 "},
      {u"정보통신을", "P정보 P통신 "},
      {u"사과나 사과는", "N사과 N사과 "},
      {u"", ""},
  };
  const auto work = std::make_unique<Work>();
  for (const auto& c : cases) EXPECT_EQ(Keywords(Ksc(c.text), work.get(), false), c.keywords);
}

// A text in UTF-8 changes nothing for the next one.
TEST(Keywords, ComeInTheCodeOfTheText) {
  const auto work = std::make_unique<Work>();
  EXPECT_EQ(Keywords("학교에서 사과를", work.get(), true), "N학교 N사과 ");
  EXPECT_EQ(Keywords("für!", work.get(), true), "Sfür ");
  EXPECT_EQ(Keywords(Ksc(u"학교에서"), work.get(), false), "N학교 ");
}

}  // namespace
}  // namespace kavrin::wesra
