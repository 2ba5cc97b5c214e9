#pragma once

#include "lines/erunon.h"

namespace umber {

// What the rules of spanrules.h do for letters, for punctuation and signs: confirms a reading by the layout of its
// strokes, or reads it anew by its size and height on the line (a small high comma is an apostrophe). before: the best
// code of the span read before. The word search doesn't use it yet.
void RUNON_SymbolDistRegulation(const RunonSpan& span, char16_t before);

}  // namespace umber
