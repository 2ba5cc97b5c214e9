/*
 * Checks that the accent meant by each small ink is the one that JudgeAccent finds cheapest.
 */
#include "hwr/recognizer/apexor/accentshape.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

// The letter with its mark is 100 high.
TEST(AccentShape, TellsAccents) {
  // For the double acute the strokes are 20 high and 16 apart, which makes a length of 125: no
  // cost, while a diaeresis costs 5 * (125 - 60) = 325.
  const struct {
    const char* ink;
    Accent accent;
  } cases[] = {
      {"30,0 15,20 |", kAcute},
      {"15,20 30,0 |", kAcute},
      {"0,0 20,15 |", kGrave},
      {"0,15 12,0 24,15 |", kCircumflex},
      {"0,15 12,0 | 12,0 24,15 |", kCircumflex},
      {"0,0 12,15 24,0 |", kCaron},
      {"0,0 5,9 12,12 19,9 24,0 |", kBreve},
      {"0,8 8,3 18,9 28,4 |", kTilde},
      {"0,5 30,6 |", kMacron},
      {"10,0 2,8 10,16 18,8 10,0 |", kRing},
      {"0,5 8,0 14,6 6,15 6,24 |", kHookAbove},
      {"5,5 |", kDotAbove},
      {"0,5 2,7 | 25,5 26,7 |", kDiaeresis},
      {"25,5 26,7 | 0,5 2,7 |", kDiaeresis},
      {"10,0 2,20 | 26,0 18,20 |", kDoubleAcute},
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    const Segment strokes(trace, Trace::kEndStroke);
    const AccentCosts costs = JudgeAccent({strokes.begin(), strokes.size()}, 100);
    // The place in the array is the accent's own number; of equal costs the first would win.
    EXPECT_EQ(std::min_element(costs.begin(), costs.end()) - costs.begin(), c.accent) << c.ink;
  }
}

}  // namespace
}  // namespace kavrin::hwr
