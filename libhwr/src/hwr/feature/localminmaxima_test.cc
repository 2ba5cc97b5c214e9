/*
 * Runs the finders on small inks written as text and compares their values, printed in point
 * order. The first test reads the stored record; the second has to run Slope first and then calls
 * the angle finder directly.
 */
#include "hwr/feature/localminmaxima.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/feature/testchain.h"

namespace kavrin::hwr {
namespace {

// y grows down the page, so rows 0, 5, 0 make a bottom. In the last case the way back up begins in
// a new stroke, so there is no turn.
TEST(LocalMinMaxima, FindsTurns) {
  const struct {
    const char* ink;
    const char* expected;
  } cases[] = {
      {"0,0 0,5 0,9 |", "0 0 0"},         {"0,0 0,5 0,0 |", "0 -1 0"},
      {"0,5 0,0 0,5 0,0 |", "0 1 -1 0"},  {"0,0 0,5 3,5 6,5 6,0 |", "0 0 0 -1 0"},
      {"0,0 0,5 | 0,4 0,3 |", "0 0 0 0"},
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    FeatureMap map;
    EXPECT_EQ(RunFeatures<LocalMinMaxima>(trace, map), kSuccess);
    EXPECT_EQ(Text<int32_t>(*map.Find<LocalMinMaxima>()), c.expected) << c.ink;
  }
}

// The lone first point of kBowls shifts the later indices by one. Steps of 10 across and 5 up or
// down are under 30 degrees and don't count, yet the extreme point between them is marked.
TEST(LocalMinMaxima, FindsTurnsByAngle) {
  constexpr char kArch[] = "0,50 0,20 10,15 20,20 20,50 |";
  constexpr char kBowls[] = "9,9 | 0,0 0,30 10,35 20,30 20,0 22,30 24,0 |";
  const struct {
    const char* ink;
    int32_t turn;
    const char* expected;
  } cases[] = {
      {kArch, LocalMinMaxima::kHighest, "0 0 1 0 0"},
      {kArch, LocalMinMaxima::kLowest, "0 0 0 0 0"},
      {kBowls, LocalMinMaxima::kHighest, "0 0 0 0 0 1 0 0"},
      {kBowls, LocalMinMaxima::kLowest, "0 0 0 1 0 0 1 0"},
      {kArch, 0, "0 0 0 0 0"},
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    FeatureMap map;
    EXPECT_EQ(RunFeatures<Slope>(trace, map), kSuccess);
    MutableArray<bool> flags;
    const WritingPoints points(trace, ConstSegment(trace, Trace::kAnyMark));
    EXPECT_EQ(LocalMinMaxima::FindLocalValueByAngle(points, map, c.turn, flags), kSuccess);
    MutableArray<int32_t> numbers;
    for (const bool flag : flags) numbers.PushBack(flag);
    EXPECT_EQ(Text(numbers), c.expected) << c.ink << ' ' << c.turn;
    EXPECT_EQ(LocalMinMaxima::FindLocalValueByAngle(points, FeatureMap(), c.turn, flags), kInvalidArgument);
  }
}

}  // namespace
}  // namespace kavrin::hwr
