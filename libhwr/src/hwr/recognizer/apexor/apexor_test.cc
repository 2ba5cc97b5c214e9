/*
 * Feeds small hand-made templates and inks written as text to Apexor and the classes derived from
 * it, and checks which characters and scores come back. Templates go into the fixture's models
 * first, since making a recognizer loads them; a list of languages then becomes the shared
 * context, and one character's answers are joined into a string to compare. The recognizers of a
 * test share that context and its settings, so a later request or a changed field reaches the
 * earlier ones too. Tests of lines fill the cell matrix by hand, which keeps segmentation out of
 * the result.
 */
#include "hwr/recognizer/apexor/apexor.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/context/settingobject.h"
#include "hwr/context/testmodels.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/recognizer/apexor/cyrillicapexor.h"
#include "hwr/recognizer/apexor/greekapexor.h"
#include "hwr/recognizer/apexor/latinapexor.h"
#include "hwr/recognizer/apexor/testtemplates.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

using namespace std::literals;
using lm::LanguageRange;

// An L of 100 by 100, down and then right. The bar lifts the pen, which ends the stroke.
constexpr char kInk[] = "0,0 0,100 100,100 |";

// Holds what a recognizer points to while it runs: the models, the settings and the request. They
// are members so that they outlive the recognizers made in a test.
class ApexorTest : public testing::Test {
 protected:
  // Each run gives the type words of some templates and the characters they stand for. A true at
  // its end gives the templates an accent as well.
  void Add(LanguageRange::Language language, std::initializer_list<Templates> runs) {
    models_.Add(language, lm::Resource::kRecognitionModel, lm::Resource::kApexorTemplate, MakeImage(runs));
  }

  // Recognizers made before go on with the new request's settings.
  template <typename Recognizer>
  std::unique_ptr<Apexor> Make(std::initializer_list<lm::LanguageRange> languages) {
    // The whole context is replaced, so the settings have to be put in again after it.
    context_ = models_.Request(languages);
    context_.setting = &setting_;
    // The recognizer under test is a clone of a temporary, so each class's own Clone is tried too.
    // A class that didn't override it would be tested as its base.
    std::unique_ptr<Apexor> recognizer(Recognizer(&context_).Clone());
    // A recognizer that can't be initialised becomes null, which Read turns into "failed".
    return recognizer->Initialize() == kSuccess ? std::move(recognizer) : nullptr;
  }

  // Joins the answers in the order they came. "failed" means no recognizer or a failed run; an
  // empty string means a run that succeeded and found nothing.
  static std::u16string Read(Apexor* recognizer, const Trace& ink) {
    Recognizer::Candidates candidates;
    if (recognizer == nullptr || recognizer->Run(ink, candidates) != kSuccess) return u"failed";
    std::u16string text;
    for (const auto& candidate : candidates) text += candidate.text.view();
    return text;
  }

  TestModels models_;
  SettingObject setting_;
  Context context_;
};

