/*
 * Checks how strokes are grouped into lines of writing, on generated pages and small inks spelled
 * out as text. The helpers build traces whose stroke numbers are known in advance, and tables of
 * cases give the expected grouping or number of lines. Split covers the form of Run that rewrites
 * the ink in place and compares the result with the original points; other tests use the form that
 * hands out one trace per line. Random inks and failing allocations then check that no stroke is
 * dropped and that a failed run hands out no lines.
 */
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
  // The + 1 takes in the mark behind the stroke; without it the strokes would run together in the
  // new trace.
  for (const int i : order) out.Append(strokes[i].begin(), strokes[i].end() + 1);
  return out;
}

// "0 2 | 1 3": the stroke numbers of each line, which the marks of the rewritten ink must fit.
std::string Split(Trace ink) {
  // Run rewrites the ink, while the numbers in order refer to the strokes as they were, so they
  // are looked up in an untouched copy.
  const Trace before = ink;
  const ConstSegment strokes(before, Trace::kAnyMark);
  Numbers order;
  if (LineSegmentation().Run(&ink, &order) != 0) return "none";
  std::string text;
  const Point* at = ink.begin();
  for (const int32_t number : order) {
    text += std::to_string(number) + " ";
    for (const Point& p : strokes[number]) EXPECT_EQ(p, *at++);
    // With kEndLine set on both sides, a mark passes with or without that bit, but fails when
    // kEndStroke is absent.
    EXPECT_EQ(at->y | Trace::kEndLine, Trace::kEndStroke | Trace::kEndLine);
    if (at++->y & Trace::kEndLine) text += "| ";
  }
  EXPECT_EQ(at, ink.end());
  // The last stroke should also end a line, so the text closes with a separator: "0 1 | " loses
  // three characters and becomes "0 1".
  return text.substr(0, text.size() - 3);
}

