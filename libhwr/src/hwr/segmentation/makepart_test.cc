/*
 * Checks where MakePart and its Thai form cut a row of strokes into groups. The cases give only
 * the horizontal extent of each stroke and whether it is a main or a sub stroke. Group() turns
 * them into a trace and the records the step reads, runs the step, checks the order and range of
 * each part, and returns the groups as stroke indexes with bars between them. Many cases come in
 * pairs just at and just beyond a limit.
 */
#include "hwr/segmentation/makepart.h"

#include <gtest/gtest.h>

#include <vector>

#include "hwr/common/inktext.h"
#include "hwr/feature/mainsub.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/feature/spacewidththreadhold.h"
#include "hwr/segmentation/testparts.h"
#include "hwr/segmentation/thaimakepart.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// `word` is the stroke's MainSub value. Strokes are main ones by default, as a sub stroke can't
// end a group by itself.
struct Stroke {
  int32_t left;
  int32_t right;
  int32_t word = MainSub::kMain;
};

// The groups of strokes with these horizontal extents.
std::string Group(Segmentation&& step, const std::vector<Stroke>& strokes, int32_t space, bool single_character) {
  Trace trace;
  std::vector<Rect> bounds;
  std::vector<int32_t> words;
  for (const Stroke& s : strokes) {
    // One point is enough, because the step takes the extents from the SegmentBound record. Its x
    // is the left edge, by which the range of a part is recognized below.
    trace.PushBack({s.left, 0, 0});
    trace.PushBack(Trace::Mark(Trace::kEndStroke));
    bounds.push_back({s.left, 0, s.right, 10});
    words.push_back(s.word);
  }
  FeatureMap map;
  Store<SegmentBound>(bounds, map);
  Store<MainSub>(words, map);
  EXPECT_EQ(map.Store(new SpaceWidthThreadhold::DataType({space})), kSuccess);
  Context context;
  context.languages.single_character = single_character;
  MutableArray<Segmentation::CellMatrix> matrices;
  EXPECT_EQ(step.Run(&context, trace, map, matrices), kSuccess);
  const MakePart::DataType& groups = *map.Find<MakePart>();
  for (const auto& group : groups) {
    for (uint32_t i = 0; i < group.size(); ++i) {
      // Orders start from 1 again in each group, but from 0 in single-character mode.
      EXPECT_EQ(group[i].order, static_cast<int32_t>(single_character ? i : i + 1));
      EXPECT_EQ(group[i].range.begin()->x, strokes[group[i].index].left);
    }
  }
  return Text(groups);
}

TEST(MakePart, CutsAtSpaces) {
  constexpr int32_t kSub = MainSub::kSub;
  // A gap must be smaller than the space to join: 29 - 10 = 19 does, 60 - 40 = 20 doesn't. A
  // letter may also go back by up to half a space: after 40 to 50, the stroke 25 to 30 lies 10 to
  // the left, so both count as 25 to 50, which is 15 from the group and joins it. With 45 to 50
  // and then 5 to 34 the way back is 11, so the first of them stands alone, 35 away, and starts a
  // group.
  const struct {
    const char* what;
    int32_t space;
    std::vector<Stroke> strokes;
    const char* groups;
  } cases[] = {
      {"no strokes", 20, {}, ""},
      {"a gap of 19 and one of 20", 20, {{0, 10}, {29, 40}, {60, 70}}, "0 1 | 2"},
      {"on the left too", 20, {{100, 110}, {70, 81}, {40, 50}}, "0 1 | 2"},
      {"no space width", -5, {{0, 10}, {9, 20}, {20, 30}}, "0 1 | 2"},
      {"a late accent on the way back", 20, {{0, 10}, {50, 51, kSub}, {12, 20}, {90, 95}}, "0 1 2 | 3"},
      {"an accent of the next word", 20, {{0, 10}, {50, 51, kSub}, {90, 95}, {52, 60}}, "0 | 1 | 2 | 3"},
      {"accents at the end", 20, {{0, 10}, {50, 51, kSub}, {90, 91, kSub}}, "0 1 2"},
      {"what joins widens the group", 20, {{0, 10}, {50, 51, kSub}, {15, 20}, {60, 70}}, "0 1 2 3"},
      {"a letter that begins at its far side", 20, {{0, 10}, {40, 50}, {25, 30}}, "0 1 2"},
      {"the same a space away", 20, {{0, 10}, {45, 45}, {30, 50}}, "0 | 1 2"},
      {"the pen back in the last word", 20, {{0, 10}, {45, 50}, {5, 34}}, "0 | 1 2"},
      {"to the left, a letter that begins at its far side", 20, {{100, 110}, {60, 62}, {80, 90}}, "0 1 2"},
      {"the same a space away", 20, {{100, 110}, {40, 42}, {60, 70}}, "0 | 1 2"},
      {"beyond any screen", 20, {{-2000000000, -1999999999}, {2000000000, 2000000001}}, "0 | 1"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    EXPECT_EQ(Group(MakePart(), c.strokes, c.space, false), c.groups);
  }
  // Gaps of 40 and 30 would both cut at a space of 20, but a single character stays whole.
  EXPECT_EQ(Group(MakePart(), {{0, 10}, {50, 60}, {90, 99}}, 20, true), "0 1 2");
}

TEST(ThaiMakePart, CutsWhereTwoStrokesAreAway) {
  // One distant stroke doesn't cut while another follows it; two on the same side do. The last of
  // three strokes is judged alone, and there a gap of 20 still joins and 21 cuts, whereas MakePart
  // cuts at 20 already.
  const struct {
    const char* what;
    std::vector<Stroke> strokes;
    const char* groups;
  } cases[] = {
      {"two strokes", {{0, 10}, {500, 510}}, "0 1"},
      {"back at once", {{0, 10}, {50, 60}, {12, 20}}, "0 1 2"},
      {"both away", {{0, 10}, {50, 60}, {62, 70}}, "0 | 1 2"},
      {"away on different sides", {{100, 110}, {150, 160}, {10, 20}}, "0 1 | 2"},
      {"both away on the left", {{100, 110}, {50, 60}, {40, 50}}, "0 | 1 2"},
      {"the last one, at 20 and at 21", {{0, 10}, {12, 20}, {40, 50}}, "0 1 2"},
      {"the last one at 21", {{0, 10}, {12, 20}, {41, 50}}, "0 1 | 2"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    EXPECT_EQ(Group(ThaiMakePart(), c.strokes, 20, false), c.groups);
  }
}

TEST(MakePart, RefusesMissingRecords) {
  support::LogRecorder log;
  Trace trace = Ink("1,1 | 2,2 |");
  FeatureMap map;
  Store<SegmentBound>(std::vector<Rect>(2), map);
  Store<MainSub>(std::vector<int32_t>(1), map);  // one too few
  EXPECT_EQ(map.Store(new SpaceWidthThreadhold::DataType({20})), kSuccess);
  Context context;
  MutableArray<Segmentation::CellMatrix> matrices;
  // The trace has two strokes, so a record with one class counts as missing. The step fails before
  // it stores its groups, and the map has none afterwards.
  EXPECT_EQ(MakePart().Run(&context, trace, map, matrices), kInvalidArgument);
  EXPECT_EQ(map.Find<MakePart>(), nullptr);
  // Thai doesn't ask for main strokes.
  EXPECT_EQ(ThaiMakePart().Run(&context, trace, map, matrices), kSuccess);
}

}  // namespace
}  // namespace kavrin::hwr
