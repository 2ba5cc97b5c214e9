#pragma once

#include "common/segments.h"
#include "lines/spanreader.h"

// Lines that mix scripts, written without a pause. Strokes that overlap make a block; blocks up to a wide gap make a
// word; every span of a word's blocks is read as one character. Which spans make up the text is decided by
// mixpath.h, or by the framework.
namespace umber {

// The words of a line.
struct MixedLine {
  BlockList blocks;  // all words are views of it
  tagMATRIXLST words[kMaxSegments];
  int count = 0;
};

// The whole way: the number of characters written to results, at most max.
int MIXRUNON_Recognize(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);

// Its steps. The classes that options stand for (SetMixedMode) come back into the mode.
void SetOrgMode(tagKAVRC& rc);
// False without memory.
bool MIXRUNON_BlockSegment(const SpanReader& reader, BlockList& blocks);
// Cuts the line's blocks into words and reads these. Blocks behind the last of kMaxSegments words stay unread. False
// without memory.
bool MIXRUNON_ReadWords(const tagKAVRC& rc, SpanReader& reader, MixedLine& line);

// Reads the spans of one word; size is that of the line's characters. `fruitless` counts the spans in a row that were
// no character; it goes on in the next word where that belongs to this one.
bool MIXRUNON_CharacterSegmentation(const tagKAVRC& rc, SpanReader& reader, const tagCFORM& form, int size,
                                    tagMATRIXLST& word, int* fruitless);

// Whether it is worth trying to read spans that begin with a block. Where nothing ends in front of it and something
// reaches past there, it isn't.
bool MayBeginAt(const tagMATRIXLST& word, int block);

}  // namespace umber
