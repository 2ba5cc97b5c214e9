/*
 * Runs NormalizeSpace on small inks written as text and compares the text that comes out. A table
 * covers the modes one by one, with the result code and the ink expected for each. Two further
 * tests cover missing height bins and the mapper after points were removed.
 */
#include "hwr/common/normalizespace.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

// The inks for the bins are 20 high, as far from 26 as from 14, so the earlier one has to win.
constexpr int32_t kHeights[] = {50, 26, 14};
constexpr int32_t kBottoms[] = {5, 30};

TEST(NormalizeSpace, MapsTheInkIntoTheTarget) {
  const struct {
    int32_t mode;
    // In the last case the scale is 2147483647000 / 4000000000, cut to 536. The right edge would
    // land on 2147483647 and is kept one below.
    Rect target;
    Rect reference;
    const char* ink;
    uint32_t result;
    // For the height bins the scale is 26 * 1000 / 20 = 1300 around the centre (5, 10), which
    // takes y from 0 and 20 to -3 and 23.
    const char* out;
  } cases[] = {
      {0, {}, {}, "1,1 |", 1, "1,1 |"},
      {0x1, {0, 0, 250, 250}, {}, "100,0 600,100 |", 0, "0,225 250,275 |"},
      {0x2, {0, 0, 50, 200}, {}, "100,0 600,100,7 |8", 0, "-450,0 550,200,7 |8"},
      {0x3, {0, 0, 250, 250}, {}, "100,0 600,100 |", 0, "0,0 250,250 |"},
      {0x1, {0, 0, 250, 250}, {}, "7,9 |", 0, "250,250 |"},
      {0x21, {0, 0, 250, 250}, {}, "0,0 10,10 20,20 |", 0, "230,230 240,240 250,250 |"},
      // By the reference's height, which has to be there.
      {0x4, {0, 0, 100, 100}, {0, 0, 0, 50}, "0,0 10,50 |", 0, "90,0 110,100 |"},
      {0x8, {0, 0, 100, 100}, {0, 0, 0, 50}, "0,0 10,50 |", 0, "40,0 60,100 |"},
      {0x4, {0, 0, 100, 100}, {}, "0,0 10,50 |", 1, "0,0 10,50 |"},
      // The core reaches from row 9 to 19.
      {0x10, {0, 0, 0, 110}, {}, "0,10 20,10 | 0,19 20,19 |", 0, "1,101 201,101 | 1,191 201,191 |"},
      // Without a bit that scales, only the rest is done.
      {0x40, {}, {}, "0,0 10,20 |", 0, "0,0 10,20 |"},
      {0x10000, {}, {}, "0,0 10,20 |", 0, "-1,-3 11,23 |"},
      {0x20000, {}, {}, "0,0 10,20 |", 0, "0,10 10,30 |"},
      // Coordinates beyond any screen stay points.
      {0x1, {0, 0, 2147483647, 0}, {}, "-2000000000,0 2000000000,1 |", 0, "3483647,0 2147483646,0 |"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << "mode 0x" << std::hex << c.mode << " on " << c.ink);
    NormalizeSpace normalize;
    normalize.mode = c.mode;
    normalize.target = c.target;
    normalize.reference = c.reference;
    normalize.height_bins = kHeights;
    normalize.bottom_bins = kBottoms;
    Trace ink = Ink(c.ink);
    EXPECT_EQ(normalize.Run(ink), c.result);
    EXPECT_EQ(Text(ink), c.out);
  }
}

TEST(NormalizeSpace, WithoutHeightsNothingIsFlattened) {
  NormalizeSpace normalize;
  normalize.mode = NormalizeSpace::kHeightBins;
  Trace ink = Ink("0,0 10,20 |");
  EXPECT_EQ(normalize.Run(ink), kSuccess);
  EXPECT_EQ(Text(ink), "0,0 10,20 |");
}

TEST(NormalizeSpace, MapsToTheInputAfterPointsFellTogether) {
  NormalizeSpace normalize;
  normalize.mode = NormalizeSpace::kFitWidth;
  // The scale is 100, so x = 1 becomes 0 and falls on the point before it.
  normalize.target = {0, 0, 10, 10};
  Trace ink = Ink("0,0 1,0 100,0 |");
  EXPECT_EQ(normalize.Run(ink), kSuccess);
  EXPECT_EQ(Text(ink), "0,10 10,10 |");
  const std::unique_ptr<NormalizeSpace> clone(normalize.Clone());
  // The clone has the mapper of the last Run: the second input point is gone, and the third is now
  // point 1.
  EXPECT_EQ(Text(clone->mapper.forward()), "0 - 1");
}

}  // namespace
}  // namespace kavrin::hwr
