/*
 * Logs from two threads at once and checks that neither picks up the other's function or code.
 */
#include <gtest/gtest.h>

#include <thread>

#include "porting/library/debug.h"
#include "support/log_recorder.h"

namespace kavrin {
namespace {

TEST(DebugTest, ThreadsKeepTheirLinesApart) {
  support::LogRecorder log;
  const auto write = [](const char* function, Result code) {
    for (int i = 0; i < 200; ++i) (void)Debug::LogCode(Debug::kError, u"a.cc", 1, function, code);
  };
  std::thread other(write, "B", Result{2});
  write("A", Result{1});
  other.join();
  // A shared LogInfo could pair A with code 2 and lower this count.
  EXPECT_EQ(log.Count("A: Error Code:0x00000001"), 200);
  EXPECT_EQ(log.Count("B: Error Code:0x00000002"), 200);
}

}  // namespace
}  // namespace kavrin
