#pragma once

#include <string_view>

#include "common/records.h"

// Classes of characters, and what a request admits. All take single UTF-16 units.
namespace umber {

constexpr bool IsAmong(std::u16string_view codes, char16_t code) { return codes.find(code) != codes.npos; }

// --- What a request admits --------------------------------------------------------------------------------------

// Whether the request's classes, languages and user set admit the code.
bool IsSameMode(const tagKAVRC& rc, char16_t code);
// The same without the user set.
bool IsSameModeChar(const tagKAVRC& rc, char16_t code);
// Whether one of the request's European languages writes the letter. What isn't a European letter passes.
bool MatchingEuroLang(const tagKAVRC& rc, char16_t code);

// The languages that write a Latin letter, as bits of nEuroLang1 and nEuroLang2.
struct EuroLetter {
  uint32_t lang1, lang2;
  bool In(const tagKAVRC& rc) const { return (rc.nEuroLang1 & lang1) != 0 || (rc.nEuroLang2 & lang2) != 0; }
};
// Null for a code that isn't in the table: it holds letters of U+0041 to U+01B0.
const EuroLetter* FindEuroLetter(char16_t code);
// Of a letter: 0 ASCII, 1 U+00C0 to U+00FF, 2 U+0100 to U+01B0; 3 for all other codes.
int FindEuroCodeRange(char16_t code);

// The request's own set of characters. It restricts only the classes of which it holds a member: digits, symbols,
// capitals, small letters.
inline constexpr int kMaxUserCharSet = 50;
extern int32_t _nUserCharSet;  // its size, 0 without one
// Replaces the set of the last request. Without characters, or with more than kMaxUserCharSet, nothing is restricted.
void SetUserCharSet(std::u16string_view set);
bool IsUserCharSet(char16_t code);       // true without a set
bool PassesUserCharSet(char16_t code);   // or of a class that the set doesn't restrict
uint32_t GetUserSetMode(uint32_t mode);  // adds the bits of the classes that the set restricts
bool IsUserSetMode(uint32_t mode, char16_t code);
// Lifts the set while it lives: a letter's parts may be others than those that the set has.
class AnyCharacter {
 public:
  AnyCharacter();
  ~AnyCharacter();
  AnyCharacter(const AnyCharacter&) = delete;
  AnyCharacter& operator=(const AnyCharacter&) = delete;

 private:
  const int32_t size_;
  const uint32_t modes_;
};

// --- Letters ----------------------------------------------------------------------------------------------------

bool IsUpperAlpha(char16_t code);  // ASCII
bool IsLowerAlpha(char16_t code);
bool IsAlphaMode(char16_t code);
bool IsUpperEuropean(char16_t code);  // beyond ASCII, Vietnamese included
bool IsLowerEuropean(char16_t code);
bool IsEuropeanAlphabet(char16_t code);
bool IsUpperMode(char16_t code);  // both
bool IsLowerMode(char16_t code);
char16_t ToLower(char16_t code);
char16_t ToUpper(char16_t code);
bool IsEuroAccentChars(char16_t code);
// Whether the letter's two cases differ in nothing but size.
bool HasSameShapeUpper(char16_t code);
// The letters of the mode's Arabic-script languages, or their digits if the mode has kDigitMode.
bool IsArabicMode(uint32_t mode, char16_t code);
bool IsBPMFMode(char16_t code);
bool is_special_char(char16_t code);  // before the Cyrillic letters
bool is_not_high(char16_t code);      // Cyrillic small letters without ascender

// --- Digits and signs -------------------------------------------------------------------------------------------

extern const char16_t _latin1Symbol[32];  // Unicode of the narrow templates' codes 128 to 159

bool IsNumericMode(char16_t code);
bool IsSymbolMode(char16_t code);     // in the codes of the narrow templates
bool IsMixSymbolMode(char16_t code);  // ASCII signs that the user set admits
bool IsHonyongSymbol(char16_t code);
bool IsGestureMode(char16_t code);
bool IsGestureExMode(char16_t code);
bool IsFlickMode(char16_t code);
// The digit that a digit or a superscript digit stands for, 10 for other codes.
int GetIndexOfSquareNum(char16_t digit);
int GetIndexOfNumber(char16_t superscript);

}  // namespace umber
