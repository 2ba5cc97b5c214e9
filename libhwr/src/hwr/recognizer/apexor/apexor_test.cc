#include "hwr/recognizer/apexor/apexor.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/context/settingobject.h"
#include "hwr/context/testmodels.h"
#include "hwr/recognizer/apexor/cyrillicapexor.h"
#include "hwr/recognizer/apexor/greekapexor.h"
#include "hwr/recognizer/apexor/latinapexor.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

using namespace std::literals;
using L = lm::LanguageRange;

constexpr char kInk[] = "0,0 0,100 100,100 |";

// Characters that are all written like kInk, the later the less exactly.
struct Templates {
  SCRB::CharType type;
  std::u16string_view letters;
};

std::vector<std::byte> MakeImage(std::initializer_list<Templates> runs) {
  SCRB::EngineHandler engine;
  EXPECT_EQ(engine.SetLang(1, 0, 0), kSuccess);
  EXPECT_EQ(engine.SetType(0), kSuccess);
  for (const Templates& run : runs) {
    uint16_t slip = 0;
    for (const char16_t letter : run.letters) {
      const char16_t label[] = {letter, 0};
      EXPECT_EQ(engine.Clear(), kSuccess);
      EXPECT_EQ(engine.Add(0, 0), kSuccess);
      EXPECT_EQ(engine.Add(slip, 100), kSuccess);
      EXPECT_EQ(engine.Add(100, 100), kSuccess);
      EXPECT_EQ(engine.RegisterUserTemplate(label, &run.type), SCRB::kSuccess);
      slip += 2;
    }
  }
  const uint8_t* image = nullptr;
  uint32_t size = 0;
  EXPECT_EQ(engine.StoreUserTemplate(&image, &size), SCRB::kSuccess);
  const auto* bytes = reinterpret_cast<const std::byte*>(image);
  return {bytes, bytes + size};
}

class ApexorTest : public testing::Test {
 protected:
  void Add(L::Language language, std::initializer_list<Templates> runs) {
    models_.Add(language, lm::Resource::kRecognitionModel, lm::Resource::kApexorTemplate, MakeImage(runs));
  }

