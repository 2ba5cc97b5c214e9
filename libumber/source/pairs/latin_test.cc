/*
 * These tests draw strokes from points, turn them into ink, offer the rules a list of candidates
 * and check the letter and the distance that come out. Two of them go through
 * AlnumPairWiseRecognition, which gets its candidates from SetTestCandidates and leaves its answer
 * in the first slots of the shared engine, so the candidates have to be set again before each run.
 * Another calls rules directly and compares what they return. The last goes through
 * PairWiseRecognizer with a result list of its own and a user's character set, which it has to
 * empty at the end.
 */
#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "pairs/rare.h"
#include "pairs/testcharacter.h"

namespace umber {
namespace {

constexpr char16_t kInvertedMark = 0xa1;
constexpr char16_t kBrokenBar = 0xa6;
constexpr char16_t kInvertedQuestion = 0xbf;

// Every table of rules, with ink that has nothing of what they look for. The sanitizers watch.
TEST(LatinPairs, AnyInkWithAnyRules) {
  // A fixed seed gives the same inks and the same candidate lists in each run, so that a failure
  // can be repeated.
  std::mt19937 random(17);
  // These three have to stay in front: the check below takes a position under 3 for one of them.
  std::u16string tops = {kInvertedMark, kBrokenBar, kInvertedQuestion};
  for (char16_t code = '!'; code <= '~'; ++code) tops += code;
  constexpr std::u16string_view kOthers[] = {u"agyo|", u"jwv0!", u"8g\u00a6", u"7eL", u"1yD", u"3n", u""};

  tagKAVRC rc{};
  rc.nCandidate = kMaxCandidates;
  int run = 0;
  for (const auto& strokes : MakeAnyInks(random)) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(strokes));
    for (const char16_t top : tops) {
      // Each ink and top tries 32 of the 128 values of info. There are 97 tops, one more than a
      // multiple of 4, so the same top starts one higher with the next ink: four inks in a row
      // cover 0 to 127 for it.
      for (int info = run++ % 4; info < 128; info += 4) {
        // The step of 4 isn't a multiple of 3, so about a third of the values run with letters
        // alone, whatever the start.
        rc.nRecogMode = info % 3 == 0 ? kLetterModes : kAlnumModes | kSecondSymbolMode;
        const std::u16string_view others = kOthers[random() % std::size(kOthers)];
        SetTestCandidates(std::u16string(1, top).append(others), info);
        AlnumPairWiseRecognition(Character(rc, ink, engine._pFet));
        const char16_t code = engine._ucMinModels[0];
        // A code that isn't in tops gives npos, which is far above 3 and fails.
        EXPECT_TRUE((code >= '!' && code <= '~') || code == kNoCode || tops.find(code) < 3)
            << static_cast<int>(top) << " to " << static_cast<int>(code) << ", info " << info;
        // Both ends matter, since rules add to the distance and also take from it, as ConfirmD
        // does with 200.
        EXPECT_TRUE(engine._unMinDist[0] >= 0 && engine._unMinDist[0] <= kNoMatch);
      }
    }
  }
}

// Points on an ellipse, from one angle to another in degrees; 0 is right, 90 down.
TestStroke Arc(double x, double y, double width, double height, int from, int to) {
  TestStroke points;
  // Both ends are included, which makes 17 points. The width and height are half axes: 90 around x
  // 100 spans 10 to 190. Falling angles go left from the top: -90 to -270 starts at the top,
  // passes the left side at -180 and ends at the bottom.
  for (int i = 0; i <= 16; ++i) {
    const double angle = (from + (to - from) * i / 16.0) * 3.14159265 / 180;
    points.push_back({x + width * std::cos(angle), y + height * std::sin(angle)});
  }
  return points;
}

// The parts become one stroke without a lift of the pen, so a straight line joins the end of one
// to the start of the next.
TestStroke Join(std::initializer_list<TestStroke> parts) {
  TestStroke all;
  for (const TestStroke& part : parts) all.insert(all.end(), part.begin(), part.end());
  return all;
}

