/*
 * Checks the length and text that KLIB_snprintf gives for conversions, pieces that don't fit and a
 * null buffer.
 */
#include "common/klib.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

TEST(Klib, EndsBeforeWhatDoesNotFit) {
  char buffer[64];
  const char* volatile none = nullptr;
  EXPECT_EQ(KLIB_snprintf(buffer, 64, "x=%5d, y=%s", 42, "ab"), 10);
  EXPECT_STREQ(buffer, "x=42, y=ab");
  // Behind abc 5 bytes are left, but defgh needs 6 with its closing 0.
  EXPECT_EQ(KLIB_snprintf(buffer, 8, "abc%s", "defgh"), 3);
  EXPECT_STREQ(buffer, "abc");
  EXPECT_EQ(KLIB_snprintf(buffer, 64, "%d %x %X %s%%", -2147483647 - 1, 255, 48879, none), 25);
  EXPECT_STREQ(buffer, "-2147483648 ff BEEF null%");
  EXPECT_EQ(KLIB_snprintf(buffer, 3, "%s", "abc"), 0);
  EXPECT_STREQ(buffer, "");
  EXPECT_EQ(KLIB_snprintf(nullptr, 3, "abc"), 0);
}

}  // namespace
}  // namespace umber
