/*
 * Checks how much MIXPAIR_AddShapePenalty adds to a candidate's distance. LoadTestInk fills the
 * global engine with the drawn strokes, and GetPenalty then reads engine._pFet, so an ink must be
 * loaded before its penalty is asked for. The first test compares the growth with exact values for
 * known shapes; the second only keeps it within bounds for generated ones.
 */
#include "common/calls.h"
#include "pairs/testcharacter.h"

namespace umber {
namespace {

constexpr int kAnyCheck = 0x40;

// What a character's distance grows by. The candidates are that one and a farther one.
int GetPenalty(const tagKAVRC& rc, const tagKAVINKC& ink, char16_t code, uint16_t info, tagKAVRESULT* result) {
  // The list is built afresh for each call, so the growth is the new distance less the starting
  // 100.
  result->Clear();
  result->nCand = 2;
  result->udCandList[0] = {code, info, 100, {}};
  result->udCandList[1] = {'?', 0, 4900, {}};
  MIXPAIR_AddShapePenalty(Character(rc, ink, engine._pFet), *result);
  return result->udCandList[0].nDist - 100;
}

TEST(ShapePenalty, Shapes) {
  const TestStroke corner = {{0, 0}, {0, 200}, {120, 200}};
  const TestStroke hook = {{0, 0}, {0, 120}, {10, 165}, {35, 195}, {70, 200}, {110, 185}, {130, 160}};
  const TestStroke upright = {{0, 0}, {0, 200}};
  const TestStroke bow = {{0, 0}, {60, 100}, {0, 200}};
  // The top is 120 wide and only the right side varies: heights of 150, 170 and 190 are expected
  // to cost 0, 66 and 100.
  const auto box = [](double height) { return TestStroke{{0, 0}, {120, 0}, {120, height}}; };
  const struct {
    const char* name;
    char16_t code;
    std::vector<TestStroke> strokes;
    uint32_t option;
    int info, penalty;
  } kCases[] = {
      {"L", 'L', {corner}, kMixedKatakana, kAnyCheck, 0},
      {"L that may be し", 'L', {hook}, kMixedHiragana, kAnyCheck, 133},
      {"し", u'し', {hook}, kMixedLower, kAnyCheck, 0},
      {"し that may be L", u'し', {corner}, kMixedLower, kAnyCheck, 133},
      {"no letters are wanted", u'し', {corner}, kMixedDigits, kAnyCheck, 0},
      {"H of three straight strokes", 'H', {upright, upright, upright}, 0, kAnyCheck, 0},
      {"H of bent strokes", 'H', {bow, bow, upright}, 0, kAnyCheck, 400},
      {"template without the check", 'H', {bow, bow, upright}, 0, 0x3f, 0},
      {"template that is always checked", 'b', {hook}, kMixedDigits, kAnyCheck | 0x1, 200},
      {"template that isn't", 'b', {hook}, kMixedDigits, kAnyCheck, 0},
      {"wide", u'フ', {box(150)}, kMixedDigits, kAnyCheck, 0},
      {"high", u'フ', {box(170)}, kMixedDigits, kAnyCheck, 66},
      {"higher", u'フ', {box(190)}, kMixedDigits, kAnyCheck, 100},
  };
  for (const auto& c : kCases) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(c.strokes));
    tagKAVRC rc{};
    rc.nRecogOption = c.option;
    tagKAVRESULT result;
    EXPECT_EQ(GetPenalty(rc, ink, c.code, static_cast<uint16_t>(c.info), &result), c.penalty) << c.name;
    // Beyond a penalty of 100 the farther candidate is expected to be gone; at exactly 100, as in
    // "higher", both must still be there.
    EXPECT_EQ(result.nCand, c.penalty > 100 ? 1 : 2) << c.name;
  }
}

TEST(ShapePenalty, AnyInk) {
  constexpr std::u16string_view kCodes = u"+135BCGHJLTYZabcglstxyzくさしへろエコセチトナヌフヘュユレヮワヱヲ";
  // The fixed seed gives the same inks on each run, so a failing code can be reproduced.
  std::mt19937 random(12);
  tagKAVRC rc{};
  rc.nRecogMode = kAlnumModes | kKoreanModes;
  for (const auto& strokes : MakeAnyInks(random)) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(strokes));
    for (const char16_t code : kCodes) {
      for (const uint32_t option : {kMixedOptions, uint32_t{kMixedHiragana}, uint32_t{kMixedKatakana}}) {
        rc.nRecogOption = option;
        tagKAVRESULT result;
        const int penalty = GetPenalty(rc, ink, code, kAnyCheck, &result);
        EXPECT_TRUE(penalty >= 0 && penalty <= 1200) << static_cast<int>(code);
      }
    }
  }
}

}  // namespace
}  // namespace umber
