/*
 * Resamples inks from a table at given rates and compares the result code, the ink and the forward
 * map as text. Refused input must keep its ink and leave an empty map, although the same object
 * has mapped another ink just before.
 */
#include "hwr/preprocessor/normalizetimespace_with_known_baseline.h"

#include <gtest/gtest.h>

#include <cmath>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

TEST(NormalizeTimeSpaceKnownBaseline, SpacesPointsByTheGivenRate) {
  constexpr char kLine[] = "0,0 40,0 100,0 |";
  const struct {
    // 100.9 gives the points of 100, and 0.9 is refused: the fraction doesn't count.
    double rate;
    const char* ink;
    uint32_t result;
    const char* out;
    // For each input point its output point: 40 lies 3.2 steps of 12.5 along the line and maps to
    // 3, at 38.
    const char* forward;
  } cases[] = {
      {100, kLine, 0, "0,0 13,0 25,0 38,0 50,0 63,0 75,0 88,0 100,0 |", "0 3 8"},
      {100.9, kLine, 0, "0,0 13,0 25,0 38,0 50,0 63,0 75,0 88,0 100,0 |", "0 3 8"},
      {2147483647, kLine, 0, "0,0 100,0 |", "0 0 1"},
      {100, "5,5 | 6,6 |", 1, "5,5 | 6,6 |", ""},
      {100, "", 1, "", ""},
      {0.9, kLine, 1, kLine, ""},
      {-100, kLine, 1, kLine, ""},
      {2147483648, kLine, 1, kLine, ""},
      {std::nan(""), kLine, 1, kLine, ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.ink << " at " << c.rate);
    NormalizeTimeSpaceKnownBaseline normalize;
    // What an earlier run left must not stay.
    Trace earlier = Ink("7,7 |");
    EXPECT_EQ(normalize.Run(earlier), kSuccess);
    Trace ink = Ink(c.ink);
    EXPECT_EQ(normalize.Run(ink, c.rate), c.result);
    EXPECT_EQ(Text(ink), c.out);
    EXPECT_EQ(Text(normalize.GetPointMaps().forward), c.forward);
  }
}

}  // namespace
}  // namespace kavrin::hwr
