/*
 * Checks on drawn ink which dominant points are left, and that too many turns or strokes are
 * refused. Prepare runs PREP_Preprocessing and writes out what it left in the shared
 * hangul._udPrepData, with "-" for a failure. The expected numbers come from the scaling: 0 to 200
 * is 201 wide, so 200 becomes 200 * 72 / 201 = 71.
 */
#include "hangul/preprocess.h"

#include <gtest/gtest.h>

#include "hangul/testsyllables.h"

namespace umber {
namespace {

std::string Prepare(const std::vector<TestStroke>& strokes, uint32_t mode = 0) {
  tagKAVINKC ink = DrawCompactInk(strokes);
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  if (!PREP_Preprocessing(rc, ink)) return "-";
  std::string text;
  const tagPREP_CDATA& data = hangul._udPrepData;
  for (int s = 0; s < data.cSegCount; ++s) {
    if (s > 0) text += "| ";
    for (int i = data.cSegStart[s]; i < data.cSegStart[s + 1]; ++i) {
      text += std::to_string(data.udPoints[i].x) + "," + std::to_string(data.udPoints[i].y) + " ";
    }
  }
  return text;
}

// The last two cases share their strokes. As a consonant, x is scaled by its own width and 20
// becomes 20 * 72 / 21 = 68; as a thin vowel it is divided by the height, 201, and becomes 7.
TEST(HangulPreprocessing, KeepsDominantPoints) {
  const struct {
    const char* what;
    std::vector<TestStroke> strokes;
    uint32_t mode;
    const char* points;
  } cases[] = {
      {"corners", {{{0, 0}, {200, 0}, {200, 200}}}, 0, "0,0 71,0 71,71 "},
      {"two strokes", {{{0, 0}, {200, 0}}, {{100, 0}, {100, 200}}}, 0, "0,0 71,0 | 35,0 35,71 "},
      {"a wiggle", {{{0, 0}, {100, 100}, {97, 103}, {200, 200}}}, 0, "0,0 71,71 "},
      {"a hook at the start", {{{0, 30}, {0, 0}, {0, 200}}, {{100, 0}, {200, 0}}}, 0, "0,0 0,71 | 35,0 71,0 "},
      {"a thin vowel", {{{0, 0}, {0, 144}}}, kVowelMode, "0,0 0,71 "},
      {"the same as a consonant", {{{0, 0}, {20, 100}, {0, 200}}}, 0, "0,0 68,35 0,71 "},
      {"a thin vowel that isn't straight", {{{0, 0}, {20, 100}, {0, 200}}}, kVowelMode, "0,0 7,35 0,71 "},
  };
  for (const auto& c : cases) EXPECT_EQ(Prepare(c.strokes, c.mode), c.points) << c.what;
}

TEST(HangulPreprocessing, GivesUpBeyondItsLimits) {
  TestStroke zigzag;
  // The 118 inner corners all turn back in x, more than a TurnList can hold.
  for (int i = 0; i < 120; ++i) zigzag.push_back({i % 2 * 20.0, i * 2.0});
  EXPECT_EQ(Prepare({zigzag}), "-");
  tagPREP_CDATA data{};
  tagPREPJASO jaso;
  // One point for each segment, all at 0,0, so eight strokes have no turns.
  for (int s = 0; s <= 10; ++s) data.cSegStart[s] = static_cast<uint8_t>(s);
  EXPECT_EQ(CLAS_PreClassification(data, 0, 9, kInitial, 0, jaso), -1);
  EXPECT_EQ(CLAS_PreClassification(data, 0, 6, kAnyVowel, 0, jaso), -1);
  EXPECT_EQ(CLAS_PreClassification(data, 0, 8, kInitial, 0, jaso), 48 * 7);
}

}  // namespace
}  // namespace umber
