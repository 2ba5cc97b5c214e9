#pragma once

#include <cstdint>
#include <cstdio>

#include "porting/types.h"

// Writes one line to the log: source path, line and function, then the formatted message. The level is an enumerator of
// kavrin::Debug::LogLevel, the format a plain literal; %s takes narrow strings. The dead printf lets the compiler check
// the arguments.
#define KAVRIN_LOG(level, format, ...)                                                                     \
  do {                                                                                                     \
    if (false) std::printf(format __VA_OPT__(, ) __VA_ARGS__);                                             \
    if (::kavrin::Debug::Enabled(::kavrin::Debug::level)) {                                                \
      ::kavrin::Debug::GetLogInfo() = {KAVRIN_WIDE(__FILE__), __LINE__, __func__, ::kavrin::Debug::level}; \
      ::kavrin::Debug::Log(KAVRIN_WIDE(format) __VA_OPT__(, ) __VA_ARGS__);                                \
    }                                                                                                      \
  } while (false)

// Logs a result code as an error and gives it back: `return KAVRIN_FAIL(kavrin::kOutOfMemory);`
#define KAVRIN_FAIL(code) \
  ::kavrin::Debug::LogCode(::kavrin::Debug::kError, KAVRIN_WIDE(__FILE__), __LINE__, __func__, (code))

#define KAVRIN_WIDE_(text) u##text
#define KAVRIN_WIDE(text) KAVRIN_WIDE_(text)

namespace kavrin {

// The library's one diagnostic channel, written to the Android log under the tag "KAVRIN". A process-wide level decides
// what is written; at the start nothing is. Modules use the macros above.
class Debug {
 public:
  enum LogLevel : int32_t { kError = 0, kWarning = 1, kInfo = 2, kDebug = 3 };

  // Where the next message comes from. Filled right before each call of Log or LogPrintf; one record per thread.
  struct LogInfo {
    const WideChar* file;
    int32_t line;
    const char* function;
    LogLevel level;
  };
  static LogInfo& GetLogInfo();

  // Messages up to this level are written; -1 writes none.
  static int32_t level();
  static void set_level(int32_t level);
  static bool Enabled(LogLevel level) { return level <= Debug::level(); }

  // "path(line) function: message", from the record and the format.
  static void Log(const WideChar* format, ...);
  // The message alone.
  static void LogPrintf(const WideChar* format, ...);
  static Result LogCode(LogLevel level, const WideChar* file, int line, const char* function, Result code);

  // A stopwatch of processor time, one for the process.
  static int64_t Clock();
  static constexpr int64_t ClockPrecision() { return 1000000; }
  static void Tic();
  static void Toc();

  // Ends the process with an assertion report.
  [[noreturn]] static void DebugBreak();

  static int32_t ReportMemoryUsage();
  // Peak and current heap use in bytes; nothing measures them, so both stay 0.
  static int32_t memory_metrics_[2];
};

// The Android priority of a level.
int ConvertLevel(int32_t level);

}  // namespace kavrin
