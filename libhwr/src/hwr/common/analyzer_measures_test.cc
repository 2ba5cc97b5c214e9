/*
 * Checks the directions, lengths, turns and curvature of short inks written as text, where "|"
 * sets a mark. Results are turned back into text and compared whole, so a missing or surplus entry
 * fails as well as a wrong one. The last test builds its ink from given turns instead, to control
 * the bends exactly.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

#include "hwr/common/analyzer.h"
#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

using Values = Analyzer::Values;

TEST(AnalyzerMeasuresTest, DirectionOfAStep) {
  struct Case {
    int32_t dx, dy, slope;
  };
  for (const auto& [dx, dy, slope] : {
           Case{1, 0, 90},
           Case{0, -1, 0},
           Case{-1, 0, 270},
           Case{0, 1, 180},
           Case{-1, -1, 315},
           Case{2, 1, 116},
           Case{0, 0, 90},
       }) {
    EXPECT_EQ(Analyzer::GetSlope(dy, dx), slope) << dx << "," << dy;
  }
  // The differences are -4000000000, too large for 32 bits, and must still give the direction of
  // -1,-1.
  EXPECT_EQ(Analyzer::GetSlope({2000000000, 2000000000, 0}, {-2000000000, -2000000000, 0}), 315);
}

TEST(AnalyzerMeasuresTest, DirectionClasses) {
  struct Case {
    const char* ink;
    int32_t bins;
    const char* slopes;
  };
  // The mark between two points changes nothing, as the step goes across it. Bins of 0 and 36001
  // lie just outside the range.
  for (const auto& [ink, bins, slopes] : {
           Case{"0,0 0,-1 1,-1", 8, "0 2"},
           Case{"0,0 0,-1 1,-1", 360, "0 90"},
           Case{"| 0,0 0,-1 |0 1,-1", 360, "0 90"},
           Case{"0,0", 8, ""},
           Case{"0,0 1,0", 0, ""},
           Case{"0,0 1,0", 36001, ""},
       }) {
    // The 9 must be gone afterwards, also where no slope is found.
    Values out = Array({9});
    EXPECT_EQ(Analyzer::GetSlope(Ink(ink), out, bins), kSuccess);
    EXPECT_EQ(Text(out), slopes) << ink << " in " << bins;
  }
}

TEST(AnalyzerMeasuresTest, LengthOfSteps) {
  Values out;
  // The second step crosses the mark from 3,4 to 4,5: its length of 1.41 is cut to 1.
  EXPECT_EQ(Analyzer::GetDistance(Ink("0,0 3,4 |8 4,5 2000000000,5"), out), kSuccess);
  EXPECT_EQ(Text(out), "5 1 1999999996");
}

TEST(AnalyzerMeasuresTest, TurnsAndCurvature) {
  struct Case {
    const char* ink;
    const char* turns;
    const char* curvature;
  };
  // Turns have an entry for each entry of the ink, marks included, but curvature never has fewer
  // than two.
  for (const auto& [ink, turns, curvature] : {
           Case{"0,0 1,0 1,1", "0 90 0", "0 90 0"},
           Case{"0,0 1,0 1,-1", "0 -90 0", "0 -90 0"},
           Case{"0,0 1,0 0,0", "0 180 0", "0 180 0"},
           Case{"0,0 1,0", "0 0", "0 0"},
           Case{"0,0", "0", "0 0"},
           Case{"", "", "0 0"},
           Case{"| 0,0 1,0 1,1", "0 0 90 0", "0 0 90 0"},
       }) {
    Values out;
    EXPECT_EQ(Analyzer::GetSlopeDiff(Ink(ink), out), kSuccess);
    EXPECT_EQ(Text(out), turns) << ink;
    EXPECT_EQ(Analyzer::EsimateCurvature(Ink(ink), out), kSuccess);
    EXPECT_EQ(Text(out), curvature) << ink;
  }
}

// A bend is the turn and its falling neighbours, up to two on each side.
TEST(AnalyzerMeasuresTest, CurvatureGathersABend) {
  struct Case {
    Values turns;  // at the inner points, in degrees
    const char* curvature;
  };
  // Equal neighbours don't join, so 20 20 stays as it is. In 30 -40 50 20 the -40 stands alone
  // between opposite turns, and 50 takes only the 20 after it.
  for (const auto& [turns, curvature] : {
           Case{Array({5, 40, 20}), "0 0 65 20 0"},
           Case{Array({20, 30, 60, 25, 15}), "0 20 50 150 40 15 0"},
           Case{Array({20, 20}), "0 20 20 0"},
           Case{Array({30, -40, 50, 20}), "0 30 -40 70 20 0"},
       }) {
    // Half a degree more keeps each direction, all from 0 to 180, above its whole number.
    double degrees = 20.5;
    double x = 0;
    double y = 0;
    Trace trace = Ink("0,0");
    const auto go = [&] {
      // Steps this long keep the cut to whole coordinates far below a degree, and since x and y
      // stay unrounded, the errors don't add up.
      x += 100000 * std::cos(degrees * std::numbers::pi / 180);
      y += 100000 * std::sin(degrees * std::numbers::pi / 180);
      trace.PushBack({static_cast<int32_t>(x), static_cast<int32_t>(y), 0});
    };
    // One step has to come before the first turn, so three turns make five points.
    go();
    for (const int32_t turn : turns) {
      degrees += turn;
      go();
    }
    Values out;
    EXPECT_EQ(Analyzer::EsimateCurvature(trace, out), kSuccess);
    EXPECT_EQ(Text(out), curvature) << Text(turns);
  }
}

}  // namespace
}  // namespace kavrin::hwr
