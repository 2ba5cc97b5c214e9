/*
 * Tests the rules for look-alikes and the shape penalties on drawn ink. Strokes are drawn and
 * loaded into the shared engine, and a character is then built from the engine's features, so the
 * loading has to come first. One test compares answers with known ones, one puts a supposed mark
 * inside the body, and one runs many inks through the rules to see that an answer stays within its
 * script's kind.
 */
#include "bpmf/kanarules.h"

#include "bpmf/kanacodes.h"
#include "bpmf/kanapairs.h"
#include "common/charclass.h"
#include "pairs/testcharacter.h"

namespace umber {
namespace {

// Picks the script by the code, as the hiragana lie below ゠. An undecided rule gives back the
// first candidate, so a case can expect its own top.
char16_t Decide(const Kana& k, char16_t top, int info) {
  const char16_t code = top < u'゠' ? BasicHiraganaPairwise(k, top, info) : BasicKatakanaPairwise(k, top, info);
  return Or(code, top);
}

// Each case names the feature that should decide it, which is printed on failure. Several features
// appear twice with opposite outcomes, so that a rule with a constant answer fails. The last case
// repeats the ink of the first ハ without an info bit, and ハ must then stay.
TEST(KanaRules, LookAlikes) {
  const struct {
    const char* by;
    char16_t top;
    int info;
    std::vector<TestStroke> strokes;
    char16_t kana;
  } kCases[] = {
      {"bulges", u'つ', 2, {{{60, 180}, {320, 160}, {190, 240}, {150, 330}, {190, 420}, {290, 455}}}, u'て'},
      {"bulges", u'つ', 2, {{{60, 230}, {200, 190}, {310, 220}, {325, 310}, {260, 390}, {140, 430}}}, u'つ'},
      {"a loop",
       u'す',
       1,
       {{{60, 205}, {345, 190}}, {{180, 130}, {115, 330}, {200, 275}, {290, 300}, {305, 370}, {250, 440}, {150, 460}}},
       u'ち'},
      {"an arch",
       u'ぬ',
       1,
       {{{100, 180}, {145, 390}}, {{230, 140}, {90, 430}, {60, 370}, {120, 240}, {230, 190}, {320, 280}, {190, 465}}},
       u'め'},
      {"an arch and a loop",
       u'め',
       1,
       {{{100, 180}, {150, 390}},
        {{230, 140}, {80, 420}, {70, 330}, {180, 210}, {310, 230}, {320, 380}, {240, 440}, {220, 400}, {345, 450}}},
       u'ぬ'},
      {"the ink's corner",
       u'ま',
       1,
       {{{80, 230}, {270, 220}}, {{80, 310}, {265, 300}}, {{180, 130}, {160, 400}, {210, 460}, {290, 430}, {310, 350}}},
       u'も'},
      {"a crossing", u'ア', 4, {{{50, 260}, {340, 195}, {260, 310}}, {{135, 140}, {200, 470}}}, u'ヤ'},
      {"a crossing", u'ア', 4, {{{60, 170}, {320, 160}, {220, 270}}, {{200, 230}, {190, 350}, {90, 465}}}, u'ア'},
      {"boxes", u'ハ', 2, {{{150, 200}, {45, 330}}, {{150, 200}, {350, 410}}}, u'ヘ'},
      {"boxes", u'ハ', 2, {{{140, 190}, {60, 420}}, {{235, 180}, {345, 420}}}, u'ハ'},
      {"a second look",
       u'そ',
       1,
       {{{110, 155},
         {270, 140},
         {80, 360},
         {200, 270},
         {310, 310},
         {310, 400},
         {230, 460},
         {160, 450},
         {150, 400},
         {200, 390},
         {240, 435}}},
       u'る'},
      {"no bit", u'ハ', 0, {{{150, 200}, {45, 330}}, {{150, 200}, {350, 410}}}, u'ハ'},
  };
  for (const auto& c : kCases) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(c.strokes));
    const Character character({}, ink, engine._pFet);
    EXPECT_EQ(Decide(Kana(character), c.top, c.info), c.kana) << c.by << " " << int{c.top};
  }
}

// The body's box is the whole box of stroke 0, and stroke 1 is passed as the mark although it lies
// within. The plain は must then come before ば.
TEST(KanaRules, MarkInsideTheBody) {
  const tagKAVINKC ink = LoadTestInk(DrawTestInk({{{100, 0}, {100, 150}, {0, 150}}, {{0, 0}, {10, 10}}}));
  for (const int scale : {1, 200}) {
    // The box is changed after loading and before the character is built from the engine. Each
    // round sets it afresh from 100 and 150, so the scales don't multiply; at 200 the height is
    // 30000, which still fits int16_t.
    StrokeBox& box = engine._cvtData.udStroke[0];
    box.nWidth = static_cast<int16_t>(100 * scale);
    box.nHeight = static_cast<int16_t>(150 * scale);
    const Character character({}, ink, engine._pFet);
    const MarkStrokes mark = {{1}, 1, {0, 0, box.nWidth, box.nHeight}};
    tagKAVRESULT result;
    result.Clear();
    result.nCand = 2;
    result.udCandList[0].unCode = u'ば';
    result.udCandList[1].unCode = u'は';
    KanaPair_Divided_from_Whole(character, mark, result);
    EXPECT_EQ(result.udCandList[0].unCode, u'は') << scale;
  }
}

TEST(KanaRules, AnyInk) {
  // A fixed seed gives the same random numbers on each run, so a failure can be repeated.
  std::mt19937 random(1);
  for (const std::vector<TestStroke>& strokes : MakeAnyInks(random)) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(strokes));
    const Character character({}, ink, engine._pFet);
    const Kana k(character);
    for (char16_t top = u'ぁ'; top <= u'ヿ'; ++top) {
      // Goes through 1, 2, 3, 17 and 31: single bits, then mixtures up to the five lowest
      // together.
      for (int bits = 1; bits < 0x20; bits += bits < 3 ? 1 : 14) {
        // A kana must stay a kana, and a code in this range that isn't one must not become one.
        EXPECT_EQ(GetKanaType(Decide(k, top, bits)) == KanaType::kNone, GetKanaType(top) == KanaType::kNone);
      }
      EXPECT_GE(GetKanaShapePenalty(k, top), 0);
    }
    // The same ink with a bopomofo letter as the one candidate: whatever the pairwise step answers
    // must still belong to that mode.
    for (char16_t top = u'ㄅ'; top <= u'ㄩ'; ++top) {
      tagKAVRESULT result;
      result.Clear();
      result.nCand = 1;
      result.udCandList[0] = {top, 1, 100, {}};
      BPMFPairWiseRecognition(result, engine._cvtData, engine._pFet, {});
      EXPECT_TRUE(IsBPMFMode(result.udCandList[0].unCode));
    }
  }
}

}  // namespace
}  // namespace umber
