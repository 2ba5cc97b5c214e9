/*
 * Checks CleanLine on short inks, among them repeated points, single points and a missing stroke
 * end, and then how boxes of known letters vote for a letter case.
 */
#include "line_engine/line/clean_line.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "line_engine/line/height_votes.h"

namespace line_engine {
namespace {

TEST(CleanLine, LeavesOutWhatSaysNothing) {
  const InkPoint a{1, 1}, b{2, 2}, c{3, 3}, end = kStrokeEnd;
  const struct {
    std::vector<InkPoint> ink, clean;
  } cases[] = {
      {{a, b, end}, {a, b, end}},
      {{a, a, b, b, end, end, c, end}, {a, b, end}},
      {{c, end, a, b, end}, {a, b, end}},
      {{a, b, c}, {a, b, end}},
      {{c, end}, {}},
      {{}, {}},
  };
  for (const auto& test : cases) {
    // An empty `clean` stands for ink that comes to nothing: 0 is returned and the ink has to stay
    // as it was.
    std::vector<InkPoint> ink = test.ink, clean = test.clean.empty() ? test.ink : test.clean;
    ink.push_back(kInkEnd);
    clean.push_back(kInkEnd);
    const int size = CleanLine(ink.data());
    EXPECT_EQ(size, test.clean.empty() ? 0 : std::ssize(clean));
    // CleanLine works in place and counts the ink's end; old entries behind that are cut off
    // before comparing.
    ink.resize(clean.size());
    EXPECT_EQ(ink, clean) << &test - cases;
  }
}

TEST(HeightVotes, KnownBoxesVote) {
  // A tall letter, a missing one, a low one, one that nobody asks, a small one.
  const LetterHeight known[5] = {{0, 100, 100, 1}, {0, 0, 0, 0}, {50, 150, 100, 1}, {}, {50, 100, 50, 1}};
  EXPECT_EQ(CountHeightVotes(known, {50, 100, 50, 1}, LetterCase::kAscending), 3);
  EXPECT_EQ(CountHeightVotes(known, {50, 150, 100, 1}, LetterCase::kDescending), 3);
  EXPECT_EQ(CountHeightVotes(known, {0, 100, 100, 1}, LetterCase::kMiddle), 1);
}

}  // namespace
}  // namespace line_engine
