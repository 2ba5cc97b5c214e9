/*
 * Corrects a table of inks through a registered processor, then looks at the point map of a
 * corrector used twice, and at the rotation alone. The same processor runs all table cases, so
 * none may depend on what an earlier one left.
 */
#include "hwr/preprocessor/skewcorrection.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

TEST(SkewCorrection, LaysTheFeetOnOneRow) {
  const struct {
    const char* what;
    const char* ink;
    // With the base line at 50, the descender's foot at 90 makes the average distance 40 / 4 = 10
    // and drops out itself; the three level feet left give no angle.
    const char* out;  // null for ink that stays
  } cases[] = {
      // 10 rows in 100 columns are 5.7 degrees, of which 5 are taken back.
      {"falling", "0,10 10,51 20,12 30,53 40,14 50,55 | 60,16 70,57 80,18 90,59 100,20 110,61 120,22 |",
       "0,0 14,40 20,1 34,41 41,1 54,41 | 61,1 74,41 81,1 94,41 101,2 114,42 121,2 |"},
      {"climbing", "0,10 10,49 20,8 30,47 40,6 50,45 | 60,4 70,43 80,2 90,41 100,0 110,39 120,-2 |",
       "0,1 5,41 19,1 25,41 39,1 45,41 | 59,1 65,40 79,0 86,40 99,0 106,40 119,0 |"},
      {"level, with a descender", "5,10 15,50 25,10 35,50 45,10 55,50 65,10 75,90 85,10 |", nullptr},
      {"two feet", "0,10 10,51 20,10 30,61 40,10 |", nullptr},
      {"feet on one column", "5,10 5,51 5,10 5,52 5,10 5,53 5,10 |", nullptr},

      {"wide", "0,0 3000,500 |", "0,0 999,167 |"},
      {"high", "7,0 8,3000 |", "0,0 0,999 |"},
      {"too large to be scaled", "5,0 2000000,9 |", nullptr},
      {"marks only", "| |", nullptr},
      {"empty", "", nullptr},
  };
  PreprocessorManager preprocessors;
  // The loop takes the front of the run order, which needs an entry.
  ASSERT_EQ(preprocessors.Register(english::SkewCorrection()), kSuccess);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Trace ink = Ink(c.ink);
    EXPECT_EQ(preprocessors.run_order().front()->Run(ink), kSuccess);
    EXPECT_EQ(Text(ink), c.out != nullptr ? c.out : c.ink);
  }
}

TEST(SkewCorrection, MapsToTheInputAfterScaling) {
  english::SkewCorrection correction;
  Trace ink = Ink("0,0 1,0 3000,500 |");
  EXPECT_EQ(correction.Run(ink), kSuccess);
  EXPECT_EQ(Text(ink), "0,0 999,167 |");
  const std::unique_ptr<english::SkewCorrection> clone(correction.Clone());
  // At a third of the size the first two points fall together. One is dropped, and its entry is
  // "-".
  EXPECT_EQ(Text(clone->mapper.forward()), "0 - 1");
  // The map is that of the last run.
  ink = Ink("0,0 5,5 |");
  // Run first makes the map the identity, and ink this small isn't scaled, so no gap may remain.
  EXPECT_EQ(correction.Run(ink), kSuccess);
  EXPECT_EQ(Text(correction.mapper.forward()), "0 1");
}

TEST(SkewCorrection, TurnsInkFarFromTheOrigin) {
  Trace ink = Ink("100000,0 0,100000 |");
  // The cosine counts as 0.996 and the sine as 0.087, hence 99600 and 8700. The point on the right
  // moves up, to a negative y.
  AbstactSkewCorrection::RotateStroke(ink, 5);
  EXPECT_EQ(Text(ink), "99600,-8700 8700,99600 |");
}

}  // namespace
}  // namespace kavrin::hwr
