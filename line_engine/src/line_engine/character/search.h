#pragma once

#include "line_engine/character.h"
#include "line_engine/character/projection.h"

namespace line_engine {

// The classes nearest to the query, best first, no code twice. Writes at most request.count of them to `found` and
// returns how many.
//
// Few classes are measured fully: all admitted ones on the first rows of their templates, then fewer and fewer on more.
int Search(const CharacterRequest& request, const Query& query, Candidate* found);

// Keeps the first candidate, and of the others those that are characters and whose code hasn't come yet. Returns how
// many.
int RemoveRepeated(Candidate* list, int count);

}  // namespace line_engine
