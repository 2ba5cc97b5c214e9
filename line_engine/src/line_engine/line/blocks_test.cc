/*
 * Draws small inks from text, lets Blocks cut them and checks which strokes end up together, where
 * a second line of writing goes, and which runs are too split for one character. The last test
 * sets FindBodyEdges against FindEdge, a plain search that moves an edge one unit at a time, on
 * random ink with a tail; both must agree on all four sides.
 */
#include "line_engine/line/blocks.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>
#include <string>

#include "line_engine/line/trim_box.h"
#include "support/line_model.h"

namespace line_engine {
namespace {

// The strokes of each block: "0-1 2".
std::string Cut(std::string_view text) {
  const std::vector<InkPoint> ink = support::EngineInk(text);
  Blocks blocks;
  blocks.Clear();
  (void)blocks.Segment(ink.data(), kMaxStrokes);
  std::string all;
  for (int i = 0; i < blocks.size(); i++) {
    const Block& block = blocks[i];
    all += (i ? " " : "") + std::to_string(block.first_stroke);
    if (block.last_stroke != block.first_stroke) all += '-' + std::to_string(block.last_stroke);
  }
  return all;
}

// The comma stands between two crosses, so that it is shown to join neither.
TEST(Blocks, HoldWhatBelongsTogether) {
  const struct {
    const char* what;
    std::string_view ink;
    std::string_view blocks;
  } cases[] = {
      {"nothing", "", ""},
      {"a stroke", "10,10 100,10 |", "0"},
      {"a cross", "0,100 200,100 | 100,0 100,200 |", "0-1"},
      {"side by side", "0,0 10,200 | 300,0 310,200 |", "0 1"},
      {"bars above each other", "0,0 200,0 | 10,90 190,90 | 0,180 200,180 |", "0-2"},
      {"a dot written back", "100,60 100,200 | 60,0 70,10 |", "0-1"},
      {"a comma behind a character",
       "0,100 200,100 | 100,0 100,200 | 205,190 215,210 200,230 | 400,100 600,100 | 500,0 500,200 |", "0-1 2 3-4"},
  };
  for (const auto& c : cases) EXPECT_EQ(Cut(c.ink), c.blocks) << c.what;
}

TEST(Blocks, SecondLineGoesBehindTheFirst) {
  std::vector<InkPoint> ink = support::EngineInk(
      "0,0 100,100 | 150,0 250,100 | 300,0 400,100 | 450,0 550,100 | 0,400 100,500 | 150,400 250,500 |");
  Blocks blocks;
  blocks.Clear();
  (void)blocks.SegmentLines(ink.data(), 6);
  ASSERT_EQ(blocks.size(), 6);
  // A stroke takes three entries, two points and its end, so 12 is the start of the fifth stroke,
  // the first of the lower line. It was at 0,400 and must come behind the right edge, 550, at the
  // top.
  EXPECT_GT(ink[12].X(), 550);
  EXPECT_EQ(ink[12].Y(), 0);
  // The lower line moves as a whole: its strokes keep their distance.
  EXPECT_EQ(ink[15].X() - ink[12].X(), 150);
  EXPECT_EQ(ink[9].X(), 450);
}

TEST(Blocks, SplitRunsAreNoCharacters) {
  const auto is_split = [](int gap, int width) {
    std::string ink;
    for (int i = 0; i < 2; i++) {
      const int x = i * (width + gap);
      ink += std::to_string(x) + ",0 " + std::to_string(x + width) + ",200 | ";
    }
    const std::vector<InkPoint> points = support::EngineInk(ink);
    Blocks blocks;
    blocks.Clear();
    (void)blocks.Segment(points.data(), 2);
    // Strokes joined into one block leave no run from 0 to 1 to ask about, and count as not split.
    return blocks.size() == 2 && blocks.IsSplit(0, 1);
  };
  EXPECT_FALSE(is_split(30, 80));
  EXPECT_TRUE(is_split(150, 180));
  EXPECT_TRUE(is_split(500, 80));
}

// One unit at a time. The search only looks where something may change.
int FindEdge(const std::vector<InkPoint>& ink, int end, bool vertical, int step, int edge, int limit) {
  const auto look = [&](int at) {
    int outside = 0, times = 0, place = 0, counted = 0;
    for (int i = 0; i + 1 < end; i++) {
      const auto across = [&](const InkPoint& p) { return ((vertical ? p.X() : p.Y()) - at) * step; };
      const auto along = [&](const InkPoint& p) { return vertical ? p.Y() : p.X(); };
      const int a = across(ink[i]), b = across(ink[i + 1]);
      outside += a <= 0 || b <= 0;
      if ((a > 0 && b > 0) || (a < 0 && b < 0) || (!a && !b)) continue;
      const int middle = (along(ink[i]) + along(ink[i + 1])) / 2;
      // A crossing within 8 units of the one before and within 8 segments of the last counted is
      // taken as the same one.
      if (!times || std::abs(middle - place) > 8 || i - counted > 8) {
        times++;
        counted = i;
      }
      place = middle;
    }
    return std::pair(outside, times);
  };
  auto last = look(edge);
  if (last.second > 1) return edge;
  int at = edge;
  while ((limit - at - step) * step > 0) {
    const auto next = look(at + step);
    // A second crossing means the body is reached; so does a step that puts more than five further
    // segments outside.
    if (next.second > 1 || next.first > last.first + 5) return at;
    last = next;
    at += step;
  }
  return at;
}

TEST(TrimBox, FindsTheSameEdgesAsSmallSteps) {
  std::mt19937 random(5);
  int moved = 0;
  for (int round = 0; round < 300; round++) {
    std::vector<InkPoint> ink;
    // An inside-out box, so that the first point sets all four edges.
    Block block{{32000, 32000, 0, 0}, 0, 0, 100, 100};
    // A tail, then a body with many turns.
    for (int i = 0; i < 24; i++) {
      // The tail comes down from 300 to 55 in steps of 35, each point spread by less than 20, and
      // the body fills 0 to 199.
      const int from = i < 8 ? 300 - 35 * i : 0, spread = i < 8 ? 20 : 200;
      const auto x = static_cast<int16_t>(from + random() % spread), y = static_cast<int16_t>(from + random() % spread);
      ink.push_back({static_cast<uint16_t>(x), static_cast<uint16_t>(y)});
      InkBox& box = block.box;
      box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x), std::max(box.bottom, y)};
    }
    ink.push_back(kStrokeEnd);
    const InkBox& box = block.box;
    const InkBox found = FindBodyEdges(ink.data(), {0, 24}, block);
    const int w = box.Width(), h = box.Height();
    EXPECT_EQ(found.left, FindEdge(ink, 24, true, 1, box.left, box.left + w / 4));
    EXPECT_EQ(found.right, FindEdge(ink, 24, true, -1, box.right, box.right - w / 3));
    EXPECT_EQ(found.top, FindEdge(ink, 24, false, 1, box.top, box.top + h / 4));
    EXPECT_EQ(found.bottom, FindEdge(ink, 24, false, -1, box.bottom, box.bottom - h / 3));
    // Agreement alone would also hold if no edge ever moved, so the rounds with a trimmed box are
    // counted.
    moved += !(found == box);
  }
  EXPECT_GT(moved, 100);
}

}  // namespace
}  // namespace line_engine
