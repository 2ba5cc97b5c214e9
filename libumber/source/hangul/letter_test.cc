/*
 * Reads single letters drawn from synthetic strokes against models cut from the same shapes. The
 * fixture loads these models before each test and frees them after it. Its reader draws the
 * strokes, runs the recognizer and checks that the return value agrees with the number of
 * candidates. The tests then compare the first candidate, its code or its distance under different
 * modes, output codes and stroke counts.
 */
#include <gtest/gtest.h>

#include "common/calls.h"
#include "hangul/testletters.h"
#include "hangul/testsyllables.h"
#include "hangul/testtext.h"

namespace umber {
namespace {

// Tests pick entries by position: 0, 3 and 6 are ㄱ, ㅏ and ㅓ, so a new letter belongs at the end.
// The ㅓ is one stroke of four points, which the test of odd strokes relies on.
const std::vector<std::pair<char16_t, std::vector<TestStroke>>> kLetters = {
    {u'ㄱ', {{{0, 0}, {200, 0}, {180, 200}}}},
    {u'ㄴ', {{{0, 0}, {0, 200}, {200, 200}}}},
    {u'ㅅ', {{{100, 0}, {0, 200}}, {{80, 60}, {200, 200}}}},
    {u'ㅏ', {{{0, 0}, {0, 300}}, {{0, 150}, {90, 150}}}},
    {u'ㅐ', {{{0, 0}, {0, 300}}, {{0, 150}, {90, 150}}, {{90, 0}, {90, 300}}}},
    {u'ㅡ', {{{0, 0}, {300, 0}}}},
    {u'ㅓ', {{{0, 150}, {90, 150}, {90, 0}, {90, 300}}}},
    {u'ㅚ', {{{90, 80}, {90, 200}}, {{0, 200}, {200, 200}}, {{240, 0}, {240, 300}}}},
};

class SingleLetters : public testing::Test {
 protected:
  void SetUp() override {
    std::vector<TestLetter> letters;
    for (const auto& [character, strokes] : kLetters) {
      // The top bit is masked off before the code is split, so that a vowel part other than 0
      // decides the mode.
      const uint16_t code = CODE_Unicode2Ksa(character) & 0x7FFF;
      tagKAVRC rc{};
      rc.nRecogMode = VowelOf(code) != 0 ? kVowelMode : kConsonantMode;
      letters.push_back(CutLetter(rc, DrawCompactInk(strokes), 0, static_cast<int>(strokes.size()), code));
      ASSERT_GE(letters.back().jaso_class, 0);
    }
    ASSERT_TRUE(LoadLetters(MakeLetterBlock(letters)));
  }
  void TearDown() override { MODEL_FreeModel(); }

  static tagKAVRESULT Read(const std::vector<TestStroke>& strokes, uint32_t mode, int candidates = kMaxCandidates) {
    tagKAVRC rc{};
    rc.nRecogMode = mode;
    rc.nCandidate = candidates;
    const tagKAVINK ink = DrawTestInk(strokes);
    tagKAVRESULT result;
    const bool found = kavRecognizeHangulJasoIn(rc, ink, 0, ink.nStrokes, work, result);
    EXPECT_EQ(found, result.nCand > 0);
    return result;
  }
  static std::string First(const tagKAVRESULT& result) {
    return result.nCand == 0 ? "-" : ToUtf8(result.udCandList[0].unCode);
  }

  // Shared by the reads and not cleared between them, so one read can leave data behind for the
  // next.
  static tagKAVINKC work;
};
tagKAVINKC SingleLetters::work;

TEST_F(SingleLetters, AsTheModeAdmits) {
  for (const auto& [character, strokes] : kLetters) {
    const bool is_vowel = character >= u'ㅏ';
    const std::string name = ToUtf8(character);
    EXPECT_EQ(First(Read(strokes, kUnicodeOutput | (is_vowel ? kVowelMode : kConsonantMode))), name);
    EXPECT_EQ(First(Read(strokes, kUnicodeOutput | kJasoModes)), name);
    EXPECT_EQ(Read(strokes, kUnicodeOutput | kJasoModes, 1).nCand, 1);
    EXPECT_NE(First(Read(strokes, kUnicodeOutput | (is_vowel ? kConsonantMode : kVowelMode))), name);
  }
}

TEST_F(SingleLetters, WithAHookBeforeTheStem) {
  EXPECT_EQ(First(Read({{{0, 20}, {25, 20}, {25, 300}}, {{25, 150}, {90, 150}}, {{90, 0}, {90, 300}}},
                       kUnicodeOutput | kVowelMode)),
            "ㅐ");
}

TEST_F(SingleLetters, OddStrokesCostBesideSyllables) {
  for (const uint32_t syllables : {0u, uint32_t{kHangulMode}}) {
    // If ㅏ had distance 5, the one-stroke ㅓ would have 5 in vowel mode alone and 25 once syllables
    // are admitted too.
    const int complete = Read(kLetters[3].second, kVowelMode | syllables).udCandList[0].nDist;
    const int odd = Read(kLetters[6].second, kVowelMode | syllables).udCandList[0].nDist;
    EXPECT_EQ(odd, complete + (syllables != 0 ? 20 : 0));
  }
}

TEST_F(SingleLetters, InOtherCodes) {
  EXPECT_EQ(Read(kLetters[0].second, kConsonantMode).udCandList[0].unCode, 0xA4A1);
  EXPECT_EQ(Read(kLetters[0].second, kConsonantMode | kKssmOutput).udCandList[0].unCode, 0x8442);
}

TEST_F(SingleLetters, RefuseTooManyStrokes) {
  const std::vector<TestStroke> strokes(9, {{0, 0}, {200, 0}, {180, 200}});
  EXPECT_EQ(First(Read(strokes, kUnicodeOutput | kJasoModes)), "-");
  // More turns than a letter can have; what was read before isn't found again.
  TestStroke zigzag;
  // x swings between 0 and 40 while y grows by 3, so the 120 points turn at each inner one. The ㄱ
  // read next fills the shared work area first.
  for (int i = 0; i < 120; ++i) zigzag.push_back({i % 2 * 40.0, 3.0 * i});
  EXPECT_EQ(First(Read(kLetters[0].second, kUnicodeOutput | kConsonantMode)), "ㄱ");
  EXPECT_EQ(First(Read({zigzag}, kUnicodeOutput | kConsonantMode)), "-");
}

}  // namespace
}  // namespace umber
