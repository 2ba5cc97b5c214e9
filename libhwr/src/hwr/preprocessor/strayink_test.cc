/*
 * Checks which strokes StrayInk takes out of small inks and which indexes it notes in the context.
 */
#include "hwr/preprocessor/strayink.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

TEST(StrayInk, RemovesDotsOnStrokes) {
  // In the i tapped twice, near is 56 / 20 = 2.8. The first dot is above the stem but 1.4 from the
  // second, and goes; the second has only the stem beside it, and stays. The colon is 8 high, so
  // near is 0.4 and neither dot reaches the other.
  const struct {
    const char* name;
    const char* ink;
    const char* out;
    const char* stray;
  } cases[] = {
      {"after a bowl", "0,0 0,60 40,60 40,0 | 40,50 | 39,52 40,53 | 80,0 80,60 |", "0,0 0,60 40,60 40,0 | 80,0 80,60 |",
       "1 2"},
      {"before it", "1,40 | 0,0 0,60 40,60 40,0 |", "0,0 0,60 40,60 40,0 |", "0"},
      {"the dot of an i, tapped twice", "0,20 0,60 | 0,4 | 1,5 |", "0,20 0,60 | 1,5 |", "1"},
      {"one that touches the stem", "0,2 0,60 | 0,0 |", "0,2 0,60 | 0,0 |", ""},
      {"a full stop", "0,0 0,60 40,60 | 50,60 |", "0,0 0,60 40,60 | 50,60 |", ""},
      {"a small colon", "5,0 | 5,8 |", "5,0 | 5,8 |", ""},
      {"marks without points", "| |", "| |", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Context context;
    Trace ink = Ink(c.ink);
    EXPECT_EQ(StrayInk(&context).Run(ink), kSuccess);
    EXPECT_EQ(Text(ink), c.out);
    std::string stray;
    for (const uint32_t stroke : context.stray_strokes) stray += (stray.empty() ? "" : " ") + std::to_string(stroke);
    EXPECT_EQ(stray, c.stray);
  }
}

}  // namespace
}  // namespace kavrin::hwr
