/*
 * Formats in one pass: each turn of the loop picks one piece, a plain run up to the next % or a
 * single converted argument, and copies it whole or stops. KLIB_snprintf only wraps its arguments
 * in a va_list and hands them on.
 */
#include "common/klib.h"

#include <charconv>
#include <cstdint>
#include <cstring>
#include <string_view>

namespace umber {

int KLIB_vsnprintf(char* buffer, size_t size, const char* format, va_list args) {
  if (buffer == nullptr || size == 0 || format == nullptr) return 0;
  // The longest number, -2147483648, takes 11 characters. A piece that points here must be copied
  // before the next conversion overwrites it.
  char digits[12] = {};
  const auto write = [&digits](auto value, int base) {
    return std::string_view(digits, std::to_chars(digits, std::end(digits), value, base).ptr - digits);
  };
  size_t length = 0;
  while (*format != 0) {
    std::string_view piece(format, std::strcspn(format, "%"));
    format += piece.size();
    if (piece.empty()) {
      format += 1 + std::strspn(format + 1, "0123456789 ");
      if (*format == 0) break;
      switch (*format) {
        case 'd':
        case 'i':
          piece = write(va_arg(args, int32_t), 10);
          break;
        case 'x':
        case 'X':
          piece = write(va_arg(args, uint32_t), 16);
          for (char& digit : digits) {
            if (*format == 'X' && digit >= 'a' && digit <= 'f') digit -= 'a' - 'A';
          }
          break;
        case 's': {
          const char* text = va_arg(args, const char*);
          piece = text == nullptr ? "null" : text;
          break;
        }
        default:
          piece = {format, 1};
      }
      ++format;
    }
    // An equal size stops too, since one byte must stay for the closing 0; length thus remains
    // below size.
    if (piece.size() >= size - length) break;
    std::memcpy(buffer + length, piece.data(), piece.size());
    length += piece.size();
  }
  buffer[length] = 0;
  return static_cast<int>(length);
}

int KLIB_snprintf(char* buffer, size_t size, const char* format, ...) {
  va_list args;
  va_start(args, format);
  const int length = KLIB_vsnprintf(buffer, size, format, args);
  va_end(args);
  return length;
}

}  // namespace umber
