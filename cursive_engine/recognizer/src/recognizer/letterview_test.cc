/*
 * Builds a small trace by hand and checks the arrays LetterView makes of it. The letter is a
 * diagonal stroke with the break behind it, and an upright stroke to its right serves as the
 * neighbour. Place values, direction pictures, the picture of the surroundings and the element
 * types are checked in turn, by the offsets at which the constructor lays them out.
 */
#include "recognizer/letterview.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace recognizer {
namespace {

// A letter of one stroke from the top left to the bottom right, and another stroke behind it.
TEST(LetterViewTest, SeesALetterItsPlaceAndItsNeighbours) {
  // Lifts stand at indices 0, 14 and 28, so the strokes run from 1 to 13 and from 15 to 27, as the
  // elements say below.
  std::vector<lowlevel::PS_point_type> trace = {{0, lowlevel::kPenLift}};
  for (int i = 0; i <= 12; ++i)
    trace.push_back({static_cast<int16_t>(100 + 10 * i), static_cast<int16_t>(100 + 10 * i)});
  trace.push_back({0, lowlevel::kPenLift});
  for (int i = 0; i <= 12; ++i) trace.push_back({250, static_cast<int16_t>(100 + 10 * i)});
  trace.push_back({0, lowlevel::kPenLift});
  lowlevel::xrd_el_type elements[5] = {};
  // The breaks keep first and last at 0, so the range Draw collects for the surroundings starts at
  // 0.
  elements[0].type = elements[2].type = elements[4].type = lowlevel::X_BR;
  elements[1].type = lowlevel::X_ID;
  elements[1].first = 1;
  elements[1].last = 13;
  elements[3].type = lowlevel::X_IU;
  elements[3].first = 15;
  elements[3].last = 27;
  const lowlevel::xrdata_type xrdata = {5, 5, elements};
  lowlevel::rc_type rc = {};
  rc.trace = trace.data();
  rc.language = lowlevel::kEnglish;
  rc.trace_box = {100, 100, 250, 220};
  rc.line_height = 120;
  rc.baseline = 220;
  // Two elements from index 1: the diagonal and the break at index 2.
  const LetterView view(xrdata, rc, 1, 2);

  const int8_t* place = view.inputs + LetterView::kWay;
  // The box is 120 high and stands on the baseline: 0.8 * 120 / 120 * 64 = 51.2, cut to 51.
  EXPECT_EQ(place[0], 51);  // 0.8 heights of a small letter above the line
  EXPECT_EQ(place[1], 0);
  const int8_t* picture = place + LetterView::kPlace;
  // The limit of 20 is close: the two corner cells of the diagonal come to 21, the cells beside it
  // to 13 at most.
  const auto draw = [](const int8_t* cells, int side) {
    std::string text;
    for (int i = 0; i < side * side; ++i)
      text += std::string(i > 0 && i % side == 0, '\n') + (cells[i] > 20 ? '#' : '.');
    return text;
  };
  // To the right and downward; in no other direction.
  constexpr int kCells = LetterView::kSide * LetterView::kSide;
  EXPECT_EQ(draw(picture + kCells, LetterView::kSide),
            "#.......\n.#......\n..#.....\n...#....\n....#...\n.....#..\n......#.\n.......#");
  for (const int direction : {0, 2, 3, 4, 5, 6, 7}) {
    EXPECT_EQ(draw(picture + direction * kCells, LetterView::kSide).find('#'), std::string::npos) << direction;
  }
  // The upright stroke is 90 right of the letter's middle: 90 * 7 / 240 + 3.5 = 6.125, so column 6
  // gets most of the ink. Its height takes up half the picture.
  EXPECT_EQ(draw(picture + LetterView::kDirections * kCells, LetterView::kAroundSide),
            "........\n........\n......#.\n......#.\n......#.\n......#.\n........\n........");
  // Three before the letter, its first six, its last five from the end, and three behind it. As
  // the letter has only two elements, both appear twice.
  const std::vector<int> expected = {lowlevel::X_BR,
                                     0,
                                     0,
                                     lowlevel::X_ID,
                                     lowlevel::X_BR,
                                     0,
                                     0,
                                     0,
                                     0,
                                     lowlevel::X_BR,
                                     lowlevel::X_ID,
                                     0,
                                     0,
                                     0,
                                     lowlevel::X_IU,
                                     lowlevel::X_BR,
                                     0};
  EXPECT_EQ(std::vector<int>(std::begin(view.elements), std::end(view.elements)), expected);
}

}  // namespace
}  // namespace recognizer
