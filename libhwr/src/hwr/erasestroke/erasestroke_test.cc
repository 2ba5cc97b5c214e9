/*
 * Tests EraseStroke on hand-made inks and on random ones, the latter against a slower replay on a
 * pixel image. In the ink texts a point is x,y or x,y,z, where z is the eraser's half size; `|`
 * ends a writing stroke and `|8` an erase stroke.
 */
#include "hwr/erasestroke/erasestroke.h"

#include <gtest/gtest.h>

#include <random>

#include "hwr/common/analyzer.h"
#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

TEST(EraseStroke, RemovesWhatWasMoreThanHalfRubbedOut) {
  const struct {
    const char* name;
    // The tablet case needs coarser units: its writing spans 9001 by 20001 units, more than the
    // page's limit of 2^26. Halved once it is 4501 by 10001, which fits.
    const char* ink;
    int32_t result;
    // The writing is also expected where the result is 1, since Run fills `out` even when it has
    // nothing to apply.
    const char* out;
  } cases[] = {
      {"no ink", "", 1, ""},
      {"no erase stroke", "0,0 9,0 | 5,5 |", 1, "0,0 9,0 | 5,5 |"},
      {"no writing", "0,0,1 9,0,1 |8", 1, ""},
      // The eraser covers the columns from 0 to one after its end.
      {"50 of 100", "0,0 99,0 | 1,0 49,0 |8", 0, "0,0 99,0 |"},
      {"51 of 100", "0,0 99,0 | 1,0 50,0 |8", 0, ""},
      {"written to and fro", "0,0 99,0 0,0 99,0 | 1,0 50,0 |8", 0, ""},
      {"erased before it was written", "0,0,5 9,0,5 |8 0,0 9,0 |", 0, "0,0 9,0 |"},
      {"the right one of three", "0,0 9,0 | 0,20 9,20 | 0,40 9,40 | 0,20,3 9,20,3 |8", 0, "0,0 9,0 | 0,40 9,40 |"},
      {"after an empty first stroke", "| 0,0 9,0 | 0,20 9,20 | 0,20,3 9,20,3 |8", 0, "0,0 9,0 |"},
      {"long steps", "0,0 3000,0 | 0,9 3000,9 | 0,9,2 3000,9,2 |8", 0, "0,0 3000,0 |"},
      {"with the largest eraser", "0,0 9,0 | 5,5,2147483647 6,6,2147483647 |8 5,5 |", 0, "5,5 |"},
      {"a corner of a huge line", "0,0 2000000000,2000000000 | 0,0,9 1,1,9 |8", 0, "0,0 2000000000,2000000000 |"},
      {"the first of two letters in a tablet's units", "0,0 0,20000 | 9000,0 9000,20000 | 0,0,500 0,20000,500 |8", 0,
       "9000,0 9000,20000 |"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Trace out;
    EXPECT_EQ(EraseStroke().Run(Ink(c.ink), out), c.result);
    EXPECT_EQ(Text(out), c.out);
  }
}

// The obvious way: replay the ink on an image that knows which strokes lie on each pixel.
std::string Replay(Trace ink) {
  const Segment strokes(ink, Trace::kAnyMark);
  Analyzer::PointerImage image;
  // Holds the coordinates 0 to 69 that the random inks use.
  image.Resize(70, 70);
  Analyzer::Values visits;
  Analyzer::Values erased;
  visits.Resize(strokes.size());
  erased.Resize(strokes.size());
  EXPECT_EQ(Analyzer::DrawTraceToImage(ink, strokes, image, false, visits, erased), kSuccess);
  Trace out;
  int32_t number = 0;
  for (const Range& stroke : strokes) {
    // Skipped before `number` advances, because `erased` is indexed by writing strokes alone.
    if (stroke.end()->y != Trace::kEndStroke) continue;
    // A fresh image for each stroke, so that pixels shared with other strokes count in full and a
    // pixel passed twice counts once.
    Analyzer::Image alone;
    alone.Resize(70, 70);
    Trace copy;
    copy.Append(stroke.begin(), stroke.end() + 1);
    EXPECT_EQ(Analyzer::DrawTraceToImage(copy, Segment(copy, Trace::kAnyMark), alone, false, 1), kSuccess);
    const auto drawn = std::count(alone.pixels.begin(), alone.pixels.end(), 1);
    // Integer division as in Run: 50 of 100 pixels stay, 51 of 100 go. Each stroke has a point, so
    // `drawn` isn't 0.
    const bool gone = erased[number] * 100 / drawn > 50;
    ++number;
    if (!gone) out.Append(stroke.begin(), stroke.end() + 1);
  }
  return Text(out);
}

TEST(EraseStroke, AgreesWithAReplayOfTheInk) {
  std::mt19937 random(1);
  int removed = 0;
  for (int round = 0; round < 500; ++round) {
    // The diagonal stretches the writing's box over all 70 by 70 units, so Run's page matches the
    // replay's image. With the eraser's dot there is always something to apply, hence the result 0
    // below.
    Trace ink = Ink("0,0 69,69 | 0,0 |8");
    for (int stroke = 0; stroke < 12; ++stroke) {
      const bool erases = random() % 3 == 0;
      // Writing gets z 0 because Run clears z, while the replay copies points as they are.
      const int32_t thickness = erases ? random() % 12 : 0;
      for (int n = 1 + random() % 5; n > 0; --n) {
        ink.PushBack({int32_t(random() % 70), int32_t(random() % 70), thickness});
      }
      ink.PushBack(Trace::Mark(erases ? Trace::kEndErase : Trace::kEndStroke));
    }
    Trace out;
    ASSERT_EQ(EraseStroke().Run(ink, out), 0);
    ASSERT_EQ(Text(out), Replay(ink)) << Text(ink);
    removed += out.size() < ink.size() / 2;
  }
  // Without enough rounds that lose much of their ink, the agreement would prove little.
  EXPECT_GT(removed, 20);
}

}  // namespace
}  // namespace kavrin::hwr