// One ink is read in all the cases, so the answers differ only by the files that a request loads
// and the characters it admits. Their order shows the order of the files.
TEST_F(ApexorTest, AnswersTheCharactersOfTheRequest) {
  Add(LanguageRange::kHebrew, {{{0x8, 0, 0}, u"ה"}});
  Add(LanguageRange::kHindi, {{{0x20, 0, 0}, u"ह"}});
  Add(LanguageRange::kBengali, {{{0x40, 0, 0}, u"হ"}});
  Add(LanguageRange::kGestureExtension, {{{0x10000, 0, 0x20000}, u"g"}});
  Add(LanguageRange::kLatin, {{{0x1, 0, 0}, u"l"}});
  Add(LanguageRange::kLatin1, {{{0x2000, 0, 0}, u"éñ"}});
  Add(LanguageRange::kLatinEx, {{{0x40000, 0, 0}, u"čş"}});
  Add(LanguageRange::kEnglishUnistroke, {{{0x1, 0, 0}, u"u"}});
  // Three runs of one file that differ in their last word only, so that a request's options can
  // choose among them.
  Add(LanguageRange::kVietnamese,
      {{{0x200000, 0, 0x1}, u"Ơ"}, {{0x200000, 0, 0x2}, u"ơ"}, {{0x200000, 0, 0x20}, u"5"}});
  Add(LanguageRange::kNumeric, {{{0x4000, 0, 0}, u"1"}});
  Add(LanguageRange::kSymbol, {{{0x8000, 0, 0}, u"+"}});
  Add(LanguageRange::kGreek, {{{0x2, 0, 0}, u"λ"}});
  Add(LanguageRange::kRussian, {{{0x1000, 0, 0}, u"ж"}});
  Add(LanguageRange::kBulgarian, {{{0x20000, 0, 0}, u"ъ"}});
  Add(LanguageRange::kKazakh, {{{0x100000, 0, 0}, u"қ"}});
  Add(LanguageRange::kUkrainian, {{{0x80000, 0, 0}, u"ї"}});
  // Twelve characters in one run, more than the 10 that a call answers. The last case therefore
  // stops at "к".
  Add(LanguageRange::kCyrillic, {{{0xC00000, 0, 0}, u"абвгдежзиклм"}, {{0x4, 0, 0}, u"ѓ"}});

  const struct {
    std::unique_ptr<Apexor> recognizer;
    const char16_t* characters;
  } cases[] = {
      {Make<Apexor>({{LanguageRange::kHebrew}}), u"ה"},
      {Make<Apexor>({{LanguageRange::kBengali}}), u"হ"},
      {Make<Apexor>({{LanguageRange::kBengali}, {LanguageRange::kHindi}}), u"হह"},
      {Make<Apexor>({{LanguageRange::kHindi}, {LanguageRange::kNumeric}, {LanguageRange::kSymbol}}), u"ह1+"},
      {Make<Apexor>({{LanguageRange::kGestureExtension}}), u"g"},
      {Make<LatinApexor>({{LanguageRange::kNumeric}, {LanguageRange::kGestureExtension}}), u"1"},
      {Make<Apexor>({{LanguageRange::kEnglish}}), u"failed"},  // not this recognizer's
      {Make<LatinApexor>({{LanguageRange::kEnglish}}), u"l"},
      {Make<LatinApexor>({{LanguageRange::kEnglish, LanguageRange::kUnistroke}}), u"u"},
      {Make<LatinApexor>({{LanguageRange::kMalay}}), u"l"},
      {Make<LatinApexor>({{LanguageRange::kFrench}}), u"lé"},
      {Make<LatinApexor>({{LanguageRange::kSpanish}}), u"léñ"},
      {Make<LatinApexor>({{LanguageRange::kCzech}}), u"léč"},
      {Make<LatinApexor>({{LanguageRange::kCroatian}}), u"lč"},
      // Without kinds of characters all are meant.
      {Make<LatinApexor>({{LanguageRange::kVietnamese}}), u"Ơơ5"},
      {Make<LatinApexor>({{LanguageRange::kVietnamese, LanguageRange::kTone | LanguageRange::kMultiLine}}), u"Ơơ5"},
      {Make<LatinApexor>({{LanguageRange::kVietnamese, LanguageRange::kNumericOption}}), u"5"},
      {Make<LatinApexor>({{LanguageRange::kVietnamese, LanguageRange::kUpperCase}, {LanguageRange::kSymbol}}), u"Ơ+"},
      {Make<LatinApexor>({{LanguageRange::kVietnamese, LanguageRange::kUpperCase | LanguageRange::kLowerCase}}), u"Ơơ"},
      {Make<LatinApexor>({{LanguageRange::kNumeric}, {LanguageRange::kSymbol}}), u"1+"},
      {Make<GreekApexor>({{LanguageRange::kGreek}, {LanguageRange::kNumeric}, {LanguageRange::kSymbol}}), u"λ1+"},
      {Make<CyrillicApexor>({{LanguageRange::kRussian}, {LanguageRange::kNumeric}}), u"ж1"},
      {Make<CyrillicApexor>({{LanguageRange::kBulgarian}, {LanguageRange::kKazakh}, {LanguageRange::kUkrainian}}),
       u"ъқї"},
      {Make<CyrillicApexor>({{LanguageRange::kMacedonian}}), u"ѓ"},
      {Make<CyrillicApexor>({{LanguageRange::kMacedonian}, {LanguageRange::kRussian}}),
       u"ѓж"},  // though Russian has no ѓ
      // Both use one file. Taken twice, its templates would leave room for 8 characters.
      {Make<CyrillicApexor>({{LanguageRange::kBelarusian}, {LanguageRange::kMongolian}}), u"абвгдежзик"},
  };
  // The distance of the case from the start of the array is its index, which tells a failed case
  // from the others.
  for (const auto& c : cases) EXPECT_EQ(Read(c.recognizer.get(), Ink(kInk)), c.characters) << "case " << &c - cases;
}

