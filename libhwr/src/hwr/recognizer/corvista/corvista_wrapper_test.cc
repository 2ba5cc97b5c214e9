/*
 * Checks that letters standing alone get a high score when the template recognizer confirms them.
 * The strokes of three letters are registered as templates and also laid side by side in one ink,
 * so that each letter meets a template of its own shape. The stored templates reach the recognizer
 * as a model in the test's context. A scribble among the letters has no template and must still
 * come out as a word, but without such a score.
 */
#include "hwr/recognizer/corvista/corvista_wrapper.h"

#include <gtest/gtest.h>

#include "apexor/engine_handler.h"
#include "hwr/context/settingobject.h"
#include "hwr/context/testmodels.h"

namespace kavrin::hwr {
namespace {

using lm::LanguageRange;
using Stroke = std::vector<std::pair<int, int>>;

// Ten steps along each line between the corners.
Stroke Draw(const Stroke& corners) {
  // The tenth step of a line falls on its end corner, so corners aren't doubled: three corners
  // give 1 + 2 * 10 = 21 points.
  Stroke points = {corners[0]};
  for (size_t i = 1; i < corners.size(); ++i) {
    const auto [x, y] = corners[i - 1];
    for (int k = 1; k <= 10; ++k) {
      points.emplace_back(x + (corners[i].first - x) * k / 10, y + (corners[i].second - y) * k / 10);
    }
  }
  return points;
}

// The template recognizer knows three letters by just this ink, and is asked about each that stands alone.
TEST(CorvistaWrapperTest, ChecksLettersAgainstTheirOwnInk) {
  const struct {
    char16_t letter;  // 0 for a scribble
    std::vector<Stroke> strokes;
  } parts[] = {
      {u'm',
       {Draw({{0, 100},
              {0, 200},
              {0, 135},
              {20, 105},
              {50, 110},
              {58, 200},
              {58, 135},
              {80, 105},
              {105, 110},
              {115, 200}})}},
      {0,
       {Draw({{0, 0}, {90, 190}, {10, 200}, {80, 0}, {20, 50}, {100, 140}, {0, 110}, {60, 200}, {90, 10}, {0, 150}})}},
      {u'b', {Draw({{0, 0}, {0, 200}, {0, 130}, {30, 100}, {70, 115}, {80, 150}, {65, 190}, {40, 200}, {10, 195}})}},
      {u'P', {Draw({{0, 0}, {0, 200}}), Draw({{0, 5}, {50, 0}, {90, 40}, {80, 80}, {50, 105}, {0, 105}})}},
  };
  SCRB::EngineHandler engine;
  ASSERT_EQ(engine.SetLang(1, 0, 0), SCRB::kSuccess);
  ASSERT_EQ(engine.SetType(0), SCRB::kSuccess);
  Trace ink;
  int left = 0;
  for (const auto& part : parts) {
    (void)engine.Clear();
    for (const Stroke& stroke : part.strokes) {
      for (const auto& [x, y] : stroke) {
        (void)engine.Add(static_cast<uint16_t>(x), static_cast<uint16_t>(y));
        ASSERT_TRUE(ink.PushBack({left + x, y, 0}));
      }
      (void)engine.EndStroke();
      ASSERT_TRUE(ink.PushBack(Trace::Mark(Trace::kEndStroke)));
    }
    // The parts are at most 115 wide, so steps of 400 leave gaps wide enough to make each a word.
    // The templates are drawn without this shift.
    left += 400;
    const char16_t label[] = {part.letter, 0};
    const SCRB::CharType type = {0x1, 0, 0};
    if (part.letter) {
      ASSERT_EQ(engine.RegisterUserTemplate(label, &type), SCRB::kSuccess);
    }
  }
  const uint8_t* image = nullptr;
  uint32_t size = 0;
  ASSERT_EQ(engine.StoreUserTemplate(&image, &size), SCRB::kSuccess);
  const auto* bytes = reinterpret_cast<const std::byte*>(image);
  TestModels models;
  models.Add(LanguageRange::kLatin, lm::Resource::kRecognitionModel, lm::Resource::kApexorTemplate,
             {bytes, bytes + size});

  Context context =
      models.Request({{LanguageRange::kEnglish, LanguageRange::kUpperCase | LanguageRange::kLowerCase, 0}});
  MutableArray<Recognizer::Candidates> words;
  EXPECT_EQ(CorvistaWrapper(&context).Run(ink, words), kSuccess);
  // The engine has no letters for the scribble, so that it is read as printed.
  EXPECT_EQ(words.size(), std::size(parts));
  std::u16string sure;
  for (const auto& word : words) {
    // Words score up to about 110, and a letter gets beyond 400 only with the templates' score
    // added.
    if (word[0].text.size() == 1 && word[0].score > 400) sure += word[0].text.view();
  }
  EXPECT_EQ(sure, u"mbP");
}

}  // namespace
}  // namespace kavrin::hwr
