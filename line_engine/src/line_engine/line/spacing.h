#pragma once

#include "line_engine/line/path_search.h"

namespace line_engine {

// Spaces between Latin words: a path proposes them, the gaps of the writing decide.

inline constexpr uint16_t kTextSpace = 0x20;

bool IsLatin(uint16_t code);

// A variant of the path with a space behind it, or false: after other characters, and where it has no room.
bool AppendSpace(const Path& path, Path* spaced);

// Takes out the spaces that the writing doesn't show.
void PruneSpaces(const Blocks& blocks, Path* path);

// Puts in those that it shows and the search, which proposes one after a line's first letter only, didn't.
void InsertSpaces(const Blocks& blocks, Path* path);

}  // namespace line_engine
