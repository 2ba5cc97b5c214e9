#include "support/log_recorder.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <utility>

#include "porting/android/log.h"

namespace support {
namespace {

std::mutex current_mutex;
LogRecorder* current = nullptr;

}  // namespace

LogRecorder::LogRecorder(kavrin::Debug::LogLevel level) : old_level_(kavrin::Debug::level()) {
  std::lock_guard lock(current_mutex);
  current = this;
  kavrin::Debug::set_level(level);
}

LogRecorder::~LogRecorder() {
  std::lock_guard lock(current_mutex);
  current = nullptr;
  kavrin::Debug::set_level(old_level_);
}

std::vector<LogRecorder::Line> LogRecorder::lines() const {
  std::lock_guard lock(mutex_);
  return lines_;
}

int LogRecorder::Count(std::string_view part) const {
  std::lock_guard lock(mutex_);
  return static_cast<int>(std::count_if(
      lines_.begin(), lines_.end(), [part](const Line& line) { return line.text.find(part) != std::string::npos; }));
}

void LogRecorder::Clear() {
  std::lock_guard lock(mutex_);
  lines_.clear();
}

void LogRecorder::Add(Line line) {
  std::lock_guard lock(mutex_);
  lines_.push_back(std::move(line));
}

}  // namespace support

// Stands in for the library's own (weak) version in every test program that uses a recorder.
extern "C" int __android_log_vprint(int priority, const char* tag, const char* format, va_list args) {
  char text[2048];
  std::vsnprintf(text, sizeof(text), format, args);
  std::lock_guard lock(support::current_mutex);
  if (support::current != nullptr) support::current->Add({priority, tag, text});
  return 1;
}
