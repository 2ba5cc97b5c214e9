/*
 * Gives the rules drawn inks with a made-up reading and checks what they make of it. Check
 * prepares what a rule looks at: boxes from the whole ink, features in the engine state, and a
 * text for the strokes in front. The rule then changes the first candidate, whose code and
 * distance are compared. The last test feeds texts to RUNON_CheckContext code by code and carries
 * the state along.
 */
#include "lines/spanrules.h"

#include <gtest/gtest.h>

#include "common/efeature.h"
#include "common/resample.h"
#include "common/state.h"
#include "common/testink.h"
#include "lines/symbolrules.h"

namespace umber {
namespace {

struct Case {
  const char* name;
  std::vector<TestStroke> strokes;
  int first;  // the span has this stroke and those behind it
  char16_t code;
  int32_t distance;
  char16_t before;  // what the strokes in front of the span are, and the span read before
  char16_t expected;
  int32_t expected_distance;
};

// The rule gets the span with features and texts as the word search has them.
template <typename F>
void Check(const Case& c, F rule) {
  const tagKAVINK ink = DrawTestInk(c.strokes);
  const SpanReader reader(ink);
  engine.Reset();
  engine._udSettingArea = {100, 100, 1000, 300};
  // The features must come from the span's strokes alone, because the rules count engine._pFet
  // from the span's first stroke.
  Ink2InkC2(ink, c.first, ink.nStrokes, engine._udInkC);
  tagKAVRC rc{};
  rc.nRecogMode = kSymbolMode | kUnicodeOutput;
  rc.nEuroLang1 = 0x400;  // French
  Ink2engData(rc, engine._udInkC, engine._cvtData);
  GetFeature(engine._cvtData, engine._pFet);
  RunonPaths paths;
  ASSERT_TRUE(paths.Start(ink.nStrokes, 1));
  // The strokes in front become one character that ends where the span starts. With first = 0
  // nothing is inserted, and the rule finds no character before the span.
  if (c.first > 0) {
    const auto strokes = static_cast<int16_t>(c.first);
    paths.Insert(c.first, {100, c.before, strokes, strokes, 0, 0, reader.Box(0, c.first)});
  }
  tagKAVRESULT result;
  result.Clear();
  result.nCand = 2;
  result.udCandList[0] = {c.code, 0, c.distance, {}};
  result.udCandList[1] = {'@', 0, 2000, {}};
  rule(RunonSpan{rc, reader, paths, c.first, ink.nStrokes, result});
  EXPECT_EQ(result.udCandList[0].unCode, c.expected) << c.name;
  EXPECT_EQ(result.udCandList[0].nDist, c.expected_distance) << c.name;
}

const TestStroke kStem = {{20, 0}, {20, 100}};
TestStroke Bar(double left, double right, double y) { return {{left, y}, {right, y + 1}}; }

TEST(SpanRulesTest, LayoutConfirmsLettersAndDigits) {
  // The stem at 20 lies within the bar from 0 to 40, an overlap of 100 percent: a 't' is then
  // confirmed up to 1023, so 800 becomes 32 and 1100 stays. The strokes of the 7 meet with a gap
  // of 5 and don't with 6.
  const Case cases[] = {
      {"t whose bar crosses", {kStem, Bar(0, 40, 30)}, 0, 't', 800, ' ', 't', 32},
      {"t whose bar stands aside", {kStem, Bar(30, 70, 30)}, 0, 't', 800, ' ', 't', 800},
      {"t far from all templates", {kStem, Bar(0, 40, 30)}, 0, 't', 1100, ' ', 't', 1100},
      {"7 whose strokes meet", {Bar(0, 40, 0), {{45, 0}, {45, 100}}}, 0, '7', 800, ' ', '7', 32},
      {"7 whose strokes don't", {Bar(0, 40, 0), {{46, 0}, {46, 100}}}, 0, '7', 800, ' ', '7', 800},
      {"H", {{{0, 0}, {0, 100}}, {{60, 0}, {60, 100}}, Bar(0, 60, 50)}, 0, 'H', 800, ' ', 'H', 32},
      {"k", {kStem, {{60, 50}, {22, 60}, {60, 70}}}, 0, 'k', 2000, 'c', 'k', 32},
      {"two circles", {{{40, 0}, {0, 20}, {40, 40}}, {{40, 50}, {0, 70}, {40, 90}}}, 0, 'e', 800, '0', '8', 32},
      {"other letters stay", {kStem, Bar(0, 40, 30)}, 0, 'e', 800, ' ', 'e', 800},
  };
  for (const Case& c : cases) {
    Check(c, [&c](const RunonSpan& span) { RUNON_AlnumDistRegulation(span, c.before, c.before); });
  }
}

TEST(SpanRulesTest, MarksAreNoLetters) {
  const TestStroke bow = {{40, 0}, {0, 50}, {40, 100}};
  // With a height of 101, marks of up to 12 cost 600 more, and a stem costs 300 more within 101 /
  // 20 = 5 columns of its neighbour: at 43 it's near the bow that ends at 40, at 60 it isn't.
  const Case cases[] = {
      {"tiny", {bow, {{100, 50}, {110, 60}}}, 1, 'c', 100, 'c', 'c', 700},
      {"cedilla", {bow, {{20, 105}, {30, 125}}}, 1, 's', 100, 'c', 's', 700},
      {"no cedilla in French", {bow, {{20, 105}, {30, 125}}}, 1, 's', 100, 'k', 's', 100},
      {"stem beside a letter", {bow, {{43, 0}, {43, 100}}}, 1, 'l', 100, 'c', 'l', 400},
      {"stem alone", {bow, {{60, 0}, {60, 100}}}, 1, 'l', 100, 'c', 'l', 100},
  };
  for (const Case& c : cases) {
    Check(c, [&c](const RunonSpan& span) { RUNON_LatinDistRegulation(span, c.before, 101); });
  }
}

TEST(SymbolRulesTest, SizeAndPlaceTellMarksApart) {
  const TestStroke letter = {{0, 0}, {40, 100}};
  // A '!' must be below 500 to be confirmed. Bars from 0 to 50 and from 40 to 90 share 11 of 51
  // columns, less than half, so '=' costs 300 more. The small and high quotation mark has its 800
  // halved.
  const Case cases[] = {
      {"high comma", {letter, {{60, 5}, {55, 20}}}, 1, ',', 100, 'a', '\'', 100},
      {"low apostrophe", {letter, {{60, 85}, {55, 100}}}, 1, '\'', 100, 'a', ',', 100},
      {"low hyphen", {letter, {{60, 95}, {100, 97}}}, 1, '-', 100, 'a', '_', 100},
      {"hyphen", {letter, {{60, 50}, {100, 52}}}, 1, '-', 100, 'a', '-', 100},
      {"dot in the middle", {letter, {{60, 50}, {62, 52}}}, 1, '.', 100, 'a', u'·', 100},
      {"large backquote", {letter, {{60, 0}, {90, 100}}}, 1, '`', 100, 'a', '\\', 100},
      {"!", {{{0, 0}, {0, 80}}, {{0, 95}, {2, 97}}}, 0, '!', 499, 'a', '!', 32},
      {"! far from all templates", {{{0, 0}, {0, 80}}, {{0, 95}, {2, 97}}}, 0, '!', 500, 'a', '!', 500},
      {"=", {Bar(0, 50, 40), Bar(5, 55, 60)}, 0, '=', 800, 'a', '=', 32},
      {"two hyphens", {Bar(0, 50, 40), Bar(40, 90, 60)}, 0, '=', 800, 'a', '=', 1100},
      {"small and high quotation mark", {letter, {{60, 0}, {60, 15}}, {{70, 0}, {70, 15}}}, 1, '"', 800, 'a', '"', 400},
  };
  for (const Case& c : cases) {
    Check(c, [&c](const RunonSpan& span) { RUNON_SymbolDistRegulation(span, c.before); });
  }
}

TEST(CheckContextTest, JudgesMixtures) {
  const struct {
    std::u16string_view text;
    bool is_plausible;
  } cases[] = {{u"hello", true}, {u"Hello", true}, {u"HELLO", true}, {u"hEl", false}, {u"room42", true},
               {u"42r", true},   {u"a4b", false},  {u"A.4", true},   {u"AhA", false}, {u"cOwo1", true}};
  for (const auto& c : cases) {
    int state = 0;
    // The loop goes on after a dead context, so the last state tells about the whole text only if
    // a dead one stays dead.
    for (const char16_t& code : c.text) state = RUNON_CheckContext(state, code, &code == c.text.data());
    EXPECT_EQ(state != kDeadContext, c.is_plausible) << &c - cases;
  }
}

}  // namespace
}  // namespace umber
