/*
 * Sends short inks in text form through the cleanup and compares the result code and what remains.
 */
#include "hwr/apexor/cleanup_ink.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

TEST(CleanupInk, RemovesEmptyStrokesAndRepeatedPoints) {
  // The last 1,1 of the first ink stays because 2,2 lies before it: only neighbours count as
  // repeated.
  const struct {
    const char* ink;
    ResultCode result;
    const char* cleaned;
  } cases[] = {
      {"1,1 1,1 2,2 2,2 1,1", kSuccess, "1,1 2,2 1,1"},
      {"5,5 5,5 5,5|", kSuccess, "5,5"},
      {"1,1 2,2||3,3|", kSuccess, "1,1 2,2|3,3"},
      {" | ", kNoStrokes, ""},
  };
  Context context(2, 1);
  for (const auto& c : cases) {
    Ink ink = ReadInk(c.ink);
    EXPECT_EQ(CleanupInk(&context).Run(&ink), c.result) << c.ink;
    EXPECT_EQ(Write(ink), c.cleaned) << c.ink;
  }
}

}  // namespace
}  // namespace SCRB
