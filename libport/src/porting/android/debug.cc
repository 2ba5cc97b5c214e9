/*
 * Formats log messages into one fixed-size line and hands it to the Android log. File, line,
 * function and level travel in a LogInfo kept for each thread, which has to be filled before Log
 * or LogPrintf reads it; LogCode and Toc do both steps themselves. A message the process-wide
 * level doesn't admit is dropped before any formatting. Wide formats are narrowed to bytes first
 * and only then expanded by printf.
 */
#include "porting/library/debug.h"

#include <algorithm>
#include <atomic>
#include <cstdarg>
#include <cstdlib>
#include <ctime>

#include "cconv/korean.h"
#include "porting/android/log.h"
#include "porting/memory.h"

// DebugBreak stops optimised builds too.
#undef NDEBUG
#include <cassert>

namespace kavrin {
namespace {

constexpr char kTag[] = "KAVRIN";

// Lies below the lowest message level, 0, so nothing is logged until set_level raises it.
std::atomic<int32_t> process_level = -1;
std::atomic<int64_t> stopwatch = 0;

// Builds one line in fixed storage and cuts what doesn't fit. A failed allocation is logged through here, so nothing
// in this file may use the heap.
class Line {
 public:
  // Copies text as it stands, so a % in a path isn't taken for a conversion.
  void Add(const WideChar* text) {
    size_ += utility::korean::NarrowUnits(text, Memory::StrLen(text), text_ + size_, kSize - 1 - size_);
    text_[size_] = 0;
  }

  void Add(const char* format, va_list args) {
    const int length = Memory::SNPrintF(text_ + size_, kSize - size_, format, args);
    // A length beyond the room is cut: at size_ 1000 a length of 50 gives 1023, and later
    // additions find no room.
    if (length > 0) size_ = std::min(size_ + length, kSize - 1);
  }

  __attribute__((format(printf, 2, 3))) void AddFormat(const char* format, ...) {
    va_list args;
    va_start(args, format);
    Add(format, args);
    va_end(args);
  }

  void Add(const WideChar* format, va_list args) {
    const size_t length = Memory::StrLen(format);
    // A cut could split a conversion; so overlong formats, which nobody writes, stand as text.
    if (length >= kSize) return Add(format);
    // At two bytes a unit the longest accepted format, 1023 units, takes 2046 bytes and fits the
    // 2047 offered.
    char narrow[2 * kSize];
    narrow[utility::korean::NarrowUnits(format, length, narrow, sizeof(narrow) - 1)] = 0;
    Add(narrow, args);
  }

  // The text goes in as an argument, so a % left in it is printed, not interpreted.
  void Write(int32_t level) { Print(ConvertLevel(level), "%s", text_); }

 private:
  static constexpr size_t kSize = 1024;

  // The log takes only argument lists.
  static void Print(int priority, const char* format, ...) {
    va_list args;
    va_start(args, format);
    __android_log_vprint(priority, kTag, format, args);
    va_end(args);
  }

  char text_[kSize] = {};
  size_t size_ = 0;
};

}  // namespace

// Index 0 is reported as the peak, index 1 as the current use.
int32_t Debug::memory_metrics_[2] = {};

Debug::LogInfo& Debug::GetLogInfo() {
  static thread_local LogInfo info = {u"", 0, "", kError};
  return info;
}

int32_t Debug::level() { return process_level.load(std::memory_order_relaxed); }
void Debug::set_level(int32_t level) { process_level = level; }

void Debug::Log(const WideChar* format, ...) {
  const LogInfo info = GetLogInfo();
  if (!Enabled(info.level)) return;
  Line line;
  line.Add(info.file);
  line.AddFormat("(%d) %s: ", info.line, info.function);
  va_list args;
  va_start(args, format);
  line.Add(format, args);
  va_end(args);
  line.Write(info.level);
}

// Writes no position; of the LogInfo it uses the level alone.
void Debug::LogPrintf(const WideChar* format, ...) {
  const LogLevel level = GetLogInfo().level;
  if (!Enabled(level)) return;
  Line line;
  va_list args;
  va_start(args, format);
  line.Add(format, args);
  va_end(args);
  line.Write(level);
}

// The code comes back even when the level drops the message.
Result Debug::LogCode(LogLevel level, const WideChar* file, int line, const char* function, Result code) {
  GetLogInfo() = {file, line, function, level};
  Log(u"Error Code:0x%08x\n", code);
  return code;
}

int64_t Debug::Clock() { return std::clock(); }
// The stopwatch is shared by all threads, so a second Tic restarts it for everyone.
void Debug::Tic() { stopwatch = Clock(); }

void Debug::Toc() {
  const double elapsed = static_cast<double>(Clock() - stopwatch) / ClockPrecision();
  GetLogInfo() = {KAVRIN_WIDE(__FILE__), __LINE__, __func__, kDebug};
  LogPrintf(u"Elapsed time is %0.8f\n", elapsed);
}

void Debug::DebugBreak() {
  assert(false);
  std::abort();
}

int32_t Debug::ReportMemoryUsage() {
  KAVRIN_LOG(kDebug, "Memory: current: %d, peak: %d\n", memory_metrics_[1], memory_metrics_[0]);
  return 0;
}

// The scales run in opposite directions: level 0 becomes 6 and level 3 becomes 3. Anything outside
// 0 to 3 gives 1.
int ConvertLevel(int32_t level) {
  constexpr int kError = 6, kWarning = 5, kInfo = 4, kDebug = 3, kDefault = 1;
  constexpr int kPriorities[] = {kError, kWarning, kInfo, kDebug};
  return level >= 0 && level < 4 ? kPriorities[level] : kDefault;
}

}  // namespace kavrin
