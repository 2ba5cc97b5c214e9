#pragma once

#include "apexor/learn/chance.h"
#include "common/stroke_variants.h"

namespace models {

// The sample's strokes in other order, direction or number, mostly nearly as written. False without a choice.
bool WriteOddly(const std::vector<InkStroke>& strokes, Chance* chance, std::vector<InkStroke>* out);

}  // namespace models
