#pragma once

#include "common/segmentation.h"
#include "lines/mixrev.h"

// Turns the readings of mixed words into ranked texts.
namespace umber {

// Up to kMaxMixedPaths ways to read a part of a word, best first; at least one. Scores count distances and how well the
// characters' boxes suit each other.
int MIXPATH_SearchPaths(tagMATRIXLST& word, const SegmentPart& part, tagPATHCANDIDATE* paths);
// The same, reranked by rules for words and lines.
int MIXPATH_PostProcess(const tagKAVRC& rc, tagMATRIXLST& word, const SegmentPart& part, tagPATHCANDIDATE* paths);

// The line's texts: candidate k of all results is text k, code 0 where that is shorter. From one text to the next, one
// part of the line changes: the one that loses least. Returns the number of results, at most max.
int MIXPATH_Matrix2Res(const tagKAVRC& rc, tagMATRIXLST* words, int count, tagKAVRESULT* results, int max);

}  // namespace umber
