/*
 * Pins down the integer results of the math functions, in particular where they cut, round,
 * saturate or wrap.
 */
#include "porting/math.h"

#include <gtest/gtest.h>

namespace kavrin {
namespace {

constexpr int32_t kMin = INT32_MIN;
constexpr int32_t kMax = INT32_MAX;

TEST(MathTest, CutsAnglesToWholeDegrees) {
  // The arguments are y, then x. 26.57 degrees becomes 26 and -26.57 becomes -26: the cut goes
  // towards zero.
  const struct {
    int y, x, degrees;
  } kCases[] = {{1, 1, 45}, {0, -1, 180}, {-1, -1, -135}, {1, 0, 90}, {0, 0, 0}, {1, 2, 26}, {-1, 2, -26}};
  for (const auto& c : kCases) EXPECT_EQ(Math::Atan2(c.y, c.x), c.degrees) << c.y << ' ' << c.x;
}

TEST(MathTest, GivesThousandthsOfFunctionsOfDegrees) {
  // 30 degrees gives 499 and not 500, as the computed sine lies just below a half and is cut.
  const struct {
    Float (*function)(int32_t);
    int degrees, value;
  } kCases[] = {
      {Math::Sin, 30, 499},    {Math::Sin, -30, -499}, {Math::Sin, 90, 1000},   {Math::Cos, 60, 500},
      {Math::Cos, 180, -1000}, {Math::Tan, 45, 999},   {Math::Tan, 135, -1000}, {Math::Tan, 90, kMax},
  };
  for (const auto& c : kCases) {
    const Float result = c.function(c.degrees);
    EXPECT_EQ(result.value, c.value) << c.degrees;
    EXPECT_EQ(result.scale, 1000);
  }
}

TEST(MathTest, RoundsLengthsAndRoots) {
  const struct { int a, b, length; } kLengths[] = {{3, 4, 5}, {1, 1, 1}, {-3, -4, 5}, {kMin, kMin, kMax}};
  for (const auto& c : kLengths) EXPECT_EQ(Math::Hypot(c.a, c.b), c.length) << c.a;
  // Roots go to the nearest: 2.83 gives 3, 1.41 gives 1. A negative number gives 0.
  const struct { int n, root; } kRoots[] = {{8, 3}, {2, 1}, {0, 0}, {-4, 0}, {kMax, 46341}};
  for (const auto& c : kRoots) EXPECT_EQ(Math::Sqrt(c.n), c.root) << c.n;
}

TEST(MathTest, CrossProductWraps) {
  EXPECT_EQ(Math::CrossProduct(1, 0, 0, 1, 0, 0), 1);
  EXPECT_EQ(Math::CrossProduct(0, 1, 1, 0, 0, 0), -1);
  // 65536 * 65537 is 2^32 + 65536, of which 32 bits keep 65536.
  EXPECT_EQ(Math::CrossProduct(65536, 0, 0, 65537, 0, 0), 65536);
  EXPECT_EQ(Math::CrossProduct(kMax, 0, 0, 1, kMin, 0), -1);
}

}  // namespace
}  // namespace kavrin
