/*
 * Runs the segmentation steps one after another on real ink and checks what comes out at the end:
 * that a dot stays with its letter, that odd or extreme traces give a result or an error, and that
 * a failed allocation is reported. RunSteps chains the steps through one feature map, which must
 * already have the records of RunChain. RunAll puts the preprocessors in front, and ExpectWhole
 * checks what must hold for any successful run.
 */
#include "hwr/segmentation/segmentation.h"

#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/feature/testchain.h"
#include "hwr/preprocessor/cleanup.h"
#include "hwr/preprocessor/normalizetimespace.h"
#include "hwr/segmentation/makematrix.h"
#include "hwr/segmentation/testparts.h"
#include "hwr/segmentation/thaimakematrix.h"
#include "hwr/segmentation/thaimakepart.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

using Matrices = MutableArray<Segmentation::CellMatrix>;

// Runs the steps from left to right. After the first failure the others are skipped, and that
// failure is the result.
template <typename... Steps>
Result RunSteps(Context* context, Trace& trace, FeatureMap& map, Matrices& matrices) {
  Result result = kSuccess;
  ((result = result == kSuccess ? Steps().Run(context, trace, map, matrices) : result), ...);
  return result;
}

// An n, an i with its dot, and a gap before the next two letters.
constexpr char kWord[] =
    "10,60 10,20 30,20 30,60 | 38,20 42,60 | 40,5 | 120,20 150,50 150,20 120,50 | 160,20 160,60 175,60 |";

TEST(Segmentation, KeepsTheDotWithItsLetter) {
  Trace trace = Ink(kWord);
  FeatureMap map;
  ASSERT_EQ(RunChain(trace, map), kSuccess);
  Context context;
  Matrices matrices;
  ASSERT_EQ((RunSteps<MakePart, SortPart, MakeMatrix>(&context, trace, map, matrices)), kSuccess);
  EXPECT_EQ(Text(*map.Find<SortPart>()), "0 1 2 | 3 4");
  ASSERT_EQ(matrices.size(), 2u);
  // Strokes 1 and 2 are the i and its dot. Cells 01, 11 and 22 would each part the two and are
  // empty.
  EXPECT_EQ(Text(matrices[0]), "00 02 12");
  EXPECT_EQ(Text(matrices[1]), "00 01 11");

  // Strokes count from 0 in the trace, orders from 1 in the group, so the same two parts are "1 2"
  // and "2 3". The bound takes its top of 5 from the dot and the rest from the stem.
  const Segmentation::Cell& cell = matrices[0].At(1, 2);
  EXPECT_EQ(Text(cell.strokes), "1 2");
  EXPECT_EQ(Text(cell.orders), "2 3");
  EXPECT_EQ(cell.bound, (Rect{38, 5, 42, 60}));
  EXPECT_EQ(cell.penalty, 0);
  ASSERT_EQ(cell.ranges.size(), 2u);
  EXPECT_EQ(*cell.ranges[1].begin(), (Point{40, 5, 0}));
  // The end of a range is the mark that closes the stroke, so it can be read as long as the trace
  // lives.
  EXPECT_TRUE(Trace::IsMark(*cell.ranges[1].end()));
}

// From ink to cells as a word chain does it; where a stage fails the chain ends.
Result RunAll(Trace& trace, bool thai, bool single_character, FeatureMap& map, Matrices& matrices) {
  NormalizeTimeSpace normalize;
  CleanUp clean_up;
  Result result = normalize.Run(trace);
  if (result == kSuccess) result = clean_up.Run(trace);
  if (result == kSuccess) result = RunChain(trace, map);
  if (result != kSuccess) return result;
  Context context;
  context.languages.single_character = single_character;
  return thai ? RunSteps<ThaiMakePart, SortPart, ThaiMakeMatrix>(&context, trace, map, matrices)
              : RunSteps<MakePart, SortPart, MakeMatrix>(&context, trace, map, matrices);
}

