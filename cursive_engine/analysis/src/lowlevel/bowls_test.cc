/*
 * Draws each pen trace into a fresh list and has Extr add the turning points of the y family,
 * which Circle needs. The growth of the list then shows the result: two elements for a closed
 * bowl, none for a wide u.
 */
#include "lowlevel/bowls.h"

#include <gtest/gtest.h>

#include "lowlevel/extrema.h"
#include "lowlevel/test_list.h"
#include "lowlevel/test_pen.h"

namespace lowlevel {
namespace {

TEST(BowlsTest, AreClosed) {
  const struct {
    const char* name;
    Pen pen;
    int pairs;
  } kCases[] = {
      {"an open a", Pen(150, 10140).Arc(125, 10174, 28, 40, -50, -320).To(150, 10146).To(152, 10214), 1},
      {"a wide u", Pen(100, 10134).Arc(140, 10174, 40, 40, 180, 0).To(180, 10134).To(182, 10214), 0},
  };
  for (const auto& [name, pen, pairs] : kCases) {
    TestList list;
    list.Stroke(pen);
    ASSERT_EQ(Extr(&list.low, 8, kNone, kNone, kNone, 0, kFamilyY), 0);
    const int before = list.low.specl_len;
    EXPECT_EQ(Circle(&list.low), 0);
    EXPECT_EQ(list.low.specl_len - before, 2 * pairs) << name << ": " << list.Text();
  }
}

}  // namespace
}  // namespace lowlevel
