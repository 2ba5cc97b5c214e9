/*
 * Checks how TraceMapper keeps a forward map (old ordinal to new) and an inverse map (new to old)
 * in step through erasing, inserting and chaining. Identity builds a mapper over a number of
 * points, and Maps prints both maps in one string, with a dash for an ordinal that has no
 * counterpart. Ranges leave out their last ordinal.
 */
#include "hwr/common/tracemapper.h"

#include <gmock/gmock.h>

#include "hwr/common/inktext.h"
#include "support/failing_allocator.h"

namespace kavrin::hwr {
namespace {

TraceMapper Identity(uint32_t points) {
  // The leading mark takes no ordinal: with three points the maps read "0 1 2".
  Trace trace = Ink("|8");
  for (uint32_t i = 0; i < points; ++i) trace.PushBack({1, 1, 0});
  TraceMapper mapper;
  mapper.MakeIdentical(&trace);
  return mapper;
}

std::string Maps(const TraceMapper& mapper) { return Text(mapper.forward()) + " / " + Text(mapper.inverse()); }

TEST(TraceMapperTest, FollowsEdits) {
  struct Case {
    uint32_t points;
    char edit;
    uint32_t first, last;
    bool accepted;
    const char* maps;
  };
  // Erasing 1 to 3 of five points drops ordinals 1 and 2, so old 3 becomes new 1. Inserting may
  // begin right behind the last point, as at 2 of two. A range that is empty, reversed or beyond
  // the points is refused and leaves both maps alone.
  for (const auto& [points, edit, first, last, accepted, maps] : {
           Case{5, 'e', 1, 3, true, "0 - - 1 2 / 0 3 4"},
           Case{3, 'i', 1, 3, true, "0 3 4 / 0 - - 1 2"},
           Case{2, 'i', 2, 3, true, "0 1 / 0 1 -"},
           Case{3, 'e', 2, 2, false, "0 1 2 / 0 1 2"},
           Case{3, 'i', 4, 1, false, "0 1 2 / 0 1 2"},
           Case{3, 'e', 2, 4, false, "0 1 2 / 0 1 2"},
           Case{3, 'i', 4, 5, false, "0 1 2 / 0 1 2"},
       }) {
    TraceMapper mapper = Identity(points);
    EXPECT_EQ(edit == 'e' ? mapper.ErasePoints(first, last) : mapper.InsertPoints(first, last), accepted);
    EXPECT_EQ(Maps(mapper), maps) << edit << " " << first << " to " << last << " of " << points;
  }
}

TEST(TraceMapperTest, MapsRanges) {
  TraceMapper mapper = Identity(5);
  mapper.ErasePoints(1, 3);   // 0 - - 1 2 / 0 3 4
  mapper.InsertPoints(1, 2);  // 0 - - 2 3 / 0 - 3 4
  struct Case {
    bool inverse;
    TraceMapper::Ordinals range;
    bool valid;
    std::string mapped;
  };
  // In "0 - - 2 3" the ordinals 1 to 4 have one counterpart, 2, hence "2 3". A range inside the
  // map but without counterparts is valid and still gives dashes.
  for (const auto& [inverse, range, valid, mapped] : {
           Case{false, {1, 4}, true, "2 3"},
           Case{false, {0, 5}, true, "0 4"},
           Case{false, {0, 3}, true, "0 1"},
           Case{false, {1, 3}, true, "- -"},
           Case{false, {0, 6}, false, "- -"},
           Case{false, {2, 1}, false, "- -"},
           Case{true, {1, 4}, true, "3 5"},
           Case{true, {0, 0}, true, "- -"},
           Case{true, {4, 4}, true, "- -"},
       }) {
    // Starting from 7 shows that a refused range overwrites the output too.
    TraceMapper::Ordinals out{7, 7};
    EXPECT_EQ(inverse ? mapper.GetInverseRange(range, out) : mapper.GetMappedRange(range, out), valid);
    EXPECT_EQ(Text(Array({out.first, out.second})), mapped) << inverse << " " << range.first << " to " << range.second;
  }
}

TEST(TraceMapperTest, ChainsTwoEdits) {
  TraceMapper first = Identity(4);
  first.ErasePoints(0, 1);  // - 0 1 2 / 1 2 3
  TraceMapper second = Identity(3);
  second.InsertPoints(1, 2);
  second.ErasePoints(3, 4);  // 0 2 - / 0 - 1
  // The first mapper leaves three points, so one over four can't follow it.
  EXPECT_FALSE(first.DeduceMapping(Identity(4)));
  EXPECT_EQ(Maps(first), "- 0 1 2 / 1 2 3");
  // Old 2 goes to 1 and from there to 2; old 3 goes to 2, which the second mapper erased.
  EXPECT_TRUE(first.DeduceMapping(second));
  EXPECT_EQ(Maps(first), "- 0 2 - / 1 - 2");
}

TEST(TraceMapperTest, WithoutMemoryBothMapsStay) {
  const TraceMapper next = Identity(3);
  TraceMapper mapper = Identity(3);
  // Declared after both mappers, since building them takes memory.
  const support::FailingAllocator none(1, true);
  EXPECT_FALSE(mapper.InsertPoints(0, 1000));
  EXPECT_FALSE(mapper.DeduceMapping(next));
  EXPECT_EQ(Maps(mapper), "0 1 2 / 0 1 2");
}

}  // namespace
}  // namespace kavrin::hwr
