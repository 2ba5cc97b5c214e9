/*
 * Runs LatinApexor::PostProcess on small made-up cells and checks the scores and the order that it
 * leaves. Where the boxes of single strokes matter, a test fills a FeatureMap by hand; the others
 * pass a TestCell to the PostProcess helper, which gives back one score or a text of letters and
 * scores in their new order. The apexor has no context, so the writing area counts as empty and
 * the comparisons by area are skipped.
 */
#include "hwr/recognizer/apexor/latinapexor.h"

#include <gtest/gtest.h>

#include "hwr/recognizer/apexor/testcell.h"

namespace kavrin::hwr {
namespace {

constexpr int32_t kMain = MainSub::kMain;
constexpr int32_t kSub = MainSub::kSub;

// A cut takes a tenth and a halving half, one after the other. An apostrophe with kAbove is cut
// twice, from 1000 to 900 to 810. A full stop of two strokes with 11 points, the first number
// above the limit of 10, is both halved and cut, which leaves 450.
TEST(LatinApexor, ChecksAccentsAndPunctuation) {
  const struct {
    char16_t letter;
    TestCell cell;
    int32_t score;  // of 1000
  } cases[] = {
      {u'a', {}, 1000},
      {u'é', {.strokes = {kMain, kSub}}, 900},
      {u'é', {.strokes = {kMain, kSub | MainSub::kRising}}, 1000},
      {u'ấ', {.strokes = {kMain, kSub | MainSub::kOneTop}}, 1000},  // one of its two marks is enough
      {u'č', {.strokes = {kMain, kSub | MainSub::kOneBottom}}, 1000},
      {u'č', {.strokes = {kMain, kSub | MainSub::kOneTop}}, 900},
      {u'!', {}, 500},
      {u'!', {.strokes = {kMain, kSub}}, 1000},
      {u'"', {}, 1000},
      {u'"', {.strokes = {kSub, kSub | MainSub::kAbove}}, 900},
      {u'\'', {}, 900},
      {u'\'', {.strokes = {kMain | MainSub::kAbove}}, 810},
      {u'\'', {.strokes = {kMain, kMain}}, 500},
      {u',', {}, 1000},
      {u',', {.strokes = {kMain | MainSub::kBelow}, .points = 11}, 900},
      {u',', {.strokes = {kMain, kMain}}, 500},
      {u'.', {.strokes = {kMain | MainSub::kBelow}}, 900},
      {u'.', {.strokes = {kMain | MainSub::kBelow}, .points = 11}, 810},
      {u'.', {.strokes = {kMain, kMain}, .points = 11}, 450},
      {u'-', {}, 900},
      {u'-', {.strokes = {kMain | MainSub::kHorizontal}}, 1000},
      {u':', {}, 500},
      {u':', {.strokes = {kMain, kMain}}, 1000},
      {u';', {.strokes = {kMain, kMain, kMain}}, 500},
      {u'a', {.penalty = 20}, 800},
  };
  // Each case has a single candidate, so no rule that compares two letters can take part.
  for (const auto& c : cases) {
    EXPECT_EQ(PostProcess(LatinApexor(nullptr), c.cell, c.letter, 1000), c.score)
        << testing::PrintToString(c.letter) << " in case " << &c - cases;
  }
}

// The small letters reach from 100 to 200. Beside the cell's own stroke, which reaches so, stands a small one.
TEST(LatinApexor, LeavesStopsToThemselves) {
  // HasDotAbove explains two of the rows. The dot over "r" ends at 75, clear of the stroke that
  // begins at 100, and costs 0.3 of the score, while "i" is exempt. The mark within the "o" ends
  // at 155, and twice that, 310, isn't less than 100 + 200, so it is no dot above.
  const struct {
    char16_t letter;
    Rect cell;
    Rect mark;
    int32_t score;  // of 1000
  } cases[] = {
      {u'3', {0, 100, 50, 200}, {60, 195, 65, 200}, 500},
      {u'3', {0, 100, 50, 200}, {60, 180, 70, 225}, 500},   // a comma
      {u'a', {0, 100, 50, 200}, {60, 160, 65, 215}, 1000},  // a stem that is drawn too low
      {u'i', {0, 100, 5, 200}, {20, 70, 25, 75}, 1000},     // a dot above
      {u'r', {0, 100, 5, 200}, {20, 70, 25, 75}, 700},
      {u'l', {0, 100, 5, 200}, {0, 215, 5, 220}, 500},  // one below is that of "!"
      {u'!', {0, 100, 5, 200}, {0, 215, 5, 220}, 1000},
      {u'ạ', {0, 100, 50, 200}, {20, 215, 25, 220}, 1000},
      {u'o', {0, 100, 50, 200}, {20, 150, 25, 155}, 1000},  // within the letter
  };
  for (const auto& c : cases) {
    FeatureMap features;
    auto bounds = std::make_unique<SegmentBound::DataType>();
    // The third box belongs to no stroke of the cell. With three boxes for two strokes the cell
    // has a neighbour and doesn't count as a character on its own.
    for (const Rect& r : {c.cell, c.mark, Rect{200, 100, 250, 200}}) bounds->PushBack(r);
    (void)features.Store(bounds.release());
    (void)features.Store(new NormalizeValue::DataType({100}));
    (void)features.Store(new BaseLine::DataType({100, 200}));
    Segmentation::Cell cell;
    // The bound must enclose both strokes, since heights and middles are taken from it; 70 is the
    // right edge of the widest mark.
    cell.bound = {0, std::min(c.cell.top, c.mark.top), 70, std::max(c.cell.bottom, c.mark.bottom)};
    // Strokes are indices into the boxes stored above: 0 is the letter, 1 the mark.
    for (const uint32_t stroke : {0, 1}) cell.strokes.PushBack(stroke);
    Recognizer::Candidates candidates;
    candidates.PushBack({WideString(std::u16string_view(&c.letter, 1)), 1000, 0, 0});
    EXPECT_EQ(LatinApexor(nullptr).PostProcess(features, cell, candidates), kSuccess);
    EXPECT_EQ(candidates[0].score, c.score) << &c - cases;
  }
}

TEST(LatinApexor, TellsAccentedLettersByWhatStandsAbove) {
  // The marks are judged against this box, which is always stroke 0.
  const Rect body = {0, 100, 100, 300};
  const struct {
    const char* what;
    std::vector<Rect> marks;
    std::u16string_view letters;  // all with 1000 at first
    // In the order of the letters. Two dots cost "á" 0.1, as it bears one mark, and "a" and "i"
    // 0.2; a single dot costs "ä" only 0.05.
    std::vector<int32_t> scores;
  } cases[] = {
      {"two dots", {{20, 50, 25, 55}, {70, 50, 75, 55}}, u"aäái", {800, 1000, 900, 800}},
      {"one dot", {{50, 50, 55, 55}}, u"zżiä", {800, 1000, 1000, 950}},
      {"a stroke", {{20, 40, 80, 60}}, u"aái", {800, 1000, 950}},
      {"no accented letter", {{20, 40, 80, 60}}, u"ai", {1000, 1000}},
      {"the bar of an E", {{0, 95, 90, 98}}, u"EÉ", {1000, 1000}},
      {"one dot above and none below", {{50, 50, 55, 55}}, u"iị", {1000, 900}},
      {"a dot above and one below", {{50, 50, 55, 55}, {50, 320, 55, 325}}, u"ị", {1000}},
      {"a tick beside", {{110, 100, 115, 140}}, u"dďé", {800, 1000, 800}},
  };
  for (const auto& c : cases) {
    // No NormalizeValue is stored, so HasDotAbove finds nothing and a plain "a" loses the 0.2 of
    // CheckMarks without a further 0.3.
    FeatureMap features;
    auto bounds = std::make_unique<SegmentBound::DataType>();
    Segmentation::Cell cell;
    // The right edge reaches to the tick, whose left side at 110 must lie beyond the middle of the
    // bound.
    cell.bound = {0, 100, 115, 300};
    bounds->PushBack(body);
    for (const Rect& r : c.marks) {
      cell.bound.top = std::min(cell.bound.top, r.top);
      cell.bound.bottom = std::max(cell.bound.bottom, r.bottom);
      bounds->PushBack(r);
    }
    // All boxes belong to the cell, so here it is a character on its own.
    for (uint32_t i = 0; i < bounds->size(); ++i) cell.strokes.PushBack(i);
    (void)features.Store(bounds.release());
    Recognizer::Candidates candidates;
    for (const char16_t letter : c.letters) {
      candidates.PushBack({WideString(std::u16string_view(&letter, 1)), 1000, 0, 0});
    }
    EXPECT_EQ(LatinApexor(nullptr).PostProcess(features, cell, candidates), kSuccess);
    for (const auto& candidate : candidates) {
      // PostProcess sorts the candidates, so the expected score is looked up by letter and not by
      // position. The letters of a case must therefore differ.
      EXPECT_EQ(candidate.score, c.scores[c.letters.find(candidate.text[0])])
          << c.what << ": " << testing::PrintToString(candidate.text[0]);
    }
  }
}

TEST(LatinApexor, TellsStopsFromLettersByTheirPlace) {
  // The small letters reach from 0 to 200.
  const std::vector<TestCandidate> both = {{u'.', 1000}, {u'r', 900}};
  // Low on the line, "r" is one of the short strokes that are halved, while the stop keeps its
  // score.
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {.top = 120, .bottom = 180, .corpus_line = 0}, both), ".:1000 r:450");
  const std::vector<TestCandidate> others = {{u'ı', 1000}, {u'/', 900}};
  // Both are short strokes, so both are halved and their order stays. The helper writes "ı" as its
  // code in hex, 131.
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {.top = 120, .bottom = 180, .corpus_line = 0}, others), "131:500 /:450");
  // Higher up it is the stop that is halved, which puts "r" first.
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {.top = 20, .bottom = 120, .corpus_line = 0}, both), "r:900 .:500");
  // No letter is above the middle or below the line, and what is above may be an apostrophe.
  const std::vector<TestCandidate> apostrophe = {{u'j', 1000}, {u'\'', 900}};
  // The cell ends at 80, above the middle at 100, so GetSide gives 1: the letter is halved and the
  // apostrophe is spared.
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {.top = 20, .bottom = 80, .corpus_line = 0}, apostrophe), "':900 j:500");
  // A top of 200 just touches the bottom of the zone, which is enough for GetSide to give -1.
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {.top = 200, .bottom = 240, .corpus_line = 0}, u'h', 1000), 500);
}

TEST(LatinApexor, TellsCapitalLByItsFoot) {
  // The cell is 50 wide.
  const std::vector<TestCandidate> both = {{u'l', 1000}, {u'L', 950}};
  // 100 * 50 is at least 43 * 100, and 950 is more than nine tenths of 1000, so "L" gets one point
  // more than "l".
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {.bottom = 100}, both), "L:1001 l:1000");
  // 5000 is less than 43 * 150 = 6450: too narrow for an "L".
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {.bottom = 150}, both), "l:1000 L:950");
  // Exactly nine tenths isn't enough, as the comparison is strict.
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {.bottom = 100}, {{u'l', 1000}, {u'L', 900}}), "l:1000 L:900");
}

TEST(LatinApexor, SortsByScore) {
  // This also fixes the order of equal scores: "e" comes before "b", though it was put in later.
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {}, {{u'a', 10}, {u'b', 30}, {u'd', 20}, {u'e', 30}}),
            "e:30 b:30 d:20 a:10");
  // kNoScore is the largest number but has to sort last, behind every real score.
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {}, {{u'a', Recognizer::kNoScore}, {u'b', 30}}), "b:30 a:2147483647");
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {}, {}), "");
}

}  // namespace
}  // namespace kavrin::hwr
