#pragma once

#include "hangul/state.h"

// Puts the letters of all vowel candidates together to syllables.
namespace umber {

// Fills hangul._udHangulCand. `segments` may be null.
void MAIN_MakeResultListing(const tagKAVRC& rc, tagHANSEGRES* segments);
// Moves the nearest syllables into the result, as KSA codes and without boxes.
void MAIN_GetBestCandidate(const tagKAVRC& rc, tagKAVRESULT& result);

// The size that a letter usually has in a syllable that fills the frame, by the type of the vowel and whether there is
// a final consonant. {127, 127}: it can't stand there.
struct LetterSize {
  int8_t width, height;
};
LetterSize GetInitialSize(int initial, int vowel_type, bool closed);
LetterSize GetVowelSize(int vowel, bool closed);
LetterSize GetFinalSize(int final, int vowel_type);

}  // namespace umber
