#pragma once

#include <string_view>

#include "porting/string.h"

namespace kavrin::lm {

// Whether a Korean word is well formed; puts its dictionary form in out and sets bits of WordFlags and KoreanWordFlags.
// flags may be null.
bool NormaliseKoreanWord(std::u16string_view word, bool tags, WideString* out, int32_t* flags);

}  // namespace kavrin::lm