// Expects that the groups together hold each stroke once, in the order of the trace; `next`
// therefore runs on from group to group. One matrix for each group holds only for groups of at
// most 128 parts, since longer ones are cut. Empty cells pass, with three sizes of 0.
void ExpectWhole(uint32_t strokes, const FeatureMap& map, const Matrices& matrices) {
  int32_t next = 0;
  ASSERT_EQ(matrices.size(), map.Find<SortPart>()->size());
  for (const auto& group : *map.Find<SortPart>()) {
    for (const auto& part : group) EXPECT_EQ(part.index, next++);
  }
  EXPECT_EQ(static_cast<uint32_t>(next), strokes);
  for (const auto& matrix : matrices) {
    for (const Segmentation::Cell& cell : matrix) {
      EXPECT_EQ(cell.strokes.size(), cell.ranges.size());
      EXPECT_EQ(cell.orders.size(), cell.ranges.size());
    }
  }
}

TEST(Segmentation, SurvivesAnyTrace) {
  // A trace without points fails, and so does a lone point without a closing mark, though two such
  // points pass. The last two inks reach to the ends of the 32-bit range, where a plain difference
  // of coordinates would overflow.
  const struct {
    const char* ink;
    uint32_t result;  // of the whole way
  } cases[] = {
      {"", 1},
      {"|", 1},
      {"| | |8 |", 1},
      {"|0 |0 |0 |", 1},
      {"5,5", 1},
      {"5,5 6,6", 0},
      {"5,5 |", 0},
      {"| 5,5 |0 9,9 | | |8 |0 7,7 | |", 0},
      {"-30,-40 -10,-20 -30,-20 -10,-40 -20,-50 |", 0},
      {"-2000000000,-2000000000 | 2000000000,2000000000 | 0,0 |", 1},
      {"0,-2147483648 2147483646,2147483647 0,2147483647 2147483646,-2147483648 | | 5,5 |", 1},
  };
  support::LogRecorder log;
  for (const auto& c : cases) {
    for (const bool thai : {false, true}) {
      for (const bool single_character : {false, true}) {
        SCOPED_TRACE(testing::Message() << c.ink << (thai ? " Thai" : "") << (single_character ? " single" : ""));
        Trace trace = Ink(c.ink);
        FeatureMap map;
        Matrices matrices;
        EXPECT_EQ(RunAll(trace, thai, single_character, map, matrices), c.result);
        // Counts the strokes after the run, because the preprocessors may have removed some.
        if (c.result == kSuccess) ExpectWhole(Segment(trace, Trace::kAnyMark).size(), map, matrices);
      }
    }
  }
}

// The steps alone, on marks that the preprocessors would have removed.
TEST(Segmentation, TakesStrokesWithoutPoints) {
  // Marks in a row make strokes without points. They keep their index and must turn up in the
  // groups like the others.
  Trace trace = Ink("|0 10,60 10,20 |0 30,20 30,60 | |8 38,20 42,60 | |0 | 40,5 |");
  FeatureMap map;
  ASSERT_EQ(RunChain(trace, map), kSuccess);
  Context context;
  Matrices matrices;
  EXPECT_EQ((RunSteps<MakePart, SortPart, MakeMatrix>(&context, trace, map, matrices)), kSuccess);
  ExpectWhole(Segment(trace, Trace::kAnyMark).size(), map, matrices);
}

TEST(Segmentation, GivesWholeCellsOrAnError) {
  support::LogRecorder log;
  Trace trace = Ink(kWord);
  FeatureMap map;
  // The features are made once, with memory to spare, so only the allocations of the three steps
  // can fail below.
  ASSERT_EQ(RunChain(trace, map), kSuccess);
  Context context;
  int errors = 0;
  const int failures = support::ForEachFailedAllocation([&](int n) {
    SCOPED_TRACE(n);
    // New for each round, as a run that is out of memory may leave a part of its result behind.
    Matrices matrices;
    if (RunSteps<MakePart, SortPart, MakeMatrix>(&context, trace, map, matrices) != kSuccess) {
      ++errors;
      return;
    }
    ExpectWhole(5, map, matrices);
    EXPECT_EQ(Text(matrices[0]) + " | " + Text(matrices[1]), "00 02 12 | 00 01 11");
  });
  // Makes sure that allocations really failed; with none, the comparison below would hold without
  // testing anything.
  EXPECT_GT(failures, 20);
  // A step that lost a part or a cell for want of memory and still reported success would leave
  // fewer errors than failures.
  EXPECT_EQ(errors, failures);
}

}  // namespace
}  // namespace kavrin::hwr
