#pragma once

#include <string_view>

#include "wesra/records.h"

namespace kavrin::wesra {

// Scores the analyses of a word and ranks them. Called once, when all of them are there.
void ScoreWord(ZelmWord* word, Work* work);

// Whether an ending behind a verb's stem is so rare that the word is likelier a noun.
bool IsRareEnding(std::string_view ending);

// Sorts the ranking by score.
void SortRanking(ZelmWord* word);

}  // namespace kavrin::wesra
