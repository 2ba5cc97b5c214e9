/*
 * Checks the three steps of the shape rules with numbers small enough to follow: base and size
 * from a box, the list of alternatives, and the verdict on a place. Request builds the request
 * from mode and option bits and leaves the rest zero, so no European languages take part. Boxes
 * are written as top, left, right, bottom.
 */
#include "common/offsetclass.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

tagKAVRC Request(uint32_t mode, uint32_t option = 0) {
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  rc.nRecogOption = option;
  return rc;
}

TEST(OffsetClass, PlaceOnTheLine) {
  // Height counts both ends, 60 + 1 - 40 = 21, while the width is 30 - 10 = 20. So c gets 2 * 21 =
  // 42, and the hyphen gets base 60 + 20 = 80 and size 3 * 20 / 2 = 30.
  constexpr tagKAVRECT kBox = {40, 10, 30, 60};
  const struct {
    char16_t code;
    tagKAVRECT box;
    int base, size;
  } cases[] = {
      {'C', kBox, 60, 21},   {'c', kBox, 60, 42}, {'g', kBox, 50, 21},
      {'j', kBox, 53, 14},   {'t', kBox, 60, 26}, {u'É', kBox, 60, 14},
      {'0', kBox, 65, 26},   {'+', kBox, 70, 42}, {'_', kBox, 50, 30},
      {'-', kBox, 80, 30},   {'^', kBox, 90, 50}, {'\'', kBox, 92, 52},
      {u'ー', kBox, 80, 20}, {'.', kBox, 50, 1},  {',', {40, 10, 12, 45}, 42, 21},
  };
  for (const auto& c : cases) {
    tagBASEPOS position;
    ASSERT_TRUE(AOFFSET_GetBasePosition(c.code, c.box, &position));
    EXPECT_EQ(std::pair(position.nBase, position.nSize), std::pair(c.base, c.size)) << std::hex << +c.code;
  }
}

TEST(OffsetClass, AlternativesOfOneShape) {
  tagKAVRESULT result;
  result.Clear();
  result.udCandList[0] = {'9', 0, 30, {}};
  result.udCandList[1] = {'q', 0, 70, {}};
  result.udCandList[2] = {'g', 0, 90, {}};
  result.nCand = 3;
  // Holds the result by reference, so the change of a candidate further down shows in the next
  // call.
  const auto get = [&](tagKAVRC rc, char16_t code) {
    const SameShapes shapes = AOFFSET_GetSameShapes(rc, code, result);
    return std::u16string(shapes.begin(), shapes.end());
  };
  EXPECT_EQ(get(Request(kLetterDigitModes), '9'), u"qg");
  // The distance 70 of q is within 80, the 90 of g isn't; without the mixed option both are far
  // below 1000.
  EXPECT_EQ(get(Request(kLetterDigitModes, kMixedLower), '9'), u"q");  // the limit is lower
  // O isn't among the candidates either, but only a few codes such as g, q and the comma have to
  // be.
  EXPECT_EQ(get(Request(kUpperMode), 'o'), u"O");
  EXPECT_EQ(get(Request(kDigitMode), 'o'), u"");
  EXPECT_EQ(get(Request(kHiraganaMode), u'あ'), u"ぁ");
  // The comma isn't among the candidates.
  EXPECT_EQ(get(Request(kAlnumModes), '/'), u"");
  // The apostrophe, the other alternative of the slash, stays out because it is still no
  // candidate.
  result.udCandList[0].unCode = ',';
  EXPECT_EQ(get(Request(kAlnumModes), '/'), u",");
}

// A line at y = 100 whose capitals are 40 high, with the boxes of a capital, an accented capital, a small letter, a
// descender and marks.
TEST(OffsetClass, WhatThePlaceAdmits) {
  // Capitals begin at 100 - 40 + 1 = 61, with accents at 41. A capital is accepted down to 68 and
  // a small letter from 74 on, so 61 and 78 are clear cases.
  constexpr tagKAVRECT kCapitalBox = {61, 0, 30, 100};
  constexpr tagKAVRECT kAccentedBox = {41, 0, 30, 100};
  constexpr tagKAVRECT kSmallBox = {78, 0, 20, 100};
  constexpr tagKAVRECT kAccentedSmallBox = {65, 0, 20, 100};
  constexpr tagKAVRECT kHighMark = {60, 0, 5, 70};
  constexpr tagKAVRECT kLowMark = {95, 0, 5, 106};
  const struct {
    char16_t code, alt;
    tagKAVRECT box;
    Shift shift;
  } cases[] = {
      {'c', 'C', kCapitalBox, Shift::kCode},       {'c', 'C', kSmallBox, Shift::kKeep},
      {'C', 'c', kCapitalBox, Shift::kKeep},       {'C', 'c', kSmallBox, Shift::kCode},
      {u'ş', u'Ş', kSmallBox, Shift::kKeep},       {u'Ş', u'ş', kCapitalBox, Shift::kKeep},
      {u'ö', u'Ö', kAccentedBox, Shift::kCode},    {u'ö', u'Ö', kAccentedSmallBox, Shift::kKeep},
      {u'Ö', u'ö', kAccentedBox, Shift::kKeep},    {u'Ö', u'ö', kAccentedSmallBox, Shift::kCode},
      {',', '\'', kHighMark, Shift::kClass},       {',', '\'', kLowMark, Shift::kKeep},
      {'1', ',', kLowMark, Shift::kClass},         {'1', ',', kCapitalBox, Shift::kKeep},
      {'-', '_', {101, 0, 30, 103}, Shift::kCode}, {'-', '_', {80, 0, 30, 83}, Shift::kKeep},
      {'a', 'b', kCapitalBox, Shift::kKeep},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(AOFFSET_GetShiftMethod(Request(kAlnumModes), c.code, c.alt, 40, 100, c.box), c.shift)
        << std::hex << +c.code << " to " << +c.alt << " at " << std::dec << c.box.nTop;
  }
  // The box suits a capital, yet the request admits none.
  EXPECT_EQ(AOFFSET_GetShiftMethod(Request(kLowerMode), 'c', 'C', 40, 100, kCapitalBox), Shift::kKeep);
}

}  // namespace
}  // namespace umber
