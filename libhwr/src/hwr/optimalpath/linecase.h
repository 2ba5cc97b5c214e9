#pragma once

#include <span>

#include "hwr/optimalpath/beamsearch.h"
#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

// People write a line's words in small letters with a capital here and there, all with capitals, or all in capitals.
// The words settle together which it is, and each then prefers its reading in that case. Names, and German nouns, keep
// their capital among small words. Of the readings, only the case changes places.
void SettleCase(const BeamSearch::Language& language, std::span<Recognizer::Candidates> words);

}  // namespace kavrin::hwr
