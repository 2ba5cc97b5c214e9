/*
 * Runs StandardInk on short pieces of ink written as text, and compares the new ink and the
 * writing area left in the context with what each row expects.
 */
#include "hwr/preprocessor/standardink.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/context/settingobject.h"

namespace kavrin::hwr {
namespace {

TEST(StandardInkTest, BringsInkToOneSizeAndPlace) {
  constexpr auto kCharacter = StandardInk::kCharacter;
  constexpr auto kLine = StandardInk::kLine;
  constexpr Rect kNone = {0, 0, 0, 0};
  // The first row is 120 high, so a line brings it to 60: the scale is 0.5, the width of 30
  // becomes 15 and the top lands on row 360. The first character is 47 wide and becomes 300; its
  // area grows alike, 1600 * 300 / 47 being 10213 when rounded.
  const struct {
    StandardInk::Kind kind;
    const char* ink;
    Rect area;
    const char* result;
    Rect result_area;
  } cases[] = {
      {kLine, "0,0 30,120 |", kNone, "0,360 15,420 |", kNone},
      {kLine, "1000,-80 1010,-60 | 1020,-80 1030,-60 |", {0, 0, 900, 900}, "0,360 30,420 | 60,360 90,420 |", kNone},
      {kLine, "-2000000000,0 2000000000,2000000000 |", kNone, "0,360 120,420 |", kNone},
      {kLine, "5,7 105,8 |", kNone, "0,360 60,361 |", kNone},  // a dash
      {kLine, "5,7 9,8 |", kNone, "0,360 4,361 |", kNone},     // a dot
      {kCharacter, "47,0 0,0 0,47 47,47 |", {0, 0, 1600, 1600}, "300,0 3,3 3,297 300,300 |", {0, 0, 10213, 10213}},
      {kCharacter, "225,0 0,1500 |", kNone, "45,0 0,300 |", kNone},
      {kCharacter, "50,60 54,60 |", {0, 0, 1000, 1000}, "0,0 4,0 |", {-50, -60, 950, 940}},
      // A dot on a tablet with small units.
      {kCharacter, "0,0 80,80 |", {0, 0, 24000, 24000}, "0,0 8,8 |", {0, 0, 2400, 2400}},
      {kCharacter, "|", {0, 0, 9, 9}, "|", kNone},
  };
  for (const auto& c : cases) {
    // A new setting and context for each row, so that no area is left from the row before.
    SettingObject setting;
    setting.recognition.writing_area = c.area;
    Context context;
    context.setting = &setting;
    Trace trace = Ink(c.ink);
    EXPECT_EQ(StandardInk(&context, c.kind).Run(trace), kSuccess);
    EXPECT_EQ(trace, Ink(c.result)) << c.ink << " became " << Text(trace);
    EXPECT_EQ(context.writing_area, c.result_area) << c.ink;
  }
}

}  // namespace
}  // namespace kavrin::hwr
