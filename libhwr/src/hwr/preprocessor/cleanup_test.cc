/*
 * Runs CleanUp on ink written as text and compares the answer and the ink's text afterwards with
 * what is expected. One table goes through the modes alone and combined, and a second test looks
 * at the mapper that a Run leaves behind.
 */
#include "hwr/preprocessor/cleanup.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

// The last case needs the steps in their order: the duplicates go, the box moves to (1, 1), the
// second of the two marks in a row replaces the first, and then the dot goes behind the longer
// stroke. If dots were handled before marks, they would meet an empty stroke.
TEST(CleanUp, TidiesByMode) {
  const struct {
    int32_t mode;
    const char* ink;
    // 2 stands for kInvalidArgument, which Run also answers where RemoveFirstDot by itself says
    // kFailed, as for three dots.
    uint32_t result;
    const char* out;
  } cases[] = {
      {0x1, "1,1 1,1,5 2,2 2,2 2,2 3,3 | 3,3 |", 0, "1,1 2,2 3,3 | 3,3 |"},
      {0x2, "40,20 90,-5 | 41,0 |8", 0, "1,26 51,1 | 2,6 |8"},
      {0x8, "1,1 | |8 |16 1,1 2,2", 0, "1,1 |16 1,1 2,2 |"},
      {0x8, "| 1,1 |", 0, "| 1,1 |"},
      {0xf, "", 2, ""},
      {0xf, "| |", 2, "| |"},

      {0x4, "1,1 | 2,2 |8 3,3 4,4 | 5,5 6,6 |", 0, "3,3 4,4 | 1,1 | 2,2 |8 5,5 6,6 |"},
      {0x4, "1,1 | 2,2 3,3 4,4 |", 0, "2,2 3,3 4,4 | 1,1 |"},
      {0x4, "1,1 2,2 | 3,3 |", 0, "1,1 2,2 | 3,3 |"},
      {0x4, "1,1 | 2,2 | 3,3 |", 2, "1,1 | 2,2 | 3,3 |"},
      {0x4, "1,1", 2, "1,1"},
      // A last stroke that no mark closes comes whole, and strokes without points don't count.
      {0x4, "1,1 | 2,2 3,3", 0, "2,2 3,3 | 1,1 |"},
      {0x4, "1,1 | | 2,2 3,3 |", 0, "2,2 3,3 | 1,1 | |"},

      {0xf, "5,5 5,5 | | 6,6 6,6 7,9 |", 0, "2,2 3,5 | 1,1 |"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << "mode " << c.mode << " on " << c.ink);
    CleanUp clean_up;
    clean_up.mode = c.mode;
    Trace ink = Ink(c.ink);
    EXPECT_EQ(clean_up.Run(ink), c.result);
    EXPECT_EQ(Text(ink), c.out);
  }
}

TEST(CleanUp, MapsRemovedPoints) {
  CleanUp clean_up;
  Trace ink = Ink("1,1 1,1 2,2 | 2,2 |");
  EXPECT_EQ(clean_up.Run(ink), kSuccess);
  // The second point repeats the first and has no target, so later points move up by one. Marks
  // aren't counted, and the 2,2 behind the mark stays because it begins a stroke.
  EXPECT_EQ(Text(clean_up.mapper.forward()), "0 - 1 2");
}

}  // namespace
}  // namespace kavrin::hwr
