/*
 * Runs the small kana functions over tables of cases and compares the codes in list order, first
 * candidate first. Size, place in the area and neighbours are tested apart, as each has its own
 * function. MakeResult builds the candidate list that a function then changes in place, and Codes
 * turns it back into text for the comparison.
 */
#include "bpmf/smallkana.h"

#include <gtest/gtest.h>

#include "common/calls.h"

namespace umber {
namespace {

// Rectangles are written top, left, right, bottom, so this area is 200 high and 500 wide.
constexpr tagKAVRECT kArea = {0, 0, 500, 200};

tagKAVRESULT MakeResult(std::u16string_view codes, const tagKAVRECT& box = {}) {
  tagKAVRESULT result;
  result.Clear();
  // The right side is evaluated before nCand grows, so the distances are 0, 10, 20 and so on: the
  // list starts out sorted, with room for a sign to be put back between two entries.
  for (const char16_t code : codes) result.udCandList[result.nCand++] = {code, 0, 10 * result.nCand, box};
  return result;
}

std::u16string Codes(const tagKAVRESULT& result) {
  std::u16string codes;
  for (int i = 0; i < result.nCand; ++i) codes += result.udCandList[i].unCode;
  return codes;
}

TEST(SmallKana, OneBySize) {
  // Twenty codes that all have a small form. Every insertion pushes one entry off the end, so
  // twenty come back, made from the first ten.
  const std::u16string full = u"ややああああああああああああああああああ";
  const struct {
    std::u16string_view codes;
    int16_t height;
    tagKAVRECT area;
    int rate;
    std::u16string_view expected;
  } kCases[] = {
      {u"ヤア", 60, kArea, 50, u"ャヤァア"},
      {u"ヤア", 150, kArea, 50, u"ヤャアァ"},
      {u"カキ", 150, kArea, 50, u"カヵキ"},
      {u"ヤ", 199, {0, 0, 500, 328}, 40, u"ヤャ"},  // higher than 40 percent, by a little in hundreds
      {u"ヤ", 60, kArea, 101, u"ヤ"},
      {u"", 60, kArea, 50, u""},
      {std::u16string_view(full).substr(0, 20), 60, kArea, 50, u"ゃやゃやぁあぁあぁあぁあぁあぁあぁあぁあ"},
  };
  for (const auto& c : kCases) {
    tagKAVRESULT result = MakeResult(c.codes);
    // The box is passed separately; the one in the candidates stays empty, as size alone decides
    // here. At rate 50 a height of 60 in 200 compares 6000 with 10000 and puts the small form
    // first, while 150 compares 15000 and puts it second.
    kavInsertSmallKanaBySize(result, {0, 0, 50, c.height}, c.area, c.rate);
    EXPECT_EQ(Codes(result), c.expected) << c.height;
  }
}

TEST(SmallKana, SignsByPlace) {
  constexpr struct {
    std::u16string_view codes;
    int16_t top, bottom;
    tagKAVRECT area;
    std::u16string_view expected;
  } kCases[] = {
      {u"ノ", 10, 40, kArea, u"'ノ"},  {u"ノ", 150, 180, kArea, u",ノ"}, {u"ノ", 85, 115, kArea, u"ノ"},
      {u"ノ", 10, 190, kArea, u"ノ"},  {u",a", 10, 40, kArea, u"a,"},    {u",a", 150, 180, kArea, u",a"},
      {u"'a", 150, 180, kArea, u"a'"}, {u"ー", 180, 185, kArea, u"_ー"}, {u"ー", 100, 105, kArea, u"ー"},
      {u",a", 10, 40, {}, u",a"},  // who says nothing about the area means no place
      {u"ー", 100, 105, {}, u"ー"},
  };
  tagKAVRC rc{};
  rc.nCandidate = 10;
  // Signs and kana are both allowed, so the modes don't keep a comma, an apostrophe or an
  // underscore from coming first.
  rc.nRecogMode = kSymbolMode | kKanaModes;
  for (const auto& c : kCases) {
    tagKAVRESULT result = MakeResult(c.codes);
    kavPostKanaByLocation(rc, result, {c.top, 0, 50, c.bottom}, c.area);
    EXPECT_EQ(Codes(result), c.expected) << c.top;
  }
}

TEST(SmallKana, LineByNeighbours) {
  constexpr tagKAVRECT kFull = {0, 0, 100, 100};
  constexpr tagKAVRECT kSmall = {45, 0, 50, 100};
  // As high as kSmall but at the top of the line, so that only the place can tell the two apart.
  constexpr tagKAVRECT kHigh = {0, 0, 50, 55};
  const struct {
    std::u16string_view text;
    std::vector<tagKAVRECT> boxes;
    std::u16string_view expected;
  } kCases[] = {
      {u"キヤベツ", {kFull, kSmall, kFull, kFull}, u"キャベツ"},
      {u"カツプ", {kFull, kSmall, kFull}, u"カップ"},
      {u"カツプ", {kFull, kHigh, kFull}, u"カツプ"},
      {u"ヤ", {kSmall}, u"ヤ"},
  };
  for (const auto& c : kCases) {
    std::vector<tagKAVRESULT> results;
    for (size_t i = 0; i < c.text.size(); ++i) results.push_back(MakeResult(c.text.substr(i, 1), c.boxes[i]));
    std::vector<tagKAVRESULT*> line;
    // Pointers are taken only once results is complete, since push_back may move its elements.
    for (tagKAVRESULT& result : results) line.push_back(&result);
    ConvertSmallKana(line);
    std::u16string text;
    for (const tagKAVRESULT& result : results) text += result.udCandList[0].unCode;
    EXPECT_EQ(text, c.expected);
  }
}

}  // namespace
}  // namespace umber
