/*
 * Checks the statistics on chosen values, and the median and threshold also against slow, plain
 * versions of the same rules. ForEachArray feeds both sides all small arrays, so ties, repeats and
 * empty input are covered without listing them. The plain versions count in 32 bits and rely on
 * the values being few and small.
 */
#include <gmock/gmock.h>

#include <cstdlib>

#include "hwr/common/analyzer.h"
#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

using Values = Analyzer::Values;

// Calls visit for all arrays of up to `length` values from 0 to `largest`.
template <typename Visit>
void ForEachArray(uint32_t length, int32_t largest, Visit visit) {
  // Counts like an odometer with its first digit turning fastest. When all digits have wrapped to
  // 0, one more is added, so the empty array comes first and each length is finished before the
  // next. Length 5 and largest 7 make 37449 arrays.
  for (Values values; values.size() <= length;) {
    visit(values);
    uint32_t i = 0;
    while (i < values.size() && values[i] == largest) values[i++] = 0;
    if (i < values.size()) {
      ++values[i];
    } else {
      values.PushBack(0);
    }
  }
}

// The median as it is defined: step by step from the mean to the next value on the fuller side.
int32_t WalkToMedian(const Values& values) {
  int32_t m = Analyzer::Mean(values, false);
  int32_t below = 0;
  int32_t above = 0;
  for (const int32_t v : values) {
    below += v < m;
    above += v > m;
  }
  if (below == above) return m;
  // The sign mirrors the walk, so that one loop serves both directions.
  const int32_t d = above > below ? 1 : -1;
  int32_t best = 0;
  int32_t count = 0;
  while ((above - below) * d > 0) {
    // Larger than any gap between the values used here. The loop runs only while a value lies
    // ahead, so the first one found replaces this and resets count.
    best = 1000;
    int32_t zeros = 0;
    for (const int32_t v : values) {
      const int32_t t = (v - m) * d;
      zeros += t == 0;
      if (t > 0 && t < best) {
        count = 0;
        best = t;
      }
      count += t == best;
    }
    // Values equal to the old m now lie behind, and those equal to the new one no longer lie
    // ahead.
    m += best * d;
    (d == 1 ? below : above) += zeros;
    (d == 1 ? above : below) -= count;
  }
  // For 0 4 8 100 the walk goes from the mean 28 to 8 and then 4, with one value below and two
  // above. The excess of 1 equals the count, so the answer is halfway back: 4 + 4 / 2 = 6.
  const int32_t excess = (below - above) * d;
  if (excess < count) return m;
  return excess == count ? m - best * d / 2 : m - best * d;
}

// Otsu over a histogram of the values.
int32_t TryAllThresholds(const Values& values, int32_t largest) {
  // Stays -1 when the values can't be split, as with equal ones.
  int32_t threshold = -1;
  int32_t best = 0;
  for (int32_t t = 0; t <= largest; ++t) {
    int32_t count[2] = {0, 0};
    int32_t sum[2] = {0, 0};
    for (const int32_t v : values) {
      ++count[v > t];
      sum[v > t] += v;
    }
    if (count[0] == 0 || count[1] == 0) continue;
    // Both means are cut to whole numbers before the subtraction, as in GetThreshold; exact means
    // could choose another threshold.
    const int32_t distance = sum[0] / count[0] - sum[1] / count[1];
    const int32_t between = count[0] * count[1] * distance * distance;
    // Thresholds between two neighbouring values split alike, and the strict comparison keeps the
    // first, which is itself one of the values.
    if (between > best) {
      best = between;
      threshold = t;
    }
  }
  return threshold;
}

TEST(AnalyzerStatisticsTest, Mean) {
  EXPECT_EQ(Analyzer::Mean(Array({0, 4, 0, 8}), true), 6);
  EXPECT_EQ(Analyzer::Mean(Array({0, 4, 0, 8}), false), 3);
  EXPECT_EQ(Analyzer::Mean(Array({0, 0}), true), 0);
  EXPECT_EQ(Analyzer::Mean(Array({}), false), 0);
  // The sum of 4000000000 only fits in 64 bits.
  EXPECT_EQ(Analyzer::Mean(Array({2000000000, 2000000000}), false), 2000000000);
}

