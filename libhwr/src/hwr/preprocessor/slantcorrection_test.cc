/*
 * Straightens a table of inks through a registered processor, then tries the search for the angle
 * on small images drawn as text. The first part covers the whole way from measuring to shearing,
 * including ink that can't be measured and has to stay; the second checks which angle wins.
 */
#include "hwr/preprocessor/slantcorrection.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

TEST(SlantCorrection, PutsDownwardStrokesUpright) {
  const struct {
    const char* what;
    // The "too wide" ink needs 20090 + 1 + 112 columns and 40 + 1 + 12 rows, 1070759 pixels where
    // 1000000 are the limit.
    const char* ink;
    // The angles tried are 70 / 16 degrees apart. The third step from -35 is -21.875, cut to -21,
    // so the shear is 21 degrees. On 400 rows it moves a foot by 153 where 150 were needed, which
    // leaves the 3 in "3,400".
    const char* out;  // null for ink that stays
  } cases[] = {
      // 15 to the side on 40 down are about 21 degrees, of which 40 rows make 15.32.
      {"leaning right", "15,0 0,40 45,0 30,40 | 75,0 60,40 90,0 |", "0,0 0,40 30,0 30,40 | 60,0 60,40 75,0 |"},
      {"leaning left", "0,0 15,40 30,0 45,40 | 60,0 75,40 90,0 |", "0,0 0,40 30,0 29,40 | 60,0 59,40 90,0 |"},
      {"far down the page", "15,10000 0,10040 45,10000 30,10040 | 75,10000 60,10040 90,10000 |",
       "0,0 0,40 30,0 30,40 | 60,0 60,40 75,0 |"},
      {"higher than the image", "150,0 0,400 450,0 300,400 | 750,0 600,400 900,0 |",
       "0,0 3,400 300,0 303,400 | 600,0 603,400 750,0 |"},
      {"upright", "7,5 7,45 37,5 37,45 67,5 67,45 97,5 |", nullptr},
      {"only the way up leans", "0,0 0,40 | 20,40 35,0 | 50,40 65,0 | 80,40 95,0 | 110,40 125,0 |", nullptr},

      {"too short", "15,0 0,40 45,0 30,40 75,0 |", nullptr},
      {"three feet, but the last one doesn't end", "15,0 0,40 45,0 30,40 | 75,0 60,40 50,40 |", nullptr},
      {"too wide", "15,0 0,40 45,0 30,40 | 20075,0 20060,40 20090,0 |", nullptr},
      {"too long a step", "15,0 0,40 45,0 30,40 | 3000,0 60,40 90,0 |", nullptr},
      {"too high", "15000,0 0,60000 45000,0 30000,60000 | 75000,0 60000,60000 90000,0 |", nullptr},
      {"empty", "", nullptr},
  };
  PreprocessorManager preprocessors;
  ASSERT_EQ(preprocessors.Register(english::SlantCorrection()), kSuccess);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Trace ink = Ink(c.ink);
    EXPECT_EQ(preprocessors.run_order().front()->Run(ink), kSuccess);
    EXPECT_EQ(Text(ink), c.out != nullptr ? c.out : c.ink);
  }
}

TEST(SlantCorrection, FindsTheBestAngle) {
  using english::SlantCorrection;
  const auto find = [](std::initializer_list<const char*> rows, Pair<int32_t, int32_t> range, int32_t steps) {
    Analyzer::Image image;
    // Each row must have six characters, as the loop below writes them one after another without
    // looking at the width.
    image.Resize(6, static_cast<int32_t>(rows.size()));
    uint8_t* pixel = image.pixels.begin();
    for (const char* row : rows) {
      for (; *row != '\0'; ++row) *pixel++ = *row == '#';
    }
    return SlantCorrection::FindBestShearAngle(image, range, steps);
  };
  const auto right = {"....#.", "...#..", "..#...", ".#...."};
  // Tries -46, 0 and 46. At -46 the rows shift by 4, 3, 2 and 1, which brings all four pixels into
  // column 0 for a score of 2 * 2 = 4. At 0 each column has one pixel at most, and half of it
  // rounds to 0.
  EXPECT_EQ(find(right, {-46, 46}, 2), 46);
  // Without steps the answer comes before anything is divided by them.
  EXPECT_EQ(find(right, {-46, 46}, 0), 0);
  EXPECT_EQ(find(right, {-46, 46}, -1), 0);
  // A score of 0 doesn't beat the initial 0, so the angle stays 0.
  EXPECT_EQ(find({"......", "......"}, {-46, 46}, 2), 0);
  // Of equally good ones the first.
  EXPECT_EQ(find({"......", "..##..", "..##..", "......"}, {-2, 2}, 2), 2);
  // Ink behind a gap spoils its column.
  EXPECT_EQ(find({"....#.", "......", "..#...", ".#...."}, {-46, 46}, 2), 0);
}

}  // namespace
}  // namespace kavrin::hwr
