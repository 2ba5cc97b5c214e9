/*
 * Checks which spans of parts MakeMatrix and its Thai form keep as cells, what penalties the kept
 * ones get, where an overlong group is cut, and when the step refuses to run. Most tests store the
 * bounds, overlaps and sorted groups in the feature map by hand and run the step alone on an empty
 * trace, so that a case depends on these numbers and not on ink. The penalty test computes bounds
 * and overlaps from ink instead, since its cases are about shapes. Kept cells are compared as
 * text, "02" being the cell of parts 0 to 2.
 */
#include "hwr/segmentation/makematrix.h"

#include <gtest/gtest.h>

#include <vector>

#include "hwr/common/inktext.h"
#include "hwr/feature/testchain.h"
#include "hwr/segmentation/testparts.h"
#include "hwr/segmentation/thaimakematrix.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// Strokes a and b by index, and how far they overlap. A percent of 0, as in {}, means that the
// group has no overlap.
struct Overlap {
  int32_t a;
  int32_t b;
  int32_t percent;
};

// One group of strokes side by side, 100 wide together.
void StoreGroup(int32_t count, int32_t height, const Overlap& overlap, FeatureMap& map) {
  std::vector<Rect> bounds;
  std::vector<MutableArray<OverLapValue::Data>> overlaps(count);
  MutableArray<MutableArray<Segmentation::Part>> groups;
  groups.Resize(1);
  for (int32_t i = 0; i < count; ++i) {
    // Neighbours share an edge: three strokes lie at 0 to 33, 33 to 66 and 66 to 100. As the whole
    // is 100 wide, `height` is also the group's height in percent of its width.
    bounds.push_back({100 * i / count, 0, 100 * (i + 1) / count, height});
    groups[0].PushBack({{}, i, i + 1});
  }
  // Without an overlap a and b are both 0, and a group of no parts has no entry 0 to write to.
  if (overlap.percent > 0) {
    // Each of the two strokes lists the other, so the overlap can be found from either side.
    overlaps[overlap.a].PushBack({overlap.b, overlap.percent});
    overlaps[overlap.b].PushBack({overlap.a, overlap.percent});
  }
  Store<SegmentBound>(bounds, map);
  Store<OverLapValue>(overlaps, map);
  Store<SortPart>(groups, map);
}