  // Recognizers made before go on with the new request's settings.
  template <typename Recognizer>
  std::unique_ptr<Apexor> Make(std::initializer_list<lm::LanguageRange> languages) {
    context_ = models_.Request(languages);
    context_.setting = &setting_;
    std::unique_ptr<Apexor> recognizer(Recognizer(&context_).Clone());
    return recognizer->Initialize() == kSuccess ? std::move(recognizer) : nullptr;
  }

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

TEST_F(ApexorTest, AnswersTheCharactersOfTheRequest) {
  Add(L::kHebrew, {{{0x8, 0, 0}, u"ה"}});
  Add(L::kHindi, {{{0x20, 0, 0}, u"ह"}});
  Add(L::kBengali, {{{0x40, 0, 0}, u"হ"}});
  Add(L::kGestureExtension, {{{0x10000, 0, 0x20000}, u"g"}});
  Add(L::kLatin, {{{0x1, 0, 0}, u"l"}});
  Add(L::kLatin1, {{{0x2000, 0, 0}, u"éñ"}});
  Add(L::kLatinEx, {{{0x40000, 0, 0}, u"čş"}});
  Add(L::kEnglishUnistroke, {{{0x1, 0, 0}, u"u"}});
  Add(L::kVietnamese, {{{0x200000, 0, 0x1}, u"Ơ"}, {{0x200000, 0, 0x2}, u"ơ"}});
  Add(L::kNumeric, {{{0x4000, 0, 0}, u"1"}});
  Add(L::kSymbol, {{{0x8000, 0, 0}, u"+"}});
  Add(L::kGreek, {{{0x2, 0, 0}, u"λ"}});
  Add(L::kRussian, {{{0x1000, 0, 0}, u"ж"}});
  Add(L::kBulgarian, {{{0x20000, 0, 0}, u"ъ"}});
  Add(L::kKazakh, {{{0x100000, 0, 0}, u"қ"}});
  Add(L::kUkrainian, {{{0x80000, 0, 0}, u"ї"}});
  Add(L::kCyrillic, {{{0xC00000, 0, 0}, u"абвгдежзиклм"}, {{0x4, 0, 0}, u"ѓ"}});

  const struct {
    std::unique_ptr<Apexor> recognizer;
    const char16_t* characters;
  } cases[] = {
      {Make<Apexor>({{L::kHebrew}}), u"ה"},
      {Make<Apexor>({{L::kBengali}}), u"হ"},
      {Make<Apexor>({{L::kBengali}, {L::kHindi}}), u"হह"},
      {Make<Apexor>({{L::kGestureExtension}}), u"g"},
      {Make<Apexor>({{L::kEnglish}}), u"failed"},  // not this recognizer's
      {Make<LatinApexor>({{L::kEnglish}}), u"l"},
      {Make<LatinApexor>({{L::kEnglish, L::kUnistroke}}), u"u"},
      {Make<LatinApexor>({{L::kMalay}}), u"l"},
      {Make<LatinApexor>({{L::kFrench}}), u"lé"},
      {Make<LatinApexor>({{L::kSpanish}}), u"léñ"},
      {Make<LatinApexor>({{L::kCzech}}), u"léč"},
      {Make<LatinApexor>({{L::kCroatian}}), u"lč"},
      {Make<LatinApexor>({{L::kVietnamese, L::kUpperCase}}), u"Ơ"},
      {Make<LatinApexor>({{L::kVietnamese, L::kUpperCase | L::kLowerCase}}), u"Ơơ"},
      {Make<LatinApexor>({{L::kNumeric}, {L::kSymbol}}), u"1+"},
      {Make<GreekApexor>({{L::kGreek}, {L::kNumeric}, {L::kSymbol}}), u"λ1+"},
      {Make<CyrillicApexor>({{L::kRussian}, {L::kNumeric}}), u"ж1"},
      {Make<CyrillicApexor>({{L::kBulgarian}, {L::kKazakh}, {L::kUkrainian}}), u"ъқї"},
      {Make<CyrillicApexor>({{L::kMacedonian}}), u"ѓ"},
      {Make<CyrillicApexor>({{L::kMacedonian}, {L::kRussian}}), u"ѓж"},  // though Russian has no ѓ
      // Both use one file. Taken twice, its templates would leave room for 8 characters.
      {Make<CyrillicApexor>({{L::kBelarusian}, {L::kMongolian}}), u"абвгдежзик"},
  };
  for (const auto& c : cases) EXPECT_EQ(Read(c.recognizer.get(), Ink(kInk)), c.characters) << "case " << &c - cases;
}

TEST_F(ApexorTest, WantsTemplates) {
  support::LogRecorder log;
  EXPECT_EQ(Make<LatinApexor>({{L::kFrench}}), nullptr);
  EXPECT_EQ(log.Count("Load Template Data load error..."), 2);
  Add(L::kLatin, {{{0x1, 0, 0}, u"l"}});
  Add(L::kLatin1, {{{0x2000, 0, 0}, u"é"}});
  EXPECT_EQ(Read(Make<LatinApexor>({{L::kCzech}}).get(), Ink(kInk)), u"lé");  // without the third file
  models_.Add(L::kVietnamese, lm::Resource::kRecognitionModel, lm::Resource::kApexorTemplate, {std::byte{1}});
  EXPECT_EQ(Read(Make<LatinApexor>({{L::kEnglish}, {L::kVietnamese}}).get(), Ink(kInk)), u"l");  // beside a bad one
  EXPECT_EQ(Make<LatinApexor>({{L::kVietnamese}}), nullptr);
}

TEST_F(ApexorTest, TakesInkFromAnywhere) {
  Add(L::kLatin, {{{0x1, 0, 0}, u"l"}});
  const auto recognizer = Make<LatinApexor>({{L::kEnglish}});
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
  for (const Rect& area : {Rect{0, 0, 0, 0}, Rect{0, 0, 1000, 1000}, Rect{-500, 50, 70000, 40}}) {
    setting_.recognition.writing_area = area;
    for (const auto& c : cases) {
      Recognizer::Candidates candidates;
      ASSERT_EQ(recognizer->Run(Ink(c.ink), candidates), kSuccess) << c.ink;
      ASSERT_EQ(candidates.size(), 1u) << c.ink;
      EXPECT_EQ(candidates[0].score, c.score) << c.ink;
    }
  }
  Recognizer::Candidates candidates;
  EXPECT_EQ(recognizer->Run(Ink("|"), candidates), kFailed);

  // What is tiny in the writing area is a dot, whatever its shape.
  for (const auto& [size, characters] : {std::pair(0, u"l"), std::pair(1000, u"")}) {
    setting_.recognition.writing_area = {0, 0, size, size};
    EXPECT_EQ(Read(recognizer.get(), Ink("0,0 0,10 10,10 |")), characters);
  }
  setting_.recognition.writing_area = {65000, 0, 75000, 10000};
  EXPECT_EQ(Read(recognizer.get(), Ink("70000,0 70000,100 70100,100 |")), u"");
}

TEST_F(ApexorTest, KeepsToTheCallersCharacters) {
  Add(L::kVietnamese, {{{0x200000, 0, 0}, u"abơ"}});
  const auto recognizer = Make<LatinApexor>({{L::kVietnamese}});
  // They choose among the plain small letters, and "ơ" is none.
  setting_.recognition.character_set = WideString(u"xb\0"sv);
  EXPECT_EQ(Read(recognizer.get(), Ink(kInk)), u"bơ");
  setting_.recognition.character_set.Clear();
  EXPECT_EQ(Read(recognizer.get(), Ink(kInk)), u"abơ");
}

TEST_F(ApexorTest, ReadsTheCellsOfALine) {
  Add(L::kHebrew, {{{0x8, 0, 0}, u"ה"}});
  const auto recognizer = Make<Apexor>({{L::kHebrew}});
  // The parts: an L, a stroke without points, and an L in two strokes, which isn't one.
  Trace trace = Ink("0,0 0,100 100,100 | | 0,0 0,100 | 0,100 100,100 |");
  Segment strokes(trace, Trace::kEndStroke);
  ASSERT_EQ(strokes.size(), 4u);
  Segmentation::CellMatrix cells;
  ASSERT_TRUE(cells.Resize(3));
  const auto fill = [&](uint32_t first, uint32_t last) {
    Segmentation::Cell& cell = cells.At(first, last);
    for (uint32_t i = first; i <= last; ++i) {
      cell.ranges.PushBack(strokes[i]);
      cell.orders.PushBack(i + 1);
    }
    if (last == 2) cell.ranges.PushBack(strokes[3]);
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
    text += (text.empty() ? "" : " ") + std::to_string(block.candidates.size()) + (block.empty ? "!" : "") + "/" +
            std::to_string(block.indexes.size()) + "/" + std::to_string(block.bound.bottom);
  }
  // Found, empty mark / strokes / bound. The last cell never gets the mark.
  EXPECT_EQ(text, "1/1/0 1/2/1 0/0/0 0!/1/1 0!/2/2 0/1/2");
}

// Rules every candidate out.
class Strict : public Apexor {
 public:
  using Apexor::Apexor;
  Strict* Clone() const override { return new Strict(context_); }
  Result PostProcess(FeatureMap&, const Segmentation::Cell&, Candidates& candidates) override {
    candidates.Clear();
    return kSuccess;
  }
};

TEST_F(ApexorTest, AppliesTheScriptsRulesToCellsOnly) {
  Add(L::kHebrew, {{{0x8, 0, 0}, u"ה"}});
  Trace trace = Ink(kInk);
  Segmentation::CellMatrix cells;
  ASSERT_TRUE(cells.Resize(1));
  cells.At(0, 0).ranges.PushBack(Segment(trace, Trace::kEndStroke)[0]);
  const std::pair<uint32_t, uint32_t> cases[] = {{0, 0}, {L::kUnistroke, 1}};  // options, candidates
  for (const auto& [options, count] : cases) {
    const auto recognizer = Make<Strict>({{L::kHebrew, options}});
    EXPECT_EQ(Read(recognizer.get(), trace), u"ה");
    FeatureMap features;
    Recognizer::BlockMatrix blocks;
    ASSERT_EQ(recognizer->Run(trace, features, cells, blocks), kSuccess);
    EXPECT_EQ(blocks.At(0, 0).candidates.size(), count) << options;
  }
}

TEST(ScriptRules, LeaveScoresWithoutFeatures) {
  const auto score = [](Apexor&& recognizer) {
    FeatureMap features;
    Segmentation::Cell cell;
    cell.strokes.PushBack(0);
    Recognizer::Candidates candidates;
    candidates.PushBack({WideString(u"!"), 1000, 0, 0});
    EXPECT_EQ(recognizer.PostProcess(features, cell, candidates), kSuccess);
    return candidates[0].score;
  };
  EXPECT_EQ(score(LatinApexor(nullptr)), 1000);
  EXPECT_EQ(score(GreekApexor(nullptr)), 1000);
  EXPECT_EQ(score(CyrillicApexor(nullptr)), 1000);
}

}  // namespace
}  // namespace kavrin::hwr
