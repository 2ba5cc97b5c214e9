/*
 * Tests the list of slips from all sides: single corrections, the lists built in for each
 * language, text import and export, and the binary form. The last two also check what a refusal
 * leaves behind, by putting in an entry first and looking for it afterwards. Files are cut at each
 * length and changed at each byte.
 */
#include "dictionary/wordlist.h"

#include <gtest/gtest.h>

#include "lowlevel/types.h"

namespace dictionary {
namespace {

constexpr uint32_t kUsual = WordList::kAnyCase | WordList::kSure;

TEST(WordListTest, Corrects) {
  WordList list;
  EXPECT_TRUE(list.Add("teh", "the"));
  // Refused because "teh" matches in any case; "Mr" below has no flags and so leaves "mr" alone.
  EXPECT_FALSE(list.Add("TEH", "ten"));
  EXPECT_TRUE(list.Add("Mr", "Mister", 0));
  EXPECT_TRUE(list.Add("off", "on", kUsual | WordList::kOff));
  EXPECT_TRUE(list.Add("alot", "a little"));
  // Without the last argument a second "alot" would be refused; with it the first answer is
  // replaced.
  EXPECT_TRUE(list.Add("alot", "a lot", kUsual, true));
  EXPECT_FALSE(list.Add("", "a") || list.Add("b", "") || list.Add(std::string(WordList::kMaxText + 1, 'a'), "a"));
  const struct {
    const char *word, *correction;
  } cases[] = {{"teh", "the"}, {"Teh", "The"}, {"TEH", "THE"},    {"tehe", ""}, {"Mr", "Mister"},
               {"mr", ""},     {"off", ""},    {"alot", "a lot"}, {"", ""}};
  for (const auto& c : cases) EXPECT_EQ(list.Correct(c.word), c.correction) << c.word;
}

TEST(WordListTest, BeginsWithTheSlipsOfTheLanguage) {
  // Two entries mean that a language has no list of its own and gets both general slips, as 0 and
  // Swedish do.
  const struct {
    uint16_t language;
    size_t count;
    const char *slip, *word;
  } cases[] = {{0, 2, "intrenet", "internet"},
               {lowlevel::kEnglish, 600, "teh", "the"},
               {lowlevel::kFrench, 398, "Annee",
                "Ann\xE9"
                "e"},
               {lowlevel::kGerman, 372, "fur", "f\xFCr"},
               {lowlevel::kSpanish, 512, "dia",
                "d\xED"
                "a"},
               {lowlevel::kItalian, 76, "citta", "citt\xE0"},
               {lowlevel::kSwedish, 2, "smartfone", "smartphone"},
               {lowlevel::kDutch, 90, "altidj", "altijd"},
               {lowlevel::kDanish, 334, "ogsa", "ogs\xE5"},
               {lowlevel::kPortuguese, 128, "nao", "n\xE3o"},
               {11, 225, "aviao", "avi\xE3o"}};
  for (const auto& c : cases) {
    const WordList list = WordList::Default(c.language);
    EXPECT_EQ(list.entries().size(), c.count) << c.language;
    EXPECT_EQ(list.Correct(c.slip), c.word);
    for (const WordList::Entry& e : list.entries()) {
      // Find gives the first match, so the address is the entry's own only if no earlier one
      // covers the same word.
      EXPECT_EQ(list.Find(e.word), &e) << e.word;                     // no two for a slip
      // A right word must not be listed as a slip, or it would be changed when written correctly.
      EXPECT_EQ(list.Find(e.replacement), nullptr) << e.replacement;  // a word stays
    }
  }
}

TEST(WordListTest, ImportsLines) {
  const struct {
    const char *text, *exported;  // null when it is refused
  } cases[] = {
      {"", ""},
      {"\"teh\",\"the\",1,1,0\r\n", "\"teh\",\"the\",1,1,0\r\n"},
      {"teh,the\n\na,,b,0,0,1", "\"teh\",\"the\",1,1,0\r\n\"a\",\"b\",0,0,1\r\n"},
      {"\"5\"\"\",\"five, inches\"\n", "\"5\"\"\",\"five, inches\",1,1,0\r\n"},
      {"a,b\nalone\n", nullptr},
      {"a,b,1,1,1,1\n", nullptr},
  };
  for (const auto& c : cases) {
    WordList list;
    list.Add("old", "new");
    const std::string before = list.Export();
    EXPECT_EQ(list.Import(c.text), c.exported != nullptr) << c.text;
    // Accepted text replaces "old", even when it is empty; refused text leaves the list as it was
    // before.
    EXPECT_EQ(list.Export(), c.exported ? c.exported : before) << c.text;
  }
  // 4 + 510 characters are more than the 510 that a line may have.
  EXPECT_FALSE(WordList().Import("a,b," + std::string(510, ' ')));
}

TEST(WordListTest, SurvivesBrokenFiles) {
  WordList list;
  list.Add("teh", "the");
  list.Add("a", "b", 0);
  const std::vector<std::byte> file = list.Save(3);
  // The header, then 6 + 6 + 6 bytes for "teh" and "the", and 4 + 4 + 6 for "a" and "b".
  ASSERT_EQ(file.size(), 32u + 18 + 14);
  WordList copy;
  ASSERT_TRUE(copy.LoadImage(file.data()));
  EXPECT_EQ(copy.Save(), file);
  const std::vector<std::byte> none = WordList().Save();
  EXPECT_EQ(none.size(), 32u);
  EXPECT_TRUE(copy.LoadFile(none) && copy.entries().empty());

  // Begins at 1, since an empty file is accepted. At 32 only the header is left, and its count of
  // 2 without any records is refused.
  for (size_t size = 1; size < file.size(); ++size) {
    WordList cut;
    cut.Add("old", "new");
    const std::vector<std::byte> part(file.begin(), file.begin() + size);
    // 50 = 32 + 18 is the end of the first entry, the one place where a cut file still loads.
    EXPECT_EQ(cut.LoadFile(part), size == 50) << size;  // between the entries
    EXPECT_EQ(cut.Correct("old"), size == 50 ? "" : "new") << size;
  }
  for (size_t i = 0; i < file.size(); ++i) {
    for (const int value : {0, 1, 51, 255}) {
      std::vector<std::byte> changed = file;
      changed[i] = std::byte(value);
      WordList broken;
      if (broken.LoadFile(changed)) {
        // A changed file may load with other contents, but what was accepted must be saved in a
        // form that loads again.
        EXPECT_TRUE(WordList().LoadFile(broken.Save())) << i;
      }
    }
  }
}

}  // namespace
}  // namespace dictionary
