#pragma once

#include "pairs/character.h"

// Signs told from each other; the dispatcher of signs alone is in calls.h.
namespace umber {

// Round brackets that are a 1 or an l.
void PairRec4GeneralNumSym(const Character& c);

// Whether a stroke is the left side of a square bracket: right, straight down, right again.
bool IsSquareBracket(const Stroke& s);

}  // namespace umber
