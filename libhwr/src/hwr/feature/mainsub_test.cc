/*
 * Checks the class of the last stroke in small inks, and IsScythe on its own. For the first, the
 * zone is put into the map by hand, the features run in a chain and the resulting bits are turned
 * into names. For the second, a plain version of the rule gives the expected answer for every
 * short sequence of a few chosen directions.
 */
#include "hwr/feature/mainsub.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/feature/testchain.h"

namespace kavrin::hwr {
namespace {

// The names of a word's bits.
std::string Describe(int32_t word) {
  // The expected texts follow this order.
  const std::pair<int32_t, const char*> kNames[] = {
      {MainSub::kMain, "main"},         {MainSub::kSub, "sub"},           {MainSub::kAbove, "above"},
      {MainSub::kBelow, "below"},       {MainSub::kFalling, "falling"},   {MainSub::kRising, "rising"},
      {MainSub::kHorizontal, "level"},  {MainSub::kOneTop, "top"},        {MainSub::kOneBottom, "bottom"},
      {MainSub::kTopAndBottom, "wave"}, {MainSub::kClosed, "closed"},     {MainSub::kDot, "dot"},
      {MainSub::kScythe, "scythe"},     {MainSub::kStraight, "straight"},
  };
  std::string text;
  for (const auto& [bit, name] : kNames) {
    // All bits of a name must be set: kOneBottom has two, and one of them alone ends up among the
    // unknown bits.
    if ((word & bit) != bit) continue;
    if (!text.empty()) text += ' ';
    text += name;
    word &= ~bit;
  }
  return word == 0 ? text : text + " and unknown bits";
}

// With a core zone from row 20 to row 60.
TEST(MainSub, ClassifiesTheLastStroke) {
  // The zone is 40 high. From row 39 to 60 the overlap is 21 and 40 / 21 is 1, so main; from row
  // 40 it is 20 and 40 / 20 is 2, which leaves the choice to the turns.
  const struct {
    const char* ink;
    const char* expected;
  } cases[] = {
      // A single stroke is a main stroke wherever it lies.
      {"10,100 50,100 |", "main below level straight"},
      {"10,5 50,5 |", "main above level straight"},
      {"10,100 |", "main below dot"},
      {"0,0 40,40 40,0 0,40 0,0 |", "main closed"},
      {"0,0 40,0 80,40 80,80 |", "main falling scythe"},
      {"0,0 40,0 80,40 80,80 80,40 |", "main bottom"},
      {"0,60 30,20 60,60 |", "main top"},
      {"0,60 30,20 60,60 90,20 |", "main wave"},
      // More than half of the zone's height, or half.
      {"0,20 0,60 | 10,39 30,60 |", "main falling straight"},
      {"0,20 0,60 | 10,40 30,60 |", "sub falling straight"},
      {"0,20 0,60 | 10,40 |", "main dot"},
      {"0,20 0,60 | 10,60 30,40 |", "sub rising straight"},
      // Four turns, and three.
      {"0,20 0,60 | 10,40 20,60 30,40 40,60 50,40 60,60 |", "main falling"},
      {"0,20 0,60 | 10,40 20,60 30,40 40,60 50,40 |", "sub level"},
      // Outside of the zone: alone, below another stroke, and between two.
      {"0,20 0,60 | 10,70 10,90 |", "sub straight"},
      {"0,20 20,60 40,20 | 15,70 25,70 |", "sub above level straight"},
      {"0,20 20,60 40,20 | 0,90 20,90 40,90 | 15,70 25,70 |", "main below level straight"},
      {"0,20 0,60 | |", "sub"},
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    FeatureMap map;
    EXPECT_EQ(map.Store(new BaseLine::DataType({20, 60})), kSuccess);
    // The five features that MainSub reads from the map have to run before it.
    ASSERT_EQ((RunFeatures<SegmentBound, BaseApartLength, LocalMinMaxima, NormalizeValue, OverLap, TraceLength,
                           ClosedShape, MainSub>(trace, map)),
              kSuccess);
    EXPECT_EQ(Describe(map.Find<MainSub>()->back()), c.expected) << c.ink;
  }
}

// The rule as its steps were laid down, which may look at the end of a stroke many times.
bool IsScytheByRule(const MutableArray<int32_t>& slopes) {
  const auto within = [](int32_t value, int32_t low, int32_t high) { return low <= value && value <= high; };
  const uint32_t size = slopes.size();
  // Each later step must lie within 90 to 270, and those that bend on must be no fewer than those
  // that bend back. The last step passes, with none after it.
  const auto stays_down = [&](uint32_t k) {
    int32_t back = 0;
    int32_t on = 0;
    for (; k + 1 < size; ++k) {
      ++(slopes[k] > slopes[k + 1] + 19 ? back : on);
      if (!within(slopes[k + 1], 90, 270)) return false;
    }
    return on >= back;
  };
  uint32_t i = 0;
  while (i + 1 < size) {
    const int32_t start = slopes[i];
    if (!within(start, 61, 119) || start >= slopes[i + 1]) {
      ++i;
      continue;
    }
    // Step i + 1 only opens the bend; the first that can complete it is the one after, so two
    // steps are never enough.
    uint32_t k = i + 2;
    while (k < size && slopes[k] >= start) {
      if (within(slopes[k], 151, 209) && stays_down(k)) return true;
      ++k;
    }
    if (k >= size) return false;
    // The step that ends one bend may start the next: in 95, 130, 75, 95, 155 the 75 ends the
    // first and starts the one that succeeds.
    i = k;
  }
  return false;
}

TEST(MainSub, FindsScythes) {
  EXPECT_TRUE(MainSub::IsScythe(Array({90, 135, 180})));
  EXPECT_FALSE(MainSub::IsScythe(Array({90, 135, 180, 0})));
  EXPECT_FALSE(MainSub::IsScythe(Array({135, 180})));

  // Values on either side of the rule's limits: 75 and 95 can start a bend, 155 and 200 can
  // complete it, 0 and 75 lie outside of 90 to 270. Neighbours differ by at least 20, so that any
  // drop is a bend back.
  constexpr int32_t kSlopes[] = {0, 75, 95, 130, 155, 200, 250};
  for (uint32_t size = 0, count = 1; size <= 6; ++size, count *= std::size(kSlopes)) {
    for (uint32_t n = 0; n < count; ++n) {
      MutableArray<int32_t> slopes;
      // The digits of n in base 7, lowest first, choose the slopes: 9 with size 2 gives 95, 75.
      // Counting by size rather than until rest is 0 keeps the zero digits at the end.
      for (uint32_t rest = n; slopes.size() < size; rest /= std::size(kSlopes)) {
        slopes.PushBack(kSlopes[rest % std::size(kSlopes)]);
      }
      ASSERT_EQ(MainSub::IsScythe(slopes), IsScytheByRule(slopes)) << Text(slopes);
    }
  }
}

}  // namespace
}  // namespace kavrin::hwr
