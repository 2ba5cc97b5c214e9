/*
 * Reverses strokes from a table, then long straight ones in directions ten degrees apart. The
 * table compares the answer of Run with the ink, the index and the angle it leaves, so that ink
 * that stays must also leave -1 and 0. The long strokes check only the answer and the angle.
 */
#include "hwr/preprocessor/redirectionstroke.h"

#include <gtest/gtest.h>

#include <cmath>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

TEST(RedirectionStroke, ReversesStraightStrokesDrawnLeftOrUp) {
  const struct {
    const char* what;
    // The two cases of 3/7 lie on either side of the limit for travel. 60 + 45 to the left and 45
    // back give 105 * 3 = 315 against 45 * 7 = 315, which still passes; 106 * 3 = 318 against 46 *
    // 7 = 322 doesn't.
    const char* ink;
    const char* out;  // null for ink that stays
    // A range that holds an erase stroke is skipped but takes a number, so the stroke reversed
    // behind it has index 1.
    int32_t index;
    // A fitted direction goes to larger x. For "down left" it is -45, and as all travel runs
    // against it, 180 is added: 135.
    double angle;
  } cases[] = {
      {"left; z stays in its place", "300,50,1 150,50,2 80,50,3 0,50,4 |", "0,50,1 80,50,2 150,50,3 300,50,4 |", 0,
       180},
      {"right", "0,50 150,50 300,50 |", nullptr, -1, 0},
      {"up", "9,90 9,70 9,50 |", "9,50 9,70 9,90 |", 0, -90},
      {"up with uneven steps", "9,90 9,70 9,49 |", "9,49 9,70 9,90 |", 0, -90},
      {"down", "9,50 9,70 9,90 |", nullptr, -1, 0},
      {"up left", "90,90 50,50 0,0 |", "0,0 50,50 90,90 |", 0, -135},
      // The bounds of what is kept are -45 and 135 degrees, and both are reversed.
      {"up right", "0,90 50,40 90,0 |", "90,0 50,40 0,90 |", 0, -45},
      {"down left", "90,0 50,40 0,90 |", "0,90 50,40 90,0 |", 0, 135},
      {"steeper down left", "58,0 29,50 0,100 |", nullptr, -1, 0},

      {"a bow", "90,0 45,60 0,0 |", nullptr, -1, 0},
      {"3/7 of the way back", "100,5 40,5 85,5 40,5 |", "40,5 85,5 40,5 100,5 |", 0, 180},
      {"more of it", "100,5 40,5 86,5 40,5 |", nullptr, -1, 0},
      {"no direction", "10,10 20,10 10,10 |", nullptr, -1, 0},

      {"short strokes don't count", "9,0 0,0 | 0,0 5,0 9,0 | 9,7 5,7 0,7 |8 |", nullptr, -1, 0},
      {"the last one", "9,0 0,0 | 0,0 5,0 9,0 | 9,7 5,7 0,7 |", "9,0 0,0 | 0,0 5,0 9,0 | 0,7 5,7 9,7 |", 1, 180},
      {"behind an erase stroke", "9,0 5,0 0,0 |8 9,7 5,7 0,7 | 9,8 5,8 0,8 |",
       "9,0 5,0 0,0 |8 9,7 5,7 0,7 | 0,8 5,8 9,8 |", 1, 180},

      {"left of the origin", "-40000,-40000 -40010,-40000 -40025,-40000 |",
       "-40025,-40000 -40010,-40000 -40000,-40000 |", 0, 180},
      {"far off", "-2000000000,-2000000000 -2000000009,-2000000000 -2000000020,-2000000000 |",
       "-2000000020,-2000000000 -2000000009,-2000000000 -2000000000,-2000000000 |", 0, 180},
      {"beyond any screen", "2000000000,0 5,0 -2000000000,0 |", "-2000000000,0 5,0 2000000000,0 |", 0, 180},
      {"empty", "", nullptr, -1, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // Run resets neither index nor angle, so an object used twice would show those of an earlier
    // case.
    RedirectionStroke redirection;
    Trace ink = Ink(c.ink);
    EXPECT_EQ(redirection.Run(ink), c.out != nullptr);
    EXPECT_EQ(Text(ink), c.out != nullptr ? c.out : c.ink);
    EXPECT_EQ(redirection.GetReverseStrokeIndex(), c.index);
    EXPECT_EQ(redirection.GetReverseStrokeAngle(), c.angle);
  }
}

// These have more points than the judgement looks at. The bounds themselves are left out: rounding decides there.
TEST(RedirectionStroke, KeepsOneHalfOfAllDirections) {
  for (int32_t degrees = -170; degrees <= 180; degrees += 10) {
    Trace ink;
    // The points start at 1000, beyond the limit of 100, so the copy is scaled as well as
    // resampled.
    for (int32_t i = 0; i < 200; ++i) {
      const double radians = degrees * 3.14159265 / 180;
      ink.PushBack({static_cast<int32_t>(1000 + 4 * i * std::cos(radians)),
                    static_cast<int32_t>(1000 + 4 * i * std::sin(radians)), 0});
    }
    ink.PushBack(Trace::Mark(Trace::kEndStroke));
    const bool is_reversed = degrees < -45 || degrees > 135;
    RedirectionStroke redirection;
    EXPECT_EQ(redirection.Run(ink), is_reversed) << degrees;
    // The angle is measured on the copy, whose whole coordinates from about 0 to 100 make it
    // differ a little from the one drawn.
    EXPECT_NEAR(redirection.GetReverseStrokeAngle(), is_reversed ? degrees : 0, 2);
  }
}

}  // namespace
}  // namespace kavrin::hwr
