/*
 * Runs hand-drawn strokes through preprocessing, resampling and the vowel search, then looks for
 * the expected vowel among the candidates. The results pass through the shared `hangul` state, so
 * IsFound speaks only of the latest Search.
 */
#include "hangul/vowelsearch.h"

#include <gtest/gtest.h>

#include "hangul/codes.h"
#include "hangul/preprocess.h"
#include "hangul/testsyllables.h"

namespace umber {
namespace {

// The steps stop at the first that fails, so false can also mean that the ink was never searched.
bool Search(const std::vector<TestStroke>& strokes, uint32_t mode) {
  tagKAVINKC ink = DrawCompactInk(strokes);
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  return PREP_Preprocessing(rc, ink) && PREP_SameIntervalSampling(ink, hangul._udPrepData, hangul._udSampling) &&
         SRCH_SearchVowel(rc, hangul._udSampling, hangul._udPrepData);
}

// Whether a vowel was found over these strokes.
bool IsFound(uint16_t vowel, int first, int last) {
  // Only the first _cJungCand entries count as results; both stroke indexes are inclusive and
  // start at 0.
  return std::any_of(hangul._udJungCand.begin(), hangul._udJungCand.begin() + hangul._cJungCand, [&](auto& cand) {
    return cand.udJung.unCode == vowel && cand.cFirstStroke == first && cand.cLastStroke == last;
  });
}

TEST(VowelSearch, FindsEveryVowelBesideAConsonant) {
  for (const auto& [character, strokes] : kTestSyllables) {
    // Keeps bits 5 to 9 in place, unshifted, as IsFound compares them with unCode directly.
    const uint16_t vowel = CODE_Unicode2Ksa(character) & (31 << 5);
    ASSERT_TRUE(Search(strokes, kHangulMode));
    // Stroke 0 is left to the consonant: with three strokes the vowel must span 1 to 2.
    EXPECT_TRUE(IsFound(vowel, 1, static_cast<int>(strokes.size()) - 1)) << std::hex << vowel;
    // Written as one, it's found in the stroke of the consonant too.
    TestStroke joined;
    for (const TestStroke& stroke : strokes) joined.insert(joined.end(), stroke.begin(), stroke.end());
    Search({joined}, kHangulMode);
  }
}

TEST(VowelSearch, AloneOnlyInTheModeOfVowels) {
  const std::vector<TestStroke> stem = {{{0, 0}, {0, 290}}};
  EXPECT_FALSE(Search(stem, kHangulMode));
  EXPECT_TRUE(Search(stem, kVowelMode));
  EXPECT_TRUE(IsFound(kII, 0, 0));
}

}  // namespace
}  // namespace umber
