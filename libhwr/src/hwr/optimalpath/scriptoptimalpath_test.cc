/*
 * Checks what share of its candidates' scores a text keeps in the path searches for Latin, Greek,
 * Cyrillic and Hebrew script. The fixture fills `models_` with a few words per language; a test
 * requests a context from it, gets an initialized path from MakePath() and hands Score() one
 * candidate per cell, so that expected numbers can be worked out by hand. The last test instead
 * builds two paths itself and compares their results on random lines.
 */
#include "hwr/optimalpath/scriptoptimalpath.h"

#include <gtest/gtest.h>

#include <random>

#include "common/word_sets.h"
#include "hwr/context/settingobject.h"
#include "hwr/context/testmodels.h"
#include "lm/syntax/latinsyntaxparser.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

using lm::LanguageRange;

// Words of letters that everybody can read.
struct EnglishPath : ScriptOptimalPath {
  using ScriptOptimalPath::ScriptOptimalPath;
  EnglishPath* Clone() const override { return new EnglishPath(context_); }
  std::unique_ptr<lm::SyntaxParser> MakeParser(LanguageRange::Language language) const override {
    return std::unique_ptr<lm::SyntaxParser>(new lm::LatinSyntaxParser(language));
  }
  // DoesWithoutVocabulary expects this path to log a missing vocabulary with priority 3, where
  // Greek and Cyrillic use 6.
  bool expects_vocabulary() const override { return false; }
};

class ScriptOptimalPathTest : public testing::Test {
 protected:
  // French and Latin get no words here: one test adds French ones itself, another needs Latin to
  // have none.
  ScriptOptimalPathTest() {
    AddVocabulary(LanguageRange::kEnglish, {u"hello", u"don", u"ab"});
    AddVocabulary(LanguageRange::kGreek, {u"λόγος"});
    AddVocabulary(LanguageRange::kRussian, {u"ёлка"});
    AddVocabulary(LanguageRange::kHebrew, {u"בית"});
  }

  void AddVocabulary(LanguageRange::Language language, std::initializer_list<std::u16string> texts) {
    std::vector<support::Word> words;
    for (const auto& text : texts) words.push_back({text});
    models_.Add(language, lm::Resource::kRecognitionVocab, lm::Resource::kMinimumPerfectHash,
                support::MakeWordHash(words));
  }

  TestModels models_;
};

// The score of a line whose cells have one candidate each.
int32_t Score(BasicOptimalPath& path, std::initializer_list<std::pair<const char16_t*, int32_t>> cells) {
  Recognizer::BlockMatrix matrix;
  EXPECT_TRUE(matrix.Resize(static_cast<uint32_t>(cells.size())));
  uint32_t i = 0;
  for (const auto& [text, score] : cells) {
    // On the diagonal a candidate covers a single cell, so the cells can be joined in one way
    // only.
    matrix.At(i, i).candidates.PushBack({WideString(text), score, 0, 0});
    ++i;
  }
  Recognizer::Candidates out;
  EXPECT_EQ(path.Run(matrix, &out), kSuccess);
  // 0 also stands for a line without exactly one reading, which the test of colons relies on.
  return out.size() == 1 ? out[0].score : 0;
}

// Initializes the clone, not the temporary that it comes from. Returning the base class gives the
// instances for all scripts one signature, which DoesWithoutVocabulary needs for its table of
// functions.
template <typename Path>
std::unique_ptr<BasicOptimalPath> MakePath(Context* context) {
  std::unique_ptr<BasicOptimalPath> path(Path(context).Clone());
  EXPECT_EQ(path->Initialize(), kSuccess);
  return path;
}

