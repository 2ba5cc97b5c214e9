/*
 * Checks the penalties with syllables made of straight lines. Write sends the lines through the
 * real preprocessing and sampling and then fills in the candidate by hand, as if the cut into
 * letters were already known. Distances start at 100 in the tables, so what exceeds 100 is the
 * penalty.
 */
#include "hangul/accord.h"

#include <gmock/gmock.h>

#include "hangul/codes.h"
#include "hangul/preprocess.h"
#include "hangul/testsyllables.h"

namespace umber {
namespace {

// The boxes are in the frame, which they fill. A part is drawn as a line from one corner of its box to the other.
struct Part {
  // Coordinates run from 0 to 71. A set of parts that didn't fill this frame might be scaled, and
  // the overlaps in the tables would no longer hold.
  int left, top, right, bottom;
};

class Accord : public testing::Test {
 protected:
  // An initial consonant, the vowel's pieces, and a final consonant if there is one.
  void Write(const std::vector<Part>& parts, uint16_t vowel, int pieces) {
    std::vector<TestStroke> strokes;
    for (const auto& [left, top, right, bottom] : parts) {
      strokes.push_back({{1.0 * left, 1.0 * top}, {1.0 * right, 1.0 * bottom}});
    }
    tagKAVINKC ink = DrawCompactInk(strokes);
    ASSERT_TRUE(PREP_Preprocessing({}, ink));
    // Samples what the line before left in hangul._udPrepData, so the order matters. The asserts
    // leave only this function, not the test that called it.
    ASSERT_TRUE(PREP_SameIntervalSampling(ink, hangul._udPrepData, hangul._udSampling));
    const tagPREP_CDATA& samples = hangul._udSampling;
    const auto last = [&samples](int segment) { return samples.cSegStart[segment + 1] - 1; };
    cand = {};
    // Each part is one stroke and one segment, so both kinds of number agree: 0 is the initial
    // consonant, 1 to `pieces` are the vowel, and a final consonant follows.
    cand.cFirstStroke = cand.cJungSeg = 1;
    cand.cLastStroke = pieces;
    cand.cJungSegEnd = pieces + 1;
    cand.ucVowelStart = samples.cSegStart[1];
    cand.ucVowelEnd = last(pieces);
    cand.ucChoEnd = last(0);
    cand.ucJongStart = cand.ucVowelEnd + 1;
    cand.udJung = {vowel, 0, 100};
    cand.udPieces.nCount = pieces;
    for (int i = 0; i < pieces; ++i) {
      cand.udPieces.ucStart[i] = samples.cSegStart[i + 1];
      cand.udPieces.ucEnd[i] = static_cast<uint8_t>(last(i + 1));
    }
  }

