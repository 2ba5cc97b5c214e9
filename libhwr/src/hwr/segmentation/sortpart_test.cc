/*
 * Checks the order of parts as strings of stroke indices. The first test groups ink with MakePart,
 * copies the groups with Run and sorts the copy; the second calls InsertPart alone on four parts.
 */
#include "hwr/segmentation/sortpart.h"

#include <gtest/gtest.h>

#include <vector>

#include "hwr/common/inktext.h"
#include "hwr/feature/mainsub.h"
#include "hwr/segmentation/testparts.h"

namespace kavrin::hwr {
namespace {

TEST(SortPart, BringsMarksToTheirLetters) {
  constexpr int32_t kMain = MainSub::kMain;
  constexpr int32_t kSub = MainSub::kSub;
  // In "one mark a letter", stroke 2 goes behind 0; then stroke 3, at 13 and so left of 30, goes
  // before 1. Both letters have their mark by then, so 4 stays last.
  const struct {
    const char* what;
    const char* ink;
    // One class for each stroke, by index. "no classes" has one for two strokes, which must leave
    // the order alone.
    std::vector<int32_t> words;
    const char* sorted;
  } cases[] = {
      {"marks only", "10,0 20,0 | 5,0 | 12,0 |", {kSub, kSub, kSub}, "0 1 2"},
      {"within its letter", "10,0 20,0 | 30,0 40,0 | 12,0 |", {kMain, kMain, kSub}, "0 2 1"},
      {"left of its letter", "10,0 20,0 | 9,0 90,0 |", {kMain, kSub}, "1 0"},
      {"as far right", "10,0 20,0 | 15,0 20,0 |", {kMain, kSub}, "0 1"},
      {"plain main strokes stay", "10,0 20,0 | 9,0 | 12,0 |", {kMain, kMain, kMain | MainSub::kStraight}, "0 2 1"},
      {"one mark a letter",
       "10,0 20,0 | 30,0 40,0 | 12,0 | 13,0 | 33,0 |",
       {kMain, kMain, kSub, kSub, kSub},
       "0 2 3 1 4"},
      {"no points", "10,0 20,0 | |0 |", {kMain, kSub}, "1 0"},
      {"no classes", "10,0 20,0 | 9,0 |", {kMain}, "0 1"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Trace trace = Ink(c.ink);
    FeatureMap map;
    Store<MainSub>(c.words, map);
    Context context;
    context.languages.single_character = true;  // one group
    MutableArray<Segmentation::CellMatrix> matrices;
    // The map holds no MakePart record yet, so this run has nothing to copy and must fail.
    EXPECT_EQ(SortPart().Run(&context, trace, map, matrices), kInvalidArgument);
    ASSERT_EQ(MakePart().Run(&context, trace, map, matrices), kSuccess);
    ASSERT_EQ(SortPart().Run(&context, trace, map, matrices), kSuccess);
    SortPart::DataType& groups = *map.Find<SortPart>();
    EXPECT_EQ(Text(groups), Text(*map.Find<MakePart>()));
    SortPart::SortPartArray(groups, map);
    EXPECT_EQ(Text(groups), c.sorted);
  }
}

TEST(SortPart, InsertsOnlyBackwards) {
  // A `from` of 4 is one behind the last part; that, and a `to` not before `from`, must change
  // nothing.
  const struct {
    uint32_t to;
    uint32_t from;
    const char* out;
  } cases[] = {{1, 3, "0 3 1 2"}, {2, 2, "0 1 2 3"}, {2, 1, "0 1 2 3"}, {0, 4, "0 1 2 3"}};
  for (const auto& c : cases) {
    MutableArray<MutableArray<Segmentation::Part>> groups;
    groups.Resize(1);
    for (int32_t i = 0; i < 4; ++i) groups[0].PushBack({{}, i, i});
    SortPart::InsertPart(groups[0], c.to, c.from);
    EXPECT_EQ(Text(groups), c.out);
  }
}

}  // namespace
}  // namespace kavrin::hwr
