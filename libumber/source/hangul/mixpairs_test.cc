/*
 * Feeds drawn strokes and a result of two candidates to MIXPAIR_PairwiseRecognize and checks which
 * code stands first afterwards. A row names the two candidates and the expected winner, and many
 * rows share their strokes, so it's the pair that changes the answer. Single letters and signs go
 * in with no segments. For syllables the ink is preprocessed and sampled into the global hangul
 * first, because the segments handed over refer to those samples.
 */
#include <gtest/gtest.h>

#include "common/calls.h"
#include "common/state.h"
#include "hangul/preprocess.h"
#include "hangul/testsyllables.h"
#include "hangul/testtext.h"

namespace umber {
namespace {

tagKAVRC MakeRequest() {
  tagKAVRC rc{};
  // The tables mix kinds of candidate, so these modes are on together. Their codes are UTF-16 and
  // are compared with unCode without conversion.
  rc.nRecogMode = kHangulMode | kJasoModes | kSymbolMode | kUnicodeOutput;
  rc.nCandidate = kMaxCandidates;
  return rc;
}

// ~ and ㅡ come in both orders with the same wave, so the winner can't depend on who led. In the
// last row neither candidate is a sign, and the order must stay although the same strokes turn ㄱ
// into ^ when ^ is listed.
TEST(HangulMixed, LettersAndSigns) {
  const struct {
    std::u16string_view codes;  // two candidates and the one that must come first
    std::vector<TestStroke> strokes;
  } cases[] = {
      {u"<ㄷㄷ", {{{200, 0}, {0, 10}, {0, 200}, {200, 200}}}},
      {u"<ㄷ<", {{{200, 0}, {0, 100}, {200, 200}}}},
      {u"~ㅡ~", {{{0, 50}, {50, 10}, {100, 50}, {150, 90}, {200, 50}}}},
      {u"~ㅡㅡ", {{{0, 50}, {200, 50}}}},
      {u"~ㅡㅡ", {{{0, 50}, {120, 50}, {160, 90}, {200, 50}}}},
      {u"ㅡ~~", {{{0, 50}, {50, 10}, {100, 50}, {150, 90}, {200, 50}}}},
      {u"ㄱ^^", {{{0, 200}, {100, 0}, {200, 200}}}},
      {u"ㄱ^ㄱ", {{{0, 0}, {200, 0}, {190, 200}}}},
      {u"ㄴ((", {{{80, 0}, {20, 50}, {0, 120}, {20, 190}, {80, 240}}}},
      {u"ㄴ(ㄴ", {{{0, 0}, {0, 200}, {200, 200}}}},
      {u"ㄴ<<", {{{200, 0}, {0, 100}, {200, 200}}}},
      {u"ㅅ<<", {{{200, 0}, {0, 100}, {200, 200}}}},
      {u"ㅗ<<", {{{200, 0}, {0, 100}, {200, 200}}}},
      {u"ㅣ((", {{{100, 0}, {20, 50}, {0, 100}, {20, 150}, {100, 200}}}},
      {u"ㅣ(ㅣ", {{{0, 0}, {0, 200}}}},
      {u"ㅓ^^", {{{0, 200}, {100, 0}, {200, 200}}}},
      {u"ㅡ^^", {{{0, 200}, {100, 0}, {200, 200}}}},
      {u"ㄱㅡㄱ", {{{0, 200}, {100, 0}, {200, 200}}}},  // no sign among them
  };
  for (const auto& [codes, strokes] : cases) {
    tagKAVRESULT result = MakeResult(codes.substr(0, 2), 50, 10, 3);
    MIXPAIR_PairwiseRecognize(MakeRequest(), DrawCompactInk(strokes), engine._cvtData, result, nullptr);
    EXPECT_EQ(ToUtf8(result.udCandList[0].unCode), ToUtf8(codes[2])) << ToUtf8(codes[0]) << " and " << ToUtf8(codes[1]);
  }
}

TEST(HangulMixed, LettersAndSyllables) {
  const std::vector<TestStroke> ro = {{{40, 0}, {160, 0}, {160, 40}, {40, 40}, {40, 80}, {160, 80}},
                                      {{100, 100}, {100, 150}, {0, 150}, {200, 150}}};
  const struct {
    std::u16string_view codes;
    std::vector<TestStroke> strokes;
    // Indices into cSegStart. ㄹ근근 has 1 and 2: stroke 0 is the initial, 1 the vowel, 2 the final.
    // ㄺ러러 has three strokes and 1 and 3, so strokes 1 and 2 are the vowel, and 3 is the entry
    // after the last stroke: there is no final.
    int vowel, final;  // their first strokes
  } cases[] = {
      {u"ㄹ로로", ro, 1, 2},
      {u"ㄹ로ㄹ", {{{0, 0}, {200, 0}, {200, 100}}, {{200, 100}, {0, 100}, {0, 200}, {200, 200}}}, 1, 2},
      {u"ㄹ근근", {{{40, 0}, {160, 0}, {160, 50}}, {{0, 80}, {200, 80}}, {{40, 120}, {40, 190}, {160, 190}}}, 1, 2},
      {u"근ㄹㄹ", {{{0, 0}, {200, 0}, {200, 100}}, {{20, 100}, {180, 100}}, {{0, 100}, {0, 200}, {200, 200}}}, 1, 2},
      {u"ㄺ러러",
       {{{0, 0}, {80, 0}, {80, 60}, {0, 60}, {0, 120}, {80, 120}}, {{100, 80}, {150, 80}}, {{150, 0}, {150, 200}}},
       1,
       3},
      {u"러ㄺㄺ",
       {{{0, 0}, {80, 0}, {80, 100}, {0, 100}, {0, 200}, {80, 200}}, {{110, 0}, {200, 0}, {200, 200}}},
       1,
       2},
      {u"ㅎ능능",
       {{{40, 0}, {40, 60}, {160, 60}},
        {{0, 90}, {200, 90}},
        {{100, 120}, {40, 160}, {100, 200}, {160, 160}, {100, 120}}},
       1,
       2},
      {u"능ㅎㅎ",
       {{{60, 0}, {140, 10}}, {{0, 50}, {200, 50}}, {{100, 80}, {0, 140}, {100, 200}, {200, 140}, {100, 80}}},
       1,
       2},
      {u"ㅎ긍긍",
       {{{40, 0}, {160, 0}, {160, 60}},
        {{0, 90}, {200, 90}},
        {{100, 120}, {40, 160}, {100, 200}, {160, 160}, {100, 120}}},
       1,
       2},
      {u"긍ㅎㅎ",
       {{{60, 0}, {140, 10}}, {{0, 50}, {200, 50}}, {{100, 80}, {0, 140}, {100, 200}, {200, 140}, {100, 80}}},
       1,
       2},
  };
  for (const auto& [codes, strokes, vowel, final] : cases) {
    tagKAVINKC ink = DrawCompactInk(strokes);
    // Sampling reads hangul._udPrepData, so preprocessing goes first. A failure ends the whole
    // test, since the starts read below would mean nothing.
    ASSERT_TRUE(PREP_Preprocessing({}, ink));
    ASSERT_TRUE(PREP_SameIntervalSampling(ink, hangul._udPrepData, hangul._udSampling));
    const auto& starts = hangul._udSampling.cSegStart;
    tagHANSEGRES segments{&hangul._udSampling, {}};
    // Ends are inclusive, one before the next part's start. With starts of 0, 12 and 20 and the
    // indices 1 and 2, the initial ends at 11, the vowel takes 12 to 19 and the final begins at
    // 20.
    segments.udBestJung.ucChoEnd = starts[vowel] - 1;
    segments.udBestJung.ucVowelStart = starts[vowel];
    segments.udBestJung.ucVowelEnd = starts[final] - 1;
    segments.udBestJung.ucJongStart = starts[final];
    tagKAVRESULT result = MakeResult(codes.substr(0, 2), 50, 10);
    MIXPAIR_PairwiseRecognize(MakeRequest(), ink, engine._cvtData, result, &segments);
    EXPECT_EQ(ToUtf8(result.udCandList[0].unCode), ToUtf8(codes[2])) << ToUtf8(codes[0]) << " and " << ToUtf8(codes[1]);
  }
}

}  // namespace
}  // namespace umber
