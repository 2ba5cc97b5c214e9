/*
 * Gives the engine its own layer for memory, strings, integer arithmetic and characters, with edge
 * cases that differ from the standard library in places. Character tests read one table of class
 * bits built at compile time, and changes of case build on those tests. OSToRec turns a platform
 * character into the engine's set through blocks of 32 codes chosen by language. Apart from the
 * memory it hands out it keeps no state, so calls need no order except that a block is freed after
 * its use.
 */
#include "lowlevel/base.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "lowlevel/types.h"
#include "porting/memory.h"

namespace lowlevel {
namespace {

enum Class : uint8_t { kUpper = 0x01, kLower = 0x02, kDigit = 0x04, kPunct = 0x10, kControl = 0x20, kSpace = 0x40 };

// Later calls overwrite earlier ones, so their order matters: 0x21 to 0x7E is first all
// punctuation, then digits and letters replace their parts. 0xD7 and 0xF7 lie inside the letter
// ranges and are cleared last.
constexpr std::array<uint8_t, 256> kClasses = [] {
  std::array<uint8_t, 256> classes{};
  const auto set = [&](int first, int last, int bits) {
    for (int c = first; c <= last; ++c) classes[c] = static_cast<uint8_t>(bits);
  };
  set(0x01, 0x1F, kControl);
  set(0x09, 0x0A, kControl | kSpace);
  set(0x0C, 0x0D, kControl | kSpace);
  set(0x20, 0x20, 0x08 | kSpace);
  set(0x21, 0x7E, kPunct);
  set('0', '9', 0x80 | kDigit);
  set('A', 'F', 0x80 | kUpper);
  set('G', 'Z', kUpper);
  set('a', 'f', 0x80 | kLower);
  set('g', 'z', kLower);
  for (int c : {0x8A, 0x8C, 0x9F}) set(c, c, kUpper);
  set(0xC0, 0xDD, kUpper);
  for (int c : {0x92, 0x9C, 0xFF}) set(c, c, kLower);
  set(0xDF, 0xFD, kLower);
  set(0xD7, 0xD7, 0);
  set(0xF7, 0xF7, 0);
  return classes;
}();

// Platform characters in the engine's set, 32 at a time.
using Block = uint8_t[32];
// clang-format off
constexpr Block kMarks80 = {0x45, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x53, 0x00, 0xBF, 0x00, 0x00, 0x00,
     0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x73, 0x00, 0xBE, 0x00, 0x00, 0x59};
constexpr Block kMarksA0 = {0x00, 0x7C, 0x00, 0x7F, 0x00, 0xA2, 0x00, 0x00, 0x00, 0xA5, 0x00, 0xA3, 0x00, 0x00, 0xAA, 0x00,
     0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0xA4, 0x00, 0x00, 0x00, 0x6A};
constexpr Block kEnglishC0 = {0x41, 0x41, 0x41, 0x41, 0x41, 0x41, 0x45, 0x43, 0x45, 0x45, 0x45, 0x45, 0x49, 0x49, 0x49, 0x49,
     0x44, 0x4E, 0x4F, 0x4F, 0x4F, 0x4F, 0x4F, 0x78, 0x30, 0x55, 0x55, 0x55, 0x55, 0x59, 0x00, 0x42};
constexpr Block kEnglishE0 = {0x61, 0x61, 0x61, 0x61, 0x61, 0x61, 0x6E, 0x63, 0x65, 0x65, 0x65, 0x65, 0x69, 0x69, 0x69, 0x69,
     0x64, 0x6E, 0x6F, 0x6F, 0x6F, 0x6F, 0x6F, 0x9E, 0x30, 0x75, 0x75, 0x75, 0x75, 0x79, 0x00, 0x79};
constexpr Block kSouthC0 = {0x87, 0x87, 0x89, 0x89, 0x80, 0xA0, 0xBF, 0x8B, 0x8D, 0x8F, 0x91, 0xBD, 0x49, 0x49, 0x93, 0x95,
     0x44, 0xA8, 0x82, 0x82, 0x97, 0x97, 0x82, 0x78, 0x30, 0x99, 0x99, 0x9B, 0x84, 0x59, 0x00, 0x86};
constexpr Block kSouthE0 = {0x88, 0x88, 0x8A, 0x8A, 0x81, 0xA1, 0xBE, 0x8C, 0x8E, 0x90, 0x92, 0x9D, 0x69, 0x69, 0x94, 0x96,
     0x64, 0xA9, 0x83, 0x83, 0x98, 0x98, 0x83, 0x9E, 0x30, 0x9A, 0x9A, 0x9C, 0x85, 0x79, 0x00, 0x79};
constexpr Block kSwedishC0 = {0xA0, 0xA0, 0xA0, 0xA0, 0x80, 0xA0, 0xBF, 0x8B, 0x8D, 0x8F, 0x91, 0xBD, 0x49, 0x49, 0x93, 0x95,
     0x44, 0x4F, 0x82, 0x82, 0x82, 0x82, 0x82, 0x78, 0xC1, 0x99, 0x99, 0x9B, 0x84, 0x59, 0x00, 0x86};
constexpr Block kSwedishE0 = {0xA1, 0xA1, 0xA1, 0xA1, 0x81, 0xA1, 0xBE, 0x8C, 0x8E, 0x90, 0x92, 0x9D, 0x69, 0x69, 0x94, 0x96,
     0x64, 0xA9, 0x83, 0x83, 0x83, 0x83, 0x83, 0x9E, 0xC0, 0x9A, 0x9A, 0x9C, 0x85, 0x79, 0x00, 0x79};
constexpr Block kDanishC0 = {0xA0, 0xA0, 0xA0, 0xA0, 0xA0, 0xA0, 0xC3, 0x8B, 0x8D, 0x8F, 0x91, 0xBD, 0x49, 0x49, 0x93, 0x95,
     0x44, 0x4F, 0x82, 0x82, 0x82, 0x82, 0x82, 0x78, 0xC1, 0x99, 0x99, 0x9B, 0x84, 0x59, 0x00, 0x86};
constexpr Block kDanishE0 = {0xA1, 0xA1, 0xA1, 0xA1, 0xA1, 0xA1, 0xC2, 0x8C, 0x8E, 0x90, 0x92, 0x9D, 0x69, 0x69, 0x94, 0x96,
     0x64, 0xA9, 0x83, 0x83, 0x83, 0x83, 0x83, 0x9E, 0xC0, 0x9A, 0x9A, 0x9C, 0x85, 0x79, 0x00, 0x79};
constexpr Block kDutchC0 = {0x87, 0x80, 0x89, 0x80, 0x80, 0xA0, 0xBF, 0x8B, 0x8D, 0x8F, 0x91, 0xBD, 0x95, 0x95, 0x93, 0x95,
     0x44, 0xA8, 0x82, 0x82, 0x97, 0x82, 0x82, 0x78, 0x30, 0x99, 0x84, 0x9B, 0x84, 0x59, 0x00, 0x86};
constexpr Block kDutchE0 = {0x88, 0x81, 0x8A, 0x81, 0x81, 0xA1, 0xBE, 0x8C, 0x8E, 0x90, 0x92, 0x9D, 0x96, 0x96, 0x94, 0x96,
     0x00, 0xA9, 0x83, 0x83, 0x98, 0x83, 0x83, 0x9E, 0x30, 0x9A, 0x85, 0x9C, 0x85, 0x79, 0x00, 0x79};
// clang-format on

struct Row {
  // Codes 0xC0 to 0xDF, and below it 0xE0 to 0xFF.
  const uint8_t* c0;
  const uint8_t* e0;
};
constexpr Row kNoRow = {nullptr, nullptr};
constexpr Row kEnglishRow = {kEnglishC0, kEnglishE0};
constexpr Row kSouth = {kSouthC0, kSouthE0};
constexpr Row kSwedishRow = {kSwedishC0, kSwedishE0};
constexpr Row kDanishRow = {kDanishC0, kDanishE0};
constexpr Row kDutchRow = {kDutchC0, kDutchE0};
// Indexed by language number, 0 to 13. Numbers 0 and 12 have no row, and OSToRec gives 0 for their
// characters above 127.
constexpr Row kRows[14] = {kNoRow,     kEnglishRow, kSouth,     kSouth,    kSouth,    kSouth, kSwedishRow,
                           kDanishRow, kDutchRow,   kDanishRow, kDutchRow, kDutchRow, kNoRow, kSwedishRow};

// The mask lets a negative char find its class: -1 reads entry 0xFF.
bool Is(int c, int bits) { return kClasses[c & 0xFF] & bits; }

char* Change(char* s, int (*change)(int)) {
  if (s) {
    // Goes through uint8_t so that characters above 127 reach the change as positive codes.
    for (char* p = s; *p; ++p) *p = static_cast<char>(change(static_cast<uint8_t>(*p)));
  }
  return s;
}

}  // namespace

// Rounds up to a multiple of four and asks for four bytes more: 5 becomes 8, and 12 are allocated.
// The limit is checked before rounding, so that the addition can't wrap, and again after it.
void* HWRMemoryAlloc(uint32_t n) {
  if (n > kMaxBlock) return nullptr;
  n = (n + 3) / 4 * 4;
  return n > kMaxBlock ? nullptr : kavrin::Memory::Allocate(n + 4);
}

int HWRMemoryFree(void* block) {
  kavrin::Memory::Deallocate(block);
  return 1;
}

// A handle is the block's own address, so locking does nothing and freeing is the same as for
// blocks. The size isn't rounded here.
void* HWRMemoryAllocHandle(uint32_t n) { return n > kMaxBlock ? nullptr : kavrin::Memory::Allocate(n + 4); }
void* HWRMemoryLockHandle(void* handle) { return handle; }
int HWRMemoryFreeHandle(void* handle) { return HWRMemoryFree(handle); }
// With a count of 0 the pointers aren't touched, so they may be null then.
void* HWRMemSet(void* p, uint8_t value, uint32_t n) { return n ? std::memset(p, value, n) : p; }
// The ranges may overlap.
void* HWRMemCpy(void* dst, const void* src, uint32_t n) { return n ? std::memmove(dst, src, n) : dst; }

int HWRStrLen(const char* s) { return static_cast<int>(std::strlen(s)); }
char* HWRStrCpy(char* dst, const char* src) { return std::strcpy(dst, src); }
char* HWRStrCat(char* dst, const char* src) { return std::strcat(dst, src); }

// n is the place in dst where src is written, not a limit on its length. dst needs room for n
// characters, all of src and the terminator.
char* HWRStrnCat(char* dst, const char* src, int n) {
  std::strcpy(dst + n, src);
  return dst;
}

// dst needs n + 1 bytes, because a source of n characters or more gets its terminator at dst[n]. A
// shorter one ends with its own, and the remainder isn't filled up.
char* HWRStrnCpy(char* dst, const char* src, int n) {
  for (int i = 0; i < n; ++i) {
    dst[i] = src[i];
    if (!src[i]) return dst;
  }
  if (n > 0) dst[n] = 0;
  return dst;
}

// Searching for 0 gives null, where strchr would give the terminator.
const char* HWRStrChr(const char* s, int c) { return c ? std::strchr(s, c) : nullptr; }
char* HWRStrChr(char* s, int c) { return c ? std::strchr(s, c) : nullptr; }
char* HWRStrrChr(char* s, int c) { return c ? std::strrchr(s, c) : nullptr; }

char* HWRStrRev(char* s) {
  std::reverse(s, s + std::strlen(s));
  return s;
}

// Characters compare as signed, so those above 127 sort before ASCII: 0xE9 against 'a' is -23 - 97
// = -120.
int HWRStrCmp(const char* a, const char* b) {
  while (*a && *a == *b) ++a, ++b;
  return static_cast<signed char>(*a) - static_cast<signed char>(*b);
}

int HWRStrnCmp(const char* a, const char* b, int n) {
  for (; n > 0; --n, ++a, ++b) {
    if (*a != *b) return static_cast<signed char>(*a) - static_cast<signed char>(*b);
    if (!*a) break;
  }
  return 0;
}

// Gives 1 for equal strings, where the comparisons above give 0, and accepts null pointers.
int HWRStrEq(const char* a, const char* b) { return std::strcmp(a ? a : "", b ? b : "") == 0; }

int32_t HWRAtol(const char* s) {
  while (IsSpace(*s)) ++s;
  const bool negative = *s == '-';
  if (*s == '-' || *s == '+') ++s;
  // Unsigned, so that a number that is too long wraps around instead of overflowing: 4294967297
  // gives 1. Without digits the result is 0.
  uint32_t value = 0;
  for (; IsDigit(*s); ++s) value = value * 10 + static_cast<uint32_t>(*s - '0');
  return static_cast<int32_t>(negative ? 0 - value : value);
}

int32_t HWRAtoi(const char* s) { return HWRAtol(s); }

// The detour through unsigned keeps the smallest value defined; it comes back unchanged.
int32_t HWRAbs(int32_t x) { return x < 0 ? static_cast<int32_t>(0 - static_cast<uint32_t>(x)) : x; }
int32_t HWRLAbs(int32_t x) { return HWRAbs(x); }

int16_t HWRMathISqrt(int32_t n) {
  if (n <= 0) return 0;
  const int root = static_cast<int>(std::sqrt(static_cast<double>(n)));
  // Rounds to the nearest: for 6 the remainder 2 isn't above the root 2, which stays; for 7 it is
  // 3, and the result is 3. The root fits 16 bits only for n below 2^30, which HWRMathILSqrt
  // ensures by shifting.
  return static_cast<int16_t>(n - root * root > root ? root + 1 : root);
}

int16_t HWRMathILSqrt(int64_t n) {
  if (n <= 0) return 0;
  const int bits = static_cast<int>(std::bit_width(static_cast<uint64_t>(n)));
  // Each halving drops two bits of n and one of the root. 40000 has 16 bits, so one halving leaves
  // 10000, whose root 100 is doubled to 200. The lost bits make large roots approximate, and those
  // above 32767 are held there.
  const int halvings = std::max((bits - 14) / 2, 0);  // to 15 bits
  const int64_t root = HWRMathISqrt(static_cast<int32_t>(n >> (2 * halvings)));
  return static_cast<int16_t>(std::min(root << halvings, int64_t{32767}));
}

// Numbers with 8 fractional bits, so 256 is one: 384 * 128 is 1.5 * 0.5 and gives 192. Rounding
// works on the magnitude, which treats both signs alike, and a result that is too large stops at
// the limit of its sign.
int32_t FixMul32(int32_t a, int32_t b) {
  const int64_t product = (std::abs(int64_t{a}) * std::abs(int64_t{b}) + 128) >> 8;
  const bool negative = (a < 0) != (b < 0);
  if (product > INT32_MAX) return negative ? INT32_MIN : INT32_MAX;
  return static_cast<int32_t>(negative ? -product : product);
}

// The three swaps return their value as it is; no bytes change places.
uint16_t HWRSwapInt(uint16_t v) { return v; }
uint32_t HWRSwapLong(uint32_t v) { return v; }
uint32_t HWRSwapTriad(uint32_t v) { return v; }

bool IsUpper(int c) { return Is(c, kUpper); }
bool IsLower(int c) { return Is(c, kLower); }
bool IsAlpha(int c) { return Is(c, kUpper | kLower); }
bool IsDigit(int c) { return Is(c, kDigit); }
bool IsAlnum(int c) { return Is(c, kUpper | kLower | kDigit); }
bool IsPunct(int c) { return Is(c, kPunct); }

// Goes by range and not by the table, where 0x0B is only a control character; here it counts as
// space.
bool IsSpace(int c) {
  c &= 0xFF;
  return c == ' ' || (c >= '\t' && c <= '\r');
}

int ToUpper(int c) {
  const int code = c & 0xFF;
  if (!IsAlpha(c)) return c;
  if (code < 128) return IsLower(c) ? c - 32 : c;
  // The partner of 0xFF lies outside the regular distance of 0x20.
  if (code == 0xFF) return 0x9F;
  return code >= 0xE0 && code <= 0xFD ? code - 0x20 : code;
}

int ToLower(int c) {
  const int code = c & 0xFF;
  if (!IsAlpha(c)) return c;
  if (code < 128) return IsUpper(c) ? c + 32 : c;
  // Two codes share one lower case, so ToUpper doesn't always lead back: 0xDF becomes 0xFF, and
  // that becomes 0x9F.
  if (code == 0x9F || code == 0xDF) return 0xFF;
  return code >= 0xC0 && code <= 0xDD ? code + 0x20 : code;
}

char* StrUpr(char* s) { return Change(s, ToUpper); }
char* StrLwr(char* s) { return Change(s, ToLower); }

// ASCII passes unchanged for any language number, even one out of range. Above it, 0 means that
// there is no code. For 0xE9 in language 1, entry 9 of the English block gives 0x65.
int OSToRec(int c, int32_t language) {
  const int code = c & 0xFF;
  if (code < 128) return code;
  if (language < 0 || language > 13 || !kRows[language].c0) return 0;
  const Row& row = kRows[language];
  if (code >= 0xE0) return row.e0[code - 0xE0];
  if (code >= 0xC0) return row.c0[code - 0xC0];
  // An inverted question mark is a semicolon's code where the language has one.
  if (code == 0xBF && row.c0 != kEnglishC0 && row.c0 != kDutchC0) return 0x3B;
  return code >= 0xA0 ? kMarksA0[code - 0xA0] : kMarks80[code - 0x80];
}

bool IsUmlautSupport(int32_t language) {
  // Relies on the order of the language numbers, from kFrench up to 11.
  return (language >= kFrench && language <= 11 && language != kItalian) || language == kFinnish;
}

bool IsCedillaSupport(int32_t language) { return language == kFrench || language == kPortuguese || language == 11; }

bool IsAngstremSupport(int32_t language) {
  return language == kSwedish || language == kNorwegian || language == kDanish || language == kFinnish;
}

bool IsRomance(int32_t language) { return language == kFrench || language == kItalian || language == kPortuguese; }

bool IsRomanceOrGerman(int32_t language) { return IsRomance(language) || language == kGerman; }

}  // namespace lowlevel
