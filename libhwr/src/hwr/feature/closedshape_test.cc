/*
 * Checks the marks on drawn ink with known answers, the crossing test for two lines on its own,
 * and then the whole search against a plain comparison of the line pairs of random strokes. The
 * size that limits the gap between a stroke's ends is stored by hand, so a case can sit right at a
 * limit.
 */
#include "hwr/feature/closedshape.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/feature/testchain.h"
#include "hwr/feature/testink.h"

namespace kavrin::hwr {
namespace {

std::string GetShapes(Trace& trace, int32_t size) {
  FeatureMap map;
  // Has to be stored before the features run, since ClosedShape refuses to run without it.
  EXPECT_EQ(map.Store(new NormalizeValue::DataType({size})), kSuccess);
  (void)RunFeatures<OverLap, TraceLength, ClosedShape>(trace, map);
  return Text<int32_t>(*map.Find<ClosedShape>());
}

// The circle's gap passes at size 38, since 15 * 10 <= 38 * 4 = 152, and fails at 37, where the
// limit is 148. At 701 the length fails instead: 105 * 100 < 701 * 15 = 10515.
TEST(ClosedShape, FindsLoops) {
  // Its ends lie 15 apart, its length is 105.
  constexpr char kCircle[] = "20,0 34,6 40,20 34,34 20,40 6,34 0,20 6,6 |";
  const struct {
    const char* ink;
    int32_t size;
    const char* expected;
  } cases[] = {
      {"0,40 40,40 40,0 20,0 20,60 |", 40, "1 1 1 1 0"},
      {"0,0 9,9 0,9 | -10,30 0,40 40,40 40,0 20,0 20,60 20,70 |", 40, "0 0 0 0 1 1 1 1 0 0"},
      {kCircle, 38, "2 2 2 2 2 2 2 2"},
      {kCircle, 37, "0 0 0 0 0 0 0 0"},
      {kCircle, 701, "0 0 0 0 0 0 0 0"},
      // Too few points.
      {"20,0 30,15 20,30 10,15 19,0 |", 40, "0 0 0 0 0"},
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    EXPECT_EQ(GetShapes(trace, c.size), c.expected) << c.ink << " size " << c.size;
  }
}

// In the last row twice the area of a, b, c is 1.6e19, more than int64_t holds, while that of a,
// b, d is only 4e9. The signs must still come out opposite.
TEST(ClosedShape, Intersects) {
  const struct {
    Point a, b, c, d;
    bool expected;
  } cases[] = {
      {{0, 0, 0}, {10, 10, 0}, {0, 10, 0}, {10, 0, 0}, true},
      {{0, 0, 0}, {10, 10, 0}, {20, 0, 0}, {11, 9, 0}, false},
      // One begins on the other, or only ends there.
      {{0, 0, 0}, {10, 0, 0}, {5, 0, 0}, {5, 9, 0}, true},
      {{0, 0, 0}, {10, 0, 0}, {5, 9, 0}, {5, 0, 0}, false},
      {{5, 0, 0}, {5, 9, 0}, {0, 0, 0}, {10, 0, 0}, true},
      {{5, 9, 0}, {5, 0, 0}, {0, 0, 0}, {10, 0, 0}, false},
      {{0, 0, 0}, {10, 0, 0}, {11, 0, 0}, {5, 9, 0}, false},
      // In one direction.
      {{0, 0, 0}, {10, 0, 0}, {5, 0, 0}, {15, 0, 0}, false},
      // No length.
      {{5, 0, 0}, {5, 0, 0}, {0, 0, 0}, {10, 0, 0}, false},
      {{0, 0, 0}, {10, 0, 0}, {5, 0, 0}, {5, 0, 0}, false},
      {{-2000000000, -2000000000, 0}, {2000000000, 2000000000, 0}, {-2000000000, 2000000000, 0}, {1, 0, 0}, true},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(ClosedShape::Intersect(c.a, c.b, c.c, c.d), c.expected) << &c - cases;
  }
}

// Each line of a stroke against each later one.
std::string SearchAll(Trace& trace) {
  MutableArray<int32_t> shapes;
  const Segment strokes(trace, Trace::kAnyMark);
  for (const Range& stroke : strokes) {
    const Point* const p = stroke.begin();
    const int32_t size = static_cast<int32_t>(stroke.size());
    const uint32_t offset = shapes.size();
    // Points are numbered without the marks between strokes, as in the feature's own array.
    shapes.Resize(offset + size, 0);
    for (int32_t i = 0; i + 1 < size; ++i) {
      // Neighbouring lines share a point and would always meet there, so the search starts two
      // lines on.
      for (int32_t k = i + 2; k + 1 < size; ++k) {
        if (ClosedShape::Intersect(p[i], p[i + 1], p[k], p[k + 1])) {
          // Marks i to k. Point k + 1, the end of the crossing line, lies past the loop.
          std::fill(shapes.begin() + offset + i, shapes.begin() + offset + k + 1, ClosedShape::kCrossed);
        }
      }
    }
  }
  return Text(shapes);
}

TEST(ClosedShape, FindsWhatASearchOfAllLinesFinds) {
  // With a size of -1 no stroke closes by its ends.
  ForRandomInk([](Trace& trace) { ASSERT_EQ(GetShapes(trace, -1), SearchAll(trace)) << Text(trace); });
}

}  // namespace
}  // namespace kavrin::hwr
