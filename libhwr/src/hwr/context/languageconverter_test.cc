/*
 * Feeds ids and option bits through a SettingObject into LanguageConverter and compares the
 * resulting map as text. Convert does this for a list of languages; the other tests look at the
 * single character flag and the log.
 */
#include "hwr/context/languageconverter.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <string>
#include <vector>

#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// "42:0/0 86:1/0" is language:options/variant in hexadecimal.
std::string Convert(const std::vector<SettingObject::Language>& languages) {
  SettingObject setting;
  for (const auto& language : languages) EXPECT_EQ(setting.AddLanguage(language.id, language.options), kSuccess);
  // Run reads the recognition copy, which AddLanguage alone doesn't fill.
  setting.CopyRecognizeSetting();
  lm::LanguageRangeMap map;
  EXPECT_EQ(LanguageConverter().Run(setting, &map), kSuccess);
  std::string text;
  for (const auto& [language, range] : map) {
    // The longest word has 30 characters and its end: a space, 11 for the language, two separators
    // and twice 8 hexadecimal digits.
    char word[50];
    std::snprintf(word, sizeof(word), "%s%d:%x/%x", text.empty() ? "" : " ", language, range.options, range.variant);
    text += word;
  }
  return text;
}

// The map is in order of language, not of request: 151 and 101 come out as 31, then 86. Of 70, -1,
// 152 and 3 the first three have no row and leave no trace.
TEST(LanguageConverter, FindsLanguagesAndUnitesTheirBits) {
  const struct {
    std::vector<SettingObject::Language> languages;
    const char* map;
  } cases[] = {
      {{{0, 0}}, "42:0/0"},
      {{{0, 0x4}, {1, 0x8}}, "42:c000/0"},
      {{{103, 0}, {108, 0}}, "31:0/b"},
      {{{151, 0}, {101, 0}}, "31:0/1000 86:0/0"},
      {{{13, 0}, {14, 0}, {58, 0}}, "52:0/0 73:0/0 147:0/0"},
      {{{119, 0}}, "7:2000/0"},
      {{{128, 0}}, "193:10/0"},
      {{{42, 0}, {25, 0}}, "139:0/1 156:0/8"},
      {{{70, 0}, {-1, 0}, {152, 0}, {3, 0}}, "55:0/0"},
      // Cursive excludes unistroke; unistroke with a case bit means both cases.
      {{{0, 0xc0}}, "42:4/0"},
      {{{0, 0x40}}, "42:8/0"},
      {{{0, 0x44}}, "42:c008/0"},
      {{{0, 0x300}}, "42:0/0"},
      {{{0, 0x30f421}}, "42:13f03/0"},
  };
  for (const auto& c : cases) EXPECT_EQ(Convert(c.languages), c.map);
}

TEST(LanguageConverter, OnlySingleCharacterModeSetsTheFlag) {
  for (const int32_t mode : {SettingObject::kSingleCharacter, SettingObject::kMultiCharacter}) {
    SettingObject setting;
    setting.recognition.mode = mode;
    lm::LanguageRangeMap map;
    EXPECT_EQ(LanguageConverter().Run(setting, &map), kSuccess);
    EXPECT_EQ(map.single_character, mode == SettingObject::kSingleCharacter);
  }
}

TEST(LanguageConverter, LogsWhatItMakesOfASetting) {
  support::LogRecorder log;
  EXPECT_EQ(Convert({{0, 0x100}, {70, 0}}), "42:0/0");
  // The log has the caller's bits, 0x100 as 256, although they set no option.
  EXPECT_TRUE(log.Has("language: 42(English), option: 256\n"));
  EXPECT_TRUE(log.Has("DTYPE_WANSUNG\n"));
  EXPECT_TRUE(log.Has("Not supported language: 70"));
}

}  // namespace
}  // namespace kavrin::hwr
