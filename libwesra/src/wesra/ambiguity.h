#pragma once

#include "wesra/records.h"

namespace kavrin::wesra {

// Chooses among the ranked analyses by the words around: 을 수 is an ending and a dependent noun, 고 싶 an ending and
// an auxiliary verb. Words that are clear afterwards keep one analysis. Also gives each stem the letter of its kind as
// tag (W for auxiliary verbs, U for dependent nouns and so on).
void ResolveAmbiguity(Work* work);

}  // namespace kavrin::wesra
