/*
 * Loads the C math library and one that doesn't exist, and checks both the results and the lines
 * logged on failure.
 */
#include "porting/loader.h"

#include <gtest/gtest.h>

#include "support/log_recorder.h"

namespace kavrin {
namespace {

TEST(LoaderTest, FindsSymbolsAndLogsWhatIsMissing) {
  support::LogRecorder log;
  EXPECT_EQ(Loader::LoadLibrary("/no/such.so"), nullptr);
  EXPECT_EQ(log.Count("LoadLibrary: open error : /no/such.so: "), 1);
  EXPECT_EQ(log.Count(", path : /no/such.so"), 1);

  void* library = Loader::LoadLibrary("libm.so.6");
  ASSERT_NE(library, nullptr);
  EXPECT_NE(Loader::FindSymbol(library, "cos"), nullptr);
  // Drops the earlier lines, so that the count below covers the failed lookup alone.
  log.Clear();
  EXPECT_EQ(Loader::FindSymbol(library, "no_such_name"), nullptr);
  EXPECT_EQ(log.lines().size(), 1u);
  EXPECT_TRUE(log.Has("FindSymbol: dlerror() = "));
  Loader::Release(library);
  Loader::Release(nullptr);
}

}  // namespace
}  // namespace kavrin
