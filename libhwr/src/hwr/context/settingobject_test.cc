/*
 * Checks how the caller's settings become those of a recognition: which characters are in force,
 * that later changes by the caller don't reach the copy, and that a copy without enough memory is
 * empty instead of partial. The tests fill a setting through its setters, call
 * CopyRecognizeSetting and read the copy and its character table.
 */
#include "hwr/context/settingobject.h"

#include <gtest/gtest.h>

#include <string>

#include "support/failing_allocator.h"

namespace kavrin::hwr {
namespace {

// Joins the keys in the table's own order, which the cases expect to be ascending, with the zero
// unit first.
std::u16string Characters(const SettingObject& setting) {
  std::u16string text;
  for (const auto& item : setting.recognition_characters) text += item.first;
  return text;
}

TEST(SettingObject, ChoosesTheCharactersInForce) {
  using namespace std::string_literals;
  const struct {
    const char* name;
    std::u16string user;
    int32_t language;
    std::u16string set;
    std::u16string sorted;
  } cases[] = {
      {"punctuation", u"", 0, u"?.,!@-\0"s, u"\0!,-.?@"s},
      {"symbol language", u"", 133, u"!\"#$%&'()*+,-./:;<=>?@[]^_`|~{}\\\0"s, u"\0!\"#$%&'()*+,-./:;<=>?@[\\]^_`{|}~"s},
      {"user's, with a repeat", u"baa", 133, u"baa\0"s, u"\0ab"s},
  };
  // The set keeps order and repeats while the table has each character once: "baa" gives three
  // units and a zero, but the table holds zero, "a" and "b". That case also shows that a user's
  // set wins over the symbol language.
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    SettingObject setting;
    EXPECT_EQ(setting.AddLanguage(c.language, 0), kSuccess);
    EXPECT_EQ(setting.SetUserCharSet(c.user.data(), c.user.size()), kSuccess);
    setting.CopyRecognizeSetting();
    EXPECT_EQ(setting.recognition.character_set.view(), c.set);
    EXPECT_EQ(Characters(setting), c.sorted);
  }
}

TEST(SettingObject, RecognitionReadsOnlyTheCopy) {
  SettingObject setting;
  EXPECT_EQ(setting.recognition.candidate_count, 10u);
  EXPECT_EQ(setting.recognition.size_rate, 40);
  EXPECT_EQ(setting.AddLanguage(101, 0x20), kSuccess);
  EXPECT_EQ(setting.AddLanguage(0, 0), kSuccess);
  EXPECT_EQ(setting.SetUserCharSet(u"xy", 2), kSuccess);
  EXPECT_TRUE(setting.caller.multi_line);
  EXPECT_TRUE(setting.recognition.languages.empty());
  setting.CopyRecognizeSetting();
  setting.ClearLanguage();
  EXPECT_FALSE(setting.caller.multi_line);
  EXPECT_TRUE(setting.recognition.multi_line);
  ASSERT_EQ(setting.recognition.languages.size(), 2u);
  EXPECT_EQ(setting.recognition.languages[0].id, 101);

  // The new object takes the recognition copy, so it has two languages although ClearLanguage has
  // emptied the caller's list by now.
  const SettingObject other(&setting);
  EXPECT_EQ(other.caller.languages.size(), 2u);
  EXPECT_TRUE(other.caller.multi_line);
  EXPECT_EQ(other.caller.character_set, u"xy");
  EXPECT_TRUE(other.recognition.languages.empty());
}

TEST(SettingObject, WithoutMemoryNothingIsHalfCopied) {
  SettingObject setting;
  EXPECT_EQ(setting.AddLanguage(0, 0), kSuccess);
  support::ForEachFailedAllocation([&](int n) {
    setting.CopyRecognizeSetting();
    const bool whole = !setting.recognition.languages.empty();
    // 7 is the six default signs and the zero unit.
    EXPECT_EQ(setting.recognition.character_set.size(), whole ? 7u : 0u) << n;
    EXPECT_EQ(setting.recognition_characters.size(), whole ? 7u : 0u) << n;
  });
  support::FailingAllocator allocator(1, true);
  SettingObject empty;
  EXPECT_EQ(empty.AddLanguage(0, 0x20), kFailed);
  // The option bit must not leave its flag behind when the language itself wasn't stored.
  EXPECT_FALSE(empty.caller.multi_line);
  EXPECT_EQ(empty.SetUserCharSet(u"abcdefgh", 8), kFailed);
}

}  // namespace
}  // namespace kavrin::hwr
