/*
 * Tests the lookup in word files and the reading of frequent words from them. Each test writes its
 * words to a temporary file, loads it and keeps the loaded WordFile, either to ask it directly or
 * to put it into a Work for AnalyseSentence.
 */
#include "wesra/frequentwords.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <memory>

#include "wesra/sentence.h"
#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

// A word file of the test's own.
class Words {
 public:
  Words(std::u16string_view text, WordFile::Layout layout) {
    const std::string path = testing::TempDir() + "words" + std::to_string(getpid());
    // The stream is a temporary, so the file is written and closed before Load opens it. The
    // process id keeps test programs that run side by side apart.
    std::ofstream(path, std::ios::binary) << Ksc(text);
    EXPECT_TRUE(file.Load(path.c_str(), layout));
    std::filesystem::remove(path);
  }
  WordFile file;
};

TEST(WordFile, FindsWordsInAnyOrder) {
  const WordFile marked = Words(u";비고\n1하다\n*가\n\n0나", WordFile::kMarkedWord).file;
  EXPECT_EQ(marked.Find(Ksc(u"가")), "*");
  EXPECT_EQ(marked.Find(Ksc(u"하다")), "1");
  EXPECT_EQ(marked.Find(Ksc(u"비고")), std::nullopt);
  const WordFile noted = Words(u"PC\tb\r\n가\t\n나", WordFile::kNotedWord).file;
  EXPECT_EQ(noted.Find("PC"), "b");
  EXPECT_EQ(noted.Find(Ksc(u"가")), "");
  EXPECT_EQ(noted.Find(Ksc(u"나")), "");
  // A failed Load must leave the words of the earlier one in place.
  WordFile file = noted;
  EXPECT_FALSE(file.Load("/nowhere", WordFile::kWord));
  EXPECT_TRUE(file.Find("PC"));
}

TEST(FrequentWords, NeedNoAnalysis) {
  const auto work = std::make_unique<Work>();
  // 학교를 as 학교 and 를; the others ask for a stem longer than the word, half a character and eleven analyses.
  std::u16string text = u"학교를\tN4n0000V600000\n가\tN400000\n나는\tN300000\n다는\t";
  for (int i = 0; i < 11; ++i) text += u"N200000";
  work->frequent_words = Words(text, WordFile::kNotedWord).file;
  work->options.use_frequent_words = 1;
  AnalyseSentence(Ksc(u"학교를 가 나는 다는"), work.get());
  const ZelmWord& word = work->out.words[0];
  // Fourteen characters are two groups of seven: N with length 4, which is 학교, and V with length
  // 6, the whole word.
  EXPECT_EQ(word.rankcount, 2);
  EXPECT_EQ(word.best()->stem.view(), Ksc(u"학교"));
  EXPECT_EQ(word.best()->josa.view(), Ksc(u"를"));
  EXPECT_EQ(word.best()->score, 10);
  // The first group of a line scores 10; another score shows that the line was refused and the
  // word analysed as usual.
  for (int i = 1; i < 4; ++i) EXPECT_NE(work->out.words[i].best()->score, 10);
}

}  // namespace
}  // namespace kavrin::wesra
