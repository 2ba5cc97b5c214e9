/*
 * Checks the analysis of ink, from trace points to element string, through the TestWord helper. A
 * test adds strokes or raw points, calls Analyze or Text, and then reads xrdata and rc. Analyze
 * gives 0 on success and 1 on failure, and the tests want an empty string after a failure or a
 * stop. Fixed cases pin down strings and limits, while random ink and failed allocations look for
 * crashes and half-built results.
 */
#include <gmock/gmock.h>

#include <random>

#include "lowlevel/test_word.h"
#include "support/failing_allocator.h"

namespace lowlevel {
namespace {

using Points = std::vector<PS_point_type>;

// y grows downwards, so 180 is a top and 260 a bottom. The five points give the five elements
// between the two BR in the expected string.
const Points kW = {{100, 180}, {125, 260}, {150, 180}, {175, 260}, {200, 180}};

TEST(LowLevelTest, Strings) {
  const struct {
    std::vector<Points> strokes;
    const char* string;
  } kCases[] = {
      {{{{200, 100}, {200, 260}}}, "BR IU_BEG ID_END BR"},
      {{kW}, "BR IU_BEG ID_2 IU ID_2 IU_END BR"},
      // Two stems: a break stands between them.
      {{{{100, 100}, {100, 260}}, {{160, 100}, {160, 260}}}, "BR IU_BEG ID_END BR IU_BEG ID_END BR"},
      // The second stroke goes on where the first one ends.
      {{{{100, 180}, {110, 240}}, {{112, 246}, {120, 300}}}, "BR IU_BEG ID_END BR"},
  };
  for (const auto& [strokes, string] : kCases) {
    TestWord word;
    for (const Points& stroke : strokes) word.Stroke(stroke);
    EXPECT_EQ(word.Text(), string);
  }
}

// The same ink gives the same string, wherever it stands and whatever was analysed before.
TEST(LowLevelTest, DependsOnNothingElse) {
  TestWord first;
  first.Stroke(kW).Stroke({{260, 100}, {262, 260}, {300, 190}, {320, 260}});
  ASSERT_EQ(first.Analyze(), 0);
  for (const auto& [dx, dy] : {std::pair{0, 0}, {240, 0}, {0, 240}}) {
    TestWord moved;
    // Other ink goes through this object first, so anything that the analysis carries over would
    // show in the second run.
    moved.Stroke(kW).Stroke({{10, 10}, {500, 400}, {20, 300}});
    ASSERT_EQ(moved.Analyze(), 0);
    moved.trace = first.trace;
    for (PS_point_type& p : moved.trace) {
      // Lifts keep their y, since it is the marker that tells them from points.
      if (p.y != kPenLift) p = {static_cast<int16_t>(p.x + dx), static_cast<int16_t>(p.y + dy)};
    }
    moved.rc.exp_baseline = static_cast<int16_t>(260 + dy);
    ASSERT_EQ(moved.Analyze(), 0);
    ASSERT_EQ(moved.xrdata.count, first.xrdata.count);
    // Runs over the whole array, past count, so leftovers behind the string count as a difference
    // too.
    for (int i = 0; i < kMaxXr; ++i) {
      xrd_el_type element = moved.xrdata.elements[i];
      if (element.box != kEmptyRect && element.type) {
        element.box.left -= dx, element.box.right -= dx, element.box.top -= dy, element.box.bottom -= dy;
      }
      EXPECT_EQ(element, first.xrdata.elements[i]) << i << " moved by " << dx << "," << dy;
    }
  }
}

TEST(LowLevelTest, Limits) {
  const auto strokes = [](int n) {
    TestWord word;
    for (int i = 0; i < n; ++i) {
      const auto x = static_cast<int16_t>(100 + 30 * i);
      word.Stroke({{x, 180}, {x, 260}});
    }
    return word.Analyze();
  };
  EXPECT_EQ(strokes(50), 0);
  EXPECT_EQ(strokes(51), 1);
  const auto points = [](int n) {
    TestWord word;
    while (static_cast<int>(word.trace.size()) < n) {
      const int i = static_cast<int>(word.trace.size());
      // x moves one unit every 4 points, so 8003 points end at 100 + 8002 / 4 = 2100, well inside
      // int16_t.
      word.trace.push_back({static_cast<int16_t>(100 + i / 4), static_cast<int16_t>(220 + 40 * std::sin(i / 40.0))});
    }
    return word.Analyze();
  };
  EXPECT_EQ(points(2), 1);
  EXPECT_EQ(points(8002), 0);
  EXPECT_EQ(points(8003), 1);
}

TEST(LowLevelTest, FailureLeavesNoString) {
  for (const int points : {2, kMaxPoints + 1}) {
    TestWord word;
    word.Stroke(kW);
    ASSERT_EQ(word.Analyze(), 0);
    // Cuts the trace to 2 points or pads it to one more than kMaxPoints. The success before it
    // left a string that the failure has to clear.
    word.trace.resize(points, {100, 200});
    ASSERT_EQ(word.Analyze(), 1);
    EXPECT_EQ(word.xrdata.count, 0);
    EXPECT_EQ(word.xrdata.elements[0].type, X_NONE);
  }
}

TEST(LowLevelTest, EndsWhenAskedTo) {
  int asked = 0;
  int most = 0;
  // Says yes from call number most + 1 on, so each round lets the analysis get one question
  // further.
  const std::function<bool()> stop = [&] { return ++asked > most; };
  for (bool stopped = true; stopped; ++most) {
    TestWord word;
    word.Stroke(kW);
    word.rc.stop = &stop;
    asked = 0;
    const int result = word.Analyze();
    stopped = asked > most;
    EXPECT_EQ(result, stopped) << most;
    EXPECT_EQ(word.xrdata.count == 0, stopped) << most;
  }
  // The last round runs with most equal to the number of questions in a full analysis, and the
  // loop adds one more. Above 3 thus means at least 3 questions.
  EXPECT_GT(most, 3);
}

TEST(LowLevelTest, LineOnly) {
  TestWord word(false);
  word.rc.rec_flags |= kLineOnly;
  for (int16_t x = 100; x < 600; x += 100) {
    word.Stroke({{x, 200}, {static_cast<int16_t>(x + 20), 260}, {static_cast<int16_t>(x + 50), 180}});
  }
  ASSERT_EQ(word.Analyze(), 0);
  EXPECT_EQ(word.xrdata.count, 0);
  EXPECT_NEAR(word.rc.baseline, 260, 10);
  EXPECT_EQ(word.rc.line_mode, kTextMode);
}

// Scribbles of all kinds. The sanitizers and the checks of debug builds look on.
TEST(LowLevelTest, OddInk) {
  std::minstd_rand random(1);
  const auto below = [&](int n) { return static_cast<int>((random() >> 8) % n); };
  for (int k = 0; k < 1000; ++k) {
    TestWord word(below(2));
    rc_type& rc = word.rc;
    rc.language = below(15);
    rc.mark_classes = static_cast<uint16_t>(below(16));
    rc.rec_flags = static_cast<uint16_t>(below(3) ? kTextFlags : below(65536));
    rc.rec_mode = static_cast<int16_t>(below(3));
    if (!below(3)) {
      rc.exp_upper_conf = static_cast<int16_t>(below(101));
      rc.exp_base_conf = static_cast<int16_t>(below(101));
      rc.exp_line_height = static_cast<int16_t>(below(300));
      rc.exp_baseline = static_cast<int16_t>(below(1000));
    }
    const int32_t segmentation[3] = {0, 0, below(200) - 100};
    if (!below(3)) rc.ws_results = segmentation;
    const int size = below(5) ? 30 + below(400) : 32000, step = 1 + below(size / 4);
    // Up to 52 strokes, which goes past the 50 that Limits accepts.
    for (int strokes = below(8) ? below(8) : below(53); strokes > 0; --strokes) {
      int x = 1 + below(size), y = 1 + below(size);
      const int dx = below(3) - 1, dy = below(3) - 1;
      for (int points = below(5) ? below(60) : below(3); points > 0; --points) {
        word.trace.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
        x = std::clamp(x + dx * step + below(2 * step + 1) - step, 0, 32767);
        y = std::clamp(y + dy * step + below(2 * step + 1) - step, 0, 32767);
      }
      // One stroke in ten gets no lift and runs on into the next one.
      if (below(10)) word.trace.push_back({static_cast<int16_t>(below(5) ? 0 : strokes), kPenLift});
    }
    // Taken after the last push_back, which may move the points. PreprocessTrajectory is given rc
    // before Analyze is called.
    rc.trace = word.trace.data();
    rc.point_count = static_cast<int16_t>(word.trace.size());
    if (below(2)) PreprocessTrajectory(&rc);
    const int result = word.Analyze();
    ASSERT_TRUE(result == 0 || result == 1);
    ASSERT_LE(word.xrdata.count, kMaxXr);
  }
}

TEST(LowLevelTest, NoMemory) {
  TestWord word(false);
  word.Stroke(kW).Stroke({{260, 100}, {262, 260}, {300, 190}, {320, 260}});
  const std::string string = word.Text();
  // With an allocation failing, the text must be the whole string or "failed", not a part of the
  // string.
  EXPECT_GT(support::ForEachFailedAllocation([&](int) { EXPECT_THAT(word.Text(), testing::AnyOf(string, "failed")); }),
            2);
}

}  // namespace
}  // namespace lowlevel