TEST(LatinPairs, LookAlikes) {
  const TestStroke ring = Arc(100, 100, 90, 100, -90, -450);
  const TestStroke half_ring = Join({{{0, 200}, {0, 0}}, Arc(20, 100, 110, 100, -90, 90), {{0, 200}}});
  const TestStroke round = Arc(60, 100, 50, 100, -90, -270);
  const TestStroke square = {{50, 0}, {0, 0}, {0, 200}, {50, 200}};
  const TestStroke curly = {{60, 0}, {35, 10}, {30, 80}, {0, 100}, {30, 120}, {35, 190}, {60, 200}};
  // The three arcs meet at (50, 100), where the strokes of an 8 cross, so that Join adds no extra
  // line.
  const TestStroke eight =
      Join({Arc(50, 50, 40, 50, -45, -270), Arc(50, 150, 50, 50, -90, 270), Arc(50, 50, 40, 50, 90, -45)});
  const TestStroke upright = {{0, 0}, {0, 200}};
  const TestStroke level = {{0, 0}, {200, 0}};
  // The stroke comes in by value, so upright and level stay as they are and can be used several
  // times in a case.
  const auto move = [](TestStroke stroke, double x, double y) {
    for (TestPoint& p : stroke) p = {p.x + x, p.y + y};
    return stroke;
  };
  const struct {
    const char* name;
    std::vector<TestStroke> strokes;
    std::u16string_view candidates;
    int info;
    char16_t code;
    // What a case expects unless it says otherwise: the first candidate's distance unchanged. The
    // upright line read as an o and the number sign name their own.
    int distance = 100;
  } kCases[] = {
      {"o read as D", {ring}, u"Do", 0x6, 'o'},
      {"D", {half_ring}, u"Do", 0x6, 'D'},
      {"round bracket", {round}, u"(", 0xc, '('},
      {"square bracket", {square}, u"(", 0xc, '['},
      {"curly bracket", {curly}, u"(", 0xc, '{'},
      {"bar", {upright}, u"(|", 0xc, '|'},
      {"hyphen", {level}, u"-", 0x1, '-'},
      {"wave", {{{0, 20}, {50, 0}, {100, 20}, {150, 40}, {200, 20}}}, u"-", 0x1, '~'},
      {"hat", {{{0, 60}, {50, 0}, {100, 60}}}, u"-", 0x1, '^'},
      {"0", {ring}, u"08", 0x1, '0'},
      {"8 read as 0", {eight}, u"08", 0x1, '8'},
      {"8", {eight}, u"8", 0x1, '8'},
      {"ring read as 8", {ring}, u"8", 0x1, kNoCode},
      {"... by a template without rules", {ring}, u"8", 0, '8'},
      {"3 read as 1", {Join({Arc(50, 50, 50, 50, -130, 90), Arc(50, 150, 50, 50, -90, 130)})}, u"1", 0x2, '3'},
      {"1", {upright}, u"1", 0x2, '1'},
      {"h read as n",
       {Join({{{0, 0}, {0, 200}, {0, 150}}, Arc(40, 140, 40, 40, 180, 360), {{80, 200}}})},
       u"n",
       0x2,
       'h'},
      {"n", {Join({{{0, 100}, {0, 200}, {0, 150}}, Arc(60, 150, 60, 50, 180, 360), {{120, 200}}})}, u"n", 0x2, 'n'},
      {"no turn in an o", {upright}, u"o0", 0x1, kNoCode, kNoMatch},
      {"number sign",
       {move(upright, 60, 0), move(upright, 140, 0), move(level, 0, 60), move(level, 0, 140)},
       u"#",
       0x1,
       '#',
       16},
      {"four bars", {upright, move(upright, 60, 0), move(upright, 140, 0), move(level, 0, 60)}, u"#", 0x1, kNoCode},
      {"x read as v", {{{0, 0}, {100, 200}}, {{100, 0}, {0, 200}}}, u"v", 0, 'x'},
  };
  tagKAVRC rc{};
  rc.nRecogMode = kAlnumModes;
  for (const auto& c : kCases) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(c.strokes));
    SetTestCandidates(c.candidates, c.info);
    AlnumPairWiseRecognition(Character(rc, ink, engine._pFet));
    EXPECT_EQ(static_cast<char>(engine._ucMinModels[0]), static_cast<char>(c.code)) << c.name;
    EXPECT_EQ(engine._unMinDist[0], c.distance) << c.name;
  }
}

