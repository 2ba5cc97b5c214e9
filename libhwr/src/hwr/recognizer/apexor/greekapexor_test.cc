/*
 * Runs the Greek score rules on made-up cells. The table counts in steps instead of points, and
 * the other tests cover what it can't show: that the order stays, that the penalty doesn't change
 * the step, and that size tells capitals from small letters. The engine gets a null context, which
 * PostProcess doesn't use.
 */
#include "hwr/recognizer/apexor/greekapexor.h"

#include <gtest/gtest.h>

#include "hwr/recognizer/apexor/testcell.h"

namespace kavrin::hwr {
namespace {

// Short names for the strokes in the table.
constexpr int32_t kMain = MainSub::kMain;
constexpr int32_t kSub = MainSub::kSub;

// A step is a fifth of the best score.
TEST(GreekApexor, ChecksAccentsAndPunctuation) {
  const struct {
    char16_t letter;
    TestCell cell;
    // Gains are above 0, losses below; both can meet in one case, as for "!" without a main
    // stroke.
    int32_t steps;
  } cases[] = {
      {u'α', {}, 0},
      {u'α', {.strokes = {kSub}}, -1},
      {u'ά', {}, -1},
      {u'ά', {.strokes = {kMain, kSub}}, 0},
      {u'ά', {.strokes = {kSub}}, -1},
      {u'ϊ', {}, -1},
      {u'ϊ', {.strokes = {kMain, kSub | MainSub::kBelow}}, 0},
      {u'ϊ', {.strokes = {kMain, kSub, kSub | MainSub::kBelow}}, 1},
      {u'ϊ', {.strokes = {kMain, kSub, kSub}}, 0},
      {u'!', {.strokes = {kMain, kSub | MainSub::kAbove}}, 1},
      {u'!', {.strokes = {kSub | MainSub::kAbove}}, 0},
      {u';', {.strokes = {kSub, kSub}}, 1},
      {u':', {.strokes = {kSub, kSub}}, 0},
      {u'"', {.strokes = {kSub, kSub | MainSub::kBelow}}, 1},
      {u'"', {.strokes = {kSub | MainSub::kBelow}}, 0},
      {u'\'', {.strokes = {kSub}, .bottom = 50}, 0},
      {u'\'', {.strokes = {kSub | MainSub::kAbove}, .bottom = 51}, -2},
      {u'`', {.strokes = {kSub, kSub | MainSub::kAbove}}, 0},
      {u'.', {.strokes = {kSub}, .bottom = 50}, 0},
      {u',', {.strokes = {kSub | MainSub::kBelow}, .bottom = 51}, -2},
      {u',', {.strokes = {kSub, kSub | MainSub::kBelow}}, -1},
  };
  for (const auto& c : cases) {
    // From 4000 a step is 800, so two lost steps leave 2400.
    EXPECT_EQ(PostProcess(GreekApexor(nullptr), c.cell, c.letter, 4000), 4000 + 800 * c.steps)
        << testing::PrintToString(c.letter) << " in case " << &c - cases;
  }
}

TEST(GreekApexor, KeepsTheOrder) {
  // Characters outside ASCII are printed as hex codes. The first loses a step and falls below the
  // plain letter, yet stays in front; the last starts at 500 and ends below 0.
  EXPECT_EQ(PostProcess(GreekApexor(nullptr), {}, {{u'ά', 4000}, {u'a', 3900}, {u'ώ', 500}}),
            "3ac:3200 a:3900 3ce:-300");
  // The step comes from the score before the penalty.
  EXPECT_EQ(PostProcess(GreekApexor(nullptr), {.penalty = 50}, u'ά', 4000), 1200);
}

// The small letters reach from 0 to 200.
TEST(GreekApexor, TellsCapitalsBySize) {
  // The cell is just as high as small letters are, so the capital loses a twentieth and the small
  // letter nothing.
  EXPECT_EQ(
      PostProcess(GreekApexor(nullptr), {.top = 0, .bottom = 200, .corpus_line = 0}, {{u'τ', 1000}, {u'Τ', 1000}}),
      "3c4:1000 3a4:950");
}

}  // namespace
}  // namespace kavrin::hwr
