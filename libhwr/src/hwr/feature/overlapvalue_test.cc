/*
 * Tests the percentage of shared width on single pairs of boxes, and the limit on entries with a
 * whole trace.
 */
#include "hwr/feature/overlapvalue.h"

#include <gtest/gtest.h>

#include "hwr/feature/testchain.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

TEST(OverLapValue, MeasuresTheSharedWidth) {
  // Boxes this wide have widths and products that don't fit 32 bits.
  constexpr int32_t kMax = 0x7fffffff;
  const struct {
    int32_t a_left, a_right, b_left, b_right;
    int32_t expected;
  } cases[] = {
      {0, 10, 10, 20, 0},    {0, 10, 5, 30, 50}, {0, 10, 5, 5, 100},       {0, 10, 10, 10, 0},
      {0, 200, 199, 500, 0}, {5, 5, 5, 5, 0},    {-kMax, kMax, 0, 9, 100}, {-kMax, kMax - 1, -kMax / 2, kMax, 99},
  };
  for (const auto& c : cases) {
    const Rect a = {c.a_left, 0, c.a_right, 1};
    const Rect b = {c.b_left, 50, c.b_right, 60};
    EXPECT_EQ(OverLapValue::GetOverLapValue(a, b), c.expected) << &c - cases;
    // The measure must not depend on the order of the boxes, since Run computes each pair from
    // both sides.
    EXPECT_EQ(OverLapValue::GetOverLapValue(b, a), c.expected) << &c - cases;
  }
}

TEST(OverLapValue, RefusesTooManyOverlaps) {
  support::LogRecorder log;
  Trace trace;
  // All strokes span 0 to 9, so each overlaps the 2001 others: 2002 * 2001 = 4006002 entries, just
  // above kMaxEntries.
  for (int32_t i = 0; i < 2002; ++i) {
    trace.PushBack({0, i, 0});
    trace.PushBack({9, i, 0});
    trace.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  FeatureMap map;
  EXPECT_EQ((RunFeatures<SegmentBound, OverLapValue>(trace, map)), kOutOfMemory);
  // A refused trace must leave no partial result behind.
  EXPECT_EQ(map.Find<OverLapValue>(), nullptr);
}

}  // namespace
}  // namespace kavrin::hwr
