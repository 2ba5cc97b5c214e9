#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdint>

#include "porting/types.h"

namespace kavrin {

// The heap and the raw memory and string helpers of the library. An allocation that fails answers null and is logged
// here, once, in one form; nothing throws.
class Memory {
 public:
  // An uncleared block from the heap. 0 bytes (code 2) and an exhausted heap (code 5) are logged and give null.
  [[nodiscard]] static void* Allocate(size_t size) noexcept;
  static void Deallocate(void* p) noexcept;

  // Room for `count` objects of `size` bytes; a product beyond size_t is an exhausted heap.
  [[nodiscard]] static void* AllocateArray(size_t count, size_t size) noexcept;

  // How many allocations have found no memory so far, on any thread. Whoever compares the number before and after a job
  // knows whether all of it had what it needed, also where a part of it went on without.
  static uint32_t failures() noexcept;

  // Replaces the source of all blocks (malloc at start); null restores it. What it gives out must be freeable with
  // free(). For tests that need an exhausted heap.
  using AllocateFunction = void* (*)(size_t);
  static void SetAllocateFunction(AllocateFunction function) noexcept;

  static void* MemCpy(void* dst, const void* src, size_t n);
  static void* MemSet(void* dst, int value, size_t n);

  // Units before the terminating zero.
  static size_t StrLen(const char* s);
  static size_t StrLen(const WideChar* s);

  // Compares exactly n units without stopping at a zero: the difference of the first unequal pair, else 0.
  // Bytes compare as signed, 16-bit units as unsigned values.
  static int StrNCmp(const char* a, const char* b, size_t n);
  static int StrNCmp(const WideChar* a, const WideChar* b, size_t n);

  // Compares up to the shorter length: a string equals every string that begins with it.
  static int StrCmp(const char* a, const char* b);
  static int StrCmp(const WideChar* a, const WideChar* b);

  // Change the case of ASCII letters in place, for at most n units and not beyond the first zero.
  static void StrLwr(char* s, size_t n);
  static void StrLwr(WideChar* s, size_t n);
  static void StrUpr(char* s, size_t n);
  static void StrUpr(WideChar* s, size_t n);

  static int ToLower(int c);
  static int ToUpper(int c);
  static int IsSpace(int c);

  static void QSort(void* base, size_t count, size_t size, int (*compare)(const void*, const void*));

  // As the C library's snprintf.
  static int SNPrintF(char* dst, size_t size, const char* format, ...) __attribute__((format(printf, 3, 4)));
  static int SNPrintF(char* dst, size_t size, const char* format, va_list args);

  // Formats into `size` wide units, cut and closed with zero; answers 0. Conversions are those of the narrow form, so
  // a %s argument is a narrow (KS C 5601) string. A size of 0 writes nothing.
  static int SNPrintF(WideChar* dst, size_t size, const WideChar* format, ...);
  static int SNPrintF(WideChar* dst, size_t size, const WideChar* format, va_list args);
};

// Root of the framework's classes. `new` of a derived class answers null when the heap is exhausted.
class BuiltinBase {
 public:
  BuiltinBase() = default;
  BuiltinBase(const BuiltinBase&) = default;
  BuiltinBase& operator=(const BuiltinBase&) = default;
  virtual ~BuiltinBase() = default;

  static void* operator new(size_t size) noexcept { return Memory::Allocate(size); }
  static void* operator new(size_t, void* place) noexcept { return place; }
  static void operator delete(void* p) noexcept { Memory::Deallocate(p); }
  static void operator delete(void*, void*) noexcept {}
};

}  // namespace kavrin
