#pragma once

#include <string_view>

#include "wesra/records.h"

namespace kavrin::wesra {

// Asks the lexicon for the stem of each analysis, cuts suffixes and auxiliary verbs from it where that helps, and sets
// the word's status to kAnalysed when one is confirmed.
void ConfirmStems(ZelmWord* word);

// Whether an ending can stand behind the copula 이.
bool AgreesWithCopula(std::string_view ending);

}  // namespace kavrin::wesra
