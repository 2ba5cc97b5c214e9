#include "hwr/apexor/shirorekha.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

TEST(RemoveShirorekha, TurnsTheHeadLineIntoAShape) {
  const struct {
    const char* ink;
    const char* result;
  } cases[] = {
      {"0,0 100,4|50,0 50,90", "50,0 50,90 line:0,2 100,2"},
      {"0,0 100,0", "0,0 100,0"},                                  // the only stroke
      {"50,0 50,90|0,90 100,90", "50,0 50,90|0,90 100,90"},        // the lowest stroke
      {"50,0 50,90|0,0 100,40", "50,0 50,90|0,0 100,40"},          // steep
      {"50,0 50,90|0,0 50,40 90,0", "50,0 50,90|0,0 50,40 90,0"},  // bent
      // Of two lines, the longer one, or the straighter one when their lengths are close.
      {"0,20 70,20|0,0 50,10 100,0|50,0 50,90", "0,20 70,20|50,0 50,90 line:0,5 100,5"},
      {"0,0 50,10 100,0|0,20 90,20|50,0 50,90", "0,0 50,10 100,0|50,0 50,90 line:0,20 90,20"},
      {"0,20 90,20|0,0 100,0|50,0 50,90", "0,20 90,20|50,0 50,90 line:0,0 100,0"},
  };
  Context context(2, 1);
  for (const auto& c : cases) {
    Ink ink = ReadInk(c.ink);
    EXPECT_EQ(RemoveShirorekha(&context).Run(&ink), kSuccess);
    EXPECT_EQ(Write(ink), c.result) << c.ink;
  }
}

TEST(ResizeShirorekha, ShrinksAWideHeadLine) {
  const struct {
    const char* ink;
    const char* result;
  } cases[] = {
      {"0,0 50,0 100,0|20,0 20,90 60,90", "20,0 40,0 60,0|20,0 20,90 60,90"},
      {"30,0 50,0|0,0 0,90 100,90", "30,0 50,0|0,0 0,90 100,90"},  // narrower than the rest
      {"0,0 100,0", "0,0 100,0"},
      {"0,0 100,50|20,0 20,90 60,90", "0,0 100,50|20,0 20,90 60,90"},  // steep
      // Bent along the top edge: its fitted line starts above the edge.
      {"0,0 10,0 20,0 30,0 40,0 50,0 60,0 70,0 80,5 90,8 100,10|20,0 20,90 60,90",
       "20,0 24,0 28,0 32,0 36,0 40,0 44,0 48,0 52,2 56,3 60,4|20,0 20,90 60,90"},
  };
  Context context(2, 1);
  for (const auto& c : cases) {
    Ink ink = ReadInk(c.ink);
    EXPECT_EQ(ResizeShirorekha(&context).Run(&ink), kSuccess);
    EXPECT_EQ(Write(ink), c.result) << c.ink;
  }
}

TEST(ResizeShirorekha, TakesALineOfManyPoints) {
  std::string line;  // rises 10 in 100
  for (int i = 0; i <= 50; ++i) line += std::to_string(2 * i) + "," + std::to_string(10 - i / 5) + " ";
  Context context(2, 1);
  Ink ink = ReadInk(line + "|20,0 20,90 60,90");
  EXPECT_EQ(ResizeShirorekha(&context).Run(&ink), kSuccess);
  EXPECT_EQ(Write(ink.m_strokes[0].m_points.front()), "20,4");
  EXPECT_EQ(Write(ink.m_strokes[0].m_points.back()), "60,0");
}

}  // namespace
}  // namespace SCRB
