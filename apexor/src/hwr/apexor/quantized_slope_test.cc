/*
 * Checks the direction codes of short strokes, including a single point and a repeated one, which
 * gets 0.
 */
#include "hwr/apexor/quantized_slope.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

TEST(QuantizedSlope, LabelsEveryPoint) {
  const struct {
    const char* points;
    const char* codes;
  } cases[] = {
      {"10,10 20,10 20,0 10,0 10,10", "0 0 2 4 6"},
      {"10,10 20,0 10,10 20,20 10,10", "0 1 5 7 3"},
      {"7,7", "0"},
      {"7,7 7,9 7,9", "0 6 0"},
  };
  Context context(2, 1);
  for (const auto& c : cases) {
    // The same stroke twice: codes must start afresh at the second one. The second run must
    // replace the codes of the first.
    Ink ink = ReadInk(std::string(c.points) + "|" + c.points);
    for (int run = 0; run < 2; ++run) {
      EXPECT_EQ(QuantizedSlope(&context).Run(&ink), kSuccess);
      EXPECT_EQ(Write(ink.m_strokes[run].m_slopes), c.codes) << c.points;
    }
  }
}

}  // namespace
}  // namespace SCRB