TEST_F(ApexorTest, WantsTemplates) {
  // Listens before the first recognizer is made, as the messages come while it loads.
  support::LogRecorder log;
  EXPECT_EQ(Make<LatinApexor>({{LanguageRange::kFrench}}), nullptr);
  // French takes two files, as the test above shows, and each missing one is logged. Initialize
  // fails only because none is left.
  EXPECT_EQ(log.Count("Load Template Data load error..."), 2);
  Add(LanguageRange::kLatin, {{{0x1, 0, 0}, u"l"}});
  Add(LanguageRange::kLatin1, {{{0x2000, 0, 0}, u"é"}});
  EXPECT_EQ(Read(Make<LatinApexor>({{LanguageRange::kCzech}}).get(), Ink(kInk)), u"lé");  // without the third file
  // An image of a single byte is there but can't hold templates, unlike a file that is missing.
  models_.Add(LanguageRange::kVietnamese, lm::Resource::kRecognitionModel, lm::Resource::kApexorTemplate,
              {std::byte{1}});
  EXPECT_EQ(Read(Make<LatinApexor>({{LanguageRange::kEnglish}, {LanguageRange::kVietnamese}}).get(), Ink(kInk)),
            u"l");  // beside a bad one
  // The bad file is all that Vietnamese has, so nothing is loaded and Initialize fails.
  EXPECT_EQ(Make<LatinApexor>({{LanguageRange::kVietnamese}}), nullptr);
}

// Otherwise letters would be missing until the languages change.
TEST_F(ApexorTest, TakesALanguageWholeOrNotAtAll) {
  Add(LanguageRange::kLatin, {{{0x1, 0, 0}, u"l"}});
  Add(LanguageRange::kLatin1, {{{0x2000, 0, 0}, u"éñ"}});
  Add(LanguageRange::kLatinEx, {{{0x40000, 0, 0}, u"čş"}});
  // Proves that the request works with enough memory, and leaves it in the context for the
  // recognizers made below.
  ASSERT_NE(Make<LatinApexor>({{LanguageRange::kCzech}}), nullptr);
  // Made outside the function below, so that no allocation of the ink itself is made to fail.
  const Trace ink = Ink(kInk);
  const int failures = support::ForEachFailedAllocation([&](int n) {
    // Made directly, not by Make, which would build the request again inside the failing part. The
    // memory for the recognizer may be refused as well, hence the check for null.
    const std::unique_ptr<Apexor> recognizer(new LatinApexor(&context_));
    if (recognizer == nullptr || recognizer->Initialize() != kSuccess) return;
    const std::u16string text = Read(recognizer.get(), ink);
    // Either step may fail openly. What must not happen is a success with a part of the files,
    // such as "lé" without the "č".
    EXPECT_TRUE(text == u"failed" || text == u"léč") << n;
  });
  // Guards the test itself: if hardly any allocation failed, the checks above would have proved
  // nothing.
  EXPECT_GT(failures, 50);
}

