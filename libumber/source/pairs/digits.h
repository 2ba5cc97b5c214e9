#pragma once

#include "pairs/character.h"

// Digits told from each other.
namespace umber {

void PairRec4GeneralNum(const Character& c);

}  // namespace umber
