#pragma once

#include "pairs/character.h"

// Capitals told from their look-alikes, and letters from those of the other case. What is declared here serves accented
// letters, too, by their body.
namespace umber {

void PairRec4GeneralEngLowUpper(const Character& c);  // both cases
void PairRec4GeneralEngUpper(const Character& c);

char16_t pair_a_from_G_1(const Stroke& s);
char16_t pair_L_from_C_1(const Stroke& s);   // L or c
char16_t pairU_C_from_E_1(const Stroke& s);  // C, s or E

}  // namespace umber
