#pragma once

#include <string_view>

#include "wesra/records.h"

// Nouns made of nouns, and the repair of words that the lexicon doesn't confirm.
namespace kavrin::wesra {

// Looks for compounds, prefixes and abbreviations among the analyses of an unconfirmed word. kGuessed when one holds
// together, else kFailedWord.
WordStatus RepairWord(std::string_view text, ZelmWord* word, Work* work);

// Reorders the nouns of each word by how they decompose.
void AdjustCompounds(Work* work);

}  // namespace kavrin::wesra
