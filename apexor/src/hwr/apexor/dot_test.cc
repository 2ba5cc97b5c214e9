#include "hwr/apexor/dot.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

TEST(FindDot, TurnsTinyStrokesIntoShapes) {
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
  for (const auto& c : cases) {
    Context context(2, 1);
    if (c.hasArea) context.SetBound(0, 0, 1000, 1000);
    Ink ink = ReadInk(c.ink);
    ink.m_box = c.box;
    EXPECT_EQ(FindDot(&context).Run(&ink), kSuccess);
    EXPECT_EQ(Write(ink), c.found) << c.ink;
  }
}

TEST(RemoveDot, DropsTinyStrokes) {
  Context context(2, 1);
  Ink ink = ReadInk("0,0 9,9|0,0 90,0|5,5");
  EXPECT_EQ(RemoveDot(&context).Run(&ink), kSuccess);
  EXPECT_EQ(Write(ink), "0,0 90,0");
}

}  // namespace
}  // namespace SCRB
