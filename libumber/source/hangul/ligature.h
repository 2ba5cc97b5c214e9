#pragma once

#include "hangul/state.h"

namespace umber {

// Where the pen ran on from a consonant into the vowel or out of it, moves the vowel's borders so that the joining
// stroke belongs to neither, or to the right one.
void LIGAT_RemoveLigarture(tagJUNG_CAND& cand);

}  // namespace umber
