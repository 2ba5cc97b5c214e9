/*
 * Tests how ink is divided into pieces, how pieces form characters, and how ranges of characters,
 * text positions or strokes turn back into ink and text. The fixture keeps one labelled sample
 * const, so a test that changes segments works on a copy. Table cases mark calls that must fail
 * with a null string and still compare the output, which shows what a failed call leaves behind.
 */
#include "ink/segment.h"

#include "ink/testsample.h"

namespace kavrin::ink {
namespace {

constexpr uint32_t kMany = 0xFFFFFFFF;

// a ends at a cut, b has two strokes, something joins c and d.
class Segments : public testing::Test {
 protected:
  // Strokes 0 to 3 hold the points 1,1 2,2 3,3, then 4,4, then 5,5 6,6 7,7, then 8,8. The cuts
  // divide them into seven pieces, and piece 4, the point 6,6, belongs to no character.
  const InkBlock sample_ =
      Sample(u"ab cd\ne", "1,1 2,2,9 |4 3,3 | 4,4 | 5,5 |4 6,6 |4 7,7 |17 8,8 |17", {{1}, {3, 2}, {4}, {6}, {7}});
  const SegmentArray& segments_ = sample_.segments;
};

std::string Show(const Ranges& ranges) {
  std::string text;
  for (const auto& [start, length] : ranges) text += std::to_string(start) + "+" + std::to_string(length) + " ";
  return text;
}

TEST(SegmentInfo, HasAPieceForEachStrokeAndCut) {
  // The point is the index of the last point before the mark, -1 if there is none; the mark is an
  // index into the trace. |5 both ends and cuts, so it yields two pieces at trace index 1. Neither
  // |16 nor the points behind the last mark yield a piece.
  const struct {
    const char* ink;
    const char* pieces;  // attribute, stroke, point, mark
  } kCases[] = {
      {"", ""},
      {"1,1 2,2 |4 3,3 | 4,4 |17", "0 0 1 2; 1 0 2 4; 1 1 3 6; "},
      {"1,1 |5", "1 0 0 1; 0 1 0 1; "},
      {"|1 1,1 |16 2,2", "1 0 -1 0; "},
  };
  for (const auto& c : kCases) {
    SegmentInfo info;
    info.Update(Ink(c.ink));
    std::string pieces;
    for (const auto& [attrib, stroke, point, mark] : info) {
      pieces += std::to_string(attrib) + " " + std::to_string(stroke) + " " +
                std::to_string(static_cast<int32_t>(point)) + " " + std::to_string(mark) + "; ";
    }
    EXPECT_EQ(pieces, c.pieces) << c.ink;
  }
}

TEST_F(Segments, BelongToCharactersOnce) {
  SegmentArray segments = segments_;
  // Built from keys 3 and 2, the character holds its pieces in ascending order and counted from
  // zero.
  EXPECT_EQ(segments[1].pieces, Keys({1, 2}));
  EXPECT_EQ(segments.text_map, Keys({0, 1, kMany, 2, 3, kMany, 4}));
  IndexArray joining = Keys({9});
  EXPECT_EQ(segments.info.GetLigatureIndex(&joining), kSuccess);
  EXPECT_EQ(joining, Keys({9, 4}));

  EXPECT_EQ(segments.UpdateSegmentInfo(u"abcdef"), kFailed);
  EXPECT_EQ(segments.UpdateSegmentInfo(u""), kSuccess);
  EXPECT_TRUE(segments.text_map.empty());
  // Six characters now match six letters, but the first one's piece is owned twice, which is
  // refused.
  segments.PushBack(Segment(segments[0]));
  EXPECT_EQ(segments.UpdateSegmentInfo(u"abcdef"), kFailed);
  Segment segment;
  EXPECT_EQ(segments.info.GetSegment(Keys({1, 8}), &segment), kFailed);
  EXPECT_EQ(segments.info.GetSegment({}, &segment), kFailed);
}

TEST_F(Segments, HaveRangesOfTextAndInk) {
  // Adjacent trace ranges merge, as 0+3 and 3+4 become 0+7, while strokes get a range per
  // character: a and b both touch stroke 0, giving 0+1 0+2. A length of zero is accepted at the
  // last character, 4, but not behind it. 1 + kMany wraps to 0 in 32 bits and must still fail.
  const struct {
    RangeType segments;
    const char *points, *trace, *strokes;  // null for a range that isn't one
  } kCases[] = {
      {{0, 1}, "0+2 ", "0+3 ", "0+1 "},
      {{0, 2}, "0+4 ", "0+7 ", "0+1 0+2 "},
      {{2, 2}, "4+1 6+1 ", "7+2 11+2 ", "2+1 2+1 "},
      {{4, 0}, "", "", ""},
      {{5, 0}, nullptr, nullptr, nullptr},
      {{4, 2}, nullptr, nullptr, nullptr},
      {{1, kMany}, nullptr, nullptr, nullptr},
  };
  for (const auto& c : kCases) {
    Ranges ranges;
    const Result expected = c.points == nullptr ? kFailed : kSuccess;
    // The three calls share ranges, so each must replace what the one before left.
    const auto show = [&](Result result) {
      EXPECT_EQ(result, expected);
      return Show(ranges);
    };
    EXPECT_EQ(show(segments_.GetPointRange(c.segments, &ranges)), c.points == nullptr ? "" : c.points);
    EXPECT_EQ(show(segments_.GetTraceRange(c.segments, &ranges)), c.points == nullptr ? "" : c.trace);
    EXPECT_EQ(show(segments_.GetStrokeRange(c.segments, &ranges)), c.points == nullptr ? "" : c.strokes);
  }
  Ranges ranges;
  EXPECT_EQ(segments_.GetStrokeRangeByText({2, 3}, &ranges), kSuccess);
  EXPECT_EQ(Show(ranges), "2+1 2+1 ");
  EXPECT_EQ(segments_.GetStrokeRangeByText({2, 1}, &ranges), kFailed);
  EXPECT_EQ(segments_.GetStrokeRangeByText({6, kMany}, &ranges), kFailed);
}

TEST_F(Segments, GiveTheirInkAndText) {
  // b starts with 2,2, the last point before the cut, while a cut inside the range vanishes. The
  // third number of 2,2,9 isn't carried over. By stroke, a character counts as soon as one of its
  // pieces lies in the range, so b appears for stroke 0 and for stroke 1.
  const struct {
    char unit;  // what the range counts: Characters, Text or Strokes
    RangeType range;
    const char* ink;  // null for a range that isn't one
    const char16_t* text;
  } kCases[] = {
      {'C', {0, 1}, "1,1 2,2 |", u"a"},
      {'C', {1, 1}, "2,2 3,3 | 4,4 |", u"b"},
      {'C', {0, 2}, "1,1 2,2 3,3 | 4,4 |", u"ab"},
      {'C', {2, 1}, "5,5 |", u"c"},
      {'C', {1, 3}, "2,2 3,3 | 4,4 | 5,5 6,6 7,7 |17", u"b cd"},
      {'C', {4, 2}, nullptr, u""},
      {'C', {1, kMany}, nullptr, u""},
      {'T', {2, 4}, "5,5 6,6 7,7 |17", u""},
      {'T', {5, 1}, nullptr, u""},
      {'S', {0, 1}, "1,1 2,2 3,3 |", u"ab"},
      {'S', {1, 2}, "4,4 | 5,5 6,6 7,7 |17", u"b cd"},
      {'S', {3, 1}, "8,8 |17", u"e"},
      {'S', {3, 2}, nullptr, u""},
  };
  for (const auto& c : kCases) {
    hwr::Trace ink = Ink("0,0");
    WideString text;
    const auto& [all, trace] = std::tie(sample_.text, sample_.trace);
    Result found = kFailed;
    if (c.unit == 'C') {
      found = sample_.GetTrace(c.range, &ink);
      EXPECT_EQ(sample_.GetText(c.range, &text), found);
    } else if (c.unit == 'T') {
      found = segments_.GetTraceByText(trace, c.range, &ink);
    } else {
      found = segments_.GetTraceByStroke(trace, c.range, &ink);
      EXPECT_EQ(segments_.GetTextByStroke(all, c.range, &text), found);
    }
    EXPECT_EQ(found, c.ink == nullptr ? kFailed : kSuccess) << c.unit << c.range.start;
    EXPECT_EQ(Text(ink), c.ink == nullptr ? "0,0" : c.ink) << c.unit << c.range.start;
    EXPECT_TRUE(text == c.text) << c.unit << c.range.start;
  }
  WideString text;
  EXPECT_EQ(sample_.GetText({0, 0}, &text), kFailed);
}

TEST(SegmentArray, RefusesRangesOfStrokesThatAreNone) {
  // The last mark both ends a stroke and cuts.
  const InkBlock cut_at_end = Sample(u"a", "1,1 |5", {{0}});
  hwr::Trace ink;
  EXPECT_EQ(cut_at_end.segments.GetTraceByStroke(cut_at_end.trace, {0, 1}, &ink), kSuccess);
  EXPECT_EQ(Text(ink), "1,1 |");
  // The cut at the end has a piece numbered as stroke 1, but no points follow, so there is no such
  // stroke.
  EXPECT_EQ(cut_at_end.segments.GetTraceByStroke(cut_at_end.trace, {1, 1}, &ink), kFailed);
  // Nothing stands before the cut that the character could begin with.
  const InkBlock cut_at_start = Sample(u"a", "|4 1,1 |", {{0}});
  EXPECT_EQ(cut_at_start.GetTrace({0, 1}, &ink), kFailed);
}

TEST(SegmentInfo, MarksTheEndOfALine) {
  // Keys count pieces from zero in any order, and the mark of the highest becomes |17. With {0, 0}
  // it moves on past the stroke without points. No keys, a key out of range or a piece that
  // already ends a line make it fail.
  const struct {
    const char* ink;
    std::initializer_list<uint32_t> keys;
    const char* marked;  // null when it fails
  } kCases[] = {
      {"1,1 | 2,2 | 3,3 |", {1, 0}, "1,1 | 2,2 |17 3,3 |"},
      {"1,1 | 2,2 |17 3,3 |", {2}, "1,1 | 2,2 |17 3,3 |17"},
      {"1,1 |17 2,2 | 3,3 |", {0, 1}, nullptr},
      {"1,1 | 2,2 |17", {1}, nullptr},
      {"1,1 | 2,2 |", {0, 2}, nullptr},
      {"1,1 | 2,2 |", {}, nullptr},
      {"1,1 || 2,2 |", {0, 0}, "1,1 | |17 2,2 |"},
  };
  for (const auto& c : kCases) {
    hwr::Trace trace = Ink(c.ink);
    SegmentInfo info;
    info.Update(trace);
    EXPECT_EQ(info.MarkLineSegment(Keys(c.keys), &trace), c.marked == nullptr ? kFailed : kSuccess) << c.ink;
    EXPECT_EQ(Text(trace), c.marked == nullptr ? c.ink : c.marked);
  }
}

}  // namespace
}  // namespace kavrin::ink