// The score depends on the shape alone, not on where the ink lies, even close to the limits of 32
// bits. 4770 is a distance of 230, for a corner that is 10 off both ways.
TEST_F(ApexorTest, TakesInkFromAnywhere) {
  Add(LanguageRange::kLatin, {{{0x1, 0, 0}, u"l"}});
  const auto recognizer = Make<LatinApexor>({{LanguageRange::kEnglish}});
  const struct {
    const char* ink;
    int32_t score;
  } cases[] = {
      {kInk, 5000},
      {"0,0 0,100 100,100", 5000},  // the pen is still down
      {"0,0 10,90 100,100 |", 4770},
      {"-3,0 -3,100 97,100 |", 5000},
      {"70000,-9 70000,91 70100,91 |", 5000},
      {"-2000000000,0 -2000000000,100 -1999999900,100 |", 5000},
  };
  // No area, one around the first ink, and one whose bottom lies above its top. None may change a
  // score.
  for (const Rect& area : {Rect{0, 0, 0, 0}, Rect{0, 0, 1000, 1000}, Rect{-500, 50, 70000, 40}}) {
    // The recognizer was made earlier and sees the new area through its pointer to the context.
    context_.writing_area = area;
    for (const auto& c : cases) {
      Recognizer::Candidates candidates;
      ASSERT_EQ(recognizer->Run(Ink(c.ink), candidates), kSuccess) << c.ink;
      ASSERT_EQ(candidates.size(), 1u) << c.ink;
      EXPECT_EQ(candidates[0].score, c.score) << c.ink;
    }
  }
  Recognizer::Candidates candidates;
  // A pen lift without any point is an error, not an empty answer.
  EXPECT_EQ(recognizer->Run(Ink("|"), candidates), kFailed);

  // What is tiny in the writing area and as it was written is a dot, whatever its shape.
  for (const auto& [size, characters] : {std::pair(0, u"l"), std::pair(1000, u"")}) {
    // Here the ink takes 10 of 1000, the same share as the 100 of 10000 read as a letter at the
    // end. The share alone thus doesn't make a dot; the size as written counts too.
    context_.writing_area = {0, 0, size, size};
    EXPECT_EQ(Read(recognizer.get(), Ink("0,0 0,10 10,10 |")), characters);
  }
  // The area starts far from the origin, so ink has to be measured by its size and not by its
  // coordinates.
  context_.writing_area = {65000, 0, 75000, 10000};
  EXPECT_EQ(Read(recognizer.get(), Ink("70000,0 70000,10 70010,10 |")), u"");
  EXPECT_EQ(Read(recognizer.get(), Ink("70000,0 70000,100 70100,100 |")), u"l");
}

// The set is changed after the recognizer was made and holds from the next run on, without another
// Initialize.
TEST_F(ApexorTest, KeepsToTheCallersCharacters) {
  Add(LanguageRange::kVietnamese, {{{0x200000, 0, 0}, u"abơ"}});
  const auto recognizer = Make<LatinApexor>({{LanguageRange::kVietnamese}});
  // They choose among the plain small letters, and "ơ" is none.
  setting_.recognition.character_set = WideString(u"xb\0"sv);
  // "a" goes because the set lacks it, "b" stays, and "x" has no template to answer with.
  EXPECT_EQ(Read(recognizer.get(), Ink(kInk)), u"bơ");
  // An empty set means no restriction, not that nothing is allowed.
  setting_.recognition.character_set.Clear();
  EXPECT_EQ(Read(recognizer.get(), Ink(kInk)), u"abơ");
}

