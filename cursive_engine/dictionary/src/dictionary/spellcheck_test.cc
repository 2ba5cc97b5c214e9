/*
 * Tests suggestions, the recognition of words and their enumeration on small dictionaries made in
 * memory. Suggest merges the answers from a main and a user list, so the expected texts fix their
 * order as well as their choice.
 */
#include "dictionary/spellcheck.h"

#include <gtest/gtest.h>

namespace dictionary {
namespace {

std::unique_ptr<PzDict> Dict(const std::vector<DictWord>& words) { return PzDict::Load(MakeDictImage(words)); }

TEST(SpellCheckTest, Suggests) {
  const auto main = Dict({{"the", 0}, {"house", 2}, {"horse", 1}, {"boat", 0}, {"USA", 0}, {"houses", 0}});
  const auto user = Dict({{"houseboat", 0}, {"boat", 0}});
  const struct {
    const char* word;
    bool complete;
    const char* texts;
  } cases[] = {
      {"teh", false, "the|"},
      {"(teh)", false, "(the)|"},
      {"(Teh", false, "(The|"},
      {"usa", false, "USA|"},
      {"hcuse", false, "house|horse|"},
      {"theboat", false, "the boat|"},
      {"Hou", true, "house|houseboat|houses|"},
      {"boat", false, ""},
      {"t", false, ""},
      {"?!", false, ""},
  };
  for (const auto& c : cases) {
    std::string texts;
    for (const std::string& text : Suggest(c.word, main.get(), user.get(), c.complete)) texts += text + "|";
    EXPECT_EQ(texts, c.texts) << c.word;
  }
}

// The search opens vertex below vertex; the last one that it may open has every letter.
TEST(SpellCheckTest, HasRoomForEveryLetter) {
  std::vector<DictWord> words;
  std::string beginning = "\5\5";
  // Three times 251 and 46 make 799 records, one below the limit, so the fifth vertex is still
  // opened and fills 1050.
  for (const int letters : {251, 251, 251, 46, 251}) {
    for (int i = 0; i < letters; ++i) words.push_back({beginning + static_cast<char>(kFirstLetter + i), 0});
    beginning += '\5';
  }
  // Endings are free in a completion, so only the limit on answers ends the list.
  EXPECT_EQ(SpellCheckWord("\5\5", *Dict(words), true).size(), 10u);
}

TEST(SpellCheckTest, KnowsWordsAsTheyAreWritten) {
  const auto dict = Dict({{"it's", 0}, {"Paris", 0}, {"boat", 0}});
  for (const char* word : {"it's", "It's", "\"Boat!\"", "Paris,"}) EXPECT_TRUE(IsKnown(word, dict.get())) << word;
  for (const char* word : {"", "paris", "BOAT", "...", "boats"}) EXPECT_FALSE(IsKnown(word, dict.get())) << word;
}

TEST(SpellCheckTest, EnumeratesWordsUntilStopped) {
  const std::string longest(kMaxWord, 'z');
  const auto dict = Dict({{"b", 0}, {"a", 0}, {"ab", 0}, {longest, 0}});
  std::string all;
  const auto visit = [&](const char* word) { return (all += word) != "aab"; };
  // Only "a" counts: the visit of "ab" makes the text "aab" and stops.
  EXPECT_EQ(EnumWords(dict.get(), visit), 1);
  all = ":";
  // With ":" in front the text never equals "aab", so all four are visited.
  EXPECT_EQ(EnumWords(dict.get(), visit), 4);
  EXPECT_EQ(all, ":aabb" + longest);
}

}  // namespace
}  // namespace dictionary
