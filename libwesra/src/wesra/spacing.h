#pragma once

#include <string_view>

#include "wesra/records.h"

namespace kavrin::wesra {

// Puts blanks into the long runs of a KS C 5601 text. The writer's own stay, and runs of fewer than |mode| syllables
// stay as they are. Answers the blanks that were set, with -100 for each run that a correction decided.
int AdjustSpacing(std::string_view text, int mode, FixedString<kMaxSentence>* out, Work* work);

}  // namespace kavrin::wesra
