#pragma once

#include "common/segments.h"

namespace umber {

inline constexpr int kMaxMixedPaths = 20;

// The same strokes may be a Latin letter, a digit or a kana, but a word seldom changes its script at every character.
// Chooses anew which candidate each character of the paths has: among the near ones, those that suit their neighbours
// or make words of the dictionary. Replaces the paths by the best choices, best first, and returns their number; when
// there is none, everything stays as it was. paths has room for kMaxMixedPaths; their characters use their best
// candidates before.
int MIXREV_PostWordComposition(const tagKAVRC& rc, tagPATHCANDIDATE* paths, int count);

}  // namespace umber