  tagJUNG_CAND cand;
};

// The three consonants stand for three treatments: kNiun may reach sideways, kGiyuk down, and
// kMium neither. In the kEO row the overlap of 9 costs kMium a third, 3, and kGiyuk 9 less 2, from
// the check of the tick. In the kEU row the boxes overlap, but the slanting bar is at 71 where the
// consonant ends at 60, so nothing is charged.
TEST_F(Accord, InitialConsonantsReachIntoTheVowel) {
  const struct {
    const char* what;
    uint16_t vowel;
    std::vector<Part> parts;
    int distances[4];  // of the vowel, ㄴ, ㅁ, ㄱ; 100 before
  } cases[] = {
      {"가", kAA, {{0, 0, 40, 60}, {50, 0, 50, 71}, {50, 30, 71, 30}}, {100, 100, 100, 100}},
      {"the same with 9 units over", kAA, {{0, 0, 59, 60}, {50, 0, 50, 71}, {50, 30, 71, 30}}, {109, 100, 109, 109}},
      {"거", kEO, {{0, 0, 49, 60}, {40, 30, 71, 30}, {71, 0, 71, 71}}, {100, 100, 103, 107}},
      {"고", kOO, {{0, 0, 71, 49}, {30, 40, 30, 65}, {0, 71, 71, 71}}, {100, 103, 103, 100}},
      {"구", kUU, {{0, 0, 71, 49}, {0, 40, 71, 40}, {35, 40, 35, 71}}, {109, 109, 109, 100}},
      {"그", kEU, {{0, 0, 71, 60}, {0, 50, 71, 71}}, {100, 100, 100, 100}},
  };
  for (const auto& c : cases) {
    // All parts but the first belong to the vowel; there is no final consonant here.
    Write(c.parts, c.vowel, static_cast<int>(c.parts.size()) - 1);
    cand.udChoCand = {{{kNiun, 0, 100}, {kMium, 0, 100}, {kGiyuk, 0, 100}}};
    PAIR_ConfirmJungAccordCho(hangul._udPrepData, cand);
    EXPECT_THAT(
        (std::array{cand.udJung.nDist, cand.udChoCand[0].nDist, cand.udChoCand[1].nDist, cand.udChoCand[2].nDist}),
        testing::ElementsAreArray(c.distances))
        << c.what;
  }
}

// In the last row the consonant's top at 32 lies 8 above the bar at 40, which counts double: 16
// for the vowel, kMium and kGiyuk, and 10 for kBiup after its tolerance of 6.
TEST_F(Accord, FinalConsonantsReachIntoTheVowel) {
  const struct {
    const char* what;
    uint16_t vowel;
    std::vector<Part> parts;
    int distances[4];  // of the vowel, ㅂ, ㅁ, ㄱ
  } cases[] = {
      {"입", kII, {{0, 0, 30, 30}, {60, 0, 60, 40}, {10, 42, 60, 71}}, {100, 100, 100, 100}},
      {"the same with 10 units over", kII, {{0, 0, 30, 30}, {60, 0, 60, 40}, {10, 30, 60, 71}}, {100, 100, 105, 105}},
      {"to the right", kII, {{0, 0, 30, 30}, {50, 0, 50, 40}, {10, 42, 71, 71}}, {100, 101, 101, 107}},
      {"under a bar", kEU, {{0, 0, 71, 30}, {0, 36, 71, 36}, {10, 40, 60, 71}}, {100, 100, 100, 100}},
      {"through a bar", kEU, {{0, 0, 71, 30}, {0, 40, 71, 40}, {10, 32, 60, 71}}, {116, 110, 116, 116}},
  };
  for (const auto& c : cases) {
    // The vowel is a single piece, so the third part becomes the final consonant.
    Write(c.parts, c.vowel, 1);
    cand.udJongCand = {{{kBiup, 0, 100}, {kMium, 0, 100}, {kGiyuk, 0, 100}}};
    PAIR_ConfirmJongAccordJung(hangul._udPrepData, cand);
    EXPECT_THAT(
        (std::array{cand.udJung.nDist, cand.udJongCand[0].nDist, cand.udJongCand[1].nDist, cand.udJongCand[2].nDist}),
        testing::ElementsAreArray(c.distances))
        << c.what;
  }
}

TEST_F(Accord, AnInitialConsonantStaysACandidate) {
  // The consonant ends at 71 and the vowel begins at 50, so 21 is added to both candidates. 295
  // becomes 316, which is past kNoJaso, and only the first is brought back to it.
  Write({{0, 0, 71, 60}, {50, 0, 50, 71}, {50, 30, 71, 30}}, kAA, 2);
  cand.udChoCand = {{{kMium, 0, 295}, {kBiup, 0, 295}, {}}};
  PAIR_ConfirmJungAccordCho(hangul._udPrepData, cand);
  EXPECT_EQ(cand.udChoCand[0].nDist, kNoJaso);
  EXPECT_GT(cand.udChoCand[1].nDist, kNoJaso);
}

}  // namespace
}  // namespace umber