TEST_F(ApexorTest, ReadsTheCellsOfALine) {
  Add(LanguageRange::kHebrew, {{{0x8, 0, 0}, u"ה"}});
  const auto recognizer = Make<Apexor>({{LanguageRange::kHebrew}});
  // The parts: an L, a stroke without points, and an L in two strokes, which isn't one.
  Trace trace = Ink("0,0 0,100 100,100 | | 0,0 0,100 | 0,100 100,100 |");
  Segment strokes(trace, Trace::kEndStroke);
  // The stroke without points counts as one, so the third part owns the strokes 2 and 3.
  ASSERT_EQ(strokes.size(), 4u);
  Segmentation::CellMatrix cells;
  // Three parts give six cells, one for each run of neighbouring parts from `first` to `last`.
  ASSERT_TRUE(cells.Resize(3));
  // Fills the cell of the parts `first` to `last`. The cell of all three is left out on purpose,
  // to see what an unused cell gives.
  const auto fill = [&](uint32_t first, uint32_t last) {
    Segmentation::Cell& cell = cells.At(first, last);
    for (uint32_t i = first; i <= last; ++i) {
      cell.ranges.PushBack(strokes[i]);
      cell.orders.PushBack(i + 1);
    }
    // The last part has a second stroke but only one order, so strokes and orders differ in
    // number.
    if (last == 2) cell.ranges.PushBack(strokes[3]);
    // The bottom carries the number of the last part, which shows below that each block got the
    // bound of its own cell.
    cell.bound = {0, 0, 100, static_cast<int32_t>(last)};
  };
  fill(0, 0);
  fill(0, 1);
  fill(1, 1);
  fill(1, 2);
  fill(2, 2);

  FeatureMap features;
  Recognizer::BlockMatrix blocks;
  ASSERT_EQ(recognizer->Run(trace, features, cells, blocks), kSuccess);
  std::string text;
  for (const auto& block : blocks) {
    // One word a block. "1/2/1" is one candidate, two orders and the bound of a cell ending in
    // part 1: the L is still found with the pointless stroke behind it.
    text += (text.empty() ? "" : " ") + std::to_string(block.candidates.size()) + (block.empty ? "!" : "") + "/" +
            std::to_string(block.indexes.size()) + "/" + std::to_string(block.bound.bottom);
  }
  // Found, empty mark / strokes / bound. The last cell never gets the mark.
  EXPECT_EQ(text, "1/1/0 1/2/1 0/0/0 0!/1/1 0!/2/2 0/1/2");
}

// Marks may be written before or after the letter, above or below it, and the slope of an accent
// has to choose between letters whose templates are alike.
TEST_F(ApexorTest, ReadsAccentedLetters) {
  Add(LanguageRange::kLatin, {{{0x1, 0, 0}, u"e"}});
  Add(LanguageRange::kLatin1, {{{0x2000, 0, 0}, u"éè", true}});  // both with an acute, which is wrong for the second
  Add(LanguageRange::kLatinEx, {{{0x40000, 0, 0}, u"ę", true}});
  const auto recognizer = Make<LatinApexor>({{LanguageRange::kFrench}, {LanguageRange::kPolish}});
  std::string scribble;
  // With 64 letters before it, the mark at the end is stroke 64, one more than a mask of 64 bits
  // can hold.
  for (int i = 0; i < 64; ++i) scribble += "0,50 0,150 100,150 | ";
  scribble += "50,0 52,2 |";
  const struct {
    std::string ink;
    char16_t letter;  // 0 for whatever may come
    int32_t score = 5000;
  } cases[] = {
      {"0,50 0,150 100,150 | 80,0 40,40 |", u'é'},
      {"80,0 40,40 | 0,50 0,150 100,150 |", u'é'},
      {"0,50 0,150 100,150 | 40,0 80,40 |", u'è'},
      {"0,50 0,150 100,150 | 60,152 50,165 60,178 |", u'ę', 4900},
      {scribble, 0},
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    Segment strokes(trace, Trace::kEndStroke);
    FeatureMap features;
    // The bounds have to be measured first, as marks are told from letters by the size and place
    // of each stroke.
    ASSERT_EQ(SegmentBound().Run(trace, strokes, features), kSuccess);
    Segmentation::CellMatrix cells;
    ASSERT_TRUE(cells.Resize(1));
    Segmentation::Cell& cell = cells.At(0, 0);
    cell.bound = Trace::GetPointBound(trace.All());
    for (uint32_t stroke = 0; stroke < strokes.size(); ++stroke) {
      cell.ranges.PushBack(strokes[stroke]);
      // The index has to match the stroke's place among the bounds, while the range gives its
      // points.
      cell.strokes.PushBack(stroke);
    }
    Recognizer::BlockMatrix blocks;
    ASSERT_EQ(recognizer->Run(trace, features, cells, blocks), kSuccess);
    // For the scribble it is enough that the run succeeded.
    if (c.letter == 0) continue;
    ASSERT_FALSE(blocks.At(0, 0).candidates.empty()) << c.ink;
    EXPECT_EQ(blocks.At(0, 0).candidates[0].text[0], c.letter) << c.ink;
    // Full marks show that a mark written first or sloping the other way costs nothing, while the
    // tail of "ę" costs 100.
    EXPECT_EQ(blocks.At(0, 0).candidates[0].score, c.score) << c.ink;
  }
}

