#pragma once

#include "bpmf/linecells.h"

// How well the spans of a line's blocks read as a kana by their places in the line. The recogniser judges the ink of a
// span alone; these rules look at what stands beside it.
namespace umber {

// Right after a span was read: by its first candidate and how near its blocks are to each other and to others.
void KANA_DistRegulation(const LineCells& cells, const tagKAVINKC& ink, int size, int first, int last,
                         tagKAVRESULT& result);
// When all are: small and high pieces beside whole kana, and い made of two kana.
void KANA_RegByBlockLocation(LineCells& cells, int size);
void KANA_RegByCompositionRule(LineCells& cells);

}  // namespace umber
