#pragma once

#include "line_engine/character.h"
#include "line_engine/line/blocks.h"
#include "line_engine/line/lattice.h"

namespace line_engine {

// Reads blocks as one character: nothing when they are clearly split.
void ReadRun(const Blocks& blocks, int first, int last, const InkPoint* ink, const CharacterRequest& request,
             Cell* cell);

}  // namespace line_engine
