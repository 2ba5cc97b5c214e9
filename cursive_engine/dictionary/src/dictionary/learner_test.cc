/*
 * Checks how words and corrections change a learner's counts, how these change the order of
 * readings, and how saved bytes are read back. Text turns a learner into one line, so that a
 * single comparison covers weights, uses, flags and replacements.
 */
#include "dictionary/learner.h"

#include <gtest/gtest.h>

namespace dictionary {
namespace {

// "word:weight uses [replacements]" for each word.
std::string Text(const Learner& learner) {
  std::string text;
  for (const Learner::Word& w : learner.words()) {
    text += w.text + ":" + std::to_string(w.weight) + " " + std::to_string(w.uses) + (w.known ? "k" : "");
    for (const uint32_t r : w.replaced_by) text += " " + std::to_string(r >> 16) + "x" + std::to_string(r & 0xFFFF);
    text += " | ";
  }
  return text;
}

TEST(LearnerTest, CountsWords) {
  Learner learner;
  EXPECT_TRUE(learner.Replace("form", 51, "from", 60 | Learner::kKnown));
  EXPECT_TRUE(learner.Replace("Form", 51, "FROM", 70));
  // 51 is too low to count, so form gets the usual 75. The second correction finds both words in
  // other letter case and brings from to (60 + 70) / 2 = 65 and 3 uses.
  EXPECT_EQ(Text(learner), "form:75 1 2x1 | from:65 3k | ");
  EXPECT_TRUE(learner.Learn("new", 40) && learner.Learn("new", 90) && learner.Learn("new", 50 | Learner::kKnown));
  // 40 and 50 leave the weight alone: 75, then (75 + 90) / 2 = 82.
  EXPECT_EQ(Text(learner), "form:75 1 2x1 | from:65 3k | new:82 3k | ");
  // They would make a file that can't be read.
  const std::string long_word(Learner::kMaxWord + 1, 'a');
  EXPECT_FALSE(learner.Learn(long_word, 0) || learner.Replace("a", 0, long_word, 0) || learner.Learn("", 0));
  EXPECT_EQ(learner.words().size(), 3u);
}

TEST(LearnerTest, FindsTheBetterReading) {
  Learner learner;
  learner.Replace("form", 60, "from", 60);
  learner.Replace("form", 60, "from", 60);
  // By now from has 3 uses and form still 1, with one entry that counts 2.
  const struct {
    std::vector<Learner::Reading> readings;
    int better;
    const char* sorted;
  } cases[] = {
      {{{"form", 60}}, -1, "form "},
      {{{"form", 60}, {"foam", 55}, {"from", 50}}, 2, "from form foam "},
      {{{"from", 60}, {"form", 60}}, -1, "from form "},
      {{{"one", 60}, {"two", 60}}, 1, "two one "},
      {{{"one", 60 | Learner::kKnown}, {"two", 60}}, -1, "one two "},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(learner.Better(c.readings), c.better) << c.sorted;
    std::string sorted;
    for (const auto& r : learner.Sort(c.readings)) sorted += r.text + " ";
    EXPECT_EQ(sorted, c.sorted);
  }
}

TEST(LearnerTest, SurvivesBrokenFiles) {
  Learner learner;
  EXPECT_TRUE(learner.Save().empty());
  learner.Replace("form", 60, "from", 60 | Learner::kKnown);
  const std::vector<std::byte> file = learner.Save(2);
  // The record of form takes 1 + 5 + 8 + 4 bytes, that of from 4 fewer as it has no replacement.
  ASSERT_EQ(file.size(), 28u + 18 + 14);
  Learner copy;
  ASSERT_TRUE(copy.LoadImage(file.data()));
  EXPECT_EQ(Text(copy), Text(learner));
  EXPECT_EQ(copy.Save(), file);
  EXPECT_TRUE(copy.LoadFile({}) && copy.words().empty());

  for (size_t size = 1; size < file.size(); ++size) {
    Learner cut;
    // A word that must still be there after a refused load.
    cut.Learn("old", 0);
    const std::vector<std::byte> part(file.begin(), file.begin() + size);
    EXPECT_EQ(cut.LoadFile(part), size == 46) << size;  // between the words
    EXPECT_EQ(cut.words()[0].text, size == 46 ? "form" : "old") << size;
  }
  for (size_t i = 0; i < file.size(); ++i) {
    for (const int value : {0, 1, 50, 255}) {
      std::vector<std::byte> changed = file;
      changed[i] = std::byte(value);
      Learner broken;
      // Either answer will do for a changed byte; what was accepted must then stand up to use.
      if (!broken.LoadFile(changed)) continue;
      broken.Better({{"form", 60}, {"from", 60}});  // replacements may name words that aren't there
      broken.Replace("from", 60, "form", 60);
    }
  }
}

}  // namespace
}  // namespace dictionary