TEST_F(ScriptOptimalPathTest, WeighsTextsByFormAndVocabulary) {
  Context english = models_.Request({{LanguageRange::kEnglish}, {LanguageRange::kFrench}});
  Context greek = models_.Request({{LanguageRange::kGreek}});
  Context russian = models_.Request({{LanguageRange::kRussian}});
  const std::unique_ptr<BasicOptimalPath> latin = MakePath<EnglishPath>(&english);
  Context hebrew = models_.Request({{LanguageRange::kHebrew}});
  const std::unique_ptr<BasicOptimalPath> others[] = {MakePath<GreekOptimalPath>(&greek),
                                                      MakePath<CyrillicOptimalPath>(&russian),
                                                      MakePath<HebrewOptimalPath>(&hebrew)};
  const struct {
    const std::unique_ptr<BasicOptimalPath>& path;
    const char16_t* text;
    int32_t score;  // of 4000
  } cases[] = {
      {latin, u"hello", 4000},       {latin, u"Hello", 4000},     {latin, u"hullo", 3600},
      {latin, u"Othello", 4000},                           // its last five letters count
      {latin, u"Othullo", 3600},     {latin, u"x", 4000},  // single letters aren't looked up
      {latin, u"aB", 2000},                                // not written like a word
      {latin, u"aC", 1800},                                // nor known
      {latin, u"hello,", 3800},                            // a mark
      {latin, u"\"hello", 3600},                           // and an open quotation
      {latin, u"don't", 3800},                             // "don" and a single letter
      {latin, u"hello-hullo", 3600},                       // a mark, and half of the words are missing
      {others[0], u"λόγος", 4000},   {others[0], u"λόγον", 3600}, {others[1], u"Ёлка", 4000},
      {others[1], u"елка", 3600},    {others[2], u"בית", 4000},   {others[2], u"ביח", 3600},
      {others[2], u"והבית", 4000},   {others[2], u"הבבית", 4000},  // with particles
  };
  // The whole text is one candidate in one cell, so the score is the text's share of 4000: "hullo"
  // loses a tenth as an unknown word, and "aC" first half for its form, then a tenth of the rest,
  // which leaves 1800.
  for (const auto& c : cases) EXPECT_EQ(Score(*c.path, {{c.text, 4000}}), c.score) << testing::PrintToString(c.text);

  // A missing word costs the cell that makes it, not those before.
  EXPECT_EQ(Score(*latin, {{u"a", 4000}, {u"b", 2000}}), 3000);
  // The second cell gives 2000 less a tenth, 1800, and the mean with 4000 is 2900; a tenth off the
  // whole line would make 2700.
  EXPECT_EQ(Score(*latin, {{u"a", 4000}, {u"c", 2000}}), 2900);
  // A sign within a number costs nothing, one at its end as much as at that of a word.
  EXPECT_EQ(Score(*latin, {{u"3", 4000}, {u".", 4000}, {u"1", 4000}}), 4000);
  EXPECT_EQ(Score(*latin, {{u"3", 4000}, {u".", 4000}}), 3800);
  // Half is lost for the form and a twentieth for the mark: 4000 to 2000 to 1900.
  EXPECT_EQ(Score(*latin, {{u"3", 4000}, {u"+", 4000}}), 1900);
  // "ABs" may be "ABS".
  EXPECT_EQ(Score(*latin, {{u"ABs", 4000}}), 3800);
}

TEST_F(ScriptOptimalPathTest, PrefersWholeWordsWhereTheVocabularyTellsThem) {
  const support::Word words[] = {{u" ", 1}, {u"hello", 1}, {u"hell", -2}};
  models_.Add(LanguageRange::kFrench, lm::Resource::kRecognitionVocab, lm::Resource::kMinimumPerfectHash,
              support::MakeWordHash(words));
  Context french = models_.Request({{LanguageRange::kFrench}});
  const std::unique_ptr<BasicOptimalPath> path = MakePath<EnglishPath>(&french);
  EXPECT_EQ(Score(*path, {{u"hello", 4000}}), 4000);
  // It is in the vocabulary, yet with the value -2 it loses a fiftieth, 80 of 4000.
  EXPECT_EQ(Score(*path, {{u"hell", 4000}}), 3920);
}

