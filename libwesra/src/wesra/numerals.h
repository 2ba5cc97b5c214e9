#pragma once

#include <string_view>

#include "wesra/fixedstring.h"
#include "wesra/records.h"

// Numbers written with Hangul: 3만 5천, 삼만오천. Texts are KS C 5601.
namespace kavrin::wesra {

enum class Numeral {
  kNone,
  kWhole,     // 3만5천
  kCounted,   // 1,000원: with 년, 원, 달러 or 미터 behind it
  kFollowed,  // with other text behind it
};
// What a text begins with. Words such as 구조 and 사원 are no numbers.
Numeral FindNumeral(std::string_view text);

// Writes the number that a text begins with in digits, and what follows it. False when there is none or its value takes
// more than 64 bits; *out is then the text as it was.
bool ConvertNumeral(std::string_view text, FixedString<kMaxSentence>* out);

// Takes the blanks out of numbers: 3만 5천원.
void JoinNumerals(std::string_view text, FixedString<kMaxSentence>* out);

}  // namespace kavrin::wesra
