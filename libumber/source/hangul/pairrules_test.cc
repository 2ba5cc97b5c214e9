/*
 * Draws letters, runs them through preprocessing and sampling, and checks what the pair rules make
 * of a given list of candidates. Consonants of syllables are tested with their distances, so moves
 * and penalties both show. ConsonantList is also tested by itself, without strokes. Letters that
 * stand alone are sent to the consonant, vowel or mixed rules by the kinds of the two candidates,
 * and only the first place is compared.
 */
#include "hangul/pairrules.h"

#include <gtest/gtest.h>

#include "hangul/codes.h"
#include "hangul/preprocess.h"
#include "hangul/testsyllables.h"
#include "hangul/testtext.h"

namespace umber {
namespace {

using Cands = std::array<tagJASOCAND, 4>;

// The consonants with distances of 40, 50 and so on.
Cands MakeCands(std::u16string_view codes, uint16_t attr) {
  // Places without a letter get code 0 and kNoJaso, which is where ConsonantList stops counting.
  Cands cands{};
  for (size_t i = 0; i < cands.size(); ++i) {
    if (i >= codes.size()) {
      cands[i].nDist = kNoJaso;
    } else {
      // The mask clears bit 15, so the codes compare equal to constants such as kGiyuk.
      cands[i] = {static_cast<uint16_t>(CODE_Unicode2Ksa(codes[i]) & 0x7FFF), attr, 40 + 10 * static_cast<int>(i)};
    }
  }
  return cands;
}

std::string Show(const Cands& cands) {
  std::string text;
  for (const tagJASOCAND& cand : cands) {
    // Stops at the first empty place, so the expected text also fixes the length of the list.
    if (cand.unCode == 0) break;
    text += (text.empty() ? "" : " ") + ToUtf8(CODE_Ksa2Unicode(cand.unCode)) + ":" + std::to_string(cand.nDist);
  }
  return text;
}

TEST(HangulPairs, ConsonantsOfSyllables) {
  const struct {
    const char* what;
    std::vector<TestStroke> strokes;
    std::u16string_view codes;
    // Given to every candidate of the row. ㄹ against ㅌ and ㅁ against ㅂ are examined only with a
    // look-alike flag: with 0, the strokes that made ㅌ win leave ㄹ:40 ㅌ:50 as it was.
    uint16_t attr;
    // Distances tell how sure the rule was. From ㄴ:40 ㄱ:50, a firm ㄱ takes over the 40 and ㄴ pays
    // 20, which gives ㄱ:40 ㄴ:60. For the level line ㄴ moves up but ㄱ keeps its 40, since that
    // verdict isn't firm.
    const char* expected;
  } cases[] = {
      {"ㄱ", {{{0, 0}, {200, 0}, {180, 200}}}, u"ㄴㄱ", 0, "ㄱ:40 ㄴ:60"},
      {"ㄱ before ㄹ", {{{0, 0}, {200, 0}, {180, 200}}}, u"ㄱㄹ", 0, "ㄱ:40 ㄹ:50"},
      {"ㄴ", {{{0, 0}, {0, 200}, {200, 200}}}, u"ㄱㄴㅇ", 0, "ㄴ:40 ㄱ:60 ㅇ:60"},
      {"a level line", {{{0, 0}, {200, 10}}}, u"ㄱㄴ", 0, "ㄴ:40 ㄱ:40"},
      {"ㄹ", {{{0, 0}, {200, 0}, {200, 100}, {0, 100}, {0, 200}, {200, 200}}}, u"ㄱㄹ", 0, "ㄹ:40 ㄱ:60"},
      {"ㄹ before ㄷ", {{{0, 0}, {200, 0}, {200, 100}, {0, 100}, {0, 200}, {200, 200}}}, u"ㄷㄹ", 0, "ㄹ:40 ㄷ:60"},
      {"ㄷ", {{{0, 0}, {200, 0}, {0, 15}, {0, 200}, {200, 200}}}, u"ㄹㄷ", 0, "ㄷ:40 ㄹ:60"},
      {"ㅅ", {{{100, 0}, {0, 200}}, {{100, 80}, {200, 200}}}, u"ㅈㅅ", 0, "ㅅ:40 ㅈ:60"},
      {"ㅈ", {{{0, 0}, {200, 0}, {0, 200}}, {{100, 100}, {200, 200}}}, u"ㅅㅈ", 0, "ㅈ:40 ㅅ:60"},
      {"ㅈ, not ㄲ", {{{0, 0}, {200, 0}, {0, 200}}, {{100, 130}, {160, 170}}}, u"ㄲㅈ", 0, "ㅈ:40 ㄲ:60"},
      {"ㄲ", {{{0, 0}, {90, 0}, {80, 200}}, {{110, 0}, {200, 0}, {200, 200}}}, u"ㅈㄲ", 0, "ㄲ:40 ㅈ:60"},
      {"ㄹ in two strokes",
       {{{0, 0}, {200, 0}, {200, 100}}, {{0, 100}, {200, 100}, {0, 100}, {0, 200}, {200, 200}}},
       u"ㅌㄹ",
       1,
       "ㄹ:40 ㅌ:60"},
      {"ㄹ with a short corner",
       {{{0, 0}, {190, 20}, {160, 30}}, {{0, 80}, {120, 90}, {0, 90}, {0, 200}, {200, 170}}},
       u"ㅌㄹ",
       1,
       "ㄹ:40 ㅌ:60"},
      {"ㅌ", {{{0, 0}, {200, 0}}, {{0, 0}, {0, 200}, {200, 200}}, {{0, 100}, {200, 100}}}, u"ㄹㅌ", 1, "ㅌ:40 ㄹ:60"},
      {"ㅌ whose model isn't doubtful",
       {{{0, 0}, {200, 0}}, {{0, 0}, {0, 200}, {200, 200}}, {{0, 100}, {200, 100}}},
       u"ㄹㅌ",
       0,
       "ㄹ:40 ㅌ:50"},
      {"ㅁ", {{{0, 0}, {0, 200}}, {{0, 0}, {200, 0}, {200, 200}}, {{0, 200}, {200, 200}}}, u"ㅂㅁ", 2, "ㅁ:40 ㅂ:60"},
      {"ㅂ", {{{0, 0}, {0, 200}}, {{0, 60}, {140, 100}, {200, 0}, {200, 200}, {0, 200}}}, u"ㅁㅂ", 2, "ㅂ:40 ㅁ:60"},
  };
  for (const auto& c : cases) {
    // Alone, and as a final consonant under a level stroke.
    for (const int segment : {0, 1}) {
      std::vector<TestStroke> strokes = c.strokes;
      // The added stroke becomes segment 0 and pushes the letter to segment 1. It lies above the
      // letter, at -60, and the expected text is the same with or without it.
      if (segment == 1) strokes.insert(strokes.begin(), {{0, -60}, {200, -60}});
      tagKAVINKC ink = DrawCompactInk(strokes);
      ASSERT_TRUE(PREP_Preprocessing({}, ink));
      // Refers to the global record that preprocessing has just filled, so it must be read before
      // the next pass replaces it.
      const tagPREP_CDATA& data = hangul._udPrepData;
      tagPREPJASO jaso;
      // Samples from the letter's first segment to the end, which leaves the added stroke out. The
      // rules choose by the number of strokes, so one too many would select others.
      ASSERT_TRUE(PREP_SameIntervalJasoSampling(ink, data, segment, data.cSegCount, jaso));
      Cands cands = MakeCands(c.codes, c.attr);
      PAIR_ConsonantRules(ink, data, jaso, cands, segment);
      EXPECT_EQ(Show(cands), c.expected) << c.what << ", segment " << segment;
    }
  }
}

// In the first row ㄴ rises from place 2 and takes 40, ㄱ pays 20 and has 60, and ㄹ keeps its 50. In
// the third, ㅁ isn't listed and the list is full, so ㅇ drops out; ㄴ is named twice as a loser but
// goes only from 60 to 80. In the last, the list grows to two.
TEST(HangulPairs, WinnersMoveUp) {
  const struct {
    std::u16string_view codes;
    int place;
    uint16_t winner;
    std::vector<uint16_t> losers;
    const char* expected;
  } cases[] = {
      {u"ㄱㄹㄴ", 0, kNiun, {kGiyuk}, "ㄴ:40 ㄱ:60 ㄹ:50"},
      {u"ㄱㄹㄴ", 1, kGiyuk, {kRiul}, "ㄱ:40 ㄹ:70 ㄴ:60"},  // it stands there already
      {u"ㄱㄹㄴㅇ", 0, kMium, {kNiun, kNiun}, "ㅁ:40 ㄱ:40 ㄹ:50 ㄴ:80"},
      {u"ㄱ", 0, kNiun, {}, "ㄴ:40 ㄱ:40"},
  };
  for (const auto& c : cases) {
    Cands cands = MakeCands(c.codes, 0);
    ConsonantList list(cands);
    list.Place(c.place, c.winner, c.losers);
    EXPECT_EQ(Show(cands), c.expected);
  }
  Cands cands = MakeCands(u"ㄱㄹㄴ", 0);
  // Exactly 55 behind ㄱ at 40, the first distance that no longer counts as a rival. ㄹ at 50 does.
  // ㄱ is no rival for place 1, because it stands before it.
  cands[2].nDist = 95;
  const ConsonantList list(cands);
  EXPECT_TRUE(list.HasRival(0, kRiul));
  EXPECT_FALSE(list.HasRival(0, kNiun));
  EXPECT_FALSE(list.HasRival(1, kGiyuk));
}

// Letters that stand alone.
TEST(HangulPairs, SingleLetters) {
  const struct {
    std::u16string_view codes;  // two candidates and the one that must come first
    std::vector<TestStroke> strokes;
  } cases[] = {
      // consonants
      {u"ㄹㄷㄷ", {{{0, 0}, {200, 0}, {0, 15}, {0, 200}, {200, 200}}}},
      {u"ㄷㄹㄹ", {{{0, 0}, {200, 0}, {200, 100}, {0, 100}, {0, 200}, {200, 200}}}},
      {u"ㅌㄹㄹ", {{{0, 0}, {200, 0}, {200, 100}}, {{200, 100}, {0, 100}, {0, 200}, {200, 200}}}},
      {u"ㄹㅌㅌ", {{{0, 0}, {200, 0}}, {{0, 80}, {200, 80}, {0, 80}, {0, 200}, {200, 200}}}},
      {u"ㄷㄹㄷ", {{{200, 0}, {0, 5}, {0, 200}, {210, 200}}}},  // drawn from the right
      // vowels
      {u"ㅗㅏㅏ", {{{0, 0}, {0, 200}, {15, 130}, {100, 120}}}},
      {u"ㅏㅗㅗ", {{{100, 0}, {60, 90}, {10, 100}, {0, 110}, {200, 115}}}},
      {u"ㅜㅓㅓ", {{{0, 100}, {60, 90}, {100, 0}, {110, 200}}}},
      {u"ㅓㅜㅜ", {{{0, 0}, {200, 0}, {120, 30}, {100, 100}}}},
      {u"ㅣㅓㅓ", {{{0, 100}, {60, 90}, {100, 0}, {110, 200}}}},
      {u"ㅣㅡㅡ", {{{0, 0}, {200, 20}}}},
      {u"ㅡㅣㅣ", {{{0, 0}, {30, 5}, {40, 200}}}},
      {u"ㅢㅓㅓ", {{{0, 80}, {180, 70}, {200, 0}, {200, 200}}}},
      {u"ㅔㅟㅔ", {{{0, 100}, {60, 100}}, {{60, 10}, {60, 180}}, {{130, 0}, {130, 200}}}},
      {u"ㅔㅟㅔ", {{{0, 100}, {60, 100}}, {{60, 10}, {10, 180}}, {{130, 0}, {130, 200}}}},  // a stem that leans
      {u"ㅔㅟㅟ", {{{0, 80}, {140, 80}}, {{70, 80}, {70, 180}}, {{200, 0}, {200, 200}}}},
      {u"ㅕㅟㅕ", {{{0, 60}, {100, 60}}, {{0, 120}, {100, 120}}, {{100, 0}, {100, 200}}}},
      {u"ㅕㅟㅟ", {{{0, 80}, {140, 80}}, {{70, 80}, {70, 180}}, {{200, 0}, {200, 200}}}},
      {u"ㅠㅟㅟ", {{{0, 80}, {140, 80}}, {{70, 80}, {70, 180}}, {{200, 0}, {200, 200}}}},
      {u"ㅠㅟㅠ", {{{0, 0}, {200, 0}}, {{70, 0}, {70, 180}}, {{130, 0}, {130, 180}}}},
      // a consonant and a vowel
      {u"ㅠㅈㅈ", {{{0, 0}, {200, 0}}, {{100, 0}, {0, 130}}, {{100, 0}, {200, 130}}}},
      {u"ㅠㅈㅈ", {{{0, 0}, {200, 0}, {0, 200}}, {{100, 100}, {200, 200}}}},
      {u"ㅕㅌㅌ", {{{0, 0}, {200, 0}}, {{0, 100}, {200, 100}}, {{0, 0}, {0, 200}, {200, 200}}}},
      {u"ㅐㅁㅁ", {{{0, 0}, {0, 200}}, {{0, 0}, {200, 0}, {200, 200}}, {{0, 200}, {200, 200}}}},
      {u"ㅏㅅㅅ", {{{150, 0}, {0, 140}}, {{100, 60}, {200, 140}}}},
      {u"ㅏㅈㅈ", {{{0, 0}, {200, 0}, {40, 100}}, {{110, 50}, {200, 100}}}},
      {u"ㅏㅋㅋ", {{{0, 0}, {200, 0}, {180, 200}}, {{0, 100}, {190, 100}}}},
      {u"ㅏㅌㅌ", {{{0, 0}, {200, 0}}, {{0, 0}, {0, 100}, {200, 100}, {0, 100}, {0, 200}, {200, 200}}}},
      {u"ㅏㄴㄴ", {{{0, 0}, {0, 200}, {200, 200}}}},
      {u"ㅗㄴㄴ", {{{0, 0}, {0, 200}, {200, 200}}}},
      {u"ㅓㄱㄱ", {{{0, 0}, {200, 0}, {200, 200}}}},
      {u"ㅜㄱㄱ", {{{0, 0}, {200, 0}, {200, 200}}}},
      {u"ㅠㅍㅍ", {{{0, 0}, {200, 0}}, {{60, 0}, {60, 150}}, {{140, 0}, {120, 150}, {0, 150}, {200, 150}}}},
      {u"ㅟㅊㅊ", {{{80, 0}, {120, 0}}, {{0, 50}, {200, 50}, {0, 200}}, {{100, 120}, {200, 200}}}},
      {u"ㅗㅅㅅ", {{{100, 0}, {0, 200}}, {{80, 60}, {200, 200}}}},
      {u"ㅗㅅㅅ", {{{100, 0}, {0, 200}, {100, 80}, {200, 200}}}},
      {u"ㅣㄷㄷ", {{{0, 0}, {200, 0}, {0, 15}, {0, 200}, {200, 200}}}},
      {u"ㅡㄱㄱ", {{{0, 0}, {200, 0}, {200, 80}}}},
      {u"ㅡㄴㄴ", {{{0, 0}, {0, 80}, {200, 80}}}},
      // fewer strokes than the rule looks at
      {u"ㅟㅊㅟ", {{{0, 0}, {200, 0}, {0, 200}}, {{100, 120}, {200, 200}}}},
      {u"ㅐㅁㅐ", {{{0, 0}, {200, 0}, {200, 200}, {0, 200}, {0, 0}}}},
      {u"ㅏㅌㅏ", {{{0, 0}, {0, 200}, {0, 100}, {80, 100}}}},
      // a vowel and a consonant
      {u"ㄹㅡㅡ", {{{0, 0}, {200, 10}}}},
      {u"ㄷㅡㅡ", {{{0, 0}, {200, 10}}}},
      {u"ㄴㅏㅏ", {{{0, 0}, {0, 200}, {0, 100}, {80, 100}}}},
      {u"ㅅㅗㅗ", {{{100, 0}, {100, 100}}, {{0, 100}, {200, 100}}}},
      {u"ㄱㅓㅓ", {{{0, 100}, {80, 100}, {80, 0}, {80, 200}}}},
  };
  tagKAVRC rc{};
  rc.nCandidate = kMaxCandidates;
  for (const auto& [codes, strokes] : cases) {
    tagKAVINKC ink = DrawCompactInk(strokes);
    tagKAVRECT box;
    // Taken before preprocessing, which may change the ink. The rules scale the letter back to
    // this box.
    PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, box);
    ASSERT_TRUE(PREP_Preprocessing(rc, ink));
    // Needs _udPrepData from the line above. The rules read both records from the global state,
    // not from arguments.
    ASSERT_TRUE(PREP_SameIntervalSampling(ink, hangul._udPrepData, hangul._udSampling));
    const auto get_code = [&codes](int i) { return static_cast<uint16_t>(CODE_Unicode2Ksa(codes[i]) & 0x7FFF); };
    // The rules compare KS codes, not Unicode, so the candidates are converted before they go into
    // the result. The 0 ends the list as a string.
    const char16_t list[] = {get_code(0), get_code(1), 0};
    tagKAVRESULT result = MakeResult(list, 50, 10, 1);
    // The same test by which PAIR_JasoConsonantVowelRules tells which kind leads.
    const bool is_consonant[] = {InitialOf(list[0]) != 0, InitialOf(list[1]) != 0};
    if (is_consonant[0] != is_consonant[1]) {
      // The rules want the consonant before the vowel, whichever leads: 1 - consonant is the index
      // of the other one. The distance of 50 is below the 100 from which ㅅ can't replace ㅗ.
      const int consonant = is_consonant[0] ? 0 : 1;
      PAIR_JasoConsonantVowelRules(rc, result, list[consonant], list[1 - consonant], 50, ink, box);
    } else if (is_consonant[0]) {
      PAIR_JasoConsonantRules(rc, result, box);
    } else {
      PAIR_JasoVowelRules(rc, result, ink, box);
    }
    // Converted back, because the table holds Unicode.
    EXPECT_EQ(ToUtf8(CODE_Ksa2Unicode(result.udCandList[0].unCode)), ToUtf8(codes[2]))
        << ToUtf8(codes[0]) << " and " << ToUtf8(codes[1]);
  }
}

}  // namespace
}  // namespace umber
