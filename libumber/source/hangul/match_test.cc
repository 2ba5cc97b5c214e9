/*
 * Checks the shipped letter matcher against the plain one on random letters, then the order of its
 * results and its angles. Letters made from seeds become the model block that LoadLetters loads,
 * and the same generator makes the ink. Both matchers leave their results in the list of the
 * global `hangul`, so one result must be read before the next matching starts.
 */
#include "hangul/match.h"

#include <gtest/gtest.h>

#include <random>

#include "hangul/codes.h"
#include "hangul/plain_matching.h"
#include "hangul/testletters.h"

namespace umber {
namespace {

TestLetter MakeLetter(int jaso_class, uint16_t code, std::vector<uint8_t> starts, unsigned seed) {
  // The standard turns seed 0 of this generator into 1, so without the added one the seeds 0 and 1
  // would draw the same letter.
  std::minstd_rand random(seed + 1);
  TestLetter letter{jaso_class, code, 0, std::move(starts), {}};
  int x = 20;
  int y = 14;
  for (int i = 0; i < letter.starts.back(); ++i) {
    x = std::clamp(x + static_cast<int>((random() >> 8) % 25) - 10, 0, 41);
    y = std::clamp(y + static_cast<int>((random() >> 8) % 25) - 10, 0, 28);
    letter.points.push_back({static_cast<uint8_t>(x), static_cast<uint8_t>(y)});
  }
  return letter;
}

tagPREPJASO ToJaso(const TestLetter& letter, JasoKind kind) {
  tagPREPJASO jaso{};
  jaso.ucKind = kind;
  // The starts hold one entry more than there are strokes, the end of the last one: {0, 6, 9} is
  // two strokes of 6 and 3 points.
  jaso.cSegCount = static_cast<int>(letter.starts.size()) - 1;
  jaso.cPointCount = static_cast<int>(letter.points.size());
  std::copy(letter.starts.begin(), letter.starts.end(), jaso.cSegStart.begin());
  std::copy(letter.points.begin(), letter.points.end(), jaso.udPoints.begin());
  return jaso;
}

std::string ListText() {
  std::string text;
  for (int i = 0; i < hangul._nMatchNum; ++i) {
    const auto& [distance, model, strokes] = hangul._udMatchList[i];
    text +=
        std::to_string(model->unCode) + ":" + std::to_string(distance) + "/" + std::to_string(model->unPoints) + " ";
  }
  return text;
}

// Many random letters, in classes of 1 to 3 strokes, as consonants and as vowels.
TEST(LetterMatching, AgreesWithTheObviousWay) {
  const std::vector<uint8_t> shapes[] = {{0, 1},    {0, 5},     {0, 12},       {0, 2, 4},
                                         {0, 6, 9}, {0, 4, 12}, {0, 3, 5, 12}, {0, 5, 8, 22}};
  std::vector<TestLetter> letters;
  for (unsigned i = 0; i < 400; ++i) {
    const std::vector<uint8_t>& starts = shapes[i % std::size(shapes)];
    const int strokes = static_cast<int>(starts.size()) - 1;
    letters.push_back(MakeLetter(ConsonantClass(strokes, 1, 1), static_cast<uint16_t>((i % 11 + 1) << 10), starts, i));
    letters.push_back(MakeLetter(VowelClass(strokes, 0), i % 3 == 0 ? kAA : kII, starts, i));
  }
  ASSERT_TRUE(LoadLetters(MakeLetterBlock(letters)));
  int matches = 0;
  for (unsigned i = 0; i < 60; ++i) {
    // An even i repeats the seed and the shape of model i, so the ink equals that model point for
    // point. An odd i takes a seed from 1001 to 1059, outside the models' 0 to 399.
    const TestLetter ink = MakeLetter(0, 0, shapes[i % std::size(shapes)], i + 1000 * (i % 2));
    const int strokes = static_cast<int>(ink.starts.size()) - 1;
    for (const JasoKind kind : {kInitial, kFinal, kUprightVowel}) {
      const tagPREPJASO jaso = ToJaso(ink, kind);
      const int jaso_class = IsConsonant(kind) ? ConsonantClass(strokes, 1, 1) : VowelClass(strokes, 0);
      MATCH_ModelMatching(jaso_class, jaso, kAA);
      const std::string found = ListText();
      matches += hangul._nMatchNum;
      PlainLetterMatching(jaso, kAA).Run(jaso_class);
      EXPECT_EQ(found, ListText()) << "letter " << i << " as kind " << kind;
    }
  }
  // Two empty lists would agree as well, so the 180 runs must find more than 300 entries together.
  EXPECT_GT(matches, 300);
}

TEST(LetterMatching, NearestFirst) {
  const TestLetter a = MakeLetter(ConsonantClass(1, 1, 1), kGiyuk, {0, 8}, 1);
  const TestLetter b = MakeLetter(ConsonantClass(1, 1, 1), kNiun, {0, 8}, 2);
  // The nearer letter comes second in the block, so the order of loading can't be what puts it
  // first.
  ASSERT_TRUE(LoadLetters(MakeLetterBlock({b, a})));
  MATCH_ModelMatching(a.jaso_class, ToJaso(a, kInitial), 0);
  tagJASOCAND found;
  ASSERT_TRUE(MATCH_GetBestMatch(&found));
  EXPECT_EQ(found.unCode, kGiyuk);
  EXPECT_EQ(found.nDist, GetJasoScore(0, kInitial, 16));
  while (MATCH_GetBestMatch(&found)) EXPECT_EQ(found.unCode, kNiun);
  // The call that ended the loop has overwritten the last letter's distance.
  EXPECT_EQ(found.nDist, kNoJaso);
  MODEL_FreeModel();
  MATCH_ModelMatching(a.jaso_class, ToJaso(a, kInitial), 0);
  EXPECT_FALSE(MATCH_GetBestMatch(&found));
}

TEST(LetterMatching, Angles) {
  // The y axis points down, so (0, 5) is at 90 degrees. Two equal points have no direction and
  // must give 0.
  const struct {
    int x, y, angle;
  } cases[] = {{5, 0, 0},     {5, 5, 45},   {0, 5, 90},   {-5, 5, 135}, {-5, 0, 180},
               {-5, -5, 225}, {0, -5, 270}, {5, -5, 315}, {0, 0, 0}};
  for (const auto& [x, y, angle] : cases) EXPECT_EQ(HMATCH_FowlerAngle(0, 0, x, y, 360), angle) << x << "," << y;
}

}  // namespace
}  // namespace umber
