/*
 * Checks pixel and stroke histograms, their stretching and the normalize rate on short inks.
 * Outputs mostly start out as 9, which shows whether a call replaced them or, when it refuses the
 * ink, left them alone. Each histogram is compared as text, so its length is checked along with
 * its counts.
 */
#include <gmock/gmock.h>

#include "hwr/common/analyzer.h"
#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

using Values = Analyzer::Values;
constexpr auto kX = Analyzer::kAxisX;
constexpr auto kY = Analyzer::kAxisY;

TEST(AnalyzerProfileTest, CountsInkPixels) {
  struct Case {
    const char* ink;
    Analyzer::Axis axis;
    bool skip_rightward;
    int32_t width;
    const char* histogram;
  };
  // Width 3 spreads the line over rows 0 and 1 and the dot over 1 and 2. Where they overlap a
  // pixel counts once, so row 1 holds 4. With skip_rightward the line keeps a single pixel.
  for (const auto& [ink, axis, skip_rightward, width, histogram] : {
           Case{"0,0 3,0 | 1,2 |", kX, false, 1, "1 2 1 1"},
           Case{"0,0 3,0 | 1,2 |", kY, false, 1, "4 0 1"},
           Case{"0,0 3,0 | 1,2 |", kY, true, 1, "1 0 1"},
           Case{"0,0 3,0 | 1,2 |", kY, false, 3, "4 4 3"},
           Case{"-2,1 1,1 |", kX, false, 1, "1 1"},
           Case{"| 2,0 2,1 |", kX, false, 1, "0 0 2"},
           Case{"", kX, false, 1, "0"},
           Case{"| |", kX, false, 1, "0"},
       }) {
    Trace trace = Ink(ink);
    Values out = Array({9});
    EXPECT_EQ(Analyzer::Histogram(trace, Segment(trace, -1), axis, out, skip_rightward, width), kSuccess);
    EXPECT_EQ(Text(out), histogram) << ink << " axis " << axis << " width " << width;
  }
}

TEST(AnalyzerProfileTest, CountsLargeInkAtASmallerScale) {
  // A field of 2000 by 1000 is drawn at half size, yet the histogram must come back with all 2000
  // columns.
  Trace trace = Ink("0,0 600,500 1200,0 1999,999 |");
  Values out;
  ASSERT_EQ(Analyzer::Histogram(trace, Segment(trace, -1), kX, out, false, 1), kSuccess);
  ASSERT_EQ(out.size(), 2000u);
  // Each drawn column is repeated once, so the columns are equal in pairs.
  for (uint32_t i = 0; i < out.size(); i += 2) {
    EXPECT_EQ(out[i], out[i + 1]) << i;
    EXPECT_GT(out[i], 0) << i;
  }
}

TEST(AnalyzerProfileTest, RefusesProfilesOfAnyCoordinate) {
  // The last ink shrinks to a single column, but at a scale of 81000018, and that product is what
  // gets refused.
  for (const char* ink :
       {"20000000,0 20000001,0 |", "0,2147483647 |", "2000000000,2000000000 |", "9000000,9000000 |"}) {
    Trace trace = Ink(ink);
    const Segment strokes(trace, -1);
    Values out = Array({9});
    int32_t rate = 9;
    EXPECT_EQ(Analyzer::Histogram(trace, strokes, kX, out, false, 1), kFailed) << ink;
    EXPECT_EQ(Text(out), "9") << ink;
    EXPECT_EQ(Analyzer::GetNormalizeRate(trace, strokes, rate), kFailed) << ink;
    EXPECT_EQ(rate, 9) << ink;
  }
}

TEST(AnalyzerProfileTest, CountsStrokes) {
  struct Case {
    const char* ink;
    Analyzer::Axis axis;
    const char* histogram;
  };
  // In the last case the second stroke ends at -3 and is dropped, while the first is cut to 0 and
  // 1.
  for (const auto& [ink, axis, histogram] : {
           Case{"0,1 0,4 | 0,3 3,6 |", kY, "0 1 1 2 2 1 1"},
           Case{"0,1 0,4 | 0,3 3,6 |", kX, "2 1 1 1"},
           Case{"2,2 | | 1,1 |", kX, "1 1 1"},  // an empty stroke stands at 0
           Case{"| | 1,1 |", kX, "0 1"},        // one that holds a mark nowhere
           Case{"-5,0 1,0 | -5,0 -3,0 |", kX, "1 1"},
       }) {
    Trace trace = Ink(ink);
    Values out = Array({9});
    EXPECT_EQ(Analyzer::HistogramByStroke(trace, Segment(trace, -1), axis, out), kSuccess);
    EXPECT_EQ(Text(out), histogram) << ink << " axis " << axis;
  }
  // Strokes are counted at full scale, so the profile would need 2000000001 entries.
  Trace far = Ink("0,0 2000000000,1 |");
  Values out;
  EXPECT_EQ(Analyzer::HistogramByStroke(far, Segment(far, -1), kX, out), kFailed);
}

TEST(AnalyzerProfileTest, StretchesAHistogram) {
  // A ratio of 0 or less empties the histogram and is still a success.
  for (const auto& [ratio, stretched] :
       {std::pair{3, "4 4 4 7 7 7"}, std::pair{1, "4 7"}, std::pair{0, ""}, std::pair{-2, ""}}) {
    Values values = Array({4, 7});
    EXPECT_EQ(Analyzer::ConvertHistogramByRatio(ratio, values), kSuccess);
    EXPECT_EQ(Text(values), stretched);
  }
}

TEST(AnalyzerProfileTest, NormalizeRateIsTheHeightOfTheCore) {
  struct Case {
    const char* ink;
    int32_t rate;
  };
  // In the first case 232 pixels in 14 rows give a threshold of 232 / 2 / 14 = 8. The ascender's 3
  // stays below it, so rows 9 to 20 remain, with the empty ones between the lines. The upright
  // line gains row 99 from the pen, but row 161 lies outside the field.
  for (const auto& [ink, rate] : {
           // The pen is 3 wide: rows 9 to 11 and 19 to 20 hold 41 pixels, the ascender's rows 0 to 8 only 3.
           Case{"1,1 1,10 | 1,10 40,10 | 1,20 40,20 |", 12},
           Case{"5,100 5,160 |", 62},  // rows without ink are none
           Case{"", 1},
           Case{"-50,-50 |", 1},
       }) {
    Trace trace = Ink(ink);
    int32_t found = 0;
    EXPECT_EQ(Analyzer::GetNormalizeRate(trace, Segment(trace, -1), found), kSuccess);
    EXPECT_EQ(found, rate) << ink;
  }
}

}  // namespace
}  // namespace kavrin::hwr
