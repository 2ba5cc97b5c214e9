// The cursive engine's small runtime: memory, integer roots, its character set and what marks a language has. Strings
// end with a 0.
#pragma once

#include <cstdint>

namespace lowlevel {

// The largest block, for sizes rounded up to a multiple of 4.
inline constexpr uint32_t kMaxBlock = 3'000'000;

void* HWRMemoryAlloc(uint32_t n);  // null without memory or beyond kMaxBlock
int HWRMemoryFree(void* block);    // 1
// Whether this thread missed memory since it was asked last. The steps of the analysis go on without.
bool HWRMemoryRanOut();

// Rounded to the nearest integer, for 0 to 65535; 0 below.
int16_t HWRMathISqrt(int32_t n);
// Coarser the larger n is, and at most 32767.
int16_t HWRMathILSqrt(int64_t n);

// Characters of the engine's own set; only the low 8 bits count.
bool IsUpper(int c);
bool IsLower(int c);
bool IsAlpha(int c);
bool IsDigit(int c);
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
