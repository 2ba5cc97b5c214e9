/*
 * Runs the engine's two entries on drawn strokes. The templates for single characters are made
 * from four strokes that the cases draw again, so the mode rather than the shape decides the code.
 * Want has to come before a reading, because it resets the engine and then fills its settings.
 * Lines are judged by their count alone, with a dummy reader for mixed ones, and bad requests are
 * made by changing a good one.
 */
#include "common/kavpen.h"

#include <gmock/gmock.h>

#include <string>

#include "common/efeature.h"
#include "common/resample.h"
#include "common/testblock.h"
#include "common/testink.h"

namespace umber {
namespace {

const TestStroke kUpright = {{50, 0}, {50, 100}};
const TestStroke kLevel = {{0, 50}, {100, 50}};
const TestStroke kRight = {{0, 0}, {60, 50}, {0, 100}};
const TestStroke kLeft = {{60, 0}, {0, 50}, {60, 100}};

// Takes the engine's own path from Ink2InkC to GetFeature, so a template made of this feature fits
// the same stroke when it is drawn later. Overwrites engine._cvtData on the way.
tagENGFEATURE FeatureOf(const TestStroke& stroke) {
  tagKAVINKC ink;
  tagENGFEATURE fet[kMaxCharacterStrokes]{};
  EXPECT_TRUE(Ink2InkC(ink, DrawTestInk({stroke})) && Ink2engData({}, ink, engine._cvtData));
  GetFeature(engine._cvtData, fet);
  return fet[0];
}

tagKAVRC Want(uint32_t mode, uint32_t option = 0) {
  tagKAVRC rc{};
  rc.nCandidate = 1;
  rc.nRecogMode = mode;
  rc.nRecogOption = option;
  // The reset goes first, so that it can't undo the settings below.
  engine.Reset();
  engine._udSettingArea = {100, 100, 499, 299};
  engine._nSizeRate = 40;
  return rc;
}

std::u16string Codes(const tagKAVRESULT& result) {
  std::u16string codes;
  for (int i = 0; i < result.nCand; ++i) codes += result.udCandList[i].unCode;
  return codes;
}

std::u16string ReadCharacter(const std::vector<TestStroke>& strokes, uint32_t mode, uint32_t option = 0) {
  tagKAVRC rc = Want(mode, option);
  tagKAVINK ink = DrawTestInk(strokes);
  tagKAVRESULT result;
  const bool found = kavRecognizeOneChar(rc, ink, result);
  // The return value has to agree with the number of candidates, and the mode has to come back
  // unchanged, though the engine widens and clears bits while it reads.
  EXPECT_EQ(found, result.nCand > 0);
  EXPECT_EQ(rc.nRecogMode, mode);
  return Codes(result);
}

TEST(Kavpen, OneCharacterByItsMode) {
  TestBlocks blocks;
  const auto set = [&blocks](tagTemplate id, const std::vector<TestModel>& models) {
    blocks.Set(id, MakeTestBlock(models, IsNarrow(id)));
  };
  const tagENGFEATURE upright = FeatureOf(kUpright);
  const tagENGFEATURE level = FeatureOf(kLevel);
  const tagENGFEATURE right = FeatureOf(kRight);
  const tagENGFEATURE left = FeatureOf(kLeft);
  set(kLatinTemplate,
      {{'l', 0, {upright}}, {'1', 0, {upright}}, {'C', 0, {left}}, {'-', 0, {level}}, {128, 0, {right}}});
  set(kArabicTemplate,
      {{0x627, 0, {upright}}, {0x649, 0, {left}}, {0x629, 0, {right}}, {0x661, 0, {upright}}, {0x662, 0, {level}}});
  set(kPersianTemplate, {{0x649, 0, {left}}});
  set(kArabicSymbolTemplate, {{'?', 0, {right}}});
  set(kBopomofoTemplate, {{0x3105, 0, {left}}});

  constexpr uint32_t kArabicDigits = kArabicDigitsOption;
  // Several codes share a stroke, so a wrong choice of block or class shows: kUpright can be l, 1,
  // an Arabic letter or an Arabic digit. Some codes change after the match: kLevel fits 0x662,
  // which becomes 0x6f2 for Persian, and kRight fits 0x629, which becomes 0x6c3 for Urdu. kLevel
  // is too flat for a letter but fits the sign.
  const struct {
    const char* name;
    TestStroke stroke;
    uint32_t mode, option;
    std::u16string_view codes;
  } kCases[] = {
      {"letter", kUpright, kLowerMode, 0, u"l"},
      {"digit", kUpright, kDigitMode, 0, u"1"},
      {"capital template, small letters wanted", kLeft, kLowerMode, 0, u"c"},
      {"sign as Unicode", kRight, kSymbolMode | kUnicodeOutput, 0, u"€"},
      {"flat, but no letter", kLevel, kLowerMode, 0, u""},
      {"flat sign", kLevel, kSymbolMode, 0, u"-"},
      {"Arabic", kUpright, kArabicMode, 0, u"\u0627"},
      {"Arabic digit beside the letters", kLevel, kArabicMode, kArabicDigits, u"\u0662"},
      {"Arabic digits alone", kUpright, kUnicodeOutput, kArabicDigits, u"\u0661"},
      {"Persian digit beside the letters", kLevel, kPersianMode, kArabicDigits, u"\u06f2"},
      {"Persian zero", {{0, 190}, {2, 192}}, kPersianMode, kArabicDigits, u"\u06f0"},
      {"Persian", kLeft, kPersianMode, 0, u"\u06cc"},
      {"Urdu", kRight, kUrduMode, 0, u"\u06c3"},
      {"Arabic sign", kRight, kArabicSymbolMode, 0, u"\u061f"},
      {"Bopomofo", kLeft, kBopomofoMode, 0, u"\u3105"},
      {"digit beside Bopomofo", kUpright, kBopomofoMode | kDigitMode, 0, u"1"},
      {"nothing wanted", kLeft, 0, 0, u""},
      {"full stop", {{0, 190}, {2, 192}}, kLowerMode, 0, u"."},
      {"gesture", {{0, 0}, {200, 0}}, kGestureMode | kLowerMode, 0, u" "},
      {"Arabic gesture", {{0, 0}, {200, 0}}, kGestureMode | kArabicMode, 0, u"\b"},
      {"no gesture", kLeft, kGestureMode | kLowerMode, 0, u"c"},
  };
  // The same line to the right is a space beside Latin letters but a backspace beside Arabic ones,
  // which are written the other way.
  for (const auto& c : kCases) EXPECT_EQ(ReadCharacter({c.stroke}, c.mode, c.option), c.codes) << c.name;
}

TEST(Kavpen, LinesByTheirMode) {
  // This reader writes nothing and returns max, so a count of kMaxResults shows that the line got
  // to it.
  SetLineReader([](const tagKAVRC&, const tagKAVINK&, tagKAVRESULT*, int max) { return max; });
  // Hangul with Latin letters gives kKoreanLine, not kMaxResults, because Korean bits are tested
  // before the reader is called. The line of length 3 is no gesture, and no other class is wanted,
  // so its count is 0.
  const struct {
    const char* name;
    TestStroke stroke;
    uint32_t mode;
    int count;
  } kCases[] = {
      {"gesture", {{0, 0}, {200, 0}}, kGestureMode, 1},
      {"too short for a gesture", {{0, 0}, {3, 0}}, kGestureMode, 0},
      {"Korean", kLeft, kHangulMode, kKoreanLine},
      {"Korean and Latin", kLeft, kHangulMode | kLetterModes, kKoreanLine},
      {"letters and digits", kLeft, kLetterDigitModes, kMaxResults},
      {"Arabic", kLeft, kArabicMode, 0},
  };
  static tagKAVRESULT results[kMaxResults];
  for (const auto& c : kCases) {
    tagKAVRC rc = Want(c.mode);
    tagKAVINK ink = DrawTestInk({c.stroke});
    EXPECT_EQ(kavRecognizeSentence(rc, ink, results, kMaxResults), c.count) << c.name;
    EXPECT_EQ(rc.nRecogMode, c.mode) << c.name;
  }
  // The reader is global and would otherwise stay for later tests.
  SetLineReader(nullptr);
}

TEST(Kavpen, ChecksTheRequest) {
  tagKAVRESULT results[kMaxResults];
  // Starts from a request that works and lets change alter it, so a count of 0 comes from that
  // change. nCandidate is returned, too, because the entry writes the clamped value back.
  const auto read = [&results](auto change) {  // a gesture, which needs no templates
    tagKAVRC rc = Want(kGestureMode);
    tagKAVINK ink = DrawTestInk({{{0, 0}, {200, 0}}});
    int max = 1;
    change(rc, ink, max);
    const int count = kavRecognizeSentence(rc, ink, results, max);
    return std::pair(count, rc.nCandidate);
  };
  using Pair = std::pair<int, int32_t>;
  // 25 is cut to kMaxCandidates, which is 20, and a negative number becomes 1.
  EXPECT_EQ(read([](auto& rc, auto&, int&) { rc.nCandidate = 25; }), (Pair{1, 20}));
  EXPECT_EQ(read([](auto& rc, auto&, int&) { rc.nCandidate = -3; }), (Pair{1, 1}));
  // A wrong end of the last stroke is set to nPoints, so the gesture is still read.
  EXPECT_EQ(read([](auto&, auto& ink, int&) { ink.unStrokeEnd[1] = 3; }).first, 1);
  EXPECT_EQ(read([](auto&, auto&, int& max) { max = 0; }).first, 0);
  EXPECT_EQ(read([](auto&, auto& ink, int&) { ink.nStrokes = kMaxStrokes + 1; }).first, 0);
  EXPECT_EQ(read([](auto&, auto& ink, int&) { ink.nPoints = kMaxPoints + 1; }).first, 0);
  // The first stroke already has all the points. None are left for the second, so the table can't
  // be mended and the ink is refused.
  EXPECT_EQ(read([](auto&, auto& ink, int&) {
              ink.nStrokes = 2;
              ink.nPoints = ink.unStrokeEnd[1];
            }).first,
            0);
}

}  // namespace
}  // namespace umber
