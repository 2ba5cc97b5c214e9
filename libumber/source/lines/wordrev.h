#pragma once

#include <cstdint>

// WORD_CheckWordRevision (calls.h) chooses among the candidates of a word's characters those that make a word of the
// dictionary. Here stands what others need of it.
namespace umber {

// Goes through all combinations of choices: digit i runs from 0 to limits[i], the last digit fastest. After the last
// combination all are 0 again, and the answer is false.
bool WORDREV_GetNextMixCase(uint8_t* digits, const uint8_t* limits, int n);

}  // namespace umber
