#pragma once

#include <cstdarg>

// The system log of Android. Elsewhere the library brings a version that writes to standard error; a program that
// defines the function itself gets every line instead.
extern "C" __attribute__((visibility("default"))) int __android_log_vprint(int priority, const char* tag,
                                                                           const char* format, va_list args);
