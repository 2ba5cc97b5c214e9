/*
 * Brings distances of recognisers with different scales onto a common one, and sorts codes into
 * ranges with a price for changing between them. The conversions choose a curve by type or number
 * of strokes and go through CRANGE_ConvertDistance, which checks the type and overwrites the
 * distances in place. A list must therefore be converted just once.
 */
#include "common/coderange.h"

#include "common/calls.h"
#include "common/charclass.h"

namespace umber {
namespace {

// Rows are the range left, columns the one entered, in the order of CODERANGE. Staying in a range
// is free except among signs, which cost 8; between digit and sign it is only 6.
constexpr uint8_t kPenalties[7][7] = {
    {0, 28, 28, 28, 28, 28, 28},  //
    {28, 0, 20, 6, 20, 20, 20},   //
    {28, 20, 0, 16, 20, 20, 20},  //
    {28, 6, 16, 8, 20, 20, 20},   //
    {28, 20, 20, 20, 0, 20, 20},  //
    {28, 20, 20, 20, 20, 0, 20},  //
    {28, 20, 20, 20, 20, 20, 0},
};

// Straight lines between four points; level before the first and behind the last.
constexpr struct {
  // Within a curve, from must rise strictly, because the interpolation divides by the difference
  // of two neighbours.
  int32_t from, to;
} kCurves[16][4] = {
    {{8, 30}, {70, 71}, {103, 119}, {139, 160}},
    {{2, 30}, {250, 45}, {1000, 100}, {1760, 160}},
    {{1, 30}, {300, 45}, {1300, 100}, {1865, 160}},
    {{4, 30}, {400, 45}, {1550, 100}, {1900, 160}},
    {{31, 30}, {600, 45}, {1816, 100}, {2000, 160}},
    {{62, 30}, {1200, 45}, {1900, 100}, {2200, 160}},
    {{167, 30}, {1400, 45}, {2000, 100}, {2500, 160}},
    {{0, 30}, {240, 45}, {1000, 100}, {1760, 160}},
    {{8, 30}, {430, 45}, {1300, 100}, {2000, 160}},
    {{30, 30}, {700, 45}, {1450, 100}, {2000, 160}},
    {{48, 30}, {1000, 45}, {1800, 100}, {2000, 160}},
    {{62, 30}, {1200, 45}, {1900, 100}, {2200, 160}},
    {{167, 30}, {1400, 45}, {2000, 100}, {2500, 160}},
    // Not in use.
    {{5174, 30}, {17500, 65}, {30000, 100}, {50000, 160}},
    {{50, 30}, {500, 45}, {2000, 90}, {5000, 300}},
    {{50, 10}, {500, 200}, {1000, 400}, {5000, 2000}},
};

// For kana, 5 strokes give 7 + 4 = 11; 0 or 6 strokes give 7 + 5 = 12.
int ByStrokes(int first, int strokes) { return first + (strokes >= 1 && strokes <= 5 ? strokes - 1 : 5); }

}  // namespace

CODERANGE CRANGE_GetCodeRange(char16_t code) {
  const auto between = [code](char16_t first, char16_t last) { return first <= code && code <= last; };
  if (between(0xac00, 0xd7a3) || between(0x3131, 0x3163)) return kHangulRange;
  // Letters and digits also lie between ! and ~, so they must be tested before the signs. × and ÷
  // fall through to kOtherRange.
  if (IsAlphaMode(code) || (between(0xc0, 0x17f) && code != u'×' && code != u'÷')) return kLatinRange;
  if (IsNumericMode(code)) return kDigitRange;
  if (between('!', '~') || between(0xa1, 0xbf)) return kSymbolRange;
  if (IsHiraganaCode(code)) return kHiraganaRange;
  return IsKatakanaCode(code) ? kKatakanaRange : kOtherRange;
}

// Numbers above 6 count as kOtherRange; negative ones must not be passed.
int CRANGE_GetRangePenalty(int from, int to) { return kPenalties[std::min(from, 6)][std::min(to, 6)]; }

int32_t CRANGE_GetNormDist(int type, int32_t dist) {
  const auto& curve = kCurves[type];
  if (dist <= curve[0].from) return curve[0].to;
  if (dist >= curve[3].from) return curve[3].to;
  int i = 0;
  while (dist > curve[i + 1].from) ++i;
  const auto& a = curve[i];
  const auto& b = curve[i + 1];
  // Rounds down: with type 1, 625 lies between 250 and 1000 and gives 45 + 375 * 55 / 750 = 72.
  return a.to + (dist - a.from) * (b.to - a.to) / (b.from - a.from);
}

bool CRANGE_ConvertDistance(tagKAVRESULT& result, int type) {
  if (type < 0 || type >= static_cast<int>(std::size(kCurves))) return false;
  for (int i = 0; i < result.nCand; ++i) {
    int32_t& distance = result.udCandList[i].nDist;
    distance = CRANGE_GetNormDist(type, distance);
  }
  return true;
}

bool CRANGE_ConvertAlnumDistance(tagKAVRESULT& result, int strokes) {
  return CRANGE_ConvertDistance(result, ByStrokes(kAlnumDistances, strokes));
}

bool CRANGE_ConvertKanaDistance(tagKAVRESULT& result, int strokes) {
  return CRANGE_ConvertDistance(result, ByStrokes(kKanaDistances, strokes));
}

bool CRANGE_ConvertDistanceByMulStroke(tagKAVRESULT& result, int type, int factor, int32_t limit) {
  if (!CRANGE_ConvertDistance(result, type)) return false;
  for (int i = 0; i < result.nCand; ++i) {
    const int32_t product = result.udCandList[i].nDist * factor;
    // Cuts off all that follows too, so the list should be in ascending order. If the first
    // candidate reaches the limit, the list ends up empty and the answer is still true.
    if (product >= limit) {
      result.nCand = i;
      break;
    }
    result.udCandList[i].nDist = product;
  }
  return true;
}

}  // namespace umber
