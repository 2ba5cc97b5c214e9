/*
 * Checks the choice of rows on small profiles written by hand, then the whole way from ink to the
 * stored zone. The second part reads the result as BaseLine, because that is the key other
 * features look under.
 */
#include "hwr/feature/englishbaseline.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

// The dash only separates, so rows -40 to -20 read "-40--20".
std::string Text(const BaseLine::Zone& zone) { return std::to_string(zone.top) + '-' + std::to_string(zone.bottom); }

TEST(EnglishBaseLine, EstimatesTheCoreRegion) {
  const struct {
    Analyzer::Values profile;
    int32_t threshold;
    int32_t min_length;
    const char* expected;
  } cases[] = {
      {Array({0, 5, 5, 0, 5, 5, 0}), 0, 0, "4-5"},
      {Array({0, 0, 5, 0, 0}), 0, 0, "2-2"},
      {Array({0, 5, 5, 0, 5, 5, 0}), 0, 2, "1-5"},
      // The lowest run decides, though the one above is long enough.
      {Array({5, 5, 5, 5, 0, 5, 5}), 0, 1, "0-3"},
      {Array({5, 5, 5, 5, 0, 5, 5}), 0, 2, "0-6"},
      {Array({1, 1, 1}), 1, 9, "0-0"},
  };
  // A single row has length 0 and still passes a min_length of 0. A count equal to the threshold
  // isn't above it, so the last profile has no core rows.
  for (const auto& c : cases) {
    EXPECT_EQ(Text(EnglishBaseLine::EstimateCoreRegion(c.profile, c.threshold, c.min_length)), c.expected)
        << &c - cases;
  }
}

TEST(EnglishBaseLine, TakesTheBaseLinesPlace) {
  const struct {
    const char* ink;
    const char* expected;
  } cases[] = {
      // Two dense rows that smoothing widens by one on both sides. For BaseLine the zone would be 19-51.
      {"0,0 0,100 | 0,20 100,20 | 0,50 100,50 |", "49-51"},
      {"10,-40 20,-20 |", "-40--20"},
      {"0,5 2000000000,2000000000 |", "5-2000000000"},
      {"", "0-0"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.ink);
    FeatureExtractor features;
    ASSERT_EQ(features.Register(EnglishBaseLine()), kSuccess);
    FeatureMap map;
    Trace trace = Ink(c.ink);
    // The map was made without features, so Find would measure nothing by itself.
    EXPECT_EQ(features.run_order().front()->Run(trace, Segment(trace, Trace::kAnyMark), map), kSuccess);
    EXPECT_EQ(Text(*map.Find<BaseLine>()), c.expected);
  }
}

}  // namespace
}  // namespace kavrin::hwr
