#pragma once

#include <vector>

#include "common/ink_file.h"

namespace models {

// The character as its writer might write it another time: leaning, wider or narrower, bent, each stroke a little
// elsewhere and larger or smaller. Each number gives another one, and always the same. `line/bend.h` and
// `apexor/hand_variants.h` write as other people.
std::vector<InkStroke> Bend(const std::vector<InkStroke>& strokes, unsigned number);

}  // namespace models
