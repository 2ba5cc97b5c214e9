/*
 * Runs LateStrokes on boxes and small strokes and compares their order afterwards. The cases cover
 * strokes that move back, strokes that follow a moved one, and strokes that must keep their place.
 */
#include "hwr/preprocessor/latestrokes.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

// In "a word in front" the box at 0 lies more than half a character left of all others and goes to
// the start of the line; the box at 150 then goes right behind it. In "another line" the first
// line reaches down to about 100, and a top of 150 is more than a sixth of a character below that,
// so a new line starts there.
TEST(LateStrokes, GoToTheirPlace) {
  // Boxes of 100 units side by side, and strokes beside, over and under them.
  const struct {
    const char* name;
    const char* ink;
    const char* out;
  } cases[] = {
      {"a line", "0,0 100,100 | 150,0 250,100 | 300,0 400,100 |", "0,0 100,100 | 150,0 250,100 | 300,0 400,100 |"},
      {"a bar through the first", "0,0 100,100 | 150,0 250,100 | 300,0 400,100 | 10,50 90,50 |",
       "0,0 100,100 | 10,50 90,50 | 150,0 250,100 | 300,0 400,100 |"},
      {"two marks above, then the line goes on",
       "0,0 100,100 | 150,0 250,100 | 300,0 400,100 | 40,-30 60,-20 | 190,-30 210,-20 | 450,0 550,100 |",
       "0,0 100,100 | 40,-30 60,-20 | 150,0 250,100 | 190,-30 210,-20 | 300,0 400,100 | 450,0 550,100 |"},
      {"a word in front", "300,0 400,100 | 450,0 550,100 | 0,0 100,100 | 150,0 250,100 |",
       "0,0 100,100 | 150,0 250,100 | 300,0 400,100 | 450,0 550,100 |"},
      {"another line", "0,0 100,100 | 150,0 250,100 | 300,0 400,100 | 0,150 100,250 | 150,150 250,250 |",
       "0,0 100,100 | 150,0 250,100 | 300,0 400,100 | 0,150 100,250 | 150,150 250,250 |"},
      {"strokes of one character", "50,0 50,100 | 20,40 0,80 | 80,40 100,80 |",
       "50,0 50,100 | 20,40 0,80 | 80,40 100,80 |"},
      {"an open stroke", "300,0 400,100 | 0,0 100,100", "300,0 400,100 | 0,0 100,100"},
  };
  for (const auto& c : cases) {
    Trace ink = Ink(c.ink);
    EXPECT_EQ(LateStrokes().Run(ink), kSuccess);
    EXPECT_EQ(Text(ink), c.out) << c.name;
  }
}

}  // namespace
}  // namespace kavrin::hwr
