#include "hwr/segmentation/makematrix.h"

#include <gtest/gtest.h>

#include <vector>

#include "hwr/segmentation/testparts.h"
#include "hwr/segmentation/thaimakematrix.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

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
    bounds.push_back({100 * i / count, 0, 100 * (i + 1) / count, height});
    groups[0].PushBack({{}, i, i + 1});
  }
  if (overlap.percent > 0) {
    overlaps[overlap.a].PushBack({overlap.b, overlap.percent});
    overlaps[overlap.b].PushBack({overlap.a, overlap.percent});
  }
  Store<SegmentBound>(bounds, map);
  Store<OverLapValue>(overlaps, map);
  Store<SortPart>(groups, map);
}

TEST(MakeMatrix, KeepsSpansThatMayBeCharacters) {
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
      {"a single character", false, true, 3, 0, {1, 2, 60}, "02"},
      {"a single character of six parts", false, true, 6, 90, {}, ""},

      {"Thai: up to three parts", true, false, 4, 90, {1, 2, 100}, "00 01 02 11 12 13 22 23 33"},
      {"Thai: too low", true, false, 3, 49, {}, "00 01 11 12 22"},
      {"Thai: a single character", true, true, 3, 0, {}, "02"},
      {"Thai: a single character of four parts", true, true, 4, 90, {}, ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    FeatureMap map;
    StoreGroup(c.count, c.height, c.overlap, map);
    Context context;
    context.languages.single_character = c.single_character;
    const std::unique_ptr<MakeMatrix> step(c.thai ? ThaiMakeMatrix().Clone() : MakeMatrix().Clone());
    MutableArray<Segmentation::CellMatrix> matrices;
    matrices.Resize(2);
    Trace trace;
    ASSERT_EQ(step->Run(&context, trace, map, matrices), kSuccess);
    ASSERT_EQ(matrices.size(), 1u);
    EXPECT_EQ(matrices[0].dimension(), static_cast<uint32_t>(c.count));
    EXPECT_EQ(Text(matrices[0]), c.cells);
    if (c.overlap.percent == 100) {
      EXPECT_EQ(matrices[0].At(0, 1).penalty, 100);
    }
  }
}

TEST(MakeMatrix, RefusesWhatItCannotHandle) {
  support::LogRecorder log;
  Context context;
  Trace trace;
  MutableArray<Segmentation::CellMatrix> matrices;
  matrices.Resize(2);
  FeatureMap map;
  EXPECT_EQ(MakeMatrix().Run(&context, trace, map, matrices), kInvalidArgument);
  StoreGroup(3, 90, {}, map);
  Store<SegmentBound>(std::vector<Rect>(2), map);  // one too few
  EXPECT_EQ(MakeMatrix().Run(&context, trace, map, matrices), kInvalidArgument);
  StoreGroup(2001, 90, {}, map);
  EXPECT_EQ(MakeMatrix().Run(&context, trace, map, matrices), kOutOfMemory);
  EXPECT_EQ(matrices.size(), 2u);
}

}  // namespace
}  // namespace kavrin::hwr