TEST_F(ScriptOptimalPathTest, LeavesColonsToTimesUnlessAskedForThem) {
  SettingObject setting;
  Context context = models_.Request({{LanguageRange::kEnglish}});
  context.setting = &setting;
  // Made once, before the character set changes, so the path has to heed the setting at each run
  // and not only when it is initialized.
  const std::unique_ptr<BasicOptimalPath> path = MakePath<EnglishPath>(&context);
  for (const char16_t* signs : {u"", u":"}) {
    const bool any_colon = *signs != 0;
    EXPECT_EQ(setting.SetUserCharSet(signs, any_colon), kSuccess);
    setting.CopyRecognizeSetting();
    EXPECT_EQ(Score(*path, {{u"1", 4000}, {u":", 4000}, {u"3", 4000}}), 4000);
    EXPECT_EQ(Score(*path, {{u"1", 4000}, {u":", 4000}}) > 0, any_colon);
    EXPECT_EQ(Score(*path, {{u"a", 4000}, {u":", 4000}}) > 0, any_colon);
  }
}

TEST_F(ScriptOptimalPathTest, DoesWithoutVocabulary) {
  const struct {
    std::unique_ptr<BasicOptimalPath> (*make)(Context*);
    int priority;  // many Latin-script languages have none
  } cases[] = {{MakePath<EnglishPath>, 3}, {MakePath<GreekOptimalPath>, 6}, {MakePath<CyrillicOptimalPath>, 6}};
  Context context = models_.Request({{LanguageRange::kLatin}});
  for (const auto& c : cases) {
    // One recorder per path, made before it, so that the line checked below comes from this path's
    // loading.
    support::LogRecorder log;
    const std::unique_ptr<BasicOptimalPath> path = c.make(&context);
    ASSERT_TRUE(log.Has("Vocabulary Data load error."));
    EXPECT_EQ(log.lines().back().priority, c.priority);
    EXPECT_EQ(Score(*path, {{u"12", 4000}}), 4000);
  }
}

// The memory of answers changes no score: asked for each text anew, the path says the same.
TEST_F(ScriptOptimalPathTest, RemembersAnswersAsTheyWere) {
  // BeginLine() before each score is the only difference from EnglishPath. Clone() is inherited
  // and would give a plain EnglishPath, so this one can't be made by MakePath().
  struct Forgetting : EnglishPath {
    using EnglishPath::EnglishPath;
    int32_t ComputeScore(bool complete, Segment* segment, int32_t score) override {
      BeginLine();
      return EnglishPath::ComputeScore(complete, segment, score);
    }
  };
  Context context = models_.Request({{LanguageRange::kEnglish}});
  EnglishPath remembering(&context);
  Forgetting forgetting(&context);
  EXPECT_EQ(remembering.Initialize(), kSuccess);
  (void)forgetting.Initialize();
  std::mt19937 random(1);
  for (int line = 0; line < 50; ++line) {
    Recognizer::BlockMatrix matrix;
    ASSERT_TRUE(matrix.Resize(1 + random() % 8));
    for (auto& block : matrix) {
      for (uint32_t k = random() % 6; k > 0; --k) {
        // One to three of five characters make only 5 + 25 + 125 = 155 texts, so the same ones
        // keep coming up in different ways.
        std::u16string text;
        for (size_t size = 1 + random() % 3; size > 0; --size) text += u"ab'A1"[random() % 5];
        block.candidates.PushBack({WideString(text), static_cast<int32_t>(random() % 5001), 0, 0});
      }
    }
    Recognizer::Candidates a;
    Recognizer::Candidates b;
    // Blocks may be left without candidates and a line without a way through, so the two codes are
    // compared, not expected to be kSuccess.
    ASSERT_EQ(remembering.Run(matrix, &a), forgetting.Run(matrix, &b));
    ASSERT_EQ(a.size(), b.size());
    for (uint32_t i = 0; i < a.size(); ++i) {
      EXPECT_EQ(a[i].text, b[i].text);
      EXPECT_EQ(a[i].score, b[i].score);
    }
  }
}

}  // namespace
}  // namespace kavrin::hwr
