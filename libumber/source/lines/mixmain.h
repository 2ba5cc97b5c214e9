#pragma once

#include "common/segments.h"
#include "lines/spanreader.h"

// One character of a line that mixes scripts. Each recogniser that the request calls for reads it; their distances are
// brought onto one scale (coderange.h), and all candidates stand in one list.
namespace umber {

// Reads the blocks first to last. size: that of the line's characters. False when no recogniser knows them. The ink of
// the reader is the one that the form's strokes belong to.
bool MIXMAIN_RecognizeOneChar(const tagKAVRC& rc, SpanReader& reader, const tagCFORM& form, int first, int last,
                              int size, tagKAVRESULT& result);

}  // namespace umber
