/*
 * Checks CleanInk and NormalizeInk against tables of ink and expected results, both written as
 * text. The ink is run through the calls and turned back into text by Text for the comparison. The
 * cases of NormalizeInk go through CleanInk first, since it works on clean ink.
 */
#include "line_engine/character/prepare.h"

#include <gtest/gtest.h>

#include "line_engine/limits.h"
#include "support/line_model.h"

namespace line_engine {
namespace {

std::string Text(const std::vector<InkPoint>& ink) {
  std::string text;
  for (const InkPoint& p : ink) {
    if (p.IsInkEnd()) break;
    if (!text.empty()) text += ' ';
    text += p.IsMark() ? "|" : std::to_string(p.X()) + ',' + std::to_string(p.Y());
  }
  return text;
}

// Moved ink ends up centred: a box 100 wide and 200 high starts at (512 - 100) / 2 = 206 and (512
// - 200) / 2 = 156.
TEST(Prepare, CleansAndFitsInk) {
  const struct {
    std::string_view ink;
    std::string_view clean;
  } cases[] = {
      {"3,4 3,4 5,6 6,6 |", "3,4 5,6 6,6 |"},
      {"3,4 |", "3,4 3,4 |"},
      {"| 3,4 5,6 | | 7,8 9,9 |", "3,4 5,6 | 7,8 9,9 |"},
      {"0,0 511,511 |", "0,0 511,511 |"},
      {"1000,1000 1100,1200 |", "206,156 306,356 |"},  // moved
      {"0,0 599,299 |", "2,130 511,383 |"},            // scaled down
      {"-40,10 60,110 |", "206,206 306,306 |"},
  };
  for (const auto& c : cases) {
    std::vector<InkPoint> clean(64);
    CleanInk(support::EngineInk(c.ink).data(), clean);
    EXPECT_EQ(Text(clean), c.clean) << c.ink;
  }
  std::string many;
  for (int i = 0; i < 70; i++) many += "1,1 2,2 |";
  // A stroke here takes three entries, two points and a mark. Ten entries hold three strokes,
  // which take 9, and the end mark.
  std::vector<InkPoint> clean(kMaxCharacterPoints), few(10);
  EXPECT_EQ(CleanInk(support::EngineInk(many).data(), clean), kMaxStrokes);
  EXPECT_EQ(CleanInk(support::EngineInk(many).data(), few), 3);
}

TEST(Prepare, BringsInkToTheGrid) {
  const struct {
    int type;
    std::string_view ink;
    std::string_view grid;
  } cases[] = {
      // Half of the grid on either side of the centre, and no more than twice as wide as high.
      {1, "100,100 199,100 | 100,129 199,129 |", "1,18 62,18 | 1,44 62,44 |"},
      {3, "10,10 10,13 11,13 |", "31,1 31,62 62,62 |"},  // the centre lies on the edge
      {4, "100,100 200,200 |", "7,7 55,55 |"},
      {5, "100,100 200,200 |", "12,12 52,52 |"},
      {5, "100,100 200,200 150,400 | 20,300 400,20 |", "21,17 35,31 29,57 | 9,43 63,6 |"},
      {5, "7,7 |", ""},
      {6, "100,100 200,200 |", ""},
  };
  for (const auto& c : cases) {
    for (const Script* script : {&kChinese, &kThai}) {
      std::vector<InkPoint> grid(64);
      CleanInk(support::EngineInk(c.ink).data(), grid);
      // Without strokes there is no grid to compare, so it is emptied to match the empty text
      // expected for such ink.
      if (!NormalizeInk(*script, c.type, grid.data())) grid[0] = kInkEnd;
      EXPECT_EQ(Text(grid), c.grid) << "type " << c.type << ": " << c.ink << (script == &kThai ? ", Thai" : "");
    }
  }
}

}  // namespace
}  // namespace line_engine
