/*
 * Checks ratings counted from a small dictionary and ratings read from a file built by hand. The
 * helper writes one digit for each letter, or a dash for a symbol without a class, and starts from
 * state 0, the beginning of a word.
 */
#include "recognizer/triads.h"

#include <gtest/gtest.h>

#include "lowlevel/types.h"

namespace recognizer {
namespace {

// How usual each letter is, from a word's start on.
std::string Rate(const Triads& triads, const std::string& text) {
  std::string rates;
  uint16_t state = 0;
  for (const char c : text) {
    const int usual = triads.Rate(static_cast<uint8_t>(c), &state);
    rates += usual < 0 ? '-' : static_cast<char>('0' + usual);
  }
  return rates;
}

TEST(TriadsTest, RatesLettersByThoseBefore) {
  std::vector<dictionary::DictWord> words = {{"the", 0}, {"ten", 0}, {"\xFC\x62\x65r", 0}};
  // Of the 29 words 28 begin with t, which gives 3; a first letter that one word has gets 2.
  for (char c = 'a'; c <= 'z'; ++c) words.push_back({std::string("tha") + c, 0});
  const auto dict = dictionary::PzDict::Load(dictionary::MakeDictImage(words));
  const Triads german(lowlevel::kGerman, *dict);
  EXPECT_EQ(Rate(german, "tha"), "333");
  EXPECT_EQ(Rate(german, "The"), "332");
  EXPECT_EQ(Rate(german, "ten"), "323") << "few words go on with e";
  EXPECT_EQ(Rate(german, "hat"), "002");
  EXPECT_EQ(Rate(german, "7the"), "-332") << "a digit begins anew";
  EXPECT_EQ(Rate(german, "\xDC\x62"), "23");
  EXPECT_EQ(Rate(Triads(lowlevel::kEnglish, *dict), "\xFC\x62"), "-2");
  // A 0 instead of a dash shows that the letter has a class, though no word uses it.
  for (const auto& [language, letters] : {std::pair(lowlevel::kFrench, "\xC0\xE0"), {lowlevel::kFinnish, "\xC4\xE4"}}) {
    EXPECT_EQ(Rate(Triads(language, *dict), letters), "00");
  }
}

TEST(TriadsTest, LoadsFiles) {
  std::string file = std::string(
                         "Tr#3Eng\0"
                         "1.0\0"
                         "\x18\0\0\0\x80\x3E\0\0\x30\0\0\0",
                         24) +
                     std::string(16000, '\0');
  // The row of blank and "a" starts at byte 10; "r" has index 18, so its 3 stands in bits 4 and 5.
  file[24 + 10 + 4] = 0x30;  // blank, "a", "r"
  const auto load = [&](Triads* triads, size_t size) {
    return triads->Load(lowlevel::kEnglish, {reinterpret_cast<const std::byte*>(file.data()), size});
  };
  Triads triads;
  // Lengths up to 30 are tried one by one, to cut the header everywhere.
  for (size_t size = 0; size < file.size(); size += size < 30 ? 1 : 997) EXPECT_FALSE(load(&triads, size)) << size;
  ASSERT_TRUE(load(&triads, file.size()));
  EXPECT_EQ(Rate(triads, "ar"), "03");
  file[30] = 1;
  EXPECT_FALSE(load(&triads, file.size())) << "the sum is wrong";
}

}  // namespace
}  // namespace recognizer
