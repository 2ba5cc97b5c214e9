#pragma once

#include "lines/spanreader.h"

namespace umber {

// Whether two strokes are a pair of round brackets: tall ones, bent away from each other. One alone may be a stem of a
// quick pen as well, but hardly both at once.
bool AreRoundBrackets(const SpanReader& reader, int first, int last);

}  // namespace umber
