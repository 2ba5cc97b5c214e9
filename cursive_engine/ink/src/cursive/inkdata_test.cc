/*
 * Tests the growth of CVArray and the stroke methods of CInkData: selecting, hit testing, moving,
 * scaling and reordering. Add builds a stroke from points, and Text and Lefts turn boxes and
 * stroke order into short strings to compare. Later steps of a test build on the strokes and
 * factors that earlier ones left.
 */
#include "cursive/inkdata.h"

#include <gmock/gmock.h>

#include <limits>
#include <string>

namespace cursive {
namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();

int Add(CInkData* ink, std::vector<POINTS> points, int width = 1) {
  const int index = ink->AddNewStroke(width, 0);
  ink->AddPointsToStroke(index, points.data(), static_cast<int>(points.size()));
  return index;
}

std::string Text(const RECT& r) {
  std::string text;
  for (float value : {r.left, r.top, r.right, r.bottom}) text += std::to_string(ToInt(value)) + " ";
  return text;
}

std::string Lefts(const CInkData& ink) {
  std::string text;
  for (int i = 0; i < ink.StrokesTotal(); ++i) text += std::to_string(ToInt(ink.GetFirstPoint(i).x)) + " ";
  return text;
}

TEST(ArrayTest, GrowsByAnEighth) {
  for (const auto& [size, growBy, capacity] : {std::tuple{9, 0, 13}, {80, 0, 90}, {16000, 0, 18000}, {9, 100, 109}}) {
    CVArray<int> array;
    // SetSize leaves no room to spare, so Add has to grow the array: 80 by an eighth to 90, 9 by 4
    // rather than 1, and by 100 if asked to.
    array.SetSize(size, growBy);
    EXPECT_EQ(array.Add(1), size);
    EXPECT_EQ(array.GetCapacity(), capacity);
  }
}

TEST(InkDataTest, SelectsStrokesThatCrossARectangle) {
  struct Case {
    const char* name;
    std::vector<POINTS> points;
    bool selected;
  };
  const RECT rect{100, 100, 200, 200};
  // The line past a corner has x + y = 190 and the corner 200, so it misses although its bounding
  // box overlaps the rectangle. The far ends are 4e38 apart, more than a float can hold.
  for (const Case& c : {Case{"a point inside", {{150, 150}}, true},
                        {"on the edge", {{200, 100}}, true},
                        {"rising", {{50, 250}, {250, 50}}, true},
                        {"falling", {{50, 50}, {250, 250}}, true},
                        {"past a corner", {{50, 140}, {140, 50}}, false},
                        {"beyond", {{50, 210}, {250, 210}}, false},
                        {"far ends", {{-1e38f, 150}, {3e38f, 150}}, true},
                        {"empty", {}, false}}) {
    CInkData ink;
    Add(&ink, c.points);
    EXPECT_EQ(ink.SelectStrokesInRect(rect), c.selected) << c.name;
    EXPECT_EQ(ink.IsStrokeSelected(0), c.selected) << c.name;
  }
}

TEST(InkDataTest, FindsStrokesNearAPoint) {
  CInkData ink;
  Add(&ink, {{0, 0}, {100, 0}});
  EXPECT_EQ(ink.IsPointNearStroke({100, 11.9f}), 0);
  EXPECT_EQ(ink.IsPointNearStroke({100, 12}), -1);
  Add(&ink, {{90, 0}});
  EXPECT_EQ(ink.IsPointNearStroke({100, 0}), 1);  // it lies on top
}

TEST(InkDataTest, PointsStayFinite) {
  CInkData ink;
  // The infinite and the NaN point are dropped, which leaves two. Moving the last by 3e38 would
  // then give 6e38, beyond a float.
  EXPECT_EQ(Add(&ink, {{1, 1}, {kInfinity, 1}, {1, std::nanf("")}, {3e38f, 2}}), 0);
  EXPECT_EQ(ink.GetStrokePointCnt(0), 2);
  EXPECT_FALSE(ink.MoveStroke(0, kInfinity, 0, nullptr));
  EXPECT_TRUE(ink.MoveStroke(0, 3e38f, 0, nullptr));
  EXPECT_TRUE(ink.ResizeStroke(0, 0, 0, 100, 100, nullptr));
  EXPECT_TRUE(std::isfinite(ink.GetLastPoint(0).x));
  ink.GetRecoStrokes(true, false);
}

TEST(InkDataTest, MovesAndScalesStrokes) {
  CInkData ink;
  RECT rect;
  Add(&ink, {{10, 20}}, 2);
  EXPECT_TRUE(ink.MoveStroke(0, 10, 0, &rect));
  // The pen of 2 adds 3 around the point: 7 to 13 before the move and 17 to 23 after it, reported
  // as one box.
  EXPECT_EQ(Text(rect), "7 17 23 23 ");

  // The factors add up; back at 1 the stroke is as it was.
  Add(&ink, {{100, 100}, {110, 120}});
  EXPECT_TRUE(ink.ResizeStroke(1, 100, 100, 1, 1, &rect));
  EXPECT_EQ(Text(rect), "94 94 126 146 ");
  EXPECT_EQ(ink.GetLastPoint(1).y, 140);
  ink.ResizeStroke(1, 100, 100, 0, 1, nullptr);
  // The factor for y is now 3: 100 + 3 * 20 = 160.
  EXPECT_EQ(ink.GetLastPoint(1).y, 160);
  ink.ResizeStroke(1, 100, 100, -1, -2, nullptr);
  EXPECT_EQ(ink.GetLastPoint(1).y, 120);
  EXPECT_FALSE(ink.SaveScaledStroke(1));

  // Selecting it makes the new size its own.
  ink.ResizeStroke(1, 100, 100, 1, 0, nullptr);
  EXPECT_EQ(ink.SelectStroke(1, true), 2);
  EXPECT_FALSE(ink.ResetScaledStroke(1));
  EXPECT_EQ(ink.GetLastPoint(1).x, 120);

  // It moves with the point around which it is scaled.
  Add(&ink, {{10, 10}, {20, 20}});
  ink.ResizeStroke(2, 0, 0, 1, 0, nullptr);
  // The first scaling put the end at 40; the centre goes from 0 to 10 and takes it along to 50,
  // while the factor for x stays 2.
  ink.ResizeStroke(2, 10, 0, 0, 1, nullptr);
  EXPECT_EQ(ink.GetLastPoint(2).x, 50);
  EXPECT_FALSE(ink.ResizeStroke(2, kInfinity, 0, 1, 1, nullptr));
  EXPECT_FALSE(ink.MoveStroke(3, 1, 1, &rect));
}

TEST(InkDataTest, ReordersStrokes) {
  CInkData ink;
  for (float x : {30.0f, 10.0f, 40.0f, 20.0f}) Add(&ink, {{x, 0}, {x + 5, 5}});
  ink.SelectStroke(1, true);
  ink.SelectStroke(2, true);
  ink.ChangeZOrder(0, false);
  EXPECT_EQ(Lefts(ink), "30 20 10 40 ");
  ink.ChangeZOrder(0, true);
  EXPECT_EQ(Lefts(ink), "10 40 30 20 ");
  ink.AddNewStroke(1, 0);
  // Each box is 9 wide with the pen, so slack is 1 and strokes 10 apart aren't level.
  ink.SortStrokes();
  EXPECT_EQ(Lefts(ink), "10 20 30 40 0 ");  // the empty one comes last
}

}  // namespace
}  // namespace cursive
