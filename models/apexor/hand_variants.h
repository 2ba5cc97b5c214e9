#pragma once

#include <vector>

#include "common/ink_file.h"

namespace models {

// Writes a character as another hand might: leaning, wider here and narrower there, with bent or boxy strokes that
// begin and end elsewhere. The strokes stay the same in number, order and direction. Each number is a hand of its own,
// which always writes the same. `far` is how much it differs, 1 for what is usual.
std::vector<InkStroke> WriteByOtherHand(const std::vector<InkStroke>& strokes, unsigned number, double far = 1);

}  // namespace models
