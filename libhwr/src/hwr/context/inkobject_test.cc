/*
 * Takes InkObject through collecting points, the snapshot, rubbing out and line splitting. Inks
 * are written as text: "x,y" or "x,y,thickness" is a point, "|" ends a writing stroke and "|8" an
 * erase stroke. EndStroke returns nothing, so what it refuses is checked through the recorded log.
 */
#include "hwr/context/inkobject.h"

#include <gtest/gtest.h>

#include <ctime>
#include <memory>
#include <random>

#include "hwr/arrangestroke/arrangestroke.h"
#include "hwr/arrangestroke/testpage.h"
#include "hwr/common/inktext.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// Neither writing nor erasing; the enum's fixed underlying type makes the cast well defined.
constexpr auto kOther = static_cast<InkObject::Type>(2);

TEST(InkObject, CollectsPointsAndStrokeEnds) {
  InkObject ink;
  support::LogRecorder log;
  ink.EndStroke();
  EXPECT_TRUE(log.Has("Ink Empty\n"));
  EXPECT_EQ(ink.AddPoint(1, 1), kSuccess);
  EXPECT_EQ(ink.AddPoint(1, 1), kSuccess);
  EXPECT_EQ(ink.AddPoint(Trace::kAttribMark, 1), kOutOfRange);
  ink.EndStroke();
  EXPECT_EQ(log.Count("Duplicated"), 0);
  ink.EndStroke();
  EXPECT_EQ(log.Count("Duplicated End Mark Point\n"), 1);
  // The same position as before the mark is no repeat, since the comparison is with the last
  // entry, here the mark.
  EXPECT_EQ(ink.AddPoint(1, 1), kSuccess);
  ink.erase_thickness = 9;
  ink.type = InkObject::kErase;
  EXPECT_EQ(ink.AddPoint(2, 2), kSuccess);
  ink.EndStroke();
  // A writing end straight after an erase end is kept, because their attributes differ. It counts
  // as a stroke, hence 2 below.
  ink.EndStroke(InkObject::kWriting);
  // With the unknown type both points become 0,0 whatever their coordinates, so the second is a
  // repeat, and so is the stroke end after it.
  EXPECT_EQ(ink.AddPoint(5, 5, kOther), kSuccess);
  EXPECT_EQ(ink.AddPoint(6, 6, kOther), kSuccess);
  ink.EndStroke(kOther);
  EXPECT_EQ(log.Count("Duplicated End Mark Point\n"), 2);
  EXPECT_EQ(Text(ink.GetInk()), "1,1 | 1,1 2,2,9 |8 | 0,0");
  EXPECT_EQ(ink.GetStrokeSize(), 2u);
  EXPECT_EQ(ink.GetPointSize(), 7u);
  ink.Clear();
  EXPECT_TRUE(ink.Empty());
}

TEST(InkObject, TakesLittleMoreThan30000Entries) {
  InkObject ink;
  // Each x is new, so no point is dropped as a repeat. The entry with x 30000 is the 30001st and
  // the last one taken; later points and the stroke end change nothing.
  for (int32_t i = 0; i < 30100; ++i) EXPECT_EQ(ink.AddPoint(i, 0), kSuccess);
  ink.EndStroke();
  EXPECT_EQ(ink.GetPointSize(), 30001u);
  EXPECT_EQ(ink.GetInk().back().x, 30000);
}

TEST(InkObject, TheRecognitionInkEndsWithAMark) {
  for (const auto& [collected, copied] : {std::pair{"", ""}, {"1,1 2,2", "1,1 2,2 |"}, {"1,1 |8", "1,1 |8"}}) {
    InkObject ink(Ink(collected));
    ink.CopyRecognizeInk();
    EXPECT_EQ(Text(ink.GetRecognizeInk(-1)), copied);
  }
  // One ink serves all rounds, so a copy that fails also has to get rid of the text of an earlier
  // one.
  InkObject ink(Ink("1,1 2,2"));
  support::ForEachFailedAllocation([&](int) {
    ink.CopyRecognizeInk();
    const std::string copy = Text(ink.GetRecognizeInk(-1));
    EXPECT_TRUE(copy.empty() || copy == "1,1 2,2 |") << copy;
  });
}

TEST(InkObject, CopiesStrokes) {
  // The constructor drops "|0", so 1,1 and 2,2 form one stroke. That leaves strokes 0 to 2, and an
  // end of 3 is out of range.
  InkObject ink(Ink("1,1 |0 2,2 | 3,3 |8 4,4 |"));
  const struct {
    int32_t start, end, line;
    const char* copy;
  } cases[] = {
      {0, 0, -1, "1,1 2,2 |"}, {1, 2, 0, "3,3 |8 4,4 |"}, {0, 2, -2000000000, "1,1 2,2 | 3,3 |8 4,4 |"},
      {0, 3, -1, "null"},      {-1, 0, -1, "null"},       {2, 1, -1, "null"},
  };
  // Before the first snapshot there is nothing to copy from.
  EXPECT_EQ(ink.CopyInk(0, 0, -1), nullptr);
  ink.CopyRecognizeInk();
  for (const auto& c : cases) {
    const std::unique_ptr<InkObject> copy(ink.CopyInk(c.start, c.end, c.line));
    EXPECT_EQ(copy == nullptr ? "null" : Text(copy->GetInk()), c.copy) << c.start << '-' << c.end;
  }
}

