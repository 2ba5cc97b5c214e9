#pragma once

#include "common/segments.h"

// How large the writing of a line is, and where its words end.
namespace umber {

// The box of each stroke, and the largest width and height among them (0 without strokes).
void WORD_CharSizeEstimation(const tagKAVINK& ink, tagKAVRECT boxes[kMaxStrokes], int* width, int* height);

// Mean width of the blocks that are at least min_width wide.
int WORD_AverageWidth(const BlockList& blocks, int min_width);
// Between the mean height of the blocks that aren't small marks and the tallest; hint is the largest stroke's height.
int WORD_AverageHeight(const BlockList& blocks, int hint);

// The gap that is exceeded between words, for characters of this size; kNoGap when the line shows none.
int WORD_AverageHorizontalGap(const BlockList& blocks, int size);
// The blocks from first on that belong to one word.
tagCFORM WORD_GetNextBlockSegment(const tagKAVRC& rc, const BlockList& blocks, int first, int gap);
// Moves the two centres into the middle of the values nearest to each.
void WORD_K_Means(int32_t centres[2], const int32_t* values, int n);

// Lets a block grow by a box. False, and nothing changed, when it would become too wide for a character.
bool WORD_MakeRect(tagKAVRECT& block, const tagKAVRECT& box);

// Which neighbours WORD_IsConnectedBlk looks at: not those to the left of the span, or not those to its right.
enum tagGAPDIR { kBothSides, kNotLeft, kNotRight };
// Whether a neighbour comes as near as gap to the blocks first to last, or lies over or under them. Neighbours are
// those that could join them in a character of this many strokes.
bool WORD_IsConnectedBlk(const tagCFORM& form, int first, int last, int gap, tagGAPDIR sides, int strokes);

// The best distance becomes its k-th part; all candidates keep their difference to it.
void WORD_DivideDistance(tagKAVRESULT& result, int k);

}  // namespace umber
