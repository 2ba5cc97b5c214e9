#pragma once

#include "common/records.h"

// Distances of different recognisers on one scale, about 30 for a perfect match to 160 for a hopeless one, so that
// their candidates can stand in one list; and which kind of character a code is.
namespace umber {

enum CODERANGE : int {
  kHangulRange,
  kDigitRange,
  kLatinRange,
  kSymbolRange,
  kHiraganaRange,
  kKatakanaRange,
  kOtherRange
};

CODERANGE CRANGE_GetCodeRange(char16_t code);
// What a change of range within a word costs.
int CRANGE_GetRangePenalty(int from, int to);

// The curve that a recogniser's distances follow. Those of Latin characters and kana depend on the number of strokes:
// kAlnumDistances is that for one stroke, the next four those for 2 to 5, the sixth that for all others.
enum tagDISTCONVTYPE : int { kJasoDistances = 0, kAlnumDistances = 1, kKanaDistances = 7 };

int32_t CRANGE_GetNormDist(int type, int32_t dist);  // type: 0 to 15
// Converts the candidates' distances in place. False, and nothing changed, for a type that doesn't exist.
bool CRANGE_ConvertDistance(tagKAVRESULT& result, int type);
bool CRANGE_ConvertAlnumDistance(tagKAVRESULT& result, int strokes);
bool CRANGE_ConvertKanaDistance(tagKAVRESULT& result, int strokes);
// Also multiplies them, and ends the list before the first one that reaches the limit.
bool CRANGE_ConvertDistanceByMulStroke(tagKAVRESULT& result, int type, int factor, int32_t limit);

}  // namespace umber
