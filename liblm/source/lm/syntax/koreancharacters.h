#pragma once

#include "porting/types.h"

// What a Korean text is made of: syllables, Latin letters and digits.
namespace kavrin::lm {

constexpr bool IsDigit(WideChar c) { return c >= u'0' && c <= u'9'; }
constexpr bool IsSyllable(WideChar c) { return c >= 0xAC00 && c <= 0xD7A3; }
constexpr bool IsCapital(WideChar c) { return c >= u'A' && c <= u'Z'; }
constexpr bool IsSmall(WideChar c) { return c >= u'a' && c <= u'z'; }
constexpr bool IsLetter(WideChar c) { return IsCapital(c) || IsSmall(c); }

}  // namespace kavrin::lm
