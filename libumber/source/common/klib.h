#pragma once

#include <cstdarg>
#include <cstddef>

namespace umber {

// Writes %d, %i, %x, %X and %s (a null text as "null") without locale or allocation. Width and flags don't count; any
// other character behind % stands for itself. The text ends before the first number, text or plain part that would be
// cut. Returns its length; 0, with nothing written, without buffer or format.
int KLIB_vsnprintf(char* buffer, size_t size, const char* format, va_list args);
__attribute__((format(printf, 3, 4))) int KLIB_snprintf(char* buffer, size_t size, const char* format, ...);

}  // namespace umber
