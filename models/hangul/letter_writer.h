#pragma once

#include <cstddef>
#include <vector>

#include "common/ink_file.h"

namespace models {

// The block of Hangul letter models; docs/formats/hangul-letters.md describes it. Samples are single letters in school
// order. Each is written into a syllable, as the engine will meet it, and cut out of that. Letters of few strokes are
// also written in other orders, and with a pen lift more or fewer when nobody's strokes are as many.
std::vector<std::byte> WriteLetters(const std::vector<InkSample>& samples);

}  // namespace models
