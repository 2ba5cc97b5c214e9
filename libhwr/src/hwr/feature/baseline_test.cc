#include "hwr/feature/baseline.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/feature/hebrewbaseline.h"
#include "hwr/feature/testchain.h"
#include "hwr/feature/thaibaseline.h"

namespace kavrin::hwr {
namespace {

std::string Text(const BaseLine::Zone& zone) { return std::to_string(zone.top) + '-' + std::to_string(zone.bottom); }

template <typename P>
std::string GetZone(Trace trace) {
  FeatureMap map;
  (void)RunFeatures<SegmentBound, P>(trace, map);
  return Text(*map.Find<BaseLine>());
}

TEST(BaseLine, EstimatesTheCoreRegion) {
  const Trace low = Ink("0,0 0,9 |");
  const Trace high = Ink("0,0 0,25 |");
  const struct {
    const Trace& trace;
    Analyzer::Values profile;
    int32_t threshold;
    const char* expected;
  } cases[] = {
      {low, Array({0, 5, 5, 0, 5, 5, 0}), 0, "4-5"},
      {low, Array({0, 5, 5, 5, 0, 5, 5, 0}), 0, "1-3"},
      {low, Array({0, 1, 2, 3, 3}), 2, "3-4"},
      {low, Array({1, 1, 1}), 1, "0-0"},
      // Less than a fifth of the ink's height.
      {high, Array({3, 0, 3, 3, 0, 3, 0}), 0, "0-5"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Text(BaseLine::EstimateCoreRegion(c.trace, c.profile, c.threshold)), c.expected) << &c - cases;
  }
}

TEST(BaseLine, FindsAZoneInAnyInk) {
  const struct {
    const char* ink;
    const char* expected;
  } cases[] = {
      // All rows hold the same.
      {"0,0 0,30 |", "0-30"},
      // Round letters are dense at their tops and feet.
      {"36,9 33,0 30,9 27,0 24,9 21,0 18,9 15,0 12,9 9,0 6,9 3,0 0,9 0,21 3,30 6,21 9,30 12,21 15,30 18,21 21,30 24,21 "
       "27,30 30,21 33,30 36,21 |",
       "1-29"},
      // Above the first row, and too large to draw.
      {"10,-40 20,-20 |", "-40--20"},
      {"0,5 2000000000,2000000000 |", "5-2000000000"},
      {"|", "0-0"},
      {"", "0-0"},
  };
  for (const auto& c : cases) EXPECT_EQ(GetZone<BaseLine>(Ink(c.ink)), c.expected) << c.ink;
}

TEST(ThaiBaseLine, TakesTheFirstOfFewStrokes) {
  EXPECT_EQ(GetZone<ThaiBaseLine>(Ink("5,10 5,30 | 0,50 9,90 | 5,5 |")), "10-30");
  EXPECT_EQ(GetZone<ThaiBaseLine>(Ink("5,10 5,30 | 0,50 9,90 | 5,5 | 9,9 |8")), "10-30");

  FeatureMap no_boxes;
  Trace trace = Ink("0,0 0,30 |");
  EXPECT_EQ(RunFeatures<ThaiBaseLine>(trace, no_boxes), kSuccess);
  EXPECT_EQ(Text(*no_boxes.Find<BaseLine>()), "0-30");
}

TEST(HebrewBaseLine, LiesWhereBroadLettersBeginAndEnd) {
  const struct {
    const char* ink;
    const char* expected;
  } cases[] = {
      // ר, then a high and a deep letter, whichever comes first.
      {"100,30 150,30 150,50 |", "30-50"},
      {"100,30 150,30 150,50 | 50,10 80,30 | 0,30 30,70 |", "30-50"},
      {"100,30 150,30 150,70 | 50,10 80,50 |", "30-50"},
      // The narrow letters say nothing beside a broad one.
      {"100,30 150,30 150,50 | 90,30 90,40 | 80,30 80,70 | 70,30 70,70 | 60,30 60,70 |", "30-50"},
      {"90,30 90,50 | 80,30 80,70 |", "30-50"},
      {"|", "0-0"},
      {"", "0-0"},
  };
  for (const auto& c : cases) EXPECT_EQ(GetZone<HebrewBaseLine>(Ink(c.ink)), c.expected) << c.ink;
}

// A band of 21 rows full of ink above three strokes side by side: the most ink and the most strokes lie apart.
TEST(ThaiBaseLine, TakesTheTopFromInkAndTheBottomFromStrokes) {
  Trace trace;
  for (int32_t y = 40; y <= 60; ++y) {
    trace.PushBack({y % 2 * 100, y, 0});
    trace.PushBack({100 - y % 2 * 100, y, 0});
  }
  trace.PushBack(Trace::Mark(Trace::kEndStroke));
  trace.Append(Ink("10,100 10,200 | 50,100 50,200 | 90,100 90,200 |"));
  EXPECT_EQ(GetZone<ThaiBaseLine>(trace), "40-200");
}

}  // namespace
}  // namespace kavrin::hwr
