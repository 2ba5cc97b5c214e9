#pragma once

#include "common/records.h"
#include "porting/array.h"

// Text read word by word: the ink is cut into lines and words where its shadow on the page's edges is thin. Nothing
// calls it yet; it is for modes that hold Hangul syllables and Latin letters at once.
namespace umber {

// The number of characters written to results. A space stands between words and, in kLineMode, between lines.
int RecognizeByWord(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);

// The first stroke of each line or word and, as the last entry, the end of them all. boxes: of all strokes; size: of a
// character. False when memory is exhausted. Only kLineMode has more than one line.
using StrokeGroups = kavrin::MutableArray<int32_t>;
[[nodiscard]] bool GetLineSeparate(const tagKAVRC& rc, const tagKAVINK& ink, const tagKAVRECT* boxes, int size,
                                   StrokeGroups& lines);
[[nodiscard]] bool GetSpaceSeparate(const tagKAVINK& ink, int first, int end, const tagKAVRECT* boxes, int size,
                                    StrokeGroups& words);

// Reads a word as Latin characters and as Hangul and keeps the better reading.
int MIX_WordRecognition(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);
// A distance on a scale of 1, the best, to 100. kind: kHangulMode, kLetterDigitModes, or 0 for those of mixed lines.
int kavGetConfidenceLevel(int32_t distance, uint32_t kind);
// How characters stand beside each other: 0 overlapping or not on one line, 1 apart, 5 close.
int kavGetArrangeState(const tagKAVRESULT* results, int count);

// a receives the best of both readings of a character, at most max, with levels instead of distances. b is Hangul, and
// so are the syllables in a; if only_b, a has levels already.
void MergeRecogResults(int max, tagKAVRESULT& a, const tagKAVRESULT& b, bool only_b);
// Takes full stops out of a text. The new number of characters; the results behind them are empty.
int RemoveDotsFromResult(tagKAVRESULT* results, int count);

}  // namespace umber
