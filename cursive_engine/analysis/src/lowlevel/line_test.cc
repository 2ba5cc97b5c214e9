// The writing line of drawn words.
#include <gtest/gtest.h>

#include "lowlevel/border.h"
#include "lowlevel/test_word.h"

namespace lowlevel {
namespace {

// n letters like an n: 60 high on a line at 260, `gap` apart.
void WriteSmall(TestWord* word, int n, int gap, int16_t left = 100) {
  for (int i = 0; i < n; ++i) {
    // Letter i begins at left + i * (50 + gap). With a gap of 12 the fifth letter runs from 348 to
    // 398, so a stroke added at 420 comes right of the small letters.
    const auto x = [&](int dx) { return static_cast<int16_t>(left + i * (50 + gap) + dx); };
    word->Stroke({{x(0), 200}, {x(2), 260}, {x(4), 215}, {x(20), 200}, {x(40), 210}, {x(44), 260}, {x(50), 250}});
  }
}

struct Line {
  int base;
  int height;
};
Line Find(TestWord* word) {
  // A failed Analyze is reported here but does not end the test; the line is read from rc all the
  // same.
  EXPECT_EQ(word->Analyze(), 0);
  return {word->rc.baseline, word->rc.line_height};
}

TEST(LineTest, Words) {
  using Points = std::vector<PS_point_type>;
  const struct {
    const char* what;
    Points more;
  } kCases[] = {
      {"small letters", {}},
      {"a tall one", {{420, 120}, {424, 260}, {430, 250}}},
      {"one that hangs", {{420, 200}, {430, 215}, {424, 330}, {400, 320}, {440, 250}}},
      {"a dot", {{120, 150}, {123, 153}}},
      {"a bar", {{100, 150}, {160, 150}}},
      {"a full stop", {{430, 257}, {433, 260}}},
  };
  for (const auto& [what, more] : kCases) {
    SCOPED_TRACE(what);
    TestWord word(false);
    WriteSmall(&word, 5, 12);
    if (!more.empty()) word.Stroke(more);
    const Line line = Find(&word);
    EXPECT_NEAR(line.base, 260, 12);
    EXPECT_NEAR(line.height, 60, 20);
    EXPECT_EQ(word.rc.line_mode, kTextMode);
  }
}

// Blanks between strokes are no class of strokes, whatever their sum.
TEST(LineTest, BlanksOfAnyWidth) {
  for (int gap = 1; gap < 40; ++gap) {
    TestWord word(false);
    WriteSmall(&word, 6, gap);
    EXPECT_NEAR(Find(&word).base, 260, 8) << gap;
  }
}

TEST(LineTest, Dash) {
  TestWord word(false);
  word.rc.rec_flags |= kLineOnly;
  word.Stroke({{100, 200}, {160, 200}});
  const Line line = Find(&word);
  // y grows downward, and the dash itself has no height, so it is enough that the base lies under
  // 200 and the upper border over it.
  EXPECT_GT(line.base, 200);
  EXPECT_LT(line.base - line.height, 200);
  EXPECT_EQ(word.rc.base_conf, 0);
}

TEST(LineTest, Digits) {
  TestWord word(false);
  word.rc.rec_mode = kDigitsOnly;
  // Strokes 100 high and 3 wide: the whole height of a digit is the height expected of the line.
  for (int16_t x : {100, 150, 200}) word.Stroke({{x, 100}, {static_cast<int16_t>(x + 3), 200}});
  const Line line = Find(&word);
  EXPECT_EQ(word.rc.line_mode, kNumberMode);
  EXPECT_NEAR(line.base, 200, 20);
  EXPECT_NEAR(line.height, 100, 40);
}

// The cases fix the rounding: 3 and 6 give 4, half of 9 cut down, but four values give the upper
// of the middle two, here 3, and no values give 1.
TEST(LineTest, Median) {
  const struct {
    std::vector<int16_t> values;
    int median;
  } kCases[] = {{{3, 6}, 4}, {{1, 2, 10}, 2}, {{1, 2, 3, 10}, 3}, {{}, 1}};
  for (const auto& [values, median] : kCases) {
    EXPECT_EQ(calc_mediana(values.data(), static_cast<int>(values.size())), median);
  }
}

// A full border takes no more points.
TEST(LineTest, FullBorder) {
  Border border;
  for (int16_t i = 0; i < 100; ++i) EXPECT_TRUE(border.Insert(i, {0, i, 0, 0, 0, nullptr}));
  EXPECT_FALSE(border.Insert(0, {}));
  EXPECT_EQ(border[0].x, 0);
  Border more;
  // These points lie at 100 to 109, right of the full border. It has no room for them, so its last
  // point must stay at 99.
  for (int16_t i = 100; i < 110; ++i) more.Insert(i - 100, {0, i, 0, 0, 0, nullptr});
  correct_narrow_ends(&border, more, 0, 32);
  EXPECT_EQ(border.last().x, 99);
}

}  // namespace
}  // namespace lowlevel
