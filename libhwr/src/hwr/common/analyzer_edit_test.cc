/*
 * Checks the edits Analyzer makes to a trace: dropping repeated points while keeping a TraceMapper
 * in step, reducing strokes to their corners, and cutting ink to a box. Inks and results are
 * compared as text. Removal is also run over all short inks against a slow version that deletes
 * one point at a time, and the edge crossings that cutting rests on are tested on their own.
 */
#include <gmock/gmock.h>

#include "hwr/common/analyzer.h"
#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

TEST(AnalyzerEditTest, RemovesRepeatedPoints) {
  struct Case {
    const char* ink;
    const char* cleaned;
    const char* maps;
  };
  // The maps hold the forward map, then the inverse one, and count points without marks. In the
  // first row old points 0 and 2 stay, so forward reads 0 - 1 - - and inverse 0 2. A different z
  // doesn't save a repeated point, but a mark between two equal points does.
  for (const auto& [ink, cleaned, maps] : {
           Case{"1,1 1,1 2,2 2,2 2,2 |", "1,1 2,2 |", "0 - 1 - - / 0 2"},
           Case{"3,3 3,3,5 | 3,3 |", "3,3 | 3,3 |", "0 - 1 / 0 2"},
           Case{"1,1 |8 |8 1,1 |", "1,1 |8 |8 1,1 |", "0 1 / 0 1"},
           Case{"", "", " / "},
       }) {
    Trace trace = Ink(ink);
    TraceMapper mapper;
    mapper.MakeIdentical(&trace);
    EXPECT_EQ(Analyzer::RemoveDuplicatedPoint(&trace, mapper), kSuccess);
    EXPECT_EQ(Text(trace), cleaned);
    EXPECT_EQ(Text(mapper.forward()) + " / " + Text(mapper.inverse()), maps) << ink;
  }
}

// One pass against one deletion after the other, over all small inks.
TEST(AnalyzerEditTest, RemovesRepeatedPointsAsOneByOne) {
  const Trace kinds = Ink("1,1 2,2 | |8");
  constexpr uint32_t kLength = 6;
  // Two bits of the code choose each element, which makes 4096 inks of six. Code 4, for example,
  // has 1 in its second pair of bits and gives 1,1 2,2 and then four times 1,1.
  for (uint32_t code = 0; code < 1u << (2 * kLength); ++code) {
    Trace trace;
    for (uint32_t i = 0; i < kLength; ++i) trace.PushBack(kinds[code >> (2 * i) & 3]);
    Trace slow = trace;
    TraceMapper slow_mapper;
    slow_mapper.MakeIdentical(&slow);
    const Segment strokes(slow, Trace::kEndStroke);
    // Strokes and their points are taken from the back, so an erasure moves only elements already
    // dealt with and the ranges of earlier strokes stay valid.
    for (uint32_t s = strokes.size(); s-- > 0;) {
      for (Point* p = strokes[s].end() - 1; p > strokes[s].begin(); --p) {
        // Comparing x is enough here, because the two kinds of points differ in it.
        if (Trace::IsMark(*p) || p[0].x != p[-1].x) continue;
        // The mapper numbers points only, so the marks before p must not be counted.
        const auto ordinal = static_cast<uint32_t>(std::count_if(slow.begin(), p, std::not_fn(Trace::IsMark)));
        ASSERT_TRUE(slow_mapper.ErasePoints(ordinal, ordinal + 1));
        slow.Erase(p);
      }
    }
    TraceMapper mapper;
    mapper.MakeIdentical(&trace);
    EXPECT_EQ(Analyzer::RemoveDuplicatedPoint(&trace, mapper), kSuccess);
    ASSERT_EQ(Text(trace), Text(slow));
    ASSERT_EQ(Text(mapper.forward()), Text(slow_mapper.forward())) << Text(slow);
    ASSERT_EQ(Text(mapper.inverse()), Text(slow_mapper.inverse())) << Text(slow);
  }
}

