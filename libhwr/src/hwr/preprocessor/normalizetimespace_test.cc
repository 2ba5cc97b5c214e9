/*
 * Checks NormalizeTimeSpace on ink written as text: the new points and the answer of Run, the maps
 * between old and new points, and what remains when an allocation fails. The ink of failed runs
 * must come back unchanged, so the tables give it again as the expected output.
 */
#include "hwr/preprocessor/normalizetimespace.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// With a measure of 100 a stroke 100 long gets 8 steps of 12.5, so 9 points. The cases with too
// many points stop in different places: 110000 units at a measure of 4 give 220001 points, which
// Resample refuses, while 2000000000 units already fail in GetBinsByRate before their count is
// computed.
TEST(NormalizeTimeSpace, SpacesPointsEvenly) {
  constexpr int32_t kBillion = 1000000000;
  const struct {
    const char* what;
    // Above 0 it decides alone, and the band isn't looked at.
    int32_t setting_value;
    int32_t band_top;
    int32_t band_bottom;
    const char* ink;
    // 1 stands for kFailed. A given number for ink without length still answers 0 and even keeps
    // the |8.
    uint32_t result;
    const char* out;
  } cases[] = {
      // The measure is twice the band's rows: 100 for 0 to 49, 1000 for 0 to 499.
      {"eight to the measure", 0, 0, 49, "0,0 40,0,5 100,0 |8", 0, "0,0 13,0 25,0 38,0 50,0 63,0 75,0 88,0 100,0 |"},
      {"at least two", 0, 0, 499, "0,0 40,0 100,0 |", 0, "0,0 100,0 |"},
      {"the ink's own rows", 0, 0, 0, "0,0 0,100 |", 0, "0,0 0,13 0,25 0,38 0,50 0,63 0,75 0,88 0,100 |"},
      {"dots stay, z too", 0, 0, 0, "7,8,3 |8 -5,5 |", 0, "7,8,3 | -5,5 |"},
      {"a resting pen", 0, 0, 499, "3,3 3,3 3,3 | 0,0 100,0 |", 0, "3,3 3,3 | 0,0 100,0 |"},
      {"a small loop keeps its extent", 0, 0, 499, "0,0 10,0 -12,5 0,0 |", 0, "0,0 -11,5 |"},
      {"the last point of an open stroke is no ink", 0, 0, 499, "0,0 50,0 100,0", 0, "0,0 50,0 |"},
      {"strokes without points", 0, 0, 0, "| 0,0 0,100 | | |8", 0, "0,0 0,13 0,25 0,38 0,50 0,63 0,75 0,88 0,100 |"},
      {"marks that cut nothing", 0, 0, 499, "|0 0,0 |0 |0 100,0 |0 |", 0, "0,0 100,0 |"},
      {"coordinates beyond any screen", 0, -2 * kBillion, 2 * kBillion, "0,0 2000000000,0 -2000000000,0 |", 0,
       "0,0 1000000000,0 2000000000,0 1000000000,0 0,0 -999999999,0 -1999999999,0 |"},

      {"no ink", 0, 0, 0, "", 1, ""},
      {"marks only", 0, 0, 0, "| |", 1, "| |"},
      {"no length", 0, 0, 0, "3,3 3,3 |", 1, "3,3 3,3 |"},
      {"a measure of 0", 0, 10, 9, "0,0 9,9 |", 1, "0,0 9,9 |"},
      {"a measure below 0", 0, 10, 0, "0,0 9,9 |", 1, "0,0 9,9 |"},
      {"too large to draw", 0, 0, 0, "0,0 0,2000000000 |", 1, "0,0 0,2000000000 |"},
      {"too many points", 0, 0, 1, "0,0 110000,0 |", 1, "0,0 110000,0 |"},
      {"far too many points", 0, 0, 1, "0,0 2000000000,0 |", 1, "0,0 2000000000,0 |"},

      {"a given number, by length", 8, 0, 0, "0,0 30,0 | 0,5 10,5 |", 0, "0,0 6,0 12,0 18,0 24,0 30,0 | 0,5 10,5 |"},
      {"the longest takes the rest", 7, 0, 0, "0,0 20,0 | 7,7 | 0,5 20,5 |", 0,
       "0,0 10,0 20,0 | 7,7 | 0,5 10,5 20,5 |"},
      {"never below two", 1, 0, 0, "0,0 30,0 | 0,5 10,5 |", 0, "0,0 30,0 | 0,5 10,5 |"},
      {"the rest for a resting pen", 11, 0, 0, "5,5 5,5 | 0,0 9,0 | 0,1 9,1 | 0,2 9,2 | 0,3 9,3 |", 0,
       "5,5 5,5 5,5 | 0,0 9,0 | 0,1 9,1 | 0,2 9,2 | 0,3 9,3 |"},
      {"a given number without length", 40, 0, 0, "3,3 |8", 0, "3,3 |8"},
      {"a given number too large", 2 * kBillion, 0, 0, "0,0 9,9 |", 1, "0,0 9,9 |"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    NormalizeTimeSpace normalize;
    normalize.setting_value = c.setting_value;
    normalize.band_top = c.band_top;
    normalize.band_bottom = c.band_bottom;
    Trace ink = Ink(c.ink);
    EXPECT_EQ(normalize.Run(ink), c.result);
    EXPECT_EQ(Text(ink), c.out);
  }
}

// In the first case the old points lie at 0, 10 and 100 and the new ones 12.5 apart. Old point 1
// is nearest to new point 1, and new point 4, at 50, is still nearer to 10 than to 100. In the
// second case 50 is equally far from both ends and goes to the first.
TEST(NormalizeTimeSpace, MapsPointsToTheNearest) {
  const struct {
    int32_t band_bottom;
    const char* ink;
    const char* forward;
    const char* inverse;
  } cases[] = {
      {49, "0,0 10,0 100,0 |", "0 1 8", "0 1 1 1 1 2 2 2 2"},
      {49, "0,0 100,0 |", "0 8", "0 0 0 0 0 1 1 1 1"},
      // The pen rested at the start and at the end.
      {499, "0,0 0,0 100,0 100,0 | 5,5 | 0,9 50,9 60,9 |", "0 0 1 1 2 3 4 4", "0 2 4 5 7"},
      {0, "3,3 3,3 |", "", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.ink);
    NormalizeTimeSpace normalize;
    normalize.band_bottom = c.band_bottom;
    Trace ink = Ink(c.ink);
    (void)normalize.Run(ink);
    // The maps are asked of a clone, so a copy must carry the replaced trace and the counts with
    // it.
    const std::unique_ptr<NormalizeTimeSpace> clone(normalize.Clone());
    const NormalizeTimeSpace::PointMaps maps = clone->GetPointMaps();
    EXPECT_EQ(Text(maps.forward), c.forward);
    EXPECT_EQ(Text(maps.inverse), c.inverse);
  }
}

// Runs the same steps with one allocation after another failing, up to a run where none does.
TEST(NormalizeTimeSpace, LeavesTheInkWithoutMemory) {
  support::LogRecorder log;
  constexpr char kInk[] = "0,0 0,100 | 5,5 | 9,0 9,90 |";
  const int failures = support::ForEachFailedAllocation([&](int n) {
    SCOPED_TRACE(n);
    NormalizeTimeSpace normalize;
    Trace ink;
    // The failed allocation may hit the setup, and then there is no ink to check. Complete ink has
    // 8 entries, 5 points and 3 marks.
    if (!ink.Assign(Ink(kInk)) || ink.size() != 8) return;
    if (normalize.Run(ink) != kSuccess) {
      EXPECT_EQ(Text(ink), kInk);
      // Empty maps show that the failed Run kept nothing of its work.
      EXPECT_EQ(normalize.GetPointMaps().forward.size(), 0u);
    } else {
      EXPECT_NE(Text(ink), kInk);
    }
  });
  EXPECT_GT(failures, 8);
}

}  // namespace
}  // namespace kavrin::hwr
