/*
 * Checks that strokes are resampled to 12 points, that ink is packed into the compact record and
 * that stray strokes are dropped. The resampling tests go through Simplify, which leaves its
 * result in the shared data, so that SourceIndex can then tell which input point an output came
 * from. The other tests build a tagKAVINK, where stroke k, counted from 0, has the points
 * unStrokeEnd[k] to unStrokeEnd[k + 1] - 1.
 */
#include "common/resample.h"

#include <gmock/gmock.h>

#include <vector>

#include "common/testink.h"

namespace umber {

// GoogleTest looks for this in the namespace of the point's type, so it can't move into the
// unnamed one below.
void PrintTo(const tagKAVPOINT& p, std::ostream* out) { *out << p.x << "," << p.y; }

namespace {

using testing::ElementsAre;

std::vector<tagKAVPOINT> Simplify(const std::vector<tagKAVPOINT>& points, engData* data) {
  *data = {};
  data->ucStrokes = 1;
  data->udStroke[0].unPoints = static_cast<uint16_t>(points.size());
  std::copy(points.begin(), points.end(), data->udStroke[0].udPoints);
  newSimplyLine(*data);
  return {data->udStroke[0].udPoints, data->udStroke[0].udPoints + data->udStroke[0].unPoints};
}

// Simplify clears it first, so the tests don't depend on their order.
engData data;

TEST(Resample, SpacesEvenly) {
  std::vector<tagKAVPOINT> line;
  std::vector<tagKAVPOINT> sparse;
  for (int16_t i = 0; i < 23; ++i) line.push_back({static_cast<int16_t>(10 * i), 0});
  for (int16_t i = 0; i < 12; ++i) sparse.push_back({static_cast<int16_t>(20 * i), 0});
  // The line is 220 long, so 12 outputs have 11 gaps of 20: output 5 lies at x = 100, which is
  // input point 10.
  EXPECT_EQ(Simplify(line, &data), sparse);
  EXPECT_EQ(SourceIndex(data.udStroke[0], 5), 10);
  EXPECT_EQ(SourceIndex(data.udStroke[0], 11), 22);

  tagKAVPOINTB bytes[12];
  for (uint8_t i = 0; i < 12; ++i) bytes[i] = {static_cast<uint8_t>(5 * i), 50};
  RegulateSamplePts(bytes, 12);
  for (uint8_t i = 0; i < 12; ++i) EXPECT_EQ(bytes[i], (tagKAVPOINTB{static_cast<uint8_t>(5 * i), 50}));
}

TEST(Resample, KeepsCorners) {
  std::vector<tagKAVPOINT> angle;
  for (int16_t i = 0; i < 17; ++i) angle.push_back({static_cast<int16_t>(7 * i), 0});
  for (int16_t i = 1; i < 17; ++i) angle.push_back({112, static_cast<int16_t>(7 * i)});
  const std::vector<tagKAVPOINT> points = Simplify(angle, &data);
  // The path is 224 long, and even gaps would put outputs at about 101.8 and 122.2, on either side
  // of the corner at 112. Finding the corner itself shows that it is kept on purpose.
  const auto corner = std::find(points.begin(), points.end(), tagKAVPOINT{112, 0});
  ASSERT_NE(corner, points.end());
  EXPECT_EQ(SourceIndex(data.udStroke[0], static_cast<int>(corner - points.begin())), 16);
  EXPECT_EQ(points.size(), 12u);
  EXPECT_EQ(points.back(), angle.back());
}

// However short a stroke is or how often its points repeat, its last one is the last output.
TEST(Resample, ShortStrokesAndEqualPoints) {
  const std::vector<tagKAVPOINT> kCases[] = {
      {{5, 5}},
      {{5, 5}, {6, 5}},
      {{0, 0}, {10, 0}, {20, 0}, {30, 0}, {40, 0}},
      std::vector<tagKAVPOINT>(20, {3, 3}),
      {{3, 3}, {3, 3}, {3, 3}, {3, 3}, {3, 3}, {3, 3}, {3, 3}, {3, 3}, {3, 3}, {3, 3}, {3, 3}, {3, 3}, {4, 3}},
      {{0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 1}, {1, 1}, {1, 0}},
  };
  for (const auto& stroke : kCases) {
    const std::vector<tagKAVPOINT> points = Simplify(stroke, &data);
    EXPECT_EQ(points.size(), 12u);
    EXPECT_EQ(points.front(), stroke.front());
    EXPECT_EQ(points.back(), stroke.back());
    // For the 20 equal points this must be 19: the coordinates can't tell the last one from the
    // first, but the index can.
    EXPECT_EQ(SourceIndex(data.udStroke[0], 11), static_cast<int>(stroke.size()) - 1);
  }
}

TEST(Resample, CompactInk) {
  static tagKAVINK ink;
  ink.nStrokes = 30;
  // Three strokes of 250 points, one of 4 and 26 of a single point: the ends are 250, 500, 750,
  // 754, 755 and so on to 780.
  for (int i = 1; i <= 30; ++i) ink.unStrokeEnd[i] = static_cast<uint16_t>(i <= 3 ? 250 * i : 750 + i);
  ink.nPoints = ink.unStrokeEnd[30];
  ink.udPoints[250] = {7, 8};
  // Ranges leave out end. From stroke 3 on, 21 strokes with 24 points must fit, but 22 with 25
  // must not.
  const struct {
    int first, end;
    bool good;
  } kCases[] = {{1, 2, true}, {0, 2, false}, {1, 1, false}, {3, 24, true}, {3, 25, false}, {29, 31, false}};
  static tagKAVINKC compact;
  for (const auto& c : kCases) EXPECT_EQ(Ink2InkC2(ink, c.first, c.end, compact), c.good) << c.first << " " << c.end;
  // Repeats the first case, because the loop has since used compact for other ranges.
  ASSERT_TRUE(Ink2InkC2(ink, 1, 2, compact));
  EXPECT_THAT((std::vector{compact.nStrokes, compact.nPoints}), ElementsAre(1, 250));
  EXPECT_EQ(compact.unStrokeEnd[1], 250);
  EXPECT_EQ(compact.udPoints[0], (tagKAVPOINT{7, 8}));

  EXPECT_FALSE(Ink2InkC(compact, ink));
  ink.nStrokes = 2;
  ink.nPoints = 500;
  EXPECT_TRUE(Ink2InkC(compact, ink));
  EXPECT_EQ(compact.nPoints, 500);
}

TEST(Resample, RemovesSlips) {
  // A stroke, a dot beside its end, another far away, a second stroke and a short one at its end.
  tagKAVINK ink{};
  ink.nStrokes = 5;
  ink.nPoints = 8;
  std::ranges::copy(std::vector<uint16_t>{0, 2, 3, 4, 6, 8}, ink.unStrokeEnd);
  std::ranges::copy(
      std::vector<tagKAVPOINT>{{0, 0}, {100, 0}, {110, 5}, {130, 0}, {50, 0}, {50, 80}, {55, 80}, {65, 80}},
      ink.udPoints);
  RemoveSlips(ink);
  // The dot at (110, 5) is gone; the one at (130, 0), 30 from the stroke's end, moves from index 3
  // to 2.
  EXPECT_EQ(ink.nStrokes, 4);
  EXPECT_THAT(std::vector(ink.unStrokeEnd, ink.unStrokeEnd + 5), ElementsAre(0, 2, 3, 5, 7));
  EXPECT_EQ(ink.nPoints, 7);
  EXPECT_EQ(ink.udPoints[2], (tagKAVPOINT{130, 0}));
  EXPECT_EQ(ink.udPoints[6], (tagKAVPOINT{65, 80}));

  RemoveSlipsAndSerifs(ink);
  // Now the short stroke goes as well, which starts 5 to the right of the second stroke's end.
  EXPECT_THAT(std::vector(ink.unStrokeEnd, ink.unStrokeEnd + ink.nStrokes + 1), ElementsAre(0, 2, 3, 5));

  // The tick of ㅊ ends where a long stroke starts, but stands on a line.
  tagKAVINK letter = DrawTestInk({{{50, 15}, {50, 28}}, {{0, 30}, {100, 30}}, {{50, 32}, {0, 100}}});
  // The tick ends at y = 28, just 4 above the long stroke's start, but the bar at y = 30 runs
  // between them.
  RemoveSlipsAndSerifs(letter);
  EXPECT_EQ(letter.nStrokes, 3);
}

}  // namespace
}  // namespace umber
