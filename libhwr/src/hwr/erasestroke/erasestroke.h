#pragma once

#include "hwr/trace.h"

namespace kavrin::hwr {

// Applies the erase strokes of an ink: a writing stroke of which more than half was rubbed out later goes, the others
// stay whole, and so go the erase strokes themselves.
class EraseStroke : public BuiltinBase {
 public:
  // `out` becomes the writing that is left, with all z at 0. 1 when there was nothing to apply: no erase strokes or no
  // writing. Ink larger than any screen is looked at in coarser units.
  int32_t Run(const Trace& in, Trace& out);
};

}  // namespace kavrin::hwr