TEST(AnalyzerEditTest, FindsCorners) {
  struct Case {
    const char* ink;
    bool join;
    const char* corners;
  };
  // A corner needs a curvature above 65 degrees. Joining drops the marks that end writing, but |8
  // still splits the ink; it comes out as a plain | because the corners' strokes are closed anew.
  // An empty stroke leaves no mark of its own.
  for (const auto& [ink, join, corners] : {
           Case{"0,0 5,0 9,0 20,0 |", false, "0,0 20,0 |"},
           Case{"0,0 9,9 |", false, "0,0 9,9 |"},
           Case{"3,3 | | 4,4 |", false, "3,3 | 4,4 |"},
           // The end stays behind a corner at the point before it.
           Case{"0,0 9,0 9,9 |", false, "0,0 9,0 9,9 |"},
           Case{"0,0 5,0 9,0 9,5 9,9 5,9 0,9 |", false, "0,0 9,0 9,9 0,9 |"},
           // Two turns of 45 degrees, each a curvature of 45 only.
           Case{"0,0 9,0 18,9 18,18 |", false, "0,0 18,18 |"},
           Case{"0,0 9,0 | 9,9 5,9 |", true, "0,0 9,0 5,9 |"},
           Case{"0,0 9,0 |17 5,5 |8 9,9 |", true, "0,0 9,0 5,5 | 9,9 |"},
       }) {
    Trace trace = Ink(ink);
    Trace out;
    EXPECT_EQ(Analyzer::FindCorner(trace, out, join), kSuccess);
    EXPECT_EQ(Text(out), corners) << ink;
    // Input and output may be the same trace, since the corners are collected in a separate one
    // and swapped in at the end.
    EXPECT_EQ(Analyzer::FindCorner(trace, trace, join), kSuccess);
    EXPECT_EQ(Text(trace), corners) << ink << " in place";
  }
}

TEST(AnalyzerEditTest, CutsToABox) {
  struct Case {
    const char* ink;
    const char* parts;  // within 0,0 to 10,10
  };
  // In the second row the stroke leaves at 10,5, which closes a part, runs outside from 15,5 to
  // 15,8, and comes back at 10,8 as a new part. A line through the box's corner crosses two edges
  // at the same place, and only one point is kept.
  for (const auto& [ink, parts] : {
           Case{"-5,5 15,5 |", "0,5 10,5 |"},
           Case{"5,5 15,5 15,8 5,8 |", "5,5 10,5 | 10,8 5,8 |"},
           Case{"5,5 5,5 | 5,5 |", "5,5 | 5,5 |"},
           Case{"-5,-5 -9,20 | 2,2 3,3 |8", "2,2 3,3 |"},
           Case{"-5,0 15,0 |", "0,0 10,0 |"},         // along an edge
           Case{"-5,5 5,-5 15,5 |", "0,0 | 10,0 |"},  // past two corners
           Case{"| 2,2 3,3 |", "2,2 3,3 |"},
           Case{"-2000000000,-2000000000 2000000000,2000000000 |", "0,0 10,10 |"},
       }) {
    Trace trace = Ink(ink);
    // Starts with a leftover point to show that CutTrace clears its output.
    Trace out = Ink("9,9");
    EXPECT_EQ(Analyzer::CutTrace(Segment(trace, -1), {0, 0, 10, 10}, out), kSuccess);
    EXPECT_EQ(Text(out), parts) << ink;
  }
}

TEST(AnalyzerEditTest, CrossesEdges) {
  struct Case {
    bool horizontal;
    const char* segment;
    int32_t line;
    const char* crossings;
  };
  for (const auto& [horizontal, segment, line, crossings] : {
           Case{true, "-5,4 15,4", 4, "0,4 10,4"},
           Case{true, "3,4 15,4", 4, "10,4"},
           Case{true, "0,0 9,3", 2, "6,2"},
           Case{true, "0,0 9,3", 4, ""},
           Case{true, "0,0 40,2", 1, ""},
           Case{false, "4,-5 4,15", 4, "4,0 4,10"},
           Case{false, "0,0 3,9", 2, "2,6"},
       }) {
    const Trace ends = Ink(segment);
    Trace out;
    const auto cross = horizontal ? Analyzer::GetCrossWithHorizontal : Analyzer::GetCrossWithVerical;
    // The result is true even where nothing crosses; only the output tells.
    EXPECT_TRUE(cross({0, 0, 10, 10}, ends[0], ends[1], line, out));
    EXPECT_EQ(Text(out), crossings) << segment << " with " << line;
  }
}

}  // namespace
}  // namespace kavrin::hwr