// Rules every candidate out.
class Strict : public Apexor {
 public:
  using Apexor::Apexor;
  // Make hands out a clone, so without this the test would run a plain Apexor that rules nothing
  // out.
  Strict* Clone() const override { return new Strict(context_); }
  Result PostProcess(FeatureMap&, const Segmentation::Cell&, Candidates& candidates) override {
    candidates.Clear();
    return kSuccess;
  }
};

TEST_F(ApexorTest, AppliesTheScriptsRulesToCellsOnly) {
  Add(LanguageRange::kHebrew, {{{0x8, 0, 0}, u"ה"}});
  Trace trace = Ink(kInk);
  Segmentation::CellMatrix cells;
  ASSERT_TRUE(cells.Resize(1));
  // Strokes and features stay empty, as the rule above looks at neither.
  cells.At(0, 0).ranges.PushBack(Segment(trace, Trace::kEndStroke)[0]);
  const std::pair<uint32_t, uint32_t> cases[] = {{0, 0}, {LanguageRange::kUnistroke, 1}};  // options, candidates
  // In a line the rule empties the cell, but not in a unistroke request, where the candidate
  // stays.
  for (const auto& [options, count] : cases) {
    const auto recognizer = Make<Strict>({{LanguageRange::kHebrew, options}});
    // A character on its own is answered in both cases, so the rule isn't applied to it.
    EXPECT_EQ(Read(recognizer.get(), trace), u"ה");
    FeatureMap features;
    Recognizer::BlockMatrix blocks;
    ASSERT_EQ(recognizer->Run(trace, features, cells, blocks), kSuccess);
    EXPECT_EQ(blocks.At(0, 0).candidates.size(), count) << options;
  }
}

// Rules that find nothing measured must leave a score as it is, not fail or guess.
TEST(ScriptRules, LeaveScoresWithoutFeatures) {
  const auto score = [](Apexor&& recognizer) {
    FeatureMap features;
    Segmentation::Cell cell;
    // Names a stroke for which there is no record, so a rule that indexed without looking would
    // read past the end.
    cell.strokes.PushBack(0);
    Recognizer::Candidates candidates;
    candidates.PushBack({WideString(u"!"), 1000, 0, 0});
    EXPECT_EQ(recognizer.PostProcess(features, cell, candidates), kSuccess);
    return candidates[0].score;
  };
  // There is no context either: what the rules need here has to come from their arguments.
  EXPECT_EQ(score(LatinApexor(nullptr)), 1000);
  EXPECT_EQ(score(GreekApexor(nullptr)), 1000);
  EXPECT_EQ(score(CyrillicApexor(nullptr)), 1000);
}

}  // namespace
}  // namespace kavrin::hwr