TEST(LatinPairs, RulesOutsideTheTables) {
  // The arms stay near x 30 and the tip reaches 0 at half height, which the even curve of the
  // round one lacks.
  const TestStroke tip = {{60, 0}, {30, 10}, {35, 80}, {0, 100}, {35, 120}, {30, 190}, {60, 200}};
  const TestStroke round = Arc(60, 100, 50, 100, -90, -270);
  const TestStroke angle = {{150, 0}, {0, 80}, {150, 160}};
  const TestStroke v = {{0, 0}, {40, 200}, {80, 0}};
  const TestStroke u = Join({{{0, 0}}, Arc(60, 140, 60, 60, 180, 0), {{120, 0}}});
  const struct {
    Rule rule;
    std::vector<TestStroke> strokes;
    // With kUndecided a rule has no objection, as to a stem of 150 with a dot of 10 below it. With
    // kNoCode it refuses the sign, as for two parts of 100 and 90.
    char16_t code;
  } kCases[] = {
      {pair_v_from_u, {v}, 'v'},
      {pair_v_from_u, {u}, 'u'},
      {LoundLB_from_CenterLB, {tip}, '{'},
      {LoundLB_from_CenterLB, {round}, '('},
      {pair_smallB_from_LoundLB, {angle}, '<'},
      {pair_smallB_from_LoundLB, {round}, '('},
      {confirm_symbol_emark, {{{0, 0}, {0, 150}}, {{0, 190}, {0, 200}}}, kUndecided},
      {confirm_symbol_emark, {{{0, 0}, {0, 100}}, {{0, 110}, {0, 200}}}, kNoCode},
      {confirm_symbol_star, {{{0, 0}, {100, 200}}, {{100, 0}, {0, 200}}, {{0, 100}, {100, 100}}}, '*'},
      {confirm_symbol_star, {{{0, 0}, {0, 200}}, {{100, 0}, {100, 200}}, {{0, 100}, {100, 100}}}, kNoCode},
  };
  for (const auto& c : kCases) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(c.strokes));
    // The cases have no names, so a failure prints the position in the array.
    EXPECT_EQ(static_cast<int>(c.rule(Character({}, ink, engine._pFet))), static_cast<int>(c.code)) << (&c - kCases);
  }
  constexpr Rule kRules[] = {
      confirmBbDp,           pair_p_from_B_1,           pair_v_from_u,    pair__from_1_1,
      LoundLB_from_CenterLB, LoundRB_from_CenterRB,     pair_c_C_LoundLB, pair_smallB_from_LoundLB,
      confirm_symbol_star,   pair_SquareLB_from_LoundLB};
  std::mt19937 random(1);
  for (const auto& strokes : MakeAnyInks(random)) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(strokes));
    // No particular answer is expected from random ink, but it has to stay below 0x80.
    for (const Rule& rule : kRules) EXPECT_LT(rule(Character({}, ink, engine._pFet)), 0x80);
  }
}

// A rule's winner that the request doesn't admit changes nothing.
TEST(LatinPairs, WinnersOutsideTheUserSet) {
  const tagKAVINKC ink = LoadTestInk(DrawTestInk({Arc(100, 100, 90, 100, -90, -450)}));
  tagKAVRC rc{};
  rc.nCandidate = kMaxCandidates;
  rc.nRecogMode = kUpperMode;
  // The ring is offered as D before O. With an empty set the O wins; with "DE" the O isn't
  // admitted and the D stays first.
  for (const auto& [set, first] : {std::pair(u"", u'O'), std::pair(u"DE", u'D')}) {
    SetUserCharSet(set);
    tagKAVRESULT result;
    result.Clear();
    result.nCand = 2;
    result.udCandList[0] = {'D', 0x6, 100, {}};
    result.udCandList[1] = {'O', 0x6, 150, {}};
    EXPECT_TRUE(PairWiseRecognizer(Character(rc, ink, engine._pFet), result));
    EXPECT_EQ(result.udCandList[0].unCode, first);
    // The distance stays with the place and not with the letter: an O that moves up gets the 100
    // of the D, not its own 150.
    EXPECT_EQ(result.udCandList[0].nDist, 100);
  }
  // The set outlives this test, so it is emptied for whatever runs next.
  SetUserCharSet(u"");
}

}  // namespace
}  // namespace umber
