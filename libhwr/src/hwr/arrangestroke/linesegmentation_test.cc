#include "hwr/arrangestroke/linesegmentation.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>
#include <vector>

#include "hwr/arrangestroke/testpage.h"
#include "hwr/common/inktext.h"
#include "support/failing_allocator.h"

namespace kavrin::hwr {
namespace {

using Numbers = LineSegmentation::Numbers;
using Lines = MutableArray<Numbers>;

// The strokes in another order: the i-th is the order[i]-th of the ink.
Trace Reorder(const Trace& ink, const std::vector<int>& order) {
  const ConstSegment strokes(ink, Trace::kAnyMark);
  Trace out;
  for (const int i : order) out.Append(strokes[i].begin(), strokes[i].end() + 1);
  return out;
}

// "0 2 | 1 3": the stroke numbers of each line, which the marks of the rewritten ink must fit.
std::string Split(Trace ink) {
  const Trace before = ink;
  const ConstSegment strokes(before, Trace::kAnyMark);
  Numbers order;
  if (LineSegmentation().Run(&ink, &order) != 0) return "none";
  std::string text;
  const Point* at = ink.begin();
  for (const int32_t number : order) {
    text += std::to_string(number) + " ";
    for (const Point& p : strokes[number]) EXPECT_EQ(p, *at++);
    EXPECT_EQ(at->y | Trace::kEndLine, Trace::kEndStroke | Trace::kEndLine);
    if (at++->y & Trace::kEndLine) text += "| ";
  }
  EXPECT_EQ(at, ink.end());
  return text.substr(0, text.size() - 3);
}

Trace Join(Trace a, const Trace& b) {
  a.Append(b);
  return a;
}

// Dots along a line.
Trace Dots(int32_t count, int32_t y) {
  Trace ink;
  for (int32_t i = 0; i < count; ++i) ink.Append(Ink(std::to_string(20 + i * 50) + "," + std::to_string(y) + " |"));
  return ink;
}

TEST(LineSegmentation, SplitsThePage) {
  const struct {
    const char* name;
    Trace ink;
    const char* lines;
  } cases[] = {
      {"no ink", Trace(), "none"},
      {"only an erase stroke", Ink("1,1 5,5 |8"), "none"},
      {"too few strokes", Page(11, 1, 9), "0 1 2 3 4 5 6 7 8 9 10"},
      {"one line", Page(1, 12, 9), "0 1 2 3 4 5 6 7 8 9 10 11"},
      {"two lines", Page(2, 6, 9), "0 1 2 3 4 5 | 6 7 8 9 10 11"},
      {"two lines, their four words in odd order",
       Reorder(Page(2, 10, 9), {15, 16, 17, 18, 19, 5, 6, 7, 8, 9, 0, 1, 2, 3, 4, 10, 11, 12, 13, 14}),
       "5 6 7 8 9 10 11 12 13 14 | 0 1 2 3 4 15 16 17 18 19"},
      {"dots above the first line", Join(Page(2, 6, 9), Dots(3, -45)), "0 1 2 3 4 5 12 13 14 | 6 7 8 9 10 11"},
      {"dots below the last line", Join(Page(2, 6, 9), Dots(3, 185)), "0 1 2 3 4 5 | 6 7 8 9 10 11 12 13 14"},
      {"with an erase stroke and an empty one", Join(Ink("5,5 200,90 |8 |"), Page(2, 6, 9)),
       "2 3 4 5 6 7 | 8 9 10 11 12 13"},
      {"too far apart to scale", Join(Page(2, 6, 9), Ink("-2000000000,-2000000000 2000000000,2000000000 |")),
       "0 1 2 3 4 5 6 7 8 9 10 11 12"},
  };
  for (const auto& c : cases) EXPECT_EQ(Split(c.ink), c.lines) << c.name;
}

TEST(LineSegmentation, KeepsTheLinesOfALongPage) {
  MutableArray<Trace> lines;
  ASSERT_EQ(LineSegmentation().Run(Page(100, 10, 9), lines), 0);
  EXPECT_EQ(lines.size(), 100);
}

TEST(LineSegmentation, SplitsAtBlankRowsWhenAsked) {
  const struct {
    const char* name;
    Trace ink;
    uint32_t few;      // lines of RunFewStrokes, 0 when it stays one
    uint32_t stacked;  // those of RunStacked
  } cases[] = {
      {"no ink", Trace(), 0, 0},
      {"one line", Page(1, 4, 9), 0, 0},
      {"a letter with its dot", Ink("0,30 0,90 | 0,10 |"), 0, 0},
      {"three bars, or two lines", Ink("0,0 90,3 | 0,40 90,40 | 0,80 90,82 |"), 2, 0},
      {"two letters over two", Page(2, 2, 9), 2, 2},
      {"close lines, or the parts of two letters", Ink("0,0 0,40 | 20,0 20,40 | 0,43 0,83 | 20,43 20,83 |"), 2, 0},
      {"many strokes", Page(2, 6, 9), 0, 2},
      {"a list", Page(9, 2, 9), 0, 9},
  };
  for (const auto& c : cases) {
    MutableArray<Trace> lines;
    EXPECT_EQ(LineSegmentation().RunFewStrokes(c.ink, lines) == 0 ? lines.size() : 0, c.few) << c.name;
    EXPECT_EQ(LineSegmentation().RunStacked(c.ink, lines) == 0 ? lines.size() : 0, c.stacked) << c.name;
  }
}

TEST(LineSegmentation, LosesNoStroke) {
  std::mt19937 random(1);
  int split = 0;
  for (int round = 0; round < 100; ++round) {
    Trace ink;
    const int32_t strokes = 12 + random() % 30;
    const int32_t size = 100 << random() % 5;
    for (int32_t i = 0; i < strokes; ++i) {
      const int32_t x = random() % size;
      const int32_t y = random() % size;
      for (int n = 1 + random() % 4; n > 0; --n) {
        ink.PushBack({x + int32_t(random() % 60), y + int32_t(random() % 40), 0});
      }
      ink.PushBack(Trace::Mark(Trace::kEndStroke));
    }
    Numbers order;
    ASSERT_EQ(LineSegmentation().Run(&ink, &order), 0);
    split += std::count_if(ink.begin(), ink.end(), [](const Point& p) { return p == Trace::Mark(17); }) > 1;
    std::sort(order.begin(), order.end());
    ASSERT_EQ(order.size(), static_cast<uint32_t>(strokes));
    for (int32_t i = 0; i < strokes; ++i) ASSERT_EQ(order[i], i);
  }
  EXPECT_GT(split, 15);
}

TEST(LineSegmentation, WithoutMemoryTheInkStaysWhole) {
  const Trace page = Page(2, 6, 9);
  const int failures = support::ForEachFailedAllocation([&](int n) {
    MutableArray<Trace> lines;
    if (LineSegmentation().Run(page, lines) != 0) {
      EXPECT_TRUE(lines.empty()) << n;
      return;
    }
    uint32_t size = 0;
    for (const Trace& line : lines) size += line.size();
    EXPECT_EQ(size, page.size()) << n;
  });
  EXPECT_GT(failures, 50);
}

TEST(LineSegmentation, EstimatesTheCharacterSize) {
  const struct {
    const char* ink;
    int32_t size;
  } cases[] = {
      {"", 0},
      {"| |", 0},
      {"3,5 4,25 |", 20},
      {"0,0 0,10 | 0,0 0,30 | 0,0 0,21 |", 25},
      // Erase strokes end no stroke; dots leave the height of the ink.
      {"0,0 0,10 |8 0,4 0,20 | 0,0 |", 20},
      {"0,0 | 0,50 |", 50},
      {"0,-2000000000 0,2000000000 | 0,0 |", 2147483647},
  };
  for (const auto& c : cases) EXPECT_EQ(LineSegmentation::EstimateCharSize(Ink(c.ink)), c.size) << c.ink;
}

TEST(LineSegmentation, GivesEachStrokeToABand) {
  // Two paths that cross between x = 1 and x = 2.
  MutableArray<Numbers> paths;
  paths.PushBack(Array({10, 10, 20}));
  paths.PushBack(Array({20, 20, 10}));
  Lines lines;
  EXPECT_TRUE(LineSegmentation::SeperateLine(paths, Ink("0,9 0,10 | 1,19 1,20 | 2,9 2,10 2,19 2,20 |"), lines));
  std::string text;
  for (const Numbers& line : lines) text += Text(line) + "|";
  EXPECT_EQ(text, "0 4 5 6|1 2|3 7|");
}

TEST(LineSegmentation, JoinsLinesThatStandSideBySide) {
  const struct {
    Rect a;
    Rect b;
    bool same;
  } cases[] = {
      {{0, 0, 100, 20}, {110, 10, 200, 30}, true},  {{0, 0, 100, 20}, {110, 21, 200, 41}, true},  // touching rows
      {{0, 0, 100, 20}, {110, 22, 200, 41}, false},                                               // apart
      {{0, 0, 100, 20}, {92, 10, 200, 30}, true},   // overlapping by 9 units
      {{0, 0, 100, 20}, {91, 10, 200, 30}, false},  // by 10, half a character
      {{0, 0, 30, 40}, {31, 30, 71, 60}, false},    // not flat enough
  };
  for (const auto& c : cases) {
    EXPECT_EQ(LineSegmentation::IsSameLine(Array({0}), Array({1}), 20, Array<Rect>({c.a, c.b})), c.same)
        << c.b.left << ' ' << c.b.top;
  }
}

TEST(LineSegmentation, StartsPathsInWhiteRows) {
  const struct {
    const char* name;
    std::vector<int32_t> profile;
    int32_t char_size;
    const char* starts;
  } cases[] = {
      {"the middle has the minimum", {5, 3, 3, 4}, 25, "1"},
      {"the first row with the minimum", {5, 4, 3, 3}, 25, "2"},
      {"a valley of one line", std::vector<int32_t>(9), 4, "1 3 6"},
      {"a valley of two lines", std::vector<int32_t>(17), 4, "2 6 10 14"},
  };
  for (const auto& c : cases) {
    Numbers profile;
    profile.Append(c.profile.data(), c.profile.data() + c.profile.size());
    Numbers starts;
    const auto valley = Array<LineSegmentation::Valley>({{0, static_cast<int32_t>(profile.size()) - 1}});
    EXPECT_TRUE(LineSegmentation::GetStartPosition(profile, valley, c.char_size, starts));
    EXPECT_EQ(Text(starts), c.starts) << c.name;
  }
  // A flat profile has only white rows or none.
  for (const int32_t value : {0, 7}) {
    MutableArray<LineSegmentation::Valley> valleys;
    EXPECT_TRUE(LineSegmentation::GetValleyPosition(Array({value, value, value}), 0, 3, valleys));
    EXPECT_EQ(valleys.size(), value == 0 ? 1u : 0u);
  }
}

TEST(LineSegmentation, MakesTheSpaceInsideAWordDear) {
  // The strokes 3 and 6 stand in row 4, at the columns 10 and 20; each is a group by itself.
  const struct {
    const char* ink;
    int32_t between;
  } cases[] = {
      {"0,0 | 0,2 | 10,4 | 0,6 | 0,8 | 20,4 |", 1000},
      {"0,0 | 0,2 | 10,4 | 0,6 | 0,8 | 0,10 | 0,12 | 0,14 | 20,4 |", 0},
  };
  for (const auto& c : cases) {
    Trace ink = Ink(c.ink);
    LineSegmentation::CostMatrix matrix;
    ASSERT_TRUE(LineSegmentation::GetCostMatrix(ink, ink, 2, matrix));
    EXPECT_EQ(matrix.At(4, 9), 0);
    EXPECT_EQ(matrix.At(4, 10), 2 * LineSegmentation::CostMatrix::kInk + c.between);
    EXPECT_EQ(matrix.At(4, 19), c.between);
    EXPECT_EQ(matrix.At(4, 20), 2 * LineSegmentation::CostMatrix::kInk);
  }
}

TEST(LineSegmentation, FindsAWayAroundInk) {
  const struct {
    std::vector<std::string> rows;
    const char* path;
  } cases[] = {
      {{"     ", "     ", "     "}, "1 1 1 1 1"},
      // It turns where it comes near to ink, which costs a little.
      {{"     ", " .#  ", "  #  "}, "1 1 0 0 0"},
      {{"  #  ", " .#  ", "     "}, "1 1 2 2 2"},
      {{"  #  ", " .#  ", "  #  "}, "none"},
      {{" #   ", ".  # ", " #   "}, "1 1 1 0 0"},
  };
  for (const auto& c : cases) {
    LineSegmentation::CostMatrix matrix;
    matrix.width = 5;
    matrix.height = 3;
    for (const std::string& row : c.rows) {
      for (const char cell : row) matrix.cells.PushBack(cell == '#' ? LineSegmentation::CostMatrix::kInk : cell == '.');
    }
    Numbers path;
    const bool found = LineSegmentation::FindSegmentationPath(1, 1, matrix, path);
    EXPECT_EQ(found ? Text(path) : "none", c.path) << c.rows[0] << '/' << c.rows[1] << '/' << c.rows[2];
  }
}

TEST(LineSegmentation, CutsAStripOutOfTheInk) {
  // 35 % of the width from 0 to 100.
  Trace out;
  EXPECT_TRUE(LineSegmentation::CutTrace(Ink("0,0 100,100 | 70,0 0,70 20,0 90,70 | 50,0 60,0 |"), {0, 35}, out));
  EXPECT_EQ(Text(out), "0,0 35,35 | 35,35 0,70 20,0 35,15 |");
}

}  // namespace
}  // namespace kavrin::hwr
