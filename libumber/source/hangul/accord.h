#pragma once

#include "hangul/state.h"

// Whether the consonants of a syllable keep clear of its vowel: distances grow where they don't. `data` is the record
// that the letters were cut from.
namespace umber {

void PAIR_ConfirmJungAccordCho(const tagPREP_CDATA& data, tagJUNG_CAND& cand);
void PAIR_ConfirmJongAccordJung(const tagPREP_CDATA& data, tagJUNG_CAND& cand);

}  // namespace umber
