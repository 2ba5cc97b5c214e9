#pragma once

#include "pairs/character.h"

// Digits of the Arabic script that look alike. All are for characters of one stroke. The functions that answer a code
// are for the digit of their name as first candidate.
namespace umber {

inline constexpr char16_t kArabicOne = 0x661;
inline constexpr char16_t kArabicTwo = 0x662;
inline constexpr char16_t kArabicThree = 0x663;
inline constexpr char16_t kArabicFour = 0x664;
inline constexpr char16_t kArabicFive = 0x665;
inline constexpr char16_t kArabicSix = 0x666;
inline constexpr char16_t kArabicSeven = 0x667;
inline constexpr char16_t kArabicEight = 0x668;
inline constexpr char16_t kArabicNine = 0x669;
inline constexpr char16_t kPersianFour = 0x6f4;
inline constexpr char16_t kPersianSix = 0x6f6;

char16_t pair_Arabic2_4_6_from_Arabic1(const Character& c);
char16_t pair_0663_from_0662(const Character& c);
char16_t pair_0666_from_0662(const Character& c);
char16_t ConfirmFive(const Character& c);
char16_t ConfirmSix(const Character& c);
char16_t ConfirmNine(const Character& c);
char16_t ConfirmPersianFour(const Character& c);
char16_t ConfirmPersianSix(const Character& c);

bool confirm_arabic1(const Stroke& s);
bool confirm_arabic2(const Stroke& s);
bool confirm_arabic4(const Stroke& s);

}  // namespace umber
