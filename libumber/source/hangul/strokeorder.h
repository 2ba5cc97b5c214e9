#pragma once

#include "common/records.h"

namespace umber {

// The vowel search knows how a syllable's strokes are ordered at school. Many write a vowel's stem before its ticks, or
// lines to the left and upward: puts these where the search looks for them.
void ORDER_SettleVowel(tagKAVINKC& ink);

}  // namespace umber
