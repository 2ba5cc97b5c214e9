#pragma once

#include <cstdint>

#include "porting/types.h"

// The generated tables of the Korean text conversion.
namespace kavrin::utility::korean {

struct KscRange {
  uint16_t first;
  uint16_t last;
};

// The syllables that KS C 5601 itself holds, in the order of their codes, as offsets from U+AC00. They ascend; the
// extension holds the syllables that are missing here, ascending too.
extern const uint16_t kKscSyllables[2350];
// How many of them come before the 28 with the same initial and vowel, which differ in the final.
extern const uint16_t kKscHeads[400];

extern const uint16_t kJohabOfJamo[51];

// The compatibility jamo of a Johab field; U+3164, the filler, for values that are no letter.
extern const WideChar kInitialJamo[32];
extern const WideChar kVowelJamo[32];
extern const WideChar kFinalJamo[32];

// The assigned codes of the symbol rows 0xA1 to 0xAC, without the 51 jamo.
extern const KscRange kKscSymbols[19];

}  // namespace kavrin::utility::korean
