#pragma once

#include <string_view>

#include "common/segmentation.h"

// Reads a filled matrix as text.
namespace umber {

inline constexpr int kMaxPaths = 10;

// The best ways to read a part of a segment, best first: at least one, at most kMaxPaths. They have been through what
// looks at a word as a whole: base line and dictionary.
int WORD_FindNthPath(const tagKAVRC& rc, tagMATRIXLST& segment, const SegmentPart& part, tagPATHCANDIDATE* paths);

// A line's text: the candidates of its characters, a space between words. Blocks that couldn't be read are missing.
// Returns the number of results, at most max.
int WORD_MATRIX2RCRESULT(const tagKAVRC& rc, tagMATRIXLST* segments, int count, tagKAVRESULT* results, int max);

// The score of a path where single Hangul letters may stand between syllables, as in emoticons and laughter: a lone
// letter among others makes it worse. floor is the best such score so far, and at first kWorstScore, the answer for
// paths that don't reach it.
inline constexpr int32_t kWorstScore = 1'000'000;
int32_t CalcJasoEmoPath(std::u16string_view codes, int32_t score, int32_t* floor);

// Which of the known emoticons it is, -1 for none.
int CheckEmoticonSet(std::u16string_view codes);

}  // namespace umber
