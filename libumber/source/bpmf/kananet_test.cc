/*
 * Runs the net without templates: ink goes through the engine's feature code, and Rank fills an
 * empty list. The mode limits the offers to one script, and the first must be the kana drawn. The
 * second ア has its bar in two pieces, so the answer must hold for three strokes as well as for
 * two.
 */
#include "bpmf/kananet.h"

#include <gtest/gtest.h>

#include "common/efeature.h"
#include "common/resample.h"
#include "common/state.h"
#include "common/testink.h"

namespace umber {
namespace {

// What the net alone makes of ink for which there is no template, however often the pen was lifted.
TEST(KanaNet, OffersWhatTheInkLooksLike) {
  const struct {
    std::vector<TestStroke> ink;
    uint32_t mode;
    char16_t kana;
  } kCases[] = {
      {{{{0, 10}, {90, 10}, {60, 45}}, {{50, 30}, {45, 60}, {20, 95}}}, kKatakanaMode, u'ア'},
      {{{{0, 10}, {45, 10}}, {{45, 10}, {90, 10}, {60, 45}}, {{50, 30}, {45, 60}, {20, 95}}}, kKatakanaMode, u'ア'},
      {{{{0, 50}, {100, 50}}, {{50, 0}, {50, 60}, {30, 100}}}, kKatakanaMode, u'ナ'},
      {{{{10, 0}, {10, 70}, {40, 100}, {90, 70}}}, kHiraganaMode, u'し'},
  };
  for (const auto& c : kCases) {
    tagKAVINKC ink;
    tagENGFEATURE fet[kMaxCharacterStrokes]{};
    ASSERT_TRUE(Ink2InkC(ink, DrawTestInk(c.ink)) && Ink2engData({}, ink, engine._cvtData));
    GetFeature(engine._cvtData, fet);
    tagKAVRC rc{};
    rc.nRecogMode = c.mode;
    tagKAVRESULT result;
    // Rank adds to the candidates it finds, so the list must be empty for the net to answer alone.
    result.Clear();
    KanaNet::Rank(rc, fet, static_cast<int>(c.ink.size()), result);
    ASSERT_GT(result.nCand, 0);
    EXPECT_EQ(result.udCandList[0].unCode, c.kana) << int{c.kana};
  }
}

}  // namespace
}  // namespace umber
