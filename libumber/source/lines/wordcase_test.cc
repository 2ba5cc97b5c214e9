/*
 * Checks RUNON_PostProcessing on characters drawn as one slanted stroke each, k with a second one,
 * so that the tops and bottoms alone give the heights. Correct builds the ink and the word in
 * step, sets up the global engine, runs the correction and returns the codes. The table pairs a
 * misread word and its tops with the wanted reading; words of several characters run again with
 * the ink moved up.
 */
#include "lines/wordcase.h"

#include <gtest/gtest.h>

#include "common/state.h"
#include "common/testink.h"

namespace umber {
namespace {

// Writes a word and corrects it. The tops of the characters are given, 0 being that of capitals; all but g, p, q and y
// end at 100.
std::u16string Correct(std::u16string_view codes, const std::vector<int>& tops, uint32_t mode, int area_top = 0) {
  std::vector<TestStroke> strokes;
  RunonWord word;
  for (size_t i = 0; i < codes.size(); ++i) {
    const double x = 60.0 * static_cast<double>(i);
    const double top = tops[i] + area_top;
    const double bottom = (std::u16string_view(u"gpqy").find(codes[i]) != codes.npos ? 150 : 100) + area_top;
    strokes.push_back({{x, top}, {x + 40, bottom}});
    if (codes[i] == 'k') strokes.push_back({{x + 40, top + 50}, {x + 40, bottom}});
    word.codes[word.length++] = codes[i];
    // The length is already one up here, so this entry is the end of the character just added, and
    // strokes[0] stays 0. For "kid", whose k has two strokes, the entries become 0, 2, 3, 4.
    word.strokes[word.length] = static_cast<int>(strokes.size());
  }
  const tagKAVINK ink = DrawTestInk(strokes);
  const SpanReader reader(ink);
  // The engine is shared by all cases, so it is reset before this case's mode and area are set.
  engine.Reset();
  engine._nOrgRecMode = mode;
  engine._udSettingArea = {100, 100, 1000, 400};
  engine._nSizeRate = 30;
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  RUNON_PostProcessing(rc, reader, word);
  return {word.codes, static_cast<size_t>(word.length)};
}

TEST(WordCaseTest, MakesWordsOfOneKind) {
  constexpr uint32_t kDigits = kLetterDigitModes;
  const struct {
    std::u16string_view codes;
    std::vector<int> tops;
    uint32_t mode;
    std::u16string_view text;
  } cases[] = {
      {u"he1Lo", {0, 50, 0, 0, 50}, kDigits, u"helLo"},
      {u"hEaDer", {0, 0, 50, 0, 50, 50}, kDigits, u"hEader"},
      {u"CAT2", {0, 0, 0, 0}, kDigits, u"CATZ"},
      {u"CATS", {0, 50, 50, 50}, kDigits, u"Cats"},  // too low for capitals
      {u"4o8b3", {0, 0, 0, 0, 0}, kDigits, u"40863"},
      {u"4o8b3", {0, 0, 0, 0, 0}, kLetterModes, u"4o8b3"},
      {u"room42", {50, 50, 50, 50, 0, 0}, kDigits, u"room42"},
      {u"Paris", {0, 50, 50, 50, 50}, kDigits, u"Paris"},
      {u"cat", {-30, 50, 0}, kDigits, u"Cat"},
      {u"kid", {0, 50, 0}, kDigits, u"kid"},
      {u"c", {20}, kLetterModes, u"c"},
      {u"c", {0}, kLetterModes, u"C"},
      {u"C", {50}, kLetterModes, u"c"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Correct(c.codes, c.tops, c.mode), c.text);
    // At the very top there are lines above the ink.
    if (c.codes.size() > 1) {
      EXPECT_EQ(Correct(c.codes, c.tops, c.mode, -70), c.text);
    }
  }
}

}  // namespace
}  // namespace umber
