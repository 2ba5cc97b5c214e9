/*
 * Feeds short sentences to FindKeywords and FindKeywordPlaces and compares types, texts and places
 * with what is expected. The sentences go in as KS C 5601, UTF-8 or Johab. Options, loaded stop
 * words and the code of the text are held by a Work, so the tests don't share one. Where several
 * texts go through the same Work, the earlier ones must not show in the later results.
 */
#include "wesra/keywords.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <memory>

#include "wesra/setup.h"
#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

// Puts the type letter, the text and a blank for each keyword into one string, such as "N학교 N사과 ".
// Unless `utf8` is set, the text is taken for KS C 5601 and goes through Johab to become
// comparable with the literals.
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

// With the options of a new Work a repeated noun comes twice, a compound gives its parts but not
// itself, and a verb has 다 in place of its endings.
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
      {"AddCnounComponents", "1", u"민주주의국가를", "P민주 P주의 P국가 "},
      {"AddCnounComponents", "2", u"민주주의국가를", "P민주 P주의 P국가 P민주주의 "},
      {"AddCnounComponentsMore", "1", u"ab12를 PC방을", "Pab P12 Qab12 PPC P방 QPC방 "},
      {"CnounDelimiter", "+", u"정보통신을 PC통신을", "P정보+통신 DPC+통신 "},
      {"RemoveDupStems", "0", u"통신정보통신을", "P통신 P정보 P통신 "},
      {"CnounDelimiter", "", u"서울대학교를", "P서울 P대학교 p대학 "},
      {"UseStopwordDic", "1", u"학교에서 뭉칠경우에 못갈리 없다 쁌쁌이랄을 쁌쁌쁌쁌이지 쁌쁌하기이다",
       "N학교 V없다 K쁌쁌 "},
  };
  // An option stays set in its Work, so every case gets a new one.
  for (const auto& c : cases) {
    const auto work = std::make_unique<Work>();
    ASSERT_TRUE(SetOption(c.option, c.value, &work->options));
    EXPECT_EQ(Keywords(Ksc(c.text), work.get(), false), c.keywords) << c.option;
  }
}

TEST(Keywords, KeepHanjaAndDropMarks) {
  auto work = std::make_unique<Work>();
  Keyword keywords[kMaxKeywords];
  const std::string school = "\xF9\xCA\xCE\xE8";  // 學校
  ASSERT_EQ(FindKeywords(school + Ksc(u"에서"), keywords, work.get()), 1);
  EXPECT_EQ(keywords[0].text.view(), school);
  // Johab text has its marks in its words.
  work->options.input_code = kJohabCode;
  EXPECT_EQ(Keywords(Text(u"한글)은 하늘"), work.get(), false), "*한글 N하늘 ");
}

TEST(Keywords, SkipStopWordsInCompounds) {
  // The process number keeps test runs at the same time from sharing the file.
  const std::string path = testing::TempDir() + "stop" + std::to_string(getpid());
  std::ofstream(path, std::ios::binary) << Ksc(u"0정보\n*방\n_PC\n");
  const auto work = std::make_unique<Work>();
  SetOption("UseStopwordDic", "1", &work->options);
  SetOption("StopDicName", "/nowhere", &work->options);
  EXPECT_FALSE(LoadWordFiles(work.get()));
  EXPECT_EQ(work->options.error, kNoStopWords);
  SetOption("StopDicName", path, &work->options);
  EXPECT_TRUE(LoadWordFiles(work.get()));
  std::filesystem::remove(path);
  // The file is gone by now, so the words must be in the Work. 정보 is dropped both alone and from
  // 정보통신, and PC from PC방.
  EXPECT_EQ(Keywords(Ksc(u"정보 정보통신 PC방을"), work.get(), false), "P통신 P방 ");
}

TEST(Keywords, KnowTheirPlaces) {
  const auto work = std::make_unique<Work>();
  for (const std::string& text : {std::string("큰 정보통신을 먹었다"), Ksc(u"큰 정보통신을 먹었다")}) {
    // One syllable stands before the first blank, so this is the size of a syllable: 3 bytes in
    // UTF-8, 2 in KS C 5601.
    const size_t syllable = text.find(' ');
    Keyword keywords[kMaxKeywords];
    std::string_view places[kMaxKeywords];
    const size_t count = FindKeywords(text, keywords, work.get());
    ASSERT_EQ(FindKeywordPlaces(text, places, work.get()), count);
    ASSERT_GE(count, 3);
    const Keyword& part = keywords[count - 2];  // 통신
    EXPECT_EQ(part.begin, 2 * syllable);
    EXPECT_EQ(part.size, 2 * syllable);
    // Before 통신 are 큰, a blank and 정보: 3 * 3 + 1 = 10 bytes in UTF-8, 3 * 2 + 1 = 7 in KS C 5601.
    // Its `begin` counts from the start of its word instead, so it is 6 or 4.
    EXPECT_EQ(places[count - 2].data(), text.data() + 3 * syllable + 1);
    EXPECT_EQ(places[count - 2], part.text.view());
    EXPECT_EQ(keywords[count - 1].size, syllable);  // 먹
    EXPECT_EQ(places[count - 1].data(), text.data());
  }
}

}  // namespace
}  // namespace kavrin::wesra