TEST(MakeMatrix, KeepsSpansThatMayBeCharacters) {
  // With an overlap of 51 between strokes 1 and 2, cells 01, 11 and 22 go, since each has just one
  // of the two; 50 is the largest penalty and still passes. Of six parts, cell 05 is missing
  // because the limit is five. The height counts from three parts on: at 49 cell 02 goes, while 01
  // and 12 stay.
  const struct {
    const char* what;
    bool thai;
    bool single_character;
    int32_t count;
    int32_t height;
    Overlap overlap;
    const char* cells;
  } cases[] = {
      {"no parts", false, false, 0, 90, {}, ""},
      {"up to five parts", false, false, 6, 90, {}, "00 01 02 03 04 11 12 13 14 15 22 23 24 25 33 34 35 44 45 55"},
      {"overlap of 50", false, false, 3, 90, {1, 2, 50}, "00 01 02 11 12 22"},
      {"overlap of 51", false, false, 3, 90, {1, 2, 51}, "00 02 12"},
      {"three parts half as high as wide", false, false, 3, 50, {}, "00 01 02 11 12 22"},
      {"three parts lower", false, false, 3, 49, {}, "00 01 11 12 22"},
      {"two parts, however low", false, false, 2, 0, {}, "00 01 11"},
      {"a single character", false, true, 3, 0, {1, 2, 60}, "00"},
      {"a single character of six parts", false, true, 6, 90, {}, "00"},

      {"Thai: up to three parts", true, false, 4, 90, {1, 2, 100}, "00 01 02 11 12 13 22 23 33"},
      {"Thai: too low", true, false, 3, 49, {}, "00 01 11 12 22"},
      {"Thai: a single character", true, true, 3, 0, {}, "00"},
      {"Thai: a single character of four parts", true, true, 4, 90, {}, "00"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    FeatureMap map;
    StoreGroup(c.count, c.height, c.overlap, map);
    Context context;
    context.languages.single_character = c.single_character;
    // Clone gives a heap copy of the object's own class, so either kind runs through the one
    // pointer, which owns the copy.
    const std::unique_ptr<MakeMatrix> step(c.thai ? ThaiMakeMatrix().Clone() : MakeMatrix().Clone());
    MutableArray<Segmentation::CellMatrix> matrices;
    // Two old matrices, which Run must replace. If it appended, the size below would be 3.
    matrices.Resize(2);
    Trace trace;
    ASSERT_EQ(step->Run(&context, trace, map, matrices), kSuccess);
    ASSERT_EQ(matrices.size(), 1u);
    EXPECT_EQ(matrices[0].dimension(), static_cast<uint32_t>(c.single_character ? 1 : c.count));
    EXPECT_EQ(Text(matrices[0]), c.cells);
    // Cell 01 ends between the overlapping strokes 1 and 2. The Thai step keeps it even at 100
    // percent, but at the full penalty.
    if (c.overlap.percent == 100) {
      EXPECT_EQ(matrices[0].At(0, 1).penalty, 100);
    }
  }
}

// Three strokes and a distant one. A cell pays 10 for each end at which it parts what looks like one letter, or 3 for
// a gap.
TEST(MakeMatrix, PrefersLettersInOnePiece) {
  // In the H, cell 11 is the bar alone: parted from a stem at both ends, it pays 20. Cell 23
  // begins at such an end and also has a gap inside, yet it pays 10 and not 13.
  const struct {
    const char* what;
    const char* ink;
    const char* penalties;  // of the cells 00 01 11 12 22 23 33
  } cases[] = {
      {"an H whose bar misses", "0,0 0,100 | 10,50 90,50 | 100,0 100,100 | 300,0 300,100 |", "10 10 20 10 10 10 0"},
      {"a bar too far off", "0,0 0,100 | 13,50 87,50 | 100,0 100,100 | 300,0 300,100 |", "0 3 0 3 0 3 0"},
      {"a bar at the top", "0,0 0,100 | 10,9 90,9 | 100,0 100,100 | 300,0 300,100 |", "0 0 0 0 0 3 0"},
      {"sides of different letters", "0,0 0,100 | 10,70 90,70 | 100,50 100,100 | 300,0 300,100 |", "0 0 0 3 0 3 0"},
      {"a bow that begins at its stem", "0,0 0,100 | 5,50 50,75 20,100 | 100,0 100,100 | 300,0 300,100 |",
       "10 0 10 10 0 3 0"},
      {"a bow that only ends there", "0,0 0,100 | 20,100 50,75 5,50 | 100,0 100,100 | 300,0 300,100 |",
       "0 0 0 3 0 3 0"},
      {"a bow and its stem", "0,0 0,100 | 95,50 50,75 95,100 | 100,0 100,100 | 300,0 300,100 |", "0 10 10 0 10 10 0"},
  };
  for (const auto& c : cases) {
    Trace trace = Ink(c.ink);
    FeatureMap map;
    ASSERT_EQ((RunFeatures<SegmentBound, OverLapValue>(trace, map)), kSuccess);
    MutableArray<MutableArray<Segmentation::Part>> groups;
    groups.Resize(1);
    // The parts point into the trace, so it must stay as it is until Run is done.
    for (const Range& stroke : Segment(trace, Trace::kAnyMark)) {
      const auto index = static_cast<int32_t>(groups[0].size());
      groups[0].PushBack({stroke, index, index + 1});
    }
    Store<SortPart>(groups, map);
    Context context;
    MutableArray<Segmentation::CellMatrix> matrices;
    ASSERT_EQ(MakeMatrix().Run(&context, trace, map, matrices), kSuccess);
    std::string penalties;
    for (uint32_t i = 0; i < 4; ++i) {
      // Only cells of one part and of two neighbours are listed; the last row has just 33.
      for (uint32_t j = i; j < std::min(i + 2, 4u); ++j) {
        penalties += std::to_string(matrices[0].At(i, j).penalty) + (i < 3 ? " " : "");
      }
    }
    EXPECT_EQ(penalties, c.penalties) << c.what;
  }
}

// 150 strokes with one gap, a word's or wider.
TEST(MakeMatrix, CutsLongGroupsAtTheirWidestGap) {
  // One gap is below the space width of 20 set further down, the other above it.
  for (const int32_t gap : {5, 30}) {
    FeatureMap map;
    StoreGroup(150, 90, {}, map);
    std::vector<Rect> bounds;
    // Strokes are 18 wide and begin every 20 units, so they lie 2 apart. Stroke 99 ends at 1998
    // and stroke 100 begins at 2000 plus the gap, which leaves 7 or 32 between them. The right
    // edges follow in the next loop.
    for (int32_t i = 0; i < 150; ++i) bounds.push_back({20 * i + (i < 100 ? 0 : gap), 0, 20 * i + 18, 90});
    for (int32_t i = 100; i < 150; ++i) bounds[i].right += gap;
    // Takes the place of the bounds that StoreGroup made.
    Store<SegmentBound>(bounds, map);
    Context context;
    context.space_width = 20;
    MutableArray<Segmentation::CellMatrix> matrices;
    Trace trace;
    ASSERT_EQ(MakeMatrix().Run(&context, trace, map, matrices), kSuccess);
    ASSERT_EQ(matrices.size(), 2u);
    EXPECT_EQ(matrices[0].dimension(), 100u);
    EXPECT_EQ(matrices[1].dimension(), 50u);
    EXPECT_EQ(matrices[1].continues_word, gap < 20);
    // The second part of this matrix is stroke 101, with order 102 in its group. Less the 100
    // parts of the first matrix that gives 2: orders start again from 1 in each matrix.
    EXPECT_EQ(matrices[1].At(0, 1).orders.back(), 2u);
  }
}

TEST(MakeMatrix, RefusesWhatItCannotHandle) {
  support::LogRecorder log;
  Context context;
  Trace trace;
  MutableArray<Segmentation::CellMatrix> matrices;
  // Marks the array, to show at the end that a refused run leaves it alone.
  matrices.Resize(2);
  FeatureMap map;
  // The map is still empty here, so none of the records is there.
  EXPECT_EQ(MakeMatrix().Run(&context, trace, map, matrices), kInvalidArgument);
  StoreGroup(3, 90, {}, map);
  Store<SegmentBound>(std::vector<Rect>(2), map);  // one too few
  EXPECT_EQ(MakeMatrix().Run(&context, trace, map, matrices), kInvalidArgument);
  EXPECT_EQ(matrices.size(), 2u);
}

}  // namespace
}  // namespace kavrin::hwr
