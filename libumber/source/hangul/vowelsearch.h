#pragma once

#include "hangul/state.h"

namespace umber {

// Fills hangul._udJungCand with all places where the samples can be read as a vowel that leaves room for an initial
// consonant; in a mode of single vowels also for none. Their boxes, sizes and consonants are empty. `prep` holds the
// dominant points of the same strokes. False when there is no vowel.
//
// Only vowels written in school order are found: each letter's strokes from the left and from above, the tick of ㅗ
// before its bar.
bool SRCH_SearchVowel(const tagKAVRC& rc, const tagPREP_CDATA& sample, const tagPREP_CDATA& prep);

}  // namespace umber
