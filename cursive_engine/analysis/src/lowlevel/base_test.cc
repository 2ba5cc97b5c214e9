/*
 * Checks the roots, the limit on block sizes and the character conversions, mostly at the edges of
 * their ranges.
 */
#include "lowlevel/base.h"

#include <gtest/gtest.h>

#include <cmath>

namespace lowlevel {
namespace {

TEST(BaseTest, Roots) {
  for (int n = 0; n < 65536; ++n) ASSERT_EQ(HWRMathISqrt(n), std::lround(std::sqrt(n))) << n;
  EXPECT_EQ(HWRMathILSqrt(40000), 200);
  EXPECT_EQ(HWRMathILSqrt(int64_t{1} << 40), 32767);
  EXPECT_EQ(HWRMathILSqrt(-1), 0);
}

TEST(BaseTest, Blocks) {
  // Rounding up to four adds at most 3, so this size still fits.
  void* largest = HWRMemoryAlloc(kMaxBlock - 3);
  EXPECT_NE(largest, nullptr);
  HWRMemoryFree(largest);
  EXPECT_EQ(HWRMemoryAlloc(kMaxBlock + 1), nullptr);
}

TEST(BaseTest, Characters) {
  EXPECT_EQ(ToLower(0xDF), 0xFF);
  EXPECT_EQ(ToUpper(0xFF), 0x9F);
  EXPECT_EQ(ToUpper('a'), 'A');
  EXPECT_EQ(ToUpper(0xF7), 0xF7);
  // Languages 0, 14 and -1 have no row and give 0, while the ASCII letter passes even with 14.
  // 0xBF shows both the semicolon and the table's own code.
  const struct {
    int code;
    int language;
    int result;
  } kCases[] = {{0xE9, 1, 0x65}, {0xE8, 2, 0x8E}, {0xE9, 0, 0},    {0xE9, 14, 0},   {0xE9, -1, 0},
                {0xBF, 3, 0x3B}, {0xBF, 8, 0x6A}, {0x80, 9, 0x45}, {0xF8, 7, 0xC0}, {'e', 14, 'e'}};
  for (const auto& [code, language, result] : kCases)
    EXPECT_EQ(OSToRec(code, language), result) << code << " " << language;
}

}  // namespace
}  // namespace lowlevel
