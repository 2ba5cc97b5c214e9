/*
 * Checks the level filter, priority and exact text of log lines, which a LogRecorder captures for
 * reading back. Further cases cover overlong lines, stray conversions, logging without heap, the
 * stopwatch and the deliberate abort.
 */
#include "porting/library/debug.h"

#include <gmock/gmock.h>

#include <string>

#include "porting/memory.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin {
namespace {

TEST(DebugTest, WritesUpToTheLevelWithTheLevelsPriority) {
  // Holds only while tests run earlier in the process leave the level at its initial value.
  EXPECT_EQ(Debug::level(), -1);
  const int kPriorities[] = {6, 5, 4, 3};
  // At level 1, for example, messages 0 and 1 appear with priorities 6 and 5, while 2 and 3 are
  // dropped.
  for (int level = -1; level < 4; ++level) {
    support::LogRecorder log(static_cast<Debug::LogLevel>(level));
    for (int message = 0; message < 4; ++message) {
      const auto of = static_cast<Debug::LogLevel>(message);
      EXPECT_EQ(Debug::LogCode(of, u"a.cc", 12, "Run", Result{9}), 9u);
      ASSERT_EQ(static_cast<int>(log.lines().size()), message <= level ? 1 : 0) << level << ' ' << message;
      if (message <= level) {
        EXPECT_EQ(log.lines()[0].priority, kPriorities[message]);
        EXPECT_EQ(log.lines()[0].tag, "KAVRIN");
        EXPECT_EQ(log.lines()[0].text, "a.cc(12) Run: Error Code:0x00000009\n");
      }
      log.Clear();
    }
  }
  EXPECT_EQ(ConvertLevel(7), 1);
  EXPECT_EQ(ConvertLevel(-1), 1);
}

TEST(DebugTest, MacrosTellWhereTheyStand) {
  support::LogRecorder log;
  // The macro has to stay on the very next line, or the expected number is wrong.
  const int line = __LINE__ + 1;
  KAVRIN_LOG(kInfo, "%s is %d", "a", 5);
  EXPECT_EQ(log.lines().at(0).text,
            "libport/src/porting/android/debug_test.cc(" + std::to_string(line) + ") TestBody: a is 5");
}

TEST(DebugTest, BuildsTheLineFromAnyPathAndFormat) {
  // Fills all 1023 bytes by itself, which leaves no room for position or message.
  const std::u16string long_path(2000, u'p');
  // With 1028 units this is too long to be used as a format, so it is logged as text and its
  // conversions never run. The prefix takes 11 bytes, which leaves 1012 for the f's.
  const std::u16string long_format = std::u16string(1022, u'f') + u"%s%s%n";
  const struct {
    const WideChar* file;
    const WideChar* format;
    std::string text;
  } kCases[] = {
      {u"a.cc", u"\uAC00 %s", "a.cc(1) F: \xB0\xA1 x"},
      {u"/%s%n/%", u"%s%%", "/%s%n/%(1) F: x%"},
      {long_path.c_str(), u"%s", std::string(1023, 'p')},
      {u"a.cc", long_format.c_str(), "a.cc(1) F: " + std::string(1023 - 11, 'f')},
  };
  for (const auto& c : kCases) {
    support::LogRecorder log;
    Debug::GetLogInfo() = {c.file, 1, "F", Debug::kError};
    Debug::Log(c.format, "x");
    EXPECT_EQ(log.lines().at(0).text, c.text);
  }
}

TEST(DebugTest, NeedsNoHeap) {
  support::LogRecorder log;
  support::FailingAllocator exhausted(1, true);
  KAVRIN_LOG(kError, "still %s", "here");
  EXPECT_TRUE(log.Has("still here"));
  // Stays false only if logging never asked for memory.
  EXPECT_FALSE(exhausted.failed());
}

TEST(DebugTest, MeasuresProcessorTime) {
  support::LogRecorder log;
  Debug::Tic();
  const int64_t start = Debug::Clock();
  // Spins instead of sleeping, since the clock counts processor time. A fiftieth of a second is
  // the 0.02 expected below.
  while (Debug::Clock() - start < Debug::ClockPrecision() / 50) {
  }
  Debug::Toc();
  EXPECT_THAT(log.lines().at(0).text, testing::MatchesRegex("Elapsed time is 0\\.[0-9]{8}\n"));
  // Skips the 16 characters of "Elapsed time is " to reach the number.
  EXPECT_GE(std::stod(log.lines()[0].text.substr(16)), 0.02);

  Debug::ReportMemoryUsage();
  EXPECT_TRUE(log.Has("ReportMemoryUsage: Memory: current: 0, peak: 0\n"));
}

// The pattern matches the assert's message, which names the function and the failed expression.
TEST(DebugDeathTest, BreakEndsTheProcess) { EXPECT_DEATH(Debug::DebugBreak(), "DebugBreak.*false"); }

}  // namespace
}  // namespace kavrin