// The left edges of a trace's strokes.
std::string LeftEdges(const Trace& trace) {
  std::string text;
  for (const ConstRange& stroke : ConstSegment(trace, Trace::kAnyMark)) {
    Rect box;
    Trace::GetBound(stroke, box);
    // 34 is half the distance of 68 between letters, so letter i at i * 68 gives 2 * i.
    text.append(text.empty() ? "" : " ").append(std::to_string(box.left / 34));
  }
  return text;
}

TEST(InkObject, LinesWrittenInOddOrderAreReadFromLeftToRight) {
  // Single letters, the lower line first and each from right to left; then the eraser takes the last of each line.
  Trace written;
  for (const int32_t y : {100, 0}) {
    for (int32_t i = 7; i >= 0; --i) Letter(i * 68, y, i, 9, written);
  }
  // The eraser runs down x 490 through both lines. The letters with i = 7 begin at 476 and go;
  // those with i = 6, at 408, stay and give the 12 at the end.
  written.Append(Ink("490,0,25 490,140,25 |8"));
  InkObject ink(written);
  ink.CopyRecognizeInk();
  ink.EraseInk();
  ASSERT_EQ(ink.LineSegment(), kSuccess);
  ASSERT_EQ(ink.GetLineSize(), 2u);
  for (int32_t line = 0; line < 2; ++line) {
    Trace& trace = ink.GetRecognizeInk(line);
    // The upper line has to come first although the lower one was written first.
    EXPECT_EQ(trace[0].y >= 100, line == 1);
    // Works on the line inside the ink, which the reference gives access to.
    ArrangeStroke().Run(trace);
    EXPECT_EQ(LeftEdges(trace), "0 2 4 6 8 10 12");
  }
  // Beyond the last line stands the last one.
  EXPECT_EQ(&ink.GetRecognizeInk(9), &ink.GetRecognizeInk(1));
  // They are those of the last snapshot.
  ink.Clear();
  // Clear leaves the snapshot and its lines alone; it takes this copy, of an ink now empty, to
  // drop them.
  ink.CopyRecognizeInk();
  EXPECT_EQ(ink.CopyInk(0, 0, 0), nullptr);
}

TEST(InkObject, RubsOut) {
  // Ink without an erase stroke stays as it is. An eraser that meets nothing, as in the third
  // case, removes just itself.
  const std::pair<const char*, const char*> cases[] = {
      {"1,1 2,2 | 5,5 6,6 |", "1,1 2,2 | 5,5 6,6 |"},
      {"1,1 2,2 | 50,50 60,60 | 0,0,9 3,3,9 |8", "50,50 60,60 |"},
      {"1,1 2,2 | 50,50,3 60,60,3 |8", "1,1 2,2 |"},
      {"1,1 2,2 | 0,0,9 3,3,9 |8", ""},
      {"0,0,9 3,3,9 |8", ""},
  };
  for (const auto& [written, kept] : cases) {
    InkObject ink(Ink(written));
    ink.CopyRecognizeInk();
    ink.EraseInk();
    EXPECT_EQ(Text(ink.GetRecognizeInk(-1)), kept);
  }
}

TEST(InkObject, AnInkThatCannotBeSplitHasNoLines) {
  InkObject ink(Ink("0,0,9 3,3,9 |8"));
  // No snapshot has been taken yet, so the recognition ink is empty. After the copy it holds an
  // erase stroke, since EraseInk isn't called here, and the same call succeeds without finding a
  // line.
  EXPECT_EQ(ink.LineSegment(), kFailed);
  ink.CopyRecognizeInk();
  EXPECT_EQ(ink.LineSegment(), kSuccess);
  EXPECT_EQ(ink.GetLineSize(), 0u);
}

TEST(InkObject, HostileInkCostsLittleTime) {
  const struct {
    const char* name;
    int32_t range;
    int32_t thickness;
    int entries;  // of a stroke
  } cases[] = {
      {"far apart", 2000000000, 0x7fffffff, 10},
      {"erasers larger than the screen", 2000, 0x7fffffff, 2},
      {"erasers of half a screen", 2000, 500, 2},
      {"long erase strokes", 8000, 4000, 15000},
  };
  for (const auto& c : cases) {
    // A fixed seed gives the same ink in each run.
    std::mt19937 random(1);
    InkObject ink;
    ink.erase_thickness = c.thickness;
    for (int i = 0; i < 30000; ++i) {
      // Writing and erase strokes take turns. With 2 entries a stroke is one point and its end;
      // with 15000 the ink is one long stroke of each kind.
      ink.type = i / c.entries % 2 != 0 ? InkObject::kErase : InkObject::kWriting;
      if (i % c.entries == c.entries - 1) {
        ink.EndStroke();
      } else {
        // The widest range takes in both signs, so two coordinates can lie 4000000000 apart, more
        // than 32 signed bits hold.
        std::uniform_int_distribution<int32_t> coordinate(c.range > 1000000 ? -c.range : 0, c.range);
        EXPECT_EQ(ink.AddPoint(coordinate(random), coordinate(random)), kSuccess);
      }
    }
    const std::clock_t begin = std::clock();
    ink.CopyRecognizeInk();
    ink.EraseInk();
    // Erasers may have rubbed out the whole ink, and LineSegment answers kFailed for an empty one.
    EXPECT_EQ(ink.LineSegment(), ink.GetRecognizeInk(-1).empty() ? kFailed : kSuccess);
    for (uint32_t i = 0; i < ink.GetLineSize(); ++i) ArrangeStroke().Run(ink.GetRecognizeInk(i));
    // Milliseconds; with sanitizers up to a few seconds. Without limits it would be hours.
    EXPECT_LT((std::clock() - begin) / CLOCKS_PER_SEC, 10) << c.name;
  }
}

}  // namespace
}  // namespace kavrin::hwr
