#pragma once

#include "hangul/state.h"

// Recognises a syllable; kavRecognizeHangul, the entry, is declared in common/calls.h. Its candidates have the box of
// the whole character in the frame, and the ink's points stay stretched to it.
namespace umber {

// Cuts the vowel of a candidate free: copies dominant points with segments of their own for the vowel and for what
// precedes and follows it in its strokes, and sets cJungSeg and cJungSegEnd. False when nothing is left of the vowel or
// there are too many points.
[[nodiscard]] bool MAIN_RetouchPreprocessedData(tagJUNG_CAND& cand, const tagPREP_CDATA& from,
                                                const tagPREP_CDATA& sampling, tagPREP_CDATA& to);

}  // namespace umber
