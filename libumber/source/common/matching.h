#pragma once

#include "common/records.h"
#include "umber/templates.h"

// The templates nearest to a character. Matching fills the best-model list of the engine state.
namespace umber {

// Matches the features of a character with a template block. out receives the nearest characters that the request
// admits, at most rc.nCandidate. False, with an empty result, when there is no such block.
//
// Asking for the same character in one mode after the other is cheap: distances are computed once.
bool newTestLetter(const tagKAVRC& rc, tagTemplate id, const tagENGFEATURE* fet, int strokes, tagKAVRESULT& out);

// How far the features are from a template, its strokes of kFeaturePoints points one after the other: 0 to kNoMatch.
int32_t newEvalMatching(const tagENGFEATURE* fet, int strokes, const tagKAVPOINTB* model);

}  // namespace umber
