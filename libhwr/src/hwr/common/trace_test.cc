/*
 * Tests how a trace is cut into strokes at its marks, how it is moved, and how a rectangle's
 * centre is rounded.
 */
#include "hwr/trace.h"

#include <gmock/gmock.h>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

std::string Cut(std::string_view ink, int32_t mask) {
  const Trace trace = Ink(ink);
  std::string text;
  // The brackets make an empty stroke visible as "[]".
  for (const ConstRange& range : ConstSegment(trace, mask)) {
    Trace stroke;
    stroke.Append(range.begin(), range.end());
    text.append("[").append(Text(stroke)).append("]");
  }
  return text;
}

// The last element ends the last stroke whatever it is: mask 1 shares no bit with |8, yet the
// stroke before it is complete, and an open end loses its last point. A mark at the very beginning
// cuts nothing.
TEST(SegmentTest, CutsAtMarksThatShareABitWithTheMask) {
  struct Case {
    const char* ink;
    int32_t mask;
    const char* strokes;
  };
  for (const auto& [ink, mask, strokes] : {
           Case{"", -1, ""},
           Case{"1,1", -1, ""},
           Case{"1,1 2,2 |", 1, "[1,1 2,2]"},
           Case{"1,1 2,2 |", -1, "[1,1 2,2]"},
           Case{"1,1 2,2 | 3,3 4,4 |8", 1, "[1,1 2,2][3,3 4,4]"},
           Case{"1,1 2,2 | 3,3 4,4 |8", 8, "[1,1 2,2 | 3,3 4,4]"},
           Case{"1,1 |17 2,2 |", 16, "[1,1][2,2]"},
           Case{"1,1 | |", -1, "[1,1][]"},
           Case{"| 1,1 2,2 |", -1, "[| 1,1 2,2]"},
           Case{"1,1 |0 2,2 |", -1, "[1,1 |0 2,2]"},
           Case{"1,1 2,2 3,3", -1, "[1,1 2,2]"},
       }) {
    EXPECT_EQ(Cut(ink, mask), strokes) << ink << " cut by " << mask;
  }
}

TEST(TraceTest, MovesItsBoundToTheOrigin) {
  struct Case {
    const char* ink;
    Rect bound;
    Point origin;
    const char* moved;
    // What was subtracted from each point, the bound's corner less the origin: 5,7 less 2,7 gives
    // 3,0. Marks and z stay.
    Point shift;
  };
  // An ink of marks alone has the whole range as its bound and isn't shifted, whereas an empty one
  // has zeros.
  constexpr int32_t kMin = std::numeric_limits<int32_t>::min();
  constexpr int32_t kMax = std::numeric_limits<int32_t>::max();
  for (const auto& [ink, bound, origin, moved, shift] : {
           Case{"5,7 | 2,9,4 |8", {2, 7, 5, 9}, {0, 0, 0}, "3,0 | 0,2,4 |8", {2, 7, 0}},
           Case{"", {0, 0, 0, 0}, {3, 4, 0}, "", {-3, -4, 0}},
           Case{"| |8", {kMin, kMin, kMax, kMax}, {1, 1, 0}, "| |8", {0, 0, 0}},
           // Too far for 32 bits: the points stay points.
           Case{"-2000000000,0 2000000000,0",
                {-2000000000, 0, 2000000000, 0},
                {0, 0, 0},
                "0,0 2147483646,0",
                {-2000000000, 0, 0}},
       }) {
    Trace trace = Ink(ink);
    Rect box;
    EXPECT_TRUE(Trace::GetBound(trace.All(), box));
    // Compared before Move, which changes the trace.
    EXPECT_EQ(box, bound) << ink;
    EXPECT_EQ(trace.Move(origin), shift) << ink;
    EXPECT_EQ(Text(trace), moved);
  }
}

TEST(RectTest, CentreIsCutTowardZero) {
  // -1.5 becomes -1, where rounding down would give -2. In the next line the sum of the edges
  // needs more than 32 bits.
  EXPECT_EQ((Rect{-3, -3, 0, 0}).GetCenter(), (Point{-1, -1, 0}));
  EXPECT_EQ((Rect{2000000000, 0, 2000000002, 5}).GetCenter(), (Point{2000000001, 2, 0}));
}

}  // namespace
}  // namespace kavrin::hwr
