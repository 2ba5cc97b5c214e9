#pragma once

#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "porting/library/debug.h"

namespace support {

// Takes what the library logs while it lives, one at a time, and puts the old log level back at its end. A test program
// that uses one prints no log lines.
//
//   support::LogRecorder log;
//   EXPECT_EQ(handler.Run(), 5);
//   EXPECT_TRUE(log.Has("Error Code:0x00000005"));
class LogRecorder {
 public:
  struct Line {
    int priority;  // Android's: 6 error, 5 warning, 4 info, 3 debug
    std::string tag;
    std::string text;
  };

  // Lines up to this level are taken.
  explicit LogRecorder(kavrin::Debug::LogLevel level = kavrin::Debug::kDebug);
  ~LogRecorder();
  LogRecorder(const LogRecorder&) = delete;
  LogRecorder& operator=(const LogRecorder&) = delete;

  std::vector<Line> lines() const;
  // How many lines contain `part`.
  int Count(std::string_view part) const;
  bool Has(std::string_view part) const { return Count(part) != 0; }
  void Clear();

  void Add(Line line);

 private:
  const int32_t old_level_;
  mutable std::mutex mutex_;
  std::vector<Line> lines_;
};

}  // namespace support
