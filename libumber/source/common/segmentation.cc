#include "common/segmentation.h"

#include <tuple>

namespace umber {

tagKAVRECT GetBoundRect(const tagCFORM& form, int first, int last) {
  tagKAVRECT box = {32767, 32767, 0, 0};
  for (int i = first; i <= last; ++i) {
    const tagKAVRECT& rect = form.pudBlock[i].udRect;
    box = box.Union(rect);
  }
  return box;
}

bool GetNextPart(const tagMATRIXLST& segment, int from, SegmentPart* part) {
  const int n = segment.udForm.nBlock;
  part->first = -1;
  int reach = -1;  // the last block that a readable span covers, of those that began so far
  for (int s = 0; s < n; ++s) {
    for (int e = n - 1; e > reach; --e) {
      if (segment.Distance(s, e) < kUnread) reach = e;
    }
    if (s < from) continue;
    const bool covered = s <= reach;
    if (covered && part->first < 0) part->first = s;
    if (!covered && part->first >= 0) return true;
    part->last = s;
  }
  return part->first >= 0;
}

void WORD_MakeBSEGMENTlist(tagMATRIXLST& segment, const SegmentPart& part, tagPATHCANDIDATE* path) {
  // The best way to read the blocks before i, counted from the part's first.
  struct Best {
    int left_out;
    int32_t distance;
    int characters;
    int start;  // of its last character; -1: the block before i is left out

    // Ten times the mean; earlier starts win ties.
    auto Key() const { return std::tuple(left_out, distance * 10 / std::max(characters, 1), start); }
  } best[kMaxSegmentBlocks + 1] = {};
  const int n = part.last - part.first + 1;
  for (int i = 1; i <= n; ++i) {
    best[i] = {best[i - 1].left_out + 1, best[i - 1].distance, best[i - 1].characters, -1};
    for (int s = 0; s < i; ++s) {
      const int32_t distance = segment.Distance(part.first + s, part.first + i - 1);
      if (distance >= kUnread) continue;
      const Best read = {best[s].left_out, best[s].distance + distance, best[s].characters + 1, s};
      if (read.Key() < best[i].Key()) best[i] = read;
    }
  }

  path->nChar = best[n].characters;
  path->nScore = best[n].distance * 10 / std::max(path->nChar, 1);
  path->nPenalty = 0;
  int place = path->nChar;
  for (int i = n; i > 0;) {
    const int start = best[i].start;
    if (start < 0) {
      --i;
      continue;
    }
    const int first = part.first + start;
    const int last = part.first + i - 1;
    path->udSeg[--place] = {first, last, 0, segment.Result(first, last)};
    i = start;
  }
}

}  // namespace umber
