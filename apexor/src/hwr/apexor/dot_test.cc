/*
 * Checks which strokes count as dots, right at the size limits, and where their centres end up.
 */
#include "hwr/apexor/dot.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

TEST(FindDot, TurnsTinyStrokesIntoShapes) {
  // With a dot size of 10, a box of 9 by 4 becomes a dot at 40 + 4, 10 + 2, while one 10 wide
  // stays a stroke. A lone stroke's box in the writing area must be smaller than 10 / 3 = 3: a
  // side of 2 passes, 3 doesn't.
  const struct {
    const char* ink;
    bool hasArea;
    tagRect box;  // within the writing area
    const char* found;
  } cases[] = {
      {"40,10 49,14|0,0 0,90|7,7", false, {}, "0,0 0,90 dot:44,12 dot:7,7"},
      {"40,10 50,12|0,0 0,90", false, {}, "40,10 50,12|0,0 0,90"},
      {"40,10 49,14", false, {}, "dot:44,12"},
      // A lone dot, blown up by size normalisation.
      {"0,0 100,100", true, {10, 20, 12, 22}, "dot:11,21"},
      {"0,0 100,100", true, {10, 20, 13, 21}, "0,0 100,100"},
      {"0,0 100,100|0,0 90,90", true, {10, 20, 12, 22}, "0,0 100,100|0,0 90,90"},
  };
  const auto find = [](const char* text, bool hasArea, const tagRect& box, const char* written) {
    Context context(2, 1);
    if (hasArea) context.SetBound(0, 0, 1000, 1000);
    Ink ink = ReadInk(text);
    // The size as written counts too: 12 is still tiny, 13 in the last call isn't.
    ink.m_rawStrokes = ReadInk(written).m_strokes;
    ink.m_box = box;
    EXPECT_EQ(FindDot(&context).Run(&ink), kSuccess);
    return Write(ink);
  };
  for (const auto& c : cases) EXPECT_EQ(find(c.ink, c.hasArea, c.box, "500,500 510,512"), c.found) << c.ink;
  // A letter on a full screen.
  EXPECT_EQ(find("0,0 100,100", true, {10, 20, 12, 22}, "500,500 513,512"), "0,0 100,100");
}

TEST(RemoveDot, DropsTinyStrokes) {
  Context context(2, 1);
  Ink ink = ReadInk("0,0 9,9|0,0 90,0|5,5");
  EXPECT_EQ(RemoveDot(&context).Run(&ink), kSuccess);
  EXPECT_EQ(Write(ink), "0,0 90,0");
}

}  // namespace
}  // namespace SCRB
