#pragma once

#include <string_view>

namespace kavrin::lm {

// Whether the text is one of those that are written with single Korean letters: laughter (ㅋㅋㅋ), abbreviations (ㅊㅋ)
// and faces (ㅇㅅㅇ, ㅠ.ㅠ).
bool IsJamoWord(std::u16string_view text);

// What may be an eye of a face.
bool IsEye(char16_t unit);

}  // namespace kavrin::lm
