/*
 * Tests the reading of one character from single drawn strokes: marks by size, letters and digits
 * by class, and the check for a doubtful script on lists made by hand.
 */
#include "lines/mixmain.h"

#include <gtest/gtest.h>

#include "common/calls.h"
#include "common/candidates.h"
#include "lines/testwriter.h"

namespace umber {
namespace {

// The first stroke as a character of a line whose characters have this size: "c:40 v:93".
std::string Read(const TestStroke& stroke, uint32_t mode, uint32_t option, int size, int max = 5) {
  const tagKAVINK ink = DrawTestInk({stroke});
  SpanReader reader(ink);
  const tagBasicBlock block{0, 1, reader.Box(0), 0};
  tagKAVRC rc{};
  rc.nRecogMode = mode | kUnicodeOutput;
  rc.nRecogOption = option;
  rc.nCandidate = max;
  tagKAVRESULT result;
  std::string text;
  if (!MIXMAIN_RecognizeOneChar(rc, reader, {&block, 1}, 0, 0, size, result)) return text;
  for (int i = 0; i < result.nCand; ++i) {
    if (i > 0) text += ' ';
    text += static_cast<char>(result.udCandList[i].unCode);
    text += ':' + std::to_string(result.udCandList[i].nDist);
  }
  return text;
}

TEST(MixMainTest, SmallStrokesAreMarks) {
  constexpr uint32_t kMode = kLetterModes | kSymbolMode;
  // Up to 3 each way only the full stop is offered. Larger strokes bring the other marks as well,
  // as far as the list's length and the modes allow. Size 150 lifts the limit for a dot from 7 to
  // 15.
  EXPECT_EQ(Read({{0, 0}, {3, 3}}, kMode, kMixedSymbols, 50), ".:40");
  EXPECT_EQ(Read({{0, 0}, {6, 5}}, kMode, kMixedSymbols, 50), ".:40 ,:43 ':46 `:49");
  EXPECT_EQ(Read({{0, 0}, {6, 5}}, kMode, kMixedSymbols, 50, 2), ".:40 ,:43");
  EXPECT_EQ(Read({{0, 0}, {6, 5}}, kLetterModes, kMixedLower, 50), ".:40");
  EXPECT_EQ(Read({{0, 0}, {14, 12}}, kMode, kMixedSymbols, 150, 2), ".:40 ,:43");
}

TEST(MixMainTest, EachClassHasItsCandidates) {
  const TestWriter writer(u"cl7");
  const TestStroke stem = {{0, 0}, {0, 100}};
  constexpr uint32_t kMode = kLetterModes | kDigitMode;
  // Only the code is compared, since the distance depends on the templates. The same stem is l or
  // 7 by the option alone.
  EXPECT_EQ(Read(stem, kMode, kMixedLower, 100, 1).substr(0, 1), "l");
  EXPECT_EQ(Read(stem, kMode, kMixedDigits, 100, 1).substr(0, 1), "7");
  // Too flat.
  EXPECT_EQ(Read({{0, 0}, {400, 1}}, kMode, kMixedLower | kMixedDigits, 100), "");
}

TEST(MixMainTest, HangulOrLatin) {
  const struct {
    std::u16string_view codes;
    int32_t distance;
    bool is_open;
  } cases[] = {{u"c다", 41, true}, {u"c다", 70, true}, {u"c다", 40, false}, {u"c다", 71, false}, {u"ce", 50, false}};
  // 41 and 70 are the ends of the open range, 40 and 71 lie just outside. The last list has no
  // Hangul.
  for (const auto& c : cases) {
    tagKAVRC rc{};
    rc.nCandidate = 5;
    tagKAVRESULT result;
    result.Clear();
    for (const char16_t code : c.codes) result.udCandList[result.nCand++] = {code, 0, c.distance, {}};
    EXPECT_EQ(FindSimialMixed(rc, result), c.is_open) << &c - cases;
  }
}

}  // namespace
}  // namespace umber
