/*
 * Checks the range of sample codes, the penalties between ranges, and the conversion of distances
 * at the corners of curves, between them and beyond their ends.
 */
#include "common/coderange.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

TEST(CodeRange, Ranges) {
  const std::u16string_view codes = u"가ㄱㅣ5aZéſ#¿あア×÷ 漢";
  std::string ranges;
  // One digit for each code, the number of its range. ſ is the last code of the Latin range; the
  // space, just before !, belongs to the others.
  for (const char16_t code : codes) ranges += static_cast<char>('0' + CRANGE_GetCodeRange(code));
  EXPECT_EQ(ranges, "0001222233456666");
  EXPECT_EQ(CRANGE_GetRangePenalty(kSymbolRange, kSymbolRange), 8);
  EXPECT_EQ(CRANGE_GetRangePenalty(9, kDigitRange), 20);
}

TEST(CodeRange, DistancesOnOneScale) {
  // The argument is a type or a number of strokes, depending on the function. A refusal shows as a
  // word before the unchanged distances.
  const auto convert = [](auto function, int argument, std::initializer_list<int> distances, auto... more) {
    tagKAVRESULT result;
    result.Clear();
    for (const int distance : distances) result.udCandList[result.nCand++].nDist = distance;
    std::string text = function(result, argument, more...) ? "" : "refused ";
    for (int i = 0; i < result.nCand; ++i) text += std::to_string(result.udCandList[i].nDist) + " ";
    return text;
  };
  EXPECT_EQ(convert(CRANGE_ConvertAlnumDistance, 1, {0, 250, 625, 5000}), "30 45 72 160 ");
  EXPECT_EQ(convert(CRANGE_ConvertAlnumDistance, 6, {167, 1400, 2500}), "30 45 160 ");
  EXPECT_EQ(convert(CRANGE_ConvertKanaDistance, 5, {62, 1200, 5000}), "30 45 160 ");
  EXPECT_EQ(convert(CRANGE_ConvertKanaDistance, 1, {}), "");
  EXPECT_EQ(convert(CRANGE_ConvertDistance, 16, {70}), "refused 70 ");
  // Converted to 30, 45 and 60, then doubled: 120 reaches the limit and is dropped. Times 4, even
  // the first gives 120.
  EXPECT_EQ(convert(CRANGE_ConvertDistanceByMulStroke, 1, {0, 250, 455}, 2, 100), "60 90 ");
  EXPECT_EQ(convert(CRANGE_ConvertDistanceByMulStroke, 1, {0, 250, 455}, 4, 100), "");
}

}  // namespace
}  // namespace umber
