/*
 * Gives the library its own allocation, byte and text functions on top of the C library.
 * Allocations go through a replaceable function and answer null with a log entry when they fail,
 * so callers must check the result. The text functions come in pairs for char and WideChar that
 * share the templates Compare and Convert. Wide formatting goes the long way round: format to
 * narrow text, narrow formatting, then back to wide units.
 */
#include "porting/memory.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "cconv/korean.h"
#include "porting/library/debug.h"

namespace kavrin {
namespace {

std::atomic<Memory::AllocateFunction> allocate_function = std::malloc;
std::atomic<uint32_t> failure_count = 0;

// Doesn't stop at a zero: n counts units, and both sides must have that many unless they differ
// earlier. The result is the difference of the first unequal pair.
template <typename C>
int Compare(const C* a, const C* b, size_t n) {
  for (size_t i = 0; i < n; ++i) {
    if (a[i] != b[i]) return int{a[i]} - int{b[i]};
  }
  return 0;
}

template <typename C>
void Convert(C* s, size_t n, int (*convert)(int)) {
  for (size_t i = 0; i < n && s[i] != 0; ++i) s[i] = static_cast<C>(convert(s[i]));
}

}  // namespace

void* Memory::Allocate(size_t size) noexcept {
  if (size == 0) {
    (void)KAVRIN_FAIL(kInvalidArgument);
    return nullptr;
  }
  void* p = allocate_function.load(std::memory_order_relaxed)(size);
  if (p == nullptr) {
    ++failure_count;
    (void)KAVRIN_FAIL(kOutOfMemory);
  }
  return p;
}

// Memory from a replacement function comes here too, so that function must give blocks that free
// accepts.
void Memory::Deallocate(void* p) noexcept { std::free(p); }

void* Memory::AllocateArray(size_t count, size_t size) noexcept {
  size_t bytes;
  // Without the check a product that wraps would give a block far too small for the array.
  if (__builtin_mul_overflow(count, size, &bytes)) {
    ++failure_count;
    (void)KAVRIN_FAIL(kOutOfMemory);
    return nullptr;
  }
  return Allocate(bytes);
}

uint32_t Memory::failures() noexcept { return failure_count; }

void Memory::SetAllocateFunction(AllocateFunction function) noexcept {
  allocate_function = function == nullptr ? std::malloc : function;
}

// The C library takes no null pointers, not even for 0 bytes; empty containers have them.
void* Memory::MemCpy(void* dst, const void* src, size_t n) { return n == 0 ? dst : std::memcpy(dst, src, n); }
void* Memory::MemSet(void* dst, int value, size_t n) { return n == 0 ? dst : std::memset(dst, value, n); }

size_t Memory::StrLen(const char* s) { return std::strlen(s); }
size_t Memory::StrLen(const WideChar* s) { return std::char_traits<WideChar>::length(s); }

int Memory::StrNCmp(const char* a, const char* b, size_t n) {
  // char is unsigned on some phones.
  return Compare(reinterpret_cast<const signed char*>(a), reinterpret_cast<const signed char*>(b), n);
}
int Memory::StrNCmp(const WideChar* a, const WideChar* b, size_t n) { return Compare(a, b, n); }

// Compares only as far as the shorter text goes: "abc" equals "abcd", and the empty text equals
// any other.
int Memory::StrCmp(const char* a, const char* b) { return StrNCmp(a, b, std::min(StrLen(a), StrLen(b))); }
int Memory::StrCmp(const WideChar* a, const WideChar* b) { return StrNCmp(a, b, std::min(StrLen(a), StrLen(b))); }

void Memory::StrLwr(char* s, size_t n) { Convert(s, n, ToLower); }
void Memory::StrLwr(WideChar* s, size_t n) { Convert(s, n, ToLower); }
void Memory::StrUpr(char* s, size_t n) { Convert(s, n, ToUpper); }
void Memory::StrUpr(WideChar* s, size_t n) { Convert(s, n, ToUpper); }

// Written out, because the host program may have set a locale and the C library's tables end at 255.
int Memory::ToLower(int c) { return c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c; }
int Memory::ToUpper(int c) { return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c; }
int Memory::IsSpace(int c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

void Memory::QSort(void* base, size_t count, size_t size, int (*compare)(const void*, const void*)) {
  if (count > 1) std::qsort(base, count, size, compare);
}

int Memory::SNPrintF(char* dst, size_t size, const char* format, ...) {
  va_list args;
  va_start(args, format);
  const int length = SNPrintF(dst, size, format, args);
  va_end(args);
  return length;
}

int Memory::SNPrintF(char* dst, size_t size, const char* format, va_list args) {
  return std::vsnprintf(dst, size, format, args);
}

// The wide versions answer 0 whatever happens, unlike the narrow ones, which pass on vsnprintf's
// length.
int Memory::SNPrintF(WideChar* dst, size_t size, const WideChar* format, ...) {
  va_list args;
  va_start(args, format);
  SNPrintF(dst, size, format, args);
  va_end(args);
  return 0;
}

int Memory::SNPrintF(WideChar* dst, size_t size, const WideChar* format, va_list args) {
  if (size == 0) return 0;
  // The zeros end the text at whatever point the work stops: no memory, a format error or a short
  // text.
  std::fill_n(dst, size, WideChar{});
  // One block for the narrow format (at most two bytes a unit) and the narrow text.
  const size_t format_length = StrLen(format);
  const size_t format_room = 2 * format_length + 1;
  char* narrow = static_cast<char*>(Allocate(format_room + size));
  if (narrow == nullptr) return 0;
  narrow[utility::korean::NarrowUnits(format, format_length, narrow, format_room - 1)] = 0;
  char* text = narrow + format_room;
  // Cuts to size - 1 bytes, not units, so a two-byte character may be split or room in dst left
  // over.
  if (std::vsnprintf(text, size, narrow, args) >= 0) {
    utility::korean::WidenBytes(text, StrLen(text), dst, size - 1);
  }
  Deallocate(narrow);
  return 0;
}

}  // namespace kavrin
