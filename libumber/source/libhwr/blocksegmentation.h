#pragma once

#include "common/segments.h"
#include "hwr/trace.h"

namespace umber {

// Groups the strokes of a Korean line into blocks, none larger than a character. What stands over or under something
// joins it; letters side by side stay apart, as they could be two characters, and are left to the path search. size is
// the larger side of the line's largest stroke; 0: not known. False when memory is exhausted.
bool Korean_BlockSegmentation(const kavrin::hwr::Trace& trace, int size, BlockList& blocks);

}  // namespace umber
