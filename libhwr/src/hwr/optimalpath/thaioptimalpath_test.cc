#include "hwr/optimalpath/thaioptimalpath.h"

#include <gtest/gtest.h>

#include "common/word_sets.h"
#include "hwr/context/testmodels.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

using lm::LanguageRange;

// The score of a line of one character per cell, each with the score 1000.
int32_t Score(std::vector<std::u16string> dictionary, std::u16string_view text) {
  TestModels models;
  models.Add(LanguageRange::kThai, lm::Resource::kRecognitionVocab, lm::Resource::kTernarySearchTree,
             support::MakeWordTree(std::move(dictionary)));
  Context context = models.Request({{LanguageRange::kThai}});
  ThaiOptimalPath path(&context);
  EXPECT_EQ(path.Initialize(), kSuccess);
  Recognizer::BlockMatrix matrix;
  EXPECT_TRUE(matrix.Resize(static_cast<uint32_t>(text.size())));
  for (uint32_t i = 0; i < text.size(); ++i) {
    matrix.At(i, i).candidates.PushBack({WideString(text.substr(i, 1)), 1000, 0, 0});
  }
  Recognizer::Candidates out;
  EXPECT_EQ(path.Run(matrix, &out), kSuccess);
  EXPECT_EQ(out.size(), 1);
  EXPECT_EQ(out[0].text.view(), text);
  return out[0].score;
}

TEST(ThaiOptimalPath, WeighsTextsByClustersAndDictionary) {
  const struct {
    std::u16string text;
    int32_t score;
  } cases[] = {
      {u"ไทย", 1000},
      {u"ภาษาไทย", 985},                 // two words
      {u"ภาษาไ", 900},                   // an unfinished one
      {u"ภาษากา", 800},                  // of six characters, two are unknown
      {u"กากา", 600},                    // nothing is known
      {u"ไทย1ไทย1ไทย", 640},             // three words with two numbers between them, in either step
      {u"๒๐๒๔", 1250},                   // digits get back what they lost as candidates
      {u"ไทย25", 1100},                  // but not single ones beside letters
      {u"ไทยa", 412},                    // no Thai text
      {u"ก1ก1ก1ก1ก1ก1ก1ก1ก1ก1ก1ก", 10},  // a tenth is left, in either step
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Score({u"ภาษา", u"ไทย"}, c.text), c.score) << testing::PrintToString(c.text);
  }
}

TEST(ThaiOptimalPath, LeavesNoLetterOutForOneOfTwoStrokes) {
  TestModels models;
  models.Add(LanguageRange::kThai, lm::Resource::kRecognitionVocab, lm::Resource::kTernarySearchTree,
             support::MakeWordTree({u"แมว"}));
  Context context = models.Request({{LanguageRange::kThai}});
  ThaiOptimalPath path(&context);
  EXPECT_EQ(path.Initialize(), kSuccess);
  Recognizer::BlockMatrix matrix;
  EXPECT_TRUE(matrix.Resize(3));
  matrix.At(0, 0).candidates.PushBack({u"แ", 10006, 0, 0});
  matrix.At(1, 1).candidates.PushBack({u"ม", 4900, 0, 0});
  matrix.At(2, 2).candidates.PushBack({u"ว", 4900, 0, 0});
  matrix.At(1, 2).candidates.PushBack({u"ท", 4700, 0, 0});
  Recognizer::Candidates out;
  EXPECT_EQ(path.Run(matrix, &out), kSuccess);
  EXPECT_EQ(out[0].text.view(), u"แมว");
}

// There are more ways to cut this text than anybody can try.
TEST(ThaiOptimalPath, CutsRepeatedLettersAtOnce) {
  EXPECT_EQ(Score({u"ก", u"กก"}, std::u16string(60, u'ก') + u"ข"), 895);
}

TEST(ThaiOptimalPath, LeavesToneMarksOut) {
  MutableArray<WideString> variants;
  ThaiOptimalPath::MakeRemoveToneString(u"ก่าข้", &variants);
  ASSERT_EQ(variants.size(), 4);
  EXPECT_EQ(variants[0].view(), u"ก่าข้");
  EXPECT_EQ(variants[1].view(), u"กาข้");
  EXPECT_EQ(variants[2].view(), u"ก่าข");
  EXPECT_EQ(variants[3].view(), u"กาข");
}

TEST(ThaiOptimalPath, DoesWithoutDictionary) {
  support::LogRecorder log;
  TestModels models;
  Context context = models.Request({{LanguageRange::kThai}});
  EXPECT_EQ(ThaiOptimalPath(&context).Initialize(), kSuccess);
  EXPECT_TRUE(log.Has("Vocabulary Data load error."));
}

}  // namespace
}  // namespace kavrin::hwr
