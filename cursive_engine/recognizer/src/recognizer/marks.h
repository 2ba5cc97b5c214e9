// Dots, bars and accents: whether an answer has letters for all that were written. The matrix can't tell, as a mark
// that stands a letter too early counts for neither of the two.
#pragma once

#include "lowlevel/types.h"
#include "recognizer/beam.h"

namespace recognizer {

// In the ink: elements that are a stroke of their own. None in English.
int CountMarks(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc);
// That an answer's characters may have at most.
int CountMarks(const Partial& partial);

}  // namespace recognizer
