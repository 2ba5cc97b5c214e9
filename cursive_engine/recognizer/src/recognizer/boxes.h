// Where letters stand in their word.
#pragma once

#include "lowlevel/types.h"

namespace recognizer {

// How the word climbs, in 1/128 of its width.
int GetBaseBord(const lowlevel::rc_type& rc);

// The box of a letter with the elements from `begin` to `end` - 1. Marks over and beside it count in part, those of
// accented letters not at all. False without elements.
bool GetSymBox(uint8_t symbol, int begin, int end, const lowlevel::xrdata_type& xrdata, lowlevel::_RECT* box,
               int language);

}  // namespace recognizer
