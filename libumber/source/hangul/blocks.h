#pragma once

#include "common/segments.h"

// Groups the strokes of a Hangul line by their boxes, so that a syllable is one block or a few.
namespace umber {

// What is usual in the line. `size` is that of a character.
struct LineMeasures {
  int width, height, size;
};

// Strokes belong together when they overlap by so much, or lie under one another. False without memory.
bool WORD_BlockSegment(const tagKAVRC& rc, const tagKAVRECT* boxes, int strokes, int overlap, BlockList& blocks);
// Puts blocks of a word together that can't be syllables alone, and answers how many remain. Not for single letters or
// emoticons.
int WORD_MergeBasicBlock(const tagKAVRC& rc, const tagKAVRECT* boxes, tagBasicBlock* blocks, int count,
                         const LineMeasures& line);

}  // namespace umber
