/*
 * Tests the word gap thresholds for general, Latin and digit lines. The tests put a made-up
 * BaseLine or CorpusLine into the map before the feature runs, so zone and character size are free
 * to choose, and SegmentBound runs first where gaps between strokes matter. The results are whole
 * numbers that can be recomputed by hand from the constants in the feature.
 */
#include "hwr/feature/spacewidththreadhold.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/feature/testchain.h"

namespace kavrin::hwr {
namespace {

TEST(SpaceWidthThreadhold, IsWhatSmallLettersAreHigh) {
  Trace trace = Ink("0,100 |");
  // The zone is 30 high. For size 40 that height stands; for 33 it is more than nine tenths of the
  // size, so 6 * 33 / 10 = 19 counts; for 100 half the size is more, 50.
  for (const auto& [char_size, expected] : {std::pair(40, 30), std::pair(33, 19), std::pair(100, 50)}) {
    FeatureMap map;
    EXPECT_EQ(map.Store(new BaseLine::DataType({70, 100})), kSuccess);
    EXPECT_EQ(map.Store(new CorpusLine::DataType({0, false, char_size})), kSuccess);
    // Without SegmentBound in the map the search for narrow spaces gives up and leaves the width
    // as it is.
    ASSERT_EQ(RunFeatures<SpaceWidthThreadhold>(trace, map), kSuccess);
    EXPECT_EQ(map.Find<SpaceWidthThreadhold>()->threshold, expected);
  }
}

TEST(SpaceWidthThreadhold, FindsNarrowSpacesBetweenLettersOfOneHeight) {
  // Without a narrow space the answer is 60, six tenths of the size. Gaps of 20 and 70 give (70 +
  // 20) / 2 = 45. A gap of 49 is below half the zone's 100 and counts as one between letters, and
  // 70 is less than two and a half times 40, so both stay at 60.
  const struct {
    const char* ink;
    bool trust;
    int32_t expected;
  } cases[] = {
      {"0,0 0,100 | 20,0 20,100 | 90,0 90,100 |", false, 45},  // gaps of 20 and 70
      {"90,0 90,100 | 0,0 0,100 | 20,0 20,100 |", false, 45},
      {"0,0 0,100 | 20,0 20,100 | 90,0 90,100 |", true, 60},
      {"0,0 0,100 | 20,0 20,100 | 69,0 69,100 |", false, 60},
      {"0,0 0,100 | 40,0 40,100 | 110,0 110,100 |", false, 60},
      {"0,0 0,100 | 70,0 70,100 |", false, 60},
      {"", false, 60},
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    FeatureMap map;
    EXPECT_EQ(map.Store(new BaseLine::DataType({0, 100})), kSuccess);
    EXPECT_EQ(map.Store(new CorpusLine::DataType({0, c.trust, 100})), kSuccess);
    ASSERT_EQ((RunFeatures<SegmentBound, SpaceWidthThreadhold>(trace, map)), kSuccess);
    EXPECT_EQ(map.Find<SpaceWidthThreadhold>()->threshold, c.expected) << c.ink;
  }
}

TEST(LatinSpaceWidthThreadhold, GrowsWithTheUsualGapUpToALimit) {
  // With a gap of 20, even is 1.5 * sqrt(100 * 20) = 67 and sure 2.2 times that, 148. Two gaps of
  // 200 are cut to 60, which gives 116, and sure stops at 175. Three equal gaps count as spread
  // letters and are not cut: 212 and 467.
  const struct {
    const char* ink;
    int32_t even;
    int32_t sure;
  } cases[] = {
      {"0,0 0,100 | 0,0 0,100 |", 35, 77},
      {"0,0 0,100 | 20,0 20,100 | 40,0 40,100 |", 67, 148},
      {"0,0 0,100 | 200,0 200,100 | 400,0 400,100 |", 116, 175},                  // "4 x 5"
      {"0,0 0,100 | 200,0 200,100 | 400,0 400,100 | 600,0 600,100 |", 212, 467},  // a word in the boxes of a form
      {"0,0 0,100 | 20,0 20,100 | 220,0 220,100 | 420,0 420,100 |", 116, 175},    // "10 x 5"
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    FeatureMap map;
    EXPECT_EQ(map.Store(new CorpusLine::DataType({0, false, 100})), kSuccess);
    ASSERT_EQ((RunFeatures<SegmentBound, LatinSpaceWidthThreadhold>(trace, map)), kSuccess);
    // The Latin feature inherits the id and data type of its base class, so its result is found
    // under that one.
    const auto* width = map.Find<SpaceWidthThreadhold>();
    EXPECT_EQ(width->even, c.even) << c.ink;
    EXPECT_EQ(width->threshold, c.sure) << c.ink;
  }
}

TEST(DigitSpaceWidthThreadhold, Takes80PercentOfTheHeight) {
  // A height of 61 gives 48.8, cut to 48, and -61 gives -48, as the cut goes towards zero. The
  // last case falls below the 32-bit range and is clamped.
  const struct {
    int32_t base_line;
    int32_t top;
    int32_t expected;
    const char* ink = "0,100 |";
  } cases[] = {
      {160, 100, 48},
      {161, 100, 48},
      {100, 161, -48},
      {130, 100, 48, "0,100 0,160 |"},  // the core zone ends above the feet of the digits
      // Without main strokes.
      {160, 0x7fffffff, -1717986789},
      {-2000000000, 0x7fffffff, INT32_MIN, "0,-2000000000 |"},
  };
  for (const auto& c : cases) {
    FeatureMap map;
    EXPECT_EQ(map.Store(new BaseLine::DataType({0, c.base_line})), kSuccess);
    EXPECT_EQ(map.Store(new CorpusLine::DataType({c.top, false, 0})), kSuccess);
    Trace trace = Ink(c.ink);
    ASSERT_EQ(RunFeatures<DigitSpaceWidthThreadhold>(trace, map), kSuccess);
    EXPECT_EQ(map.Find<SpaceWidthThreadhold>()->threshold, c.expected) << c.base_line << ' ' << c.top;
  }
}

}  // namespace
}  // namespace kavrin::hwr
