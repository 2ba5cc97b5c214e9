#pragma once

#include "apexor/learn/chance.h"
#include "common/stroke_variants.h"

namespace models {

// The sample's strokes in other order, direction or number, mostly nearly as written. Where the engine tries all
// orders, only their number changes. False without a choice.
bool WriteOddly(const std::vector<InkStroke>& strokes, bool any_order, Chance* chance, std::vector<InkStroke>* out);

}  // namespace models
