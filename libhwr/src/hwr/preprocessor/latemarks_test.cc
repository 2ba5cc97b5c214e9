/*
 * Runs LateMarks on small drawings of stems, dots and bars and compares the order of the strokes
 * afterwards. Cases where a stroke moves stand beside cases where it must stay.
 */
#include "hwr/preprocessor/latemarks.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

// The bar of the H has its middle at 20, as far from the stem at 0 as from the one at 40. The
// search goes backwards and takes only a nearer stroke, so the bar stays behind the second stem.
TEST(LateMarks, GoBehindTheirLetter) {
  // Stems 60 high, 50 apart.
  const struct {
    const char* name;
    const char* ink;
    const char* out;
  } cases[] = {
      {"an i at once", "0,20 0,60 | 0,0 0,1 | 50,0 50,60 |", "0,20 0,60 | 0,0 0,1 | 50,0 50,60 |"},
      {"a dot after the word", "0,20 0,60 | 50,0 50,60 | 100,0 100,60 | 3,0 3,1 |",
       "0,20 0,60 | 3,0 3,1 | 50,0 50,60 | 100,0 100,60 |"},
      {"a bar, then a dot", "0,0 0,60 | 50,20 50,60 | 100,0 100,60 | -15,20 15,20 | 48,0 48,1 |",
       "0,0 0,60 | -15,20 15,20 | 50,20 50,60 | 48,0 48,1 | 100,0 100,60 |"},
      {"the bar of an H", "0,0 0,60 | 40,0 40,60 | 0,30 40,30 |", "0,0 0,60 | 40,0 40,60 | 0,30 40,30 |"},
      {"an open stroke", "0,20 0,60 | 50,0 50,60 | 100,0 100,60 | 3,0 3,1",
       "0,20 0,60 | 50,0 50,60 | 100,0 100,60 | 3,0 3,1"},
  };
  for (const auto& c : cases) {
    Trace ink = Ink(c.ink);
    EXPECT_EQ(LateMarks().Run(ink), kSuccess);
    EXPECT_EQ(Text(ink), c.out) << c.name;
  }
}

}  // namespace
}  // namespace kavrin::hwr
