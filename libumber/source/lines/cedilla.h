#pragma once

#include "common/records.h"

namespace umber {

// Whether a stroke may be the cedilla or ogonek of a letter: the request's languages write one there, and the stroke
// stands below the letter, close to it.
bool IsLatinCedilla(const tagKAVRC& rc, char16_t letter, const tagKAVRECT& letter_box, const tagKAVRECT& stroke);

}  // namespace umber