// The strokes of b are numbered on from those of a: dots joined to a page of 12 letters become 12,
// 13 and 14.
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
  // Within a line the expected numbers keep the order of the ink, not that from left to right. In
  // the case of the odd order, strokes 5 to 9 are the second word of the upper line and 10 to 14
  // its first, yet 5 comes first. Erase and empty strokes use up numbers but don't appear in the
  // result, so the page behind them starts at 2.
  const struct {
    const char* name;
    Trace ink;
    const char* lines;
  } cases[] = {
      {"no ink", Trace(), "none"},
      {"only an erase stroke", Ink("1,1 5,5 |8"), "none"},
      {"one letter, or three of its parts", Page(3, 1, 9), "0 1 2"},
      {"a list of letters", Page(4, 1, 9), "0 | 1 | 2 | 3"},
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

// A word in one go, 100 units high.
Trace Word(int32_t x, int32_t y) {
  Trace ink;
  // A zigzag of 41 points, 400 units wide: even points lie at y, odd ones at y + 100.
  for (int32_t i = 0; i <= 40; ++i) ink.PushBack({x + 10 * i, y + (i % 2 == 0 ? 0 : 100), 0});
  ink.PushBack(Trace::Mark(Trace::kEndStroke));
  return ink;
}

TEST(LineSegmentation, CountsLinesOfAnyForm) {
  // Lines that slope by more than their distance.
  Trace sloping;
  // The sixth word of the upper line starts at y = 300, below the first word of the lower line at
  // 220, so no level cut separates the two.
  for (int32_t i = 0; i < 12; ++i) sloping.Append(Word(i % 6 * 500, i % 6 * 60 + i / 6 * 220));
  Trace steep;
  // Here the second word of the upper line, at y = 200, is almost level with the first of the
  // lower one, at 220; only their places along the slope tell them apart.
  for (int32_t i = 0; i < 12; ++i) steep.Append(Word(i % 6 * 500, i % 6 * 200 + i / 6 * 220));
  // Each a little to the right of the one above.
  Trace list;
  for (int32_t i = 0; i < 5; ++i) Letter(i * 3, i * 64, 0, 9, list);
  // Two rows of characters whose parts stand above each other.
  Trace stacked;
  // The parts of a character are 40 units high and start 50 apart, which leaves a gap of 10. A
  // character ends at 90 and the next row starts at 130, a gap of 40, so only the wider gap may
  // split.
  for (int32_t i = 0; i < 8; ++i) {
    const int32_t x = i % 4 * 120;
    const int32_t y = i / 4 * 130;
    for (const int32_t part : {0, 50}) {
      for (const Point p : {Point{x, y + part, 0}, Point{x + 90, y + part, 0}, Point{x + 90, y + part + 40, 0},
                            Trace::Mark(Trace::kEndStroke)}) {
        stacked.PushBack(p);
      }
    }
  }
  const Trace question =
      Ink("0,300 0,400 0,500 5,400 9,300 90,320 95,410 100,500 | 200,300 130,400 200,500 250,400 200,300 | "
          "300,180 330,110 380,100 440,150 420,170 400,260 370,390 | 370,495 372,500 |");
  // The form matters as much as the ink: the same two strokes count as two lines from left to
  // right but as one character when stacked. The last case spans the whole 32-bit range, so a
  // height taken as a 32-bit difference would overflow.
  const struct {
    const char* name;
    Trace ink;
    LineForm form;
    uint32_t lines;
  } cases[] = {
      {"a long page", Page(100, 10, 9), kLeftToRight, 100},
      {"the same from the right", Page(100, 10, 9), kRightToLeft, 100},
      {"two words above each other", Join(Word(0, 0), Word(0, 250)), kJoined, 2},
      {"a word and a dot", Join(Word(0, 0), Ink("310,-30 312,-28 |")), kJoined, 1},
      {"a tail that reaches into the next line", Join(Join(Word(0, 0), Ink("380,0 380,260 |")), Word(0, 220)), kJoined,
       2},
      {"sloping lines", sloping, kJoined, 2},
      {"steep lines", steep, kJoined, 2},
      {"a list of letters", list, kLeftToRight, 5},
      {"no?", question, kLeftToRight, 1},
      {"characters of several parts", stacked, kStacked, 2},
      {"7 above 2", Ink("0,0 60,0 20,90 | 5,140 50,130 55,160 0,220 60,220 |"), kLeftToRight, 2},
      {"parts as high, of one character", Ink("0,0 60,0 20,90 | 5,140 50,130 55,160 0,220 60,220 |"), kStacked, 1},
      {"一 above 人", Ink("0,50 90,50 | 50,160 45,200 0,240 | 50,195 100,240 |"), kStacked, 2},
      {"说",
       Ink("20,5 31,14 | 0,39 24,35 21,71 36,60 | 44,9 52,17 | 70,0 73,4 60,18 | 40,28 47,49 | 45,28 69,25 65,40 | "
           "49,47 71,44 | 46,55 46,65 29,84 | 57,47 65,80 87,78 90,62 |"),
       kStacked, 1},
      {"four letters of one stroke",
       Ink("0,0 99,45 0,90 | 0,108 99,153 0,198 | 0,216 99,261 0,306 | 0,324 99,369 0,414 |"), kAlone, 4},
      {"二 with short bars", Ink("20,0 70,0 | 0,60 100,60 |"), kStacked, 1},
      {"an i whose dot is as long as its stem", Ink("20,0 15,60 | 10,90 10,150 |"), kLeftToRight, 1},
      {"the rings of an 8", Ink("9,0 0,9 9,18 18,9 9,0 | 9,21 0,30 9,39 18,30 9,21 |"), kLeftToRight, 1},
      {"a colon of small rings", Ink("3,0 0,3 3,6 6,3 | 3,30 0,33 3,36 6,33 |"), kLeftToRight, 1},
      {"one of them", Ink("0,0 90,0 90,40 | 0,50 90,50 90,90 | 0,60 0,90 | 40,50 40,90 |"), kStacked, 1},
      {"far apart", Ink("0,-2147483648 9,-2147483648 | 0,2147483647 9,2147483647 |"), kJoined, 2},
  };
  for (const auto& c : cases) {
    MutableArray<Trace> lines;
    ASSERT_EQ(LineSegmentation().Run(c.ink, lines, c.form), 0) << c.name;
    EXPECT_EQ(lines.size(), c.lines) << c.name;
  }
}

TEST(LineSegmentation, SplitsFewStrokesAtBlankRows) {
  const struct {
    const char* name;
    Trace ink;
    uint32_t lines;  // 0 when it stays one
  } cases[] = {
      {"no ink", Trace(), 0},
      {"one line", Page(1, 4, 9), 0},
      {"a letter with its dot", Ink("0,30 0,90 | 0,10 |"), 0},
      {"three bars", Ink("0,0 90,3 | 0,40 90,40 | 0,80 90,82 |"), 0},
      {"two letters over two", Page(2, 2, 9), 2},
      {"close lines", Ink("0,0 0,40 | 20,0 20,40 | 0,43 0,83 | 20,43 20,83 |"), 2},
      {"many strokes", Page(2, 6, 9), 0},
  };
  for (const auto& c : cases) {
    MutableArray<Trace> lines;
    // A refusal counts as 0 lines. Success with a single line would give 1 and so fail the cases
    // that expect 0.
    EXPECT_EQ(LineSegmentation().RunFewStrokes(c.ink, lines) == 0 ? lines.size() : 0, c.lines) << c.name;
  }
}

TEST(LineSegmentation, LosesNoStroke) {
  // The fixed seed gives the same inks on each run, so a failing round can be repeated.
  std::mt19937 random(1);
  int split = 0;
  for (int round = 0; round < 100; ++round) {
    Trace ink;
    const int32_t strokes = 12 + random() % 30;
    // From 100 to 1600 units: the same number of strokes ranges from heavily overlapping to widely
    // scattered.
    const int32_t size = 100 << random() % 5;
    for (int32_t i = 0; i < strokes; ++i) {
      const int32_t x = random() % size;
      const int32_t y = random() % size;
      for (int n = 1 + random() % 4; n > 0; --n) {
        // The braces fix the order of the two draws, x before y; as plain function arguments they
        // could be drawn either way round.
        ink.PushBack({x + int32_t(random() % 60), y + int32_t(random() % 40), 0});
      }
      ink.PushBack(Trace::Mark(Trace::kEndStroke));
    }
    Numbers order;
    ASSERT_EQ(LineSegmentation().Run(&ink, &order), 0);
    split += std::count_if(ink.begin(), ink.end(), [](const Point& p) { return p == Trace::Mark(17); }) > 1;
    // Once sorted, the numbers must be exactly 0 to strokes - 1, which rules out both lost and
    // repeated strokes. The size is asserted first because the loop indexes order up to strokes.
    std::sort(order.begin(), order.end());
    ASSERT_EQ(order.size(), static_cast<uint32_t>(strokes));
    for (int32_t i = 0; i < strokes; ++i) ASSERT_EQ(order[i], i);
  }
  // Keeping every ink in one piece would pass the checks above, so at least 16 of the 100 rounds
  // must have more than one of the counted marks.
  EXPECT_GT(split, 15);
}

TEST(LineSegmentation, WithoutMemoryTheInkStaysWhole) {
  // Built ahead of the callback, so that the allocations made in it don't include those of the
  // page.
  const Trace page = Page(2, 6, 9);
  const int failures = support::ForEachFailedAllocation([&](int n) {
    MutableArray<Trace> lines;
    // Either outcome is accepted, but nothing in between: a failed run leaves lines empty, a
    // successful one holds all points and marks of the page. The return leaves only the callback,
    // not the test.
    if (LineSegmentation().Run(page, lines) != 0) {
      EXPECT_TRUE(lines.empty()) << n;
      return;
    }
    uint32_t size = 0;
    for (const Trace& line : lines) size += line.size();
    EXPECT_EQ(size, page.size()) << n;
  });
  EXPECT_GT(failures, 10);
}

TEST(LineSegmentation, EstimatesTheCharacterSize) {
  // The erase case tells two readings apart: taken as one stroke, its points run from 0 to 20 and
  // give 20; split at the erase mark, the second part would be only 16 high. Two dots at 0 and 50
  // give the 50 between them, and a height of 4000000000 is cut to the largest 32-bit number.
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

}  // namespace
}  // namespace kavrin::hwr
