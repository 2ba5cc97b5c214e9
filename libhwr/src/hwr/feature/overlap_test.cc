/*
 * Checks OverLap against two sources of answers: small inks worked out by hand, and random inks
 * searched by brute force. FindSides runs the feature and SearchAll compares points with lines
 * directly; Text turns both results into letters, so a mismatch can be read off the two strings.
 * SearchAll repeats the feature's rules, so a change to those rules has to be made in both places.
 */
#include "hwr/feature/overlap.h"

#include <gtest/gtest.h>

#include "hwr/common/analyzer.h"
#include "hwr/common/inktext.h"
#include "hwr/feature/mainsub.h"
#include "hwr/feature/testchain.h"
#include "hwr/feature/testink.h"

namespace kavrin::hwr {
namespace {

// "lrab|AB": other strokes to the left, to the right, above, below; the own stroke above, below.
std::string Text(const OverLap::DataType& items) {
  std::string text;
  for (const OverLap::Item& item : items) {
    const std::pair<bool, char> flags[] = {{item.other_left, 'l'},  {item.other_right, 'r'}, {item.other_above, 'a'},
                                           {item.other_below, 'b'}, {item.self_above, 'A'},  {item.self_below, 'B'}};
    for (const auto& [set, letter] : flags) {
      if (set) text += letter;
    }
    // Ends the group of a point even if no flag is set: four points with nothing around them give
    // four spaces.
    text += ' ';
  }
  return text;
}

std::string FindSides(Trace& trace) {
  FeatureMap map;
  EXPECT_EQ(RunFeatures<OverLap>(trace, map), kSuccess);
  return Text(*map.Find<OverLap>());
}

TEST(OverLap, FindsTheInkAroundEachPoint) {
  // In the vertical stroke the lines that meet in a point don't count for it. So its second point
  // has ink below alone (B), and the middle one of five is the first with a line left on both
  // sides (AB).
  const struct {
    const char* ink;
    const char* expected;
  } cases[] = {
      {"0,0 10,0 20,0 30,0 |", "    "},
      {"5,0 5,10 5,20 5,30 5,40 |", "B B AB A A "},
      {"0,0 20,0 20,20 0,20 10,10 |", "B B A A AB "},
      // Short strokes pass no one, but are passed. A line counts at its ends.
      {"0,10 10,10 20,10 | 0,0 | 20,20 20,30 |", "   b a a "},
      {"0,0 0,10 0,20 | 10,20 15,20 |", "B  A l l "},
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    EXPECT_EQ(FindSides(trace), c.expected) << c.ink;
  }
}

// Each point against each line.
OverLap::DataType SearchAll(Trace& trace) {
  OverLap::DataType items;
  const Segment strokes(trace, Trace::kAnyMark);
  for (const Range& own : strokes) {
    for (const Point& p : own) {
      uint32_t row = 0;
      uint32_t column = 0;
      uint32_t self = 0;
      for (const Range& stroke : strokes) {
        const bool is_own = stroke.begin() == own.begin();
        // Short strokes are skipped here as something to be met, but the outer loop still visits
        // their points.
        if (!is_own && stroke.size() < MainSub::kLimitPointSize) continue;
        for (const Point* a = stroke.begin(); a + 1 < stroke.end(); ++a) {
          if (is_own) {
            // The lines that start or end at the point itself would otherwise count as ink above
            // or below it.
            if (&p != a && &p != a + 1) self |= Analyzer::IsOverLap(p, a[0], a[1], Analyzer::kAxisY);
          } else {
            column |= Analyzer::IsOverLap(p, a[0], a[1], Analyzer::kAxisY);
            row |= Analyzer::IsOverLap(p, a[0], a[1], Analyzer::kAxisX);
          }
        }
      }
      const auto has = [](uint32_t sides, uint32_t side) { return (sides & side) != 0; };
      items.PushBack({has(row, 1), has(row, 2), has(column, 1), has(column, 2), has(self, 1), has(self, 2)});
    }
  }
  return items;
}

TEST(OverLap, FindsWhatASearchOfAllLinesFinds) {
  ForRandomInk([](Trace& trace) { ASSERT_EQ(FindSides(trace), Text(SearchAll(trace))) << Text(trace); });
}

}  // namespace
}  // namespace kavrin::hwr
