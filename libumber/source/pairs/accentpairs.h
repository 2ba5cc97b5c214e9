#pragma once

#include <utility>

#include "pairs/accents.h"

// Accents that look alike, told apart by the shape of the mark.
namespace umber {

// Gives the best letter, an accented one, the accent that its mark looks like, if there is such a letter and the
// languages have it.
void Latin1_LatinEx_AccentPairWise(const Character& c);

// The two strokes that reach highest, in writing order. There are at least two.
std::pair<int, int> FindTopTwoStrokes(const Character& c);

Accent pair_caron_from_acute(const Stroke& mark);
char16_t pair_i_from_13a_2(const Character& c);  // i, î or ĺ

}  // namespace umber
