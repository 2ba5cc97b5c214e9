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

TEST(Keywords, FollowTheOptions) {
  const struct {
    const char* option;
    const char* value;
    std::u16string_view text;
    const char* keywords;
  } cases[] = {
      {"Query", "1", u"쁌중에 학교에서", "K쁌중 N학교 "},
      {"Query", "3", u"나는 PC 갔다 !", "C나는 *PC C갔다 "},
      {"ExtractAllStems", "5", u"사과를 먹었다. 먹기로", "N사과 V먹었다 v먹기 "},
      {"OutputMode", "3", u"친구들은", "N친구들 N친구 "},
      {"AddAlphanumsWithHangul", "2", u"12개까지", "%12개 "},
      {"CnounDelimiter", "+", u"정보통신을 PC통신을", "P정보+통신 DPC+통신 "},
      {"RemoveDupStems", "0", u"통신정보통신을", "P통신 P정보 P통신 "},
      {"CnounDelimiter", "", u"서울대학교를", "P서울 P대학교 p대학 "},
      {"UseStopwordDic", "1", u"학교에서 뭉칠경우에 못갈리 없다 쁌쁌이랄을 쁌쁌쁌쁌이지", "N학교 V없다 K쁌쁌 "},
  };
  for (const auto& c : cases) {
    const auto work = std::make_unique<Work>();
    ASSERT_TRUE(SetOption(c.option, c.value, &work->options));
    EXPECT_EQ(Keywords(Ksc(c.text), work.get(), false), c.keywords) << c.option;
  }
}

TEST(Keywords, KnowTheirPlaces) {
  const auto work = std::make_unique<Work>();
  for (const std::string& text : {std::string("큰 정보통신을 먹었다"), Ksc(u"큰 정보통신을 먹었다")}) {
    const size_t syllable = text.find(' ');
    Keyword keywords[kMaxKeywords];
    std::string_view places[kMaxKeywords];
    const size_t count = FindKeywords(text, keywords, work.get());
    ASSERT_EQ(FindKeywordPlaces(text, places, work.get()), count);
    ASSERT_GE(count, 3);
    const Keyword& part = keywords[count - 2];  // 통신
    EXPECT_EQ(part.begin, 2 * syllable);
    EXPECT_EQ(part.size, 2 * syllable);
    EXPECT_EQ(places[count - 2].data(), text.data() + 3 * syllable + 1);
    EXPECT_EQ(places[count - 2], part.text.view());
    EXPECT_EQ(keywords[count - 1].size, syllable);  // 먹
    EXPECT_EQ(places[count - 1].data(), text.data());
  }
}

}  // namespace
}  // namespace kavrin::wesra
