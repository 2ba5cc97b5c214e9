#pragma once

#include "common/segments.h"

namespace umber {

// In a word of syllables and single letters: compares what two to four blocks are as one character with what they are
// as two, and changes the distances of both by the gaps between the blocks and by the letters. The matrix is full.
void WORD_MixJasoEmoProcess(const tagKAVRC& rc, tagMATRIXLST& word);

}  // namespace umber
