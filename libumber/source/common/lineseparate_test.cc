/*
 * Tests the cutting on drawn triangles whose gaps lie on either side of the thresholds, then
 * levels, arrangement and the list functions on results made by hand. Separate draws the strokes,
 * measures their boxes and runs both separating functions in the order that reading needs, lines
 * before words.
 */
#include "common/lineseparate.h"

#include <gmock/gmock.h>

#include "common/blockmeasures.h"
#include "common/testink.h"

namespace umber {
namespace {

using Places = std::vector<TestPoint>;

// A triangle, 40 units high and wide, at each place. The lines' first strokes, and the words' of the first line.
std::pair<std::vector<int>, std::vector<int>> Separate(const Places& places, uint32_t mode = 0) {
  std::vector<TestStroke> strokes;
  for (const auto& [x, y] : places) strokes.push_back({{x, y}, {x + 40, y + 20}, {x, y + 40}, {x, y}});
  const tagKAVINK ink = DrawTestInk(strokes);
  tagKAVRECT boxes[kMaxStrokes];
  int width;
  int height;
  WORD_CharSizeEstimation(ink, boxes, &width, &height);
  StrokeGroups lines;
  StrokeGroups words;
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  // The size is fixed at 40 rather than estimated, so the thresholds are known: 14 empty bins for
  // a space.
  EXPECT_TRUE(GetLineSeparate(rc, ink, boxes, 40, lines));
  EXPECT_TRUE(GetSpaceSeparate(ink, 0, lines[1], boxes, 40, words));
  return {{lines.begin(), lines.end()}, {words.begin(), words.end()}};
}

TEST(LineSeparate, LinesAndWords) {
  using Groups = std::vector<int>;
  // The gap from 90 to 122 leaves 15 empty bins, enough for a space; the one from 90 to 110 below
  // leaves only 9.
  const Places wide = {{0, 0}, {50, 0}, {122, 0}, {172, 0}};
  EXPECT_EQ(Separate(wide).second, (Groups{0, 2, 4}));
  EXPECT_EQ(Separate({{0, 0}, {50, 0}, {110, 0}, {160, 0}}).second, (Groups{0, 4}));
  const Places two = {{0, 0}, {50, 0}, {0, 80}, {50, 80}};
  EXPECT_EQ(Separate(two).first, (Groups{0, 4}));
  EXPECT_EQ(Separate(two, kLineMode).first, (Groups{0, 2, 4}));
  // The last stroke goes back to the first line.
  EXPECT_EQ(Separate({{0, 0}, {0, 80}, {50, 80}, {50, 0}}, kLineMode).first, (Groups{0, 4}));
}

TEST(LineSeparate, Levels) {
  EXPECT_EQ(kavGetConfidenceLevel(30, kHangulMode), 1);
  EXPECT_EQ(kavGetConfidenceLevel(65, kHangulMode), 50);
  EXPECT_EQ(kavGetConfidenceLevel(560, kLetterDigitModes), 50);
  EXPECT_EQ(kavGetConfidenceLevel(kUnread, 0), 100);

  // Three boxes, each 20 wide. Steps of 30 leave gaps of 10, steps of 20 make them touch, and
  // steps of 10 overlap by 10 at a mean width of 13.
  const auto arrange = [](int step) {
    tagKAVRESULT results[3];
    for (int i = 0; i < 3; ++i) {
      results[i].udCandList[0].udRect = {0, static_cast<int16_t>(step * i), static_cast<int16_t>(step * i + 20), 30};
    }
    return kavGetArrangeState(results, 3);
  };
  EXPECT_EQ(arrange(30), 1);
  EXPECT_EQ(arrange(20), 5);
  EXPECT_EQ(arrange(10), 0);
}

TEST(LineSeparate, ListsOfResults) {
  tagKAVRESULT latin;
  latin.Clear();
  latin.nCand = 2;
  latin.udCandList[0] = {'o', 0, 560, {}};  // level 50
  latin.udCandList[1] = {'a', 0, 1100, {}};
  tagKAVRESULT hangul = latin;
  hangul.udCandList[0] = {u'이', 0, 30, {}};
  hangul.udCandList[1] = {u'어', 0, 86, {}};  // level 80
  MergeRecogResults(3, latin, hangul, false);
  ASSERT_EQ(latin.nCand, 3);
  // In order of level: 1, 50 and 80. The letter a has level 100 and finds no place among three.
  const char16_t codes[] = {u'이', 'o', u'어', kNoCode};
  for (int i = 0; i < 4; ++i) EXPECT_EQ(latin.udCandList[i].unCode, codes[i]) << i;

  tagKAVRESULT text[] = {hangul, hangul, latin};
  text[0].udCandList[0].unCode = '.';
  text[1].udCandList[0].unCode = 'x';
  EXPECT_EQ(RemoveDotsFromResult(text, 3), 2);
  EXPECT_EQ(text[0].udCandList[0].unCode, 'x');
  EXPECT_EQ(text[2].nCand, 0);
}

}  // namespace
}  // namespace umber
