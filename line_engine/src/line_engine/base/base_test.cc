/*
 * Checks the integer helpers at their edges: squares and the numbers just below them, the largest
 * input, very short and diagonal vectors, and directions on an axis or a diagonal.
 */
#include "line_engine/base.h"

#include <gtest/gtest.h>

namespace line_engine {
namespace {

TEST(Base, Arithmetic) {
  EXPECT_EQ(SquareRoot(-1), 0);
  for (const int root : {1, 2, 3, 300, 32767, 46340}) {
    EXPECT_EQ(SquareRoot(root * root), root);
    EXPECT_EQ(SquareRoot(root * root - 1), root - 1);
  }
  EXPECT_EQ(SquareRoot(INT32_MAX), 46340);
  EXPECT_EQ(VectorLength(3, 4), 5);
  EXPECT_EQ(VectorLength(2, -1), 2);
  EXPECT_EQ(VectorLength(-10, 10), 13);
  // Turn counts forward past the end, 6 to 7 to 0 to 1; Angle takes the shorter way, 2 rather than
  // 6.
  EXPECT_EQ(Turn(6, 1, 8), 3);
  EXPECT_EQ(Angle(1, 7, 8), 2);
}

TEST(Base, Direction) {
  // {100, -1} lies just before the full turn and has to give 0, not 8.
  const struct {
    int dx;
    int dy;
    int steps;
    int direction;
  } cases[] = {{1, 2, 8, 1},    {-3, 0, 16, 8}, {5, -5, 32, 28},  {0, 0, 256, 0}, {100, -1, 8, 0},
               {0, 7, 256, 64}, {0, -7, 8, 6},  {-4, -4, 16, 10}, {-9, 1, 8, 4},  {-9, -1, 8, 4}};
  for (const auto& c : cases) {
    EXPECT_EQ(Direction(c.dx, c.dy, c.steps), c.direction) << c.dx << ',' << c.dy << " of " << c.steps;
  }
}

}  // namespace
}  // namespace line_engine
