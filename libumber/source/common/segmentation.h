#pragma once

#include "common/segments.h"

namespace umber {

// The box of the blocks first to last.
tagKAVRECT GetBoundRect(const tagCFORM& form, int first, int last);

// A part of a segment whose every block belongs to some span that could be read. Blocks between parts are scribbles;
// each part is searched on its own.
struct SegmentPart {
  int first, last;
};
// The next part that begins at block from or later. False when there is none.
bool GetNextPart(const tagMATRIXLST& segment, int from, SegmentPart* part);

// The path that block by block has the least mean distance so far. It always exists: where no readable spans meet, it
// leaves out as few blocks as possible. Cheaper than a search, and worse.
void WORD_MakeBSEGMENTlist(tagMATRIXLST& segment, const SegmentPart& part, tagPATHCANDIDATE* path);

}  // namespace umber
