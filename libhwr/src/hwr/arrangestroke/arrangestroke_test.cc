/*
 * Checks how strokes of one line are put in order by building ink from horizontal spans, running
 * ArrangeStroke on it in place and reading the result back as stroke numbers. Each number is
 * stored in the ink itself, as the y of a stroke's first point, so it travels with the stroke when
 * the order changes. The last test spells its ink out as text, since spans can't express a stroke
 * without points.
 */
#include "hwr/arrangestroke/arrangestroke.h"

#include <gtest/gtest.h>

#include <vector>

#include "hwr/common/inktext.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// A stroke from left to right, 100 high: one character. Its number is the y of its first point.
struct Span {
  int32_t left;
  int32_t right;
};

Trace MakeLine(const std::vector<Span>& strokes) {
  Trace line;
  for (int32_t i = 0; i < static_cast<int32_t>(strokes.size()); ++i) {
    // The z of 7 is there to be seen changing: the table test expects 0 after the run.
    line.PushBack({strokes[i].left, i, 7});
    line.PushBack({strokes[i].right, i + 100, 7});
    line.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  return line;
}

std::string Order(const Trace& line) {
  std::string text;
  // Steps by 3 because MakeLine gives each stroke two points and a mark.
  for (uint32_t i = 0; i < line.size(); i += 3) text.append(i == 0 ? "" : " ").append(std::to_string(line[i].y));
  return text;
}

// The "next" cases come in pairs around a limit. On the left, a gap of 100 - 81 = 19 keeps the
// order and 20 changes it; on the right, 389 - 350 = 39 keeps it and 40 changes it.
TEST(ArrangeStroke, LaysBlocksOutFromLeftToRight) {
  const struct {
    const char* name;
    std::vector<Span> strokes;
    const char* order;
  } cases[] = {
      {"written from right to left",
       {{500, 550}, {400, 450}, {300, 350}, {200, 250}, {100, 150}, {0, 50}},
       "5 4 3 2 1 0"},
      {"written in order", {{0, 50}, {100, 150}, {200, 250}, {300, 350}, {400, 450}, {500, 550}}, "0 1 2 3 4 5"},
      // A dot over the first letter binds all that was written before it.
      {"a dot at the end of a word",
       {{900, 950}, {1000, 1050}, {800, 850}, {1200, 1250}, {910, 930}, {0, 50}},
       "5 0 1 2 3 4"},
      {"overlapping, but centred left of the block and written later",
       {{100, 200}, {300, 350}, {0, 150}, {450, 500}, {600, 650}, {750, 800}},
       "2 0 1 3 4 5"},
      {"an I: the stem, then its bars",
       {{100, 101}, {70, 130}, {70, 131}, {300, 350}, {450, 500}, {600, 650}},
       "0 1 2 3 4 5"},
      {"next, close to the left",
       {{100, 150}, {50, 81}, {300, 350}, {450, 500}, {600, 650}, {750, 800}},
       "0 1 2 3 4 5"},
      {"next, further left", {{100, 150}, {50, 80}, {300, 350}, {450, 500}, {600, 650}, {750, 800}}, "1 0 2 3 4 5"},
      // 2 lies close to the left of 0, but follows it only when 1 belongs to 0.
      {"next, close to the right",
       {{300, 350}, {389, 430}, {250, 285}, {600, 650}, {750, 800}, {900, 950}},
       "0 1 2 3 4 5"},
      {"next, further right", {{300, 350}, {390, 430}, {250, 285}, {600, 650}, {750, 800}, {900, 950}}, "2 0 1 3 4 5"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Trace line = MakeLine(c.strokes);
    support::LogRecorder log;
    EXPECT_EQ(ArrangeStroke().Run(line), 0);
    EXPECT_EQ(Order(line), c.order);
    // The message is expected only where the order really changed.
    EXPECT_EQ(log.Has("Stroke Arranged"), Order(line) != "0 1 2 3 4 5");
    EXPECT_EQ(line[0].z, 0);
  }
}

TEST(ArrangeStroke, LeavesShortLinesAlone) {
  // One stroke fewer than in the cases above, though just as much out of order.
  Trace line = MakeLine({{500, 550}, {400, 450}, {300, 350}, {200, 250}, {100, 150}});
  EXPECT_EQ(ArrangeStroke().Run(line), 1);
  EXPECT_EQ(Order(line), "0 1 2 3 4");
}

TEST(ArrangeStroke, KeepsAStrokeWithoutPointsBehindItsPredecessor) {
  Trace line = Ink("500,1 550,90 | |8 300,1 350,90 | 200,1 | 100,1 | 50,1 | 0,1 |");
  EXPECT_EQ(ArrangeStroke().Run(line), 0);
  EXPECT_EQ(Text(line), "0,1 | 50,1 | 100,1 | 200,1 | 300,1 350,90 | 500,1 550,90 | |8");
}

}  // namespace
}  // namespace kavrin::hwr
