#pragma once

#include <string_view>

#include "wesra/fixedstring.h"

// Text that was typed with the keyboard in the wrong language: 한글 is gksrmf on the letters of the Korean keyboard
// with two sets of keys. Texts are KS C 5601.
namespace kavrin::wesra {

using TypedText = FixedString<500>;  // what doesn't fit is left out

// The letters that a text was typed with. False, and nothing written, for one of common syllables only: it is meant as
// it stands.
bool HangulToKeys(std::string_view text, TypedText* keys);

// The Hangul that the keys give. False when other than common syllables come out.
bool KeysToHangul(std::string_view keys, TypedText* text);

}  // namespace kavrin::wesra
