/*
 * Builds small trajectories of two or three strokes and checks which sign chk_sign sees in the
 * whole list, pen lifts included.
 */
#include "lowlevel/signs.h"

#include <gtest/gtest.h>

#include "lowlevel/test_list.h"

namespace lowlevel {
namespace {

TEST(SignsTest, OfTwoStrokes) {
  using Points = std::vector<PS_point_type>;
  const struct {
    const char* name;
    std::vector<Points> strokes;
    Sign sign;
  } kCases[] = {
      {"equals", {{{100, 10150}, {160, 10150}}, {{100, 10180}, {160, 10180}}}, kParallelLines},
      {"unequal", {{{100, 10165}, {160, 10165}}, {{140, 10134}, {120, 10200}}}, kCrossedLine},
      {"plus", {{{130, 10134}, {130, 10194}}, {{100, 10164}, {160, 10164}}}, kCrossedLine},
      {"two stems", {{{100, 10134}, {100, 10214}}, {{140, 10134}, {140, 10214}}}, kNoSign},
      {"three lines",
       {{{100, 10140}, {160, 10140}}, {{100, 10160}, {160, 10160}}, {{100, 10180}, {160, 10180}}},
       kNoSign},
  };
  for (const auto& [name, strokes, sign] : kCases) {
    TestList list;
    for (const Points& stroke : strokes) list.Stroke(stroke);
    const low_type& low = list.low;
    // A minimum width of 40 lets the bars, 60 wide, count as lines. The stems have no width, and
    // the second begins right of the first's end while the first begins left of the second's end,
    // so they fail as short strokes, too.
    EXPECT_EQ(chk_sign(low.x, low.y, 0, low.n_points - 1, 40, 80), sign) << name;
  }
}

}  // namespace
}  // namespace lowlevel
