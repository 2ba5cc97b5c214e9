/*
 * Checks CountInkRows against the pixels of an image that DrawTraceToImage draws, for random inks
 * and for straight lines of many slopes. Counts and CountsOfImage both give text, so that one
 * comparison covers the rows together. A refusal becomes "none", which no image yields, so an ink
 * refused by mistake fails as well.
 */
#include "hwr/common/inkrows.h"

#include <gtest/gtest.h>

#include <random>

#include "hwr/common/analyzer.h"
#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

std::string Counts(const Trace& ink, int32_t columns, int32_t rows, int32_t pen_width) {
  Analyzer::Values counts;
  return CountInkRows(ink, columns, rows, pen_width, counts) ? Text(counts) : "none";
}

// The same by drawing.
std::string CountsOfImage(Trace& ink, int32_t columns, int32_t rows, int32_t pen_width) {
  Analyzer::Image image;
  image.Resize(columns, rows);
  const Segment strokes(ink, Trace::kAnyMark);
  EXPECT_EQ(Analyzer::DrawTraceToImage(ink, strokes, image, Analyzer::kIgnoreNothing, pen_width), kSuccess);
  Analyzer::Values counts;
  for (int32_t y = 0; y < rows; ++y) counts.PushBack(std::count(&image.At(0, y), &image.At(0, y) + columns, 1));
  return Text(counts);
}

TEST(InkRowsTest, CountsWhatAPenDraws) {
  constexpr int32_t kColumns = 23;
  // Two blocks of eight rows and three rows of a third, so that a partly used last block is
  // tested.
  constexpr int32_t kRows = 19;
  std::mt19937 random(1);
  // Some points lie outside.
  const auto draw = [&](int32_t size) { return static_cast<int32_t>(random() % (size + 10)) - 10; };
  // A pass ends at least one point after its first, so even 400 points stay below the limit of 512
  // passes and "none" is never right here.
  for (const int size : {1, 2, 3, 6, 12, 40, 400}) {
    for (int repeat = 0; repeat < 300; ++repeat) {
      Trace ink;
      for (int i = 0; i < size; ++i) {
        // Also marks in a row, marks that cut nothing, and an open end.
        ink.PushBack(random() % 6 == 0 ? Trace::Mark(random() % 2) : Point{draw(kColumns), draw(kRows), 0});
      }
      if (repeat % 8 != 0) ink.PushBack(Trace::Mark(Trace::kEndStroke));
      for (int32_t width = 1; width <= kMaxInkPen; ++width) {
        ASSERT_EQ(Counts(ink, kColumns, kRows, width), CountsOfImage(ink, kColumns, kRows, width))
            << Text(ink) << ", width " << width;
      }
    }
  }
}

// Every slope both ways, and the longest lines. A second line shows where the first one is.
TEST(InkRowsTest, DrawsTheLinesOfBresenham) {
  constexpr int32_t kLongest = Analyzer::kMaxDraws - 2;
  const auto check = [&](int32_t x, int32_t y, int32_t size) {
    // Each corner is a start and the opposite one the end. A pixel shared with the column x / 2 is
    // counted once, and the lower number in that row tells the position.
    for (const Point& from : {Point{0, 0, 0}, Point{x, 0, 0}, Point{0, y, 0}, Point{x, y, 0}}) {
      Trace ink;
      for (const Point& p : {from, Point{x - from.x, y - from.y, 0}, Trace::Mark(1), Point{x / 2, 0, 0},
                             Point{x / 2, y, 0}, Trace::Mark(1)}) {
        ink.PushBack(p);
      }
      ASSERT_EQ(Counts(ink, size, size, 1), CountsOfImage(ink, size, size, 1)) << Text(ink);
    }
  };
  for (int32_t x = 0; x <= 40; ++x) {
    for (int32_t y = 0; y <= 40; ++y) check(x, y, 41);
  }
  // 1022 is 14 times 73, so the last lines are the exact diagonal.
  for (int32_t i = 0; i <= kLongest; i += 73) {
    check(kLongest, i, kLongest + 1);
    check(i, kLongest, kLongest + 1);
  }
}

TEST(InkRowsTest, LeavesTheRestToAnImage) {
  EXPECT_EQ(Counts(Ink("0,0 1022,0 |"), 1024, 1, 1), "1023");
  EXPECT_EQ(Counts(Ink("0,0 1023,0 |"), 1024, 1, 1), "none");
  EXPECT_EQ(Counts(Ink("0,0 |"), 9, 1, 0), "none");
  EXPECT_EQ(Counts(Ink("0,0 |"), 9, 1, kMaxInkPen + 1), "none");
  EXPECT_EQ(Counts(Ink("0,0 |"), kMaxInkColumns + 1, 1, 1), "none");
  Trace scribble;
  // The row goes 0, 1, 0, 1, so each step turns and needs a pass of its own: more than 512.
  for (int32_t i = 0; i < 1000; ++i) scribble.PushBack({i % 9, i % 2, 0});
  EXPECT_EQ(Counts(scribble, 9, 2, 1), "none");
}

}  // namespace
}  // namespace kavrin::hwr
