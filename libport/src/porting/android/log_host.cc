#ifndef __ANDROID__

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "porting/android/log.h"

// One write a line, so that the lines of several threads don't mix.
extern "C" __attribute__((weak)) int __android_log_vprint(int, const char* tag, const char* format, va_list args) {
  char line[1100];
  constexpr size_t kRoom = sizeof(line) - 1;
  size_t size = std::min<size_t>(std::snprintf(line, kRoom, "%s: ", tag), kRoom - 1);
  std::vsnprintf(line + size, kRoom - size, format, args);
  size += std::strlen(line + size);
  if (line[size - 1] != '\n') line[size++] = '\n';
  std::fwrite(line, 1, size, stderr);
  return 1;
}

#endif
