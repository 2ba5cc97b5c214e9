/*
 * Runs drawn inks through ORDER_SettleVowel and compares points and stroke borders with an ink
 * drawn from the strokes in the expected order. Both inks come from the same helper, so a
 * difference points to the reordering. The cases cover strokes that move, strokes that are turned
 * round and strokes that must stay where they are.
 */
#include "hangul/strokeorder.h"

#include <gtest/gtest.h>

#include <string>

#include "common/testink.h"
#include "hangul/testsyllables.h"

namespace umber {
namespace {

TEST(StrokeOrder, PutsVowelsInSchoolOrder) {
  const TestStroke consonant = {{0, 20}, {80, 20}, {70, 120}};
  const TestStroke stem = {{220, 0}, {220, 280}};
  // Has the points of stem in reverse. TakeLine turns an upright line downward, so the result has
  // to equal stem itself.
  const TestStroke stem_upward = {{220, 280}, {220, 0}};
  const TestStroke inner_stem = {{170, 10}, {170, 270}};
  const TestStroke tick = {{130, 120}, {210, 120}};
  const TestStroke tick_leftward = {{210, 120}, {130, 120}};
  const TestStroke short_tick = {{100, 120}, {165, 120}};
  // Its centre lies right of the stem, so IsTickOfStem refuses it and the written order stays.
  const TestStroke right_tick = {{225, 120}, {280, 120}};
  const TestStroke bar = {{0, 200}, {200, 200}};
  const TestStroke upper_tick = {{100, 140}, {100, 195}};
  const TestStroke lower_tick = {{100, 205}, {100, 280}};
  const struct {
    const char* name;
    std::vector<TestStroke> written, settled;
  } kCases[] = {
      {"school order", {consonant, tick, stem}, {consonant, tick, stem}},
      {"stem first", {consonant, stem, tick}, {consonant, tick, stem}},
      {"backwards", {consonant, stem_upward, tick_leftward}, {consonant, tick, stem}},
      {"tick on the right", {consonant, stem, right_tick}, {consonant, stem, right_tick}},
      {"two stems", {consonant, stem, inner_stem, short_tick}, {consonant, short_tick, inner_stem, stem}},
      {"bar first", {consonant, bar, upper_tick}, {consonant, upper_tick, bar}},
      {"tick under the bar", {consonant, bar, lower_tick}, {consonant, bar, lower_tick}},
      {"stem, bar, tick", {consonant, stem, bar, upper_tick}, {consonant, upper_tick, bar, stem}},
  };
  for (const auto& c : kCases) {
    tagKAVINKC ink = DrawCompactInk(c.written);
    const tagKAVINKC expected = DrawCompactInk(c.settled);
    ORDER_SettleVowel(ink);
    EXPECT_TRUE(std::equal(expected.udPoints, expected.udPoints + expected.nPoints, ink.udPoints)) << c.name;
    // One entry more than there are strokes, because the array also holds the start of the first.
    EXPECT_TRUE(std::equal(expected.unStrokeEnd, expected.unStrokeEnd + expected.nStrokes + 1, ink.unStrokeEnd))
        << c.name;
  }
}

}  // namespace
}  // namespace umber
