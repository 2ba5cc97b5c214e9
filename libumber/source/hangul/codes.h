#pragma once

#include <cstdint>

#include "common/modes.h"

// Hangul codes. Inside the recogniser a letter or syllable is a KSA code: bit 15, then five bits each for the initial
// consonant, the vowel and the final consonant; 0 is "none". Consonants are numbered as U+3131 to U+314E from 1, vowels
// in the order of Unicode with gaps. Candidates carry a consonant as its initial field and a vowel as its vowel field,
// both without bit 15.
namespace umber {

constexpr int InitialOf(uint16_t code) { return code >> 10 & 31; }
constexpr int VowelOf(uint16_t code) { return code >> 5 & 31; }
constexpr int FinalOf(uint16_t code) { return code & 31; }

// Consonants as candidates carry them.
inline constexpr uint16_t kGiyuk = 1 << 10;       // ㄱ
inline constexpr uint16_t kSsangGiyuk = 2 << 10;  // ㄲ
inline constexpr uint16_t kNiun = 4 << 10;        // ㄴ
inline constexpr uint16_t kDigut = 7 << 10;       // ㄷ
inline constexpr uint16_t kSsangDigut = 8 << 10;  // ㄸ
inline constexpr uint16_t kRiul = 9 << 10;        // ㄹ
inline constexpr uint16_t kMium = 17 << 10;       // ㅁ
inline constexpr uint16_t kBiup = 18 << 10;       // ㅂ
inline constexpr uint16_t kSsangBiup = 19 << 10;  // ㅃ
inline constexpr uint16_t kSiot = 21 << 10;       // ㅅ
inline constexpr uint16_t kSsangSiot = 22 << 10;  // ㅆ
inline constexpr uint16_t kIung = 23 << 10;       // ㅇ
inline constexpr uint16_t kJiut = 24 << 10;       // ㅈ
inline constexpr uint16_t kSsangJiut = 25 << 10;  // ㅉ
inline constexpr uint16_t kChiut = 26 << 10;      // ㅊ
inline constexpr uint16_t kKiuk = 27 << 10;       // ㅋ
inline constexpr uint16_t kTiut = 28 << 10;       // ㅌ
inline constexpr uint16_t kPiup = 29 << 10;       // ㅍ
inline constexpr uint16_t kHiut = 30 << 10;       // ㅎ

inline constexpr uint16_t kAA = 2 << 5;     // ㅏ
inline constexpr uint16_t kAI = 3 << 5;     // ㅐ
inline constexpr uint16_t kYA = 4 << 5;     // ㅑ
inline constexpr uint16_t kYAI = 5 << 5;    // ㅒ
inline constexpr uint16_t kEO = 6 << 5;     // ㅓ
inline constexpr uint16_t kEOI = 7 << 5;    // ㅔ
inline constexpr uint16_t kYEO = 10 << 5;   // ㅕ
inline constexpr uint16_t kYEOI = 11 << 5;  // ㅖ
inline constexpr uint16_t kOO = 12 << 5;    // ㅗ
inline constexpr uint16_t kOA = 13 << 5;    // ㅘ
inline constexpr uint16_t kOAI = 14 << 5;   // ㅙ
inline constexpr uint16_t kOI = 15 << 5;    // ㅚ
inline constexpr uint16_t kYO = 18 << 5;    // ㅛ
inline constexpr uint16_t kUU = 19 << 5;    // ㅜ
inline constexpr uint16_t kUEO = 20 << 5;   // ㅝ
inline constexpr uint16_t kUEOI = 21 << 5;  // ㅞ
inline constexpr uint16_t kUI = 22 << 5;    // ㅟ
inline constexpr uint16_t kYU = 23 << 5;    // ㅠ
inline constexpr uint16_t kEU = 26 << 5;    // ㅡ
inline constexpr uint16_t kEUI = 27 << 5;   // ㅢ
inline constexpr uint16_t kII = 28 << 5;    // ㅣ

inline constexpr uint16_t kNotHangul = 0x8000;
inline constexpr uint16_t kNoKsc = 0x3F3F;  // "??"

// From a KSA code to what the mode asks for: Unicode, Johab (KSSM) or KS C 5601. CODE_Ksa2Ksc leaves the code as it is
// in a mode with syllables that KS C 5601 lacks.
uint16_t CODE_KsaCodeChange(uint16_t code, uint32_t mode);
uint16_t CODE_Ksa2Ksc(uint16_t code, uint32_t mode);
uint16_t CODE_Ksa2Kssm(uint16_t code);
uint16_t CODE_Ksa2Unicode(uint16_t code);
uint16_t CODE_Unicode2Ksa(uint16_t unicode);  // kNotHangul for everything else
uint16_t CODE_UnicodeCodeChange(uint16_t unicode, uint32_t mode);
// A consonant that stands alone is a final one in Johab, except those that can't end a syllable.
uint16_t ConvertKSA_Consonant_ForKSSM(uint16_t code);

// 0: an upright vowel, 1: a level one, 2: one with both. They differ for codes that aren't vowels: 2 and 0.
int CLAS_GetJungsungType(uint16_t vowel);
int MAIN_WhatTypeVowel(uint16_t vowel);
int GetVowelStrokes(uint16_t vowel);  // in school writing; 0 for what isn't a vowel

bool IsDoubleConsonant(uint16_t unicode);                 // ㄲ, ㄳ and so on
bool MATCH_IsPartialCode(uint16_t part, uint16_t whole);  // ㄱ and ㄲ

}  // namespace umber
