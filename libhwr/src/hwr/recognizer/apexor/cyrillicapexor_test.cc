/*
 * Runs the Cyrillic score rules on made-up cells, mostly with one candidate of 1000 points, so
 * that the result shows the share that was kept. A last check with two candidates covers the
 * sorting. The engine gets a null context, which works because PostProcess doesn't touch it.
 */
#include "hwr/recognizer/apexor/cyrillicapexor.h"

#include <gtest/gtest.h>

#include "hwr/recognizer/apexor/testcell.h"

namespace kavrin::hwr {
namespace {

// Short names for the table, where a stroke is its kind joined with its place or direction.
constexpr int32_t kMain = MainSub::kMain;
constexpr int32_t kSub = MainSub::kSub;

TEST(CyrillicApexor, ChecksPunctuation) {
  const struct {
    char16_t letter;
    // Fields left out keep the defaults of TestCell. Those describe one main stroke, as the "!"
    // without any settings shows: it loses half for the number of strokes and a tenth for the
    // missing dot.
    TestCell cell;
    int32_t score;  // of 1000
  } cases[] = {
      // The small letters reach from 0 to 200.
      {u'о', {.top = 0, .bottom = 200, .corpus_line = 0}, 1000},
      {u'О', {.top = 0, .bottom = 200, .corpus_line = 0}, 950},
      {u'о', {.top = -70, .bottom = 200, .corpus_line = 0}, 950},
      {u'О', {.top = -70, .bottom = 200, .corpus_line = 0}, 1000},
      {u'О', {.top = 0, .bottom = 200, .corpus_line = 0, .alone = true}, 1000},
      {u'з', {.top = 180, .bottom = 230, .corpus_line = 0}, 500},
      {u',', {.top = 180, .bottom = 230, .corpus_line = 0}, 1000},
      {u'о', {.penalty = 20}, 800},
      {u'!', {}, 450},
      {u'!', {.strokes = {kMain, kSub | MainSub::kAbove}}, 1000},
      {u'!', {.strokes = {kMain, kSub}}, 900},
      {u'!', {.strokes = {kSub, kSub | MainSub::kAbove}}, 500},
      {u'"', {.strokes = {kSub, kSub | MainSub::kAbove}}, 900},
      {u'\'', {.strokes = {kMain | MainSub::kAbove}}, 810},
      {u'\'', {.strokes = {kMain, kMain}}, 500},
      {u'.', {.strokes = {kMain | MainSub::kBelow}, .points = 11}, 900},
      {u',', {.strokes = {kMain, kMain}}, 500},
      {u'-', {}, 950},
      {u'-', {.strokes = {kSub | MainSub::kHorizontal}}, 1000},
      {u':', {}, 500},
      {u';', {.strokes = {kMain, kMain}}, 1000},
      {u'/', {}, 1000},
      {u'1', {.strokes = {kSub}}, 500},
      {u'|', {.strokes = {kSub | MainSub::kAbove}, .bottom = 49}, 225},
      {u'l', {.bottom = 49}, 1000},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(PostProcess(CyrillicApexor(nullptr), c.cell, c.letter, 1000), c.score)
        << testing::PrintToString(c.letter) << " in case " << &c - cases;
  }
  // The hyphen isn't horizontal and drops by a twentieth to 950, which puts it behind the letter
  // at 960.
  EXPECT_EQ(PostProcess(CyrillicApexor(nullptr), {}, {{u'-', 1000}, {u'a', 960}}), "a:960 -:950");
}

}  // namespace
}  // namespace kavrin::hwr
