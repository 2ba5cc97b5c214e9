// The cursive engine's small runtime: memory, strings of 8-bit characters, integer roots, its character set and what
// marks a language has. Strings end with a 0.
#pragma once

#include <cstdint>

namespace lowlevel {

// The largest block, for sizes rounded up to a multiple of 4.
inline constexpr uint32_t kMaxBlock = 3'000'000;

void* HWRMemoryAlloc(uint32_t n);  // null without memory or beyond kMaxBlock
int HWRMemoryFree(void* block);    // 1
void* HWRMemoryAllocHandle(uint32_t n);
void* HWRMemoryLockHandle(void* handle);
int HWRMemoryFreeHandle(void* handle);
void* HWRMemSet(void* p, uint8_t value, uint32_t n);
void* HWRMemCpy(void* dst, const void* src, uint32_t n);  // the regions may overlap

int HWRStrLen(const char* s);
char* HWRStrCpy(char* dst, const char* src);
char* HWRStrCat(char* dst, const char* src);
char* HWRStrnCat(char* dst, const char* src, int n);  // n is the length of dst
// Without a 0 among the first n characters it writes one behind them: dst needs n + 1 bytes.
char* HWRStrnCpy(char* dst, const char* src, int n);
const char* HWRStrChr(const char* s, int c);  // null for 0
char* HWRStrChr(char* s, int c);
char* HWRStrrChr(char* s, int c);
char* HWRStrRev(char* s);
int HWRStrCmp(const char* a, const char* b);
int HWRStrnCmp(const char* a, const char* b, int n);
int HWRStrEq(const char* a, const char* b);  // null equals an empty string
int32_t HWRAtol(const char* s);
int32_t HWRAtoi(const char* s);

int32_t HWRAbs(int32_t x);
int32_t HWRLAbs(int32_t x);
// Rounded to the nearest integer, for 0 to 65535; 0 below.
int16_t HWRMathISqrt(int32_t n);
// Coarser the larger n is, and at most 32767.
int16_t HWRMathILSqrt(int64_t n);
// Numbers with 8 binary places. What leaves 31 bits becomes the largest or least number.
int32_t FixMul32(int32_t a, int32_t b);

// The data are little-endian as stored: these change nothing.
uint16_t HWRSwapInt(uint16_t v);
uint32_t HWRSwapLong(uint32_t v);
uint32_t HWRSwapTriad(uint32_t v);

// Characters of the engine's own set; only the low 8 bits count.
bool IsUpper(int c);
bool IsLower(int c);
bool IsAlpha(int c);
bool IsDigit(int c);
bool IsAlnum(int c);
bool IsPunct(int c);
bool IsSpace(int c);
int ToUpper(int c);
int ToLower(int c);
char* StrUpr(char* s);
char* StrLwr(char* s);
// A platform character's code in the engine's set; 0 when the language doesn't have it.
int OSToRec(int c, int32_t language);

bool IsUmlautSupport(int32_t language);
bool IsCedillaSupport(int32_t language);
bool IsAngstremSupport(int32_t language);
// French, Italian and Portuguese, which have rules of their own in many steps; German shares some.
bool IsRomance(int32_t language);
bool IsRomanceOrGerman(int32_t language);

}  // namespace lowlevel
