/*
 * Checks corrections from two sides: through the public calls, with ink, files and memory images,
 * and by handing made-up readings straight to Correct. The fixture gives each test an empty
 * folder, and the tests open a recogniser on paths in it, save, and open again to see what
 * survived. Strings and images that the calls hand out belong to the test, which frees them.
 */
#include "recognizer/corrections.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "recognizer/instance.h"

namespace recognizer {
namespace {

// Copies a string that the library allocated and frees it, so that results can be compared without
// leaking. Null becomes an empty string.
std::string Take(char* text) {
  const std::string copy = text ? text : "";
  std::free(text);
  return copy;
}

class CorrectionsTest : public testing::Test {
 protected:
  CorrectionsTest() { std::filesystem::create_directory(folder_); }
  ~CorrectionsTest() override { std::filesystem::remove_all(folder_); }
  HWRRecognizer Open() {
    return HWR_InitRecognizer(nullptr, nullptr, learner_.c_str(), list_.c_str(), HWR_ENGLISH, &status_);
  }

  // Has to be declared before the paths below, which are built from it as members are initialised
  // in this order. The process number keeps test processes that run at the same time out of each
  // other's folder.
  const std::string folder_ = testing::TempDir() + "corrections_test." + std::to_string(getpid());
  const std::string learner_ = folder_ + "/learner", list_ = folder_ + "/list", text_ = folder_ + "/text";
  uint32_t status_ = 0;
};

// Three arches in one stroke: there are several ways to read them.
std::string Read(HWRRecognizer hwr, int alternative) {
  CGPoint points[200];
  // Every 40 points y runs from 400 to 500 and back: point 20 lies at 500, point 39 at 405.
  // Meanwhile x grows by 3 a point, from 100 to 697.
  for (int i = 0; i < 200; ++i) {
    const int way = i % 40;
    points[i] = {100.0f + i * 3, 400.0f + (way < 20 ? way : 40 - way) * 5};
  }
  HWR_RecognizerAddStroke(hwr, points, 200);
  HWR_Recognize(hwr);
  return Take(HWR_GetResultWord(hwr, 0, alternative));
}

TEST_F(CorrectionsTest, ChosenReadingsComeFirstInTheNextInstance) {
  HWRRecognizer hwr = Open();
  EXPECT_EQ(status_, uint32_t{HWR_USE_LEARNER | HWR_USE_WORD_LIST});
  const std::string first = Read(hwr, 0), second = Read(hwr, 1);
  ASSERT_TRUE(first.size() > 1 && !second.empty()) << first << " " << second;
  for (int i = 0; i < 2; ++i) EXPECT_EQ(HWR_ReplaceWord(hwr, first.c_str(), 60, second.c_str(), 60), 1);
  EXPECT_EQ(HWR_AddWordToWordList(hwr, "thx", "thanks", HWR_ANY_CASE | HWR_SURE, 0), 1);
  // The paths make this call save the learner and the list, which the second Open then reads.
  HWR_FreeRecognizer(hwr, nullptr, learner_.c_str(), list_.c_str());

  hwr = Open();
  // The pair was added in small letters with HWR_ANY_CASE, so it also matches "Thx", and the
  // capital carries over to the answer.
  EXPECT_EQ(Take(HWR_AutocorrectWord(hwr, "Thx")), "Thanks");
  EXPECT_EQ(Read(hwr, 0), second);
  EXPECT_EQ(Read(hwr, 1), first);
  HWR_SetRecognitionFlags(hwr, HWR_GetRecognitionFlags(hwr) & ~HWR_USE_LEARNER);
  EXPECT_EQ(Read(hwr, 0), first);
  // This pair isn't sure and no other reading says "mountain", so Correct drops it. Added again
  // with HWR_SURE it wins alone, and the old first reading moves to second place.
  EXPECT_EQ(HWR_AddWordToWordList(hwr, first.c_str(), "mountain", HWR_ANY_CASE, 0), 1);
  EXPECT_EQ(Read(hwr, 0), first);  // nothing else says so
  EXPECT_EQ(HWR_AddWordToWordList(hwr, first.c_str(), "mountain", HWR_ANY_CASE | HWR_SURE, 1), 1);
  EXPECT_EQ(Read(hwr, 0), "mountain");
  EXPECT_EQ(Read(hwr, 1), first);
  HWR_FreeRecognizer(hwr, nullptr, nullptr, nullptr);
}

TEST_F(CorrectionsTest, MendsCapitalsAndPrefersKnownWords) {
  // In the first case the last "house" vanishes because the mended "hOUSE" already equals it.
  // "The" wins over "tne" as the dictionary has "the", while "toe" is known itself and stays in
  // front. The last case shows that HWR_ONLY_DICT moves nothing in HWR_CAPITALS.
  const struct {
    int32_t mode;
    uint32_t flags;  // besides HWR_USE_USER_DICT
    std::vector<const char*> readings;
    const char* corrected;
  } cases[] = {
      {HWR_TEXT, HWR_USE_WORD_LIST, {"hOUSE", "HOuse", "HOUSE", "Ho", "house"}, "house House HOUSE Ho "},
      {HWR_TEXT, HWR_USE_WORD_LIST, {"fRIDAY", "christmas", "McAdam"}, "Friday Christmas McAdam "},
      {HWR_TEXT, 0, {"hOUSE"}, "hOUSE "},
      {HWR_INTERNET, HWR_USE_WORD_LIST, {"FRIday"}, "friday "},
      {HWR_TEXT, HWR_ONLY_DICT, {"tne", "The", "toe"}, "The tne toe "},
      {HWR_TEXT, HWR_ONLY_DICT, {"toe", "tne"}, "toe tne "},
      {HWR_CAPITALS, HWR_ONLY_DICT, {"tne", "toe"}, "tne toe "},
  };
  HWRRecognizer hwr = HWR_InitRecognizer(nullptr, nullptr, nullptr, nullptr, HWR_ENGLISH, nullptr);
  HWR_NewUserDict(hwr);
  for (const char* word : {"the", "toe"}) HWR_AddUserWordToDict(hwr, word, 0);
  for (const auto& c : cases) {
    HWR_SetRecognitionMode(hwr, c.mode);
    HWR_SetRecognitionFlags(hwr, HWR_USE_USER_DICT | c.flags);
    Word word;
    for (const char* text : c.readings) word.readings.push_back({text, 50});
    const Instance& instance = *Peek(hwr);
    Correct(instance.corrections, instance.dicts, instance.language, instance.mode, &word);
    std::string corrected;
    for (const Word::Reading& r : word.readings) corrected += r.text + ' ';
    EXPECT_EQ(corrected, c.corrected);
  }
  HWR_FreeRecognizer(hwr, nullptr, nullptr, nullptr);
}

TEST_F(CorrectionsTest, DamagedFilesChangeNothing) {
  HWRRecognizer hwr = Open();
  // Without a callback the pairs are just counted. With no file yet, the list starts with these
  // 600.
  EXPECT_EQ(HWR_EnumWordList(hwr, nullptr, nullptr), 600);
  EXPECT_EQ(HWR_AddWordToWordList(hwr, "thx", "thanks", HWR_ANY_CASE | HWR_SURE, 0), 1);
  EXPECT_EQ(HWR_LearnNewWord(hwr, "the", 60), 1);
  EXPECT_EQ(HWR_SaveWordList(hwr, list_.c_str()) + HWR_SaveLearner(hwr, learner_.c_str()), 2);
  EXPECT_EQ(HWR_ExportWordList(hwr, text_.c_str()), 1);
  EXPECT_EQ(HWR_EmptyWordList(hwr), 1);
  EXPECT_EQ(HWR_ImportWordList(hwr, text_.c_str()), 1);

  // The unnamed stream closes at the end of the statement, so the file is complete before the
  // import reads it.
  std::ofstream(text_) << "no pair\n";
  EXPECT_EQ(HWR_ImportWordList(hwr, text_.c_str()), 0);
  // "teh,the" and a line end with two bytes to a character. The length has to be given, since the
  // string would otherwise end at the first zero.
  std::ofstream(text_) << std::string("t\0e\0h\0,\0t\0h\0e\0\n\0", 16);
  EXPECT_EQ(HWR_ImportWordList(hwr, text_.c_str()), 0);
  EXPECT_EQ(HWR_ReloadAutoCorrector(hwr, text_.c_str()), 0);
  EXPECT_EQ(HWR_ReloadLearner(hwr, text_.c_str()), 0);
  EXPECT_EQ(Take(HWR_AutocorrectWord(hwr, "Thx")), "Thanks");

  void *learner, *list;
  // These images outlive the recogniser they came from: it is freed below before another one is
  // made from them.
  EXPECT_GT(HWR_GetLearnerData(hwr, &learner), 0);
  EXPECT_GT(HWR_GetAutocorrectorData(hwr, &list), 0);
  EXPECT_EQ(HWR_ResetLearner(hwr, learner_.c_str()), 1);
  EXPECT_FALSE(std::filesystem::exists(learner_));
  EXPECT_EQ(HWR_SaveLearner(hwr, learner_.c_str()), 0);
  HWR_FreeRecognizer(hwr, nullptr, nullptr, nullptr);

  hwr = HWR_InitRecognizerFromMemory(nullptr, nullptr, learner, list, HWR_ENGLISH, nullptr);
  EXPECT_EQ(Take(HWR_AutocorrectWord(hwr, "THX")), "THANKS");
  // A spoilt first byte makes the image unusable. The running recogniser refuses it and keeps its
  // pairs, while a new one falls back on a list that still mends "teh".
  static_cast<char*>(list)[0] = 0;
  EXPECT_EQ(HWR_SetAutocorrectorData(hwr, list), 0);
  EXPECT_EQ(Take(HWR_AutocorrectWord(hwr, "thx")), "thanks");
  HWRRecognizer other = HWR_InitRecognizerFromMemory(nullptr, nullptr, nullptr, list, HWR_ENGLISH, &status_);
  EXPECT_EQ(status_, uint32_t{HWR_USE_WORD_LIST});
  EXPECT_EQ(Take(HWR_AutocorrectWord(other, "teh")), "the");
  HWR_FreeRecognizer(other, nullptr, nullptr, nullptr);
  std::free(learner);
  std::free(list);
  char sorted[12];
  EXPECT_EQ(HWR_AnalyzeWordList(hwr, "tho\1the\2", sorted), 1);
  // Two words with a zero behind each and one more to end the list make 3 + 1 + 3 + 1 + 1 = 9
  // bytes.
  EXPECT_EQ(std::string(sorted, 9), std::string("the\0tho\0\0", 9));
  EXPECT_EQ(HWR_AnalyzeWordList(hwr, "the\2", sorted), 0);
  HWR_FreeRecognizer(hwr, nullptr, nullptr, nullptr);
}

}  // namespace
}  // namespace recognizer
