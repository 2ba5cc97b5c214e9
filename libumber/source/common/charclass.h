#pragma once

#include "common/records.h"

// Classes of characters, and what a request admits.
namespace umber {

extern int32_t _nUserCharSet;             // characters of the request's own set, 0 without one
extern const char16_t _latin1Symbol[32];  // Unicode of the narrow templates' codes 128 to 159

bool IsUpperMode(char16_t code);
char16_t ToLower(char16_t code);
char16_t ToUpper(char16_t code);
bool IsEuroAccentChars(char16_t code);
bool MatchingEuroLang(const tagKAVRC& rc, char16_t code);
bool IsSameMode(const tagKAVRC& rc, char16_t code);

}  // namespace umber