TEST(AnalyzerStatisticsTest, Median) {
  EXPECT_EQ(Analyzer::Median(Array({0, 1, 10})), 1);
  EXPECT_EQ(Analyzer::Median(Array({0, 1, 2, 10})), 1);
  EXPECT_EQ(Analyzer::Median(Array({0, 4, 8, 100})), 6);
  // From the mean 2 the walk reaches 3 with an excess equal to its count, but half the gap of 1 is
  // cut to 0, so 3 stays.
  EXPECT_EQ(Analyzer::Median(Array({1, 2, 3, 4})), 3);
  // Two values lie on each side of the mean 5, so it is the answer without being in the array.
  EXPECT_EQ(Analyzer::Median(Array({7, 1, 9, 3})), 5);
  ForEachArray(5, 7,
               [](const Values& values) { ASSERT_EQ(Analyzer::Median(values), WalkToMedian(values)) << Text(values); });
}

TEST(AnalyzerStatisticsTest, Threshold) {
  const auto get = [](const Values& values) {
    int32_t threshold = -1;
    EXPECT_TRUE(Analyzer::GetThreshold(values, threshold));
    return threshold;
  };
  EXPECT_EQ(get(Array({0, 0, 1, 1, 8, 9, 9})), 1);
  EXPECT_EQ(get(Array({0, 10})), 0);
  EXPECT_EQ(get(Array({50, 100})), 50);
  // A success that leaves the threshold as the caller set it.
  EXPECT_EQ(get(Array({2, 2, 2})), -1);
  EXPECT_EQ(get(Array({0, 2147483647})), 0);
  ForEachArray(5, 7,
               [&](const Values& values) { ASSERT_EQ(get(values), TryAllThresholds(values, 7)) << Text(values); });
}

TEST(AnalyzerStatisticsTest, SmoothValues) {
  struct Case {
    Values values;
    const char* smoothed;
  };
  // At the ends the missing weights leave the divisor too: the 100 gives 1500 / 49 = 30 in the
  // middle, 1200 / 44 = 27 beside it and 500 / 32 = 15 at the ends.
  for (auto& [values, smoothed] : {
           Case{Array({0, 0, 100, 0, 0}), "15 27 30 27 15"},
           Case{Array({32, 0, 0, 0, 0, 0, 320}), "15 8 3 0 32 87 150"},
           Case{Array({7}), "7"},
           Case{Array({27, 0}), "15 12"},
           Case{Array({}), ""},
       }) {
    // Smoothing works in place, and the message needs the values from before.
    Values smooth = values;
    EXPECT_EQ(Analyzer::SmoothValues(smooth), kSuccess);
    EXPECT_EQ(Text(smooth), smoothed) << Text(values);
  }
}

TEST(AnalyzerStatisticsTest, LocalMinMax) {
  struct Case {
    Values values;
    const char* indices;
  };
  // A plateau is reported at its middle: 3 3 3 at places 1 to 3 gives (0 + 4) / 2 = 2. One that
  // reaches the end has no far side to compare and is left out.
  for (const auto& [values, indices] : {
           Case{Array({5, 3, 3, 3, 6}), "2"},
           Case{Array({1, 5, 2}), "1"},
           Case{Array({1, 3, 3, 5}), ""},
           Case{Array({2, 2, 4, 4, 1, 1, 3}), "2 4"},
           Case{Array({1, 5, 5}), ""},
           Case{Array({1, 5}), ""},
       }) {
    Values found = Array({9});
    EXPECT_EQ(Analyzer::GetLocalMinMaxIndex(values, found), kSuccess);
    EXPECT_EQ(Text(found), indices) << Text(values);
  }
}

TEST(AnalyzerStatisticsTest, CharSize) {
  struct Case {
    const char* ink;
    int32_t size;
    const char* extrema;
  };
  // Of the heights 20 and 40 that remain, place 2 * 2 / 3 = 1 is taken. In the second ink no
  // height exceeds 5, so 5 is the answer; with two extrema or fewer it is the height of the bounds
  // plus 1. The extrema are places in the trace, where marks count too.
  for (const auto& [ink, size, extrema] : {
           // Heights of 20, 40 and 4, the last of which doesn't count.
           Case{"0,0 0,20 | 0,0 0,10 0,40 | 0,36 0,50 |", 40, "1 3 5 7"},
           Case{"0,0 0,3 0,0 0,3 0,0 |", 5, "1 2 3"},
           Case{"0,5 0,15 0,5 |", 11, "1"},
           Case{"", 1, ""},
           Case{"| |", 1, ""},
       }) {
    int32_t found = 0;
    Values indices;
    EXPECT_EQ(Analyzer::EstimateCharSizeByMedian(Ink(ink), found, indices), kSuccess);
    EXPECT_EQ(found, size) << ink;
    EXPECT_EQ(Text(indices), extrema) << ink;
  }
}

}  // namespace
}  // namespace kavrin::hwr
