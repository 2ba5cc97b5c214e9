/*
 * Feeds short lists of readings to CorvistaPostProcess and compares the texts, order and scores
 * that come back. The fixture's Run turns pairs of text and score into candidates, builds a new
 * processor over the shared context_ and turns the outcome into pairs again. The tests steer it
 * through that shared state: vocabulary and templates in models_, the request behind context_,
 * symbols and writing area in setting_. A change to one of these has to come before the Run that
 * it is meant for.
 */
#include "hwr/recognizer/corvista/postprocess.h"

#include <gtest/gtest.h>

#include "common/word_sets.h"
#include "hwr/context/settingobject.h"
#include "hwr/context/testmodels.h"
#include "hwr/recognizer/apexor/testtemplates.h"

namespace kavrin::hwr {
namespace {

using lm::LanguageRange;
using Readings = std::vector<std::pair<std::u16string, int32_t>>;

class CorvistaPostProcessTest : public testing::Test {
 protected:
  CorvistaPostProcessTest() {
    // The last one is the beginning of a word.
    const std::vector<support::Word> words = {{u"house", 1}, {u"hello", 1}, {u"it", 0}, {u"hous", -2}};
    models_.Add(LanguageRange::kEnglish, lm::Resource::kRecognitionVocab, lm::Resource::kMinimumPerfectHash,
                support::MakeWordHash(words));
    context_ = models_.Request({{LanguageRange::kEnglish, LanguageRange::kUpperCase | LanguageRange::kLowerCase, 0}});
    context_.setting = &setting_;
  }

  // A stroke of so many points, from the height `top` to `bottom`.
  static Trace Ink(int points, int top, int bottom) {
    Trace trace;
    // Needs at least two points, as the height is divided by points - 1. Ink(9, 0, 80) goes down
    // in steps of 10.
    for (int i = 0; i < points; ++i) EXPECT_TRUE(trace.PushBack({i, top + (bottom - top) * i / (points - 1), 0}));
    EXPECT_TRUE(trace.PushBack(Trace::Mark(Trace::kEndStroke)));
    return trace;
  }

  Readings Run(const Readings& readings, const Trace& ink = Ink(9, 0, 80)) {
    Recognizer::Candidates candidates;
    for (const auto& [text, score] : readings) EXPECT_TRUE(candidates.PushBack({WideString(text), score}));
    EXPECT_EQ(CorvistaPostProcess({LanguageRange::kEnglish}, &context_).Run(ink, candidates), kSuccess);
    Readings result;
    for (const auto& c : candidates) result.emplace_back(c.text.view(), c.score);
    return result;
  }

  TestModels models_;
  SettingObject setting_;
  // Holds the address of setting_, so it is declared after it and destroyed before it.
  Context context_;
};

// A vocabulary word gains a tenth, rounded down: 48 becomes 52. The correction of "hcuse" lands
// one below its 50. "hous", a mere beginning, gains nothing and falls behind "house".
TEST_F(CorvistaPostProcessTest, ChecksWords) {
  const struct {
    Readings read, result;
  } cases[] = {
      {{{u"house", 50}}, {{u"house", 55}}},
      {{{u"hcuse", 50}}, {{u"hcuse", 50}, {u"house", 49}}},
      {{{u"HELLO", 50}}, {{u"HELLO", 50}, {u"Hello", 35}}},
      {{{u"hous", 50}, {u"house", 48}}, {{u"house", 52}, {u"hous", 50}}},
      {{{u"it's", 50}}, {{u"it's", 55}}},
      {{{u"h,ouse", 50}, {u"house", 60}, {u"?", 40}}, {{u"house", 66}}},
      {{{u"xx", 60}, {u"Iam", 50}}, {{u"xx", 60}, {u"I am", 55}, {u"Iam", 50}}},
      {{{u"lam", 50}}, {{u"I am", 55}, {u"lam", 50}}},
      {{}, {}},
  };
  for (const auto& c : cases) EXPECT_EQ(Run(c.read), c.result);
}

TEST_F(CorvistaPostProcessTest, AsksTheTemplatesForSingleLetters) {
  models_.Add(LanguageRange::kLatin, lm::Resource::kRecognitionModel, lm::Resource::kApexorTemplate,
              MakeImage({{{0x1, 0, 0x2}, u"e"}}));
  Trace ink;
  for (const Point p : {Point{0, 0, 0}, Point{0, 100, 0}, Point{100, 100, 0}, Trace::Mark(Trace::kEndStroke)}) {
    EXPECT_TRUE(ink.PushBack(p));
  }
  // The letter with a template climbs from 80 to above 400 and overtakes "c". With "l" or "it" in
  // front, the order of the request decides instead: no capitals join "l" and "e", and "it" stays
  // first.
  const Readings result = Run({{u"c", 90}, {u"e", 80}, {u"it", 70}}, ink);
  ASSERT_EQ(result.size(), 5u);  // with C and E
  EXPECT_EQ(result[0].first, u"e");
  EXPECT_GT(result[0].second, 400);
  EXPECT_EQ(Run({{u"l", 90}, {u"e", 80}}, ink).size(), 2u);
  EXPECT_EQ(Run({{u"it", 90}, {u"e", 80}}, ink)[0].first, u"it");
}

TEST_F(CorvistaPostProcessTest, KeepsToTheRequestsCase) {
  const Readings read = {{u"HELLO", 50}};
  context_ = models_.Request({{LanguageRange::kEnglish, LanguageRange::kUpperCase, 0}});
  EXPECT_EQ(Run(read), read);
  context_ = models_.Request({{LanguageRange::kEnglish, LanguageRange::kLowerCase, 0}});
  // The vocabulary has "hello", yet the score stays at 50 when the capitals are merely taken away.
  EXPECT_EQ(Run(read), Readings({{u"hello", 50}}));
}

TEST_F(CorvistaPostProcessTest, KeepsTheUsersSymbols) {
  const Readings dot = {{u".", 50}}, mark = {{u"!", 50}};
  EXPECT_EQ(Run(dot, Ink(3, 0, 2)), Readings());
  ASSERT_EQ(setting_.SetUserCharSet(u".", 1), kSuccess);
  ASSERT_EQ(setting_.AddLanguage(0, 0), kSuccess);
  setting_.CopyRecognizeSetting();
  EXPECT_EQ(Run(dot, Ink(3, 0, 2)).size(), 1u);
  EXPECT_EQ(Run(mark), Readings());
  // A named dot passes with three points and is dropped with four.
  EXPECT_EQ(Run(dot, Ink(4, 0, 2)), Readings());
}

TEST_F(CorvistaPostProcessTest, TellsCapitalsByTheirHeight) {
  const Readings read = {{u"c", 90}, {u"C", 40}};
  EXPECT_EQ(Run(read, Ink(9, 10, 90))[0].first, u"c");
  // With an area 100 high, ink of height 80 makes the capital win over a lead of 50; heights of 30
  // and 54 leave the small letter first.
  setting_.recognition.writing_area = {0, 0, 100, 100};
  EXPECT_EQ(Run(read, Ink(9, 10, 90))[0].first, u"C");
  EXPECT_EQ(Run(read, Ink(9, 10, 40))[0].first, u"c");
  EXPECT_EQ(Run(read, Ink(9, 45, 99))[0].first, u"c");
}

}  // namespace
}  // namespace kavrin::hwr
