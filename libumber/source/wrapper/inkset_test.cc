/*
 * Checks how ink gets the engine's position, size and number of points, from a trace and from a
 * marked list. Small inks are written out as one text with their area, so a wrong shift, scale or
 * stroke boundary shows in a single comparison. Long strokes are made in a loop and judged by
 * their counts and ends.
 */
#include "wrapper/inkset.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"

namespace umber {
namespace {

using kavrin::hwr::Ink;
using kavrin::hwr::Rect;
using kavrin::hwr::Trace;

std::string Show(int x, int y) { return std::to_string(x) + ',' + std::to_string(y) + ' '; }

std::string Show(const tagKAVINK& ink) {
  std::string text;
  for (int i = 0; i < ink.nStrokes; ++i) {
    // Stroke i begins at unStrokeEnd[i], where the one before it ended, so the array holds an
    // entry more than there are strokes.
    for (int k = ink.unStrokeEnd[i]; k < ink.unStrokeEnd[i + 1]; ++k)
      text += Show(ink.udPoints[k].x, ink.udPoints[k].y);
    text += "| ";
  }
  return text;
}

// The points of each stroke and the area, such as "0,0 10,5 | 3,3 | in 0,0 20,20 ".
std::string Set(const Trace& trace, const Rect& area) {
  tagKAVINK ink;
  tagKAVRECT moved;
  if (!MInkSet(trace, area, kMaxPoints, ink, moved)) return "none";
  return Show(ink) + "in " + Show(moved.nLeft, moved.nTop) + Show(moved.nRight, moved.nBottom);
}

TEST(InkSetTest, BeginsAtZeroAndFits) {
  // In the first case the corner -40,7 goes to 0,0, which takes the area's -50,0 to -10,-7, and
  // the empty stroke is dropped. In the second the ink is 10 by 5 and grows eightfold after the
  // move: the area's right edge becomes (50 + 40) * 8 = 720.
  const struct {
    const char* ink;
    Rect area;
    const char* result;
  } cases[] = {
      {"-40,7 60,57 | | -10,37 |", {-50, 0, 50, 40}, "0,0 100,50 | 30,30 | in -10,-7 90,33 "},
      // Small letters are doubled together, but neither a lone mark nor dots.
      {"-40,7 -30,12 | | -37,10 |", {-50, 0, 50, 40}, "0,0 80,40 | 24,24 | in -80,-56 720,264 "},
      {"0,0 3,3 | 10,0 13,3 |", {0, 0, 0, 0}, "0,0 3,3 | 10,0 13,3 | in 0,0 0,0 "},
      {"40000,0 40010,5 |", {0, 0, 0, 0}, "0,0 10,5 | in -32768,0 -32768,0 "},
      // Halved together.
      {"0,0 20000,100 |", {0, -200, 30000, 800}, "0,0 10000,50 | in 0,-100 15000,400 "},
      {"-2147483648,0 2147483646,2147483647 |", {0, 0, 0, 0}, "0,0 16383,8191 | in 8192,0 8192,0 "},
      // An area without bounds leaves the ink its size.
      {"0,0 300,200 |", {-2147483647, 0, 2147483647, 2147483647}, "0,0 300,200 | in -32768,0 32767,32767 "},
      {"| |", {0, 0, 10, 10}, "none"},
      {"", {0, 0, 10, 10}, "none"},
  };
  for (const auto& c : cases) EXPECT_EQ(Set(Ink(c.ink), c.area), c.result) << c.ink;
}

TEST(InkSetTest, LeavesOutPointsThatTellLittle) {
  const struct {
    int strokes, points, max;
    int kept;  // strokes
  } cases[] = {{1, 498, 498, 1}, {1, 3000, 498, 1}, {6, 500, 498, 6}, {1, 20000, 10000, 1}, {450, 60, 10000, 400}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.strokes << " strokes of " << c.points << " points");
    Trace trace;
    trace.Reserve(size_t{1} * c.strokes * (c.points + 1));
    for (int i = 0; i < c.strokes; ++i) {
      for (int k = 0; k < c.points; ++k) trace.PushBack({i, k, 0});
      trace.PushBack(Trace::Mark(Trace::kEndStroke));
    }
    // Being static, it still holds the last case's ink, so each call has to set counts and ends
    // anew.
    static tagKAVINK ink;
    tagKAVRECT area;
    ASSERT_TRUE(MInkSet(trace, {}, c.max, ink, area));
    ASSERT_EQ(ink.nStrokes, c.kept);
    EXPECT_LE(ink.nPoints, c.max);
    EXPECT_EQ(ink.unStrokeEnd[ink.nStrokes], ink.nPoints);
    const int first = ink.unStrokeEnd[ink.nStrokes - 1];
    EXPECT_GE(ink.nPoints - first, 10);
    // y counts up from 0 along a stroke, so 0 means that the last one kept its first point.
    EXPECT_EQ(ink.udPoints[first].y, 0);
  }
}

TEST(InkSetTest, TakesLists) {
  // -1,5 is a point, as only a y of 0 or -1 makes a mark. Ends without points before them add no
  // stroke, and 7,7 is lost because the ink ends before its stroke does.
  constexpr tagKAVPOINT kList[] = {{-1, 0}, {-1, 5}, {2, 3}, {-1, 0}, {-1, 0}, {4, 0}, {-1, 0}, {7, 7}, {-1, -1}};
  tagKAVINK ink;
  ConvertInkToKavInk(kList, ink);
  EXPECT_EQ(Show(ink), "-1,5 2,3 | 4,0 | ");
  EXPECT_EQ(ink.nPoints, 3);
}

}  // namespace
}  // namespace umber
