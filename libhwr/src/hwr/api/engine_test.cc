/*
 * Exercises the C interface when memory runs out, first while creating the engine, then while a
 * recognition stores its lines. The second test builds its own model from one corner stroke and
 * recognises a page of such strokes twice. The first run shows how large the list of lines gets;
 * the second refuses exactly that growth through an allocation hook. The hook captures nothing, so
 * it learns the list and the size from two globals that must be set before it is installed.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "apexor/engine_handler.h"
#include "hwr/context/resultobject.h"
#include "hwr/context/testmodels.h"
#include "scrb/scrb.h"
#include "support/failing_allocator.h"

namespace {

TEST(SCRBCreate, AnswersNoEngineWithoutMemory) {
  const support::FailingAllocator none(1, true);
  EXPECT_EQ(SCRBCreate(), SCRB_NO_ENGINE);
}

// A template of one corner, read as "l".
std::vector<std::byte> CornerTemplate() {
  using SCRB::kSuccess;
  SCRB::EngineHandler engine;
  const SCRB::CharType latin{0x1, 0, 0};
  EXPECT_EQ(engine.SetLang(1, 0, 0), kSuccess);
  EXPECT_EQ(engine.SetType(0), kSuccess);
  // Down, then to the right: the same shape the recognition test draws for each letter.
  for (const auto& [x, y] : {std::pair(0, 0), std::pair(0, 100), std::pair(100, 100)}) {
    EXPECT_EQ(engine.Add(static_cast<uint16_t>(x), static_cast<uint16_t>(y)), kSuccess);
  }
  EXPECT_EQ(engine.RegisterUserTemplate(u"l", &latin), kSuccess);
  const uint8_t* image = nullptr;
  uint32_t size = 0;
  EXPECT_EQ(engine.StoreUserTemplate(&image, &size), kSuccess);
  const auto* bytes = reinterpret_cast<const std::byte*>(image);
  // The bytes are copied into the vector before `engine` goes out of scope.
  return {bytes, bytes + size};
}

// The list of lines that gets no memory to grow, and how much it will ask for.
const kavrin::MutableArray<kavrin::hwr::ResultObject::Line>* growing;
size_t growth;

TEST(SCRBRecognize, FailsWhenTheResultHasNoRoomForALine) {
  using kavrin::hwr::ResultObject;
  constexpr int32_t kEnglish = 0, kMultiLine = 0x20, kLines = 34, kLetters = 6;  // so many lines that the result grows
  kavrin::hwr::TestModels models;
  models.Add(kavrin::lm::LanguageRange::kLatin, kavrin::lm::Resource::kRecognitionModel,
             kavrin::lm::Resource::kApexorTemplate, CornerTemplate());
  ASSERT_EQ(SCRBCreate(), SCRB_OK);
  SCRBSetExternalResourcePath(models.directory().c_str());
  const SCRBSetting setting = SCRBCreateSettingObject();
  SCRBAddLanguage(setting, kEnglish, kMultiLine);
  SCRBSetRecognitionMode(setting, SCRB_MULTI_CHARACTER);
  SCRBSetAttribute(setting);
  const SCRBInk ink = SCRBCreateInkObject();
  // Letters are 100 units high and wide with gaps of 50, while lines start 400 apart, leaving 300
  // between them. That makes 34 * 6 = 204 strokes.
  for (int32_t y = 0; y < kLines * 400; y += 400) {
    for (int32_t x = 0; x < kLetters * 150; x += 150) {
      SCRBAddPoint(ink, x, y);
      SCRBAddPoint(ink, x, y + 100);
      SCRBAddPoint(ink, x + 100, y + 100);
      SCRBEndStroke(ink);
    }
  }
  const SCRBResult whole = SCRBCreateResultObject();
  EXPECT_EQ(SCRBRecognize(ink, whole), SCRB_OK);
  EXPECT_EQ(SCRBGetLineSize(whole), 34u);

  const SCRBResult cut = SCRBCreateResultObject();
  growing = &static_cast<ResultObject*>(cut)->lines();
  // The same ink makes the second list grow in the same steps, so the first list's final capacity
  // in bytes is the size of the request to refuse.
  growth = static_cast<ResultObject*>(whole)->lines().capacity() * sizeof(ResultObject::Line);
  kavrin::Memory::SetAllocateFunction([](size_t size) {
    // An empty list without storage has size and capacity both 0 and would pass for full, hence
    // the first test.
    const bool is_full = !growing->empty() && growing->size() == growing->capacity();
    return is_full && size == growth ? nullptr : std::malloc(size);
  });
  EXPECT_EQ(SCRBRecognize(ink, cut), SCRB_FAILED);
  // Removed before the clean-up, because the hook reads `growing`, which points into `cut`.
  kavrin::Memory::SetAllocateFunction(nullptr);
  // The list was full at 33 lines when the 34th asked for room; the lines stored before the
  // failure stay readable.
  EXPECT_EQ(SCRBGetLineSize(cut), 33u);

  SCRBDestroyResultObject(cut);
  SCRBDestroyResultObject(whole);
  SCRBDestroyInkObject(ink);
  SCRBDestroySettingObject(setting);
  SCRBClose();
}

}  // namespace
